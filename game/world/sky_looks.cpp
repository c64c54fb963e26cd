/*
 * Turns a phase of the day and an event into a sky, either as a row of the panorama table or as a
 * computed look. sky_key() and panorama_row() serve the first way; sky_look() serves the second by
 * laying the event's changes over the look of the phase. blend() then mixes two such looks for a
 * gradual change. Nothing here keeps state, so equal input gives an equal sky.
 */
#include "game/world/sky_looks.h"

#include <algorithm>

constexpr SkyTargets DAY{0.72f, 0.92f, 0.28f}, RAIN{0.55f, 0.82f, 0.38f}, NIGHT{0.28f, 1.05f, 0.12f};

// clang-format off
static const PanoramaRow PANORAMAS[] = {
    {"day", "assets/sky/day_sky_hdri/day_sky.png", "assets/sky/day_sky_hdri/DaySkyHDRI012B_1K_TONEMAPPED.jpg", 1, DAY},
    {"abundance", "assets/sky/day_sky_hdri/day_sky.png", "assets/sky/day_sky_hdri/DaySkyHDRI012B_1K_TONEMAPPED.jpg", 1, DAY},
    {"afternoon", "assets/sky/evening_sky_hdri/evening_sky.png", "assets/sky/evening_sky_hdri/EveningSkyHDRI022B_1K_TONEMAPPED.jpg", 0.95f, DAY},
    {"night", "assets/sky/night_sky_hdri/night_sky.png", "assets/sky/night_sky_hdri/NightSkyHDRI008_1K_TONEMAPPED.jpg", 1.15f, NIGHT},
    {"rain_day", "assets/sky/rain_sky_hdri/rain_day_sky.png", "assets/sky/rain_sky_hdri/DaySkyHDRI020A_1K_TONEMAPPED.jpg", 0.8f, RAIN},
    {"rain_afternoon", "assets/sky/rain_sky_hdri/rain_evening_sky.png", "", 0.8f, RAIN},
    {"rain_night", "assets/sky/rain_sky_hdri/rain_night_sky.png", "", 0.9f, NIGHT},
    {"drought", "assets/sky/drought_sky_hdri/drought_sky.png", "", 1.25f, DAY},
    {"festival", "assets/sky/festival_sky_hdri/festival_sky.png", "", 1.1f, {0.85f, 1, 0.2f}},
};
// clang-format on

Id sky_key(Id phase, Id event) {
    // Festival and abundance have one panorama for all phases, so they are settled before the
    // phase counts. Rain has one for each phase, and drought gives way to the plain night sky. An
    // event without a sky of its own, such as "shortage", yields the phase itself.
    if (event == id("festival") || event == id("abundance")) return event;
    const bool night = phase == id("night"), afternoon = phase == id("afternoon");
    if (event == id("rain")) return night ? id("rain_night") : afternoon ? id("rain_afternoon") : id("rain_day");
    if (event == id("drought") && !night) return event;
    return phase;
}

// An unknown key gets the first row, so "day" has to stay at the top of the table. The reference
// leads into static data and stays valid.
const PanoramaRow& panorama_row(Id key) {
    for (const PanoramaRow& row : PANORAMAS)
        if (row.key == key) return row;
    return PANORAMAS[0];
}

// A phase that is neither night nor afternoon counts as day, here and in the functions below.
bool is_procedural(const SkySettings& s, Id phase) {
    return phase == id("night") ? s.use_procedural_night : phase == id("afternoon") ? s.use_procedural_afternoon : s.use_procedural_day;
}

SkyTargets procedural_targets(Id phase) {
    return phase == id("night") ? NIGHT : phase == id("afternoon") ? DAY : SkyTargets{0.72f, 0.92f, 0.14f};
}

// Sets only what differs from the defaults of SkyLook. The curve and the twinkle come from the
// settings in every phase, the colours and stars only at night.
static SkyLook base_look(const SkySettings& s, Id phase) {
    SkyLook look;  // by day, as it stands
    look.sky_curve = s.sky_curve;
    look.star_twinkle = s.night_star_twinkle;
    look.star_twinkle_amp = s.night_star_twinkle_amp;
    if (phase == id("afternoon")) {
        look.top_color = {0.2f, 0.27f, 0.4f}, look.horizon_color = {0.85f, 0.55f, 0.3f}, look.ground_color = {0.25f, 0.2f, 0.15f};
        look.energy = 0.95f;
        look.sun_direction = {0.08f, 0.2f}, look.sun_color = {1, 0.74f, 0.45f}, look.sun_size = 0.055f;
        look.cloud_light_color = {1, 0.82f, 0.6f};
    } else if (phase == id("night")) {
        look.top_color = s.night_sky_top_color, look.horizon_color = s.night_sky_horizon_color, look.ground_color = s.night_ground_color;
        look.energy = s.night_sky_energy;
        look.star_density = s.night_star_density, look.star_brightness = s.night_star_brightness;
        // At night the sun is put out by its intensity, so the sun colours that events set later
        // do not bring it back.
        look.sun_intensity = 0, look.sun_color = {1, 0.95f, 0.85f}, look.sun_size = 0.04f;
        look.galaxy_amount = 1, look.clouds = 0;
    }
    return look;
}

