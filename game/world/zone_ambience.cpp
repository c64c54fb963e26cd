/*
 * Blows dust and sand clouds around the player and lays mist on nearby water. Every 0.4 s frame
 * looks up the sand zone at its own position and searches for water; in between, blow moves
 * _weight towards 1 or 0 in each frame. That one weight drives the number and opacity of the
 * particles and also the haze of the WorldEnvironment, so near sand and distant fog come and go
 * together. _look outlives the zone, which gives the fading sand its colour.
 */
#include "game/world/zone_ambience.h"

#include "engine/scene/scene_tree.h"
#include "game/common/farm_water_query.h"
#include "game/ui_kit/display_settings.h"
#include "game/world/world_environment.h"
#include "game/world/world_scene.h"

constexpr float LOOK_S = 0.4f, FADE_IN_S = 1.6f, FADE_OUT_S = 3.2f, DUST_UP = 2.2f, MIST_UP = 2.6f;
constexpr int CLOUDS = 12;
constexpr Color MIST{1.05f, 1.1f, 1.15f, 0.17f};
#ifdef __EMSCRIPTEN__
constexpr float FULL_DUST = 90;
constexpr int FULL_MIST = 14;
#else
constexpr float FULL_DUST = 140;
constexpr int FULL_MIST = 20;
#endif

// Stronger sand fills a larger box and flies faster: intensity 1 gives an extent of 30, 6, 30, and
// 2 gives 38, 8, 38. The count is left out, since blow sets it.
static ParticleStyle dust_style(float intensity) {
    return {.life_s = {4, 5},
            .birth = ParticleStyle::Birth::box,
            .extent = {22 + 8 * intensity, 4 + 2 * intensity, 22 + 8 * intensity},
            .direction = {1, 0.12f, 0.35f},
            .spread = radians(28),
            .speed = {1.6f * intensity, 4.2f * intensity},
            .size = {0.15f, 0.44f},
            .gravity = {0, -0.15f, 0},
            .sizes = {0, 1, 1, 1, 0},
            .warm_up_s = 1.2f,
            .lit = true};
}

ZoneAmbience::ZoneAmbience() : Node3D("ZoneAmbience") {
    join(id("world_event_fx"));
    _dust = add<Particles>(dust_style(1), "DesertDust");
    _dust->set_position({0, DUST_UP, 0});
    _clouds = add<Particles>(ParticleStyle{.count = CLOUDS,
                                           .life_s = {4, 6},
                                           .birth = ParticleStyle::Birth::box,
                                           .extent = {30, 3, 30},
                                           .direction = {1, 0.04f, 0.35f},
                                           .spread = radians(12),
                                           .speed = {5, 9},
                                           .size = {7, 13},
                                           .gravity = {0, 0, 0},
                                           .sizes = {0.4f, 1, 1.3f},
                                           .warm_up_s = 3,
                                           .lit = true,
                                           .softness = 1},
                             "SandClouds");
    _mist = add<Particles>(ParticleStyle{.count = FULL_MIST,
                                         .life_s = {6, 8},
                                         .birth = ParticleStyle::Birth::box,
                                         .extent = {14, 0.4f, 14},
                                         .direction = {1, 0, 0},
                                         .spread = radians(60),
                                         .speed = {0.2f, 0.5f},
                                         .size = {2.6f, 4.4f},  // whole above the water: it would cut them
                                         .gravity = {0, 0, 0},
                                         .sizes = {0, 1, 1, 0},
                                         .warm_up_s = 6,
                                         .lit = true,
                                         .softness = 1},
                           "WaterMist");
    // find_mist places it in world coordinates, so it must stay on its water while the player
    // walks on; dust and clouds go with him.
    _mist->set_independent(true);
    for (Particles* air : {_dust, _clouds, _mist}) air->set_emitting(false);
    run_frames();
}

void ZoneAmbience::enter() {
    const auto* settings = tree()->service<DisplaySettings>();
    // Without the settings service the full number of particles is used.
    set_performance_mode(settings && settings->performance_mode);
}

