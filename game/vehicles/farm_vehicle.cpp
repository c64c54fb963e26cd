/*
 * Builds a vehicle from its catalog entry and keeps what surrounds the driving: the seat, fuel and
 * damage, lamps, the rear camera, paint, and the picture of a vehicle someone else drives. setup()
 * comes first, since look, dust and collider are made there. mount() turns frames on, and frame()
 * then blends the poses of the last two steps and carries the driver along; dismount() gives him
 * back and parks the vehicle. Changes of fuel and damage leave a dirty mark for whoever reports
 * them, and a paint fade is moved on by frame() too.
 */
#include "game/vehicles/farm_vehicle.h"

#include "base/flat.h"
#include "base/log.h"
#include "engine/physics/physics_world.h"
#include "game/common/caves.h"
#include "game/common/session_service.h"
#include "game/common/things.h"
#include "game/common/town_hour.h"
#include "game/effects/wheel_dust.h"
#include "game/player/local_player.h"
#include "game/ui_kit/game_toast.h"
#include "game/vehicles/engine_sound.h"
#include "rules/own_player.h"
#include "rules/vehicle_upgrades.h"
#include "session/vehicles.h"

#include <algorithm>

FarmVehicle::FarmVehicle(Use use, std::string name) : Node3D(std::move(name)), _use(use), _glide(add<BetweenSteps>("Glide", true)) {
    _glide->set_held(true);  // until somebody drives it in steps
    if (use != Use::display) join(use == Use::own ? id("own_vehicle") : id("others_vehicle"));
}
FarmVehicle::~FarmVehicle() = default;

bool FarmVehicle::setup(Id vehicle, std::string_view preview_paint) {
    const VehicleCatalog::VehicleDef* def = VehicleCatalog::get_def(vehicle);
    if (!def) {
        log_warning("FarmVehicle: unknown id %s", std::string(vehicle.text()).c_str());
        return false;
    }
    _rig = VehicleRigOverrides::apply(*def);
    GameNet* net = game_net_if_any(this);
    _previewed = !preview_paint.empty();
    _paint = preview_paint;
    if (!_previewed && net && _use != Use::others) _paint = net->vehicles.get_vehicle_upgrade(vehicle).paint_id.text();
    _variant = VehicleUpgradeCatalog::factory_variant(_paint);
    _look = _glide->add<VehicleLook>(_rig);
    _look->build(_variant);
    _dust = _glide->add<WheelDust>();
    std::vector<Vec3> hubs;
    for (const VehicleLook::Wheel& wheel : _look->wheels()) hubs.push_back({wheel.hub.x, wheel.hub.y - 0.04f, wheel.hub.z});
    _dust->set_wheels(hubs);
    if (_use != Use::display) {
        _look->set_driven(false);
        BodyLook look{LAYER_TILE_FADES, Surface::hard};
        look.thing.kind = static_cast<uint16_t>(ThingKind::vehicle);
        // The box is centred on its own transform, so it is raised by half its height to stand on
        // the vehicle's origin.
        _collider = add<StaticBody>(look, box_shape(def->collision_size), Transform{{0, def->collision_size.y / 2, 0}}, "Collider");
    }
    // It starts with a full factory tank. A larger tank from apply_upgrades() raises only the
    // limit, not what is in it.
    _fuel = _fuel_max = def->fuel_tank;
    _pose.pitch = _look->rest_pitch();
    // Both poses start equal, so that the first blend does not swing in from zero.
    _pose_before = _pose;
    if (!_paint.empty()) _look->paint(_paint);
    if (_use == Use::others) return true;
    if (_use == Use::own) _sound = add<VehicleEngineSfx>(vehicle);
    if (!_previewed && net) {
        apply_upgrades();
        net->vehicles.vehicle_upgrades_changed.connect(this, [this](const auto&) { apply_upgrades(); });
    }
    return true;
}

void FarmVehicle::leave_tree() {
    if (_driver) dismount();
}

