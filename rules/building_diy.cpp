/*
 * Answers where pieces of the cozy kit and free-standing things rest, what carries them, and
 * whether a point is indoors, by scanning the list of buildings anew on each call. Most heights
 * start from the highest foundation top near the point, add three metres a story, and then let a
 * floor found close to that line refine the result. Functions that need a surface fall back step
 * by step, from kit supports to the tiles or the bare plot. NO_SUPPORT travels through these steps
 * as an ordinary float, so it has to sort below real heights for the `std::max` calls to work.
 */
#include "rules/building_diy.h"

#include "base/flat.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace BuildingCatalog {
namespace {

constexpr float WALL_REACH = 2.2f;  // from a wall's centre to what it carries
// 1.35 m, less than half a story. The windows around two neighbouring stories, 3 m apart,
// therefore never overlap, and a stored height matches one story at most.
constexpr float STORY_TOLERANCE = 0.45f * DIY_WALL_HEIGHT;
constexpr float STANDS_ON_SUPPORT = 0.2f;  // a wall stored lower than this does
constexpr float TROPICAL_ROOF_WALL_H = 2.4f;

// A Vec2 on the ground keeps z in its `y`, here and throughout.
Cell cell_at(Vec2 local_xz) { return PBC::local_to_cell({local_xz.x, 0.0f, local_xz.y}); }

// Tests the cell a building is stored under, not its footprint: the 3 by 3 block around `cell`
// must hold that one cell.
bool is_near(const Building& building, Cell cell) {
    return CellRect{cell.cell_x - 1, cell.cell_y - 1, 3, 3}.has(building.cell_x, building.cell_y);
}

// Answers NO_SUPPORT for other buildings, so that they drop out of the maximum in highest_near.
float top_of_foundation(const Building& building) {
    return is_foundation(building.building_id) ? building.pos_y + DIY_FOUNDATION_HEIGHT : NO_SUPPORT;
}

float top_of_floor(const Building& building) {
    return is_diy_floor(building.building_id) ? building.pos_y + DIY_FLOOR_THICKNESS : NO_SUPPORT;
}

// `top` turns a building into a height or NO_SUPPORT. With no buildings, or none that qualifies
// nearby, NO_SUPPORT comes back.
template <class Top> float highest_near(Buildings buildings, Vec2 local_xz, Top top) {
    const Cell cell = cell_at(local_xz);
    float highest = NO_SUPPORT;
    for (const Building& building : buildings) {
        if (is_near(building, cell)) highest = std::max(highest, top(building));
    }
    return highest;
}

// There, or right beside it.
bool has_floor_at(Buildings buildings, Cell cell, float foot, bool or_beside = false) {
    return std::any_of(buildings.begin(), buildings.end(), [&](const Building& floor) {
        // `foot` is compared with the stored height of the floor, its underside, and not with the
        // surface one walks on.
        return is_diy_floor(floor.building_id) && std::abs(floor.pos_y - foot) <= STORY_TOLERANCE &&
            (cell_in_building(floor, cell.cell_x, cell.cell_y) || (or_beside && is_near(floor, cell)));
    });
}

// Clamped at both ends: story 2 gives 6 m, story 5 counts as 3 and gives 9 m, and a negative story
// gives 0.
float story_rise(int story) { return DIY_WALL_HEIGHT * static_cast<float>(std::clamp(story, 0, DIY_MAX_STORIES - 1)); }

Vec2 edge_point(int cell_x, int cell_y, int rotation) {
    return xz(PBC::cell_to_local(cell_x, cell_y)) + rotate_offset_xz({0.0f, PBC::wall_edge_z()}, rotation);
}

// The wall functions may be called without tiles; an empty span must not be indexed, so it ends at
// the plain plot height, as does a cell off the grid.
float bare_ground_y(Tiles tiles, int cell_x, int cell_y) {
    const bool known = !tiles.empty() && PBC::is_valid_cell(cell_x, cell_y);
    return known ? PBC::surface_y_for_cell(tiles, cell_x, cell_y) : PBC::PLOT_SURFACE_Y;
}

// A wall on cells stands on an edge, and carries on both sides.
bool carries(const Building& building, Vec2 local_xz) {
    // Distance is taken from the middle of the wall's edge, not from its cell, which is why a wall
    // also reaches over the cell behind it.
    return may_reach(building, local_xz) && is_diy_wall(building.building_id) &&
        glm::distance(diy_wall_anchor_xz(building), local_xz) <= WALL_REACH;
}

// Of the walls of the place itself. The back of a neighbour's, which may be taller, counts only when it is asked for.
float highest_wall_top(Buildings buildings, Vec2 local_xz, bool from_behind = false) {
    float highest = NO_SUPPORT;
    for (const Building& building : buildings) {
        if (!carries(building, local_xz)) continue;
        // `carries` has already measured from the edge. Measuring again from the centre of the
        // wall's own cell drops walls that reach the point only with their back.
        if (from_behind || glm::distance(building_local_center_xz(building), local_xz) <= WALL_REACH)
            highest = std::max(highest, diy_wall_top_y_effective(building, buildings));
    }
    return highest;
}

// The ceiling of the highest house around the point.
float highest_house_top(Buildings buildings, Vec2 local_xz) {
    float highest = NO_SUPPORT;
    for (const Building& building : buildings) {
        const BuildingDef& house = def(building.building_id);
        if (house.role != BuildingRole::house) continue;
        const Vec2 away = glm::abs(local_xz - building_local_center_xz(building));
        const Vec2 half = interior_half_extents(building.building_id, building.rotation);
        if (away.x > half.x || away.y > half.y) continue;
        float base = building.pos_y;
        // A house stored at ground level that needs a tropical floor really stands on that floor,
        // so its ceiling is measured from there when one is found.
        if (base < 0.05f && house.requires_floor) {
            const float floor = interior_floor_y_at(buildings, local_xz);
            if (floor != NO_SUPPORT) base = floor;
        }
        highest = std::max(highest, base + house.interior_max_y);
    }
    return highest;
}

struct Rect2 {
    Vec2 low, high;
};

// Strict comparisons: rectangles that merely touch do not overlap.
bool overlap(const Rect2& a, const Rect2& b) {
    return a.low.x < b.high.x && a.high.x > b.low.x && a.low.y < b.high.y && a.high.y > b.low.y;
}

Rect2 around(Vec2 center, Vec2 half) { return {center - half, center + half}; }

}  // namespace

