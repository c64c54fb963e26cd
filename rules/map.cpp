/*
 * Turns grid cells into world positions and back, and answers where the water is. Slots are placed
 * by quadrant: a table row gives the side of the centre, and the cell's index within the quadrant
 * gives the distance outward. River questions rest on one search for the nearest point of the
 * centre line, which yields both the distance and how far downstream that point lies.
 * slot_terrain_block_reason combines the two, testing a slot's centre against the water before it
 * samples the ground. Nothing here keeps state.
 */
#include "rules/map.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace MC {
namespace {

// A row's place is its quadrant_index. The sides are signs for the world axes; as -x is east,
// side_x of -1 lies east.
struct Quadrant {
    float side_x;
    float side_z;
    std::string_view key;
    Vec3 tint;
};

constexpr std::array<Quadrant, 4> QUADRANTS{{
    {1.0f, 1.0f, "map.quadrant.no", {0.45f, 0.75f, 0.55f}},
    {-1.0f, 1.0f, "map.quadrant.ne", {0.55f, 0.65f, 0.85f}},
    {1.0f, -1.0f, "map.quadrant.so", {0.85f, 0.72f, 0.45f}},
    {-1.0f, -1.0f, "map.quadrant.se", {0.75f, 0.55f, 0.75f}},
}};

const Quadrant& quadrant(int gx, int gy) {
    const int q = quadrant_index(gx, gy);
    // An index outside the table falls to the last row, so a cell off the grid can't read past the
    // end.
    return QUADRANTS[q >= 0 && q < 3 ? q : 3];
}

struct RiverSpot {
    float distance = std::numeric_limits<float>::max();
    float along = 0.0f;  // metres of centre line from the source
    float length = 0.0f;
};

RiverSpot nearest_on_river(Vec2 p) {
    RiverSpot best;
    // During the walk best.length holds the metres before the current segment, which is why it
    // grows only after the comparison. At the end it is the whole river's length.
    for (size_t i = 0; i + 1 < RIVER_POINTS.size(); ++i) {
        const Vec2 a = RIVER_POINTS[i];
        const Vec2 run = RIVER_POINTS[i + 1] - a;
        const float length = glm::length(run);
        // The clamp holds the foot of the perpendicular to this segment. Neighbouring river points
        // must differ, or the division would be by zero.
        const float t = std::clamp(glm::dot(p - a, run) / (length * length), 0.0f, 1.0f);
        const float distance = glm::distance(p, a + t * run);
        if (distance < best.distance) {
            best.distance = distance;
            best.along = best.length + t * length;
        }
        best.length += length;
    }
    return best;
}

}  // namespace

// The result runs from -180 to 180, not from 0 to 360: east is 90 and west is -90.
float compass_deg(const Vec3& way) { return degrees(std::atan2(-way.x, way.z)); }

// gx picks the column of quadrants and gy the row: (7, 3) gives 1 + 2 * 0 = 1.
int quadrant_index(int gx, int gy) { return gx / QUADRANT_SIZE + 2 * (gy / QUADRANT_SIZE); }

Text quadrant_name(int gx, int gy) { return quadrant(gx, gy).key; }

Vec3 quadrant_tint(int gx, int gy) { return quadrant(gx, gy).tint; }

Vec3 slot_to_world(int gx, int gy) {
    const Quadrant& q = quadrant(gx, gy);
    // Indexes count away from the centre on both sides: 0 and 5 both give 280 + 42 = 322, and 4
    // gives 658. Columns 4 and 5 thus follow each other in the grid but lie across the town, at x
    // 658 and -322.
    const auto outward = [](int index) { return RING_INNER + static_cast<float>(index % QUADRANT_SIZE) * CELL_PITCH + CELL_PITCH / 2; };
    return {q.side_x * outward(gx), 0.0f, q.side_z * outward(gy)};
}

Vec3 slot_to_world(int id) {
    const GridPos grid = id_to_grid(id);
    return slot_to_world(grid.gx, grid.gy);
}

