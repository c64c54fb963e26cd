// LadderZone: where the player climbs. It stands upright at the foot of a ladder and faces away from the wall; whoever
// climbs finds it by its group, "ladder".
#pragma once

#include "base/flat.h"
#include "engine/physics/static_body.h"

class LadderZone : public Zone {
public:
    // Its box stands on the node's origin. `top` is where the climb ends, above the node it is put under.
    LadderZone(const Vec3& size, float top) : Zone(size, "LadderZone"), _top(top) { join(id("ladder")); }

    float climb_speed = 3.2f;

    Vec3 face_out() const {
        const Vec3 front = flat_way(world_matrix()[2]);
        return front == Vec3(0) ? Vec3(0, 0, -1) : front;
    }
    Vec3 climb_center_at(float y) const { return {world_position().x, y, world_position().z}; }
    struct Heights {
        float low, high;
    };
    Heights climb_feet_y_range() const {  // of the climber's feet
        const auto* wall = dynamic_cast<const Node3D*>(parent());
        const float foot = world_position().y - size().y / 2;
        return {foot + 0.05f, wall ? wall->to_world({0, _top, 0}).y - 0.05f : foot + size().y - 0.35f};
    }

private:
    float _top;
};
