/*
 * Moves values along easing curves on a clock that belongs to the tween. The building methods lay
 * out tracks by start and length and return the tween for chaining. advance() adds the seconds it
 * is given, applies the tracks whose time has come, and then goes on, starts the next run or ends.
 * Once it has returned false the tween is over.
 */
#include "engine/scene/tween.h"

#include "base/math.h"

#include <algorithm>

float eased(Ease ease, float t) {
    constexpr float BACK = 1.70158f;
    // The first half is the curve at double speed and half height, the second its mirror: quad_in
    // gives 0.125 at t = 0.25 and 0.875 at 0.75.
    auto half = [&](Ease in) { return t < 0.5f ? eased(in, t * 2) / 2 : 1 - eased(in, 2 - t * 2) / 2; };
    switch (ease) {
    case Ease::linear: return t;
    case Ease::quad_in: return t * t;
    case Ease::quad_out: return 1 - (1 - t) * (1 - t);
    case Ease::quad_in_out: return half(Ease::quad_in);
    case Ease::cubic_in: return t * t * t;
    case Ease::cubic_out: return 1 - (1 - t) * (1 - t) * (1 - t);
    case Ease::cubic_in_out: return half(Ease::cubic_in);
    case Ease::sine_in: return 1 - std::cos(t * PI / 2);
    case Ease::sine_out: return std::sin(t * PI / 2);
    case Ease::sine_in_out: return (1 - std::cos(t * PI)) / 2;
    case Ease::back_in: return t * t * ((BACK + 1) * t - BACK);
    case Ease::back_out: return 1 - eased(Ease::back_in, 1 - t);
    case Ease::back_in_out: return half(Ease::back_in);
    }
    return t;
}

Tween& Tween::add(Track track) {
    track.start += _group_start;
    _last_end = std::max(_last_end, track.start + track.length);
    _tracks.push_back(std::move(track));
    return *this;
}

Tween& Tween::run(float seconds, Ease ease, Callback<void(float)> apply, float delay) {
    return add({std::move(apply), {}, delay, std::max(0.0f, seconds), 0, 1, ease});
}

Tween& Tween::to(Callback<float()> get, Callback<void(float)> set, float end, float seconds, Ease ease, float delay) {
    return add({std::move(set), std::move(get), delay, std::max(0.0f, seconds), 0, end, ease});
}

Tween& Tween::call(Callback<void()> once, float delay) {
    return run(
        0, Ease::linear, [once = std::move(once)](float) { once(); }, delay);
}

Tween& Tween::then() {
    // After side by side tracks that end at 0.4 and 0.3 s, the next group starts at 0.4.
    _group_start = _last_end;
    return *this;
}

Tween& Tween::on_end(Callback<void()> call) {
    _on_end = std::move(call);
    return *this;
}

Tween& Tween::repeat(int times) {
    _repeat = times;
    return *this;
}

bool Tween::advance(float delta_s) {
    _time += delta_s;
    bool all_done = true;
    // By index: a callback may add tracks.
    for (size_t i = 0; i < _tracks.size() && !_stopped; ++i) {
        if (_tracks[i].done) continue;
        if (_time < _tracks[i].start) {
            all_done = false;
            continue;
        }
        Track& track = _tracks[i];
        if (!track.begun) {
            track.begun = true;
            // Read when the track begins, so changes made by earlier tracks count; a repeat reads
            // it anew.
            if (track.get) track.from = track.get();
        }
        const float t = track.length > 0 ? std::min(1.0f, (_time - track.start) / track.length) : 1;
        track.done = t >= 1;
        all_done = all_done && track.done;
        const float value = track.done ? track.end : track.from + (track.end - track.from) * eased(track.ease, t);
        // If the callback adds a track, _tracks may reallocate and leave `track` dangling. So it
        // runs from a local and goes back by index.
        const auto apply = std::move(track.apply);
        apply(value);
        _tracks[i].apply = std::move(const_cast<Callback<void(float)>&>(apply));
    }
    if (_stopped) return false;
    if (!all_done) return true;
    if (_repeat != 1) {
        // repeat(3) counts 3, 2, 1 and then ends; 0 stays 0.
        _repeat = _repeat ? _repeat - 1 : 0;
        // Overshoot carries over: 0.52 s of a 0.5 s run leaves 0.02. More than a whole run is
        // dropped.
        _time -= _last_end;
        if (_last_end <= 0 || _time > _last_end) _time = 0;
        for (Track& track : _tracks) track.begun = track.done = false;
        return true;
    }
    _stopped = true;
    if (_on_end) _on_end();
    return false;
}
