// FootIk: keeps a figure's feet on the ground while it stands or walks: on steps, slopes and over edges.
// A child of the figure's node, whose +z is where the figure looks. It costs up to some thirty short rays a
// frame, so give it to the player and to a few others nearby.
//
//   auto* feet = figure->add<FootIk>();
//   feet->bind(rig);              // again whenever the figure gets another model
//   feet->set_enabled(true);
#pragma once

#include "engine/animation/limb_modifiers.h"
#include "engine/physics/physics_world.h"

#include <array>

class WalkingBody;

// The figure says when its feet may be placed. One that does not say it never allows it.
class HasFeet {
public:
    virtual ~HasFeet() = default;
    virtual bool wants_foot_ik() const = 0;  // not while it sits, swims, jumps ...
    virtual bool moving() const = 0;         // asked when no WalkingBody carries the figure
};

class FootIk : public Node {
public:
    struct Foot {
        int upper = -1, lower = -1, foot = -1, toes = -1;  // bones
        float offset = 0;                                  // metres that the ankle is lifted
        Vec3 normal{0, 1, 0};                              // of the ground that the sole meets
        float flatten = 0;
        bool on_lip = false;  // its toes stand on a raised edge
    };

    FootIk() : Node("FootIK") {}
    ~FootIk() override;

    void bind(Rig* rig);
    void set_enabled(bool on);
    bool enabled() const { return _on; }

    const Foot& foot(int index) const { return _feet[index]; }  // 0 left, 1 right
    float influence() const { return _influence; }
    const Vec3& pelvis_side() const { return _pelvis_side; }

private:
    struct Sample {
        float offset = 0;
        Vec3 normal{0, 1, 0};
        float planted = 0;
        bool hangs = false;
    };
    struct Probe;

    void step(Pose& pose, float delta_s);
    void place_pelvis(Pose& pose, const std::array<Sample, 2>& samples, const std::array<Vec3, 2>& ankles, float delta_s);
    void aim_knees(const Pose& pose, const Vec3& facing);
    void reset();
    void let_go();

    Weak<Rig> _rig;
    TwoBoneIk* _legs = nullptr;  // both belong to the rig
    FootAlign* _soles = nullptr;
    std::array<Foot, 2> _feet;
    int _hips = -1;
    Vec3 _hips_base{0};  // where the clip put them
    float _influence = 0, _pelvis_drop = 0;
    Vec3 _pelvis_side{0};
    bool _on = false;
};
