#include "game/build_mode/spots.h"

#include "base/flat.h"
#include "game/build_mode/before_walls.h"
#include "game/build_mode/fence_ends.h"
#include "game/buildings/standing.h"
#include "rules/building_doors.h"
#include "rules/crops.h"
#include "rules/implements.h"
#include "rules/plot_expansion.h"
#include "rules/plot_queries.h"

#include <algorithm>
#include <cmath>

using namespace BuildingCatalog;

namespace {

constexpr float SEED_REACH_M = 3, FARTHEST_M = 120, LIFT_STEP_M = 0.15f;

// --- where the pointer's ray ends ---

struct Met {
    Cell cell;
    Vec3 point;
};

// Goes along the ray from cell to cell, from the eye on, until `ends(cell, from, to)` gives a distance along it.
template <class Ends> std::optional<Met> walk_cells(const BuildRay& ray, Ends ends) {
    const float low = PBC::cell_to_local(0, 0).x - PBC::CELL_SIZE / 2;
    const float last = ray.way.y < -1e-4f ? std::min(FARTHEST_M, (PBC::PLOT_SURFACE_Y - ray.from.y) / ray.way.y) : FARTHEST_M;
    // To the next of the lines between the cells, of one axis.
    const auto next_line = [low](float at, float way) {
        if (std::fabs(way) < 1e-5f) return INFINITY;
        const float line = std::floor((at - low) / PBC::CELL_SIZE + (way > 0 ? 1.0f : 0.0f)) * PBC::CELL_SIZE + low;
        return std::max((line - at) / way, 0.0f);
    };
    constexpr float NUDGE = 0.002f;
    for (float from = 0; from < last;) {
        const Vec3 here = ray.at(from + NUDGE);
        const float to = std::min(last, from + NUDGE + std::min(next_line(here.x, ray.way.x), next_line(here.z, ray.way.z)) + NUDGE);
        const Cell cell = PBC::local_to_cell(here);
        if (PBC::is_valid_cell(cell))
            if (const std::optional<float> end = ends(cell, from, to)) return Met{cell, ray.at(*end)};
        from = to;
    }
    const auto ground = ray.ground();
    return ground ? std::optional(Met{PBC::local_to_cell(*ground), *ground}) : std::nullopt;
}

// Where the ray crosses that height within the cell. One that comes from above and enters the cell lower meets its side.
std::optional<float> reaches(const BuildRay& ray, float height, float from, float to) {
    const float enters = ray.at(from).y, leaves = ray.at(to).y;
    if ((enters >= height && leaves <= height) || (enters <= height && leaves >= height && ray.way.y > 0))
        return std::fabs(ray.way.y) < 1e-4f ? from : clamp((height - ray.from.y) / ray.way.y, from, to);
    return enters < height && ray.from.y > height ? std::optional(from) : std::nullopt;
}

// --- on cells ---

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
    std::optional<float> reaches(float height) const { return ::reaches(ray, height, from, to); }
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
std::optional<Cell> cell_of_platform(const BuildChoice& choice, const BuildRay& ray, const std::optional<Met>& met, Buildings buildings) {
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
Cell on_foundations(Buildings buildings, const Met& met) {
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

// --- anywhere ---

float free_floor(const BuildingDef& def, Vec2 at, const BuildPlace& place) {
    const Buildings buildings = place.plot.buildings;
    if (def.ground_foot) return support_ground_y_at(place.plot.tiles, at);
    if (def.requires_diy_support) return std::max(diy_support_y_at_story(buildings, at, place.story), 0.0f);
    return free_floor_y_at(buildings, place.plot.tiles, at, place.story);
}

std::optional<DoorSocket> socket_near(const BuildingDef& def, Buildings buildings, const Vec3& at, bool flipped) {
    if (def.kit_piece == KitPiece::door_frame) return nearest_cozy_frame_wall_socket(buildings, at);
    if (def.kit_piece == KitPiece::door) return nearest_cozy_door_socket(buildings, at, def.id);
    if (def.requires_door_frame) return nearest_arch_socket(buildings, at, def.id, flipped);
    return def.house_door ? nearest_house_door_socket(buildings, at) : std::nullopt;
}

bool is_hung(const BuildingDef& door, Buildings buildings, const DoorSocket& socket) {
    constexpr float SAME_M = 0.9f;
    return std::any_of(buildings.begin(), buildings.end(), [&](const Building& b) {
        const BuildingDef& other = def(b.building_id);
        return (door.kit_piece == KitPiece::door_frame ? other.kit_piece == KitPiece::door_frame : other.house_door) &&
            glm::distance(building_local_center_xz(b), xz(socket.pos)) < SAME_M && std::fabs(b.pos_y - socket.pos.y) < SAME_M;
    });
}

// Whoever looks into a doorway means that, not what he sees through it: the nearest one that is free, if any is.
std::optional<DoorSocket> doorway_ahead(const BuildChoice& choice, const BuildRay& ray, const BuildPlace& place) {
    constexpr float HALF_WIDTH = 0.7f, HEIGHT = 2.4f;
    const BuildingDef& door = def(choice.item);
    if (door.kit_piece != KitPiece::door_frame && !door.house_door) return {};
    const Buildings buildings = place.plot.buildings;
    std::optional<DoorSocket> best;
    float best_m = INFINITY;
    const auto consider = [&](const DoorSocket& socket) {
        const Vec2 way = xz(ray.way), there = xz(socket.pos) - xz(ray.from);
        float along = glm::dot(there, way) / std::max(glm::dot(way, way), 1e-6f);  // where the ray passes it
        const Vec3 at = ray.at(along);
        const bool through = glm::distance(xz(at), xz(socket.pos)) < HALF_WIDTH && at.y > socket.pos.y && at.y < socket.pos.y + HEIGHT;
        // The view may come through a doorway at the player's back.
        if (along <= 0 || along > FARTHEST_M || !through || glm::dot(xz(socket.pos) - xz(place.feet), way) <= 0) return;
        if (is_hung(door, buildings, socket)) along += FARTHEST_M;
        if (along >= best_m) return;
        best_m = along;
        best = socket;
    };
    for (const Building& b : buildings) {
        const Vec2 middle = building_local_center_xz(b);
        if (door.house_door && door.kit_piece != KitPiece::door) {
            for (const DoorSocket& socket : house_door_sockets(b, buildings)) consider(socket);
        } else if (const auto socket = socket_near(door, {&b, 1}, {middle.x, b.pos_y, middle.y}, false)) {
            consider(*socket);
        }
    }
    return best;
}

std::optional<BuildSpot> free_spot(const BuildChoice& choice, const BuildRay& ray, const BuildPlace& place) {
    const BuildingDef& def = BuildingCatalog::def(choice.item);
    const auto met = walk_cells(ray, [&](Cell, float from, float to) {
        const float floor = free_floor(def, xz(ray.at((from + to) / 2)), place);
        return reaches(ray, std::max(floor, PBC::PLOT_SURFACE_Y), from, to);
    });
    std::optional<FreePlace> stands_at = met ? std::optional(FreePlace{xz(met->point), choice.yaw}) : std::nullopt;
    const bool hangs = def.house_door || def.requires_door_frame;
    if (!hangs && (def.kit_piece == KitPiece::none || def.kit_piece == KitPiece::stairs))
        stands_at = before_walls(choice, ray, met ? std::optional(met->point) : std::nullopt, place);
    if (stands_at && def.decor_cat == DecorCat::fences) stands_at->middle = joined_to_fence(def.id, *stands_at, place.plot.buildings);
    auto socket = doorway_ahead(choice, ray, place);
    if (!stands_at && !socket) return {};
    Vec3 at(0);
    float yaw = 0;
    if (!socket) {
        at = {stands_at->middle.x, 0, stands_at->middle.y};
        const float floor = free_floor(def, xz(at), place);
        at.y = std::min(floor + choice.lift, max_place_y_at(place.plot.buildings, xz(at), def.id, place.story));
        yaw = stands_at->yaw;
        socket = socket_near(def, place.plot.buildings, at, choice.flipped);
    }
    if (socket) {
        at = socket->pos;
        yaw = positive_mod(socket->yaw + (choice.flipped ? 180.0f : 0.0f), 360.0f);
    }
    BuildSpot spot;
    spot.record = Placement::placed_free(at, choice.item, yaw);
    const Standing stands = where_it_stands(spot.record, place.plot.buildings, place.plot.tiles);
    spot.position = stands.position;
    spot.yaw = stands.yaw;
    spot.story = stands.story;
    spot.cell = {spot.record.cell_x, spot.record.cell_y};
    spot.fits = Placement::can_place_building_free(place.plot, place.player, at, choice.item, yaw, place.story);
    return spot;
}

// --- on the ground ---

Placement::Verdict seed_fits(const BuildPlace& place, Id seed, Cell cell) {
    const bool tree = CropCatalog::is_fruit_seed(seed) || seed == CropCatalog::LUMBER_TREE.seed;
    if (!tree && !CropCatalog::is_ground_crop_seed(seed)) return "unknown seed";
    if (!PlotExpansion::is_cell_unlocked(place.plot, cell.cell_x, cell.cell_y)) return "aún no desbloqueada";
    if (!Placement::has_place_stock(place.player, seed)) return "no tienes ese item";
    if (!place.player.is_admin && place.level < CropCatalog::seed_unlock_level(seed)) return "aún no desbloqueada";
    if (tree) {
        const auto [x, y] = cell;
        if (PlotQueries::get_tree_at(place.plot, x, y)) return "cell has tree";
        if (PlotQueries::get_tile_layer(place.plot, x, y, TileLayer::ground) || PlotQueries::get_animal_at(place.plot, x, y) ||
            PlotQueries::building_at_cell(place.plot, x, y))
            return "espacio ocupado";
    } else {
        const Tile* soil = PlotQueries::get_tile_layer(place.plot, cell.cell_x, cell.cell_y, TileLayer::ground);
        if (!soil || soil->tile_id != PBC::TILE_SOIL) return "siembra en tierra";
        if (soil->crop_type || soil->crop_stage != CropStage::none) return "plot already has crop";
    }
    const bool near = glm::distance(xz(place.feet), xz(PBC::cell_to_local(cell))) <= SEED_REACH_M;
    return near ? Placement::Verdict() : "acercate para sembrar";
}

// Whoever points at a stable means its inside: the cell with room that is nearest to where he points.
std::optional<Cell> cell_of_aimed_pen(Id animal, const std::optional<Vec3>& ground, const BuildPlace& place) {
    if (!place.aimed || !accepts_animal(place.aimed->building_id, animal)) return {};
    const Vec2 to = xz(ground ? *ground : PBC::cell_to_local(place.aimed->cell_x, place.aimed->cell_y));
    std::optional<Cell> best;
    float best_m = 0;
    for (const Cell cell : pen_cells(*place.aimed)) {
        const bool fits = bool(Placement::can_place_animal_at(place.plot, place.player, cell.cell_x, cell.cell_y, animal));
        const float away_m = glm::distance(xz(PBC::cell_to_local(cell)), to) + (fits ? 0.0f : MC::PLOT_SIZE);
        if (best && away_m >= best_m) continue;
        best = cell;
        best_m = away_m;
    }
    return best;
}

std::optional<BuildSpot> ground_spot(const BuildChoice& choice, const BuildRay& ray, const BuildPlace& place) {
    auto ground = ray.ground();
    if (choice.kind == ThumbKind::animal)
        if (const auto cell = cell_of_aimed_pen(choice.item, ground, place)) ground = PBC::cell_to_local(*cell);
    if (!ground) return {};
    BuildSpot spot;
    spot.cell = PBC::local_to_cell(*ground);
    if (choice.kind == ThumbKind::implement) {
        spot.position = *ground;
        spot.yaw = radians(static_cast<float>(choice.rotation) * 90);
        if (!FarmImplementCatalog::has(choice.item)) spot.fits = "unknown implement";
        else if (!Placement::has_place_stock(place.player, choice.item)) spot.fits = "no tienes ese item";
        return spot;
    }
    if (!PBC::is_valid_cell(spot.cell)) return {};
    spot.position = PBC::cell_to_local(spot.cell);
    if (choice.kind == ThumbKind::tile) {
        const bool wall = PBC::tile_kind(choice.item) == PBC::TileKind::wall;
        if (wall) spot.position.y = PBC::wall_base_y(place.plot.tiles, spot.cell.cell_x, spot.cell.cell_y);
        if (wall) spot.yaw = radians(static_cast<float>(choice.rotation) * 90);
        spot.fits = Placement::can_place_tile_at(place.plot, place.player, spot.cell.cell_x, spot.cell.cell_y, choice.item);
    } else {
        spot.position.y = PBC::PLOT_SURFACE_Y;
        spot.fits = choice.kind == ThumbKind::animal
            ? Placement::can_place_animal_at(place.plot, place.player, spot.cell.cell_x, spot.cell.cell_y, choice.item)
            : seed_fits(place, choice.item, spot.cell);
    }
    return spot;
}

}  // namespace

std::optional<Vec3> BuildRay::ground() const {
    if (way.y > -1e-4f || from.y <= PBC::PLOT_SURFACE_Y) return {};
    const Vec3 point = at((PBC::PLOT_SURFACE_Y - from.y) / way.y);
    constexpr float REACH = PBC::plot_half() + PBC::CELL_SIZE;
    if (std::fabs(point.x) > REACH || std::fabs(point.z) > REACH) return {};
    return point;
}

bool BuildChoice::is_free() const { return kind == ThumbKind::building && BuildingCatalog::def(item).placement_mode == PlaceMode::free; }

bool BuildChoice::turns() const {
    if (kind == ThumbKind::tile) return PBC::tile_kind(item) == PBC::TileKind::wall;
    return kind == ThumbKind::building || kind == ThumbKind::implement;
}

void BuildChoice::turn() {
    if (!turns()) return;
    if (!is_free()) {
        rotation = (rotation + 1) & 3;
        return;
    }
    const BuildingDef& def = BuildingCatalog::def(item);
    if (def.requires_door_frame || def.kit_piece == KitPiece::door_frame) flipped = !flipped;
    else yaw = positive_mod(yaw + static_cast<float>(std::max(def.snap_yaw_deg, 1)), 360.0f);
}

bool BuildChoice::raise(int steps) {
    if (!is_free()) return false;
    lift = clamp(lift + LIFT_STEP_M * static_cast<float>(steps), 0.0f, BuildingCatalog::def(item).max_place_y);
    return true;
}

std::optional<BuildSpot> find_spot(const BuildChoice& choice, const BuildRay& ray, const BuildPlace& place) {
    if (choice.kind != ThumbKind::building) return ground_spot(choice, ray, place);
    return choice.is_free() ? free_spot(choice, ray, place) : grid_spot(choice, ray, place);
}

int highest_story(const Property& plot, const Vec3& feet) {
    const int highest = diy_max_working_story(plot.buildings);
    return highest > 0 && diy_support_y_at(plot.buildings, xz(feet)) >= 0 ? highest : 0;
}

int story_underfoot(const Property& plot, const Vec3& feet) {
    const float ground = diy_foundation_y_at(plot.buildings, xz(feet));
    return ground < 0 ? 0 : clamp(static_cast<int>(std::round((feet.y - ground) / DIY_WALL_HEIGHT)), 0, highest_story(plot, feet));
}
