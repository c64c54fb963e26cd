// What the player drives. The manager of vehicles is this, and found by its group "vehicle_manager".
#pragma once

#include "engine/scene/node3d.h"
#include "engine/scene/scene_tree.h"

class Driving {
public:
    virtual ~Driving() = default;
    virtual Node3D* driven_vehicle() const = 0;  // nullptr: the player is on foot
};

inline Node3D* driven_vehicle(SceneTree& tree) {
    for (Node* node : tree.group(id("vehicle_manager")))
        if (const auto* driving = dynamic_cast<const Driving*>(node)) return driving->driven_vehicle();
    return nullptr;
}
