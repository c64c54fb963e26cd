/*
 * Corrects a figure's legs, soles and hips so that its feet meet the ground. bind finds the bones
 * and adds two modifiers to the rig; while enabled, the rig's posed signal runs step. There each
 * foot gets a ground sample, which is smoothed over time and passed to the modifiers, before the
 * knees are aimed and the hips moved. A common influence fades the correction in and out, and the
 * ground is probed only while it is noticeable.
 */
#include "engine/footing/foot_ik.h"

#include "base/flat.h"
#include "engine/footing/ground_probe.h"
#include "engine/physics/walking_body.h"

#include <algorithm>

namespace {

// The share of the remaining way taken in a step is rate times delta: at 60 steps a second, 16
// gives about 0.27 and 9 gives 0.15.
constexpr float SMOOTH = 16, INFLUENCE_SMOOTH = 9;  // per second
// Metres, metres per second, and metres that the hips shift towards the foot with ground.
constexpr float MAX_PELVIS_DROP = 0.45f, PELVIS_RATE = 1.2f, WEIGHT = 0.07f;
constexpr float FAST = 5;  // m/s from which the feet follow the clip alone
const Vec3 UP(0, 1, 0);

// A nearly vertical vector has no usable heading, and normalising it would divide by almost zero;
// the caller's fallback is returned instead.
Vec3 level(const Vec3& v, const Vec3& otherwise) { return flat_length(v) < 0.01f ? otherwise : glm::normalize(flat(v)); }

}  // namespace

FootIk::~FootIk() { let_go(); }

void FootIk::let_go() {
    if (!_rig) return;
    // The connected function holds this node's pointer, so it must be gone before the node is, or
    // before another rig is bound.
    _rig->posed.disconnect(this);
    if (_legs) _rig->remove_modifier(_legs);
    if (_soles) _rig->remove_modifier(_soles);
    _rig = nullptr;
    _legs = nullptr;
    _soles = nullptr;
}

void FootIk::bind(Rig* rig) {
    let_go();
    if (!rig) return;
    const Pose& pose = rig->pose();
    const char* const bones[2][4] = {{"LeftUpperLeg", "LeftLowerLeg", "LeftFoot", "LeftToes"},
                                     {"RightUpperLeg", "RightLowerLeg", "RightFoot", "RightToes"}};
    for (int i = 0; i < 2; ++i) {
        _feet[i] = Foot{pose.find(bones[i][0]), pose.find(bones[i][1]), pose.find(bones[i][2]), pose.find(bones[i][3])};
        // Toes may be missing, the other leg bones may not. Returning here leaves _rig empty, so
        // set_enabled then merely remembers the wish.
        if (_feet[i].upper < 0 || _feet[i].lower < 0 || _feet[i].foot < 0) return;
    }
    _rig = rig;
    _hips = pose.find("Hips");
    _hips_base = _hips >= 0 ? pose.local(_hips).position : Vec3(0);
    _legs = rig->add_modifier<TwoBoneIk>(*rig);
    // Left comes first, as in _feet, so the same index serves limbs, soles and feet.
    for (const auto& leg : bones) _legs->add_limb(leg[0], leg[1], leg[2]);
    _soles = rig->add_modifier<FootAlign>(*rig, std::vector<int>{_feet[0].foot, _feet[1].foot});
    // Clearing _on first makes a wish to be enabled look like a change, so set_enabled resets the
    // smoothed values and connects to the new rig.
    set_enabled(std::exchange(_on, false));
}

void FootIk::reset() {
    _influence = _pelvis_drop = 0;
    _pelvis_side = Vec3(0);
    for (Foot& foot : _feet) {
        foot.offset = foot.flatten = 0;
        foot.normal = UP;
        foot.on_lip = false;
    }
}

void FootIk::set_enabled(bool on) {
    if (on != _on) reset();
    _on = on;
    if (!_rig) return;
    _legs->on = _soles->on = on;
    // Disconnecting first keeps a repeated call with true from connecting step twice.
    _rig->posed.disconnect(this);
    if (on) {
        _rig->posed.connect(static_cast<Tracked*>(this), [this](float delta_s) { step(_rig->pose(), delta_s); });
    } else {
        // step has written shifted hips into the pose; the base takes that shift out again before
        // the figure is posed anew.
        if (_hips >= 0) _rig->pose().set_local_position(_hips, _hips_base);
        _rig->pose_now();
    }
}

