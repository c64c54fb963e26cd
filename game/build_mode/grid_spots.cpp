#include "game/build_mode/spots_inside.h"

#include "base/flat.h"
#include "engine/render/camera3d.h"
#include "game/build_mode/way_up.h"
#include "game/buildings/standing.h"

using namespace BuildingCatalog;

namespace {

bool is_kit(const BuildingDef& def) {
    return def.kit_piece == KitPiece::wall || def.kit_piece == KitPiece::floor || def.requires_diy_support || def.requires_diy_walls;
}

// The pieces below an upper story: whoever points at them means what comes on top.
bool carries_story(Buildings buildings, Cell cell, float foot, int reach) {
    constexpr float SLACK = 0.7f;
    return std::any_of(buildings.begin(), buildings.end(), [&](const Building& b) {
        if (std::abs(b.cell_x - cell.cell_x) > reach || std::abs(b.cell_y - cell.cell_y) > reach) return false;
        const KitPiece piece = def(b.building_id).kit_piece;
        const float top = b.pos_y + (piece == KitPiece::wall ? DIY_WALL_HEIGHT : DIY_FLOOR_THICKNESS);
        return (piece == KitPiece::wall || piece == KitPiece::floor) && std::fabs(top - foot) < SLACK;
    });
}

// In a house, or over one that has only begun.
bool is_based(Buildings buildings, Cell cell) {
    return std::any_of(buildings.begin(), buildings.end(), [&](const Building& b) {
        const BuildingDef& def = BuildingCatalog::def(b.building_id);
        return (def.role == BuildingRole::foundation || def.kit_piece == KitPiece::floor) && cell_in_building(b, cell.cell_x, cell.cell_y);
    });
}

// A house stands there; a balcony, whose floor is higher than that, makes none.
bool is_in_house(Buildings buildings, Cell cell, float highest) {
    return std::any_of(buildings.begin(), buildings.end(), [&](const Building& b) {
        const BuildingDef& def = BuildingCatalog::def(b.building_id);
        return (def.role == BuildingRole::foundation || (def.kit_piece == KitPiece::floor && b.pos_y < highest)) &&
            cell_in_building(b, cell.cell_x, cell.cell_y);
    });
}
bool is_in_house(Buildings buildings, const Vec3& at) { return is_in_house(buildings, PBC::local_to_cell(at), at.y + 0.5f); }

// Of a cell, toward one beside it.
int side_toward(Cell from, Cell to) { return to.cell_y > from.cell_y ? 0 : to.cell_x > from.cell_x ? 1 : to.cell_y < from.cell_y ? 2 : 3; }

float wall_top_near(Buildings buildings, Cell cell) {
    float top = 0;
    for (const Building& b : buildings)
        if (std::abs(b.cell_x - cell.cell_x) <= 2 && std::abs(b.cell_y - cell.cell_y) <= 2 && is_diy_wall(b.building_id))
            top = std::max(top, b.pos_y + DIY_WALL_HEIGHT);
    return top;
}

BuildSpot spot_at(const BuildChoice& choice, const BuildPlace& place, Cell cursor) {
    BuildSpot spot;
    spot.cell = footprint_anchor_cell(choice.item, cursor, choice.rotation);
    spot.record = Placement::placed_at(place.plot, spot.cell.cell_x, spot.cell.cell_y, choice.item, choice.rotation, place.story);
    const Standing stands = where_it_stands(spot.record, place.plot.buildings, place.plot.tiles);
    spot.position = stands.position;
    spot.yaw = stands.yaw;
    spot.story = stands.story;
    return spot;
}

// Of a ray within one cell.
struct Stretch {
    const BuildRay& ray;
    Cell cell;
    float from, to;
    std::optional<float> reaches(float height) const { return height_met(ray, height, from, to); }
};

// What stands between the view and the builder is left out of the picture, each piece as a whole: he looks past it, into his
// room. `side`: on which of its cells' sides the wall stands.
bool gives_way(const BuildPlace& place, const Vec3& eye, const CellRect& cells, int side, float foot) {
    constexpr float HALF_THICK_M = 0.1f;
    const Cell next = across(0, 0, side);
    const Vec3 out(next.cell_x, 0, next.cell_y);
    const Vec3 first = PBC::cell_to_local(cells.x, cells.y), last = PBC::cell_to_local(cells.x + cells.w - 1, cells.y + cells.h - 1);
    const Vec3 along = (last - first + PBC::CELL_SIZE) / 2.0f * (Vec3(1, 0, 1) - glm::abs(out));
    Vec3 middle = (first + last + out * PBC::CELL_SIZE) / 2.0f;
    middle.y = foot + DIY_WALL_HEIGHT / 2;
    return is_looked_past(eye, place.open_way, Mat4(1), middle, along + glm::abs(out) * HALF_THICK_M + Vec3(0, DIY_WALL_HEIGHT / 2, 0));
}

// Whether the ray leaves the cell through a wall that is seen, below its top.
bool meets_wall(const BuildPlace& place, const Vec3& eye, const Stretch& way) {
    const Vec3 out = way.ray.at(way.to);
    const Cell cell = way.cell, next = PBC::local_to_cell(way.ray.at(way.to + NUDGE_M));
    constexpr float UNDER_IT_M = 0.1f;  // it may stand on a thin floor
    const Buildings buildings = place.plot.buildings;
    const auto stands = [&](Cell beside) {  // through a corner the ray comes to neither of these
        return beside != cell && std::any_of(buildings.begin(), buildings.end(), [&](const Building& b) {
                   return diy_wall_covers_edge(b, cell.cell_x, cell.cell_y, side_toward(cell, beside)) && !def(b.building_id).door_wall &&
                       out.y > b.pos_y - UNDER_IT_M && out.y < b.pos_y + DIY_WALL_HEIGHT &&
                       !gives_way(place, eye, footprint_cells(b), b.rotation, b.pos_y);
               });
    };
    return stands({next.cell_x, cell.cell_y}) || stands({cell.cell_x, next.cell_y});
}

std::optional<float> ends_downstairs(const BuildPlace& place, const Vec3& eye, const Stretch& way, float foot, bool indoors) {
    if (const auto end = way.reaches(foot)) return end;
    // At a wall, seen from its room, is before it: not in the garden behind.
    return indoors && meets_wall(place, eye, way) ? std::optional(way.from) : std::nullopt;
}

// From high up, a look at a wall passes the place of a porch roof before it: the house gets its roof first.
bool looks_at_open_house(Buildings buildings, const Stretch& way, float foot) {
    const BuildRay ahead{way.ray.at(way.to), way.ray.way};
    bool open = false;
    walk_cells(ahead, [&](Cell cell, float from, float) {
        const bool house = ahead.at(from).y < foot && carries_story(buildings, cell, foot, 0);
        open = house && std::none_of(buildings.begin(), buildings.end(), [&](const Building& b) {
                   return def(b.building_id).kit_piece == KitPiece::ceiling && std::fabs(b.pos_y - foot) < DIY_WALL_HEIGHT / 2 &&
                       cell_in_building(b, cell.cell_x, cell.cell_y);
               });
        return house ? std::optional(from) : std::nullopt;
    });
    return open;
}

std::optional<float> ends_upstairs(Buildings buildings, const Stretch& way, float foot, bool indoors, bool ceiling) {
    if (ceiling && !carries_ceiling(buildings, xz(PBC::cell_to_local(way.cell)))) {
        // A gap that nothing carries: it is shown there why not.
        const float top = is_based(buildings, way.cell) ? wall_top_near(buildings, way.cell) : 0;
        return top > 0 ? way.reaches(top) : std::nullopt;
    }
    // Who stands below it means what comes over the place where his look ends: above him, on the floor, at a wall.
    if (indoors && way.ray.from.y < foot) {
        if (const auto above = way.reaches(foot)) return above;
        if (const auto floor = way.reaches(foot - DIY_WALL_HEIGHT)) return floor;
        return is_based(buildings, PBC::local_to_cell(way.ray.at(way.to + 0.01f))) ? std::nullopt : std::optional(way.from);
    }
    if (!ceiling && !carries_story(buildings, way.cell, foot, 1)) return {};
    if (ceiling && !is_based(buildings, way.cell) && looks_at_open_house(buildings, way, foot)) return {};
    if (const auto end = way.reaches(foot)) return end;
    const float lowest = std::min(way.ray.at(way.from).y, way.ray.at(way.to).y);
    const bool at_wall_below = lowest < foot && carries_story(buildings, way.cell, foot, 0);
    return at_wall_below ? std::optional(way.from) : std::nullopt;
}

// Whoever is in a house looks from within it, though the view stands behind a wall that gives way.
BuildRay seen_from_room(const BuildChoice& choice, const BuildRay& ray, const BuildPlace& place) {
    const Buildings buildings = place.plot.buildings;
    constexpr float STEP_M = 0.1f;
    const Cell room = PBC::local_to_cell(place.feet);
    if (!is_in_house(buildings, place.feet) || is_in_house(buildings, ray.from)) return ray;
    const float foot = std::max(spot_at(choice, place, room).position.y, PBC::PLOT_SURFACE_Y);
    const float to_him = glm::distance(xz(place.feet), xz(ray.from));
    for (float along = 0; along < to_him; along += STEP_M) {
        const Vec3 at = ray.at(along);
        if ((at.y > foot) != (ray.from.y > foot)) return ray;  // it ends out there
        if (is_in_house(buildings, at)) return {at, ray.way};
    }
    return ray;
}

// Of a wall beside the foundations, at their height: the share that has nothing below.
float share_in_air(const BuildSpot& spot, Buildings buildings) {
    if (def(spot.record.building_id).kit_piece != KitPiece::wall || spot.position.y < PBC::PLOT_SURFACE_Y + DIY_FOUNDATION_HEIGHT / 2)
        return 0;
    const CellRect on = footprint_cells(spot.record);
    int in_air = 0;
    for (const Cell cell : on)
        in_air += !is_based(buildings, cell) && !is_based(buildings, across(cell.cell_x, cell.cell_y, spot.record.rotation));
    return static_cast<float>(in_air) / static_cast<float>(on.w * on.h);
}

bool hangs_in_air(const BuildSpot& spot, Buildings buildings) { return share_in_air(spot, buildings) == 1; }

// A wide wall that reaches past the corner of the house moves along its edge until it is carried whole.
BuildSpot kept_off_corner(const BuildChoice& choice, const BuildPlace& place, Cell cursor) {
    const BuildSpot spot = spot_at(choice, place, cursor);
    if (share_in_air(spot, place.plot.buildings) == 0) return spot;
    for (const int along : {1, 3}) {
        const BuildSpot beside = spot_at(choice, place, across(cursor.cell_x, cursor.cell_y, choice.rotation + along));
        if (share_in_air(beside, place.plot.buildings) == 0 && std::fabs(beside.position.y - spot.position.y) < DIY_WALL_HEIGHT / 2)
            return beside;
    }
    return spot;
}

// Whoever points at the grass before his foundations with a wall means the nearest of these.
Cell on_foundations(Buildings buildings, const RayEnd& met) {
    Cell best = met.cell;
    float least = INFINITY;
    for (int y = met.cell.cell_y - 1; y <= met.cell.cell_y + 1; ++y) {
        for (int x = met.cell.cell_x - 1; x <= met.cell.cell_x + 1; ++x) {
            const float away = glm::distance(xz(PBC::cell_to_local(x, y)), xz(met.point));
            if (away >= least || !is_based(buildings, {x, y})) continue;
            least = away;
            best = {x, y};
        }
    }
    return best;
}

// Who stands before the house looks past an upper wall's foot, at the place where it would rise.
std::optional<RayEnd> upper_wall_ahead(const BuildChoice& choice, const BuildRay& ray, const BuildPlace& place) {
    bool ended = false;
    const auto met = walk_cells(ray, [&](Cell cell, float from, float) {
        const float over_foot = ray.at(from).y - spot_at(choice, place, cell).position.y;
        ended = over_foot > 0 && over_foot < DIY_WALL_HEIGHT && carries_story(place.plot.buildings, cell, ray.at(from).y - over_foot, 0);
        return ended ? std::optional(from) : std::nullopt;
    });
    return ended ? met : std::nullopt;
}

// Of the story that a wall on that foot closes.
bool has_floor(Buildings buildings, Cell cell, float foot) {
    return std::any_of(buildings.begin(), buildings.end(), [&](const Building& b) {
        return def(b.building_id).kit_piece == KitPiece::floor && std::fabs(b.pos_y - foot) < DIY_WALL_HEIGHT / 2 &&
            cell_in_building(b, cell.cell_x, cell.cell_y);
    });
}

// Who stands on an upper floor looks out over its edge, or over that of the stairwell, where no wall is yet.
std::optional<RayEnd> edge_looked_over(const BuildChoice& choice, const BuildRay& ray, const BuildPlace& place) {
    const Buildings buildings = place.plot.buildings;
    const auto is_upstairs = [&](Cell cell, float foot) {
        Building slab{.building_id = id("building_cozy_floor_01"), .cell_x = cell.cell_x, .cell_y = cell.cell_y};
        slab.pos_y = foot;
        return has_floor(buildings, cell, foot) || closes_stairs(slab, buildings);
    };
    bool ended = false;
    const auto met = walk_cells(ray, [&](Cell cell, float, float to) {
        const Vec3 out = ray.at(to);
        const Cell next = PBC::local_to_cell(out);
        const float foot = spot_at(choice, place, cell).position.y;
        ended = !(next == cell) && out.y > foot && out.y < foot + DIY_WALL_HEIGHT && is_upstairs(cell, foot) && !is_upstairs(next, foot);
        return ended ? std::optional(to) : std::nullopt;
    });
    return ended ? met : std::nullopt;
}

struct Edge {
    Cell cell;
    int side;
};

// No wall stands there, but on both ends: in line with it, or round the corner.
bool is_gap(Buildings buildings, const Edge& edge, float foot) {
    const Cell here = edge.cell;
    const int side = edge.side;
    const auto stands = [&](Cell cell, int on) {
        return std::any_of(buildings.begin(), buildings.end(), [&](const Building& b) {
            return diy_wall_covers_edge(b, cell.cell_x, cell.cell_y, on) && std::fabs(b.pos_y - foot) < DIY_WALL_HEIGHT / 2;
        });
    };
    const auto ends_at_wall = [&](int beside) { return stands(across(here.cell_x, here.cell_y, beside), side) || stands(here, beside); };
    return !stands(here, side) && ends_at_wall((side + 1) & 3) && ends_at_wall((side + 3) & 3);
}

// A house lies further in than its balcony, and that further than the lawn.
int how_far_in(Buildings buildings, Cell cell) {
    return is_in_house(buildings, cell, DIY_WALL_HEIGHT / 2) ? 2 : is_based(buildings, cell) ? 1 : 0;
}

// A new wall closes the house, its outside out: on the side of the floor's rim that is nearest to the pointer, also when
// that means the grass right before it. As it is turned where there is no rim.
Edge edge_meant(const BuildChoice& choice, const BuildPlace& place, const RayEnd& met) {
    constexpr float BEFORE_M = 1, KEEPS_SIDE_M = 0.3f, OVER_ROOM_M = 0.3f, GAP_M = 0.5f;
    const Buildings buildings = place.plot.buildings;
    const Edge as_turned{met.cell, choice.rotation & 3};
    const Cell cell = is_based(buildings, met.cell) ? met.cell : on_foundations(buildings, met);
    if (!is_based(buildings, cell)) return as_turned;
    // Floors overhead are no part of this story.
    const float foot = spot_at(choice, place, cell).position.y;
    const auto is_in = [&](Cell c) {
        return std::any_of(buildings.begin(), buildings.end(), [&](const Building& b) {
            const BuildingDef& floor = def(b.building_id);
            return (floor.role == BuildingRole::foundation || floor.kit_piece == KitPiece::floor) && b.pos_y < foot + DIY_FLOOR_THICKNESS &&
                cell_in_building(b, c.cell_x, c.cell_y);
        });
    };
    // Where an upper floor ends over a lower part of the house, the wall belongs to the upper one: it would lift the other's roof.
    const bool upstairs = place.story > 0 && has_floor(buildings, cell, foot);
    const Vec2 off = xz(met.point) - xz(PBC::cell_to_local(cell));
    const bool beside = !(cell == met.cell), on_grass = spot_at(choice, place, met.cell).position.y < foot - DIY_FOUNDATION_HEIGHT / 2;
    if (beside && on_grass && std::max(std::fabs(off.x), std::fabs(off.y)) > PBC::CELL_SIZE / 2 + BEFORE_M) return as_turned;
    // Between a room and its balcony stands a wall only where the others leave a gap.
    const auto to_balcony = [&](int side, Cell out) -> std::optional<Edge> {
        const int outward = upstairs ? how_far_in(buildings, cell) - how_far_in(buildings, out) : 0;
        const Edge edge = outward > 0 ? Edge{cell, side} : Edge{out, (side + 2) & 3};
        return outward != 0 && is_gap(buildings, edge, foot) ? std::optional(edge) : std::nullopt;
    };
    Edge best{cell, as_turned.side};
    float farthest = -INFINITY;
    for (int side = 0; side < 4; ++side) {
        const Cell out = across(cell.cell_x, cell.cell_y, side);
        const bool over_room = is_in(out), inside = over_room && (!upstairs || has_floor(buildings, out, foot));
        const auto gap = inside ? to_balcony(side, out) : std::nullopt;
        if (inside && !gap) continue;
        const Vec2 way(static_cast<float>(out.cell_x - cell.cell_x), static_cast<float>(out.cell_y - cell.cell_y));
        const float toward = glm::dot(off, way) + (side == as_turned.side ? KEEPS_SIDE_M : 0) +
            (gap             ? GAP_M
                 : over_room ? -OVER_ROOM_M
                             : 0);
        if (toward <= farthest) continue;
        farthest = toward;
        best = gap.value_or(Edge{cell, side});
    }
    return best;
}

// Whoever looks at a gap between two walls, with a third in hand, means the gap, not what he sees through it.
std::optional<Edge> gap_ahead(const BuildChoice& choice, const Vec3& eye, const Stretch& way, const BuildPlace& place) {
    const Buildings buildings = place.plot.buildings;
    const BuildingDef& wall = def(choice.item);
    const Vec3 out = way.ray.at(way.to);
    const Cell next = PBC::local_to_cell(out);
    if (wall.kit_piece != KitPiece::wall || wall.footprint_w != 1 || next == way.cell) return {};
    const int outward = choice.turned ? 0 : how_far_in(buildings, way.cell) - how_far_in(buildings, next);
    const int side = outward > 0 ? side_toward(way.cell, next) : outward < 0 ? side_toward(next, way.cell) : choice.rotation & 3;
    const Cell here = across(way.cell.cell_x, way.cell.cell_y, side) == next ? way.cell : next;
    const Cell there = across(here.cell_x, here.cell_y, side);
    if ((here == way.cell ? next : way.cell) != there || !is_based(buildings, here)) return {};
    const float foot = spot_at(choice, place, here).position.y;
    if (out.y < foot || out.y > foot + DIY_WALL_HEIGHT) return {};
    if (!is_gap(buildings, {here, side}, foot) || gives_way(place, eye, {here.cell_x, here.cell_y, 1, 1}, side, foot)) return {};
    return Edge{here, side};
}

}  // namespace

