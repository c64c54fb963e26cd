// What one foot finds below it.
#pragma once

#include "engine/footing/foot_ik.h"

// One look at the ground around one foot; lengths in metres, heights against the floor the figure stands on.
struct FootIk::Probe {
    const PhysicsWorld& world;
    BodyFilter filter;
    float floor;  // height of the soles on flat ground
    Vec3 facing;
    Vec3 ankle, toes;   // toes: equal to the ankle when the figure has none
    float hips;         // height; infinite without hips
    float planted = 0;  // 1: the clip has the foot on the ground; 0: in the air

    struct Ground {
        bool found = false;
        Vec3 point{0}, normal{0, 1, 0};
    };

    Sample look(bool& on_lip);
    float offset_from(const Ground& hit) const;

    bool reachable(const Ground& g) const;
    bool top(const Ground& g) const;
    Ground cast(const Vec3& from, const Vec3& to) const;
    Ground below(const Vec3& point) const;
    Ground find_sole_top(const Vec3& toe_point) const;
    Ground prefer_below_ankle(const Ground& hit) const;
    bool rescue(Sample& sample) const;
    Sample plant(const Ground& hit) const;
    Sample roll(float offset, bool toes_down) const;
    Vec3 sole_normal(const Ground& hit) const;
    Sample half_supported(const Ground& held, bool toes_down) const;

    Ground under_ankle, top_of_sole;  // found by look()
};
