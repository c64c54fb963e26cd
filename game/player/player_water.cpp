/*
 * On each step, turns the depth of water over the player's feet into wading, swimming or being
 * under water, and moves him while he swims. feel() comes first in a step: it writes _info and
 * _swim_y, which swim() then reads, and its own last answer decides which thresholds hold now.
 * swim() moves the body, asks what it touched, and leaves _on_ground for the next feel(). Air
 * drains or returns once a step through breathe(), from feel() on foot and from ride() at the
 * wheel.
 */
#include "game/player/player_water.h"

#include "base/flat.h"
#include "game/common/farm_water_query.h"
#include "game/effects/sfx.h"
#include "game/player/local_player.h"

#include <algorithm>

namespace {

constexpr float FEET = 0.08f, EYES = 1.55f;
constexpr float WADE_DEPTH = 0.12f, WADE_END = WADE_DEPTH / 2;  // else every other step along a shore begins anew
constexpr float SWIM_DEPTH = 0.75f, STAND_DEPTH = 0.55f, OUT_OF_WATER = 0.12f;
constexpr float DRAIN = PlayerWater::OXYGEN_MAX / 30, REFILL = PlayerWater::OXYGEN_MAX / 4;
constexpr float ACCELERATION = 43.2f, RISE_SPEED = 2 * PlayerWater::VERTICAL_SPEED;
constexpr float HOLDS_GROUND = 0.3f;  // m/s: in the shallows the feet follow the ground up and down
constexpr float SHORE_REACH = 0.9f, SHORE_DEPTH = 0.35f, SHORE_LOW = 0.04f, SHORE_HIGH = 1.4f, SHORE_LIFT = 0.65f, SHORE_HOP = 2.8f;

}  // namespace

void PlayerWater::feel(float delta_s) {
    const Vec3 at = _player.position();
    const MC::WaterQuery water = farm_water_query::query_at(&_player, at);
    const bool swam = _info.swimming, waded = _info.wading;
    WaterInfo now{.in_water = water.in_water, .surface_y = water.in_water ? water.surface_y : at.y};
    const float feet = at.y + FEET;
    if (water.in_water) now.depth = water.surface_y - feet;
    now.wading = now.depth >= (waded ? WADE_END : WADE_DEPTH);

    // Beginning and ending to swim have different depths, so a wave does not flip him back and
    // forth. With 0.6 m over the feet a walker goes on walking, as that is under 0.75, while a
    // swimmer goes on swimming, as it is not under 0.55. Below 0.55 a swimmer stands up only if
    // something holds his feet.
    const bool stands = (_player.on_floor() || _on_ground) && now.depth < STAND_DEPTH;
    now.swimming = now.in_water && feet <= now.surface_y + OUT_OF_WATER && !stands && (swam || now.depth >= SWIM_DEPTH);
    // From dry air the eyes must be 0.18 m below the surface to count as under; once under, they
    // must be 0.08 m above it to count as out.
    now.underwater = now.swimming && is_under(now.surface_y - (at.y + EYES), _info.underwater);
    _info = now;

    _player.knows_floor = !now.swimming;
    _player.snap = now.swimming ? 0 : 0.55f;
    if (now.swimming) {
        // Without a sample of the waves, which comes as NaN, he floats on the plain surface; NaN
        // let through would end up in his velocity.
        const float swell = farm_water_query::sample_swim_y(&_player, at);
        _swim_y = std::isnan(swell) ? now.surface_y : swell;
        if (!swam) play_sfx(_player, SFX_SPLASH);
    } else {
        // A touch of the ground left over from the last swim would otherwise count as standing
        // when he next comes into water.
        _on_ground = false;
        _dive_pitch = 0;
    }
    breathe(delta_s);
}

// Full air lasts 30 s at 100 / 30 a second and is back after 4 s at 25 a second.
void PlayerWater::breathe(float delta_s) { _oxygen = clamp(_oxygen + (_info.underwater ? -DRAIN : REFILL) * delta_s, 0.0f, OXYGEN_MAX); }

void PlayerWater::ride(bool underwater, float delta_s) {
    // What is not named here falls back to its default, so a driver neither wades nor swims, and
    // the first feel() after the ride starts from the thresholds of someone coming in from the
    // shore.
    _info = {.surface_y = _player.position().y, .underwater = underwater};
    breathe(delta_s);
}

