// How a vehicle moves while somebody drives it.
#include "base/flat.h"
#include "engine/physics/physics_world.h"
#include "engine/terrain/terrain.h"
#include "game/common/caves.h"
#include "game/common/farm_water_query.h"
#include "game/common/session_service.h"
#include "game/common/things.h"
#include "game/effects/wheel_dust.h"
#include "game/ui_kit/game_toast.h"
#include "game/vehicles/engine_sound.h"
#include "game/vehicles/farm_vehicle.h"
#include "game/vehicles/vehicle_manager.h"
#include "rules/own_player.h"
#include "rules/vehicle_upgrades.h"

#include <algorithm>

namespace {

// From the catalog's figures of strength to newtons, and to the newton seconds that brakes take away in a step.
constexpr float ENGINE_N = 0.16f * 1.5f, BRAKE_NS = 2.5f;
// It applies in the first gear while no shift is going on; during a shift press_pedals leaves a
// quarter of the engine instead.
constexpr float FIRST_GEAR = 1.25f;  // pulls harder: the heaviest climb too
constexpr float SHORE_PULL = 16;     // m/s², a little more than what draws it down
constexpr float PRESSED = 0.05f;     // a pedal below this is released
constexpr float WHEEL_LOCK = 0.42f;  // of the wheels one sees, radians
constexpr float REPLACED_M = 30;     // farther from its rig the vehicle was put elsewhere
constexpr float CRASH = 3;           // m/s lost in one step
constexpr float HANGS_S = 0.4f;      // and does not get away: on a rock, perhaps
constexpr float BED_M = 0.28f;       // height of a soil bed

// Covers the share rate * delta_s of what is left, so it slows down as it nears the target. At
// rate 8 and a step of 1/60 s that is 0.13 of the gap; a step of 1/8 s or longer lands on the
// target and does not pass it.
float toward(float from, float to, float rate, float delta_s) { return lerp(from, to, clamp(rate * delta_s, 0.0f, 1.0f)); }

// Nobody sees the walls around the world: a vehicle rolls out before them.
float held_at_the_end(const Vec3& at, const Vec3& speed) {
    constexpr float FROM_M = 45, WALL_M = 8, HOLDS = 5;
    const auto toward_wall = [](float place, float pace) {
        return place * pace > 0 ? clamp(1 - (Terrain::HALF - WALL_M - std::fabs(place)) / FROM_M, 0.0f, 1.0f) : 0;
    };
    return HOLDS * std::max(toward_wall(at.x, speed.x), toward_wall(at.z, speed.z));
}

}  // namespace

// What the driver asks for in one step, with the vehicle's state already worked in. wish_of fills
// it, wade and drive may still hold it back, and from then on both ways of driving only read it.
struct FarmVehicle::Wish {
    // A pedal below 0 goes forward, one above 0 brakes and then backs.
    float steer = 0, pedal = 0;     // as given
    float throttle = 0, brake = 0;  // 0..1
    bool handbrake = false, powerless = false;
    float strength = 1, acceleration = 40, brakes = 50, top = 16, mass = 2200;
    float held = 0;         // m/s² against the way for each m/s
    bool too_deep = false;  // that way
    float share_of_top(float speed) const { return clamp(std::fabs(speed) / top, 0.0f, 1.0f); }
};

// A vehicle without fuel or broken loses its throttle but keeps its brake, so it can still be
// stopped while it rolls. Engine upgrades raise acceleration and top speed by the same factor. A
// mass below 400 counts as 400, as in make_rig, since forces are worked out from it and driving
// without a rig divides by it.
FarmVehicle::Wish FarmVehicle::wish_of(Vec2 input, bool handbrake) const {
    const VehicleCatalog::VehicleDef& def = _rig.def;
    Wish wish;
    wish.steer = clamp(input.x, -1.0f, 1.0f);
    wish.pedal = clamp(input.y, -1.0f, 1.0f);
    wish.handbrake = handbrake;
    wish.powerless = is_fuel_empty() || is_broken();
    wish.throttle = wish.powerless ? 0 : std::max(-wish.pedal, 0.0f);
    wish.brake = std::max(wish.pedal, 0.0f);
    wish.strength = static_cast<float>(VehicleUpgradeCatalog::mult_from_pct(_engine_pct));
    wish.acceleration = def.acceleration * wish.strength;
    wish.brakes = def.brake;
    wish.top = def.max_speed * wish.strength;
    wish.mass = std::max(def.mass, 400.0f);
    return wish;
}

