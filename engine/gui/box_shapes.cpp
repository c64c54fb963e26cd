/*
 * Paints the alpha of a filled box, a border or a soft shadow into a small square picture. corner
 * and reach settle its size and margin, then draw_shape turns each pixel centre's distance to the
 * outline into coverage. A border subtracts its inner box, a shadow fades outward and leaves the
 * box itself out.
 */
#include "engine/gui/box_shapes.h"

#include <algorithm>

namespace {

// Distance to a rectangle with round corners; negative inside.
float distance(Vec2 point, Vec2 from, Vec2 to, float radius) {
    // The box is shrunk by the radius and the distance reduced by it again, which rounds the
    // corners. For a box from 0 to 10 with radius 2, the point (5, 12) gives 4 - 2 = 2.
    const Vec2 middle = (from + to) * 0.5f, half = (to - from) * 0.5f - Vec2(radius);
    const Vec2 d = glm::abs(point - middle) - half;
    return glm::length(glm::max(d, Vec2(0))) + std::min(std::max(d.x, d.y), 0.0f) - radius;
}

// The same with corners of different widths and heights: the inner edge of a border that is thicker on one side.
float distance(Vec2 point, Vec2 from, Vec2 to, const Vec2 (&radii)[4]) {
    const Vec2 middle = (from + to) * 0.5f;
    const bool right = point.x > middle.x, low = point.y > middle.y;
    const Vec2 radius = radii[(right ? 1 : 0) + (low ? 2 : 0)];
    const Vec2 edge((right ? to.x : from.x), (low ? to.y : from.y)), sign(right ? 1 : -1, low ? 1 : -1);
    const Vec2 into = (point - edge) * sign + radius;  // from the corner's own middle, outward
    // Beside the corner's curve, or at a square corner, the nearer straight edge decides.
    if (into.x <= 0 || into.y <= 0 || radius.x < 0.1f || radius.y < 0.1f) return std::max(into.x - radius.x, into.y - radius.y);
    // An estimate for an ellipse, exact for circles: radius 4 and a point 6 from its middle give
    // 1.5 * 0.5 / 0.375 = 2.
    const float near = glm::length(into / radius), slope = glm::length(into / (radius * radius));
    return near * (near - 1) / std::max(slope, 1e-6f);
}

// Softens the outline over one pixel: a centre right on it is half covered.
float covered(float distance) { return clamp(0.5f - distance, 0.0f, 1.0f); }

}  // namespace

float BoxShape::reach() const {
    return kind == Kind::shadow ? std::ceil(soft + std::max(std::fabs(offset.x), std::fabs(offset.y))) + 1 : 0;
}

int BoxShape::corner() const {
    const float rim = kind == Kind::border ? std::max({border.left, border.top, border.right, border.bottom}) : 0;
    const float edge = kind == Kind::shadow ? reach() + soft * 0.35f + std::max(std::fabs(offset.x), std::fabs(offset.y)) : 0;
    return static_cast<int>(std::ceil(std::max(radius, rim) + edge)) + 1;
}

BoxShapePicture draw_shape(const BoxShape& shape) {
    BoxShapePicture picture;
    // Two corners plus two pixels between them: a border of width 2 with radius 6 needs 7 a
    // corner, so 16.
    const int side = picture.side = 2 * shape.corner() + 2;
    picture.alpha.resize(size_t(side) * side);
    const float reach = shape.reach();
    const Vec2 from(reach), to(side - reach);
    const Sides& b = shape.border;
    const Vec2 inner_from = from + Vec2(b.left, b.top), inner_to = to - Vec2(b.right, b.bottom);
    // A radius of 6 inside borders of 2 and 4 leaves 4 by 2; a border wider than the radius leaves
    // a square corner.
    const auto inner_radius = [&](float x, float y) { return glm::max(Vec2(0), Vec2(shape.radius) - Vec2(x, y)); };
    const Vec2 inner_radii[4] = {inner_radius(b.left, b.top), inner_radius(b.right, b.top), inner_radius(b.left, b.bottom),
                                 inner_radius(b.right, b.bottom)};
    for (int y = 0; y < side; ++y) {
        for (int x = 0; x < side; ++x) {
            const Vec2 p(x + 0.5f, y + 0.5f);
            const float box = covered(distance(p, from, to, shape.radius));
            float alpha = box;
            if (shape.kind == BoxShape::Kind::border) {
                alpha = std::max(0.0f, box - covered(distance(p, inner_from, inner_to, inner_radii)));
            } else if (shape.kind == BoxShape::Kind::shadow) {
                const float d = distance(p, from + shape.offset, to + shape.offset, shape.radius);
                // With soft at 10 the fade runs from 3.5 inside the shadow's edge to 10 outside;
                // at 3.25 outside, t is 0.5 and alpha 0.25.
                const float t = clamp((d + shape.soft * 0.35f) / (shape.soft * 1.35f), 0.0f, 1.0f), fade = 1 - t;
                alpha = fade * fade * (1 - box);
            }
            picture.alpha[size_t(y) * side + x] = static_cast<uint8_t>(std::lround(alpha * 255));
        }
    }
    return picture;
}