bool is_diy_wall(Id building_id) { return def(building_id).kit_piece == KitPiece::wall; }

bool is_diy_floor(Id building_id) { return def(building_id).kit_piece == KitPiece::floor; }

bool is_foundation(Id building_id) { return def(building_id).role == BuildingRole::foundation; }

Cell across(int cell_x, int cell_y, int rotation) {
    // The order follows the rotation numbers: +z, +x, -z, -x. Masking with 3 wraps whatever comes
    // in, so 5 acts as 1 and -1 as 3. The resulting cell may lie off the grid.
    static constexpr Cell STEPS[] = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};
    const Cell step = STEPS[rotation & 3];
    return {cell_x + step.cell_x, cell_y + step.cell_y};
}

// A freely placed wall is stored at its anchor already; one on cells is stored by its cell and
// must be shifted to the edge.
Vec2 diy_wall_anchor_xz(const Building& wall) {
    const Vec2 center = building_local_center_xz(wall);
    return has_free_position(wall) ? center : center + xz(grid_edge_offset(wall.building_id, wall.rotation));
}

float support_ground_y_at(Tiles tiles, Vec2 local_xz) {
    const Cell cell = cell_at(local_xz);
    return PBC::is_valid_cell(cell) ? PBC::surface_y_for_cell(tiles, cell.cell_x, cell.cell_y) : PBC::PLOT_SURFACE_Y;
}

float diy_foundation_y_at(Buildings buildings, Vec2 local_xz) { return highest_near(buildings, local_xz, top_of_foundation); }

// Takes the highest support of whatever story, so a floor upstairs raises the answer. Use
// diy_support_y_at_story where the story matters.
float diy_support_y_at(Buildings buildings, Vec2 local_xz) {
    return highest_near(buildings, local_xz, [](const Building& b) { return std::max(top_of_foundation(b), top_of_floor(b)); });
}

float diy_support_y_at_story(Buildings buildings, Vec2 local_xz, int story) {
    const float base = diy_foundation_y_at(buildings, local_xz);
    if (base == NO_SUPPORT) return NO_SUPPORT;
    const float line = base + story_rise(story);
    // Over a foundation stored at 0, story 1 has its line at 1 + 3 = 4.0. A floor stored at 4.025
    // matches and gives its top, 4.105; the ground story's floor at 1.025 is 3 m off and is passed
    // over. Without a match the bare line is the answer.
    const float floor = highest_near(buildings, local_xz, [&](const Building& b) {
        return std::abs(b.pos_y - (line + DIY_FLOOR_LIFT)) <= STORY_TOLERANCE ? top_of_floor(b) : NO_SUPPORT;
    });
    return floor == NO_SUPPORT ? line : floor;
}

