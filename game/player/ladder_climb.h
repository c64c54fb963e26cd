// LadderClimb: the player on a ladder: who pushes against one climbs it, steps onto what lies at its top, and leaps off
// backward or aside. LocalPlayer asks it on every step.
#pragma once

#include "base/math.h"
#include "base/weak.h"

class LadderZone;
class LocalPlayer;

class LadderClimb {
public:
    explicit LadderClimb(LocalPlayer& player) : _player(player) {}

    bool climbing() const;
    // Whether the player climbs now, or begins to. `wish` is where he wants to go, `input` the keys: y is 1 for back.
    bool holds(const Vec3& wish, Vec2 input);
    void climb(Vec2 input, bool jumps, float delta_s);
    void let_go();

private:
    LadderZone* in_reach() const;
    void leave(const Vec3& velocity, float delta_s);

    LocalPlayer& _player;
    Weak<LadderZone> _held;
    bool _side_is_old = false;  // the key to the side was down when the climb began
    int _rest_steps = 0;        // after a leap no hand reaches back
};
