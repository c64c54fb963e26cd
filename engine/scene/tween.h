// Tweens: values that move over time.
//
//   panel->tween().run(0.4f, Ease::cubic_out, [=](float t) { panel->set_offset(lerp(400, 0, t)); })   // side by side
//                 .run(0.2f, Ease::linear, fade, 0.1f)                                                // after 0.1 s
//                 .then().run(...).on_end(...);
//
// The last call of a track has exactly t = 1. A tween rests while its node is switched off and ends with it.
// stop() leaves values as they stand and skips the end call.
#pragma once

#include "base/function.h"
#include "base/weak.h"

#include <vector>

// clang-format off
enum class Ease : uint8_t {
    linear, quad_in, quad_out, quad_in_out, cubic_in, cubic_out, cubic_in_out,
    sine_in, sine_out, sine_in_out, back_in, back_out, back_in_out
};
// clang-format on
float eased(Ease ease, float t);

class Tween : public Tracked {
public:
    Tween& run(float seconds, Ease ease, Callback<void(float)> apply, float delay = 0);
    // From the value that stands when the track begins.
    Tween& to(Callback<float()> get, Callback<void(float)> set, float end, float seconds, Ease ease = Ease::quad_out, float delay = 0);
    Tween& then();  // what follows waits for all before it
    Tween& call(Callback<void()> once, float delay = 0);
    Tween& on_end(Callback<void()> call);
    Tween& repeat(int times = 0);  // 0: without end
    void stop() { _stopped = true; }
    bool running() const { return !_stopped; }

private:
    friend class SceneTree;
    struct Track {
        Callback<void(float)> apply;
        Callback<float()> get;
        float start, length, from, end;
        Ease ease;
        bool begun = false, done = false;
    };
    bool advance(float delta_s);  // false when over
    Tween& add(Track track);
    std::vector<Track> _tracks;
    Callback<void()> _on_end;
    float _group_start = 0, _last_end = 0, _time = 0;
    int _repeat = 1;
    bool _stopped = false;
};
