#include "game/build_mode/spots_inside.h"

#include "base/flat.h"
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

// Whether the ray leaves the cell through a wall, below its top.
bool meets_wall(Buildings buildings, Cell cell, const Vec3& way_out) {
    const Cell next = PBC::local_to_cell(way_out);
    if (next == cell) return false;
    const int side = next.cell_y > cell.cell_y ? 0 : next.cell_x > cell.cell_x ? 1 : next.cell_y < cell.cell_y ? 2 : 3;
    return std::any_of(buildings.begin(), buildings.end(), [&](const Building& b) {
        return diy_wall_covers_edge(b, cell.cell_x, cell.cell_y, side) && !def(b.building_id).door_wall && way_out.y > b.pos_y &&
            way_out.y < b.pos_y + DIY_WALL_HEIGHT;
    });
}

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

std::optional<float> ends_downstairs(Buildings buildings, const Stretch& way, float foot, bool indoors) {
    if (const auto end = way.reaches(foot)) return end;
    // At a wall, seen from its room, is before it: not in the garden behind.
    return indoors && meets_wall(buildings, way.cell, way.ray.at(way.to)) ? std::optional(way.from) : std::nullopt;
}

std::optional<float> ends_upstairs(Buildings buildings, const Stretch& way, float foot, bool indoors, bool ceiling) {
    if (ceiling && !diy_roof_walls_ok(buildings, xz(PBC::cell_to_local(way.cell)))) {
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
    if (const auto end = way.reaches(foot)) return end;
    const float lowest = std::min(way.ray.at(way.from).y, way.ray.at(way.to).y);
    const bool at_wall_below = lowest < foot && lowest > foot - DIY_WALL_HEIGHT && carries_story(buildings, way.cell, foot, 0);
    return at_wall_below ? std::optional(way.from) : std::nullopt;
}

// The platform that the ray meets, or what stands on it.
const Building* platform_ahead(const BuildRay& ray, Buildings buildings) {
    constexpr float ROOF_M = 1;
    const Building* platform = nullptr;
    walk_cells(ray, [&](Cell cell, float from, float to) -> std::optional<float> {
        for (const Building& b : buildings) {
            const BuildingDef& floor = def(b.building_id);
            if (floor.role != BuildingRole::house_floor || !cell_in_building(b, cell.cell_x, cell.cell_y)) continue;
            const float top = b.pos_y + floor.interior_floor_y + floor.interior_max_y + ROOF_M;
            if (std::min(ray.at(from).y, ray.at(to).y) > top) continue;
            platform = &b;
            return from;
        }
        return {};
    });
    return platform;
}

const Building* platform_near(Cell cell, Buildings buildings) {
    constexpr int NEAR = 2;
    const auto found = std::find_if(buildings.begin(), buildings.end(), [cell](const Building& b) {
        const CellRect on = footprint_cells(b);
        return def(b.building_id).role == BuildingRole::house_floor &&
            CellRect{on.x - NEAR, on.y - NEAR, on.w + 2 * NEAR, on.h + 2 * NEAR}.has(cell.cell_x, cell.cell_y);
    });
    return found == buildings.end() ? nullptr : &*found;
}

// A house and its roof fit a platform in one way: whoever points at it, or at what stands on it, means that. Its stairs lead
// up to it from outside, on the side that they are turned to.
std::optional<Cell> cell_of_platform(const BuildChoice& choice, const BuildRay& ray, const std::optional<RayEnd>& met,
                                     Buildings buildings) {
    const BuildingDef& piece = def(choice.item);
    if (!piece.requires_floor) return {};
    const bool stairs = piece.role == BuildingRole::stairs;
    const Building* platform = platform_ahead(ray, buildings);
    if (!platform && stairs && met) platform = platform_near(met->cell, buildings);
    if (!platform) return {};
    const CellRect on = footprint_cells(*platform);
    const Cell size = footprint_wh(choice.item, choice.rotation);
    Cell first{on.x, on.y};
    if (stairs) {
        const float top = platform->pos_y + def(platform->building_id).interior_floor_y;
        const Cell pointed = PBC::local_to_cell(ray.way.y < -1e-4f ? ray.at((top - ray.from.y) / ray.way.y) : ray.from);
        first = {clamp(pointed.cell_x, on.x, on.x + on.w - 1), clamp(pointed.cell_y, on.y, on.y + on.h - 1)};
        switch (choice.rotation & 3) {
        case 0: first.cell_y = on.y + on.h; break;
        case 1: first.cell_x = on.x + on.w; break;
        case 2: first.cell_y = on.y - size.cell_y; break;
        default: first.cell_x = on.x - size.cell_x;
        }
    }
    return Cell{first.cell_x + (size.cell_x - 1) / 2, first.cell_y + (size.cell_y - 1) / 2};
}

// Whoever is in a house looks from within it, though the view stands behind a wall that gives way.
BuildRay seen_from_room(const BuildChoice& choice, const BuildRay& ray, const BuildPlace& place) {
    const Buildings buildings = place.plot.buildings;
    constexpr float STEP_M = 0.1f;
    const Cell room = PBC::local_to_cell(place.feet);
    if (!is_based(buildings, room) || is_based(buildings, PBC::local_to_cell(ray.from))) return ray;
    const float foot = std::max(spot_at(choice, place, room).position.y, PBC::PLOT_SURFACE_Y);
    const float to_him = glm::distance(xz(place.feet), xz(ray.from));
    for (float along = 0; along < to_him; along += STEP_M) {
        const Vec3 at = ray.at(along);
        if ((at.y > foot) != (ray.from.y > foot)) return ray;  // it ends out there
        if (is_based(buildings, PBC::local_to_cell(at))) return {at, ray.way};
    }
    return ray;
}

// A wall beside the foundations, at their height, with nothing below.
bool hangs_in_air(const BuildSpot& spot, Buildings buildings) {
    if (def(spot.record.building_id).kit_piece != KitPiece::wall || spot.position.y < PBC::PLOT_SURFACE_Y + DIY_FOUNDATION_HEIGHT / 2)
        return false;
    static constexpr Cell SIDES[] = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};
    const Cell side = SIDES[spot.record.rotation & 3];
    const CellRect on = footprint_cells(spot.record);
    for (int y = on.y; y < on.y + on.h; ++y)
        for (int x = on.x; x < on.x + on.w; ++x)
            if (is_based(buildings, {x, y}) || is_based(buildings, {x + side.cell_x, y + side.cell_y})) return false;
    return true;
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

// Whoever looks at a gap between two walls, with a third in hand, means the gap, not what he sees through it.
std::optional<Cell> gap_ahead(const BuildChoice& choice, const Stretch& way, const BuildPlace& place) {
    const Buildings buildings = place.plot.buildings;
    const BuildingDef& wall = def(choice.item);
    const Vec3 out = way.ray.at(way.to);
    const Cell next = PBC::local_to_cell(out);
    const int side = choice.rotation & 3;
    if (wall.kit_piece != KitPiece::wall || wall.footprint_w != 1 || next == way.cell) return {};
    const Cell here = across(way.cell.cell_x, way.cell.cell_y, side) == next ? way.cell : next;
    const Cell there = across(here.cell_x, here.cell_y, side);
    if ((here == way.cell ? next : way.cell) != there || !is_based(buildings, here)) return {};
    const float foot = spot_at(choice, place, here).position.y;
    if (out.y < foot || out.y > foot + DIY_WALL_HEIGHT) return {};
    const auto stands = [&](Cell cell, int on) {
        return std::any_of(buildings.begin(), buildings.end(), [&](const Building& b) {
            return diy_wall_covers_edge(b, cell.cell_x, cell.cell_y, on) && std::fabs(b.pos_y - foot) < DIY_WALL_HEIGHT / 2;
        });
    };
    // In line with it, or round the corner.
    const auto ends_at_wall = [&](int beside) { return stands(across(here.cell_x, here.cell_y, beside), side) || stands(here, beside); };
    return !stands(here, side) && ends_at_wall((side + 1) & 3) && ends_at_wall((side + 3) & 3) ? std::optional(here) : std::nullopt;
}

}  // namespace