void PlayerWater::swim(const Wish& wish, float delta_s) {
    const bool forced = _oxygen <= NO_AIR;
    const float speed = SWIM_SPEED * _player.vitals().move_speed_mult(), up = forced ? 1 : wish.up;
    Vec3& velocity = _player.velocity;
    const Vec3 target = wish.way * speed;
    velocity.x = move_toward(velocity.x, target.x, ACCELERATION * delta_s);
    velocity.z = move_toward(velocity.z, target.z, ACCELERATION * delta_s);
    // Whoever does not dive comes up and floats; the ground holds where that lies below it.
    const float to_float = _swim_y - FLOAT_FEET_BELOW - _player.position().y;
    // Diving speeds up gradually. Floating takes the speed that would close the whole gap within
    // this step, so delta_s must not be 0: 0.05 m at 1/60 s gives 3 m/s, and a larger gap is held
    // to 6.4 m/s. In the shallows the floating height lies below the ground, and HOLDS_GROUND
    // keeps him from being pressed hard into it.
    if (up < 0) velocity.y = move_toward(velocity.y, up * VERTICAL_SPEED, ACCELERATION * delta_s);
    else if (wish.idle && _info.underwater && !forced) velocity.y = 0;
    else velocity.y = clamp(to_float / delta_s, _on_ground ? -HOLDS_GROUND : -RISE_SPEED, RISE_SPEED);

    _player.slide(delta_s);
    const std::vector<BodyHit>& met = _player.contacts();
    // Must follow slide(), as the contacts wanted are those of this step's movement.
    _on_ground = std::any_of(met.begin(), met.end(), [](const BodyHit& hit) { return hit.normal.y > WalkingBody::WALL_BELOW; });
    if (!_on_ground && wish.way != Vec3(0)) climb_ashore(wish.way);
    show({wish.way, up, wish.idle}, forced);
}

// A bank too steep to walk out on is taken with a heave.
void PlayerWater::climb_ashore(const Vec3& way) {
    // Looks for the top of the bank 0.9 m ahead, from 1.6 m above his feet to 1 m below. Ground
    // more than 0.35 m under the surface is no shore yet, and a rise beyond 1.4 m is too high to
    // heave himself up.
    const Vec3 at = _player.position(), ahead = at + way * SHORE_REACH;
    const BodyHit hit = PhysicsWorld::of(_player).ray(ahead + Vec3(0, 1.6f, 0), ahead - Vec3(0, 1, 0), {_player.mask});
    if (!hit || hit.point.y < _info.surface_y - SHORE_DEPTH) return;
    const float rise = hit.point.y - at.y;
    if (rise < SHORE_LOW || rise > SHORE_HIGH) return;
    // Only the height changes, by at most 0.65 m a step: with a bank 1 m up he gains 0.65 m now,
    // and the hop carries him on upward.
    _player.set_position({at.x, move_toward(at.y, hit.point.y + 0.02f, SHORE_LIFT), at.z});
    _player.velocity.y = std::max(_player.velocity.y, SHORE_HOP);
}

void PlayerWater::show(const Wish& wish, bool forced) {
    const Vec3& velocity = _player.velocity;
    const float steep = velocity.y / VERTICAL_SPEED;
    const bool at_surface = !_info.underwater && wish.up >= 0;
    // The wish alone already tilts him, before he has gathered speed: diving at 0.8 m/s gives
    // 0.25, which is raised to 0.55. Drifting without a wish must pass a small speed first, so
    // that he does not nod on every wave.
    if (wish.up < 0 || (!at_surface && velocity.y < -0.25f)) _dive_pitch = clamp(-steep, wish.up < 0 ? 0.55f : 0.25f, 1.0f);
    else if (forced || wish.up > 0 || (!at_surface && velocity.y > 0.3f))
        _dive_pitch = -clamp(steep, forced || wish.up > 0 ? 0.5f : 0.25f, 1.0f);
    else _dive_pitch = 0;

    const bool wants = wish.way != Vec3(0) || wish.up != 0 || forced;
    // At the surface the rise and fall with the waves is left out, else a floating player would
    // seem to swim.
    const float speed = glm::length(at_surface ? flat(velocity) : velocity);
    _player.figure().set_locomotion({.moving = wants || speed > 0.28f,
                                     .face_dir = wish.way != Vec3(0) ? wish.way : flat(velocity),
                                     .move_speed = std::max(speed, wants ? SWIM_SPEED * _player.vitals().move_speed_mult() : 0.0f),
                                     .swimming = true,
                                     .dive_pitch = _dive_pitch});
}