void FootIk::step(Pose& pose, float delta_s) {
    const auto* figure = dynamic_cast<const Node3D*>(parent());
    const auto* stands = figure ? dynamic_cast<const Node3D*>(figure->parent()) : nullptr;
    // The figure's parent supplies the floor height, so without a Node3D there nothing can be
    // placed.
    if (!stands) return;
    const auto* owner = dynamic_cast<const HasFeet*>(parent());
    const WalkingBody* body = figure->above<WalkingBody>();
    // The clip has just written the hips; without one they stand where this node moved them to.
    if (_hips >= 0 && !_rig->clips().assigned().empty()) _hips_base = pose.local(_hips).position;

    const bool fast = body ? flat_length(body->velocity) > FAST : owner && owner->moving();
    const float goal = owner && owner->wants_foot_ik() && !fast ? 1.0f : 0.0f;
    _influence = lerp(_influence, goal, clamp(delta_s * INFLUENCE_SMOOTH, 0.0f, 1.0f));
    // Below this no rays are cast and the samples keep their defaults, so offset, normal and
    // flatten ease back to neutral.
    const bool engaged = _influence > 0.002f;
    const float share = clamp(delta_s * SMOOTH, 0.0f, 1.0f);
    const Vec3 facing = level(Vec3(figure->world_matrix()[2]), {0, 0, -1});
    auto place = [&](int bone) { return _rig->to_world(pose.global_position(bone)); };

    const float floor = stands->world_position().y, hips = _hips >= 0 ? place(_hips).y : INFINITY;
    BodyFilter filter{PLAYER_MASK | (body ? body->mask : 0), {body}};
    std::array<Sample, 2> samples;
    std::array<Vec3, 2> ankles;
    std::array<float, 2> on_floor{};
    for (int i = 0; i < 2; ++i) {
        ankles[i] = place(_feet[i].foot);
        if (!engaged) continue;
        const Vec3 toes = _feet[i].toes >= 0 ? place(_feet[i].toes) : ankles[i];
        Probe probe{PhysicsWorld::of(*figure), filter, floor, facing, ankles[i], toes, hips};
        samples[i] = probe.look(_feet[i].on_lip);
        // The offset this foot would need on level ground at the figure's own height, kept in case
        // both samples turn out too low.
        on_floor[i] = probe.offset_from({true, stands->world_position(), UP});
    }
    // Both would sink: the body stands on something that the feet miss.
    const bool sinking = engaged &&
        std::all_of(samples.begin(), samples.end(), [](const Sample& s) { return !s.hangs && s.offset < -0.04f; });
    for (int i = 0; i < 2; ++i) {
        Foot& foot = _feet[i];
        if (sinking) {
            samples[i].offset = on_floor[i];
            samples[i].normal = UP;
        }
        foot.offset = lerp(foot.offset, samples[i].offset, share);
        foot.normal = glm::normalize(lerp(foot.normal, samples[i].normal, share));
        foot.flatten = lerp(foot.flatten, samples[i].hangs ? 0.0f : samples[i].planted, share);
        _soles->set_normal(i, foot.normal);
        _soles->set_flatten(i, foot.flatten);
        // Only the offset is smoothed. The ankle comes straight from the current pose, so the
        // clip's own steps do not lag.
        _legs->limb(i).target = ankles[i] + UP * foot.offset;
    }
    _legs->influence = _influence;
    // Reads hips, knees and ankles from the pose, hence before place_pelvis changes it.
    aim_knees(pose, facing);
    place_pelvis(pose, samples, ankles, delta_s);
}

// The pelvis follows the lower foot down, and leans over the one that has ground.
void FootIk::place_pelvis(Pose& pose, const std::array<Sample, 2>& samples, const std::array<Vec3, 2>& ankles, float delta_s) {
    // Starting at 0 means the pelvis is never raised. Offsets of -0.2 and 0.1 on planted feet give
    // -0.2; -0.6 is held at -0.45.
    float drop = 0;
    for (int i = 0; i < 2; ++i)
        if (samples[i].planted > 0.5f) drop = std::min(drop, _feet[i].offset);
    drop = std::max(drop, -MAX_PELVIS_DROP) * _influence;
    _pelvis_drop = move_toward(_pelvis_drop, drop, PELVIS_RATE * delta_s);

    Vec3 side(0);
    // Shifts only when exactly one foot hangs; with both or neither the goal is the middle.
    if (samples[0].hangs != samples[1].hangs) {
        const int hanging = samples[0].hangs ? 0 : 1;
        side = level(ankles[1 - hanging] - ankles[hanging], Vec3(0)) * (WEIGHT * _influence);
    }
    const Vec3 way = side - _pelvis_side;
    const float length = glm::length(way), most = PELVIS_RATE * delta_s;
    // The first case also covers a length of zero, which would otherwise be a divisor.
    _pelvis_side = length <= most ? side : _pelvis_side + way * (most / length);

    if (_hips < 0) return;
    const int above = pose.skeleton().bones[_hips].parent;
    // The shift is in world axes but the hips' position is in their parent's space. Mat3 leaves
    // out translation, which must not act on a shift.
    const Mat3 space = above < 0 ? Mat3(_rig->world_matrix()) : Mat3(_rig->world_matrix()) * Mat3(pose.global(above));
    pose.set_local_position(_hips, _hips_base + glm::inverse(space) * (UP * _pelvis_drop + _pelvis_side));
}

// Knees keep the side to which the clip bends them; straight ones bend forward.
void FootIk::aim_knees(const Pose& pose, const Vec3& facing) {
    for (int i = 0; i < 2; ++i) {
        const Vec3 hip = _rig->to_world(pose.global_position(_feet[i].upper)), knee = _rig->to_world(pose.global_position(_feet[i].lower));
        const Vec3 leg = _rig->to_world(pose.global_position(_feet[i].foot)) - hip;
        if (glm::length(leg) < 0.01f) continue;
        const Vec3 axis = glm::normalize(leg);
        // The part of the knee's offset square to the line from hip to ankle. With the hip at
        // height 1, the ankle at 0 and the knee at 0.5 and 0.1 forward, it is 0.1 forward, and the
        // pole lands 0.6 forward.
        Vec3 bend = knee - hip - axis * glm::dot(knee - hip, axis);
        if (glm::length(bend) < 0.005f) bend = facing - axis * glm::dot(facing, axis);
        // The leg points along the facing too, so no side can be told; the limb keeps its earlier
        // pole.
        if (glm::length(bend) < 0.005f) continue;
        _legs->limb(i).pole = knee + glm::normalize(bend) * 0.5f;
        _legs->limb(i).has_pole = true;
    }
}
