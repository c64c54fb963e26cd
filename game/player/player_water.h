// PlayerWater: whether the player wades, swims or dives, how he moves in the water, and his air. LocalPlayer asks it on
// every step; "WaterFx" shows what comes of it.
#pragma once

#include "rules/map.h"

class LocalPlayer;

struct WaterInfo {
    bool in_water = false;
    float surface_y = 0;  // the player's own height where there is none
    float depth = -1;     // over the feet; -1 on dry land
    bool wading = false, swimming = false, underwater = false;
};

class PlayerWater {
public:
    static constexpr float SWIM_SPEED = 4.2f, VERTICAL_SPEED = 3.2f, FLOAT_FEET_BELOW = 0.9f;
    static constexpr float WADING_SPEED = 1 + (0.55f - 1) * 0.35f;  // how much slower one walks
    static constexpr float OXYGEN_MAX = 100, NO_AIR = 0.05f;        // at which one must come up

    // Eyes so far below the surface. Who has been under comes out a little later than he went in.
    static bool is_under(float eyes_below_m, bool was_under) { return eyes_below_m >= (was_under ? -0.08f : 0.18f); }

    explicit PlayerWater(LocalPlayer& player) : _player(player) {}

    const WaterInfo& info() const { return _info; }
    bool swimming() const { return _info.swimming; }
    float oxygen() const { return _oxygen; }
    float dive_pitch() const { return _dive_pitch; }  // 1: nose down, -1: up

    // How the player stands in the water now, at the beginning of a step; his air goes on.
    void feel(float delta_s);
    // A step of a swimmer. Whoever has a window open or eats keeps his place: `up` and `wish` are 0 then.
    struct Wish {
        Vec3 way{0};   // over the water
        float up = 0;  // 1: to the surface, -1: down
        bool idle = false;
    };
    void swim(const Wish& wish, float delta_s);
    // At the wheel the camera tells whether one is under water.
    void ride(bool underwater, float delta_s);

private:
    void breathe(float delta_s);
    void climb_ashore(const Vec3& way);
    void show(const Wish& wish, bool forced);

    LocalPlayer& _player;
    WaterInfo _info;
    float _swim_y = 0;  // the surface as the waves lift it
    float _oxygen = OXYGEN_MAX, _dive_pitch = 0;
    bool _on_ground = false;  // a swimmer's feet touch it
};
