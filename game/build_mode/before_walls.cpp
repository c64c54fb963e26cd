#include "game/build_mode/before_walls.h"

#include "base/flat.h"
#include "game/buildings/standing.h"
#include "rules/building_diy.h"

#include <cmath>

using namespace BuildingCatalog;

namespace {

constexpr float HALF_WALL = 0.12f;

// Neither stairs nor a ladder, which lead somewhere.
bool is_thing(const BuildingDef& def) {
    return def.kit_piece == KitPiece::none && !def.requires_diy_support && !def.ground_foot && !def.ladder;
}

// How far its middle stays from what it leans on.
float half_depth(const BuildingDef& thing, float yaw, int axis) {
    if (thing.ladder) return 2 * HALF_WALL;  // flat, whatever room it claims
    float half = free_place_half_xz(thing.id, yaw)[axis];
    if (is_thing(thing) && thing.role != BuildingRole::plant) {  // many claim less than one sees; leaves may touch a wall
        const Vec3 size = drawn_size(thing);
        const float turn = radians(yaw + thing.model_yaw_deg), along = std::fabs(std::cos(turn)), across = std::fabs(std::sin(turn));
        half = std::max(half, (axis == 0 ? size.x * along + size.z * across : size.z * along + size.x * across) / 2);
    }
    return half + (thing.ground_foot ? 0 : HALF_WALL);
}

// One steps off a staircase where a floor of the next story can begin, between two cells, and takes the room of one beside
// the other: the floor above is left open by cells.
void meet_next_story(const BuildingDef& stairs, FreePlace& place) {
    if (stairs.walk_end == Vec2(0) || std::fabs(std::remainder(place.yaw, 90.0f)) > 1) return;
    const Vec2 end = rotate_offset_xz_deg(stairs.walk_end, place.yaw);
    for (const int axis : {0, 1}) {
        float& middle = place.middle[axis];
        middle = std::fabs(end[axis]) > 0.1f ? std::round((middle + end[axis]) / PBC::CELL_SIZE) * PBC::CELL_SIZE - end[axis]
                                             : (std::floor(middle / PBC::CELL_SIZE) + 0.5f) * PBC::CELL_SIZE;
    }
}

// Outdoor steps lead up to the foundation that they are set down before. From the front nobody sees a gap there.
void join_foundation(const BuildingDef& steps, FreePlace& place, Buildings buildings) {
    constexpr float REACH_M = PBC::CELL_SIZE / 2;
    if (!steps.ground_foot || std::fabs(std::remainder(place.yaw, 90.0f)) > 1) return;
    const Vec2 up = rotate_offset_xz_deg({0, -1}, place.yaw);
    const int axis = std::fabs(up.x) > 0.5f ? 0 : 1;
    const float way = std::copysign(1.0f, up[axis]), depth = half_depth(steps, place.yaw, axis);
    float least = REACH_M;
    for (const Building& b : buildings) {
        const Vec2 to = building_local_center_xz(b) - place.middle;
        const float gap = to[axis] * way - PBC::CELL_SIZE / 2 - depth;
        if (def(b.building_id).role == BuildingRole::foundation && gap > 0 && std::fabs(to[1 - axis]) < PBC::CELL_SIZE / 2)
            least = std::min(least, gap);
    }
    if (least < REACH_M) place.middle[axis] += way * least;
}

// What the player looks at, up to the first thing that stops it. The thing that he places goes before that.
struct Look {
    const BuildChoice& choice;
    const BuildRay& ray;
    const Vec2 feet;
    const bool indoors;
    float nearest = INFINITY;
    std::optional<FreePlace> spot;
    const BuildingDef& thing = def(choice.item);
    const Vec2 way = xz(ray.way), from = xz(ray.from);

    // A line across an axis stops it where it blocks. The view may come through a wall at the player's back.
    template <class Blocks> void meet(int axis, float line, Blocks blocks) {
        const float along = (line - from[axis]) / way[axis];
        if (!std::isfinite(along) || along <= 0 || along >= nearest || (line - feet[axis]) * way[axis] <= 0 || !blocks(ray.at(along)))
            return;
        nearest = along;
        const bool turns = !choice.moved && !thing.requires_diy_support;  // indoor stairs run along walls
        const float back_to_it = !turns ? 0.0f : (axis == 1 ? 0.0f : 90.0f) + (way[axis] > 0 ? 180.0f : 0.0f);
        spot = {from + way * along, positive_mod(back_to_it + choice.yaw, 360.0f)};
        const float depth = indoors ? body_half_xz(thing.id, spot->yaw)[axis] : half_depth(thing, spot->yaw, axis);
        spot->middle[axis] = line - std::copysign(depth, way[axis]);
    }