// Water holds back who goes deeper. Where it reaches the seats, the only way on is out, unless something stands in it: whoever is
// held under a bridge comes away from there by deeper water.
void FarmVehicle::wade(Wish& wish) {
    constexpr float WADES_M = 0.15f, DEEPEST_M = 0.75f, HOLDS = 8, LETS_OUT = 0.5f, AHEAD_M = 1.5f, DROP_M = 0.05f, LEVEL = 0.1f;
    constexpr float HELD_S = 0.5f, ROUND_M = 12;
    // height_on(0) is how high the origin stands over ground at height 0, so what is left is the
    // height on which the wheels stand.
    const float wheels = position().y - height_on(0), depth = farm_water_query::sample_surface_y(this, position()) - wheels;
    const float slope = std::fabs((rotation() * Vec3(0, 0, 1)).y);
    // Set in water and kept after leaving it until the vehicle is nearly level, within some 6
    // degrees, so that the pull in press_pedals does not end halfway up the bank.
    _on_shore = depth > 0 || (_on_shore && slope > LEVEL);
    if (!(depth > WADES_M)) {  // nor where there is none
        _told_deep = false;
        // Infinitely far away, so the test against ROUND_M below cannot be met until the vehicle
        // has been held somewhere again.
        _held_at = Vec3(INFINITY);
        return;
    }
    // Going down is held sixteen times as hard as going level or up. At a depth of 0.45 m the
    // share is 0.3 / 0.6, one half, which gives 4 on the way down and 0.25 otherwise.
    wish.held = (_velocity.y < -0.05f ? HOLDS : LETS_OUT) * std::min((depth - WADES_M) / (DEEPEST_M - WADES_M), 1.0f);
    const Vec3 here = position();
    // _held_s comes from tell_of_tree in the step before: the engine works, yet the vehicle hardly
    // moves. Within 12 m of the place where that lasted over half a second, deep water no longer
    // takes the engine away.
    if (_held_s > HELD_S) _held_at = here;
    if (depth < DEEPEST_M || std::fabs(wish.pedal) < PRESSED || glm::distance(here, _held_at) < ROUND_M) return;
    // Looks 1.5 m on in the direction the pedal asks for. The way is closed only where the ground
    // there lies 5 cm or more lower; level or rising ground stays open even in the deepest water.
    const Vec3 on = here + ahead() * (wish.pedal < 0 ? AHEAD_M : -AHEAD_M);
    if (wheel_ground_at(on.x, on.z) > wheel_ground_at(here.x, here.z) - DROP_M) return;
    wish.powerless = wish.too_deep = true;
    wish.throttle = 0;
    if (!std::exchange(_told_deep, true)) toast(this, ToastKind::warn, "ui.veh.too_deep");
}

