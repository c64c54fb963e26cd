// The town's fixed layout: a hundred plot slots in four quadrants around the centre, the lake and the
// river. Constants and pure functions; heights of the ground belong to the terrain, not to this file.
#pragma once

#include <array>
#include <functional>

#include "base/math.h"
#include "base/text.h"

namespace MC {  // map constants

inline constexpr int GRID_SIZE = 10;
inline constexpr int SLOT_COUNT = GRID_SIZE * GRID_SIZE;
inline constexpr int QUADRANT_SIZE = 5;
inline constexpr int NO_SLOT = -1;
inline constexpr float PLOT_SIZE = 72.0f;
inline constexpr float STREET_WIDTH = 12.0f;
inline constexpr float CELL_PITCH = PLOT_SIZE + STREET_WIDTH;
inline constexpr float TOWN_RADIUS = 180.0f;
inline constexpr float H_PLAINS = 6.0f;
inline constexpr float RING_INNER = 280.0f;
inline constexpr float RING_OUTER = 960.0f;
inline constexpr Vec2 LAKE_CENTER{1200.0f, -1000.0f};
inline constexpr float LAKE_RADIUS = 450.0f;
inline constexpr float LAKE_WATER_LEVEL = 3.2f;
inline constexpr Vec2 POND_TOWN_CENTER{60.0f, -220.0f};
inline constexpr float POND_TOWN_RADIUS = 58.0f;
inline constexpr float POND_TOWN_WATER_LEVEL = 5.88f;
inline constexpr bool TOWN_POND_ENABLED = false;
inline constexpr float RIVER_WIDTH = 24.0f;
// From the source in the town pond to the mouth in the lake, as (x, z).
inline constexpr std::array<Vec2, 7> RIVER_POINTS{
    {{60.0f, -220.0f}, {140.0f, -340.0f}, {180.0f, -520.0f}, {220.0f, -700.0f}, {480.0f, -820.0f}, {820.0f, -920.0f}, {1200.0f, -1000.0f}}};
inline constexpr float MAX_PLOT_SLOPE = 2.2f;
inline constexpr float MIN_PLOT_GROUND_Y = H_PLAINS - 2.5f;

struct GridPos {
    int gx = 0;
    int gy = 0;
    bool operator==(const GridPos&) const = default;
};

constexpr int slot_id(int gx, int gy) { return gy * GRID_SIZE + gx; }
constexpr GridPos id_to_grid(int id) { return {id % GRID_SIZE, id / GRID_SIZE}; }

// The middle of the slot, at height 0: the world lays plots onto the terrain itself.
Vec3 slot_to_world(int gx, int gy);
Vec3 slot_to_world(int id);
// The slot whose square, `margin` wider on every side, holds the point; NO_SLOT in streets and town.
int slot_at_world(const Vec3& pos, float margin = 0.35f);

// Where one looks or goes, in degrees from north: +z is north, -x is east, and turning right makes it grow.
float compass_deg(const Vec3& way);

int quadrant_index(int gx, int gy);
Text quadrant_name(int gx, int gy);
Vec3 quadrant_tint(int gx, int gy);

float river_distance(Vec2 p);
float river_surface_y(Vec2 p);

enum class WaterKind { none, pond, lake, river, farm_lake };  // farm_lake: water that stands in the world

struct WaterQuery {
    bool in_water = false;
    float surface_y = 0.0f;
    WaterKind kind = WaterKind::none;
    float depth = 0.0f;  // over the feet, only of a farm_lake; below 0 just above the surface
};

// The map knows no ground: who stands in the world asks game/common/farm_water_query.h.
WaterQuery query_water(const Vec3& world, Vec2 pond_center = POND_TOWN_CENTER, float pond_radius = POND_TOWN_RADIUS);

enum class SlotBlock { none, lake, pond, river, slope, basin };

// Ground height at (x, z); an empty function stands for a terrain whose heights are not loaded.
using GroundHeight = std::function<float(Vec2)>;

// Why a slot can't hold a plot. Water is tested first and needs no terrain.
SlotBlock slot_terrain_block_reason(const GroundHeight& ground, int gx, int gy);

}  // namespace MC