std::optional<BuildSpot> grid_spot(const BuildChoice& choice, const BuildRay& view, const BuildPlace& place) {
    const Buildings buildings = place.plot.buildings;
    const BuildRay ray = seen_from_room(choice, view, place);
    const bool ceiling = def(choice.item).requires_diy_walls, upper = ceiling || (place.story > 0 && is_kit(def(choice.item)));
    const bool indoors = is_in_house(buildings, ray.from);
    const bool finds_side = def(choice.item).kit_piece == KitPiece::wall && !choice.turned;
    std::optional<Edge> gap;
    bool ended = false;
    auto met = walk_cells(ray, [&](Cell cell, float from, float to) {
        const Stretch way{ray, cell, from, to};
        const BuildSpot here = spot_at(choice, place, cell);
        std::optional<float> end;
        if (upper || !hangs_in_air(here, buildings)) {
            const bool on_grass = !upper && finds_side && !is_based(buildings, cell);
            const float foot = on_grass ? PBC::PLOT_SURFACE_Y : std::max(here.position.y, PBC::PLOT_SURFACE_Y);
            end = upper ? ends_upstairs(buildings, way, foot, indoors, ceiling) : ends_downstairs(place, view.from, way, foot, indoors);
        }
        if (!end && (gap = gap_ahead(choice, view.from, way, place))) end = to;
        ended = end.has_value();
        return end;
    });
    if (!ended && upper && def(choice.item).kit_piece == KitPiece::wall) {
        auto above = indoors ? edge_looked_over(choice, ray, place) : std::nullopt;
        if (!above) above = upper_wall_ahead(choice, ray, place);
        if (above) met = above;
    }
    const auto spot_over = [&](Cell cell, int rotation) {
        BuildChoice turned = choice;
        turned.rotation = rotation;
        BuildSpot spot = kept_off_corner(turned, place, cell);
        spot.half_in_air = share_in_air(spot, buildings) > 0;
        spot.fits = Placement::can_place_building_at(place.plot, place.player, spot.cell.cell_x, spot.cell.cell_y, choice.item, rotation,
                                                     place.story);
        return spot;
    };
    if (gap) return spot_over(gap->cell, gap->side);
    if (const auto platform = cell_of_platform(choice, ray, met, buildings)) return spot_over(*platform, choice.rotation);
    if (!met || !PBC::is_valid_cell(met->cell)) return {};
    if (finds_side) {
        const Edge edge = edge_meant(choice, place, *met);
        return spot_over(edge.cell, edge.side);
    }
    const bool hangs = !upper && hangs_in_air(spot_at(choice, place, met->cell), buildings);
    return spot_over(hangs ? on_foundations(buildings, *met) : met->cell, choice.rotation);
}
