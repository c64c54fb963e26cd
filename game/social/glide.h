// Glide: how somebody else comes from where he is shown to where he was last told to be. Presence comes in beats: each way
// takes as long as the last beat did, so that people and vehicles move evenly.
#pragma once

#include "base/math.h"

class Glide {
public:
    const Vec3& target() const { return _target; }
    // Stands there already.
    void rest_at(const Vec3& place) { _target = place; }

    // A newer target, seen from where he is shown: how many seconds he will take. 0: nobody glides so far, put him there.
    float go_to(const Vec3& place, const Vec3& from) {
        constexpr float LEAP_M = 20;
        const float beat_s = clamp(_since_told_s, 0.12f, 0.4f) * 1.1f, away = glm::distance(from, place);
        _target = place;
        _pace = away / beat_s;
        _since_told_s = 0;
        return away > LEAP_M ? 0 : beat_s;
    }

    // The way of this frame.
    Vec3 move(const Vec3& from, float delta_s) {
        _since_told_s += delta_s;
        const Vec3 way = _target - from;
        const float length = glm::length(way);
        return length <= _pace * delta_s ? way : way * (_pace * delta_s / length);
    }

private:
    Vec3 _target{0};
    float _pace = 0, _since_told_s = 1;
};
