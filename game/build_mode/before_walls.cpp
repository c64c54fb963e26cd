#include "game/build_mode/before_walls.h"

#include "rules/building_diy.h"

#include <cmath>

using namespace BuildingCatalog;

std::optional<Vec2> before_walls(const BuildingDef& thing, float yaw, const BuildRay& ray, const std::optional<Vec3>& ends,
                                 const BuildPlace& place) {
    constexpr float HALF_WALL = 0.12f;
    const Vec2 half = free_place_half_xz(thing.id, yaw), way{ray.way.x, ray.way.z};
    const Vec2 from{ray.from.x, ray.from.z}, feet{place.feet.x, place.feet.z};
    float nearest = ends ? glm::distance(*ends, ray.from) : INFINITY;
    std::optional<Vec2> spot = ends ? std::optional(Vec2(ends->x, ends->z)) : std::nullopt;

    // A line across an axis stops the ray where it blocks. The view may come through a wall at the player's back.
    const auto meet = [&](int axis, float line, auto blocks) {
        const float along = (line - from[axis]) / way[axis];
        if (!std::isfinite(along) || along <= 0 || along >= nearest || (line - feet[axis]) * way[axis] <= 0 || !blocks(ray.at(along)))
            return;
        nearest = along;
        spot = from + way * along;
        (*spot)[axis] = line - std::copysign(half[axis] + HALF_WALL, way[axis]);
    };
    if (const auto room = room_for(place.plot.buildings, place.feet, thing.id, yaw)) {
        for (const int axis : {0, 1})
            meet(axis, room->center[axis] + std::copysign(room->half[axis] + half[axis], way[axis]), [](const Vec3&) { return true; });
        if (spot) spot = glm::clamp(*spot, room->center - room->half * 0.999f, room->center + room->half * 0.999f);
        return spot;
    }
    for (const Building& wall : place.plot.buildings) {
        if (!is_diy_wall(wall.building_id) || def(wall.building_id).door_wall || has_free_position(wall)) continue;
        const int across = wall.rotation % 2 == 0 ? 1 : 0;
        const Vec2 middle = diy_wall_anchor_xz(wall);
        const float half_length = static_cast<float>(def(wall.building_id).footprint_w) * PBC::CELL_SIZE / 2;
        meet(across, middle[across], [&](const Vec3& at) {
            const float beside = (across ? at.x : at.z) - middle[1 - across];
            return std::fabs(beside) <= half_length && at.y >= wall.pos_y && at.y <= wall.pos_y + DIY_WALL_HEIGHT;
        });
    }
    return spot;
}
