/*
 * Shows what PlayerWater has found out: splash and ripples, the air bar, the limits of the camera
 * and the colours of the deep. step() does the work of the fixed steps, and at the wheel it also
 * drives PlayerWater through ride(), with the camera in place of the eyes. Frames run only around
 * a dive: step() switches them on, and frame() switches them off once he is up. The camera borrows
 * _under from this node as its environment.
 */
#include "game/player/water_fx.h"

#include "engine/gui/gui_layer.h"
#include "engine/gui/shapes.h"
#include "engine/scene/scene_tree.h"
#include "game/common/driving.h"
#include "game/common/farm_water_query.h"
#include "game/player/local_player.h"
#include "game/ui_kit/widgets.h"

#include <cmath>
#include <cstdio>

namespace {

constexpr float RIPPLES_FROM = 0.45f;  // m/s
constexpr float BAR_FULL = 99.5f, LOW = 25;

// Speeds and life are spread below the given values: a life of 1.4 s yields drops that last from
// 0.91 to 1.4 s. They fade through the last colour, which has no opacity.
ParticleStyle drops(int count, float life, float speed, Range size) {
    ParticleStyle style;
    style.count = count;
    style.life_s = {life * 0.65f, life};
    style.birth = ParticleStyle::Birth::sphere;
    style.extent = Vec3(0.35f);
    style.spread = radians(118);
    style.speed = {0.35f * speed, speed};
    style.gravity = {0, -5.5f, 0};
    style.size = {size.low * 2.2f, size.high * 2.2f};
    style.colors = {{0.78f, 0.92f, 1, 0.6f}, {0.78f, 0.92f, 1, 0}};
    style.lit = true;
    return style;
}

}  // namespace

WaterFx::WaterFx(LocalPlayer& player) : Node3D("WaterFx"), _player(player) {
    run_steps();
    _hud = add<GuiLayer>(30, "OxygenHud");
    _hud->set_shown(false);
    auto* rows = _hud->add<ColumnBox>(UIT::hud_px(4));
    rows->set_align(Align::center, Align::center);
    rows->pin({0.5f, 0.7f});
    _label = add_label(*rows, Text::plain("O₂"), 14, {0.85f, 0.95f, 1, 0.9f});
    _label->set_text_align(TextAlign::center);
    _label->set_outline(UIT::black(0.7f), 2);
    _bar = rows->add<ProgressBar>("OxygenBar");
    _bar->set_min_size({UIT::hud_px(180), UIT::hud_px(14)});
    _bar->set_box({.fill = {0.05f, 0.08f, 0.12f, 0.65f}, .radius = UIT::hud_px(4)});
    _short_of_air = true;  // so that the first look sets the colour
}

void WaterFx::enter() { run_frames(false); }

// The camera points at a member of this node, so it must let go before the node is gone.
void WaterFx::leave_tree() { _player.camera().environment = nullptr; }

void WaterFx::step(float delta_s) {
    PlayerWater& water = _player.water();
    if (_player.is_driving()) {
        water.ride(PlayerWater::is_under(water_over_camera(), water.info().underwater), delta_s);
        // At the wheel nobody can be made to swim up, so out of air he is put out of the vehicle.
        if (water.info().underwater && water.oxygen() <= PlayerWater::NO_AIR)
            if (Driving* driving = driving_of(*tree())) driving->leave_vehicle();
    }
    const WaterInfo& info = water.info();
    const bool wades = info.wading && !info.swimming;
    OrbitCamera::Heights view;
    // A diver's camera stays at least 0.35 m under the surface and a swimmer's at least 0.28 m
    // above it, so it does not rest where the waves would cut through the picture. In all other
    // cases `view` sets no limit.
    if (!_player.is_driving() && info.underwater) view.highest = info.surface_y - 0.35f;
    else if (info.swimming) view.lowest = info.surface_y + 0.28f;
    _player.camera().keep_between(view);
    stir(info.wading, wades && _player.feet().on_floor && _player.feet().speed > RIPPLES_FROM);
    show_air();
    if (info.underwater) run_frames(true, 45);  // after the camera
}

float WaterFx::water_over_camera() const {
    const Vec3 eye = _player.camera().world_position();
    float surface = farm_water_query::sample_surface_y(&_player, eye);
    // Where no surface can be sampled, the plain query is asked. If that finds no water either,
    // minus infinity makes each comparison come out as dry.
    if (std::isnan(surface))
        if (const MC::WaterQuery water = farm_water_query::query_at(&_player, eye); water.in_water) surface = water.surface_y;
    return std::isnan(surface) ? -INFINITY : surface - eye.y;
}