// It stands on its wheels exactly as it stood parked, so that getting in moves nothing.
void FarmVehicle::make_rig() {
    // Hubs are turned by the resting pitch, then each wheel gets the height of its hub above one
    // common ground line, so that large and small wheels touch it together. lowest_wheel() is
    // measured under the same pitch; both have to use the same angle.
    const float pitch = _look->rest_pitch(), ground = _look->lowest_wheel() - _rig.def.ground_clearance;
    WheeledBody::Build build{.mass = std::max(_rig.def.mass, 400.0f), .size = _rig.def.collision_size};
    build.one_middle = _rig.def.category != VehicleCatalog::Category::cars;
    for (const VehicleLook::Wheel& wheel : _look->wheels()) {
        const Vec3 hub = glm::angleAxis(pitch, Vec3(1, 0, 0)) * wheel.hub;
        build.wheels.push_back({hub, std::max(hub.y - ground, 0.15f), wheel.steers});
    }
    _body = std::make_unique<WheeledBody>(std::move(build), Transform{position(), rotation(), Vec3(1)});
    // Starts where sink would end, so that a new rig does not spend its first half second
    // settling.
    _sunk = _ignore_soil ? BED_M : 0;
    // From zero no speed can be lost, so the first step of the rig is never taken for a crash.
    _speed_before = 0;
}

// Besides the speeds this forgets what the next step would compare with. With an old
// _ground_before, a vehicle put on higher ground would seem to have climbed there in one step;
// with an old _speed_before, drive_rig would take the stop for a crash.
void FarmVehicle::stop_motion() {
    _velocity = Vec3(0);
    _airborne = _reversing = false;
    _ground_before = NAN;
    _rise = _speed_before = 0;
    if (_body) {
        _body->velocity = _body->spin = Vec3(0);
        _body->engine = 0;
    }
}

// Gives dust, gears and sound a step without speed or pedal, so that they come to rest along with
// the vehicle. The gears need a duration, and as none is passed in they get a sixtieth of a
// second.
void FarmVehicle::hold_still() {
    if (!_driver) return;
    stop_motion();
    _pose_before = _pose;
    _dust->set_motion(0, 0, 1);
    _train.turn(0, 0, _rig.def.max_speed, 1.0f / 60);
    _sound->tick(_train.rpm, 0);
}

// The order counts. The pose is kept before anything changes it, sink sets what the rig collides
// with before the rig steps, and wade runs before tell_why_still, which looks at too_deep. Of the
// holds by water and by the world's edge the stronger one applies, not their sum.
void FarmVehicle::drive(Vec2 input, float delta_s, bool handbrake) {
    if (!_driver) return;
    _impact_wait_s = std::max(_impact_wait_s - delta_s, 0.0f);
    _pose_before = _pose;
    sink(delta_s);
    Wish wish = wish_of(input, handbrake);
    wade(wish);
    wish.held = std::max(wish.held, held_at_the_end(position(), _velocity));
    tell_why_still(wish);
    if (_body) drive_rig(wish, delta_s);
    else drive_without_rig(wish, delta_s);
}

// Told at each new press.
void FarmVehicle::tell_why_still(const Wish& wish) {
    // Above 0.5 m/s this pedal merely brakes, which needs no engine; only a slower vehicle is
    // being asked to back.
    const bool backs = wish.pedal > PRESSED && flat_length(_velocity) < 0.5f;
    // too_deep makes the wish powerless as well, but wade has a message of its own for that.
    if (!wish.powerless || wish.too_deep || (wish.pedal >= -PRESSED && !backs)) return void(_told_still = false);
    if (std::exchange(_told_still, true)) return;
    const VehicleManager* manager = VehicleManager::of(this);
    // Damage goes before fuel: whoever is broken and empty at once hears only of the damage.
    if (is_broken() && manager && manager->mechanic_called) return toast(this, ToastKind::info, "ui.drive.mechanic_comes");
    if (is_broken()) return tell_broken();
    const GameNet* net = game_net_if_any(this);
    const bool carries_fuel = net && net->me.inventory_qty(id("product_fuel")) > 0;
    toast(this, ToastKind::warn, carries_fuel ? "ui.veh.pour_can" : "ui.veh.no_fuel");
}

