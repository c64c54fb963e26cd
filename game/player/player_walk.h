// PlayerWalk: the player on his feet: he walks, runs, jumps, falls and lands, and gets over what lies in his way.
// LocalPlayer says on every step what he wishes.
#pragma once

#include "base/math.h"

class FootstepSfx;
class GroundDustFx;
class LocalPlayer;

// What the player's feet did in the last step, for dust, sounds and the HUD.
struct FootMotion {
    float speed = 0;  // over the ground, m/s
    bool moving = false, on_floor = false, sprinting = false;
};

class PlayerWalk {
public:
    static constexpr float MOVE_SPEED = 2.8f, SPRINT_MULTIPLIER = 2.607f, JUMP_AIR_TIME = 0.52f;

    explicit PlayerWalk(LocalPlayer& player);  // hangs the steps' sounds and dust below him

    struct Wish {
        Vec2 keys{0};  // 1: to the right, back
        Vec3 way{0};   // over the ground
        bool run = false;
    };
    void walk(const Wish& wish, float delta_s);
    // Slides to a stop and keeps falling; an action that plays keeps the way it began in.
    void stand_still(float delta_s);
    // Something else carries him, or has set him down here: no jump goes on, and a fall counts from here.
    void rest();
    void wish_jump();  // holds for a moment, so that one may press a little early
    bool wishes_jump() const { return _jump_wish_left > 0; }

    const FootMotion& feet() const { return _feet; }
    bool jumping() const { return _jumping; }
    bool falling() const;
    float lean() const { return _lean; }  // as the figure leans into a curve, 1: to its right

private:
    void fall_and_jump(float delta_s);
    void land(bool was_on_floor);
    bool back_from_below();
    void over_obstacles(const Vec3& way, bool before_slide);
    void free_himself(bool held, float delta_s);
    void tell_figure(const Wish& wish, float speed);

    LocalPlayer& _player;
    FootstepSfx* _steps;
    GroundDustFx* _dust;
    FootMotion _feet;
    float _coyote_left = 0, _jump_wish_left = 0, _step_wait = 0, _held_s = 0, _lean = 0;
    float _highest_y = 0;  // since he last stood on the floor
    Vec3 _stood{0};        // where that was
    bool _jumping = false;
};
