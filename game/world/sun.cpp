/*
 * Follows the hour and event and turns them into light, ambient, fog and shadows. Each frame calls
 * refresh(), which picks the hour and returns at once while nothing changed; otherwise look_at()
 * computes the target and show() writes it, directly the first time and through a tween later. The
 * light and the environment themselves hold the current look, and shown() reads it back as the
 * start of the next fade. While _hour is -1 nothing counts as shown, so the next refresh() jumps
 * instead of fading.
 */
#include "game/world/sun.h"

#include "game/common/session_service.h"
#include "game/ui_kit/display_settings.h"
#include "game/world/world_environment.h"
#include "rules/world_time.h"
#include "session/world.h"

constexpr float SUN_FADE_S = 3;

namespace {

// What an event makes of the hour's light.
struct EventLight {
    IdName event;
    Color fog;
    // Both multiply the hour's own values, while fog replaces its colour outright and share is how
    // far the light's colour moves to toward.
    float ambient, energy;
    Color toward;
    float share;
};
// clang-format off
const EventLight EVENT_LIGHTS[] = {
    {"rain", {0.46f, 0.50f, 0.56f}, 0.72f, 0.35f, {0.55f, 0.60f, 0.70f}, 0.65f},
    {"drought", {0.94f, 0.78f, 0.58f}, 1.06f, 1.12f, {1, 0.82f, 0.55f}, 0.38f},
    {"festival", {0.92f, 0.88f, 0.78f}, 1, 1.06f, {1, 0.92f, 0.72f}, 0.28f},
    {"shortage", {0.86f, 0.78f, 0.78f}, 0.9f, 1, {0.92f, 0.78f, 0.78f}, 0.18f},
    {"abundance", {0.78f, 0.92f, 0.84f}, 1.04f, 1, {0.88f, 1, 0.88f}, 0.2f},
    {"price_boom", {0.95f, 0.90f, 0.70f}, 1, 1.08f, {1, 0.90f, 0.55f}, 0.3f},
};
// clang-format on

}  // namespace

Sun::Sun(WorldEnvironment& environment, std::string name)
    : Node3D(std::move(name)), _environment(environment), _light(add<SunLight>("SunLight")) {
    join(id("world_sun"));
    run_frames();
    _light->shadow_bias = 0.04f;
    _light->shadow_normal_bias = 1.2f;
    _light->splits[0] = 0.1f, _light->splits[1] = 0.25f, _light->splits[2] = 0.5f;
}

void Sun::enter() {
    const auto* settings = tree()->service<DisplaySettings>();
    set_performance_mode(settings && settings->performance_mode);
    refresh();
}

bool Sun::night() const { return WorldTimeCatalog::is_night(_hour); }

void Sun::set_performance_mode(bool on) {
    _performance = on;
#ifdef __EMSCRIPTEN__
    constexpr float SHADOWS_M = 120;
#else
    constexpr float SHADOWS_M = 220;
#endif
    _light->shadow_distance_m = on ? 80 : SHADOWS_M;
    refresh_shadows();
}

void Sun::refresh_shadows() { _light->shadows = !_performance && !night(); }

void Sun::hold_hour(int hour, Id event) {
    // Whoever leaves the town's time wants to see that hour, not the way there.
    if (_held_hour < 0 && hour >= 0) _hour = -1;
    _held_hour = hour;
    _held_event = event;
    if (inside()) refresh();
}

void Sun::frame(float) { refresh(); }

void Sun::refresh() {
    const GameNet* net = game_net_if_any(this);
    // A held hour comes first, then the session's game_hour unless negative, then the server's
    // clock.
    int hour = 12;
    if (_held_hour >= 0) hour = _held_hour;
    else if (net && net->world.game_hour >= 0) hour = net->world.game_hour;
    else if (net) hour = WorldTimeCatalog::game_hour_from_unix(net->server_time());
    const Id event = _held_hour >= 0 ? _held_event : net ? net->world.world_event : Id{};
    // A new sun_rotation_y_deg also waits for the next change of hour or event, since look_at() is
    // called past this line alone.
    if (hour == _hour && event == _event) return;

    // Has to be read before _hour is overwritten, since night() goes by _hour.
    const bool first = _hour < 0, was_night = !first && night();
    _hour = hour;
    _event = event;
    const Look to = look_at(hour, event);
    // Two fades would write the same light in turn. The old one stops where it is, and shown()
    // below starts from that half-way look.
    if (_fade) _fade->stop();
    if (first) {
        show(to);
    } else {
        Tween& fade = tween();
        _fade = &fade;
        auto ends = std::make_shared<std::pair<Look, Look>>(shown(), to);
        fade.run(SUN_FADE_S, Ease::sine_in_out, [this, ends](float t) {
            const auto& [a, b] = *ends;
            show({glm::mix(a.angles, b.angles, t), a.color.lerp(b.color, t), a.ambient_color.lerp(b.ambient_color, t),
                  a.fog_color.lerp(b.fog_color, t), lerp(a.energy, b.energy, t), lerp(a.ambient, b.ambient, t)});
        });
    }
    refresh_shadows();
    _environment.apply_cycle(hour, event, first);
    if (first || was_night != night()) night_changed.emit(night(), first);
}

Sun::Look Sun::look_at(int hour, Id event) const {
    const auto state = WorldTimeCatalog::sun_state(hour);
    Look look{{state.angle, sun_rotation_y_deg}, state.color, {1, 1, 1}, {0.82f, 0.88f, 0.94f}, state.energy, state.ambient};
    for (const EventLight& row : EVENT_LIGHTS) {
        if (row.event != event) continue;
        look.fog_color = row.fog;
        look.ambient *= row.ambient;
        look.energy *= row.energy;
        // In rain an energy of 1 becomes 0.35, and a white light's red goes 0.65 of the way from 1
        // to 0.55, to about 0.71.
        look.color = look.color.lerp(row.toward, row.share);
    }
    if (WorldTimeCatalog::is_night(hour)) {
        // Comes after the events, so the night's fog wins over theirs, while their factors on
        // ambient and energy stay.
        look.fog_color = {0.05f, 0.06f, 0.13f};
        look.ambient_color = {0.16f, 0.20f, 0.34f};
    }
    return look;
}

Sun::Look Sun::shown() const {
    const Environment& e = _environment.env();
    return {_angles, _light->color, e.ambient_color, _environment.fog_color(), _light->energy, e.ambient_energy};
}

void Sun::show(const Look& look) {
    // Kept because shown() needs the degrees, and the light is given just a direction.
    _angles = look.angles;
    // The light goes the way that the angle tells, so the sun stands on the other side.
    _light->set_direction(radians(look.angles.x), radians(look.angles.y + 180));
    _light->color = look.color;
    _light->energy = look.energy;
    Environment& e = _environment.env();
    e.ambient_energy = look.ambient;
    e.ambient_color = look.ambient_color;
    _environment.set_fog_color(look.fog_color);
}
