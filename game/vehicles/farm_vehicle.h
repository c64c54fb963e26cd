// FarmVehicle: one vehicle in the world. It stands parked, is driven by this computer's player, shows what another player
// drives, or is only looked at in a showroom. Its front is +z, its left +x. Whoever makes it calls setup() once it is in
// the world.
//
//   auto* tractor = add<FarmVehicle>(FarmVehicle::Use::own);
//   tractor->setup(id("tractor_blue"));
//   tractor->put_at(place);  tractor->mount(*player);
//   ... every step:  tractor->drive({steer, pedal}, delta_s, handbrake);
#pragma once

#include "engine/physics/walking_body.h"
#include "engine/physics/wheeled_body.h"
#include "game/vehicles/drivetrain.h"
#include "game/vehicles/vehicle_look.h"
#include "game/vehicles/way_out.h"

#include <optional>

class LocalPlayer;
class PlayerVisual;
class VehicleEngineSfx;
class WheelDust;

class FarmVehicle : public Node3D {
public:
    enum class Use : uint8_t { own, others, display };

    explicit FarmVehicle(Use use = Use::own, std::string name = {});
    ~FarmVehicle() override;

    // false: the catalog does not know it. A paint to be looked at keeps the player's upgrades away.
    bool setup(Id vehicle, std::string_view preview_paint = {});
    Id vehicle_id() const { return _rig.def.vehicle; }
    const VehicleRig& rig() const { return _rig; }
    VehicleLook& look() const { return *_look; }
    // Ground is looked for from so far above a place, and above a vehicle that has stood or lain there: what is over it is a roof.
    static constexpr float NEAR_M = 2.5f, STANDS_ABOVE_M = 1;
    // Stands it there, on its wheels: on the ground near that height, or exactly at that ground.
    void put_at(const Vec3& place, float yaw, std::optional<float> ground = {});
    void snap_to_ground(float from_above = NEAR_M);
    void mind_beds();  // parked: stands anew once soil was laid or taken away below its wheels
    float yaw() const;
    Vec3 ahead() const;  // flat

    // --- the player at the wheel ---
    bool is_mounted() const { return _driver != nullptr; }
    bool mount(LocalPlayer& driver);
    void dismount();
    // x: -1 left .. 1 right; y: -1 throttle .. 1 brake and reverse.
    void drive(Vec2 input, float delta_s, bool handbrake = false);
    void hold_still();   // no step runs now: whatever it did ends here
    void stop_motion();  // at rest at once
    void lose_rig() { _body.reset(); }

    float speed_kmh() const;
    float steer_ratio() const { return _steer; }  // positive: right
    bool is_reversing() const { return is_mounted() && _reversing; }
    int gear() const { return _train.gear; }
    float rpm_ratio() const { return _train.rpm; }
    bool airborne() const { return _airborne; }
    const Vec3& velocity() const { return _velocity; }
    Transform rear_camera() const;  // in the world, looking along +z

    // --- fuel and damage; what the server told is not told back to it ---
    float fuel() const { return _fuel; }
    float fuel_max() const { return _fuel_max; }
    float fuel_ratio() const { return _fuel_max <= 0.01f ? 1 : clamp(_fuel / _fuel_max, 0.0f, 1.0f); }
    bool is_fuel_full() const { return fuel_ratio() >= 0.999f; }
    bool is_fuel_empty() const { return _fuel <= 0.01f; }
    void set_fuel(float liters, bool tell = true);
    float add_fuel(float liters);  // how much went in
    bool take_fuel_dirty() { return std::exchange(_fuel_dirty, false); }
    int body_hp() const { return _hp; }
    bool is_broken() const { return _hp <= 0; }
    void set_body_hp(int hp, bool tell = true);
    bool take_hp_dirty() { return std::exchange(_hp_dirty, false); }
    bool has_untold_levels() const { return _fuel_dirty || _hp_dirty; }
    void hit(float speed);  // m/s into something

    // --- field work ---
    void set_implement(Id implement) { _look->pull(implement); }
    Id implement() const { return _look->pulled(); }
    void set_field_work(bool on) { _field_work = on; }
    bool field_work() const { return _field_work && implement(); }
    void set_ignore_soil(bool on) { _ignore_soil = on; }  // sinks into beds, or rises out of them
    void tick_rotor(float delta_s);

