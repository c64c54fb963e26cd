/*
 * Decides on each step whether the player hangs on a ladder, and moves him while he does. climb()
 * uses the held ladder unchecked, so it may only follow a true holds() or climbing(). Taking hold
 * sets the body's snap to 0 and let_go() sets it back; leave() adds a pause and a push for leaps
 * and the step off the top.
 */
#include "game/player/ladder_climb.h"

#include "engine/scene/scene_tree.h"
#include "game/common/ladder_zone.h"
#include "game/player/local_player.h"

#include <algorithm>

namespace {

constexpr float TORSO = 0.9f, REACH = 0.1f, HELD_REACH = 0.35f;
constexpr float AT_TOP = 0.05f, NEAR_TOP = 0.4f;
constexpr int REST_STEPS = 24;

}  // namespace

bool LadderClimb::climbing() const { return _held != nullptr; }

LadderZone* LadderClimb::in_reach() const {
    const Vec3 torso = _player.position() + Vec3(0, TORSO, 0);
    // A held ladder keeps him out to 0.35, while a new one must be within 0.1 or touch him, so
    // small drifts don't drop him.
    if (_held) return _held->contains(torso, HELD_REACH) || _held->touches(_player) ? _held.get() : nullptr;
    for (Node* node : _player.tree()->group(id("ladder")))
        if (auto* ladder = dynamic_cast<LadderZone*>(node); ladder && (ladder->contains(torso, REACH) || ladder->touches(_player)))
            return ladder;
    return nullptr;
}

bool LadderClimb::holds(const Vec3& wish, Vec2 input) {
    // Counted down before the test: 24 set by leave() refuses the next 23 calls.
    _rest_steps = std::max(_rest_steps - 1, 0);
    LadderZone* ladder = _rest_steps ? nullptr : in_reach();
    if (!ladder) {
        let_go();
        return false;
    }
    if (_held) return true;
    // From below against the wall; from above backward over the edge.
    const float toward = -glm::dot(wish, ladder->face_out());
    // With the top at 3, feet above 2.6 count as above.
    const bool above = _player.position().y > ladder->climb_feet_y_range().high - NEAR_TOP;
    if (above ? !(toward < -0.2f && input.y > 0.1f) : toward <= 0.2f) return false;
    _held = ladder;
    // Without this, a side key already held would make climb() leap aside at once.
    _side_is_old = std::fabs(input.x) > 0.45f;
    _player.snap = 0;
    return true;
}

void LadderClimb::let_go() {
    if (!_held) return;
    _held = nullptr;
    _player.snap = 0.55f;
}

void LadderClimb::leave(const Vec3& velocity, float delta_s) {
    let_go();
    _rest_steps = REST_STEPS;
    _player.velocity = velocity;
    _player.slide(delta_s);
}

void LadderClimb::climb(Vec2 input, bool jumps, float delta_s) {
    const LadderZone& ladder = *_held;
    const Vec3 out = ladder.face_out(), at = _player.position();
    const float top = ladder.climb_feet_y_range().high;
    if (jumps) { return leave(out * 2.8f + Vec3(0, 4.2f, 0), delta_s); }
    if (std::fabs(input.x) <= 0.45f) _side_is_old = false;
    else if (!_side_is_old) {
        const Vec3 right = glm::cross(-out, Vec3(0, 1, 0));  // of who faces the wall
        return leave(right * std::copysign(2.6f, input.x) + out * 0.6f, delta_s);
    }
    float rise = -input.y * ladder.climb_speed;
    if (_side_is_old && input.y == 0) rise = ladder.climb_speed;  // pushes against the wall from the side
    // The cap below stops the feet at the top, so this lifts and pushes him over the edge.
    if (at.y >= top - AT_TOP && rise > 0) {
        _player.set_position({at.x, top + 0.15f, at.z});
        return leave(out * -2.8f + Vec3(0, 2.2f, 0), delta_s);
    }
    const Vec3 center = ladder.climb_center_at(at.y);
    // With 0.1 left and a step of 0.02 s, the rise is capped at 5; feet above the top are drawn
    // down to it.
    _player.velocity = {(center.x - at.x) * 5, std::min(rise, (top - at.y) / delta_s), (center.z - at.z) * 5};
    _player.slide(delta_s);
    // Only on the way down, or nobody could start from the floor.
    if (rise < -0.05f && _player.on_floor()) {
        let_go();
        _player.velocity = Vec3(0);
    }
    _player.figure().set_locomotion({.moving = std::fabs(rise) > 0.05f, .face_dir = -out, .move_speed = std::fabs(rise), .climbing = true});
}