float FarmVehicle::yaw() const {
    const Vec3 way = ahead();
    // x comes before z here: looking along +z is yaw 0, along +x a quarter turn.
    return std::atan2(way.x, way.z);
}
Vec3 FarmVehicle::ahead() const { return flat_way(rotation() * Vec3(0, 0, 1)); }
// Rising and falling do not count; 10 m/s along the ground gives 36.
float FarmVehicle::speed_kmh() const { return std::hypot(_velocity.x, _velocity.z) * 3.6f; }

// --- in and out ---

bool FarmVehicle::mount(LocalPlayer& driver) {
    if (_driver || !_look || _use != Use::own) return false;
    // Getting in moves nothing, unless the ground has changed below it.
    constexpr float SAME_M = 0.04f;
    const Transform as_parked = transform();
    const VehiclePose pose = _pose;
    snap_to_ground(STANDS_ABOVE_M);
    if (glm::distance(position(), as_parked.position) < SAME_M) {
        set_transform(as_parked);
        _pose = _pose_before = pose;
    }
    stop_motion();
    _driver = &driver;
    _parked_on = NAN;
    _told_still = false;
    driver.set_driving(true, this);
    // The driver is also shown when the look has no body that could hide him.
    const bool open_seat = _rig.def.show_driver || !_look->body();
    driver.figure().set_visible(open_seat);
    if (open_seat) driver.figure().start_drive();
    // Only while driven; set_solid(true) in dismount() puts the parked layer back.
    _collider->set_layer(LAYER_VEHICLE);
    make_rig();
    _glide->set_held(false);
    float distance = _rig.def.camera_distance;
    // All of it is in the picture above the dashboard, the tailgate too.
    if (distance <= 0.1f) distance = _rig.def.collision_size.z / 2 + _rig.def.seat_offset.z + 5;
    if (distance > 0.1f) driver.camera().set_drive_framing(distance, _rig.def.camera_focus_y > 0 ? _rig.def.camera_focus_y : -1);
    run_frames();
    seat_driver();
    _look->set_driven(true);
    light_lamps();
    _sound->set_running(!is_fuel_empty() && !is_broken());
    return true;
}

void FarmVehicle::dismount() {
    if (!_driver) return;
    // The seat is emptied before anything else, so light_lamps() below finds nobody driving and a
    // second dismount() returns at once.
    LocalPlayer& driver = *std::exchange(_driver, nullptr);
    _body.reset();
    _look->set_driven(false);
    _glide->set_held(true);
    driver.camera().clear_drive_framing();
    // In the air, on its side or roof it is put on its wheels; else it stays as it stands.
    constexpr float UPRIGHT = 0.8f;
    // An upward axis with y below 0.8 means a tilt of more than about 37 degrees.
    if (inside() && (_airborne || (rotation() * Vec3(0, 1, 0)).y < UPRIGHT)) snap_to_ground(STANDS_ABOVE_M);
    stop_motion();
    driver.figure().end_sit();
    driver.figure().set_visible(true);
    driver.leave_seat();
    if (inside()) {
        driver.put_at(exit_place());
        driver.set_driving(false, this);
        driver.face(ahead());
    }
    set_solid(true);
    light_lamps();
    _dust->set_motion(0, 0, 1);
    _sound->set_running(false);
}

