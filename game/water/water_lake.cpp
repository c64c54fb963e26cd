/*
 * Decides how high the lake, the town's pond and the river stand and hands each its shape and
 * look. refresh() derives two levels from the ground, gathers the shapes of all waters in one
 * list, and places each Lake with the whole list, because a tile needs its neighbours to know
 * where one water ends. It can run again at any time: lakes are found by name and reused.
 */
#include "game/water/water_lake.h"

#include "game/common/ground.h"

#include <algorithm>

namespace {

// One water in one palette; a pond is only shallower, and shows its colour sooner.
constexpr Color SHALLOW{0.16f, 0.74f, 0.80f}, DEEP{0.05f, 0.32f, 0.50f};
constexpr WaterLook MAIN_LAKE{
    .depth_look = 0.6f, .color_shallow = SHALLOW, .color_deep = DEEP, .wave_height = 0.055f, .foam_amount = 0.55f, .alpha = 0.82f};
constexpr WaterLook TOWN_POND{
    .depth_look = 0.6f, .color_shallow = SHALLOW, .color_deep = DEEP, .wave_height = 0.045f, .foam_amount = 0.9f, .alpha = 0.85f};

// Just above the lowest ground around, so that a basin is never dry.
float lake_level(const TerrainView* terrain) {
    constexpr float RING = 0.78f, LIFT = 0.22f;
    if (!terrain || terrain->active_regions() == 0) return MC::LAKE_WATER_LEVEL + 0.25f;
    // The middle and 12 points on a ring at 78 % of the radius are asked. If the lowest lies 0.1 m
    // above LAKE_WATER_LEVEL, the lake stands 0.32 m above it; if it lies 1 m below, the lower
    // bound of 0.2 m holds.
    float lowest = height_at(terrain, MC::LAKE_CENTER.x, MC::LAKE_CENTER.y);
    for (int i = 0; i < 12; ++i) {
        const float angle = TAU * static_cast<float>(i) / 12;
        const Vec2 at = MC::LAKE_CENTER + Vec2(std::cos(angle), std::sin(angle)) * MC::LAKE_RADIUS * RING;
        lowest = std::min(lowest, height_at(terrain, at.x, at.y));
    }
    return std::max(MC::LAKE_WATER_LEVEL + 0.2f, lowest + LIFT);
}

float pond_level(const TerrainView* terrain) {
    constexpr float WISHED = MC::POND_TOWN_WATER_LEVEL + 0.05f;
    if (!terrain || terrain->active_regions() == 0) return WISHED;
    const float ground = height_at(terrain, MC::POND_TOWN_CENTER.x, MC::POND_TOWN_CENTER.y);
    // The pond covers the ground in its middle by 12 cm where that is higher than the wished
    // level, but stays 2 cm under the plains so that it does not spill over them.
    return clamp(std::max(WISHED, ground + 0.12f), MC::POND_TOWN_WATER_LEVEL - 0.05f, MC::H_PLAINS - 0.02f);
}

}  // namespace

void WaterLake::ready() {
    TerrainView* terrain = find_terrain(this);
    // The deferred refresh may come before the ground does and then uses the fixed levels; this
    // one corrects them.
    if (terrain && !terrain->loaded()) terrain->all_loaded.connect(this, [this] { refresh(); });
    defer([this] { refresh(); });
}

Lake* WaterLake::lake(const char* name) {
    if (auto* known = child<Lake>(name)) return known;
    if (Node* other = child(name)) other->free();
    return add<Lake>(name);
}

void WaterLake::refresh() {
    const TerrainView* terrain = find_terrain(this);
    const float high = pond_level(terrain), low = lake_level(terrain);
    struct Water {
        const char* name;
        WaterShape shape;
        const WaterLook* look;
    };
    std::vector<Water> waters{{"MainLake", {.center = MC::LAKE_CENTER, .radius = Vec2(MC::LAKE_RADIUS), .level = low}, &MAIN_LAKE}};
    if (build_town_pond) {
        waters.push_back({"TownPond", {.center = MC::POND_TOWN_CENTER, .radius = Vec2(town_pond_radius), .level = high}, &TOWN_POND});
    } else if (Node* pond = child("TownPond")) {
        pond->free();
    }
    // Last in the list on purpose: at equal levels the earlier water is drawn, so lake and pond
    // win where the river's ends match their heights.
    waters.push_back({"River", {.level = low, .river = true, .source_level = high}, &TOWN_POND});

    std::vector<WaterShape> shapes;
    for (const Water& water : waters) shapes.push_back(water.shape);
    for (size_t i = 0; i < waters.size(); ++i) lake(waters[i].name)->place(shapes, i, *waters[i].look);
}
