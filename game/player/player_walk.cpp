/*
 * Moves the player on foot, one physics step at a time, and tells figure, dust and footsteps what
 * came of it. walk() and stand_still() both change the velocity, slide the body and then call
 * land() with whether he stood on the floor before the slide. From that, land() measures falls
 * against the highest point reached since he left the floor. It also keeps the last place where he
 * stood, to which back_from_below() returns him.
 */
#include "game/player/player_walk.h"

#include "base/flat.h"
#include "base/log.h"
#include "base/time.h"
#include "game/common/caves.h"
#include "game/common/ground.h"
#include "game/common/session_service.h"
#include "game/effects/footsteps.h"
#include "game/effects/ground_dust.h"
#include "game/player/arrival.h"
#include "game/player/local_player.h"
#include "game/player/step_beside.h"
#include "session/presence.h"

#include <algorithm>

namespace {

constexpr float ACCELERATION = 48, FRICTION = 22, AIR_CONTROL = 0.35f, GRAVITY = 26, FALL_GRAVITY_MULT = 1.4f;
constexpr float JUMP_VELOCITY = GRAVITY * PlayerWalk::JUMP_AIR_TIME / (1 + 1 / FALL_GRAVITY_MULT);
// He may still jump so long after leaving an edge, and a wish that comes too early is kept so long
// for the landing.
constexpr float COYOTE_TIME = 0.1f, JUMP_BUFFER_TIME = 0.15f;
constexpr float FALL_POSE_MIN = 0.7f, LAND_MIN_HEIGHT = 1.5f;
constexpr float FLOOR_STEP_HEIGHT = 0.55f, SOIL_STEP_HEIGHT = 0.75f;
constexpr float BLOCKED_PROBE_WAIT = 0.15f, HELD_FOR_S = 0.6f;
constexpr float UNDER_GROUND_M = 1, OFF_THE_LAND_M = 60, WAY_OUT_M = 2;
constexpr double SLOW_MS = 20;

}  // namespace

PlayerWalk::PlayerWalk(LocalPlayer& player) : _player(player), _steps(player.add<FootstepSfx>(player)), _dust(player.add<GroundDustFx>()) {}

// A jump of his own is no fall, however deep it leads, and a drop of less than 0.7 m keeps the
// walking pose.
bool PlayerWalk::falling() const { return !_jumping && !_player.on_floor() && _highest_y - _player.position().y >= FALL_POSE_MIN; }

void PlayerWalk::wish_jump() { _jump_wish_left = JUMP_BUFFER_TIME; }

// Makes the present place the start of everything measured, so that no earlier height counts as a
// fall and no earlier wish as a jump.
void PlayerWalk::rest() {
    _stood = _player.position();
    _highest_y = _stood.y;
    _jumping = false;
    _jump_wish_left = _coyote_left = 0;
    _feet = {};
    _dust->set_foot_motion(_player.position(), 0, false);
}

void PlayerWalk::stand_still(float delta_s) {
    Vec3& velocity = _player.velocity;
    velocity.x = move_toward(velocity.x, 0, FRICTION * delta_s);
    velocity.z = move_toward(velocity.z, 0, FRICTION * delta_s);
    if (!_player.on_floor()) velocity.y -= GRAVITY * delta_s;
    // Asked before the slide, which may change the answer: land() needs both to tell a landing
    // from standing.
    const bool was_on_floor = _player.on_floor();
    _player.slide(delta_s);
    land(was_on_floor);
    _feet = {.on_floor = _player.on_floor()};
    _dust->set_foot_motion(_player.position(), 0, false);
    _player.figure().set_locomotion({});
}

