/*
 * Decides on each tick whether a foot lands, and plays a step that suits the ground. If the rig
 * plays a walk or sprint clip, the halves of its cycle set the beat; otherwise the distance walked
 * does. `_half` and `_walked` hold the progress of these two ways, and both start afresh when the
 * body stops or leaves the floor.
 */
#include "game/effects/footsteps.h"

#include "base/random.h"
#include "engine/physics/physics_world.h"
#include "game/effects/sfx.h"

namespace {

constexpr float STEP_DIST_WALK = 1.35f, STEP_DIST_SPRINT = 1.55f, SLOWEST = 0.35f;

constexpr std::array<const char*, 5> GRASS{"footsteps/footstep_grass_000.ogg", "footsteps/footstep_grass_001.ogg",
                                           "footsteps/footstep_grass_002.ogg", "footsteps/footstep_grass_003.ogg",
                                           "footsteps/footstep_grass_004.ogg"};
constexpr std::array<const char*, 5> HARD{"footsteps/footstep_concrete_000.ogg", "footsteps/footstep_concrete_001.ogg",
                                          "footsteps/footstep_concrete_002.ogg", "footsteps/footstep_concrete_003.ogg"};

// Where the ray finds nothing the ground counts as soft, so grass is heard.
bool hard_below(const Node3D& from, const Vec3& point, float above, float below, uint32_t mask) {
    const BodyHit hit = PhysicsWorld::of(from).ray(point + Vec3(0, above, 0), point - Vec3(0, below, 0), {mask});
    return hit && hit.surface == Surface::hard;
}

}  // namespace

void FootstepSfx::tick(float delta_s, bool moving, bool sprinting, const Rig* legs) {
    if (!moving || !_body.on_floor()) {
        _half = -1;
        _walked = 0;
        return;
    }
    // True means that the clip has dealt with this tick, even if silently; the distance is then
    // not counted.
    if (legs && tick_by_clip(const_cast<Rig*>(legs)->clips(), sprinting)) return;
    const float speed = std::sqrt(_body.velocity.x * _body.velocity.x + _body.velocity.z * _body.velocity.z);
    // Only level speed counts, and below 0.35 m/s the sum is dropped. At 3 m/s and 60 ticks a
    // second each adds 0.05 m, so a walking step comes about every 27 ticks.
    _walked = speed < SLOWEST ? 0 : _walked + speed * delta_s;
    if (_walked < (sprinting ? STEP_DIST_SPRINT : STEP_DIST_WALK)) return;
    _walked = 0;
    step(sprinting);
}

// A foot lands at the start and at the middle of the cycle.
bool FootstepSfx::tick_by_clip(const ClipPlayer& clips, bool sprinting) {
    const std::string& key = clips.assigned();
    // Keeps what follows the last slash. Without a slash, npos + 1 wraps to 0 and the whole key
    // remains.
    const std::string_view clip = std::string_view(key).substr(key.rfind('/') + 1);
    // These transitions are silent, and returning true keeps the distance from adding steps of its
    // own.
    if (clip.starts_with("Sprint_Enter") || clip.starts_with("Sprint_Exit")) {
        _half = -1;
        return true;
    }
    if (clip != "Walk" && clip != "Sprint") {
        _half = -1;
        return false;
    }
    if (!clips.playing()) {
        _half = -1;
        return true;
    }
    // A clip with hardly any length cannot be divided into halves, so the distance takes over.
    if (clips.length() <= 0.01f) return false;
    const int half = clips.position() / clips.length() < 0.5f ? 0 : 1;
    // The first tick in a clip only notes the half. In a clip of 0.8 s the step then sounds when
    // the position reaches 0.4 s, and again when it wraps to the start.
    if (half != _half && _half >= 0) step(sprinting);
    _half = half;
    return true;
}

void FootstepSfx::step(bool sprinting) {
    ++_steps;
    const bool hard = hard_below(_body, _body.position(), 0.25f, 1.35f, _body.mask);
    const float db = sprinting ? -10 : -12;
    play_sfx(*this, {"FootstepPlayer", hard ? HARD : GRASS, db, db + 3, 0.92f, 1.02f});
}
