// How the sky looks in each phase of the day and under each event. Tables and pure functions.
#pragma once

#include "base/id.h"
#include "engine/render/environment.h"

// What the world's scene may set about the sky.
struct SkySettings {
    bool use_hdri_sky = true;  // panoramas for phases without a look of their own
    float hdri_energy = 0.92f;
    bool use_procedural_night = true, use_procedural_afternoon = true, use_procedural_day = true;
    Vec2 sky_scale{1, 1}, sky_offset{0, 0};
    float sky_rotation_speed = 0.002f, sky_curve = 0.28f;
    Color night_sky_top_color{0.006f, 0.008f, 0.024f}, night_sky_horizon_color{0.045f, 0.055f, 0.13f},
        night_ground_color{0.005f, 0.007f, 0.018f};
    float night_sky_energy = 0.5f, night_star_density = 150, night_star_brightness = 1, night_star_twinkle = 1,
          night_star_twinkle_amp = 0.3f;
    bool night_shooting_stars = true;
};

// What goes with a sky: its share in the light from everywhere, the exposure, and how much fog lies over it.
struct SkyTargets {
    float ambient_share, exposure, fog_sky;
};

struct PanoramaRow {
    IdName key;
    const char* image;
    const char* second;  // when the first is missing; "": none
    float factor;        // of the settings' energy
    SkyTargets targets;
};

SkyLook sky_look(const SkySettings& settings, Id phase, Id event);
SkyTargets procedural_targets(Id phase);
bool is_procedural(const SkySettings& settings, Id phase);

Id sky_key(Id phase, Id event);
const PanoramaRow& panorama_row(Id key);
constexpr const char* LAST_PANORAMA = "assets/sky/sky_43/sky_43_2k.png";

// From one look to another, without a jump of clouds, stars or the sun's disc.
SkyLook blend(const SkyLook& from, const SkyLook& to, float t);