std::optional<BuildSpot> grid_spot(const BuildChoice& choice, const BuildRay& view, const BuildPlace& place) {
    const Buildings buildings = place.plot.buildings;
    const BuildRay ray = seen_from_room(choice, view, place);
    const bool ceiling = def(choice.item).requires_diy_walls, upper = ceiling || (place.story > 0 && is_kit(def(choice.item)));
    const bool indoors = is_based(buildings, PBC::local_to_cell(ray.from));
    std::optional<Cell> gap;
    const auto met = walk_cells(ray, [&](Cell cell, float from, float to) {
        const Stretch way{ray, cell, from, to};
        const BuildSpot here = spot_at(choice, place, cell);
        std::optional<float> end;
        if (upper || !hangs_in_air(here, buildings)) {
            const float foot = std::max(here.position.y, PBC::PLOT_SURFACE_Y);
            end = upper ? ends_upstairs(buildings, way, foot, indoors, ceiling) : ends_downstairs(buildings, way, foot, indoors);
        }
        if (!end && (gap = gap_ahead(choice, way, place))) end = to;
        return end;
    });
    const auto spot_over = [&](Cell cell) {
        BuildSpot spot = spot_at(choice, place, cell);
        spot.fits = Placement::can_place_building_at(place.plot, place.player, spot.cell.cell_x, spot.cell.cell_y, choice.item,
                                                     choice.rotation, place.story);
        return spot;
    };
    if (gap) return spot_over(*gap);
    if (const auto platform = cell_of_platform(choice, ray, met, buildings)) return spot_over(*platform);
    if (!met || !PBC::is_valid_cell(met->cell)) return {};
    const bool hangs = !upper && hangs_in_air(spot_at(choice, place, met->cell), buildings);
    return spot_over(hangs ? on_foundations(buildings, *met) : met->cell);
}