// Half a second from the top of a bed down to the ground it lies on, and as long up again.
void FarmVehicle::sink(float delta_s) {
    // 0.28 m in half a second is 0.56 m/s, or about 9 mm in a step of 1/60 s.
    _sunk = move_toward(_sunk, _ignore_soil ? BED_M : 0, BED_M / 0.5f * delta_s);
    if (!_body) return;
    _body->sinks = _sunk;
    // Soil leaves the mask only at full depth. Until then the rig still meets the beds and learns
    // from sinks how far it is down.
    _body->mask = _sunk >= BED_M ? VEHICLE_MASK & ~LAYER_SOIL : VEHICLE_MASK;
}

// One step with the rig: pedals and wheels are set, the body steps, and its place and velocity are
// copied to the vehicle. The checks behind that read the copies and so have to follow them.
void FarmVehicle::drive_rig(const Wish& wish, float delta_s) {
    WheeledBody& body = *_body;
    // After a step both places agree, so a gap this wide comes from outside and the rig follows
    // the vehicle. A smaller gap is undone the other way round, as set_transform below takes the
    // rig's place.
    if (glm::distance(body.place().position, position()) > REPLACED_M) {
        body.put_at({position(), rotation(), Vec3(1)});
        stop_motion();
    }
    const float speed = glm::dot(flat(_velocity), ahead());
    _train.turn(speed, wish.throttle, wish.top, delta_s);
    press_pedals(wish, speed);
    turn_wheels(wish, speed, delta_s);

    const Vec3 before = position();
    // The difference of the two tests is 1, 0 or -1, the direction in which the engine pushes.
    // When a place comes back it replaces the physics step, and the velocity is worked out from
    // the distance, so delta_s must not be 0.
    if (const auto out = _way_out.step(*this, body, (body.engine > 0) - (body.engine < 0), delta_s)) {
        body.put_at(*out);
        body.velocity = (out->position - before) / delta_s;
    } else {
        body.step(*this, delta_s);
    }
    set_transform({body.place().position, body.place().rotation, Vec3(1)});
    _velocity = body.velocity;
    _airborne = !body.grounded();
    right_itself(delta_s);
    tell_of_tree(delta_s);
    // tell_of_tree has just counted _held_s, so this already sees the present step.
    if (_held_s > HANGS_S) body.let_over();

    // Going from 9 to 5 m/s in one step loses 4, which counts as a hit of 4, unless the brake is
    // pressed to 0.4 or more. When right_itself has acted, both speeds are 0 and nothing is lost.
    const float now = flat_length(_velocity), lost = _speed_before - now;
    if (lost > CRASH && wish.brake < 0.4f) hit(lost);
    _speed_before = now;
    // Fuel goes by level distance covered, so pushing against a wall without moving burns none
    // here.
    burn_fuel(flat_length(position() - before));

    // The rig's own rotation already carries the tilt of the ground. The pose only returns to
    // rest, or the tilt left from follow_ground would be added to it.
    _pose.pitch = toward(_pose.pitch, _look->rest_pitch(), 8, delta_s);
    _pose.roll = toward(_pose.roll, 0, 8, delta_s);
    // make_rig took the wheels over in the look's order, so equal indices are the same wheel.
    for (size_t i = 0; i < body.wheels().size() && i < _look->wheels().size(); ++i)
        _pose.raised[static_cast<size_t>(_look->wheels()[i].place)] = body.wheels()[i].raised;
    after_step(wish, delta_s);
}

