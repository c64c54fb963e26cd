// OrbitCamera: looks at the player from behind and above. The player turns it with the mouse or a finger; it swings
// behind the way that is walked or driven by itself, keeps out of walls, and shakes on landings and hits.
// Angles are in degrees. It stands in the world by itself and follows `target`, mostly a node that glides between
// the body's steps.
#pragma once

#include "engine/input/input.h"
#include "engine/physics/physics_world.h"
#include "engine/render/camera3d.h"
#include "game/common/can_shake.h"

class OrbitCamera : public Camera3D, public CanShake {
public:
    static constexpr float DEGREES_PER_PIXEL = 0.04f;  // of the mouse, at a sensitivity of 1

    explicit OrbitCamera(Node3D* target, std::string name = "Camera");

    void add_trauma(float amount) override;  // a hit is 0.18

    void set_drive_framing(float distance, float focus_y = -1);
    void clear_drive_framing();
    void set_interior_framing(bool on);                     // closer, inside a house or a hill
    void keep_in_room(bool on) { _in_room = on; }           // its walls do not give way, and the view stays on this side of them
    void close_room(bool on) { _closed = on; }              // with a roof, too: lamps out of doors don't light it
    void set_dig_aim_mode(bool on);                         // over the shoulder
    void look_from_above(float metres) { _rise = metres; }  // the target, through whatever lies between
    bool looks_from_above() const { return _rise > 0; }
    // Beside a swimmer it looks over the water, beside a diver through it.
    struct Heights {
        float lowest = -INFINITY, highest = INFINITY;
    };
    void keep_between(const Heights& heights) { _heights = heights; }

    // Goes to the side of the player toward which the direction points: behind whoever walks the other way.
    void sync_yaw_from_world_forward(const Vec3& direction, bool snap = true, float follow_smooth = -1);
    void snap_to_orbit();
    float yaw_deg() const { return _yaw; }

    // Who may forbid turning: an open map, a window. Asked on every turn; true allows it.
    Callback<bool()> turning_allowed;

private:
    struct Framing {
        float distance, focus_y, margin, probe;
    };
    static constexpr Framing OUTSIDE{4.5f, 0.9f, 0.62f, 0.42f}, INSIDE{2.35f, 1.05f, 0.28f, 0.26f};

    void enter() override;
    void leave_tree() override;
    void frame(float delta_s) override;
    bool turn_by_mouse(const InputEvent& event);
    void turn_by_touch();
    void turn(Vec2 degrees);
    void follow_speed(float delta_s);
    void place(float delta_s);
    bool stays_put();
    void swing_off_wall(float delta_s);
    void look_over_head(float delta_s);
    void turn_to_room();
    float room_above(const Vec3& place) const;
    Vec3 soon_at(const Vec3& from) const;
    void place_over_shoulder(float delta_s);
    void look_past();
    Vec3 orbit_offset() const;
    float wished_distance() const;
    bool upright() const;
    float free_share(const Vec3& from, const Vec3& wished) const;
    float share_over_roofs(const Vec3& from, const Vec3& wished) const;
    float soon_free_share(const Vec3& from, const Vec3& wished) const;
    Vec3 keep_out_of_walls(const Vec3& from, const Vec3& wished, float delta_s);
    bool is_slender(const Vec3& from, const Vec3& wished, const BodyFilter& filter) const;
    bool looks_over(const Vec3& from, const Vec3& wished) const;
    bool stays_in_room() const;
    BodyFilter in_the_way() const;
    Vec3 rise(const Vec3& eye, float wished_m) const;
    float lintel_drop(const Vec3& eye) const;
    void shake(float delta_s);

    Weak<Node3D> _target;
    Framing _framing = OUTSIDE;
    float _yaw = 45, _pitch = 32, _distance = 4.5f, _target_yaw = 45, _target_pitch = 32;
    float _lowest = 8, _highest = 68, _base_angle;
    Vec3 _focus{0}, _offset{0}, _previous{0}, _pace{0};  // m/s
    Vec3 _placed_for[2] = {}, _saw{0};                   // focus and offset, and what lay a metre before the eye
    float _speed = 0, _drag = 1, _follow_rate = -1, _free_share = 1, _since_turn_s = 1000;
    float _soon_share = 1;
    bool _looks_ahead = false;
    Heights _heights;
    float _lift = 0;  // by which it keeps to them
    bool _dives = false;
    float _rise = 0, _risen = 0;
    float _drop = 0;                        // by which it looks in below a lintel
    float _swing = 0, _swings_to = 0;       // degrees by which it stands aside, off a wall along which it looks
    float _over = 0;                        // ... and over a vehicle before a wall
    float _room_above = 0, _over_head = 0;  // with a wall behind whom it follows
    float _above = 0;                       // by which it looks above whom it follows, for each metre between them
    bool _auto_follow = true, _inside = false, _in_room = false, _closed = false, _drives = false, _dig_aim = false, _builds = false;
    float _trauma = 0, _trauma_time = 0;
};
