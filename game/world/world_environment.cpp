/*
 * Turns an hour and an event into a sky, either a computed look or a panorama picture, and keeps
 * fog, tint and exposure in step with it. apply_cycle finds the phase and hands over to show_look
 * or show_panorama, which cut at once or fade over three seconds. Both pass their values through
 * set_targets, which ends in apply_fog; there the fog is worked out anew from the stored fields.
 * The two kinds of fade share _fade, so a new one first stops the one still running.
 */
#include "game/world/world_environment.h"

#include "base/log.h"
#include "engine/resources/packaged.h"
#include "engine/scene/scene_tree.h"
#include "game/ui_kit/display_settings.h"
#include "rules/world_time.h"

constexpr float SKY_FADE_S = 3;
constexpr Color SAND_GLASS{1.22f, 1, 0.68f};

WorldEnvironment::WorldEnvironment(std::string name) : Node3D(std::move(name)), _env(add<Environment>("WorldEnv")) {
    join(id("world_environment_root"));
    run_frames();
    set_up();
}

void WorldEnvironment::set_up() {
    Environment& e = *_env;
    e.ambient_energy = 0.36f;
    e.ambient_sky_share = 0.72f;
    e.fog = true;
    e.glow = false;
    e.glow_strength = 0.9f, e.glow_threshold = 0.75f, e.glow_intensity = 0.35f, e.glow_bloom = 0.15f;
    e.shade_radius_m = 1.2f, e.shade_intensity = 1.6f;
    e.exposure = 0.92f;
    apply_fog();
}

void WorldEnvironment::enter() {
    if (!_phase) apply_cycle(12, {});
    const auto* settings = tree()->service<DisplaySettings>();
    if (settings) set_performance_mode(settings->performance_mode);
}

// The constructor gets here through set_up, before there is a tree; enter works the fog out again
// once the settings can be read.
bool WorldEnvironment::thin_client() const {
    const auto* settings = tree() ? tree()->service<DisplaySettings>() : nullptr;
    return settings && settings->is_thin_client();
}

void WorldEnvironment::set_performance_mode(bool on) {
    _env->glow = !on;
#ifdef __EMSCRIPTEN__
    _env->ambient_shade = false;
#else
    _env->ambient_shade = !on;
#endif
    apply_fog();
}

// --- fog ---

void WorldEnvironment::apply_fog() {
    const bool thin = thin_client();
    _base_density = thin ? 0.0042f : 0.0018f;
    // Rain only thickens: 0.0018 rises to 0.0028, while a thin client's 0.0042 stays.
    if (_event == id("rain")) _base_density = std::max(_base_density, 0.0028f);
    _env->fog_density = _base_density;
    _env->fog_aerial = thin ? 0.35f : 0.3f;
    _env->fog_color = _fog_color.lerp(_haze_color, _haze_weight);
    // With a _haze_sky of 0.42 the upper end is 1.68, so a weight of 0.5 gives 0.28 + 1.4 * 0.5 =
    // 0.98. The largest of three values wins below.
    const float haze_sky = _haze_weight > 0 ? lerp(0.28f, _haze_sky * 4, _haze_weight) : 0;  // sand hides the sky
    _env->fog_sky = std::max({_targets.fog_sky, haze_sky, thin ? 0.42f : 0.34f});
}

void WorldEnvironment::set_fog_color(const Color& color) {
    _fog_color = color;
    apply_fog();
}

void WorldEnvironment::set_lens(const Color& glass) {
    _lens = glass;
    _env->tint = _lens * Color().lerp(SAND_GLASS, _haze_weight);
}

void WorldEnvironment::set_sand_haze_blend(float weight, const Color& color, float sky_affect) {
    weight = clamp(weight, 0.0f, 1.0f);
    if (weight <= 0.001f) weight = 0;
    // Spares the work while there is no sand. The first call with 0 after sand still passes, and
    // that one clears fog and tint.
    if (weight == 0 && _haze_weight == 0) return;
    _haze_weight = weight;
    _haze_color = color * _env->ambient_color;  // sand is dark by night
    _haze_sky = sky_affect;
    apply_fog();
    set_lens(_lens);
}