// The seat's side if one can stand there, else the other, behind, in front.
Vec3 FarmVehicle::exit_place() const {
    const Vec3 &size = _rig.def.collision_size, &seat = _rig.def.seat_offset;
    // Places lie 0.85 m outside the collision box: at a width of 2 m, 1.85 m from the middle. A
    // seat exactly in the middle counts as left.
    const float side = (seat.x >= 0 ? 1.0f : -1.0f) * (size.x / 2 + 0.85f), end = size.z / 2 + 0.85f;
    const Vec3 places[] = {{side, 0, seat.z}, {-side, 0, seat.z}, {0, 0, -end}, {0, 0, end}};
    const PhysicsWorld& things = PhysicsWorld::of(*this);
    for (const Vec3& place : places) {
        const Vec3 feet = to_world(place);
        const Vec3 from = to_world({0, 1, place.z}), chest = feet + Vec3(0, 1.1f, 0);
        const BodyFilter filter{PLAYER_MASK, {this, _collider}};
        // Two balls stand in for the person and cover about 0.37 to 1.78 m above the feet, so a
        // low kerb does not spoil a place. At the sides, the ray from the vehicle's middle line to
        // the chest also rejects a place behind a wall.
        if (!things.touches(feet + Vec3(0, 0.75f, 0), 0.38f, filter) && !things.touches(feet + Vec3(0, 1.4f, 0), 0.38f, filter) &&
            !things.ray(from, chest, filter))
            return feet + Vec3(0, 0.15f, 0);
    }
    // If all four are blocked he still has to go somewhere, so the seat's side is used regardless.
    return to_world(places[0]) + Vec3(0, 0.15f, 0);
}

Transform FarmVehicle::seat() const {
    Vec3 place = _rig.def.seat_offset;
    // An offset of practically zero means none was given; the seat height then decides.
    if (glm::dot(place, place) < 0.0001f) place = {0, _rig.def.seat_height + _rig.def.body_lift, 0};
    if (!_rig.def.show_driver) place.x = 0;  // who is not seen sits in the middle, and the view with him
    const Mat4& chassis = _look->world_matrix();
    return {transform_point(chassis, place), glm::normalize(glm::quat_cast(Mat3(chassis))) * from_angles(_rig.seat_turn), Vec3(1)};
}

void FarmVehicle::seat_driver() {
    if (_driver) _driver->take_seat(seat());
}

// Everything that one sees of it is of one moment between two steps, and the driver with it.
void FarmVehicle::frame(float delta_s) {
    // The share grows by the frame's part of the whole service: 0.03 s of 1.5 s adds 0.02.
    if (_fade >= 0) set_paint_progress(_fade + delta_s / _fade_s);
    if (_driver) {
        const float t = tree()->step_fraction();
        VehiclePose pose = _pose;
        pose.pitch = lerp(_pose_before.pitch, _pose.pitch, t);
        pose.roll = lerp(_pose_before.roll, _pose.roll, t);
        pose.turned = lerp(_pose_before.turned, _pose.turned, t);
        pose.rolled_m = lerp(_pose_before.rolled_m, _pose.rolled_m, t);
        for (size_t i = 0; i < pose.raised.size(); ++i) pose.raised[i] = lerp(_pose_before.raised[i], _pose.raised[i], t);
        _look->show(pose);
        seat_driver();
        light_lamps();
    } else if (_fade < 0) {
        // With neither a driver nor a fade there is nothing left to move. mount() and
        // begin_paint_service() turn frames on again.
        run_frames(false);
    }
}

void FarmVehicle::set_solid(bool on) {
    if (!_collider) return;
    _collider->BodyStore::set_solid(on);
    // Solid also means parked here: called while somebody drives, this would take away the layer
    // that mount() has set.
    if (on) _collider->set_layer(LAYER_TILE_FADES);
}

// --- fuel and damage ---

void FarmVehicle::set_fuel(float liters, bool tell) {
    _fuel = clamp(liters, 0.0f, _fuel_max);
    _fuel_dirty = tell;
}

float FarmVehicle::add_fuel(float liters) {
    if (liters <= 0) return 0;
    const float before = _fuel;
    set_fuel(_fuel + liters);
    // What did not fit is not counted: 20 liters into a tank holding 60 of 65 return 5.
    return _fuel - before;
}

constexpr int WORN_HP[] = {10, 30};  // at each he is told once where it is repaired, before it breaks down