int slot_at_world(const Vec3& pos, float margin) {
    // By default 36 + 0.35 m to each side. Streets are 12 m wide, so squares overlap once the
    // margin passes 6 m, and then the lowest id wins. Height plays no part.
    const float half = PLOT_SIZE / 2 + margin;
    for (int id = 0; id < SLOT_COUNT; ++id) {
        const Vec3 center = slot_to_world(id);
        if (std::abs(pos.x - center.x) <= half && std::abs(pos.z - center.z) <= half) return id;
    }
    return NO_SLOT;
}

float river_distance(Vec2 p) { return nearest_on_river(p).distance; }

float river_surface_y(Vec2 p) {
    const RiverSpot spot = nearest_on_river(p);
    // The surface falls evenly along the centre line, from 5.88 at the source to 3.2 at the mouth;
    // halfway it stands at 4.54.
    const float f = std::clamp(spot.along / spot.length, 0.0f, 1.0f);
    return POND_TOWN_WATER_LEVEL + f * (LAKE_WATER_LEVEL - POND_TOWN_WATER_LEVEL);
}

WaterQuery query_water(const Vec3& world, Vec2 pond_center, float pond_radius) {
    const Vec2 p{world.x, world.z};
    const float feet = world.y + 0.08f;
    if (TOWN_POND_ENABLED && pond_radius > 0.0f && glm::distance(p, pond_center) <= pond_radius * 1.04f &&
        feet <= POND_TOWN_WATER_LEVEL + 0.5f) {
        return {true, POND_TOWN_WATER_LEVEL, WaterKind::pond};
    }
    // Tested before the river, whose last point is the lake's centre: in the shared stretch the
    // lake's level and kind win. Someone too high above the lake still goes on to the river test.
    if (glm::distance(p, LAKE_CENTER) <= LAKE_RADIUS * 1.02f && feet <= LAKE_WATER_LEVEL + 0.5f) {
        return {true, LAKE_WATER_LEVEL, WaterKind::lake};
    }
    if (river_distance(p) <= RIVER_WIDTH * 0.58f) {
        const float surface = river_surface_y(p);
        if (feet <= surface + 0.45f) return {true, surface, WaterKind::river};
    }
    return {};
}

SlotBlock slot_terrain_block_reason(const GroundHeight& ground, int gx, int gy) {
    const Vec3 center = slot_to_world(gx, gy);
    const Vec2 c{center.x, center.z};
    constexpr float HALF = PLOT_SIZE / 2;
    // Treats the plot as a circle of half its side, so a centre nearer than 450 + 36 = 486 m is
    // refused.
    if (glm::distance(c, LAKE_CENTER) < LAKE_RADIUS + HALF) return SlotBlock::lake;
    if (TOWN_POND_ENABLED && glm::distance(c, POND_TOWN_CENTER) < POND_TOWN_RADIUS + HALF) return SlotBlock::pond;
    if (river_distance(c) < RIVER_WIDTH * 1.05f + HALF * 0.28f) return SlotBlock::river;
    // Without heights, none means just that no water is in the way; the same slot may be refused
    // once the ground is known.
    if (!ground) return SlotBlock::none;

    constexpr float REACH = PLOT_SIZE * 0.45f;
    // The centre and four points 32.4 m out along both axes, a little inside the plot's corners at
    // 36 m.
    constexpr std::array<Vec2, 5> SAMPLES{{{0.0f, 0.0f}, {-REACH, -REACH}, {REACH, -REACH}, {-REACH, REACH}, {REACH, REACH}}};
    float lowest = std::numeric_limits<float>::max();
    float highest = std::numeric_limits<float>::lowest();
    for (const Vec2 offset : SAMPLES) {
        const float height = ground(c + offset);
        lowest = std::min(lowest, height);
        highest = std::max(highest, height);
    }
    // Compares the highest and lowest samples, wherever they lie. It comes before the basin test,
    // so ground that is both uneven and low is reported as slope.
    if (highest - lowest > MAX_PLOT_SLOPE) return SlotBlock::slope;
    if (lowest < MIN_PLOT_GROUND_Y) return SlotBlock::basin;
    return SlotBlock::none;
}

}  // namespace MC
