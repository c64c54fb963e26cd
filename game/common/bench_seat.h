// BenchSeat: where somebody sits on a bench, which faces the way it does, +z. Found by its group, "bench". The first one
// sits in the middle, two more beside him.
#pragma once

#include "base/flat.h"
#include "engine/scene/node3d.h"

class BenchSeat : public Node3D {
public:
    static constexpr float SIT_HEIGHT = 0.48f, SIT_FORWARD = 0.08f, REACH_M = 2.6f, BESIDE_M = 0.58f;
    static constexpr int PLACES = 3;

    BenchSeat() : Node3D("BenchSeat") { join(id("bench")); }
    Vec3 seat_facing() const {
        const Vec3 front = flat_way(world_matrix()[2]);
        return front == Vec3(0) ? Vec3(0, 0, -1) : front;
    }
    Vec3 seat_origin(int place = 0) const {
        const Vec3 front = seat_facing(), side = Vec3(front.z, 0, -front.x) * (place == 0 ? 0 : place == 1 ? BESIDE_M : -BESIDE_M);
        return world_position() + Vec3(0, SIT_HEIGHT, 0) + front * SIT_FORWARD + side;
    }
};
