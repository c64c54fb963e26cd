// Benches: sitting down with the interact key on whatever bench stands near. Benches are places whose settings say
// "seat": "bench"; they face the way their model does, +z. `Benches` is a child of the player.
#pragma once

#include "engine/resources/places.h"

class BenchSeat : public Node3D {
public:
    static constexpr float SIT_HEIGHT = 0.48f, SIT_FORWARD = 0.08f;

    BenchSeat() : Node3D("BenchSeat") { join(id("bench")); }
    Vec3 seat_facing() const;
    Vec3 seat_origin() const { return world_position() + Vec3(0, SIT_HEIGHT, 0) + seat_facing() * SIT_FORWARD; }
};

class Benches : public Node {
public:
    static constexpr float REACH_M = 2.6f;

    Benches() : Node("Benches") {}

private:
    void enter() override;
    BenchSeat* nearest() const;
    bool _listening = false;
};

void add_benches(PlaceMakers& makers);
