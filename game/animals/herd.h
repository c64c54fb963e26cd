// Herd: where the animals of one plot stand and walk, on the ground's plane. It knows no picture: see farm_animals.h.
// Each keeps to its pen, and all keep out of each other's way as far as there is room. They hurry out of a vehicle's way, and what
// is too slow for it is pushed aside.
#pragma once

#include "base/id.h"
#include "base/math.h"
#include "base/random.h"
#include "game/vehicles/comers.h"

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
        Rect pen;                                     // empty: none
        float nose = 0.5f, tail = 0.5f, half = 0.2f;  // from its middle to its ends and sides
        float yaw = 0, phase = 0;
        bool walking = false;
        Vec2 target{0, 0};
        float idle_s = 0;
    };
    explicit Herd(uint64_t seed) : _chance(seed) {}

    int add(const Member& member);             // its place in the herd, for as long as it lives; it stands where there is room near by
    void keep_in(int place, const Rect& pen);  // whoever is outside comes in
    void remove(int place);
    const Member& member(int place) const { return _members[place]; }
    // True when it walked or turned.
    bool advance(int place, float delta_s);
    // How far it is from the nearest other and from its pen's edge, if it stood so; below 0: in them.
    struct Stance {
        Vec2 at;
        float yaw;
    };
    float room_at(int place, const Stance& stance) const;
    std::vector<Comer> visitors;  // whom nobody walks through

private:
    float least_room_on_way(int place, const Stance& there, float enough) const;
    bool is_wanted(int place, const Stance& there) const;  // somebody else is on his way there
    Stance free_place(int place) const;
    bool is_pressed(const Member& member) const;
    bool push_aside(Member& member) const;
    void set_out(int place);
    void rest(Member& member);

    std::vector<Member> _members;  // a removed one has no gait
    Random _chance;
};
