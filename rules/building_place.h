// The geometry of buildings on a plot: cells covered, yards of pens, rooms, checkpoints, spacing. It knows
// neither player nor stock; whether something may be placed at all is decided by placement.h.
//
// Positions are plot-local metres. An offset written in a building's own frame turns with the building, a
// quarter turn taking (x, z) to (z, -x). A building stands on its anchor cell, its footprint's corner with the
// smallest coordinates at every rotation, unless its record holds a free position.
#pragma once

#include <optional>
#include <span>

#include "records/plot.h"
#include "rules/building_catalog.h"
#include "rules/plot_grid.h"

namespace BuildingCatalog {

using Buildings = std::span<const Building>;

Vec2 rotate_offset_xz(Vec2 offset, int quarter_turns);
Vec2 rotate_offset_xz_deg(Vec2 offset, float yaw_deg);
bool has_free_position(const Building& building);
int quarter_turns_of_yaw(float yaw_deg);  // 0 to 3, the nearest
float building_yaw_deg(const Building& building);
Vec2 building_local_center_xz(const Building& building);

Cell footprint_wh(Id building_id, int rotation_steps = 0);
CellRect footprint_cells(Id building_id, int anchor_x, int anchor_y, int rotation_steps = 0);
CellRect footprint_cells(const Building& building);
Vec3 footprint_center_offset(Id building_id, int rotation_steps = 0);
// The anchor that centres the building on a cell.
Cell footprint_anchor_cell(Id building_id, Cell cursor, int rotation_steps = 0);
// False when the building is too far away to cover any of the cells: spares a look at its record.
bool may_cover(const Building& building, const CellRect& cells);
// The same for rooms, and for anything else within a room's reach.
bool may_reach(const Building& building, Vec2 local_xz);
bool cell_in_building(const Building& building, int cell_x, int cell_y);

// The footprint with the pen's yard, which lies before its front.
CellRect pen_cells(Id building_id, int anchor_x, int anchor_y, int rotation_steps = 0);
CellRect pen_cells(const Building& building);
bool accepts_animal(Id building_id, Id animal_id);

bool is_interior_host(const BuildingDef& def);       // has a room for furniture and plants
bool is_interior_placeable(const BuildingDef& def);  // belongs into one

// A box of air inside a building; furniture stands in it.
struct InteriorBox {
    Vec2 center{0.0f, 0.0f};
    Vec2 half{0.0f, 0.0f};
    float min_y = 0.0f;
    float max_y = 0.0f;
    bool has(const Vec3& local_pos) const;
};
Vec2 interior_half_extents(Id building_id, int rotation_steps);
bool point_in_building_interior(const Building& building, const Vec3& local_pos);
bool point_in_any_interior(Buildings buildings, const Vec3& local_pos);
bool point_in_warehouse(const Building& building, const Vec3& local_pos);
bool point_in_any_warehouse(Buildings buildings, const Vec3& local_pos);
inline constexpr float NO_SUPPORT = -1.0f;  // answered by heights where nothing carries
float interior_floor_y_at(Buildings buildings, Vec2 local_xz);
// The room around a point, between its walls; none when that furniture does not belong there.
std::optional<InteriorBox> room_for(Buildings buildings, const Vec3& local_pos, Id furniture);
// The room of a house bought whole that holds the point.
std::optional<InteriorBox> bought_room(Buildings buildings, const Vec3& local_pos);
// Whether something of that size reaches into such a house or its walls.
bool reaches_into_bought(Buildings buildings, const Box3& thing);
// Half of what one sees of it; what it claims when placed where the table knows nothing else.
Vec2 body_half_xz(Id furniture, float rot_y = 0.0f);
// The place in that room nearest to `middle` where it reaches into no wall: it would be seen from outside.
Vec2 kept_off_walls(const InteriorBox& room, Vec2 middle, Id furniture, float rot_y = 0.0f);
bool interior_fits_furniture(Buildings buildings, const Vec3& local_pos, Id building_id, float rot_y = 0.0f);
bool warehouse_fits_furniture(Buildings buildings, const Vec3& local_pos, Id building_id, float rot_y = 0.0f);

Vec2 free_place_half_xz(Id building_id, float rot_y = 0.0f);
// False where the same thing stands already.
bool free_same_mesh_ok(Buildings buildings, Id building_id, const Vec3& local_pos);
// From the middle of its cell to where a building stands on it; not zero for walls on a cell's edge.
Vec3 grid_edge_offset(Id building_id, int rotation_steps = 0);
// The strip before the gate, beyond the plot's edge, that arches may reach into.
bool is_entrance_overhang_local(const Vec3& local_pos);

int stack_pick_priority(Id building_id);  // of several buildings on a cell the highest is picked
bool needs_place_anchor_warning(Id building_id);

// Where one uses a building, loads a truck at it, looks through its stock: in its own frame.
Vec3 checkpoint_local_offset(Id building_id);
Vec3 truck_checkpoint_local_offset(Id building_id);
Vec3 browse_checkpoint_local_offset(Id building_id);
// The same points in the world, for a building on the grid.
Vec3 checkpoint_world_pos(Id building_id, int anchor_x, int anchor_y, const Vec3& plot_origin, int rotation_steps = 0);
Vec3 truck_checkpoint_world_pos(Id building_id, int anchor_x, int anchor_y, const Vec3& plot_origin, int rotation_steps = 0);
Vec3 browse_checkpoint_world_pos(Id building_id, int anchor_x, int anchor_y, const Vec3& plot_origin, int rotation_steps = 0);

}  // namespace BuildingCatalog