float support_floor_y_at(Buildings buildings, Tiles tiles, Vec2 local_xz) {
    // A room's floor wins outright, even over higher wall tops around it.
    const float room = interior_floor_y_at(buildings, local_xz);
    if (room != NO_SUPPORT) return room;
    const float kit = std::max(diy_support_y_at(buildings, local_xz), highest_wall_top(buildings, local_xz));
    return kit >= 0.0f ? kit : support_ground_y_at(tiles, local_xz);
}

float free_floor_y_at(Buildings buildings, Tiles tiles, Vec2 local_xz, int story) {
    const float room = interior_floor_y_at(buildings, local_xz);
    if (room != NO_SUPPORT) return room;
    const Cell cell = cell_at(local_xz);
    const float foot = diy_floor_place_y_at(buildings, local_xz, story);
    // Only a foundation under this very cell counts, although diy_floor_place_y_at also hears of
    // those next to it. Otherwise things on the lawn beside a house would be lifted to its floor.
    const bool based = std::any_of(buildings.begin(), buildings.end(), [cell](const Building& b) {
        return cell_in_building(b, cell.cell_x, cell.cell_y) && is_foundation(b.building_id);
    });
    // A balcony has no foundation below its cell, so here the floor itself must be found at the
    // height of that story.
    const bool balcony = story > 0 && foot != NO_SUPPORT && has_floor_at(buildings, cell, foot);
    if (based || balcony) return foot + DIY_FLOOR_THICKNESS;
    const bool floored = std::any_of(buildings.begin(), buildings.end(), [cell](const Building& b) {
        return is_diy_floor(b.building_id) && b.pos_y <= LAWN_FLOOR_Y && cell_in_building(b, cell.cell_x, cell.cell_y);
    });
    return floored ? LAWN_FLOOR_Y + DIY_FLOOR_THICKNESS : support_ground_y_at(tiles, local_xz);
}

// With a limit of 4 m, story 2 allows 10 m where that story has a floor. Without a floor there, on
// the ground story, or away from foundations, the limit from the record stays as it is.
float max_place_y_at(Buildings buildings, Vec2 local_xz, Id building_id, int story) {
    const BuildingDef& thing = def(building_id);
    const float foot = story > 0 ? diy_floor_place_y_at(buildings, local_xz, story) : NO_SUPPORT;
    if (foot == NO_SUPPORT) return thing.max_place_y;
    const bool in_wall = thing.kit_piece == KitPiece::door || thing.kit_piece == KitPiece::door_frame;  // at the floor's edge
    const Cell cell = cell_at(local_xz);
    const bool floored = has_floor_at(buildings, cell, foot, in_wall);
    return thing.max_place_y + (floored ? story_rise(story) : 0.0f);
}

// The height to store for a floor, its underside: over a foundation stored at 0, story 2 gives 1 +
// 6 + 0.025 = 7.025.
float diy_floor_place_y_at(Buildings buildings, Vec2 local_xz, int story) {
    const float base = diy_foundation_y_at(buildings, local_xz);
    return base == NO_SUPPORT ? NO_SUPPORT : base + story_rise(story) + DIY_FLOOR_LIFT;
}

// Looks for a base in turn: a foundation near the edge, the foundation that carries a balcony, a
// floor without foundation, the ground. The story's rise is added to that base.
float diy_wall_foot_y_at_story(Buildings buildings, int cell_x, int cell_y, int rotation, int story, Tiles tiles) {
    Vec2 edge = edge_point(cell_x, cell_y, rotation);
    float base = diy_foundation_y_at(buildings, edge);
    if (base == NO_SUPPORT && story > 0) {  // a balcony's outer edge belongs to the house that carries it
        const Vec2 middle = xz(PBC::cell_to_local(cell_x, cell_y));
        const float foot = diy_floor_place_y_at(buildings, middle, story);
        if (foot != NO_SUPPORT && has_floor_at(buildings, {cell_x, cell_y}, foot)) {
            // `edge` moves along with `base` because the support lookup below uses it again; from
            // the outer edge it would find no foundation and miss the balcony's floor.
            edge = middle;
            base = diy_foundation_y_at(buildings, edge);
        }
    }
    if (base == NO_SUPPORT) base = diy_support_y_at(buildings, edge);
    if (base == NO_SUPPORT) base = bare_ground_y(tiles, cell_x, cell_y);
    const float line = base + story_rise(story);
    const float support = diy_support_y_at_story(buildings, edge, story);
    // A support above the line means that a floor lies there. Over a foundation stored at 0, story
    // 1 has its line at 4.0: with a floor topping out at 4.105 the foot is 4.11, without one 4.06.
    // NO_SUPPORT is below the line and takes the second branch.
    return support > line + 0.001f ? support + DIY_WALL_ON_FLOOR_LIFT : line + DIY_WALL_FOOT_LIFT;
}

