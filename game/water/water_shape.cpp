#include "game/water/water_shape.h"

#include <algorithm>

namespace {

constexpr float RIVER_REACH = MC::RIVER_WIDTH * 0.58f;
// Where the river's line leaves the pond and where it meets the lake's shore: the map draws it from middle to middle.
constexpr Vec2 SPRING{92, -268}, MOUTH{1016, -961};

// How much of the river's way to the lake lies behind a point; above 1 it flows in the lake.
float river_share(Vec2 at) {
    static const float first = MC::river_surface_y(SPRING), last = MC::river_surface_y(MOUTH);
    return (first - MC::river_surface_y(at)) / (first - last);
}

}  // namespace

float WaterShape::surface_y(Vec2 at) const {
    if (river) return MC::river_distance(at) <= RIVER_REACH && river_share(at) <= 1 ? level_near(at) : NAN;
    const Vec2 away = (at - center) / radius;
    return glm::dot(away, away) <= 1 ? level : NAN;
}

float WaterShape::level_near(Vec2 at) const { return river ? lerp(source_level, level, clamp(river_share(at), 0.0f, 1.0f)) : level; }

WaterShape::Reach WaterShape::reach() const {
    if (!river) return {center - radius, center + radius};
    Reach all{Vec2(INFINITY), Vec2(-INFINITY)};
    for (const Vec2& point : MC::RIVER_POINTS) {
        all.low = glm::min(all.low, point - RIVER_REACH);
        all.high = glm::max(all.high, point + RIVER_REACH);
    }
    return all;
}