void WorldEnvironment::frame(float delta_s) {
    _wind_s += delta_s;
    // Two slow waves move the density between 0.84 and 1.16 of its base; _base_density itself
    // stays untouched, so gusts do not add up.
    const float gust = 1 + 0.11f * std::sin(0.55f * _wind_s) + 0.05f * std::sin(1.17f * _wind_s);
    _env->fog_density = _base_density * gust;
}

// --- sky ---

void WorldEnvironment::set_settings(const SkySettings& settings) {
    _settings = settings;
    _phase = {};
    apply_cycle(_hour, _event);
}

void WorldEnvironment::apply_cycle(int hour, Id event, bool at_once) {
    const Id phase = WorldTimeCatalog::phase_from_hour(hour);
    // Has to be read before _phase is overwritten below. An empty phase, as set_settings leaves
    // it, makes the sky cut instead of fade.
    at_once |= !_phase;
    const bool same = phase == _phase && event == _event;
    _hour = hour;
    _event = event;
    _phase = phase;
    if (same && !at_once) return;  // perhaps still on the way there
    if (is_procedural(_settings, phase)) show_look(sky_look(_settings, phase, event), procedural_targets(phase), at_once);
    else if (_settings.use_hdri_sky) show_panorama(sky_key(phase, event), at_once);
    apply_fog();
}

void WorldEnvironment::set_targets(const SkyTargets& targets) {
    _targets = targets;
    _env->ambient_sky_share = targets.ambient_share;
    _env->exposure = targets.exposure;
    apply_fog();
}

void WorldEnvironment::show_look(const SkyLook& look, const SkyTargets& targets, bool at_once) {
    if (_fade) _fade->stop();
    if (at_once || !inside() || _env->sky != SkyKind::procedural) {
        _env->sky = SkyKind::procedural;
        _env->sky_look = look;
        set_targets(targets);
        return;
    }
    Tween& fade = tween();
    _fade = &fade;
    // The fade starts from what is shown now, even halfway through a stopped one, so the sky does
    // not jump.
    fade.run(
        SKY_FADE_S, Ease::sine_in_out,
        [this, from = std::make_shared<SkyLook>(_env->sky_look), to = std::make_shared<SkyLook>(look), was = _targets, targets](float t) {
        _env->sky_look = blend(*from, *to, t);
        set_targets({lerp(was.ambient_share, targets.ambient_share, t), lerp(was.exposure, targets.exposure, t),
                     lerp(was.fog_sky, targets.fog_sky, t)});
        });
}

void WorldEnvironment::show_panorama(Id key, bool at_once) {
    const PanoramaRow& row = panorama_row(key);
    std::string image;
    for (const char* path : {row.image, row.second, LAST_PANORAMA})
        if (image.empty() && *path && packaged().exists(path)) image = path;
    if (image.empty()) {
        log_warning("[sky] no panorama for %s", row.key.text);
        _phase = {};  // the next hour tries again
        return;
    }
    // Stopped only now that a picture is found; without one the running fade goes on.
    if (_fade) _fade->stop();
    Panorama& p = _env->panorama;
    p.scale = _settings.sky_scale, p.offset = _settings.sky_offset, p.rotation_speed = _settings.sky_rotation_speed;
    // A stopped fade leaves two pictures mixed, and only one can begin the next: at blend 0.7 that
    // is texture_b, at 0.3 texture.
    if (p.blend > 0.5f) p.texture = p.texture_b;
    p.blend = 0;
    const float energy = _settings.hdri_energy * row.factor;
    if (at_once || p.texture.empty() || !inside()) {
        p.texture = p.texture_b = image;
        p.energy = energy;
        _env->sky = SkyKind::panorama;
        return set_targets(row.targets);
    }
    _env->sky = SkyKind::panorama;
    p.texture_b = image;
    Tween& fade = tween();
    _fade = &fade;
    fade.run(SKY_FADE_S, Ease::sine_in_out, [this, energy_was = p.energy, energy, was = _targets, to = row.targets](float t) {
        _env->panorama.blend = t;
        _env->panorama.energy = lerp(energy_was, energy, t);
        set_targets({lerp(was.ambient_share, to.ambient_share, t), lerp(was.exposure, to.exposure, t), lerp(was.fog_sky, to.fog_sky, t)});
    });
    // The new picture moves into the first slot, so that blend 0 shows it and texture_b is free
    // for the next fade.
    fade.on_end([this] {
        _env->panorama.texture = _env->panorama.texture_b;
        _env->panorama.blend = 0;
    });
}