    // --- upgrades and paint ---
    void apply_upgrades();                        // as the session knows them
    void apply_paint(std::string_view paint_id);  // at once
    void preview_paint(std::string_view paint_id) { _look->paint(paint_id); }
    void defer_paint(bool on) { _paint_held = on; }
    void begin_paint_service(std::string_view paint_id, float seconds);
    void set_paint_progress(float share);
    void finish_paint_service();

    // --- somebody else's ---
    void set_solid(bool on);
    void stand_at(const Vec3& place, float yaw);   // exactly there, tilted as the ground is
    void set_remote_driver(PlayerVisual* figure);  // on the chassis; nullptr: the seat is empty
    struct Remote {
        bool driven = false;
        bool near = true;  // else neither wheels, tilt nor dust are seen
    };
    void show_remote(float delta_s, float speed, float steer, float direction, const Remote& how);  // a frame of it
    bool shows_driven() const { return _remote.driven; }

private:
    struct Wish;  // what keys and the vehicle's state ask for
    void leave_tree() override;
    void frame(float delta_s) override;

    Wish wish_of(Vec2 input, bool handbrake) const;
    void wade(Wish& wish);
    void tell_why_still(const Wish& wish);
    void tell_broken();
    void make_rig();
    void drive_rig(const Wish& wish, float delta_s);
    void drive_without_rig(const Wish& wish, float delta_s);
    Vec3 slide_along_walls(const Vec3& way);
    void sink(float delta_s);
    void press_pedals(const Wish& wish, float speed);
    void turn_wheels(const Wish& wish, float speed, float delta_s);
    void swing_tail(float delta_s);
    void right_itself(float delta_s);
    void tell_of_tree(float delta_s);
    void after_step(const Wish& wish, float delta_s);
    void burn_fuel(float metres);
    bool backing(const Vec3& speed, float pedal) const;

    float ground_at(const Vec3& place, float from_above = NEAR_M) const;
    float wheel_ground_at(float x, float z) const;
    float height_on(float ground) const { return ground - _look->lowest_wheel() + _rig.def.ground_clearance; }
    void follow_ground(float delta_s);
    void fly_or_land(float ground, float delta_s);

    Transform seat() const;
    void seat_driver();
    Vec3 exit_place() const;
    void light_lamps();
    void paint_now();

    Use _use;
    VehicleRig _rig;
    BetweenSteps* _glide;
    VehicleLook* _look = nullptr;
    StaticBody* _collider = nullptr;
    WheelDust* _dust = nullptr;
    VehicleEngineSfx* _sound = nullptr;
    LocalPlayer* _driver = nullptr;
    Weak<PlayerVisual> _remote_driver;

    std::unique_ptr<WheeledBody> _body;
    WayOut _way_out;
    Drivetrain _train;
    VehiclePose _pose, _pose_before;  // at the last two steps
    Vec3 _velocity{0};
    float _steer = 0, _speed_before = 0, _lying_s = 0, _impact_wait_s = 0;
    float _dip = 0, _lean = 0;              // of the body without a rig
    float _ground_before = NAN, _rise = 0;  // m/s
    float _sunk = 0;                        // into soil, metres
    float _parked_on = NAN;                 // the ground below its wheels, in the middle
    bool _in_cave = false, _reversing = false, _airborne = false, _ignore_soil = false, _field_work = false;
    Remote _remote;  // as it was last shown

    float _fuel = 65, _fuel_max = 65;
    int _hp = 100, _engine_pct = 0, _told_worn = 100;
    bool _fuel_dirty = false, _hp_dirty = false, _told_broken = false, _told_still = false, _told_deep = false;
    bool _told_tree = false;
    float _held_s = 0;        // by something before it
    Vec3 _held_at{INFINITY};  // the last time in water
    bool _on_shore = true;    // until it stands level: who parked there comes away, too

    std::string _paint;
    int _variant = 1;
    float _fade = -1, _fade_s = 1.2f;  // 0..1; below: none
    Color _fade_from, _fade_to;
    bool _paint_held = false, _previewed = false;
};
