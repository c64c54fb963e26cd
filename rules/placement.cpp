/*
 * Decides whether a building, tile, animal or implement may be put on a plot, and finds the
 * buildings whose points of use are near a player. The plot is only read: each check returns a
 * Verdict, where an empty one means yes and a text is the reason for the no. Checks run in order
 * and the first refusal is the one returned, so their order decides which message is shown.
 * Buildings come in by two ways, by cell with a story or at a free point with a yaw, and both make
 * a Building record of the candidate to compare with those that stand. Much of the work in either
 * way is done by the helpers at the top, which take the candidate and the standing ones in the
 * same form.
 */
#include "rules/placement.h"

#include <algorithm>
#include <cmath>

#include "base/flat.h"
#include "rules/building_diy.h"
#include "rules/building_doors.h"
#include "rules/implements.h"
#include "rules/item_lines.h"
#include "rules/plot_expansion.h"
#include "rules/plot_queries.h"

namespace Placement {
namespace {

using namespace BuildingCatalog;

// What is a building of its own, and not a part, a piece of furniture or a pavement.
bool has_own_walls(BuildingRole role) {
    // Roles missing here are left out of the warehouse distance rule in clear_of_warehouse,
    // whichever of the two buildings has them.
    return role == BuildingRole::warehouse || role == BuildingRole::silo || role == BuildingRole::animal_pen ||
        role == BuildingRole::production || role == BuildingRole::house || role == BuildingRole::generator;
}

// A role added here needs its own text in one_is_enough, which gives the power station's text to
// whatever is neither warehouse nor silo.
bool one_per_plot(BuildingRole role) {
    return role == BuildingRole::warehouse || role == BuildingRole::silo || role == BuildingRole::generator;
}

// Made from a text, a Verdict is a refusal; made empty, it is a yes. Callers test with ! and hand
// the refusal on unchanged.
constexpr Verdict OCCUPIED = "espacio ocupado", HAS_TREE = "cell has tree", LOCKED = "aún no desbloqueada",
                  NO_SUPPORT_BELOW = "necesita cimiento o piso DIY", NO_FOUNDATION_BELOW = "necesita cimiento debajo",
                  NO_FRAME = "acercá al marco de la puerta", SAME_THERE = "ya hay uno igual aquí", NOT_IN_BAG = "no tienes ese item",
                  NOT_YOURS = "no es tu parcela";

// The ground below an implement, however it is turned.
struct Lying {
    Vec2 middle, right, ahead;  // the latter two as long as half of it
};
// The box in the catalogue need not be centred on the implement's origin. With low (-1, -2) and
// high (1, 4) the middle is (0, 1) and the half size (1, 3), so the middle must be turned along
// with the rest before it is added to the place.
Lying lying(const FarmImplementCatalog::ImplementDef& def, Vec2 local, float rot_y) {
    const Vec2 middle = (def.low + def.high) / 2.0f, half = (def.high - def.low) / 2.0f;
    const Vec3 right = from_yaw(rot_y) * Vec3(1, 0, 0);
    // The second axis is the first one turned by a right angle on the ground, so the two stay
    // perpendicular at any yaw.
    const Vec2 x(right.x, right.z), z(-right.z, right.x);
    return {local + x * middle.x + z * middle.y, x * half.x, z * half.y};
}
// Some side of either has the other wholly beyond it.
bool apart(const Lying& a, const Lying& b) {
    // Two rectangles are apart exactly if one of their four side directions separates them. The
    // sides need not be of length one, since reach and gap grow by the same factor.
    for (const Vec2& side : {a.right, a.ahead, b.right, b.ahead}) {
        float reach = 0;
        for (const Vec2& half : {a.right, a.ahead, b.right, b.ahead}) reach += std::fabs(glm::dot(half, side));
        // Touching counts as apart. Two unturned boxes with a half width of 1 have a reach of 2
        // along that side: with their middles 2 m apart they pass, at 1.9 m this side doesn't
        // separate them.
        if (std::fabs(glm::dot(b.middle - a.middle, side)) >= reach) return true;
    }
    return false;
}

// Nothing grows, stands or is sown there. Cells off the grid are clear.
Verdict is_clear(const Property& plot, const CellRect& cells) {
    const auto inside = [&](const auto& thing) { return cells.has(thing.cell_x, thing.cell_y); };
    if (std::any_of(plot.trees.begin(), plot.trees.end(), inside)) return HAS_TREE;
    if (std::any_of(plot.animals.begin(), plot.animals.end(), inside)) return OCCUPIED;
    for (const Tile& tile : plot.tiles) {
        // Tiles of other layers don't matter here, as crops and soil are looked for on the ground
        // layer.
        if (tile.layer != TileLayer::ground || !inside(tile)) continue;
        // Asked before the soil test, so that a sown tile names its crop as the reason and not
        // just an occupied place.
        if (tile.crop_type || tile.crop_stage != CropStage::none) return "harvest crop first";
        if (tile.tile_id == PBC::TILE_SOIL) return OCCUPIED;
    }
    return {};
}

// A warehouse's room reaches a metre beyond its cells. Another building on the cells beside them would stand in it.
bool clear_of_warehouse(const Property& plot, const Building& placing) {
    // Compares two boxes by their centres: the half sizes of the warehouse's room and of the
    // other's cells are added, and the boxes overlap if the centres are nearer than that on both
    // axes.
    const auto stands_in = [](const Building& warehouse, const Building& other) {
        if (def(warehouse.building_id).role != BuildingRole::warehouse) return false;
        const auto center = [](const Building& building) {
            return PBC::cell_to_local(building.cell_x, building.cell_y) + footprint_center_offset(building.building_id, building.rotation);
        };
        const CellRect cells = footprint_cells(other);
        const Vec2 room = interior_half_extents(warehouse.building_id, warehouse.rotation) +
            Vec2(static_cast<float>(cells.w), static_cast<float>(cells.h)) * (PBC::CELL_SIZE / 2);
        const Vec3 apart = center(other) - center(warehouse);
        // Strictly less, so a building that just touches the room is accepted.
        return std::abs(apart.x) < room.x && std::abs(apart.z) < room.y;
    };
    // Tested both ways round, because the warehouse may be the one that stands there or the one
    // being placed.
    return !has_own_walls(def(placing.building_id).role) ||
        std::none_of(plot.buildings.begin(), plot.buildings.end(), [&](const Building& there) {
            return has_own_walls(def(there.building_id).role) && (stands_in(there, placing) || stands_in(placing, there));
        });
}

Verdict one_is_enough(BuildingRole role) {
    if (role == BuildingRole::warehouse) return "solo un almacén por parcela";
    return role == BuildingRole::silo ? "solo un silo por parcela" : "solo una estación eléctrica por parcela";
}

// Whether a building may share a cell with one that stands there. The first rule that applies decides.
bool allows_building_stack(const BuildingDef& existing, const BuildingDef& placing) {
    const bool on_foundation = existing.role == BuildingRole::foundation;
    const bool wall = placing.kit_piece == KitPiece::wall;
    const bool floor = placing.kit_piece == KitPiece::floor;
    const bool roof = placing.role == BuildingRole::roof;
    const bool existing_stairs = existing.role == BuildingRole::stairs;
    const bool placing_stairs = placing.role == BuildingRole::stairs;

    // Comes first, so that a piece made for a tropical floor isn't refused on it by a later rule.
    if (placing.requires_floor && existing.role == BuildingRole::house_floor) return true;
    // Has to come before the last rule, which would let a freely placed roof in on top of another.
    if (roof && existing.role == BuildingRole::roof) return false;
    // A roof goes over walls and floors, and over what stands between them.
    const bool under_roof = existing.stack_group == StackGroup::tropical || existing.role == BuildingRole::decor ||
        existing.role == BuildingRole::light || existing.role == BuildingRole::plant || existing.role == BuildingRole::furniture;
    if (roof && under_roof) return true;
    // A foundation carries walls, floors, roofs and the rest of the DIY kit. Other things on a
    // foundation go on to the rules below.
    if (on_foundation && (wall || floor || roof || placing.stack_group == StackGroup::diy)) return true;
    // Settles whatever needs DIY support and has come this far, so that such a piece doesn't reach
    // the generous rules further down.
    if (placing.requires_diy_support) return on_foundation || existing.kit_piece == KitPiece::floor;
    // A wall is refused over stairs and the like here; ground_under makes the exception for a wall
    // that keeps clear of them.
    if (existing.requires_diy_support && wall) return false;

    const bool same_kit = existing.stack_group != StackGroup::none && existing.stack_group == placing.stack_group;
    // Within one kit, exactly one of the two must be stairs, and neither may be a wall. Two
    // stairs, or two pieces without stairs, get no leave from this rule.
    if (same_kit && !wall && existing.kit_piece != KitPiece::wall && existing_stairs != placing_stairs) return true;
    if (existing_stairs && existing.placement_mode == PlaceMode::free) return true;
    if (is_interior_host(existing) && is_interior_placeable(placing)) return true;
    // Small things and freely placed ones may share with whatever the rules above haven't refused.
    // For the rest the answer is no.
    return placing.role == BuildingRole::decor || placing.role == BuildingRole::light || placing.role == BuildingRole::plant ||
        placing.role == BuildingRole::furniture || placing.placement_mode == PlaceMode::free;
}

// A wall on a neighbouring foundation's edge, or a floor that reaches out above, leaves room for a foundation below. Older
// records have no height: those stand on whatever there is.
bool stands_over_foundation(const Building& piece, const BuildingDef& existing) {
    // A height of zero or less is taken as no height recorded. The centimetre of slack lets a
    // piece count that stands right on top of a foundation but was rounded down a little.
    return existing.stack_group == StackGroup::diy && (piece.pos_y <= 0 || piece.pos_y > DIY_FOUNDATION_HEIGHT - 0.01f);
}

// Which cells of a footprint are covered, one bit each in their order.
using CellBits = uint32_t;
// Each cell of the largest footprint needs its own bit: 5 by 5 takes 25 and fits, 6 by 6 would
// take 36 and push cells out of the number.
static_assert(MAX_FOOTPRINT * MAX_FOOTPRINT <= 32);

// The bits follow the order in which a CellRect is walked. If just the second cell of a footprint
// is covered, the result is binary 10. cells_accept shifts its own bit in the same walk, so the
// two must stay alike.
CellBits bits_of(const CellRect& footprint, const CellRect& covering) {
    CellBits bits = 0, bit = 1;
    for (const Cell cell : footprint) {
        if (covering.has(cell.cell_x, cell.cell_y)) bits |= bit;
        bit <<= 1;
    }
    return bits;
}

// What stands under a new building, gathered in one walk over the plot.
struct Ground {
    bool may_stack = true;
    CellBits floored = 0;      // by a tropical floor
    CellBits diy_support = 0;  // by foundations and cozy floors
};

// The bits are collected over all buildings, as several floors may cover a footprint together. A
// single building that may not share is enough to clear may_stack.
Ground ground_under(const Property& plot, const CellRect& footprint, const BuildingDef& placing, int rotation) {
    // Stands in for the wall being placed, as a list of one, when it is tested against stairs that
    // are already there.
    const Building placed{.building_id = placing.id, .cell_x = footprint.x, .cell_y = footprint.y, .rotation = rotation};
    Ground ground;
    for (const Building& building : plot.buildings) {
        if (!may_cover(building, footprint)) continue;
        const CellRect covering = footprint_cells(building);
        if (!covering.overlaps(footprint)) continue;
        const BuildingDef& existing = def(building.building_id);
        const bool floor = existing.kit_piece == KitPiece::floor;
        if (existing.role == BuildingRole::house_floor) ground.floored |= bits_of(footprint, covering);
        if (existing.role == BuildingRole::foundation || floor) ground.diy_support |= bits_of(footprint, covering);
        const bool floor_on_floor = floor && placing.kit_piece == KitPiece::floor;  // stories are told apart by height
        // Stairs leave a wall its edge as a wall leaves them their place, whichever comes first.
        const bool wall_beside_stairs = placing.kit_piece == KitPiece::wall && existing.requires_diy_support &&
            diy_stairs_clear_of_walls({&placed, 1}, {building.pos_x, building.pos_y, building.pos_z}, existing.id, building.rot_y);
        // Lets a foundation be slid in later under DIY pieces that stand high enough, which the
        // stacking rules see only in the other order.
        const bool below = placing.role == BuildingRole::foundation && stands_over_foundation(building, existing);
        // Any one of the three exceptions is enough; without them the general stacking rule
        // decides.
        if (!floor_on_floor && !wall_beside_stairs && !below && !allows_building_stack(existing, placing)) ground.may_stack = false;
    }
    return ground;
}

bool borders_house_floor(const Property& plot, Cell cell) {
    // Neighbours across an edge count, those at a corner don't.
    static constexpr Cell STEPS[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};
    return std::any_of(plot.buildings.begin(), plot.buildings.end(), [&](const Building& building) {
        return std::any_of(std::begin(STEPS), std::end(STEPS), [&](Cell step) {
            return cell_in_building(building, cell.cell_x + step.cell_x, cell.cell_y + step.cell_y) &&
                def(building.building_id).role == BuildingRole::house_floor;
        });
    });
}

// On either side of a wall's edge, not merely near it.
bool floor_beside(Buildings buildings, Cell cell, int rotation, float height) {
    // An edge belongs to two cells, so a floor on either side of it will do, if its height is
    // within half a wall of the one asked for.
    const Cell beyond = across(cell.cell_x, cell.cell_y, rotation);
    return std::any_of(buildings.begin(), buildings.end(), [&](const Building& floor) {
        return is_diy_floor(floor.building_id) && std::abs(floor.pos_y - height) < DIY_WALL_HEIGHT / 2 &&
            (cell_in_building(floor, cell.cell_x, cell.cell_y) || cell_in_building(floor, beyond.cell_x, beyond.cell_y));
    });
}

// One wall a story on each edge; whichever is missing may be put back.
Verdict wall_fits_story(Buildings buildings, Cell cell, int rotation, int story) {
    // Stories are told apart by height, with half a wall of tolerance. Take a wall whose top is
    // one wall height above the ground: for a new foot on the ground it takes the place, for a
    // foot at its top it is the one that carries.
    const float foot = diy_wall_foot_y_at_story(buildings, cell.cell_x, cell.cell_y, rotation, story);
    // The lowest story needs no wall below it, so it starts out as carried; cells_accept looks
    // after its foundation.
    bool taken = false, carried = story == 0;
    for (const Building& wall : buildings) {
        if (!diy_wall_covers_edge(wall, cell.cell_x, cell.cell_y, rotation)) continue;
        const float top = diy_wall_top_y_effective(wall, buildings) - foot;
        taken = taken || std::abs(top - DIY_WALL_HEIGHT) < DIY_WALL_HEIGHT / 2;
        carried = carried || std::abs(top) < DIY_WALL_HEIGHT / 2;
    }
    // Asked before the gaps are looked at, so a full edge gets the message about the limit and not
    // that the place is occupied.
    if (diy_wall_story_count(buildings, cell.cell_x, cell.cell_y, rotation) >= DIY_MAX_STORIES) return "máximo 4 pisos de pared";
    if (taken) return OCCUPIED;
    if (carried) return {};
    // Without a wall below, an upper wall can still stand on a floor: the cell must have one for
    // this story, and one must lie beside the edge at the height of the foot.
    if (!diy_floor_covers_story(buildings, cell.cell_x, cell.cell_y, story)) return "elegí el piso correcto para esa pared";
    return floor_beside(buildings, cell, rotation, foot) ? Verdict() : NO_SUPPORT_BELOW;
}

Verdict floor_fits_story(Buildings buildings, Cell cell, Id floor, int story) {
    const Vec3 center = PBC::cell_to_local(cell);
    // The height the floor would get is worked out first. A floor within half a wall of it is on
    // the same story and in the way; floors of other stories pass.
    const float height = diy_floor_place_y_at(buildings, {center.x, center.z}, story);
    const auto there = std::find_if(buildings.begin(), buildings.end(), [&](const Building& building) {
        return cell_in_building(building, cell.cell_x, cell.cell_y) && is_diy_floor(building.building_id) &&
            std::abs(building.pos_y - height) < DIY_WALL_HEIGHT / 2;
    });
    if (there == buildings.end()) return {};
    return there->building_id == floor ? SAME_THERE : OCCUPIED;
}

// Every cell the building covers on the grid, by the rules that look at one cell after the other.
Verdict cells_accept(const Property& plot, const CellRect& footprint, const BuildingDef& placing, int rotation, int story) {
    // The plot is walked once for the whole footprint; the loop below then reads from the bits
    // what lies under each cell.
    const Ground ground = ground_under(plot, footprint, placing, rotation);
    if (!ground.may_stack) return OCCUPIED;
    constexpr Verdict NO_PLATFORM = "necesita piso tropical primero";
    const bool stairs = placing.role == BuildingRole::stairs;
    bool stairs_reach_a_floor = false;
    CellBits bit = 1;
    for (const Cell cell : footprint) {
        // Taken and shifted before the cells off the grid are skipped, or the bits of the later
        // cells would be those of their neighbours.
        const CellBits here = bit;
        bit <<= 1;
        if (!PBC::is_valid_cell(cell)) continue;
        if (placing.kit_piece == KitPiece::wall)
            if (const Verdict wall = wall_fits_story(plot.buildings, cell, rotation, story); !wall) return wall;
        if (placing.kit_piece == KitPiece::floor)
            if (const Verdict floor = floor_fits_story(plot.buildings, cell, placing.id, story); !floor) return floor;
        // Each cell on the grid needs its own support. A piece of two cells with a foundation
        // under one of them is refused.
        if (placing.requires_diy_support && !(ground.diy_support & here)) return NO_SUPPORT_BELOW;
        if (!placing.requires_floor || (ground.floored & here)) continue;
        if (!stairs) return NO_PLATFORM;
        // Stairs lead up to a platform from outside: one of their cells without a floor has to
        // border on one. Other pieces that require a floor were refused above at the first bare
        // cell.
        stairs_reach_a_floor = stairs_reach_a_floor || borders_house_floor(plot, cell);
    }
    return !stairs || !placing.requires_floor || stairs_reach_a_floor ? Verdict() : NO_PLATFORM;
}

bool in_bounds(const BuildingDef& placing, const Vec3& local_pos, float rot_y) {
    // Pieces with an overhang may have their point beyond the plot's edge, if the middle of their
    // leaf is where an entrance may reach out.
    if (placing.edge_overhang) {
        const float edge = PBC::plot_half();
        if (std::abs(local_pos.x) <= edge && std::abs(local_pos.z) <= edge) return true;
        const Vec2 middle = leaf_middle_xz(placed_free(local_pos, placing.id, rot_y));
        return is_entrance_overhang_local({middle.x, local_pos.y, middle.y});
    }
    // The half size of the turned piece is taken off, so that its whole body stays inside. With a
    // plot half of 10 m and a piece half of 1 m the point may go to 9.001 m; the millimetre is for
    // rounding.
    const Vec2 room = Vec2(PBC::plot_half() + 0.001f) - free_place_half_xz(placing.id, rot_y);
    return std::abs(local_pos.x) <= room.x && std::abs(local_pos.z) <= room.y;
}

Verdict height_ok(const Property& plot, const BuildingDef& placing, const Vec3& local_pos, int story) {
    const Vec2 xz{local_pos.x, local_pos.z};
    float floor = local_pos.y;  // frames and doors hang where their socket is
    if (placing.ground_foot) {
        floor = support_ground_y_at(plot.tiles, xz);
    } else if (placing.requires_diy_support) {
        floor = diy_support_y_at_story(plot.buildings, xz, story);
        // A negative height means that no support was found for that story.
        if (floor < 0.0f) return NO_FOUNDATION_BELOW;
    } else if (placing.kit_piece != KitPiece::door_frame && placing.kit_piece != KitPiece::door) {
        // The lower of the two floors counts, so a piece may stand on either of them.
        floor = std::min(support_floor_y_at(plot.buildings, plot.tiles, xz), free_floor_y_at(plot.buildings, plot.tiles, xz, story));
    }
    // Two centimetres of slack: over a floor at 3 m, a piece at 2.98 m still passes.
    const float lowest = floor - 0.02f;
    // The larger of the two is compared, so that a floor which itself lies above the limit is
    // reported as too high even if the piece is below it.
    if (std::max(local_pos.y, lowest) > max_place_y_at(plot.buildings, xz, placing.id, story)) return "demasiado alto";
    return local_pos.y >= lowest ? Verdict() : "invalid place";
}

// Lamps keep their cells clear above; a pergola may stand right beside the house.
bool lies_over(const Building& slab, const Building& thing) {
    // Other things than decor are compared by whole cells. Decor goes by its real body against a
    // square of one cell around the slab's middle, which is what lets it stand close by.
    if (def(thing.building_id).role != BuildingRole::decor) return footprint_cells(thing).overlaps(footprint_cells(slab));
    const Vec2 apart = glm::abs(building_local_center_xz(thing) - building_local_center_xz(slab));
    const Vec2 reach = body_half_xz(thing.building_id, building_yaw_deg(thing)) + PBC::CELL_SIZE / 2;
    return apart.x < reach.x && apart.y < reach.y;
}

// Something tall under a floor or ceiling would stick out of it.
bool pierces(const Building& tall, const Building& over) {
    // A slab less than this above the foot is what the thing stands on, not a ceiling.
    constexpr float FOOT_M = 0.5f;
    const KitPiece piece = def(over.building_id).kit_piece;
    const float above = over.pos_y - tall.pos_y;
    // A thing 2.5 m tall is pierced by a slab 2.2 m above its foot, but not by one at 0.4 m or at
    // 2.5 m. Both ways of placing use this, with the new piece as the slab or as the tall one.
    return above > FOOT_M && above < def(tall.building_id).tall_m && (piece == KitPiece::floor || piece == KitPiece::ceiling) &&
        lies_over(over, tall);
}

float reach_of(const BuildingDef& building, float reach) {
    // These are least values and not fixed ones: a given reach of 1.5 m becomes 3 m at a parking
    // lot and 2 m at a craft station, while 4 m stays as it is.
    if (building.role == BuildingRole::parking) return std::max(reach, 3.0f);
    return building.craft_station != CraftStation::none ? std::max(reach, 2.0f) : reach;
}

Checkpoint checkpoint_of(const Building& building) {
    const BuildingDef& record = def(building.building_id);
    // The craft station is asked before the role, so a pot or sewing place is known by its craft
    // whatever role it has.
    if (record.craft_station == CraftStation::pot) return Checkpoint::craft_pot;
    if (record.craft_station == CraftStation::sewing) return Checkpoint::craft_sewing;
    switch (record.role) {
    case BuildingRole::warehouse: return Checkpoint::storage;
    case BuildingRole::silo: return Checkpoint::silo;
    case BuildingRole::light: return Checkpoint::power;
    case BuildingRole::parking: return Checkpoint::parking;
    case BuildingRole::production: return building.building_id == id("building_windmill_l1") ? Checkpoint::mill : Checkpoint::none;
    // A pen has a point of use only while it is damaged. At full durability it gives none, and so
    // drops out of checkpoint_buildings.
    case BuildingRole::animal_pen: return building.durability < 100 ? Checkpoint::repair : Checkpoint::none;
    default: return Checkpoint::none;
    }
}

// Stores and mills are used from their rings: whoever can't step there has lost his stock. In a warehouse the way there
// stays free, too, or nobody in the room would see the ring. Paths lie below one.
bool bars_store(const Building& thing, const Building& store) {
    constexpr float RING_M = 0.45f, WAY_M = 1.5f, STEP_M = 0.5f;
    const Checkpoint use = checkpoint_of(store);
    if (use != Checkpoint::storage && use != Checkpoint::silo && use != Checkpoint::mill) return false;
    const BuildingDef& body = def(thing.building_id);
    // What is walked over or has no body can't shut anybody out.
    if (body.decor_cat == DecorCat::paths || body.decor_cat == DecorCat::floors || body.collision == BuildingCollision::none) return false;
    const Vec2 half{body.place_half_w, body.place_half_d};
    const auto covers = [&](const Vec3& ring, float ahead) {
        // The ring is given in the store's own frame, so it is turned with the store and moved to
        // its middle.
        const Vec2 place = building_local_center_xz(store) + rotate_offset_xz({ring.x, ring.z + ahead}, store.rotation);
        // Turned back by the thing's yaw, the point can be compared with a plain upright
        // rectangle, however the thing stands.
        const Vec2 away = rotate_offset_xz_deg(place - building_local_center_xz(thing), -building_yaw_deg(thing));
        // The distance from the ring's middle to the rectangle, zero inside it. With halves of (1,
        // 1) and a point at (1.2, 0.1) it is 0.2 m, which is less than the ring's radius, so the
        // ring is covered.
        return glm::length(glm::max(glm::abs(away) - half, Vec2(0))) < RING_M;
    };
    const Vec3 ring = checkpoint_local_offset(store.building_id);
    // For a warehouse four places are tried, at 0, 0.5, 1 and 1.5 m ahead; for the others just the
    // ring itself.
    for (float ahead = 0; ahead <= (use == Checkpoint::storage ? WAY_M : 0); ahead += STEP_M)
        if (covers(ring, ahead)) return true;
    // Warehouses and silos have a second ring for browsing, which must stay free as well.
    return use != Checkpoint::mill && covers(browse_checkpoint_local_offset(store.building_id), 0);
}

}  // namespace

// An admin places without having the item in his bag.
bool has_place_stock(const PlayerView& player, Id item_id) { return player.is_admin || player.has_item(item_id); }

// Goes by the role and not by the id, so another model of the same kind counts, too.
Verdict only_one(const Property& plot, Id building_id) {
    const BuildingRole role = def(building_id).role;
    return one_per_plot(role) && PlotQueries::has_building(plot, role) ? one_is_enough(role) : Verdict();
}

int64_t useful_more(const Property& plot, std::span<const ItemLine> bag, Id building_id) {
    // Parking lots have a limit of their own here, which only_one doesn't know.
    constexpr int64_t MOST_PARKING_LOTS = 2;
    const BuildingRole role = def(building_id).role;
    const int64_t most = role == BuildingRole::parking ? MOST_PARKING_LOTS : one_per_plot(role) ? 1 : INT64_MAX;
    if (most == INT64_MAX) return most;
    const auto stands = [&](const Building& building) { return building.building_id == building_id; };
    // What is in the bag counts like what stands. With one parking lot carried and none built, one
    // more is of use; whoever has more than the limit gets zero and not a negative number.
    return std::max<int64_t>(0, most - item_qty(bag, building_id) - std::count_if(plot.buildings.begin(), plot.buildings.end(), stands));
}

Verdict has_use_for(const Property& plot, std::span<const ItemLine> bag, Id building_id, int64_t more) {
    // Roles without a limit give INT64_MAX and always pass, so below this line there are just
    // parking lots and the roles that one_is_enough has a text for.
    if (more <= useful_more(plot, bag, building_id)) return {};
    const BuildingRole role = def(building_id).role;
    return role == BuildingRole::parking ? "máximo 2 estacionamientos por cuenta" : one_is_enough(role);
}

Verdict can_place_building_at(const Property& plot, const PlayerView& player, int cell_x, int cell_y, Id building_id, int rotation,
                              int story) {
    const BuildingDef& placing = def(building_id);
    if (!has_place_stock(player, building_id)) return NOT_IN_BAG;
    const bool free = placing.placement_mode == PlaceMode::free;
    // By cells a building must be allowed in the yard; in free mode it is enough if it is allowed
    // inside a house.
    if (!(placing.place_zones & (free ? ZONE_PLOT_YARD | ZONE_HOUSE_INTERIOR : ZONE_PLOT_YARD)))
        return "colocá dentro de una casa (modo libre)";
    if (const Verdict single = only_one(plot, building_id); !single) return single;

    const CellRect footprint = footprint_cells(building_id, cell_x, cell_y, rotation);
    // Tells a footprint wholly off the grid from one that merely sticks out, which gets its own
    // message in the loop.
    if (!footprint.overlaps({0, 0, PBC::GRID_CELLS, PBC::GRID_CELLS})) return "fuera de la parcela";
    const PlotExpansion::CellSet unlocked = PlotExpansion::unlocked_set(plot);
    for (const Cell cell : footprint) {
        // Just pieces with an overhang may have cells off the grid. Those cells can't be unlocked,
        // so the next test skips them.
        if (!PBC::is_valid_cell(cell) && !placing.edge_overhang) return "no cabe en la parcela";
        if (PBC::is_valid_cell(cell) && !unlocked.has(cell.cell_x, cell.cell_y)) return LOCKED;
    }
    if (const Verdict clear = is_clear(plot, footprint); !clear) return clear;
    if (const Verdict cells = cells_accept(plot, footprint, placing, rotation, story); !cells) return cells;
    if (placing.kit_piece == KitPiece::floor || placing.kit_piece == KitPiece::ceiling) {
        // Needs the height that the slab would get on its story, since pierces compares heights.
        const Building over = placed_at(plot, cell_x, cell_y, building_id, rotation, story);
        if (std::any_of(plot.buildings.begin(), plot.buildings.end(), [&](const Building& b) { return pierces(b, over); })) return OCCUPIED;
    }
    // Has no height or free position: the checks that use it go by its cells and quarter turns.
    const Building record{.building_id = building_id, .cell_x = cell_x, .cell_y = cell_y, .rotation = rotation};
    if (!clear_of_warehouse(plot, record)) return "muy cerca del almacén";
    // Looks at things already placed freely that would lie on the rings of the store being placed.
    // The other order is checked in can_place_building_free.
    if (std::any_of(plot.buildings.begin(), plot.buildings.end(),
                    [&](const Building& b) { return has_free_position(b) && bars_store(b, record); }))
        return OCCUPIED;
    if (!placing.requires_diy_walls) return {};
    // The middle of the footprint and not of the anchor cell, which differ when the footprint is
    // larger than one cell.
    const Vec3 center = PBC::cell_to_local(cell_x, cell_y) + footprint_center_offset(building_id, rotation);
    return carries_ceiling(plot.buildings, {center.x, center.z}) ? Verdict() : "necesita una pared cerca";
}

Verdict can_place_building_free(const Property& plot, const PlayerView& player, const Vec3& local_pos, Id building_id, float rot_y,
                                int story) {
    const BuildingDef& placing = def(building_id);
    const Buildings buildings = plot.buildings;
    // Made before the checks, as several of them compare cells, yaw and position of a whole record
    // with the standing buildings.
    const Building record = placed_free(local_pos, building_id, rot_y);
    if (placing.placement_mode != PlaceMode::free) return "invalid place";
    if (!has_place_stock(player, building_id)) return NOT_IN_BAG;
    if (!player.owns(plot)) return NOT_YOURS;
    // A house door is settled here, by its opening alone. The rules on bounds, height and ground
    // that follow are for things that stand on their own.
    if (placing.house_door && !placing.requires_door_frame) {
        if (opening_taken(buildings, record)) return "ya hay una puerta aquí";
        if (local_pos.y > placing.max_place_y || !house_door_place_ok(buildings, local_pos)) return "apuntá al hueco de la puerta";
        return {};
    }
    if (!in_bounds(placing, local_pos, rot_y)) return "no cabe en la parcela";
    if (const Verdict height = height_ok(plot, placing, local_pos, story); !height) return height;
    if (std::any_of(buildings.begin(), buildings.end(), [&](const Building& b) { return pierces(record, b); })) return "no cabe bajo techo";
    if (!free_same_mesh_ok(buildings, building_id, local_pos)) return SAME_THERE;  // of a double click
    if (opening_taken(buildings, record)) return OCCUPIED;
    // The new thing against every store that stands, so that its rings stay within reach.
    if (std::any_of(buildings.begin(), buildings.end(), [&](const Building& b) { return bars_store(record, b); })) return OCCUPIED;

    // Goods for the warehouse are decided within this block; they don't get to the rules for
    // houses and yard.
    if (placing.place_zones & ZONE_WAREHOUSE_INTERIOR) {
        if (!point_in_any_warehouse(buildings, local_pos)) return "necesitas un almacén";
        return warehouse_fits_furniture(buildings, local_pos, building_id, rot_y) ? Verdict() : OCCUPIED;
    }
    // Worked out here but reported later, after the zone, so that a door in the wrong zone is told
    // about the zone first.
    const bool hangs_nowhere = placing.requires_door_frame && !near_door_frame(buildings, local_pos, building_id);
    // Inside a room its own furniture rules apply in place of those for stairs and for what grows
    // in the yard.
    if (point_in_any_interior(buildings, local_pos)) {
        if (!(placing.place_zones & ZONE_HOUSE_INTERIOR)) return "va fuera de las casas listas";
        if (hangs_nowhere) return NO_FRAME;
        return interior_fits_furniture(buildings, local_pos, building_id, rot_y) ? Verdict() : OCCUPIED;
    }
    if (!(placing.place_zones & ZONE_PLOT_YARD)) return "colocá dentro de una casa (modo libre)";
    if (hangs_nowhere) return NO_FRAME;
    if (placing.requires_diy_support && !diy_stairs_footing_ok(buildings, local_pos, building_id, rot_y)) return NO_FOUNDATION_BELOW;
    if (placing.requires_diy_support && !diy_stairs_clear_of_walls(buildings, local_pos, building_id, rot_y))
        return "muy cerca de la pared";
    const int rotation = quarter_turns_of_yaw(rot_y);
    // Trees, animals and crops are kept by cell, so the free position and yaw are turned into the
    // cells they cover before is_clear can look.
    const Cell anchor = footprint_anchor_cell(building_id, PBC::local_to_cell(local_pos), rotation);
    return is_clear(plot, footprint_cells(building_id, anchor.cell_x, anchor.cell_y, rotation));
}

Verdict can_place_tile_at(const Property& plot, const PlayerView& player, int cell_x, int cell_y, Id tile_id) {
    if (std::find(PBC::BUILD_ITEMS.begin(), PBC::BUILD_ITEMS.end(), tile_id) == PBC::BUILD_ITEMS.end()) return "unknown tile";
    if (!has_place_stock(player, tile_id)) return NOT_IN_BAG;
    if (!player.owns(plot)) return NOT_YOURS;
    if (!PBC::is_valid_cell(cell_x, cell_y)) return "invalid cell";
    if (!PlotExpansion::is_cell_unlocked(plot, cell_x, cell_y)) return LOCKED;
    // Just a tile on the same layer is in the way; one on another layer may share the cell.
    if (PlotQueries::get_tile_layer(plot, cell_x, cell_y, PBC::tile_layer(tile_id))) return "cell layer occupied";
    if (PlotQueries::get_tree_at(plot, cell_x, cell_y)) return HAS_TREE;
    // Animals and buildings block a tile of any layer.
    const bool taken = PlotQueries::get_animal_at(plot, cell_x, cell_y) || PlotQueries::building_at_cell(plot, cell_x, cell_y);
    return taken ? OCCUPIED : Verdict();
}

bool has_home_for(const Property& plot, std::span<const ItemLine> bag, Id animal_id) {
    // Starts below zero by the animals already carried. With two carried, one place free in a pen
    // and a packed pen of two slots, it ends at -2 + 1 + 2 = 1, so one more has a home.
    int64_t room = -item_qty(bag, animal_id);  // those that he carries move in first
    // Each pen counts for zero at least, so one that is overfull takes no room away from the
    // others.
    for (const Building& pen : plot.buildings)
        if (accepts_animal(pen.building_id, animal_id))
            room += std::max(0, PlotQueries::pen_capacity(plot, pen) - PlotQueries::count_animals_in_pen_building(plot, pen));
    for (const ItemLine& line : bag)
        if (accepts_animal(line.item_id, animal_id)) room += line.qty * def(line.item_id).animal_slots;
    // Strictly more than zero, since zero means the animals already carried fill the last place.
    return room > 0;
}

Verdict can_place_animal_at(const Property& plot, const PlayerView& player, int cell_x, int cell_y, Id animal_id) {
    if (!has_place_stock(player, animal_id)) return NOT_IN_BAG;
    if (!PlotExpansion::is_cell_unlocked(plot, cell_x, cell_y)) return LOCKED;
    // Pens are looked up by animal as well as by cell. The pointer leads into the plot's own list
    // of buildings.
    const Building* pen = PlotQueries::pen_at_cell(plot, cell_x, cell_y, animal_id);
    if (!pen) return "coloca el animal dentro de un corral construido";
    if (pen->durability <= 0) return "corral dañado — repara con martillo";
    if (!accepts_animal(pen->building_id, animal_id)) return "este edificio no acepta ese animal";
    // The whole pen is asked before the single cell, so the advice to try another cell is given
    // only while the pen has room.
    if (PlotQueries::count_animals_in_pen_building(plot, *pen) >= PlotQueries::pen_capacity(plot, *pen)) return "corral lleno";
    const bool room = PlotQueries::count_animals_at_cell(plot, cell_x, cell_y) < def(pen->building_id).animals_per_cell;
    return room ? Verdict() : "celda llena — probá otra del patio";
}

Building placed_at(const Property& plot, int cell_x, int cell_y, Id building_id, int rotation, int story) {
    // Keeps the lowest two bits, which brings any number of quarter turns into 0 to 3: 5 becomes
    // 1, and -1 becomes 3.
    Building building{.building_id = building_id, .cell_x = cell_x, .cell_y = cell_y, .rotation = rotation & 3};
    // The other fields must be set before, since kit_foot_y works the height out from the record.
    // It isn't allowed to go below the ground.
    building.pos_y = std::max(kit_foot_y(plot.buildings, plot.tiles, building, story), 0.0f);
    return building;
}

Building placed_free(const Vec3& local_pos, Id building_id, float rot_y) {
    // The quarter turns come from the same yaw that is stored, so cells and body are turned alike.
    const float yaw = positive_mod(rot_y, 360.0f);
    const int rotation = quarter_turns_of_yaw(yaw);
    // The cells under it, whatever the client says: foundations carry by their cells.
    const Cell under = PBC::local_to_cell(local_pos);
    // A point beyond the edge, as with an overhanging piece, is given the nearest cell on the
    // grid: column -1 becomes 0. The position itself stays as it was given.
    const Cell anchor = footprint_anchor_cell(
        building_id, {std::clamp(under.cell_x, 0, PBC::GRID_CELLS - 1), std::clamp(under.cell_y, 0, PBC::GRID_CELLS - 1)}, rotation);
    return {.building_id = building_id,
            .cell_x = anchor.cell_x,
            .cell_y = anchor.cell_y,
            .rotation = rotation,
            .pos_x = local_pos.x,
            .pos_y = local_pos.y,
            .pos_z = local_pos.z,
            .rot_y = yaw};
}

Verdict can_place_implement(const Property& plot, Vec2 local, Id implement, float rot_y) {
    const FarmImplementCatalog::ImplementDef* def = FarmImplementCatalog::built_in(implement);
    if (!def) return "unknown implement";
    if (std::max(std::fabs(local.x), std::fabs(local.y)) > PBC::plot_half()) return "fuera de la parcela";
    const Lying here = lying(*def, local, rot_y);
    // Parked implements that the catalogue doesn't know have no size to compare and are passed
    // over.
    for (const Implement& parked : plot.implements)
        if (const auto* other = FarmImplementCatalog::built_in(parked.implement_id))
            if (!apart(here, lying(*other, {parked.x, parked.z}, parked.rot_y))) return OCCUPIED;
    return {};
}

Vec3 building_interact_world_pos(const Vec3& plot_origin, const Building& building) {
    // A building known just by its cell is turned in quarter steps; one with a free position uses
    // that position and its exact yaw. In the second case the height comes from the offset, not
    // from the building.
    if (building.place_uid <= 0 && !has_free_position(building)) {
        return checkpoint_world_pos(building.building_id, building.cell_x, building.cell_y, plot_origin, building.rotation);
    }
    const Vec3 offset = checkpoint_local_offset(building.building_id);
    const Vec2 turned = rotate_offset_xz_deg({offset.x, offset.z}, building_yaw_deg(building));
    return plot_origin + Vec3(building.pos_x + turned.x, offset.y, building.pos_z + turned.y);
}

// The nearest comes first. The pointers lead into the plot's list of buildings and hold only as
// long as that list is left alone.
std::vector<const Building*> checkpoint_buildings(const Property& plot, const Vec3& plot_origin, const Vec3& world_pos, float reach) {
    std::vector<std::pair<float, const Building*>> near;
    for (const Building& building : plot.buildings) {
        if (checkpoint_of(building) == Checkpoint::none) continue;
        // Measured on the ground, without regard to height.
        float distance = flat_distance(building_interact_world_pos(plot_origin, building), world_pos);
        bool reached = distance <= reach_of(def(building.building_id), reach);
        if (def(building.building_id).craft_station != CraftStation::none) {
            // Whoever touches a pot is at it, from whichever side.
            const Vec2 middle = building_local_center_xz(building);
            const float to_middle = flat_distance(plot_origin + Vec3(middle.x, 0, middle.y), world_pos);
            // To the middle the given reach counts as it is, without the larger least value that
            // reach_of grants to the ring.
            reached = reached || to_middle <= reach;
            // The shorter of the two ways is used for the order, so a pot that one touches isn't
            // put behind a building whose ring is a bit closer than the pot's.
            distance = std::min(distance, to_middle);
        }
        if (reached) near.emplace_back(distance, &building);
    }
    // Stable, so buildings equally far away stay in the plot's order and the nearest one is the
    // same at each call.
    std::stable_sort(near.begin(), near.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    std::vector<const Building*> buildings;
    for (const auto& [distance, building] : near) buildings.push_back(building);
    return buildings;
}

const Building* nearest_checkpoint_building(const Property& plot, const Vec3& plot_origin, const Vec3& world_pos, float reach) {
    const auto near = checkpoint_buildings(plot, plot_origin, world_pos, reach);
    return near.empty() ? nullptr : near.front();
}

// Returns whatever use the nearest building has, not just storage: beside a damaged pen the answer
// is repair, even with a silo a little farther off.
Checkpoint storage_checkpoint_near(const Property& plot, const Vec3& plot_origin, const Vec3& world_pos, float reach) {
    const Building* building = nearest_checkpoint_building(plot, plot_origin, world_pos, reach);
    return building ? checkpoint_of(*building) : Checkpoint::none;
}

}  // namespace Placement
