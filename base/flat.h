// Ways and distances over the ground, whatever the heights: what somebody reaches, where he goes, how fast he is there.
#pragma once

#include "base/math.h"

inline Vec3 flat(const Vec3& v) { return {v.x, 0, v.z}; }
inline Vec2 xz(const Vec3& v) { return {v.x, v.z}; }
// By the square root alone, whose last digit is the same on every machine.
inline float flat_length(const Vec3& v) { return std::sqrt(v.x * v.x + v.z * v.z); }
inline float flat_distance(const Vec3& a, const Vec3& b) { return flat_length(a - b); }
// Its direction, one metre long; nothing when it points straight up or down.
inline Vec3 flat_way(const Vec3& v) {
    const float length = flat_length(v);
    return length > 1e-5f ? flat(v) / length : Vec3(0);
}
// One of so many directions around a place.
inline Vec3 way_around(int i, int ways) {
    const float angle = TAU * static_cast<float>(i) / static_cast<float>(ways);
    return {std::cos(angle), 0, std::sin(angle)};
}