    void meet_room(const InteriorBox& room) {
        for (const int axis : {0, 1})
            meet(axis, room.center[axis] + std::copysign(room.half[axis], way[axis]), [](const Vec3&) { return true; });
    }

    // Steps also lean on doorways and foundations.
    void meet_piece(const Building& b) {
        const BuildingDef& piece = def(b.building_id);
        const bool wall = piece.kit_piece == KitPiece::wall && (!piece.door_wall || thing.ground_foot);
        if ((!wall && !(thing.ground_foot && piece.role == BuildingRole::foundation)) || has_free_position(b)) return;
        const float half_length = static_cast<float>(piece.footprint_w) * PBC::CELL_SIZE / 2;
        const auto meet_side = [&](int axis, const Vec2& middle, float height) {
            meet(axis, middle[axis], [&](const Vec3& at) {
                const float beside = (axis ? at.x : at.z) - middle[1 - axis];
                return std::fabs(beside) <= half_length && at.y >= b.pos_y && at.y <= b.pos_y + height;
            });
        };
        if (wall) return meet_side(b.rotation % 2 == 0 ? 1 : 0, diy_wall_anchor_xz(b), DIY_WALL_HEIGHT);
        for (const int axis : {0, 1}) {  // the side that faces the builder
            Vec2 side = building_local_center_xz(b);
            side[axis] -= std::copysign(PBC::CELL_SIZE / 2, way[axis]);
            meet_side(axis, side, DIY_FOUNDATION_HEIGHT + DIY_WALL_SILL);
        }
    }
};

// Nothing stands half in a wall that rises beside it. In a doorway stands what fits into it.
void step_out_of_walls(const BuildingDef& thing, FreePlace& place, Buildings buildings, const std::optional<Vec3>& ends) {
    constexpr float HALF_DOORWAY = 0.6f;
    const Vec2 rooms(half_depth(thing, place.yaw, 0), half_depth(thing, place.yaw, 1));
    for (const Building& b : buildings) {
        const BuildingDef& piece = def(b.building_id);
        if (piece.kit_piece != KitPiece::wall || (piece.door_wall && !is_thing(thing)) || has_free_position(b)) continue;
        if (ends && (ends->y < b.pos_y - HALF_WALL || ends->y > b.pos_y + DIY_WALL_HEIGHT - HALF_WALL)) continue;
        const int axis = b.rotation % 2 == 0 ? 1 : 0;
        const Vec2 away = place.middle - diy_wall_anchor_xz(b);
        const float room = rooms[axis], beside = std::fabs(away[1 - axis]);
        if (piece.door_wall && beside + rooms[1 - axis] - HALF_WALL < HALF_DOORWAY) continue;
        if (beside < static_cast<float>(piece.footprint_w) * PBC::CELL_SIZE / 2 && std::fabs(away[axis]) < room)
            place.middle[axis] += std::copysign(room, away[axis]) - away[axis];
    }
}

}  // namespace

std::optional<FreePlace> before_walls(const BuildChoice& choice, const BuildRay& ray, const std::optional<Vec3>& ends,
                                      const BuildPlace& place) {
    const BuildingDef& thing = def(choice.item);
    const Buildings buildings = place.plot.buildings;
    const auto room = room_for(buildings, place.feet, thing.id);
    Look look{.choice = choice, .ray = ray, .feet = xz(place.feet), .indoors = room.has_value()};
    if (ends) {
        look.nearest = glm::distance(*ends, ray.from);
        look.spot = {xz(*ends), choice.yaw};
    }
    if (room) look.meet_room(*room);
    else
        for (const Building& b : buildings) look.meet_piece(b);
    if (!look.spot) return {};
    FreePlace spot = *look.spot;
    if (room) {
        spot.middle = kept_off_walls(*room, spot.middle, thing.id, spot.yaw);
        return spot;
    }
    constexpr float ONE_STEP = 0.5f;  // so far a staircase may end before the upper floor's edge
    step_out_of_walls(thing, spot, buildings, ends);
    meet_next_story(thing, spot);
    const Vec2 met = spot.middle;
    step_out_of_walls(thing, spot, buildings, ends);
    if (glm::distance(met, spot.middle) > ONE_STEP) {
        meet_next_story(thing, spot);
        step_out_of_walls(thing, spot, buildings, ends);
    }
    join_foundation(thing, spot, buildings);
    return spot;
}
