// Modifiers for arms, legs and feet. Places and directions are the world's; the figure may stand, turn and be
// scaled as it likes.
//
//   auto* legs = rig->add_modifier<TwoBoneIk>(*rig);
//   legs->add_limb("LeftUpperLeg", "LeftLowerLeg", "LeftFoot");
//   legs->limb(0).target = foot + Vec3(0, 0.1f, 0);
//   auto* feet = rig->add_modifier<FootAlign>(*rig);    // after the legs
#pragma once

#include "engine/animation/rig.h"

// Bends limbs of two bones so that their ends reach a place.
class TwoBoneIk : public PoseModifier {
public:
    struct Limb {
        int root = -1, middle = -1, end = -1;
        Vec3 target{0};
        Vec3 pole{0};           // the knee or elbow points toward it
        bool has_pole = false;  // without one it bends as the clip bends it
    };

    explicit TwoBoneIk(const Rig& rig) : _rig(&rig) {}
    int add_limb(std::string_view root, std::string_view middle, std::string_view end);  // -1: a bone is missing
    Limb& limb(int index) { return _limbs[index]; }
    void modify(Pose& pose, float delta_s) override;

    float influence = 1;  // 0: as animated; 1: the end is there, as far as the limb reaches

private:
    const Rig* _rig;
    std::vector<Limb> _limbs;
};

// Turns feet toward the ground. A foot's local +z points up out of its sole.
class FootAlign : public PoseModifier {
public:
    FootAlign(const Rig& rig, std::vector<int> bones);  // a missing one is -1
    void set_normal(int foot, const Vec3& normal);
    // 0: the whole foot is tilted as the ground is; above: its sole is laid on the ground by that share.
    void set_flatten(int foot, float share);
    void modify(Pose& pose, float delta_s) override;

private:
    struct Foot {
        int bone;
        Vec3 normal{0, 1, 0};
        float flatten = 0;
    };
    const Rig* _rig;
    std::vector<Foot> _feet;
};