void ZoneAmbience::set_performance_mode(bool on) {
    _weak = on;
    _mist->set_count(on ? 8 : FULL_MIST);
    _clouds->set_count(on ? CLOUDS / 3 : CLOUDS);
}

int ZoneAmbience::dust_count() const {
    // At intensity 2 the full 140 would become 280 and is cut to 220, while the weak 50 becomes
    // 100. Weak sand of 0.3 counts as 0.5, which gives 25.
    return clamp(static_cast<int>((_weak ? 50 : FULL_DUST) * clamp(_look.intensity, 0.5f, 2.2f)), 24, 220);
}

void ZoneAmbience::frame(float delta_s) {
    if ((_wait -= delta_s) <= 0) {
        _wait = LOOK_S;
        const SandZone* zone = SandZone::at(*tree(), world_position());
        _sand = zone != nullptr;
        // Compared before _look is overwritten in the next step; the other way round a change of
        // intensity would never be noticed.
        if (zone && zone->look.intensity != _look.intensity) _dust->set_style(dust_style(zone->look.intensity));
        if (zone) _look = zone->look;
        find_mist();
    }
    blow(delta_s);
}

void ZoneAmbience::blow(float delta_s) {
    // The divisor is the time for the whole way: 1.6 s in, 3.2 s out. Whoever leaves at weight 0.5
    // sees the sand gone after 1.6 s.
    _weight = move_toward(_weight, _sand ? 1 : 0, delta_s / (_sand ? FADE_IN_S : FADE_OUT_S));
    // Outside the zone no new sand is born at once; what still hangs in the air fades through the
    // colours below.
    for (Particles* air : {_dust, _clouds}) air->set_emitting(_sand && _weight > 0.02f);
    if (_weight > 0.001f) {
        // At 140 grains and weight 0.5 this gives 70. The floor of 0.08 keeps 11 of them when the
        // sand has barely begun.
        _dust->set_count(std::max(1, static_cast<int>(static_cast<float>(dust_count()) * std::max(_weight, 0.08f))));
        const float opacity = clamp((_look.dust.a + 0.08f * _look.intensity) * _weight, 0.0f, 0.7f);
        _dust->set_color(_look.dust.with_alpha(opacity));
        _clouds->set_color(_look.fog.with_alpha(0.22f * _look.intensity * _weight));
    }
    // Called in each frame, also with weight 0, because that is what finally clears the haze.
    // Outside a WorldScene there is none to set.
    if (const WorldScene* scene = WorldScene::of(this))
        scene->environment().set_sand_haze_blend(_weight, _look.fog, clamp(0.35f + 0.12f * _look.intensity, 0.35f, 0.55f));
}

// On the nearest water that has more water around it, so that none of it floats over a meadow.
void ZoneAmbience::find_mist() {
    constexpr float STEP = 14;
    constexpr int REACH = 4;
    const Vec3 here = world_position();
    float nearest = 1e9f;
    Vec3 best(0);
    auto surface = [&](float x, float z) { return farm_water_query::sample_surface_y(this, {x, here.y, z}); };
    // Tries 81 points, 14 m apart and up to 56 m away along each axis. A point no nearer than the
    // best one is dropped before the water is asked; where there is no water the answer is NaN.
    for (int i = -REACH; i <= REACH; ++i)
        for (int j = -REACH; j <= REACH; ++j) {
            const Vec2 away = Vec2(i, j) * STEP;
            const float distance = glm::length(away), x = here.x + away.x, z = here.z + away.y;
            if (distance >= nearest) continue;
            if (const float y = surface(x, z); !std::isnan(y)) nearest = distance, best = {x, y + MIST_UP, z};
        }
    _mist->set_emitting(nearest < 1e9f);
    // Without water the mist keeps its last place and merely stops being born.
    if (nearest >= 1e9f) return;
    _mist->set_position(best);
    _mist->set_color(MIST);
}