void WaterFx::stir(bool wades, bool moves) {
    // The particles are made at the first wading; whoever stays dry costs nothing.
    if (!wades && !_splash) return;
    if (!_splash) {
        ParticleStyle splash = drops(36, 0.55f, 2.4f, {0.05f, 0.16f}), ripples = drops(8, 1.4f, 0.35f, {0.04f, 0.11f});
        splash.burst = true;
        _splash = add<Particles>(std::move(splash), "Splash");
        _ripples = add<Particles>(std::move(ripples), "WadeRipples");
        // Drops stay where they flew up when the player moves on.
        for (Particles* drops : {_splash, _ripples}) drops->set_independent(true);
        _splash->set_emitting(false);
    }
    const Vec3 at = _player.position();
    // Only the step into the water splashes. A swimmer in deep water still counts as wading here,
    // so going from one to the other does not splash again.
    if (wades && !_waded) {
        _splash->set_world_position({at.x, _player.water().info().surface_y + 0.06f, at.z});
        _splash->set_emitting(true);
        _splash->restart();
    }
    _waded = wades;
    _ripples->set_world_position({at.x, _player.water().info().surface_y + 0.04f, at.z});
    // Switched only on a change, not told the same again on every step.
    if (_ripples->emitting() != moves) _ripples->set_emitting(moves);
}

void WaterFx::show_air() {
    const float air = _player.water().oxygen();
    // The bar stays after he has come up until his air is nearly full again, which takes about 4 s
    // from empty.
    const bool shown = _player.water().info().underwater || air < BAR_FULL;
    if (shown != _hud->shown()) _hud->set_shown(shown);
    if (!shown) return;
    _bar->set_value(air / PlayerWater::OXYGEN_MAX);
    char text[24];
    std::snprintf(text, sizeof text, "O₂  %.0f", static_cast<double>(air));
    _label->set_text(Text::plain(text));
    // The colour is set only when the mark is crossed. 25 left means 7.5 s of air under water.
    if (const bool low = air <= LOW; low != _short_of_air) {
        _short_of_air = low;
        _bar->set_fill({.fill = low ? Color(0.95f, 0.35f, 0.28f, 0.95f) : Color(0.35f, 0.78f, 0.95f, 0.9f), .radius = UIT::hud_px(4)});
    }
}

// The camera follows a diver down a little later, and is up at once: over the water sky and shore look as ever, and below
// it nothing looks dry.
void WaterFx::frame(float) {
    const bool dives = _player.water().info().underwater;
    const Environment* air = Environment::of(*this);
    // Being under is decided by his eyes, the look by the camera: while it is still above the
    // surface, the usual environment stays.
    if (dives && water_over_camera() > 0 && air) {
        colour_the_deep(*air);
        _player.camera().environment = &_under;
    } else {
        _player.camera().environment = nullptr;
        // While he dives this keeps looking for the moment the camera goes under; after he has
        // come up it ends the frames.
        run_frames(dives, 45);
    }
}

// The water swallows red; the light is still that of the hour.
void WaterFx::colour_the_deep(const Environment& air) {
    const Color hour = air.ambient_color;
    // Each colour is multiplied by the ambient light of the hour, so the deep darkens with the
    // evening: at an ambient blue of 0.5 the background's 0.58 becomes 0.29.
    const auto deep = [&](const Color& c) { return Color(c.r * hour.r, c.g * hour.g, c.b * hour.b); };
    _under.sky = SkyKind::color;
    _under.sky_look = air.sky_look;
    _under.background = deep({0.12f, 0.42f, 0.58f});
    _under.ambient_color = deep({0.42f, 0.86f, 1});
    // Taken from the air's values on every frame, so the deep follows the hour during a long dive.
    _under.ambient_energy = air.ambient_energy * 1.35f;
    _under.ambient_sky_share = 0;
    _under.fog = true;
    _under.fog_color = deep({0.22f, 0.58f, 0.72f});
    _under.fog_density = 0.045f;
    _under.fog_aerial = 0;
    _under.exposure = 0.95f;
    _under.tint = {0.74f, 0.96f, 1.04f};
}
