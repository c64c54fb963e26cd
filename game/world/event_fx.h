// WorldEventFx: what one sees and hears of the town's weather and events: rain with its sound and lightning, confetti at
// the festival, and for each event a lens that tints the picture. A child of the player, around whom it all falls.
#pragma once

#include "engine/audio/sound_player.h"
#include "engine/render/particles.h"
#include "game/common/performance_listener.h"

#include <array>

class EventLens;

class WorldEventFx : public Node3D, public PerformanceListener {
public:
    WorldEventFx();
    void set_performance_mode(bool on) override;

private:
    void enter() override;
    void frame(float delta_s) override;
    void look_for_roof(float delta_s);
    void let_fall(Id event);
    void take_light();
    void sound(Id event);
    void lightning(float delta_s);

    struct Falling {
        Particles* pieces;
        Color color;  // by day
    };
    Falling _near, _far;
    std::array<Falling, 3> _confetti;
    SoundPlayer* _sound;
    EventLens* _lens;
    Id _shown;  // fades out before another one comes
    float _blend = 0, _rain_loud = 0, _roof_wait = 0, _strike_wait = 0, _since_strike = 10;
    bool _under_roof = false, _far_on = true, _raining = false;
};
