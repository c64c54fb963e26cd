/*
 * Answers geometric questions about buildings on a plot: the cells they cover, the rooms inside
 * them, whether furniture fits there, and where people and trucks stop beside them. The functions
 * keep no state; they combine a building's record with its catalog row from def(). Room questions
 * go through may_reach, which drops distant buildings cheaply, and then interior_box, while a
 * predicate chooses which roles count as hosts. Footprints swap width and depth at odd quarter
 * turns and are counted from the anchor cell. Checkpoints are worked out in the building's own
 * frame and turned by world_pos, but pen_cells reads them too, to learn which side is the front.
 */
#include "rules/building_place.h"

#include <algorithm>
#include <cmath>

namespace BuildingCatalog {
namespace {

// How far a piece's claimed area may extend past the room's half size before fits refuses it.
constexpr float INTERIOR_WALL_SLACK = 0.35f;
constexpr float FREE_SAME_MESH_HORIZ = 0.18f;
constexpr float FREE_SAME_MESH_VERT = 0.35f;
constexpr float WAREHOUSE_HEIGHT = 4.0f;

Vec3 turned(const Vec3& offset, int quarter_turns) {
    const Vec2 xz = rotate_offset_xz({offset.x, offset.z}, quarter_turns);
    return {xz.x, offset.y, xz.y};
}

// The half size comes back from interior_half_extents already turned, so only the offset is turned
// here. A warehouse ignores interior_offset and interior_max_y: its room is centred on the
// building and has a fixed height. The lower bound lies 0.05 under the base, so that a point
// exactly at base height is still inside.
InteriorBox interior_box(const Building& building, const BuildingDef& def) {
    InteriorBox box;
    box.center = building_local_center_xz(building);
    box.half = interior_half_extents(building.building_id, building.rotation);
    box.min_y = building.pos_y - 0.05f;
    if (def.role == BuildingRole::warehouse) {
        box.max_y = building.pos_y + WAREHOUSE_HEIGHT;
    } else {
        box.center += rotate_offset_xz(def.interior_offset, building.rotation);
        box.max_y = building.pos_y + def.interior_max_y;
    }
    return box;
}

bool is_house(const BuildingDef& def) { return def.role == BuildingRole::house; }
bool is_warehouse(const BuildingDef& def) { return def.role == BuildingRole::warehouse; }

bool point_in(bool (*hosts)(const BuildingDef&), const Building& building, const Vec3& local_pos) {
    // Tested before def() is called, so that distant buildings in a long list cost no catalog
    // lookup.
    if (!may_reach(building, {local_pos.x, local_pos.z})) return false;
    const BuildingDef& host = def(building.building_id);
    return hosts(host) && interior_box(building, host).has(local_pos);
}

// The first room that holds the point decides.
std::optional<InteriorBox> room_around(bool (*hosts)(const BuildingDef&), Buildings buildings, const Vec3& local_pos) {
    for (const Building& building : buildings)
        if (point_in(hosts, building, local_pos)) return interior_box(building, def(building.building_id));
    return {};
}

bool fits(bool (*hosts)(const BuildingDef&), Buildings buildings, const Vec3& local_pos, Id building_id, float rot_y) {
    const auto room = room_around(hosts, buildings, local_pos);
    if (!room) return false;
    // The middle of the piece may move by what the room leaves over. With a room half of 2.0 and a
    // piece half of 0.5 it may lie up to 1.85 from the room's centre. A piece too large for the
    // room makes this negative, and no distance passes the test below.
    const Vec2 free = room->half + INTERIOR_WALL_SLACK - free_place_half_xz(building_id, rot_y);
    return std::abs(local_pos.x - room->center.x) <= free.x && std::abs(local_pos.z - room->center.y) <= free.y;
}

// Sums the plot's origin, the anchor cell, the way from there to the footprint's centre and the
// turned offset. The footprint helper applies the rotation itself, so only the offset passes
// through turned.
Vec3 world_pos(const Vec3& offset, Id building_id, int anchor_x, int anchor_y, const Vec3& plot_origin, int rotation) {
    return plot_origin + PBC::cell_to_local(anchor_x, anchor_y) + footprint_center_offset(building_id, rotation) + turned(offset, rotation);
}

}  // namespace

Vec2 rotate_offset_xz(Vec2 offset, int quarter_turns) {
    // The mask keeps the last two bits, so 5 acts as 1 and -1 as 3.
    switch (quarter_turns & 3) {
    case 1: return {offset.y, -offset.x};
    case 2: return {-offset.x, -offset.y};
    case 3: return {-offset.y, offset.x};
    default: return offset;
    }
}

Vec2 rotate_offset_xz_deg(Vec2 offset, float yaw_deg) {
    // Turns the same way as rotate_offset_xz: at 90 degrees the cosine is about 0 and the sine 1,
    // which gives (y, -x) as in case 1 there.
    const float a = glm::radians(yaw_deg);
    return {offset.x * std::cos(a) + offset.y * std::sin(a), offset.y * std::cos(a) - offset.x * std::sin(a)};
}

// Zero in both coordinates means that no free position is recorded, and callers then use the cell.
// One coordinate away from zero is enough to make the position free.
bool has_free_position(const Building& building) { return std::abs(building.pos_x) + std::abs(building.pos_z) > 0.001f; }

// The mask follows the rounding because both ends can leave the range: 350 degrees rounds to 4 and
// becomes 0, and -90 gives -1 and becomes 3.
int quarter_turns_of_yaw(float yaw_deg) { return static_cast<int>(std::round(std::fmod(yaw_deg, 360.0f) / 90.0f)) & 3; }

float building_yaw_deg(const Building& building) {
    // A free yaw of about zero counts as unset, so the quarter turns of the grid decide; any other
    // yaw overrides them.
    if (std::abs(building.rot_y) <= 0.01f) return static_cast<float>(building.rotation & 3) * 90.0f;
    return positive_mod(building.rot_y, 360.0f);
}

Vec2 building_local_center_xz(const Building& building) {
    // A free position is the centre already. Adding the footprint offset to it would shift every
    // building wider than one cell.
    if (has_free_position(building)) return {building.pos_x, building.pos_z};
    const Vec3 center = PBC::cell_to_local(building.cell_x, building.cell_y) +
        footprint_center_offset(building.building_id, building.rotation);
    return {center.x, center.z};
}

Cell footprint_wh(Id building_id, int rotation_steps) {
    const BuildingDef& d = def(building_id);
    // Testing against 0 rather than 1 matters for negative turns, since -1 % 2 is -1 in C++.
    return rotation_steps % 2 == 0 ? Cell{d.footprint_w, d.footprint_h} : Cell{d.footprint_h, d.footprint_w};
}

CellRect footprint_cells(Id building_id, int anchor_x, int anchor_y, int rotation_steps) {
    const BuildingDef& d = def(building_id);
    // An id without a role covers nothing; pen_cells relies on this empty rectangle to stop early.
    if (d.role == BuildingRole::none) return {};
    const bool turned = rotation_steps % 2 != 0;
    return {anchor_x, anchor_y, turned ? d.footprint_h : d.footprint_w, turned ? d.footprint_w : d.footprint_h};
}

CellRect footprint_cells(const Building& building) {
    return footprint_cells(building.building_id, building.cell_x, building.cell_y, building.rotation);
}

Vec3 footprint_center_offset(Id building_id, int rotation_steps) {
    const Cell wh = footprint_wh(building_id, rotation_steps);
    // Measured from the middle of the anchor cell, hence the minus one: one cell gives zero, two
    // give half a cell and three a whole one.
    return Vec3(static_cast<float>(wh.cell_x - 1), 0.0f, static_cast<float>(wh.cell_y - 1)) * (PBC::CELL_SIZE / 2);
}

Cell footprint_anchor_cell(Id building_id, Cell cursor, int rotation_steps) {
    const Cell wh = footprint_wh(building_id, rotation_steps);
    // Integer division puts the odd cell on the far side. With the cursor at 10, a width of 3
    // starts at 9 and covers 9 to 11, and a width of 4 also starts at 9 and covers 9 to 12.
    return {cursor.cell_x - (wh.cell_x - 1) / 2, cursor.cell_y - (wh.cell_y - 1) / 2};
}

bool may_cover(const Building& building, const CellRect& cells) {
    // Assumes the largest footprint, which needs no rotation because footprints grow from the
    // anchor towards larger coordinates. The test holds only while no catalog row exceeds
    // MAX_FOOTPRINT.
    return CellRect{building.cell_x, building.cell_y, MAX_FOOTPRINT, MAX_FOOTPRINT}.overlaps(cells);
}

bool may_reach(const Building& building, Vec2 local_xz) {
    // Measures from the anchor cell, not the footprint's centre, because the centre would need the
    // catalog row. MAX_ROOM_REACH therefore has to cover the way to that centre, the interior
    // offset and the room's half size together.
    Vec2 at{building.pos_x, building.pos_z};
    if (!has_free_position(building)) {
        const Vec3 cell = PBC::cell_to_local(building.cell_x, building.cell_y);
        at = {cell.x, cell.z};
    }
    return std::abs(at.x - local_xz.x) <= MAX_ROOM_REACH && std::abs(at.y - local_xz.y) <= MAX_ROOM_REACH;
}

bool cell_in_building(const Building& building, int cell_x, int cell_y) {
    // The rough test comes first and spares the catalog lookup in footprint_cells for buildings
    // that are far away.
    return may_cover(building, {cell_x, cell_y, 1, 1}) && footprint_cells(building).has(cell_x, cell_y);
}

CellRect pen_cells(Id building_id, int anchor_x, int anchor_y, int rotation_steps) {
    CellRect cells = footprint_cells(building_id, anchor_x, anchor_y, rotation_steps);
    const int rows = def(building_id).animal_yard_rows;
    // Without yard rows, or with an anchor off the grid, the plain footprint is the answer.
    if (rows <= 0 || cells.empty() || !PBC::is_valid_cell(anchor_x, anchor_y)) return cells;

    // The yard lies on the side of the checkpoint, so changing a pen's checkpoint offset can move
    // its yard. The longer axis of the offset wins, and z wins a tie; without a usable offset the
    // front stays at negative z.
    const Vec3 door = checkpoint_local_offset(building_id);
    Vec2 front{0.0f, -1.0f};
    if (std::abs(door.z) >= std::abs(door.x) && std::abs(door.z) > 0.001f) {
        front = {0.0f, std::copysign(1.0f, door.z)};
    } else if (std::abs(door.x) > 0.001f) {
        front = {std::copysign(1.0f, door.x), 0.0f};
    }
    // A quarter turn only swaps and negates, so one component stays exactly zero and the
    // comparisons with 0.0f below are reliable.
    const Vec2 step = rotate_offset_xz(front, rotation_steps);
    for (int row = 0; row < rows; ++row) {
        CellRect wider = cells;
        if (step.x != 0.0f) ++wider.w;
        else ++wider.h;
        // Growing towards smaller coordinates must move the corner as well as the size. Two rows
        // towards negative x turn x = 5, w = 3 into x = 3, w = 5, and the far edge stays where it
        // was.
        if (step.x < 0.0f) --wider.x;
        if (step.y < 0.0f) --wider.y;
        // Two opposite corners suffice for a rectangle. The first row that would leave the grid
        // ends the yard, so a pen near the edge gets a shorter one rather than none.
        const bool on_grid = PBC::is_valid_cell(wider.x, wider.y) && PBC::is_valid_cell(wider.x + wider.w - 1, wider.y + wider.h - 1);
        if (!on_grid) break;
        cells = wider;
    }
    return cells;
}

CellRect pen_cells(const Building& building) {
    return pen_cells(building.building_id, building.cell_x, building.cell_y, building.rotation);
}

bool accepts_animal(Id building_id, Id animal_id) {
    const BuildingDef& d = def(building_id);
    // The empty id is refused before the search, whatever the list holds.
    return d.role == BuildingRole::animal_pen && animal_id != Id{} &&
        std::find(d.animals.begin(), d.animals.end(), animal_id) != d.animals.end();
}

bool is_interior_host(const BuildingDef& def) { return def.role == BuildingRole::house || def.role == BuildingRole::house_floor; }

bool is_interior_placeable(const BuildingDef& def) { return def.role == BuildingRole::furniture || def.role == BuildingRole::plant; }

bool InteriorBox::has(const Vec3& p) const {
    // The second component of center and half is z, not height. All borders belong to the room.
    return std::abs(p.x - center.x) <= half.x && std::abs(p.z - center.y) <= half.y && p.y >= min_y && p.y <= max_y;
}

Vec2 interior_half_extents(Id building_id, int rotation_steps) {
    const BuildingDef& d = def(building_id);
    // Both measures must be set in the table; if one is missing, the size is derived from the
    // footprint instead.
    if (d.interior_half_w > 0.0f && d.interior_half_d > 0.0f) {
        const Vec2 half{d.interior_half_w, d.interior_half_d};
        return rotation_steps % 2 == 0 ? half : Vec2(half.y, half.x);
    }
    const Cell wh = footprint_wh(building_id, rotation_steps);
    // Takes 0.4 off each side of the footprint, but never goes below 0.35, so that small buildings
    // keep a room with some extent.
    const auto inside = [](int cells) { return std::max(static_cast<float>(cells) * PBC::CELL_SIZE / 2 - 0.4f, 0.35f); };
    return {inside(wh.cell_x), inside(wh.cell_y)};
}

bool point_in_building_interior(const Building& building, const Vec3& local_pos) { return point_in(is_interior_host, building, local_pos); }

bool point_in_any_interior(Buildings buildings, const Vec3& local_pos) {
    return std::any_of(buildings.begin(), buildings.end(),
                       [&](const Building& building) { return point_in_building_interior(building, local_pos); });
}

bool point_in_warehouse(const Building& building, const Vec3& local_pos) { return point_in(is_warehouse, building, local_pos); }

bool point_in_any_warehouse(Buildings buildings, const Vec3& local_pos) {
    return std::any_of(buildings.begin(), buildings.end(),
                       [&](const Building& building) { return point_in_warehouse(building, local_pos); });
}

float interior_floor_y_at(Buildings buildings, Vec2 local_xz) {
    float highest = NO_SUPPORT;
    for (const Building& building : buildings) {
        // Each building is probed slightly above its own base, so the caller needs to know no
        // height. Where rooms lie over each other, the highest floor wins.
        if (point_in_building_interior(building, {local_xz.x, building.pos_y + 0.1f, local_xz.y})) {
            highest = std::max(highest, building.pos_y + def(building.building_id).interior_floor_y);
        }
    }
    return highest;
}

std::optional<InteriorBox> room_for(Buildings buildings, const Vec3& local_pos, Id furniture) {
    const uint8_t zones = def(furniture).place_zones;
    // The warehouse zone is checked first: a piece that carries both zones is looked up in
    // warehouses only.
    if (zones & ZONE_WAREHOUSE_INTERIOR) return room_around(is_warehouse, buildings, local_pos);
    if (!(zones & ZONE_HOUSE_INTERIOR)) return {};
    std::optional<InteriorBox> room;  // the narrowest: a house stands on a platform, which is one, too
    for (const Building& building : buildings) {
        if (!point_in(is_interior_host, building, local_pos)) continue;
        const InteriorBox box = interior_box(building, def(building.building_id));
        // Only the half width along x is compared, and on a tie the earlier building stays.
        if (!room || box.half.x < room->half.x) room = box;
    }
    return room;
}

std::optional<InteriorBox> bought_room(Buildings buildings, const Vec3& local_pos) { return room_around(is_house, buildings, local_pos); }

bool reaches_into_bought(Buildings buildings, const Box3& thing) {
    // Something may lean 0.05 into the outer side of a wall 0.2 thick before it counts as reaching
    // in.
    constexpr float WALL_M = 0.2f, LEANS_M = 0.05f;
    const Vec3 middle = thing.center(), half = thing.size() / 2.0f;
    return std::any_of(buildings.begin(), buildings.end(), [&](const Building& building) {
        const BuildingDef& house = def(building.building_id);
        if (!is_house(house) || !may_reach(building, {middle.x, middle.z})) return false;
        const InteriorBox room = interior_box(building, house);
        // Two boxes overlap when their centres are closer than the sum of their half sizes. With a
        // room half of 3.0 and a thing half of 0.5, contact begins below 3.65.
        const Vec2 apart = glm::abs(Vec2(middle.x, middle.z) - room.center), reach = room.half + (WALL_M - LEANS_M) + Vec2(half.x, half.z);
        return apart.x < reach.x && apart.y < reach.y && thing.low.y < room.max_y && thing.high.y > room.min_y;
    });
}

Vec2 body_half_xz(Id furniture, float rot_y) {
    const Vec2 half = def(furniture).body_half;
    // A row without a body size falls back to the area the piece claims.
    if (half == Vec2(0)) return free_place_half_xz(furniture, rot_y);
    return quarter_turns_of_yaw(rot_y) % 2 == 0 ? half : Vec2(half.y, half.x);
}

Vec2 kept_off_walls(const InteriorBox& room, Vec2 middle, Id furniture, float rot_y) {
    // A body larger than the room would give a negative range and swap the bounds of the clamp; at
    // zero it lands on the room's centre. With a room half of 2.0 and a body half of 0.5, a wish
    // 1.9 off the centre becomes 1.5.
    const Vec2 within = glm::max(room.half - body_half_xz(furniture, rot_y), Vec2(0));
    return glm::clamp(middle, room.center - within, room.center + within);
}

bool interior_fits_furniture(Buildings buildings, const Vec3& local_pos, Id building_id, float rot_y) {
    return fits(is_interior_host, buildings, local_pos, building_id, rot_y);
}

bool warehouse_fits_furniture(Buildings buildings, const Vec3& local_pos, Id building_id, float rot_y) {
    return fits(is_warehouse, buildings, local_pos, building_id, rot_y);
}

Vec2 free_place_half_xz(Id building_id, float rot_y) {
    const BuildingDef& d = def(building_id);
    const Vec2 half{d.place_half_w, d.place_half_d};
    // The yaw is rounded to quarter turns, so a piece at 30 degrees claims the same area as at 0,
    // and one at 60 the swapped one.
    return quarter_turns_of_yaw(rot_y) % 2 == 0 ? half : Vec2(half.y, half.x);
}

bool free_same_mesh_ok(Buildings buildings, Id building_id, const Vec3& local_pos) {
    return std::none_of(buildings.begin(), buildings.end(), [&](const Building& building) {
        return building.building_id == building_id && std::abs(building.pos_y - local_pos.y) <= FREE_SAME_MESH_VERT &&
            glm::distance(building_local_center_xz(building), Vec2(local_pos.x, local_pos.z)) <= FREE_SAME_MESH_HORIZ;
    });
}

Vec3 grid_edge_offset(Id building_id, int rotation_steps) {
    if (!def(building_id).grid_edge) return Vec3(0.0f);
    return turned({0.0f, 0.0f, PBC::wall_edge_z()}, rotation_steps);
}

bool is_entrance_overhang_local(const Vec3& local_pos) {
    const float edge = PBC::plot_half();
    if (local_pos.z <= edge || local_pos.z > edge + PBC::CELL_SIZE) return false;
    // The point lies beyond the plot, so its column is looked up 0.05 inside the edge, where there
    // are cells.
    const int column = PBC::local_to_cell({local_pos.x, 0.0f, edge - 0.05f}).cell_x;
    return std::find(PBC::ENTRANCE_GATE_XS.begin(), PBC::ENTRANCE_GATE_XS.end(), column) != PBC::ENTRANCE_GATE_XS.end();
}

int stack_pick_priority(Id building_id) {
    const BuildingDef& d = def(building_id);
    // The order of the tests matters: a roof that also requires a floor still gets 40. Bare house
    // floors come last, so that what stands on them is picked first.
    if (d.role == BuildingRole::roof) return 40;
    if (d.requires_floor) return 30;
    return d.role == BuildingRole::house_floor ? 5 : 10;
}

bool needs_place_anchor_warning(Id building_id) {
    switch (def(building_id).role) {
    case BuildingRole::warehouse:
    case BuildingRole::silo:
    case BuildingRole::animal_pen:
    case BuildingRole::production:
    case BuildingRole::house:
    case BuildingRole::house_floor:
    case BuildingRole::generator:
    case BuildingRole::parking: return true;
    default: return false;
    }
}

Vec3 checkpoint_local_offset(Id building_id) {
    const BuildingDef& d = def(building_id);
    if (d.checkpoint_offset) return *d.checkpoint_offset;
    const bool at_the_door = d.role == BuildingRole::warehouse || d.role == BuildingRole::silo || d.role == BuildingRole::animal_pen;
    if (!at_the_door) return Vec3(0.0f);
    // Uses the unturned depth, because the offset is still in the building's own frame. A depth of
    // 3 cells puts the point 1.58 cells before the centre, just outside the footprint.
    return {0.0f, 0.0f, -(static_cast<float>(d.footprint_h) / 2 + 0.08f) * PBC::CELL_SIZE};
}

Vec3 truck_checkpoint_local_offset(Id building_id) {
    const BuildingDef& d = def(building_id);
    if (d.truck_checkpoint_offset) return *d.truck_checkpoint_offset;
    constexpr float TRUCK_DISTANCE = 2.8f;
    const Vec3 walk = checkpoint_local_offset(building_id);
    const Vec3 outward{walk.x, 0.0f, walk.z};
    // An offset near zero has no direction, and normalizing it would divide by zero, so the truck
    // goes towards negative z. Otherwise it stops 2.8 further out along the same line: a
    // checkpoint at z = -4 gives -6.8.
    if (glm::dot(outward, outward) < 0.0001f) return walk - Vec3(0.0f, 0.0f, TRUCK_DISTANCE);
    return walk + glm::normalize(outward) * TRUCK_DISTANCE;
}

Vec3 browse_checkpoint_local_offset(Id building_id) {
    const BuildingDef& d = def(building_id);
    return d.browse_checkpoint_offset ? *d.browse_checkpoint_offset : checkpoint_local_offset(building_id) + Vec3(2.4f, 0.0f, 0.0f);
}

Vec3 checkpoint_world_pos(Id building_id, int anchor_x, int anchor_y, const Vec3& plot_origin, int rotation_steps) {
    return world_pos(checkpoint_local_offset(building_id), building_id, anchor_x, anchor_y, plot_origin, rotation_steps);
}

Vec3 truck_checkpoint_world_pos(Id building_id, int anchor_x, int anchor_y, const Vec3& plot_origin, int rotation_steps) {
    return world_pos(truck_checkpoint_local_offset(building_id), building_id, anchor_x, anchor_y, plot_origin, rotation_steps);
}

Vec3 browse_checkpoint_world_pos(Id building_id, int anchor_x, int anchor_y, const Vec3& plot_origin, int rotation_steps) {
    return world_pos(browse_checkpoint_local_offset(building_id), building_id, anchor_x, anchor_y, plot_origin, rotation_steps);
}

}  // namespace BuildingCatalog