void PlayerWalk::walk(const Wish& wish, float delta_s) {
    const Stopwatch work;
    const PlayerVisual& figure = _player.figure();
    const bool wishes = wish.way != Vec3(0);
    fall_and_jump(delta_s);

    // While the figure pushes off for a sprint he is braked to a stop, harder than by plain
    // friction.
    const bool pushing_off = figure.is_sprint_enter_locked();
    // A stick may be pushed only a little.
    float speed = MOVE_SPEED * _player.vitals().move_speed_mult() * glm::length(wish.keys);
    if (_player.water().info().wading) speed *= PlayerWater::WADING_SPEED;
    if (pushing_off) speed = 0;
    else if (wish.run && figure.is_sprint_speed_ready()) speed *= SPRINT_MULTIPLIER;

    Vec3& velocity = _player.velocity;
    const Vec3 target = pushing_off ? Vec3(0) : wish.way * speed;
    // The most the speed may change in this step: at 60 steps a second 48 / 60 = 0.8 m/s on the
    // floor, and 0.28 m/s in the air.
    const float rate = (pushing_off  ? FRICTION * 2.5f
                            : wishes ? ACCELERATION
                                     : FRICTION) *
        (_player.on_floor() ? 1 : AIR_CONTROL) * delta_s;
    velocity.x = move_toward(velocity.x, target.x, rate);
    velocity.z = move_toward(velocity.z, target.z, rate);

    // Without a wish he may still be gliding, and a kerb can meet him on that way too.
    const Vec3 way = wishes ? wish.way : flat_way(velocity);
    over_obstacles(way, true);
    const bool was_on_floor = _player.on_floor();
    _player.slide(delta_s);
    // Counted down before the second probe, so that a wait begun there is not shortened in the
    // same step.
    _step_wait = std::max(0.0f, _step_wait - delta_s);
    over_obstacles(way, false);
    land(was_on_floor);

    const float flat_speed = flat_length(velocity);
    // Held is who wants to walk and yet hardly moved in the slide just made.
    free_himself(wishes && flat_speed < 0.05f, delta_s);
    _feet = {flat_speed, wishes || flat_speed > 0.22f, _player.on_floor(), wish.run};
    tell_figure(wish, speed);
    _dust->set_foot_motion(_player.position(), flat_speed, _feet.on_floor, wish.run);
    _steps->tick(delta_s, _feet.moving && _feet.on_floor, wish.run, figure.rig());
    if (work.ms() > SLOW_MS)
        log_info("[frame-diag] player physics slow=%.0fus blocked=%d", work.ms() * 1000,
                 _player.on_floor() && way != Vec3(0) && _player.met_wall());
}

void PlayerWalk::fall_and_jump(float delta_s) {
    Vec3& velocity = _player.velocity;
    if (_player.on_floor()) {
        _coyote_left = COYOTE_TIME;
        // Takes away what is left of a fall but leaves an upward speed as it is.
        velocity.y = std::max(velocity.y, 0.0f);
    } else {
        _coyote_left = std::max(0.0f, _coyote_left - delta_s);
        velocity.y -= GRAVITY * (velocity.y < 0 ? FALL_GRAVITY_MULT : 1) * delta_s;
    }
    if (!wishes_jump()) return;
    // Within the moment of grace after an edge _jumping forbids a second jump. The wish ages only
    // here, while it cannot be granted.
    if (_jumping || (!_player.on_floor() && _coyote_left <= 0)) {
        _jump_wish_left = std::max(0.0f, _jump_wish_left - delta_s);
        return;
    }
    _jumping = true;
    // Both are used up, or one wish could lift him twice.
    _coyote_left = _jump_wish_left = 0;
    velocity.y = JUMP_VELOCITY;
    _player.figure().start_jump();
}

// Whoever something was built around gets out of it by walking.
void PlayerWalk::free_himself(bool held, float delta_s) {
    // Any step in which he gets on starts the count anew.
    _held_s = held ? _held_s + delta_s : 0;
    if (_held_s < HELD_FOR_S) return;
    _held_s = 0;
    // Whoever merely walks against a wall is held as well, but has room where he stands and is
    // left there.
    if (!has_room(_player, _player.position())) come_down(_player, _player.position());
}

