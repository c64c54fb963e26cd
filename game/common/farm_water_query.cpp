/*
 * Answers whether a point is in water, where the surface lies and how high a swimmer floats. Both
 * samplers go through one search over the group of water nodes, which drops water under the ground
 * or inside a hill. The full query takes that surface first and turns to the map's water only
 * where the search finds none.
 */
#include "game/common/farm_water_query.h"

#include "game/common/caves.h"
#include "game/common/ground.h"

namespace {

constexpr float FEET = 0.08f, TOLERANCE = 0.22f;

float ground_at(const Node* from, const Vec3& world) { return height_at_raw(find_terrain(from), world.x, world.z); }

float highest(const Node* from, const Vec3& world, float (WaterSurface::*sample)(const Vec3&) const) {
    float best = NAN;
    if (!from || !from->tree()) return best;
    // best starts as not a number, and fmax passes over such values, so surfaces that do not reach
    // this point never spoil the result.
    for (Node* node : from->tree()->group(id("farm_water")))
        if (const auto* water = dynamic_cast<const WaterSurface*>(node)) best = std::fmax(best, (water->*sample)(world));
    // Where there is no ground the height is not a number, the comparison is false and the water
    // stays.
    if (std::isnan(best) || ground_at(from, world) > best || in_cave(*from->tree(), world)) return NAN;
    return best;
}

}  // namespace

float farm_water_query::sample_surface_y(const Node* from, const Vec3& world) {
    return highest(from, world, &WaterSurface::sample_surface_y);
}

float farm_water_query::sample_swim_y(const Node* from, const Vec3& world) { return highest(from, world, &WaterSurface::sample_swim_y); }

MC::WaterQuery farm_water_query::query_at(const Node* from, const Vec3& world) {
    const float surface = sample_surface_y(from, world), feet = world.y + FEET;
    if (!std::isnan(surface)) {
        // With the surface at 2.0, a body at 1.5 has its feet at 1.58 and a depth of 0.42. At 2.2
        // they are at 2.28, above 2.22, so it is dry, and the map is not asked.
        if (feet > surface + TOLERANCE) return {};
        return {true, surface, MC::WaterKind::farm_lake, surface - feet};
    }
    const MC::WaterQuery water = MC::query_water(world);
    if (!water.in_water || ground_at(from, world) > water.surface_y) return {};
    return from && from->tree() && in_cave(*from->tree(), world) ? MC::WaterQuery{} : water;
}
