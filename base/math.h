// Vectors, turns and the roundings that client, server and stored data agree on.
#pragma once

#ifndef GLM_FORCE_RADIANS
#define GLM_FORCE_RADIANS
#endif
#ifndef GLM_FORCE_XYZW_ONLY
#define GLM_FORCE_XYZW_ONLY
#endif
#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include <cmath>
#include <cstdint>

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using IVec2 = glm::ivec2;
using IVec3 = glm::ivec3;
using Quat = glm::quat;
using Mat3 = glm::mat3;
using Mat4 = glm::mat4;

constexpr float PI = 3.14159265358979f;
constexpr float TAU = 2 * PI;

// 180 degrees make PI, so 90 gives about 1.5708. The turns below take radians, so an angle kept in
// degrees goes through here first.
inline float radians(float degrees) { return degrees * (PI / 180); }
inline float degrees(float radians) { return radians * (180 / PI); }

inline bool finite(float v) { return std::isfinite(v); }
inline bool finite(const Vec3& v) { return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z); }

// Halves go away from zero.
inline int64_t round_half_away(double v) { return static_cast<int64_t>(v < 0 ? std::ceil(v - 0.5) : std::floor(v + 0.5)); }
// -3 modulo 4 is 1.
constexpr int64_t positive_mod(int64_t a, int64_t b) { return (a % b + b) % b; }
// fmod keeps the sign of a, so for a positive b a negative remainder is lifted by one b: -1 modulo
// 4 gives -1, then 3.
inline float positive_mod(float a, float b) {
    float m = std::fmod(a, b);
    return m < 0 ? m + b : m;
}

// The arguments share one type T, so clamp(x, 0, 1) with a float x does not compile. A NaN fails
// both comparisons and comes back unchanged.
template <class T> constexpr T clamp(T v, T low, T high) { return v < low ? low : v > high ? high : v; }
using std::lerp;
inline Vec3 lerp(const Vec3& a, const Vec3& b, float t) { return a + (b - a) * t; }
inline float smoothstep(float from, float to, float v) {
    // Clamping keeps values outside the two edges at exactly 0 or 1. From 0 to 10, 2.5 gives t =
    // 0.25 and a result of 0.15625. The edges must differ.
    float t = clamp((v - from) / (to - from), 0.0f, 1.0f);
    return t * t * (3 - 2 * t);
}
// Lands exactly on the target once it is within one step, so repeated calls do not swing around
// it: from 0 to 10 by 3 goes 3, 6, 9, 10.
inline float move_toward(float from, float to, float step) { return std::fabs(to - from) <= step ? to : from + (to > from ? step : -step); }

// The shorter way from one angle to another, -PI..PI.
inline float angle_difference(float from, float to) {
    // fmod leaves less than a full turn either way, so one correction is enough. From 170 to -170
    // degrees the difference is -340, which becomes +20.
    float d = std::fmod(to - from, TAU);
    return d > PI ? d - TAU : d < -PI ? d + TAU : d;
}
// The result is not wrapped back: from 170 to -170 degrees it ends at 190.
inline float lerp_angle(float from, float to, float t) { return from + angle_difference(from, to) * t; }

// Angles about x, y and z turn as yaw x pitch x roll.
inline Quat from_angles(const Vec3& radians_xyz) {
    // The rightmost factor acts first: roll about z, then pitch about x, then yaw about y. Another
    // order gives another turn.
    return glm::angleAxis(radians_xyz.y, Vec3(0, 1, 0)) * glm::angleAxis(radians_xyz.x, Vec3(1, 0, 0)) *
        glm::angleAxis(radians_xyz.z, Vec3(0, 0, 1));
}
inline Quat from_yaw(float radians) { return glm::angleAxis(radians, Vec3(0, 1, 0)); }

struct Transform {
    Vec3 position{0};
    Quat rotation{1, 0, 0, 0};
    Vec3 scale{1};

    Mat4 matrix() const {
        // Scaling the columns of the rotation means that a point is scaled first, then turned,
        // then moved.
        Mat3 m = glm::mat3_cast(rotation);
        return Mat4(Vec4(m[0] * scale.x, 0), Vec4(m[1] * scale.y, 0), Vec4(m[2] * scale.z, 0), Vec4(position, 1));
    }
    bool operator==(const Transform&) const = default;
};

// The fourth component is dropped without a division, so this fits matrices like those of
// Transform, not a perspective.
inline Vec3 transform_point(const Mat4& m, const Vec3& p) { return Vec3(m * Vec4(p, 1)); }
inline Vec3 transform_direction(const Mat4& m, const Vec3& d) { return Mat3(m) * d; }

struct Box3 {
    // An empty box is inside out, so the first point added becomes both corners.
    Vec3 low{INFINITY};
    Vec3 high{-INFINITY};

    bool empty() const { return low.x > high.x; }
    Vec3 center() const { return empty() ? Vec3(0) : (low + high) * 0.5f; }
    Vec3 size() const { return empty() ? Vec3(0) : high - low; }
    void add(const Vec3& p) {
        low = glm::min(low, p);
        high = glm::max(high, p);
    }
    void add(const Box3& b) {
        // An empty box has infinite corners; adding them would stretch this one without end.
        if (!b.empty()) {
            add(b.low);
            add(b.high);
        }
    }
    bool contains(const Vec3& p) const {
        return p.x >= low.x && p.y >= low.y && p.z >= low.z && p.x <= high.x && p.y <= high.y && p.z <= high.z;
    }
};

// The bounds of a box after a transform.
inline Box3 transform_box(const Mat4& m, const Box3& b) {
    // An empty box has center and size 0 and would otherwise turn into a single point.
    if (b.empty()) return b;
    Vec3 center = transform_point(m, b.center()), half = b.size() * 0.5f;
    // Absolute values add up what each turned axis reaches. A cube with half size 1 turned 45
    // degrees about y reaches 0.707 + 0.707 = 1.414 along x.
    Vec3 reach = glm::abs(Vec3(m[0])) * half.x + glm::abs(Vec3(m[1])) * half.y + glm::abs(Vec3(m[2])) * half.z;
    return {center - reach, center + reach};
}

struct Rect {
    float x = 0, y = 0, w = 0, h = 0;
    bool operator==(const Rect&) const = default;
    // The right and bottom edges are outside, so of two rectangles side by side only one contains
    // a point on the shared edge.
    bool contains(Vec2 p) const { return p.x >= x && p.y >= y && p.x < x + w && p.y < y + h; }
    Rect intersection(const Rect& o) const {
        float l = std::fmax(x, o.x), t = std::fmax(y, o.y), r = std::fmin(x + w, o.x + o.w), b = std::fmin(y + h, o.y + o.h);
        return {l, t, std::fmax(0.0f, r - l), std::fmax(0.0f, b - t)};
    }
    bool empty() const { return w <= 0 || h <= 0; }
};
