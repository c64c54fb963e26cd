/*
 * Builds a dog's rig from its model, clips and voice, and turns speed, swimming and orders into
 * movement of the body. stride() picks Idle, Walk or Run by speed and hands it to keep(); play()
 * sets _playing, which suspends that choice until stand() clears it. Lowering, rearing and the
 * offsets of romp() are kept apart and meet in hold_body(). Neck bends the pose toward the face
 * last given to look_at().
 */
#include "game/animals/dog_figure.h"

#include "base/flat.h"
#include "base/random.h"
#include "engine/audio/sound_player.h"
#include "engine/render/model_instance.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"

#include <algorithm>
#include <cmath>

// Turns neck and head toward a place, as far as a dog can.
class DogFigure::Neck : public PoseModifier {
public:
    explicit Neck(const Rig& rig) : _neck(rig.skeleton().find("Neck")), _head(rig.skeleton().find("Head")) {}

    void modify(Pose& pose, float delta_s) override {
        if (_neck < 0 || _head < 0) return;
        Vec2 wish{0, 0};
        if (looks) {
            const Vec3 way = face - pose.global_position(_head);
            const float yaw = std::atan2(way.x, way.z);
            // Behind it there is nothing to be seen without breaking one's neck.
            if (std::abs(yaw) < 2.2f) wish = {clamp(yaw, -1.1f, 1.1f), clamp(std::atan2(way.y, flat_length(way)), -0.4f, 0.7f)};
        }
        // Covers a share of what is left, 5 per second: a tenth in a step of 0.02 s. The cap of 1
        // keeps a step longer than 0.2 s from overshooting.
        _turn += (wish - _turn) * std::min(1.0f, 5 * delta_s);
        if (glm::length(_turn) < 0.01f) return;
        // Neck and head get half the turn each. The pitch is negated because a negative turn about
        // x lifts a front that faces +z.
        const Quat half = from_angles({-_turn.y / 2, _turn.x / 2, 0});
        pose.set_global_rotation(_neck, half * pose.global_rotation(_neck));
        pose.set_global_rotation(_head, half * pose.global_rotation(_head));
    }
    bool looks = false;
    Vec3 face{0};  // in the figure's space

private:
    int _neck, _head;
    Vec2 _turn{0, 0};
};

namespace {

constexpr float HEARD_M = 18;
constexpr float WALK_M_S = 1.85f, RUN_M_S = 3.4f;  // at which the clips' feet stand still on the ground
constexpr float SWIMS_REARED = 0.3f;               // radians

}  // namespace

DogFigure::DogFigure(const PetCatalog::PetDef& def) : Node3D("Visual"), _scale(def.scale) {
    const ModelPtr model = load<Model>(def.model);
    _rig = add<Rig>(model);
    _rig->set_scale(def.scale);
    _rig->clips().add_library("dog", model);
    auto* body = _rig->add<ModelInstance>(model);
    for (int skin = 0; skin < static_cast<int>(model->skins.size()); ++skin)
        _rig->bend(body, *model, skin, [body, skin](std::span<const Mat4> bones) { body->set_skin_matrices(skin, bones); });
    _neck = _rig->add_modifier<Neck>(*_rig);
    _voice = add<SoundPlayer3D>(SoundReach{.farthest = HEARD_M, .unit = 3.5f}, "PetSfx");
    _voice->set_position({0, 0.5f, 0});
    if (packaged().exists(def.sfx)) load<Sound>(def.sfx);
    _bark = def.sfx;
    keep("Idle", 1);
}

void DogFigure::keep(const char* clip, float speed) {
    ClipPlayer& clips = _rig->clips();
    const std::string key = std::string("dog/") + clip;
    // A clip that already runs is not started anew, or repeated calls would hold it at its
    // beginning.
    if (clips.current() != key) clips.play(key, {.loop = ClipLoop::always, .speed = speed, .blend_s = 0.15f});
    else if (std::abs(clips.speed() - speed) > 0.04f) clips.set_speed(speed);
}

void DogFigure::stride(float speed, float delta_s) {
    const float rear_to = _afloat ? SWIMS_REARED : 0;
    // Stands before the return for _playing, so that a played clip is lowered too: 0.12 m at 0.5
    // m/s takes 0.24 s.
    if (_lowered != _lower_to || _reared != rear_to) {
        _lowered = move_toward(_lowered, _lower_to, 0.5f * delta_s);
        _reared = move_toward(_reared, rear_to, delta_s);
        hold_body();
    }
    if (_playing) return;
    if (_afloat) return keep("Walk", clamp(speed / WALK_M_S, 0.7f, 1.5f));
    // The thresholds up and down differ, so the legs do not flicker near one: at 0.2 m/s a
    // standing dog stands on and a walking one walks on. From standing, 3 m/s gives one call of
    // walk before run.
    switch (_legs) {
    case Legs::stand: _legs = speed >= 0.3f ? Legs::walk : Legs::stand; break;
    case Legs::walk: _legs = speed < 0.14f ? Legs::stand : speed >= 2.7f ? Legs::run : Legs::walk; break;
    case Legs::run: _legs = speed < 1.9f ? Legs::walk : Legs::run; break;
    }
    if (_legs == Legs::stand) keep("Idle", 1);
    else if (_legs == Legs::walk) keep("Walk", clamp(speed / WALK_M_S, 0.45f, 1.5f));
    else keep("Run", clamp(speed / RUN_M_S, 0.7f, 2.6f));
}

void DogFigure::play(const char* clip, bool loop, float lowered) {
    const std::string key = std::string("dog/") + clip;
    if (!_rig->clips().has(key)) return;
    _playing = true;
    _lower_to = lowered;
    if (loop && _rig->clips().current() == key) return;
    _rig->clips().play(key, {.loop = loop ? ClipLoop::always : ClipLoop::once, .blend_s = 0.15f});
}

void DogFigure::stand() {
    _playing = false;
    _lower_to = 0;
    _legs = Legs::stand;
    romp(Vec3(0), Vec3(0));
    keep("Idle", 1);
}

void DogFigure::romp(const Vec3& offset, const Vec3& angles) {
    _offset = offset;
    _angles = angles;
    hold_body();
}

void DogFigure::hold_body() {
    _rig->set_position(_offset - Vec3(0, _lowered, 0));
    _rig->set_angles(_angles - Vec3(_reared, 0, 0));
}

void DogFigure::bark() {
    if (_voice->playing() || !packaged().exists(_bark)) return;
    float pitch;
    // The refused band is at most 0.04 wide out of 0.18, so a fitting pitch is soon drawn.
    do pitch = any_chance().range(0.92f, 1.1f);
    while (std::abs(pitch - _last_pitch) < 0.02f);
    _last_pitch = pitch;
    _voice->play(load<Sound>(_bark), {.db = -6, .pitch = pitch});
}

// The place is brought into the rig's space only here, so it must be given again when dog or face
// has moved. With nullptr the neck eases back to the front.
void DogFigure::look_at(const Vec3* face) {
    _neck->looks = face != nullptr;
    if (face) _neck->face = _rig->to_local(*face);
}
