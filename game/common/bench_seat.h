// BenchSeat: where somebody sits on a bench, which faces the way it does, +z. Found by its group, "bench".
#pragma once

#include "base/flat.h"
#include "engine/scene/node3d.h"

class BenchSeat : public Node3D {
public:
    static constexpr float SIT_HEIGHT = 0.48f, SIT_FORWARD = 0.08f, REACH_M = 2.6f;

    BenchSeat() : Node3D("BenchSeat") { join(id("bench")); }
    Vec3 seat_facing() const {
        const Vec3 front = flat_way(world_matrix()[2]);
        return front == Vec3(0) ? Vec3(0, 0, -1) : front;
    }
    Vec3 seat_origin() const { return world_position() + Vec3(0, SIT_HEIGHT, 0) + seat_facing() * SIT_FORWARD; }
};
