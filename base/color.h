// A colour with components from 0 to 1; lights and tints may go above.
#pragma once

#include "base/math.h"

// Holds an RGBA colour as four floats; its operations return new values and none of them clamps
// the result.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    constexpr Color() = default;
    constexpr Color(float red, float green, float blue, float alpha = 1) : r(red), g(green), b(blue), a(alpha) {}
    // 0xRRGGBB, as artists write it.
    static constexpr Color hex(uint32_t rgb, float alpha = 1) {
        return {((rgb >> 16) & 255) / 255.0f, ((rgb >> 8) & 255) / 255.0f, (rgb & 255) / 255.0f, alpha};
    }
    constexpr bool operator==(const Color&) const = default;
    constexpr Color with_alpha(float alpha) const { return {r, g, b, alpha}; }
    constexpr Color operator*(const Color& o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    // Scales the colour but keeps alpha, while the product of two colours multiplies alpha too.
    constexpr Color operator*(float f) const { return {r * f, g * f, b * f, a}; }
    // Goes the share t of the way to 1: at t 0.5, 0.2 rises to 0.6 and 1.5 comes down to 1.25.
    Color lightened(float t) const { return {r + (1 - r) * t, g + (1 - g) * t, b + (1 - b) * t, a}; }
    Color darkened(float t) const { return {r * (1 - t), g * (1 - t), b * (1 - t), a}; }
    // Without the :: the member lerp would hide the free function.
    Color lerp(const Color& o, float t) const { return {::lerp(r, o.r, t), ::lerp(g, o.g, t), ::lerp(b, o.b, t), ::lerp(a, o.a, t)}; }
    Vec3 rgb() const { return {r, g, b}; }
};
