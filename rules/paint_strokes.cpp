/*
 * Measures, prices and stamps painted strokes, which are lines through points on a plot, and tells
 * when one stamp covers another.
 */
#include "rules/paint_strokes.h"

#include <algorithm>
#include <cmath>

namespace {

Vec2 at(const PaintPoint& point) { return {point.x, point.z}; }

}  // namespace

// Strokes may run one cell past the plot's edge.
bool PaintStrokes::is_paint_point(Vec2 local) {
    constexpr float REACH = PBC::plot_half() + PBC::CELL_SIZE;
    return std::fabs(local.x) <= REACH && std::fabs(local.y) <= REACH;  // false for what is no number
}

float PaintStrokes::length(Points points) {
    float metres = 0;
    for (size_t i = 1; i < points.size(); ++i) metres += glm::distance(at(points[i - 1]), at(points[i]));
    return metres;
}

// At least one metre is charged: 0.3 m at a price of 5 costs 5.
int64_t PaintStrokes::price(Id texture, Points points) {
    if (points.empty()) return 0;
    return static_cast<int64_t>(std::round(std::max(1.0f, length(points)) * static_cast<float>(PaintCatalog::price_per_meter(texture))));
}

std::vector<PaintStamp> PaintStrokes::stamps_along(Points points, const PaintStamp& like) {
    constexpr float TOO_CLOSE = 0.001f;
    std::vector<PaintStamp> stamps;
    const auto put = [&](Vec2 where) {
        stamps.push_back(like);
        stamps.back().x = where.x;
        stamps.back().z = where.y;
    };
    if (points.empty()) return stamps;
    const float step = PaintCatalog::spray_step_for(like.radius);
    Vec2 from = at(points[0]);
    put(from);
    // Carried over corners to keep the spacing even: with a step of 1 and two stretches of 0.6,
    // the second stamp lies 0.4 into the second stretch.
    float since = 0;  // the last stamp, along the way
    for (size_t i = 1; i < points.size(); ++i) {
        const Vec2 to = at(points[i]);
        const float way = glm::distance(from, to);
        // `from` stays put, so tiny moves add up instead of being lost.
        if (way < TOO_CLOSE) continue;
        float done = 0;
        // The small tolerance saves a stamp due right at the end from rounding. The step must be
        // above zero, or this never ends.
        while (since + way - done >= step - TOO_CLOSE * 0.1f) {
            done += step - since;
            since = 0;
            put(from + (to - from) * std::min(done / way, 1.0f));
        }
        since += way - done;
        from = to;
    }
    return stamps;
}

// Infinite without points; the last point counts as a stretch of no length, which also covers a
// single dab.
float PaintStrokes::distance(Points points, Vec2 local) {
    float nearest = INFINITY;
    for (size_t i = 0; i < points.size(); ++i) {
        const Vec2 from = at(points[i]), way = (i + 1 < points.size() ? at(points[i + 1]) : from) - from;
        const float length = glm::dot(way, way), along = length > 0 ? glm::dot(local - from, way) / length : 0;
        nearest = std::min(nearest, glm::distance(local, from + way * std::clamp(along, 0.0f, 1.0f)));
    }
    return nearest;
}

bool PaintStrokes::hides(const PaintStamp& upper, const PaintStamp& lower) {
    if (upper.strength < 1) return false;
    const Vec2 away = glm::abs(Vec2(lower.x - upper.x, lower.z - upper.z));
    if (upper.shape == StampShape::square) return std::max(away.x, away.y) + lower.radius <= upper.radius;
    // A square's farthest corner must fit: centred in a circle of radius 1, a square of 0.7
    // reaches 0.99 and is hidden, one of 0.8 is not.
    const float reach = lower.shape == StampShape::square ? glm::length(away + Vec2(lower.radius)) : glm::length(away) + lower.radius;
    return reach <= upper.radius;
}
