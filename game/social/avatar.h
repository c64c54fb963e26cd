// Avatar: another player in the world: the figure, its name, and the way it glides between the places that were told.
#pragma once

#include "game/common/people.h"
#include "game/player/figure.h"
#include "game/social/glide.h"
#include "records/player.h"

class GroundDustFx;
class BenchSeat;
class LadderZone;

class Avatar : public Node3D, public Person3D {
public:
    explicit Avatar(const RemotePlayer& player);

    // Follows the record: what it already shows costs nothing.
    void show(const RemotePlayer& player);
    void glide(float delta_s);  // a frame's way toward the last told place
    const Vec3& place() const { return _place; }
    void step_aside(const Vec3& wanted, float delta_s);  // who stands is shown so far beside his place
    // Lets the figure walk as far as it is animated now; `turn` says whose frame it is among the far ones.
    void animate(float delta_s, uint64_t turn);

    int64_t user_id() const { return _user_id; }
    bool in_vehicle() const { return _now.in_vehicle; }
    bool rides() const override { return _now.in_vehicle; }
    // How much higher than over a head his name and his words stand: a vehicle's roof must not hide them.
    float raised_m() const { return _raised; }
    PlayerVisual& visual() const { return *_visual; }

    // 0: stands still unseen, 1: every frame, n: every n-th.
    void set_anim_tick(int divider);
    int anim_tick() const { return _tick; }
    bool has_foot_ik = false;

private:
    void dress(const RemotePlayer& player);
    void name_him();
    void act(const RemotePlayer& player);
    const LadderZone* climbed() const;
    const BenchSeat* bench() const;  // on which he sits

    int64_t _user_id;
    PlayerVisual* _visual;
    GroundDustFx* _dust;
    RemotePlayer _now;  // as last told, looks included
    Glide _glide;
    Vec3 _moved{0};             // in the last frame
    Vec3 _place{0}, _aside{0};  // where he is, and how far beside it he is shown
    float _waiting_s = 0;       // time that the figure has yet to catch up with
    float _speed = 0;           // smoothed
    float _raised = 0;
    bool _measures = false;  // until his vehicle's model is loaded
    int _tick = 1;
    bool _rests = false;  // where he was told to be
    bool _jumped = false, _climbs = false, _sits = false, _fresh = true, _in_step = true;
};
