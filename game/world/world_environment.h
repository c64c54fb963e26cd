// WorldEnvironment: sky, fog and light from everywhere of the game's world. The sun tells it the hour and event; the
// zones tell it how thick the sand hangs in the air. It owns the Environment that the picture is drawn with.
#pragma once

#include "game/common/performance_listener.h"
#include "game/world/sky_looks.h"

class DisplaySettings;

class WorldEnvironment : public Node3D, public PerformanceListener {
public:
    explicit WorldEnvironment(std::string name = "WorldEnvironment");

    Environment& env() const { return *_env; }

    void apply_cycle(int hour, Id event, bool at_once = false);  // else it fades
    const SkySettings& settings() const { return _settings; }
    void set_settings(const SkySettings& settings);

    // The fog without sand in it; the sun fades it.
    const Color& fog_color() const { return _fog_color; }
    void set_fog_color(const Color& color);
    // Weight 0..1 of sand over the fog's own colour.
    void set_sand_haze_blend(float weight, const Color& color = {0.78f, 0.52f, 0.34f}, float sky_affect = 0.42f);

    // Coloured glass before the whole picture; white is none. Sand in the air colours it too.
    void set_lens(const Color& glass);

    void set_performance_mode(bool on) override;

protected:
    void enter() override;
    void frame(float delta_s) override;

private:
    void set_up();
    void apply_fog();
    void show_look(const SkyLook& look, const SkyTargets& targets, bool at_once);
    void show_panorama(Id key, bool at_once);
    void set_targets(const SkyTargets& targets);
    bool thin_client() const;

    Environment* _env;
    SkySettings _settings;
    int _hour = 12;
    Id _event, _phase;  // no phase: nothing shown yet
    Weak<Tween> _fade;
    SkyTargets _targets{0.72f, 0.92f, 0};

    Color _fog_color{0.82f, 0.88f, 0.94f}, _haze_color;
    float _base_density = 0.0018f, _wind_s = 0;
    Color _lens;
    float _haze_weight = 0, _haze_sky = 0;
};
