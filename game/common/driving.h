// What the player drives. The manager of vehicles is this, and found by its group "vehicle_manager".
#pragma once

#include "engine/scene/node3d.h"
#include "engine/scene/scene_tree.h"
#include "game/common/openings.h"

#include <optional>

class Driving {
public:
    virtual ~Driving() = default;
    // An owned vehicle comes out of the garage, for whoever visits a dealer or a parking lot, and the player sits in it.
    virtual bool take_out(Id vehicle, const Visit& visit) { return false; }
    // The driven vehicle goes into the dealer's yard or a plot's parking, where one stands in one; who stands a little off
    // the latter is told so. False: it is not meant here.
    virtual bool put_away_here() { return false; }
    virtual void leave_vehicle() {}                                   // if he sits in one; it stays where it is
    virtual Node3D* driven_vehicle() const = 0;                       // nullptr: the player is on foot
    virtual Node3D* own_vehicle() const { return driven_vehicle(); }  // also the one that waits for him somewhere
    virtual bool own_vehicle_runs() const { return own_vehicle(); }   // neither broken down nor out of petrol
    // One of his own stands over that place, or nearer to it than that, and nobody sits in it.
    virtual bool parked_over(const Vec3& place, float around_m) const { return false; }
};

inline Driving* driving_of(SceneTree& tree) {
    for (Node* node : tree.group(id("vehicle_manager")))
        if (auto* driving = dynamic_cast<Driving*>(node)) return driving;
    return nullptr;
}
inline Node3D* driven_vehicle(SceneTree& tree) {
    const Driving* driving = driving_of(tree);
    return driving ? driving->driven_vehicle() : nullptr;
}

// The dealer's yard, whose numbered bays vehicles are handed over in: a node in the group "dealership".
class DealerYard {
public:
    virtual ~DealerYard() = default;
    virtual std::optional<Transform> bay(int number) const = 0;  // in the world, on the ground; counted from 1
    virtual bool holds(const Vec3& place) const = 0;             // within the yard
    // Where one passes the hedge between these places: on foot by its gap, in a vehicle by the barrier that lifts that way;
    // none: it is not between them.
    virtual std::optional<Vec3> gate_between(const Vec3& from, const Vec3& to, bool drives) const = 0;
};
inline const DealerYard* dealer_yard(SceneTree& tree) {  // nullptr: this world has none
    for (Node* node : tree.group(id("dealership")))
        if (const auto* yard = dynamic_cast<const DealerYard*>(node)) return yard;
    return nullptr;
}