float diy_wall_stack_foot_y(Buildings buildings, int cell_x, int cell_y, int rotation, Tiles tiles) {
    const Vec2 edge = edge_point(cell_x, cell_y, rotation);
    float base = diy_support_y_at(buildings, edge);
    if (base == NO_SUPPORT) base = bare_ground_y(tiles, cell_x, cell_y);

    // Starts at the support, so a wall counts only if it rises above it. A wall with its foot at
    // 1.06 ends at 4.06, and the next one starts right there. Once a floor with its top at 4.105
    // is laid, that is higher, and the wall goes on the floor at 4.11.
    float walls = base;
    for (const Building& building : buildings) {
        // Only walls stored under the same cell and side are stacked on; a wall on the same edge
        // that belongs to the cell across is not seen.
        const bool below = building.cell_x == cell_x && building.cell_y == cell_y && ((building.rotation ^ rotation) & 3) == 0 &&
            is_diy_wall(building.building_id);
        if (below) walls = std::max(walls, diy_wall_top_y_effective(building, buildings));
    }
    if (walls > base) return walls;

    const float foundation = diy_foundation_y_at(buildings, edge);
    // Half a floor's thickness tells the two supports apart: a foundation's own top equals
    // `foundation`, while a floor laid on it ends 0.105 higher.
    const bool on_floor = foundation != NO_SUPPORT && base > foundation + DIY_FLOOR_THICKNESS / 2;
    return base + (on_floor ? DIY_WALL_ON_FLOOR_LIFT : DIY_WALL_FOOT_LIFT);
}

float support_roof_y_at(Buildings buildings, Vec2 local_xz) {
    // The first pass asks only walls facing the point. Walls seen from behind get their turn when
    // there are none, so a taller neighbour cannot lift a ceiling off its own walls.
    for (const bool from_behind : {false, true})
        if (const float walls = highest_wall_top(buildings, local_xz, from_behind); walls != NO_SUPPORT) return walls;
    const float house = highest_house_top(buildings, local_xz);
    if (house != NO_SUPPORT) return house;
    float floor = interior_floor_y_at(buildings, local_xz);
    if (floor == NO_SUPPORT) floor = diy_support_y_at(buildings, local_xz);
    // With nothing found around the point, the roof height is counted from 0 and comes to 2.4.
    return (floor == NO_SUPPORT ? 0.0f : floor) + TROPICAL_ROOF_WALL_H;
}

// The order of the tests decides for a piece that meets several of them. The record is named `def`
// here and hides the function, hence the qualified call.
float kit_foot_y(Buildings buildings, Tiles tiles, const Building& piece, int story) {
    const BuildingDef& def = BuildingCatalog::def(piece.building_id);
    if (def.kit_piece == KitPiece::wall)
        return diy_wall_foot_y_at_story(buildings, piece.cell_x, piece.cell_y, piece.rotation, story, tiles);
    const Vec2 at = xz(PBC::cell_to_local(piece.cell_x, piece.cell_y) + footprint_center_offset(piece.building_id, piece.rotation));
    if (def.requires_diy_support) return diy_support_y_at_story(buildings, at, story);
    // Away from foundations the left side is NO_SUPPORT, and the maximum turns it into the lawn
    // height.
    if (def.kit_piece == KitPiece::floor) return std::max(diy_floor_place_y_at(buildings, at, story), LAWN_FLOOR_Y);
    if (!def.requires_diy_walls) return 0.0f;
    // Walls in reach set the height first; neighbouring ceilings are asked only where no wall
    // carries.
    const float beside = diy_roof_walls_ok(buildings, at) ? NO_SUPPORT : roof_beside_y_at(buildings, at);
    return beside == NO_SUPPORT ? support_roof_y_at(buildings, at) : beside;
}