void FarmVehicle::set_body_hp(int hp, bool tell) {
    _hp = clamp(hp, 0, VehicleUpgradeCatalog::BODY_HP_MAX);
    if (_hp > 0) _told_broken = false;
    // Warnings are armed again only above 30. Repaired from 8 to 25 it tells neither step again,
    // repaired to 60 it tells both.
    if (_hp > WORN_HP[1]) _told_worn = _hp;
    if (tell) _hp_dirty = true;
}

void FarmVehicle::hit(float speed) {
    constexpr float WAIT_S = 0.4f;
    // The wait keeps one crash that touches over several steps from being charged each time.
    if (!_driver || _impact_wait_s > 0 || speed < 0.55f) return;
    _impact_wait_s = WAIT_S;
    // Below 1.4 m/s it costs 1, below 2.5 it costs 2. From there on it grows with speed: 8 m/s
    // gives 10.8, rounded to 11, and from about 20.4 m/s it stays at 28.
    const int harm = speed < 1.4f ? 1 : speed < 2.5f ? 2 : clamp(static_cast<int>(round_half_away(speed * 1.35f)), 3, 28);
    const GameNet* net = game_net_if_any(this);
    const bool guided = net && net->me.is_guided();
    _hp = std::max(_hp - harm, VehicleUpgradeCatalog::least_body_hp(_hp, guided));
    _hp_dirty = true;
    // The lower step has to come first: a hit from 35 down to 8 tells 10 and sets _told_worn to
    // it, which silences 30, so there is one message and not two.
    for (const int worn : WORN_HP)
        if (_hp > 0 && _hp <= worn && _told_worn > worn) {
            _told_worn = worn;
            toast(this, ToastKind::warn, {"ui.veh.worn", {_hp}});
        }
    // The flag is touched only once nothing is left, and later hits on the wreck then stay silent
    // until set_body_hp() brings it above 0.
    if (_hp > 0 || std::exchange(_told_broken, true)) return;
    _told_still = true;  // until the pedal is pressed anew
    tell_broken();
}

void FarmVehicle::tell_broken() {
    toast(this, ToastKind::warn, {"ui.veh.dead_engine", {VehicleUpgradeCatalog::TOW_COST, VehicleUpgradeCatalog::MECHANIC_COST}});
}

void FarmVehicle::burn_fuel(float metres) {
    constexpr float RANGE_M = 10000;  // of a full tank, whatever its size
    if (metres < 0.001f || is_fuel_empty()) return;
    // A share of the tank is burnt, not a fixed amount: 1000 m take a tenth, 6.5 liters of 65 but
    // 10 of 100.
    _fuel = std::max(_fuel - metres * _fuel_max / RANGE_M, 0.0f);
    _fuel_dirty = true;
    if (is_fuel_empty() && !_body) _velocity.x = _velocity.z = 0;
}

// --- lamps ---

void FarmVehicle::light_lamps() {
    if (!_look || _use == Use::display) return;
    _in_cave = inside() && in_cave(*tree(), position());
    // _driver is only ever this computer's player, so for others the state last passed to
    // show_remote() decides.
    _look->light((_in_cave || town_hour(this).night()) && (_use == Use::others ? _remote.driven : is_mounted()));
}