// Engine, brakes and what else slows it.
void FarmVehicle::press_pedals(const Wish& wish, float speed) {
    // The first case that fits decides: handbrake, braking while rolling forward, backing,
    // pulling. If none fits, the vehicle coasts on a weak brake. The lines after the cases then
    // change what they chose.
    WheeledBody& body = *_body;
    const float share = wish.share_of_top(speed);
    // With the default figures of Wish, 2200 kg and an acceleration of 40, the engine gives 2200 *
    // 40 * 0.24 = 21120 N, or 9.6 m/s².
    const float strongest = wish.mass * wish.acceleration * ENGINE_N, coast = wish.mass * 0.008f;
    float engine = 0, brake = coast;
    body.drag = 0.6f;
    if (wish.handbrake) {
        const bool pulls = wish.throttle > PRESSED;
        if (pulls) engine = strongest * wish.throttle * (1.15f - clamp(share, 0.3f, 1.0f));
        brake = wish.mass * 0.03f;
        body.drag = pulls ? 1.2f : 3.5f;
    } else if (wish.brake > PRESSED && speed > 0.5f) {
        // Brakes of 40 are the unit: 50 brake 1.25 times as hard, through the wheels and through
        // the drag alike.
        brake = wish.mass * 0.06f * wish.brake * wish.brakes / 40;
        body.drag = 7 * wish.brake * wish.brakes / 40;
    } else if (wish.brake > PRESSED && !wish.powerless) {
        // Backing has half the engine and ends at 35 percent of the top speed, 5.6 m/s for a top
        // of 16.
        if (speed > -0.35f * wish.top) engine = -strongest * 0.5f * wish.brake;
    } else if (wish.throttle > PRESSED && speed < wish.top) {
        // The factor is 0.95 up to a quarter of the top speed and sinks to 0.2 just below it; at
        // the top this case no longer applies.
        engine = strongest * wish.throttle * (1.2f - clamp(share, 0.25f, 1.0f));
    }
    if (wish.too_deep) brake = wish.mass * 0.06f;
    if (_train.shift_left > 0) engine *= 0.25f;
    else if (_train.gear == 1) engine *= FIRST_GEAR;
    // The floor only ever raises the engine, and a vehicle whose engine is off gets nothing. On a
    // slope of 30 degrees the nose rises by 0.5, so it is pushed with at least 16 * 0.5 + 2 = 10
    // m/s².
    if (_on_shore && engine != 0) {  // out of the water it climbs the steepest shore
        const float way = engine > 0 ? 1.0f : -1.0f, rises = std::max(way * (rotation() * Vec3(0, 0, 1)).y, 0.0f);
        engine = way * std::max(std::fabs(engine), wish.mass * (SHORE_PULL * rises + 2));
    }
    body.drag += wish.held * flat_length(_velocity);
    body.engine = engine;
    body.brake = brake * BRAKE_NS;
}

// The handbrake halves the grip roughly and leaves the rear with less than the front, so the tail
// breaks out first. It also keeps the full steering angle at speed, while otherwise 45 percent of
// it is left at the top.
void FarmVehicle::turn_wheels(const Wish& wish, float speed, float delta_s) {
    WheeledBody& body = *_body;
    body.keeps_lane = !wish.handbrake;
    body.locked_rear = wish.handbrake;
    body.front_grip = wish.handbrake ? 1.4f : 2.8f;
    body.rear_grip = wish.handbrake ? 1.1f : 2.4f;

    const bool steers = std::fabs(wish.steer) > PRESSED;
    _steer = toward(_steer, steers ? wish.steer : 0, steers ? 6 : 8, delta_s);
    body.steering = _steer * _rig.def.turn_speed * 0.2f * (wish.handbrake ? 1 : 1 - 0.55f * wish.share_of_top(speed));
    if (wish.handbrake && steers && body.grounded()) swing_tail(delta_s);
}

// At the end of a field even a slow machine comes round into the next strip, as long as it rolls.
void FarmVehicle::swing_tail(float delta_s) {
    // The wished spin starts at a pace of 0.5 m/s and is full at 4; at 2.25 m/s it is half, 1.15
    // rad/s at full steering. Rolling backwards turns its sign round, as steering does.
    constexpr float RAD_S = 2.3f, FULL_AT = 3.5f, RATE = 6;
    const Vec3 up = rotation() * Vec3(0, 1, 0);
    const float speed = glm::dot(flat(_velocity), ahead()), pace = flat_length(_velocity);
    const float wished = -_steer * RAD_S * clamp((pace - 0.5f) / FULL_AT, 0.0f, 1.0f) * (speed < -0.5f ? -1.0f : 1.0f);
    const float now = glm::dot(_body->spin, up);
    // Only adds what is missing: a tail that already swings faster the right way is left alone. A
    // step of 1/60 s makes up a tenth of the difference.
    if (std::fabs(now) < std::fabs(wished) || now * wished < 0) _body->spin += up * ((wished - now) * std::min(RATE * delta_s, 1.0f));
}

