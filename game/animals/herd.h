// Herd: where the animals of one plot stand and walk, on the ground's plane. It knows no picture: see farm_animals.h.
// Each keeps to its pen, and all keep out of each other's way as far as there is room.
#pragma once

#include "base/id.h"
#include "base/math.h"
#include "base/random.h"

#include <vector>

// How one kind of animal moves.
struct Gait {
    float speed;   // m/s
    float radius;  // how far it strays where it has no pen
    float bob;     // share of its height that a step lifts it
    float sway;    // radians
    float rate;    // radians of the step's phase a second
};
const Gait& gait_of(Id animal);

class Herd {
public:
    struct Member {
        const Gait* gait;
        Vec2 at, home;
        Rect pen;          // empty: none
        float length = 1;  // from nose to tail
        float yaw = 0, phase = 0;
        bool walking = false;
        Vec2 target{0, 0};
        float gap = 0;  // kept from the others on this walk
        float idle_s = 0;
    };
    explicit Herd(uint64_t seed) : _chance(seed) {}

    int add(const Member& member);             // its place in the herd, for as long as it lives
    void keep_in(int place, const Rect& pen);  // whoever is outside comes in
    void remove(int place);
    const Member& member(int place) const { return _members[place]; }
    // True when it walked or turned.
    bool advance(int place, float delta_s);

private:
    struct Crowd {
        float away;   // to the nearest other, or to where that one is going
        bool barred;  // somebody stands in the way there
    };
    Rect room_of(const Member& member) const;  // for its middle
    float wanted_gap(const Member& member) const;
    Crowd crowd_at(int place, Vec2 from, Vec2 spot, float gap) const;
    void set_out(int place);
    void rest(Member& member);

    std::vector<Member> _members;  // a removed one has no gait
    Random _chance;
};
