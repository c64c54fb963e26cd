// WorldEventFx: what one sees and hears of the town's weather and events: rain with its sound and lightning, confetti at
// the festival, for each event a lens that tints the picture, and beams of a strong sun. A child of the player, around
// whom it all falls; in a cave there is none of it.
#pragma once

#include "engine/audio/sound_player.h"
#include "engine/render/particles.h"
#include "game/common/performance_listener.h"

#include <array>

class Camera3D;
class EventLens;
class Lightning;
class SunRays;

class WorldEventFx : public Node3D, public PerformanceListener {
public:
    WorldEventFx();
    void set_performance_mode(bool on) override;
    const char* falls() const;  // around the player: "rain", "confetti" or ""

private:
    void enter() override;
    void frame(float delta_s) override;
    void look_up(float delta_s);
    void let_fall(Id event);
    void sound(Id event);
    void tint(float flash);
    void shine(const Camera3D* eye, Id event, float delta_s);

    Particles *_near, *_far;
    std::array<Particles*, 3> _confetti;
    SoundPlayer* _sound;
    EventLens* _lens;
    SunRays* _rays;
    Lightning* _lightning;
    Id _shown;  // fades out before another one comes
    float _blend = 0, _rain_loud = 0, _look_wait = 0, _rays_share = 0;
    bool _under_roof = false, _in_cave = false, _far_on = true, _rays_on = true, _raining = false;
};