// A thin trunk is easily lost below a wide machine's nose.
void FarmVehicle::tell_of_tree(float delta_s) {
    constexpr float GOES = 1, STANDS = 0.3f, WAIT_S = 0.5f, BESIDE_M = 0.4f;
    const float pace = flat_length(_velocity);
    if (pace > GOES) _told_tree = false;
    // Also read by drive_rig and, in the next step, by wade. It starts again from 0 as soon as the
    // engine rests or the pace reaches 0.3 m/s.
    _held_s = _body->engine != 0 && pace < STANDS ? _held_s + delta_s : 0;
    if (_told_tree || _held_s < WAIT_S) return;
    const Vec3& size = _rig.def.collision_size;
    // The end that pushes is searched: the nose when going forward, the tail when backing.
    const Vec3 end = ahead() * (_body->engine > 0 ? size.z / 2 : -size.z / 2);
    const Vec3 bumper = position() + end + Vec3(0, 1, 0);
    if (PhysicsWorld::of(*this).things_near(bumper, size.x / 2 + BESIDE_M, static_cast<uint16_t>(ThingKind::tree)).empty()) return;
    _told_tree = true;
    toast(this, ToastKind::info, "ui.veh.tree_in_way");
}

// On its side or roof it cannot go on: after a moment it stands on its wheels again, looking the same way.
void FarmVehicle::right_itself(float delta_s) {
    // LIES is the height of the vehicle's upward axis: below 0.25 it is tilted by more than about
    // 75 degrees. Moving at SLOW or faster resets the wait, so a vehicle still tumbling is left to
    // the physics.
    constexpr float LIES = 0.25f, SLOW = 3, WAIT_S = 1.2f, DROP_M = 0.6f;
    const bool lies = (rotation() * Vec3(0, 1, 0)).y < LIES && flat_length(_velocity) < SLOW;
    _lying_s = lies ? _lying_s + delta_s : 0;
    if (_lying_s < WAIT_S) return;
    _lying_s = 0;
    Vec3 way = ahead();
    // With the nose straight up or down there is no level direction, and a fixed one gives the yaw
    // below.
    if (way == Vec3(0)) way = {0, 0, -1};
    const Vec3 place{position().x, ground_at(position(), STANDS_ABOVE_M) + DROP_M, position().z};
    _body->put_at({place, from_yaw(std::atan2(way.x, way.z)), Vec3(1)});
    set_transform(_body->place());
    // Also clears the spin of the rig, which would otherwise carry on from the fall.
    stop_motion();
}

// Above 0.5 m/s the motion alone decides; below that a pressed pedal does, so that the answer is
// there before the vehicle moves. Motion counts as backward only when it points some 3 degrees
// past sideways, which keeps a plain slide out.
bool FarmVehicle::backing(const Vec3& speed, float pedal) const {
    const float pace = glm::length(speed);
    const bool behind = pace > 0.1f && glm::dot(speed, ahead()) < -0.05f * pace;
    if (pace > 0.5f) return behind;
    return std::fabs(pedal) > PRESSED ? pedal > 0 : behind;
}

void FarmVehicle::after_step(const Wish& wish, float delta_s) {
    const Vec3 speed = flat(_velocity);
    const float pace = glm::length(speed);
    _reversing = wish.pedal > PRESSED && backing(speed, wish.pedal) && pace > 0.2f;  // not who is thrown back by a wall
    _pose.turned = -_steer * WHEEL_LOCK;
    // Signed, so the wheels turn back when the vehicle rolls back.
    _pose.rolled_m += glm::dot(speed, ahead()) * delta_s;
    seat_driver();
    if (in_cave(*tree(), position()) != _in_cave) light_lamps();
    _dust->set_motion(_airborne ? 0 : pace, _steer, _rig.def.max_speed);
    _sound->set_running(!wish.powerless);
    _sound->tick(_train.rpm, std::fabs(wish.pedal));
}

