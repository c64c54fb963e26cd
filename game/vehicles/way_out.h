// WayOut: helps a vehicle that is wedged in, between logs or under a porch, so that it moves neither ahead nor back. The way
// by which it came is free: while its driver goes on trying, it rolls back along that, a few steps long.
#pragma once

#include "engine/physics/wheeled_body.h"

#include <optional>

class WayOut {
public:
    // One of these in each step. `wish`: 1 ahead, -1 back, 0 neither. Where the vehicle is moved to, if it needs help.
    std::optional<Transform> step(const Node3D& vehicle, WheeledBody& body, int wish, float delta_s);

private:
    void remember(const WheeledBody& body);
    bool leads_out(const Node3D& vehicle, WheeledBody& body, int wish);

    std::vector<Transform> _came_by;  // the latest last
    Vec3 _tries_at{0};
    float _blocked_s[2] = {0, 0};  // ahead, back
    float _helps_m = 0;            // still to be rolled
};