// Places an eye behind the tail that looks backwards and slightly down, then draws it closer to
// the vehicle where something solid stands behind. Heading and position come from the drawn
// transform, flattened so that the picture does not rock with the chassis.
Transform FarmVehicle::rear_camera() const {
    const Vec3& size = _rig.def.collision_size;
    float back = size.z / 2, up = size.y, side = size.x / 2;
    // What is drawn may stick out beyond the collision box; the larger of the two counts on each
    // side. The rear is at -z, hence the sign.
    if (const Box3 box = _look->bounds(); !box.empty()) {
        back = std::max(back, -box.low.z);
        up = std::max(up, box.high.y);
        side = std::max(side, box.size().x / 2);
    }
    const Mat4& drawn = _glide->world_matrix();
    const Vec3 forward = flat_way(transform_direction(drawn, {0, 0, 1})), left = glm::cross(Vec3(0, 1, 0), forward);
    const float height = up * 0.88f + 0.12f;
    float away = back + std::max(0.8f, side * 0.75f);
    if (world()) {  // it comes as near as it must to have in sight whatever the tail would hit, from within the body if need be
        constexpr float ROOM_M = 0.35f, BUMPER_M = 1.1f, APART_M = 0.5f, WIDE = 1.4f, STEEP = 1.15f, DEEPEST_M = 2.2f, SEAT_M = 0.6f;
        const float within = size.z / 2 - ROOM_M - 0.1f;  // nothing solid enters the body
        const BodyFilter filter{VEHICLE_MASK, {this, _collider, _driver}};
        const auto keep_before = [&](float x, float y, float sees) {  // what stands aside or low is seen from farther off only
            // The sweep starts inside the body, so something touching the tail is still found.
            // With away 3, within 1.5 and sees 1, far is 2.5; a hit at share 0.4 gives 1.5 - 1 + 1
            // = 1.5. A free sweep, share 1, leaves away as it was.
            const Vec3 line = Vec3(drawn[3]) + left * x + Vec3(0, y, 0), from = line - forward * within;
            const float far = std::max(away + sees - within, 0.1f);
            away = std::min(away,
                            within - sees + far * PhysicsWorld::of(*this).sweep(from, from - forward * far, ROOM_M, filter, 0.03f).share);
        };
        keep_before(0, height, 0);
        // An edge of 0.85 m gives 2 rows a side, five sweeps 0.425 m apart. The least edge of 0.1
        // keeps rows at 1 or more, as they are divided by below.
        const float edge = std::max(std::max(size.x / 2, side) - ROOM_M, 0.1f), rows = std::ceil(edge / APART_M);
        // Something 0.85 m aside comes into view from 0.85 / 1.4 = 0.61 m off, something at bumper
        // height below an eye at 1.7 m from 0.6 / 1.15 = 0.52 m; the larger distance is needed.
        for (float i = -rows; i <= rows; ++i)
            keep_before(edge * i / rows, BUMPER_M, std::max(edge * std::fabs(i) / rows / WIDE, (height - BUMPER_M) / STEEP));
        // This comes after the sweeps because it outranks them: however near the obstacle, the eye
        // stays 0.6 m behind the seat and at most 2.2 m inside the tail.
        away = std::max({away, size.z / 2 - DEEPEST_M, SEAT_M - _rig.def.seat_offset.z});  // the driver is not in the picture
    }
    const Vec3 eye = Vec3(drawn[3]) - forward * away + Vec3(0, height, 0);
    const Vec3 way = glm::normalize(forward * -8.0f - Vec3(0, 1.15f, 0));
    return {eye, from_angles({-std::asin(way.y), std::atan2(way.x, way.z), 0}), Vec3(1)};
}

// --- upgrades and paint ---

void FarmVehicle::apply_upgrades() {
    const GameNet* net = game_net_if_any(this);
    if (!net || _use == Use::others) return;
    const VehicleUpgrade upgrade = net->vehicles.get_vehicle_upgrade(vehicle_id());
    _engine_pct = upgrade.engine_pct;
    _fuel_max = static_cast<float>(VehicleUpgradeCatalog::tank_liters(_rig.def.fuel_tank, upgrade.tank_pct));
    _fuel = std::min(_fuel, _fuel_max);
    // While paint is held back or fading, the session's news must not jump to the final colour.
    if (!_paint_held && _fade < 0) apply_paint(upgrade.paint_id.text());
}

void FarmVehicle::apply_paint(std::string_view paint_id) {
    if (paint_id == _paint) return;
    _fade = -1;
    _paint = paint_id;
    paint_now();
}