// --- without a rig: the vehicle itself is moved, and stands on the ground by follow_ground ---

void FarmVehicle::drive_without_rig(const Wish& wish, float delta_s) {
    const Vec3 forward = ahead();
    if (forward == Vec3(0)) return;
    const float before = glm::dot(flat(_velocity), forward), fast = clamp(flat_length(_velocity) / wish.top, 0.0f, 1.0f);
    _train.turn(before, wish.throttle, wish.top, delta_s);

    // 1200 kg is the unit: a vehicle of 2400 kg changes its speed half as fast.
    const float light = 1200 / wish.mass, cut = _train.shift_left > 0 ? 0.25f : 1;
    const auto change = [&](const Vec3& target, float rate) {
        _velocity.x = move_toward(_velocity.x, target.x, rate * light * delta_s);
        _velocity.z = move_toward(_velocity.z, target.z, rate * light * delta_s);
    };
    const bool pulls = wish.throttle > PRESSED, brakes = wish.brake > PRESSED;
    if (wish.handbrake && pulls) {
        change(forward * (wish.top * wish.throttle), wish.acceleration * (1.15f - 0.5f * fast) * cut);
        change(Vec3(0), wish.brakes * (0.45f - 0.27f * fast));
    } else if (wish.handbrake) {
        change(Vec3(0), wish.brakes * (1.15f - 0.7f * fast));
    } else if ((brakes && before > 0.5f) || (pulls && before < -0.5f)) {
        // Whoever presses against the way it rolls is braked first; below 0.5 m/s the cases
        // further down let the engine take it the other way.
        change(Vec3(0), wish.brakes * 1.5f);
    } else if (brakes && !wish.powerless) {
        change(forward * (-0.35f * wish.top * wish.brake), wish.acceleration * 0.8f);
    } else if (pulls) {
        change(forward * (wish.top * wish.throttle), wish.acceleration * (1.2f - 0.55f * fast) * cut);
    } else {
        change(Vec3(0), wish.brakes * 0.18f);
    }
    // The share is capped at 1, so a long step can stop the vehicle but not throw it back.
    _velocity -= flat(_velocity) * std::min(wish.held * delta_s, 1.0f);

    // Tyres take away what slides aside.
    const Vec3 aside = glm::cross(Vec3(0, 1, 0), forward);
    const float slide = glm::dot(flat(_velocity), aside),
                quick = clamp(flat_length(_velocity) / std::max(_rig.def.max_speed, 1.0f), 0.0f, 1.0f);
    // At top speed 0.7 of the grip is left, with full steering 0.45, and the handbrake takes that
    // down to 0.14 of itself.
    const float grip = _rig.def.lateral_grip * (wish.handbrake ? 0.14f : 1) * (1 - (0.3f + 0.25f * std::fabs(_steer)) * quick);
    const Vec3 held = forward * glm::dot(flat(_velocity), forward) + aside * move_toward(slide, 0, grip * delta_s);
    _velocity = {held.x, _velocity.y, held.z};

    const float pace = glm::length(held), speed = glm::dot(held, forward);
    const bool back = backing(held, wish.pedal), steers = std::fabs(wish.steer) > PRESSED;
    _steer = toward(_steer, steers ? wish.steer : 0, steers ? 6 : 8, delta_s);
    const float angle = _steer * _rig.def.turn_speed * 0.26f * (1 - 0.58f * clamp(pace / wish.top, 0.0f, 1.0f));
    float turning = speed;
    // Below 1 m/s it turns as if it went 1 m/s, so that a vehicle just starting already answers
    // the wheel.
    if (std::fabs(speed) < 1 && (std::fabs(wish.pedal) > PRESSED || pace > 0.08f)) turning = back ? -1 : 1;
    else if (std::fabs(speed) < 0.15f) turning = 0;
    const float wheelbase = std::max(0.6f * _rig.def.collision_size.z, 1.5f);
    // The turn of a two-wheeled model: speed / wheelbase * tan(angle). At 6 m/s, 3 m and 0.3 rad
    // that is 0.62 rad/s. Multiplied from the left, it goes round the world's upright axis even on
    // a slope.
    set_rotation(from_yaw(-turning / wheelbase * std::tan(angle) * delta_s) * rotation());

    const Vec3 way = slide_along_walls(flat(_velocity) * delta_s);
    set_position(position() + way);
    burn_fuel(glm::length(way));

    // Taken after the walls, so a blow makes the nose dip too. Losing 5 m/s² asks for a dip of
    // 0.07 rad; from 10 on it stays at 0.14.
    const float gained = (glm::dot(flat(_velocity), forward) - before) / std::max(delta_s, 0.0001f);
    _dip = toward(_dip, clamp(-gained * 0.014f, -0.14f, 0.14f), 7, delta_s);
    _lean = toward(_lean, -_steer * clamp(pace / wish.top, 0.0f, 1.0f) * (wish.handbrake ? 0.18f : 0.12f), 7, delta_s);
    if (wish.handbrake && pace > 2) _dip = toward(_dip, 0.08f, 10, delta_s);
    follow_ground(delta_s);
    after_step(wish, delta_s);
}