float diy_wall_top_y_effective(const Building& wall, Buildings buildings) {
    float foot = wall.pos_y;
    // A wall stored at 0 beside a foundation whose top is 1.0 is taken to stand at 1.0 and end at
    // 4.0. One stored at 1.06 is believed as it is and ends at 4.06.
    if (foot < STANDS_ON_SUPPORT) foot = std::max(foot, diy_support_y_at(buildings, building_local_center_xz(wall)));
    return foot + DIY_WALL_HEIGHT;
}

bool diy_wall_covers_edge(const Building& building, int cell_x, int cell_y, int rotation) {
    // 0 is the same side, 2 the opposite one; odd turns stand crosswise and cannot share the edge.
    // Side 0 of cell (2, 5) is also side 2 of cell (2, 6), so for a turn of 2 the wall is looked
    // for in the cell across.
    const int turn = (building.rotation - rotation) & 3;
    if (turn % 2 != 0) return false;
    const Cell cell = turn == 0 ? Cell{cell_x, cell_y} : across(cell_x, cell_y, rotation);
    return cell_in_building(building, cell.cell_x, cell.cell_y) && is_diy_wall(building.building_id);
}

int diy_wall_story_count(Buildings buildings, int cell_x, int cell_y, int rotation) {
    return static_cast<int>(std::count_if(buildings.begin(), buildings.end(), [&](const Building& building) {
        return diy_wall_covers_edge(building, cell_x, cell_y, rotation);
    }));
}

bool diy_floor_covers_story(Buildings buildings, int cell_x, int cell_y, int story) {
    return std::any_of(buildings.begin(), buildings.end(), [&](const Building& building) {
        if (!is_near(building, {cell_x, cell_y}) || !is_diy_floor(building.building_id)) return false;
        // The expected height is worked out at the floor's own cell, since its foundation may
        // differ from the one near the cell asked about.
        const float there = diy_floor_place_y_at(buildings, xz(PBC::cell_to_local(building.cell_x, building.cell_y)), story);
        return there != NO_SUPPORT && std::abs(building.pos_y - there) <= STORY_TOLERANCE;
    });
}

// Counts walls per cell and side; the tallest stack gives the story that can be worked on next.
// Two walls on one side give story 2, and four or more give 3, the last.
int diy_max_working_story(Buildings buildings) {
    std::array<uint8_t, PBC::GRID_CELLS * PBC::GRID_CELLS * 4> walls{};
    int most = 0;
    for (const Building& building : buildings) {
        // The grid check must come before the index is formed, or a wall stored off the grid would
        // write outside the array.
        if (!PBC::is_valid_cell(building.cell_x, building.cell_y) || !is_diy_wall(building.building_id)) continue;
        const int cell = building.cell_y * PBC::GRID_CELLS + building.cell_x;
        most = std::max<int>(most, ++walls[cell * 4 + (building.rotation & 3)]);
        // Further walls cannot change the capped result. Stopping here also keeps the 8-bit
        // counters far from overflowing.
        if (most >= DIY_MAX_STORIES) break;
    }
    return std::min(most, DIY_MAX_STORIES - 1);
}

bool under_diy_ceiling(Buildings buildings, const Vec3& local_pos) {
    const Cell cell = PBC::local_to_cell(local_pos);
    return std::any_of(buildings.begin(), buildings.end(), [&](const Building& building) {
        const KitPiece piece = def(building.building_id).kit_piece;
        const float above = building.pos_y - local_pos.y;
        // The piece must lie between 1.5 and 3.6 m above the point. That leaves out the floor
        // underfoot and the ceiling of the story above. A floor counts because it closes the story
        // below it.
        return (piece == KitPiece::ceiling || piece == KitPiece::floor) && above > DIY_WALL_HEIGHT / 2 && above < DIY_WALL_HEIGHT * 1.2f &&
            cell_in_building(building, cell.cell_x, cell.cell_y);
    });
}

// Walks from the point's cell towards each of the four sides until a wall of the same story stands
// in the way. At least three sides must be closed, and a foundation must be near, so fences of
// walls on the lawn do not count.
bool between_diy_walls(Buildings buildings, const Vec3& local_pos) {
    constexpr int FARTHEST_CELLS = 6, SIDES = 3;  // the fourth may be open
    if (diy_foundation_y_at(buildings, xz(local_pos)) == NO_SUPPORT) return false;
    const auto stands = [&](Cell cell, int side) {
        return std::any_of(buildings.begin(), buildings.end(), [&](const Building& building) {
            return std::abs(building.pos_y - local_pos.y) < DIY_WALL_HEIGHT / 2 &&
                diy_wall_covers_edge(building, cell.cell_x, cell.cell_y, side);
        });
    };
    int closed = 0;
    for (int side = 0; side < 4; ++side) {
        Cell cell = PBC::local_to_cell(local_pos);
        int away = 0;
        // Tests the own cell and five beyond it. `away` reaches FARTHEST_CELLS only if none of the
        // six had a wall, which is what the next line reads.
        for (; away < FARTHEST_CELLS && !stands(cell, side); ++away) cell = across(cell.cell_x, cell.cell_y, side);
        closed += away < FARTHEST_CELLS;
    }
    return closed >= SIDES;
}

