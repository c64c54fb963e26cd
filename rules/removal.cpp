#include "rules/removal.h"

#include <algorithm>
#include <cmath>

#include "rules/building_diy.h"
#include "rules/building_doors.h"
#include "rules/plot_queries.h"

namespace Placement {
namespace {

using namespace BuildingCatalog;

constexpr float CARRIES_NOTHING = -100;
constexpr float SLACK = 0.15f;  // a chair may come to stand a floorboard lower

// The height at which a building carries others.
float top_of(const Building& building) {
    const BuildingDef& piece = def(building.building_id);
    if (piece.role == BuildingRole::foundation) return building.pos_y + DIY_FOUNDATION_HEIGHT;
    if (piece.kit_piece == KitPiece::floor) return building.pos_y + DIY_FLOOR_THICKNESS;
    if (piece.kit_piece == KitPiece::wall) return building.pos_y + DIY_WALL_HEIGHT;
    return is_interior_host(piece) ? building.pos_y + piece.interior_floor_y : CARRIES_NOTHING;
}

bool reaches(const Building& base, Cell cell, int beyond) {
    return footprint_cells(base).overlaps({cell.cell_x - beyond, cell.cell_y - beyond, 1 + 2 * beyond, 1 + 2 * beyond});
}

// Whether the one lies under this cell of the other. Walls rest on the cells at both of their sides; ceilings and upper
// floors lie on the walls around them, or one could not be changed for another. Over a foundation floors may jut out.
bool is_under(const Building& base, const Building& piece, Cell cell, int jut) {
    const KitPiece below = def(base.building_id).kit_piece, kind = def(piece.building_id).kit_piece;
    const bool wall = kind == KitPiece::wall;
    if (below == KitPiece::wall) {
        if (wall) return diy_wall_covers_edge(base, cell.cell_x, cell.cell_y, piece.rotation);
        return (kind == KitPiece::floor || kind == KitPiece::ceiling) && reaches(base, cell, 1);
    }
    if (is_interior_host(def(base.building_id)))
        return kind == KitPiece::none && point_in_building_interior(base, {piece.pos_x, base.pos_y + 0.1f, piece.pos_z});
    if (jut > 0) return (wall || kind == KitPiece::floor) && reaches(base, cell, jut);
    return reaches(base, cell, 0) || (wall && reaches(base, across(cell.cell_x, cell.cell_y, piece.rotation), 0));
}

// Only ever what stands higher, so that the uppermost piece of all can always go.
bool carries(const Building& base, const Building& piece, Cell cell, int jut) {
    constexpr float HIGHER = DIY_FLOOR_THICKNESS / 2;
    return piece.pos_y > base.pos_y + HIGHER && std::abs(piece.pos_y - top_of(base)) < SLACK && is_under(base, piece, cell, jut);
}

// Whether a piece would be left in the air.
bool needs(const Building& base, const Building& piece, Buildings all) {
    if (piece.pos_y < PBC::PLOT_SURFACE_Y + SLACK) return false;
    const auto leans = [&](Cell cell) {
        const bool juts = !carries(base, piece, cell, 0);
        if (juts && !carries(base, piece, cell, 1)) return false;
        return std::none_of(all.begin(), all.end(), [&](const Building& other) {
            return carries(other, piece, cell, juts) && !same_record(other, base) && !same_record(other, piece);
        });
    };
    if (has_free_position(piece)) return leans(PBC::local_to_cell({piece.pos_x, 0, piece.pos_z}));
    for (const Cell cell : footprint_cells(piece))
        if (leans(cell)) return true;
    return false;
}

// A door hangs in its frame, a gate in its arch, a frame in the doorway of a wall.
bool holds(const Building& base, const Building& piece) {
    const BuildingDef& hung = def(piece.building_id);
    const Vec3 at(piece.pos_x, piece.pos_y, piece.pos_z);
    if (std::abs(base.pos_y - piece.pos_y) > DIY_WALL_HEIGHT / 2) return false;
    if (hung.requires_door_frame) return near_door_frame({&base, 1}, at, piece.building_id);
    return hung.kit_piece == KitPiece::door_frame && nearest_cozy_frame_wall_socket({&base, 1}, at);
}

constexpr Verdict HAS_DOOR = "quita primero la puerta", CARRIES = "quita primero lo que lleva encima";

Verdict holds_none(const Building& base, Buildings all) {
    const auto hung = std::find_if(all.begin(), all.end(), [&](const Building& piece) {
        return holds(base, piece) &&
            std::none_of(all.begin(), all.end(), [&](const Building& other) { return holds(other, piece) && !same_record(other, base); });
    });
    if (hung == all.end()) return {};
    return def(hung->building_id).house_door ? HAS_DOOR : CARRIES;
}

Verdict carries_none(const Building& base, Buildings all) {
    if (const Verdict bare = holds_none(base, all); !bare) return bare;
    const std::vector<DoorSocket> doors = house_door_sockets(base, all);
    if (std::any_of(doors.begin(), doors.end(), [&](const DoorSocket& door) { return house_door_socket_taken(all, door.pos); }))
        return HAS_DOOR;
    const bool carries = std::any_of(all.begin(), all.end(),
                                     [&](const Building& piece) { return needs(base, piece, all) && !same_record(piece, base); });
    return carries ? CARRIES : Verdict();
}

}  // namespace

Verdict can_take_away(const Property& plot, const Building& building) {
    const BuildingRole role = def(building.building_id).role;
    if (role == BuildingRole::warehouse && plot.storage_used > 0) return "vacía el almacén antes de quitarlo";
    if (role == BuildingRole::silo && plot.silo_used > 0) return "vacía el silo antes de quitarlo";
    if (role == BuildingRole::animal_pen && PlotQueries::count_animals_in_pen_building(plot, building) > 0)
        return "sacá los animales antes de moverlo o quitarlo";
    // What lies on a platform has no height of its own.
    const CellRect below = footprint_cells(building);
    for (const Building& other : plot.buildings) {
        const BuildingDef& piece = def(other.building_id);
        if (!piece.requires_floor || !footprint_cells(other).overlaps(below)) continue;
        if (role == BuildingRole::house_floor) return "quita primero la casa, escaleras o techo";
        if (role == BuildingRole::house && piece.role == BuildingRole::roof) return CARRIES;
    }
    return carries_none(building, plot.buildings);
}

}  // namespace Placement