// What walls leave of a way. Floors and slopes up to 60 degrees are none.
Vec3 FarmVehicle::slide_along_walls(const Vec3& way) {
    // Six balls stand for the vehicle, three across at each end. Their lower edge is 0.78 m above
    // the origin, so what stays below that stops nobody here.
    constexpr float CLEARANCE = 0.78f, BOUNCE = 0.15f, FLOOR_Y = 0.5f;
    const float length = glm::length(way);
    if (length < 0.001f) return way;
    const Vec3& size = _rig.def.collision_size;
    const float radius = std::max(size.y - CLEARANCE, 0.5f) / 2;
    const auto wall = [&](const Vec3& along) {
        const BodyFilter filter{VEHICLE_GROUND_MASK | LAYER_KERB, {this, _collider}};
        for (const float z : {1.0f, -1.0f})
            for (const float x : {-1.0f, 0.0f, 1.0f}) {
                const Vec3 at = to_world(
                    {x * std::max(size.x / 2 - radius, 0.0f), CLEARANCE + radius, z * std::max(size.z / 2 - radius, 0.0f)});
                const BodyHit hit = PhysicsWorld::of(*this).sweep(at, at + along, radius, filter);
                // Returns the first wall in the order of the balls, not the nearest. One that the
                // way leads off from does not count, so a vehicle touching it can get away.
                if (hit && hit.normal.y < FLOOR_Y && glm::dot(hit.normal, along) < 0) return flat(hit.normal);
            }
        return Vec3(0);
    };
    Vec3 normal = wall(way);
    if (glm::length(normal) < 1e-4f) return way;
    normal = glm::normalize(normal);
    if (const float into = glm::dot(flat(_velocity), normal); into < 0) {
        hit(-into);
        // Takes away the part into the wall and gives 15 percent back: 4 m/s into it become 0.6
        // m/s out of it.
        _velocity -= normal * (into * (1 + BOUNCE));
    }
    const Vec3 rest = way - normal * std::min(glm::dot(way, normal), 0.0f);
    // The rest of the way is swept once more. In a corner it meets a second wall, and then the
    // vehicle does not move at all in this step.
    return glm::length(rest) < 0.001f || wall(rest) != Vec3(0) ? Vec3(0) : rest;
}