bool in_a_house(Buildings buildings, const Vec3& local_pos, bool unfinished) {
    return point_in_any_interior(buildings, local_pos) || under_diy_ceiling(buildings, local_pos) ||
        (unfinished && between_diy_walls(buildings, local_pos));
}

bool diy_roof_walls_ok(Buildings buildings, Vec2 local_xz) {
    return std::any_of(buildings.begin(), buildings.end(), [&](const Building& building) { return carries(building, local_xz); });
}

// Considers ceilings stored in the four cells that share a side with this one; diagonal ones have
// a distance of 2 and are skipped. One neighbour alone gives NO_SUPPORT, as do neighbours whose
// heights differ by 0.3 m or more.
float roof_beside_y_at(Buildings buildings, Vec2 local_xz) {
    constexpr float LEVEL_M = 0.3f;
    const Cell cell = cell_at(local_xz);
    std::array<float, 4> heights{};
    size_t sides = 0;
    for (const Building& building : buildings) {
        const int away = std::abs(building.cell_x - cell.cell_x) + std::abs(building.cell_y - cell.cell_y);
        if (away != 1 || def(building.building_id).kit_piece != KitPiece::ceiling) continue;
        const auto known = std::span(heights).first(sides);
        // Only what lies on another side at the same height carries along with it.
        if (std::any_of(known.begin(), known.end(), [&](float other) { return std::abs(other - building.pos_y) < LEVEL_M; }))
            return building.pos_y;
        // Ceilings of several stories can lie beside the cell, more than the array holds. Those
        // beyond four are still compared with the stored heights but are not remembered.
        if (sides < heights.size()) heights[sides++] = building.pos_y;
    }
    return NO_SUPPORT;
}

bool carries_ceiling(Buildings buildings, Vec2 local_xz) {
    return diy_roof_walls_ok(buildings, local_xz) || roof_beside_y_at(buildings, local_xz) != NO_SUPPORT;
}

bool diy_stairs_footing_ok(Buildings buildings, const Vec3& local_pos, Id building_id, float rot_y) {
    const Vec2 half = free_place_half_xz(building_id, rot_y);
    // Factors for the half extents: the centre and the four corners. Each must find a foundation,
    // so stairs may not hang over the edge of what the foundations carry.
    static constexpr Vec2 CORNERS[] = {{0, 0}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}};
    return std::all_of(std::begin(CORNERS), std::end(CORNERS),
                       [&](Vec2 corner) { return diy_foundation_y_at(buildings, xz(local_pos) + corner * half) >= 0.0f; });
}

bool diy_stairs_clear_of_walls(Buildings buildings, const Vec3& local_pos, Id building_id, float rot_y) {
    constexpr float HALF_WALL = 0.11f;
    constexpr float SLACK = 0.08f;
    // The stairs are shrunk by 0.08 m on each side, so they may be pushed right up against a wall.
    const Rect2 stairs = around(xz(local_pos), free_place_half_xz(building_id, rot_y) - Vec2(SLACK));
    return std::none_of(buildings.begin(), buildings.end(), [&](const Building& building) {
        // Walls more than half a story away in height do not matter. One stored near the ground is
        // checked regardless, because it may really stand on a higher support and its stored
        // height does not tell.
        const bool other_story = std::abs(building.pos_y - local_pos.y) > DIY_WALL_HEIGHT / 2 && building.pos_y > STANDS_ON_SUPPORT;
        if (!is_diy_wall(building.building_id) || other_story) return false;
        const float half_length = static_cast<float>(def(building.building_id).footprint_w) * PBC::CELL_SIZE / 2;
        // Walls with an even rotation run along x, odd ones along z; the thin side is 0.22 m in
        // total.
        const Vec2 half = building.rotation % 2 == 0 ? Vec2(half_length, HALF_WALL) : Vec2(HALF_WALL, half_length);
        return overlap(stairs, around(diy_wall_anchor_xz(building), half));
    });
}

}  // namespace BuildingCatalog
