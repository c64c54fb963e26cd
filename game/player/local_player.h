// LocalPlayer: the one character that this computer's player steers. It walks, swims, climbs, sits, and is carried while
// driving. Found through the group "player": `LocalPlayer::of(node)`.
//
// Its body never turns; its figure does, and "ahead" is the figure's +z. Features hang their own nodes below it.
#pragma once

#include "engine/physics/walking_body.h"
#include "game/common/enters_world.h"
#include "game/common/people.h"
#include "game/player/figure.h"
#include "game/player/ladder_climb.h"
#include "game/player/orbit_camera.h"
#include "game/player/player_walk.h"
#include "game/player/player_water.h"
#include "game/player/room_lamps.h"
#include "game/player/vitals.h"
#include "records/player_pose.h"

class GameNet;

class LocalPlayer : public WalkingBody, public CarriesFigure, public Person3D, public EntersWorld, public PresenceSource {
public:
    LocalPlayer();
    ~LocalPlayer() override;
    static LocalPlayer* of(const Node* node);  // nullptr: there is no player now

    PlayerVisual& figure() const { return *_figure; }
    OrbitCamera& camera() const { return *_camera; }
    Vitals& vitals() const { return *_vitals; }
    Vec3 ahead() const;  // where the figure looks, flat
    const FootMotion& feet() const { return _walk.feet(); }
    Signal<float> landed;  // metres fallen

    bool is_jumping() const { return _walk.jumping(); }
    bool is_falling() const;
    bool is_sprinting() const;  // runs, and may
    bool is_driving() const override { return _driving; }
    bool rides() const override { return _driving; }
    bool is_sitting() const { return _sitting; }
    bool is_swimming() const { return _water.swimming(); }
    bool is_underwater() const { return _water.info().underwater; }
    bool is_climbing() const override { return _climb.climbing(); }
    PlayerWater& water() { return _water; }
    const PlayerWater& water() const { return _water; }

    void lock_movement(float seconds);  // the longer one holds
    void turn_to(const Vec3& place);    // the figure alone
    // Turns to the place and works there with such a clip, standing still until the hands are done. Its length in seconds.
    float work(std::string_view clip, const Vec3& place);
    void set_driving(bool on, const Node3D* vehicle = nullptr);
    void take_seat(const Transform& seat);  // in the world; in every frame, for the figure is drawn exactly there
    void leave_seat();
    bool try_sit(const Vec3& seat, const Vec3& facing);
    void stand_up();
    // Puts the body there, on the ground near that height. Whoever is sent somewhere arrives by game/player/arrival.h.
    void put_at(const Vec3& place);
    // Somebody else moves the body from now on, through everything, and sees to where it comes down.
    void set_flying(bool on);
    bool is_flying() const { return _flying; }
    Node3D& shown_at() const { return *_glide; }  // where the picture has the body, between two steps
    void face(const Vec3& direction);             // figure and camera, at once
    void apply_gear();                            // clothes and tool, as the session knows them
    void sync_camera_to_heading(const Vec3& heading, bool snap = true, float follow_smooth = -1);

    bool player_pose(PlayerPose& pose) const override;

    void ground_ready(const Transform& newcomers_place) override;
    void world_shown() override;

private:
    void enter() override;
    void ready() override;
    void leave_tree() override;
    void step(float delta_s) override;

    void bind_profile(GameNet& net);
    void apply_profile();

    void rest_feet();
    bool off_his_feet(bool idle, float delta_s);
    void eat_when_asked();
    void draw_view_behind(const Vec3& way, float ahead);
    void look_for_roof(float delta_s);
    Vec2 read_input() const;
    Vec3 wish_direction(const Vec2& input) const;
    bool may_sprint();
    float floor_near(const Vec3& place) const;

    BetweenSteps* _glide;  // carries the figure; the camera follows it
    PlayerVisual* _figure;
    OrbitCamera* _camera;
    Vitals* _vitals;
    PlayerWater _water{*this};
    LadderClimb _climb{*this};
    PlayerWalk _walk{*this};
    RoomLamps _room_lamps;
    float _lock_left = 0, _roof_wait = 0;
    Vec3 _arrives_at{0};  // while the loading screen covers the world
    bool _driving = false, _sitting = false, _working = false, _carried = false, _flying = false;
    bool _spawned = false, _dressed = false, _winded = false;
    EquippedGear _last_clothes;
};