void FarmVehicle::paint_now() {
    const int variant = VehicleUpgradeCatalog::factory_variant(_paint);
    // Only another variant needs a new body, and the paint has to follow the build, not precede
    // it.
    if (variant != std::exchange(_variant, variant)) _look->build(variant);
    _look->paint(_paint);
}

void FarmVehicle::begin_paint_service(std::string_view paint_id, float seconds) {
    if (paint_id.empty()) return;
    constexpr Color BARE{0.55f, 0.55f, 0.58f};
    const auto sprayed = [](std::string_view paint) {
        const std::string finish = VehicleUpgradeCatalog::parse_paint(paint).finish;
        return !paint.empty() && finish != "original" && finish != "factory";
    };
    _paint_held = false;
    _fade = -1;
    // Read before _paint is overwritten below. A factory finish has no sprayed colour to start
    // from, so the fade begins at bare metal.
    _fade_from = sprayed(_paint) ? VehicleUpgradeCatalog::paint_color(_paint) : BARE;
    _paint = paint_id;
    if (!sprayed(paint_id)) return;  // the old colour stays until the service is over
    _fade_to = VehicleUpgradeCatalog::paint_color(paint_id);
    _fade_s = std::max(0.8f, seconds);
    // This also sets _fade to 0, which is what makes frame() carry the fade on.
    set_paint_progress(0);
    run_frames();
}

void FarmVehicle::set_paint_progress(float share) {
    share = clamp(share, 0.0f, 1.0f);
    _look->paint(_fade_from.lerp(_fade_to, share), VehicleUpgradeCatalog::parse_paint(_paint).finish);
    // At the full share _fade drops to -1, so frame() stops advancing it and apply_upgrades() may
    // paint again.
    _fade = share < 1 ? share : -1;
}

void FarmVehicle::finish_paint_service() {
    _paint_held = false;
    _fade = -1;
    paint_now();
}

// --- field work ---

void FarmVehicle::tick_rotor(float delta_s) {
    if (field_work()) _look->spin_rotor(delta_s);
}

// --- somebody else's ---

void FarmVehicle::set_remote_driver(PlayerVisual* figure) {
    // The vehicle frees the figure it had, unless the same one is given again; nobody else may go
    // on using the old one.
    if (PlayerVisual* old = _remote_driver.get(); old && old != figure) old->free();
    _remote_driver = figure;
    if (!figure) return;
    figure->set_turning(false);
    Vec3 place = _rig.def.seat_offset;
    if (glm::dot(place, place) < 0.0001f) place = {0, _rig.def.seat_height + _rig.def.body_lift, 0};
    // The same place as in seat(), but relative to the chassis, because this figure is hung onto
    // it and not moved every frame.
    figure->set_transform({place, from_angles(_rig.seat_turn), Vec3(1)});
    figure->start_drive();
    _look->seat(figure);
}

void FarmVehicle::stand_at(const Vec3& place, float yaw) {
    set_transform({place, from_yaw(yaw), Vec3(1)});
    if (!world()) return;
    follow_ground(1);
    _look->show(_pose);
}

void FarmVehicle::show_remote(float delta_s, float speed, float steer, float direction, const Remote& how) {
    _remote = how;
    light_lamps();
    // The cap matters in long frames: 0.2 s would give a factor of 2 and throw the steering past
    // its target.
    _steer = lerp(_steer, steer, std::min(1.0f, 10 * delta_s));
    _velocity = ahead() * speed;
    _pose.rolled_m += speed * delta_s * direction;
    _dust->set_motion(how.near && how.driven ? speed : 0, steer, _rig.def.max_speed);
    // Lamps, steering, speed and distance rolled are kept up even far away, so the vehicle is
    // right when it comes near; ground and look are worked out only for near ones.
    if (!how.near) return;
    // Steering is positive to the right, the wheels' turn positive to the left.
    _pose.turned = -_steer * 0.42f;
    follow_ground(delta_s);
    _look->show(_pose);
    tick_rotor(delta_s);
}