// A kerb, a step or a soil bed in the way is climbed; a wall is not asked again for a moment.
void PlayerWalk::over_obstacles(const Vec3& way, bool before_slide) {
    // In the air or in a jump nothing is climbed, and without a direction there is nowhere to
    // probe.
    if (!_player.on_floor() || way == Vec3(0) || _step_wait > 0 || _jumping) return;
    if (!before_slide && !_player.met_wall()) return;
    if (_player.step_up(way, FLOOR_STEP_HEIGHT) || _player.step_up(way, SOIL_STEP_HEIGHT, Surface::soil)) return;
    // Only a wall that the slide has met starts the wait, which then silences the probe before the
    // slide as well.
    if (!before_slide) _step_wait = BLOCKED_PROBE_WAIT;
}

// However he came to be under the land, where nothing would ever hold him: he stands again where he last did.
bool PlayerWalk::back_from_below() {
    const Vec3 at = _player.position();
    // Whoever stands or has fallen less than a metre is done with here, before the terrain is
    // asked for.
    if (_player.on_floor() || _highest_y - at.y < UNDER_GROUND_M) return false;
    const float ground = height_at_raw(find_terrain(&_player), at.x, at.z);
    // With ground at 12 m he counts as under it from 11 m down, unless he is in a cave. Where no
    // ground height is known, he must be 60 m below where he last stood.
    if (at.y > (std::isnan(ground) ? _stood.y - OFF_THE_LAND_M : ground - UNDER_GROUND_M) || in_cave(*_player.tree(), at)) return false;
    log_warning("[player] fell under the land at %.1f, %.1f", at.x, at.z);
    const Vec3 stood = _stood;
    if (!step_beside(_player, stood, WAY_OUT_M)) come_down(_player, stood);
    return true;
}

void PlayerWalk::land(bool was_on_floor) {
    // He has been put elsewhere, so the rest must not take the way there for a fall.
    if (back_from_below()) return;
    const float y = _player.position().y;
    if (_player.on_floor()) _stood = _player.position();
    // Just after the push-off the floor may still be reported: while he moves upward the jump goes
    // on.
    if (_player.on_floor() && _player.velocity.y <= 0.05f) _jumping = false;
    if (was_on_floor) {
        // Kept level with him while he walks, so that a fall is measured from the edge he leaves.
        _highest_y = y;
        return;
    }
    _highest_y = std::max(_highest_y, y);
    if (!_player.on_floor()) return;
    const float fall = _highest_y - y;
    _highest_y = y;
    // A fall of 2 m gives 0.5 * 0.18 + 0.6 = 0.69, and from about 3.4 m on it stays at 0.95. Below
    // 1.5 m a lighter shake follows, and below 0.5 m none.
    if (fall >= LAND_MIN_HEIGHT) _player.camera().add_trauma(clamp((fall - 1.5f) * 0.18f + 0.6f, 0.6f, 0.95f));
    else if (fall >= 0.5f) _player.camera().add_trauma(clamp(fall * 0.16f, 0.1f, 0.22f));
    _player.landed(fall);
    if (fall < LAND_MIN_HEIGHT) return;
    const float length = _player.figure().start_land();
    if (length <= 0) return;
    // He stands still for as long as the landing is played; without a length there is neither a
    // lock nor a message to others.
    _player.lock_movement(length);
    if (GameNet* net = game_net_if_any(&_player)) net->presence.broadcast_action("Jump_Land");
}

// Needs _feet of this step, so it comes after the slide. The figure gets the larger of real and
// wished speed, and so keeps striding when something holds him back.
void PlayerWalk::tell_figure(const Wish& wish, float speed) {
    const bool wishes = wish.way != Vec3(0), airborne = _jumping || !_player.on_floor() || _player.velocity.y > 0.05f;
    _lean = wishes && wish.keys.y < -0.15f ? wish.keys.x : 0;
    _player.figure().set_locomotion({.moving = wishes,
                                     .sprinting = wish.run,
                                     .face_dir = wishes ? wish.way : flat_way(_player.velocity),
                                     .airborne = airborne,
                                     .move_speed = std::max(_feet.speed, wishes ? speed : 0.0f),
                                     .strafe_lean = _lean,
                                     .falling = airborne && falling()});
}