// Rain replaces the colours outright, while the other events pull those of the phase part of the
// way, so the time of day still shows through. Energy is multiplied: a rainy afternoon has 0.95 *
// 0.65, about 0.62. An event without a branch leaves the look of the phase as it is.
SkyLook sky_look(const SkySettings& s, Id phase, Id event) {
    SkyLook look = base_look(s, phase);
    const bool night = phase == id("night");
    if (event == id("rain")) {
        look.top_color = {0.2f, 0.22f, 0.26f}, look.horizon_color = {0.38f, 0.4f, 0.45f}, look.ground_color = {0.16f, 0.16f, 0.18f};
        look.energy *= 0.65f;
        look.sun_intensity = look.star_density = look.star_brightness = look.sparkle_amount = look.galaxy_amount = 0;
        look.rain_amount = look.clouds = look.clouds_weight = 1;
        look.cloud_light_color = {0.3f, 0.32f, 0.36f};
    } else if (event == id("drought")) {
        look.top_color = look.top_color.lerp({0.4f, 0.26f, 0.15f}, 0.5f);
        look.horizon_color = look.horizon_color.lerp({0.85f, 0.58f, 0.32f}, 0.6f);
        look.energy *= 1.1f;
        look.sun_color = {1, 0.78f, 0.5f};
        look.star_density *= 1.1f, look.star_brightness *= 1.2f;
        // A factor rather than a fixed value, so the night, which has no clouds, stays without
        // them.
        look.clouds *= 0.3f;
    } else if (event == id("festival")) {
        // The last number is the share of the event's colour: in the afternoon, red goes from 0.2
        // to 0.2 + 0.3 * 0.22 = 0.266.
        look.top_color = look.top_color.lerp({0.42f, 0.3f, 0.35f}, 0.3f);
        look.horizon_color = night ? look.horizon_color.lerp({0.55f, 0.38f, 0.32f}, 0.25f)
                                   : look.horizon_color.lerp({1, 0.66f, 0.38f}, 0.45f);
        look.energy *= night ? 1 : 1.08f;
        look.sun_color = {1, 0.86f, 0.6f};
        // A stronger twinkle from the settings is kept; the event only raises a weaker one.
        look.star_twinkle_amp = std::max(look.star_twinkle_amp, 0.7f);
        look.shooting_stars = night && s.night_shooting_stars;
        look.sparkle_amount = 1;
        look.sparkle_size = night ? 0.004f : phase == id("afternoon") ? 0.006f : 0.007f;
    } else if (event == id("abundance")) {
        look.top_color = look.top_color.lerp({0.2f, 0.36f, 0.22f}, 0.35f);
        look.horizon_color = look.horizon_color.lerp({0.72f, 0.85f, 0.42f}, 0.45f);
        look.energy *= 1.05f;
        look.sun_color = {0.95f, 1, 0.7f};
        look.star_density *= 1.05f, look.star_brightness *= 1.15f;
        look.star_twinkle_amp = std::max(look.star_twinkle_amp, 0.5f);
        look.shooting_stars = night && s.night_shooting_stars;
        look.shooting_color = look.sparkle_color = {0.85f, 1, 0.65f};
        look.sparkle_amount = 0.4f;
    }
    return look;
}

SkyLook blend(const SkyLook& from, const SkyLook& to, float t) {
    if (t >= 1) return to;
    SkyLook look = to;
    for (const auto color : {&SkyLook::top_color, &SkyLook::horizon_color, &SkyLook::ground_color, &SkyLook::shooting_color,
                             &SkyLook::sun_color, &SkyLook::sparkle_color, &SkyLook::cloud_light_color})
        look.*color = (from.*color).lerp(to.*color, t);
    for (const auto value :
         {&SkyLook::sky_curve, &SkyLook::energy, &SkyLook::star_twinkle_amp, &SkyLook::sun_size, &SkyLook::sparkle_amount,
          &SkyLook::sparkle_size, &SkyLook::rain_amount, &SkyLook::galaxy_amount, &SkyLook::clouds, &SkyLook::clouds_weight})
        look.*value = lerp(from.*value, to.*value, t);
    // Stars come and go by their light; how many there are would make them leap about.
    look.star_density = to.star_density > 0 ? to.star_density : from.star_density;
    // A side without stars counts as brightness 0, whatever its own value says. From a starless
    // sky to the night, the night's full number of stars is there at once but lights up from
    // nothing; the other way, the old stars stay in number and dim to 0.
    look.star_brightness = lerp(from.star_density > 0 ? from.star_brightness : 0, to.star_density > 0 ? to.star_brightness : 0, t);
    // The light leaps from the evening sun's place to the moon's: the disc is gone before it does, and comes after.
    look.sun_intensity = to.sun_intensity < from.sun_intensity ? lerp(from.sun_intensity, to.sun_intensity, std::min(t * 3, 1.0f))
                                                               : lerp(from.sun_intensity, to.sun_intensity, std::max(t * 3 - 2, 0.0f));
    return look;
}
