// Whether somebody is inside a hill: in a hall, a tunnel or the rock between them. Rain, water and light ask it.
#pragma once

#include "engine/scene/node3d.h"
#include "engine/scene/scene_tree.h"

// Who keeps the caves: a node that also is this and has joined the group `caves`.
class Caves {
public:
    virtual ~Caves() = default;
    virtual bool contains_world_point(const Vec3& point) const = 0;  // not the meadow before the mouth
};

inline bool in_cave(SceneTree& tree, const Vec3& point) {
    for (Node* node : tree.group(id("caves")))
        if (const auto* caves = dynamic_cast<const Caves*>(node))
            if (caves->contains_world_point(point)) return true;
    return false;
}
