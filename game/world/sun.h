// Sun: the light from far away, by the hour and event of the town. Every change fades for three seconds, and takes
// the light around, the fog and the sky with it. Without a session it is noon.
#pragma once

#include "engine/render/lights.h"
#include "game/common/performance_listener.h"
#include "game/common/town_hour.h"

class WorldEnvironment;

class Sun : public Node3D, public PerformanceListener, public KeepsHour {
public:
    // Its environment lives as long as the sun.
    Sun(WorldEnvironment& environment, std::string name = "Sun");

    SunLight& light() const { return *_light; }
    int hour() const { return _hour; }
    bool night() const;
    TownHour shown_hour() const override { return {_hour < 0 ? 12 : _hour, _event}; }
    // Stays at an hour of its own: views and pictures. -1 follows the town again.
    void hold_hour(int hour, Id event = {});

    float sun_rotation_y_deg = 135;  // the way the light goes, seen from above

    void set_performance_mode(bool on) override;
    Signal<bool, bool> night_changed;  // whether it is night; at once, instead of falling slowly

protected:
    void enter() override;
    void frame(float delta_s) override;

private:
    struct Look {
        Vec2 angles;  // down, about: degrees
        Color color, ambient_color, fog_color;
        float energy = 1, ambient = 0.36f;
    };
    Look look_at(int hour, Id event) const;
    Look shown() const;
    void show(const Look& look);
    void refresh();
    void refresh_shadows();

    WorldEnvironment& _environment;
    SunLight* _light;
    Vec2 _angles{0};
    int _hour = -1, _held_hour = -1;  // -1: none yet, not held
    Id _event, _held_event;
    bool _performance = false;
    Weak<Tween> _fade;
};
