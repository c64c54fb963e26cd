// ZoneAmbience: the air of a region around the player: sand that hangs and drifts in the desert, low mist on the water.
// A child of the player.
#pragma once

#include "engine/render/particles.h"
#include "game/common/performance_listener.h"
#include "game/world/sand_zone.h"

class ZoneAmbience : public Node3D, public PerformanceListener {
public:
    ZoneAmbience();
    void set_performance_mode(bool on) override;
    float sand_weight() const { return _weight; }

private:
    void enter() override;
    void frame(float delta_s) override;
    void look_about();
    void find_mist();
    void blow(float delta_s);
    int dust_count() const;

    Particles *_dust, *_clouds, *_mist;
    SandLook _look;  // of the zone that was left last, as long as its sand settles
    float _weight = 0, _wait = 0;
    bool _sand = false, _weak = false;
};
