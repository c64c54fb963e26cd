/*
 * Lays the walk over a staircase out as a line of four points on the plot and tests walls, floors
 * and ceilings against places along it. in_way() judges one piece against one staircase and names
 * what is wrong; the public functions ask it about a whole list of buildings. Because
 * closes_stairs() runs the same test with the staircase taken from the list, the order of building
 * does not change the answer.
 */
#include "game/build_mode/way_up.h"

#include <algorithm>
#include <array>
#include <cmath>

using namespace BuildingCatalog;

namespace {

constexpr float HALF_BODY = 0.35f, HALF_WALL = 0.11f;

struct WayUp {
    std::array<Vec2, 4> turns;  // on the plot, the first and the last step's outer edge included
    float beyond;               // so far somebody needs room before and after them

    float length() const {
        float sum = 0;
        for (size_t i = 1; i < turns.size(); ++i) sum += glm::distance(turns[i - 1], turns[i]);
        return sum;
    }
    // Straight on before the first step and after the last.
    Vec2 at(float gone) const {
        // The first and the last stretch also serve for what lies outside the way: at(-0.45) is
        // 0.45 m before the first point, and more than the whole length runs on past the last.
        // Neighbouring points must differ, or `part` would be 0.
        for (size_t i = 1;; ++i) {
            const float part = glm::distance(turns[i - 1], turns[i]);
            if (gone <= part || i + 1 == turns.size()) return turns[i - 1] + (turns[i] - turns[i - 1]) * (gone / part);
            gone -= part;
        }
    }
    bool meets(float from, float to, Vec2 middle, Vec2 half) const {
        // Tests 17 places, both ends included. `off` is how far the place lies outside the box on
        // each axis, negative within it, so a body is stopped when both are below its half width.
        constexpr int PLACES = 16;
        for (int i = 0; i <= PLACES; ++i) {
            const Vec2 off = glm::abs(at(lerp(from, to, static_cast<float>(i) / PLACES)) - middle) - half;
            if (std::max(off.x, off.y) < HALF_BODY) return true;
        }
        return false;
    }
};

// From a landing one turns back before a floor that begins above it; a wall on that floor's edge would hold him there.
WayUp way_up(const Building& stairs, bool past_wall = true) {
    constexpr float ROOM = 0.45f;
    const float landing = past_wall ? -0.7f : -0.5f;
    const Vec2 end = def(stairs.building_id).walk_end;
    // A straight flight, cut into thirds only because the way always has four points.
    WayUp way{{-end, -end / 3.0f, end / 3.0f, end}, ROOM};
    // With an x part in `walk_end` the way follows three sides of a 1.2 m square and needs no room
    // beyond its ends. With x at 0 and a positive y it goes along one side, across the landing and
    // back on the other.
    if (end.x != 0) way = {{{{-0.6f, 0.6f}, {0.6f, 0.6f}, {0.6f, -0.6f}, {-0.6f, -0.6f}}}, 0};  // round a pillar, and off by two sides
    else if (end.y > 0) way.turns = {{{0.65f, end.y}, {0.65f, landing}, {-0.65f, landing}, {-0.65f, end.y}}};
    // Turned first and then moved, as the points above are relative to the middle of the stairs.
    for (Vec2& turn : way.turns) turn = Vec2(stairs.pos_x, stairs.pos_z) + rotate_offset_xz_deg(turn, stairs.rot_y);
    return way;
}

enum class InWay : uint8_t { no, wall_below, wall_above, floor, ceiling };

InWay in_way(const Building& piece, const Building& stairs) {
    constexpr float HEADROOM = 0.87f;  // below a floor one gets up two steps; the last two lie beside it
    const BuildingDef& what = def(piece.building_id);
    const bool wall = what.kit_piece == KitPiece::wall && !what.door_wall;
    // A `walk_end` of zero marks what has no way to walk, which also lets callers pass every
    // building as `stairs`.
    if ((!wall && what.kit_piece != KitPiece::floor && what.kit_piece != KitPiece::ceiling) || def(stairs.building_id).walk_end == Vec2(0))
        return InWay::no;
    const float story = std::round((piece.pos_y - stairs.pos_y) / DIY_WALL_HEIGHT);
    // Only the next story can cover the stairs or stop somebody at the top; a wall may also stand
    // in the way on the story where they begin.
    if (story != 1 && !(wall && story == 0)) return InWay::no;
    const WayUp way = way_up(stairs, wall);
    const float length = way.length();
    if (!wall) {
        const bool covers = way.meets(HEADROOM, length - HEADROOM, building_local_center_xz(piece), Vec2(PBC::CELL_SIZE / 2));
        return !covers ? InWay::no : what.kit_piece == KitPiece::floor ? InWay::floor : InWay::ceiling;
    }
    const float half_length = static_cast<float>(what.footprint_w) * PBC::CELL_SIZE / 2;
    const Vec2 half = piece.rotation % 2 == 0 ? Vec2(half_length, HALF_WALL) : Vec2(HALF_WALL, half_length);
    // A wall below is tested against the first half of the way, one above against the second. On a
    // straight way of 3 m that is -0.45 to 1.5 m for the lower and 1.5 to 3.45 m for the upper.
    const float from = story == 0 ? -way.beyond : length / 2;
    if (!way.meets(from, from + length / 2 + way.beyond, diy_wall_anchor_xz(piece), half)) return InWay::no;
    return story == 0 ? InWay::wall_below : InWay::wall_above;
}

bool any_in_way(const Building& stairs, Buildings buildings, InWay what) {
    return std::any_of(buildings.begin(), buildings.end(), [&](const Building& b) { return in_way(b, stairs) == what; });
}

}  // namespace

bool begins_at_wall(const Building& stairs, Buildings buildings) { return any_in_way(stairs, buildings, InWay::wall_below); }

bool leads_nowhere(const Building& stairs, Buildings buildings) {
    constexpr float LANDING_M = 1;
    if (def(stairs.building_id).walk_end == Vec2(0)) return false;
    if (any_in_way(stairs, buildings, InWay::wall_above)) return true;
    const WayUp way = way_up(stairs);
    const Vec2 landing = way.at(way.length() + LANDING_M);
    // Looks for a foundation under the place 1 m past the last step. Stairs round a pillar have no
    // `beyond` and are left out, as one may step off them by two sides.
    return way.beyond > 0 && std::none_of(buildings.begin(), buildings.end(), [&](const Building& b) {
               const Vec2 off = glm::abs(landing - building_local_center_xz(b));
               return def(b.building_id).role == BuildingRole::foundation && std::max(off.x, off.y) <= PBC::CELL_SIZE / 2;
           });
}

bool closed_above(const Building& stairs, Buildings buildings) {
    return any_in_way(stairs, buildings, InWay::floor) || ends_at_ceiling(stairs, buildings);
}

bool ends_at_ceiling(const Building& stairs, Buildings buildings) { return any_in_way(stairs, buildings, InWay::ceiling); }

bool closes_stairs(const Building& piece, Buildings buildings) {
    return std::any_of(buildings.begin(), buildings.end(), [&](const Building& b) { return in_way(piece, b) != InWay::no; });
}
