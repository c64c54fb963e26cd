// Questions about what stands on a plot, answered from the mirror and the rules.
#include "base/time.h"
#include "rules/building_place.h"
#include "rules/freshness.h"
#include "rules/growth.h"
#include "rules/land.h"
#include "rules/plot_expansion.h"
#include "rules/plot_queries.h"
#include "rules/progression.h"
#include "rules/truck_cargo.h"
#include "session/game_net.h"
#include "session/held_plot.h"
#include "session/plot_mirror.h"
#include "session/plots.h"
#include "session/profile.h"
#include "session/world.h"

#include <algorithm>

namespace {

// Turns the buildings' tier into text, because get_plot_facility puts it in the same field as the
// record's own cold_tier.
std::string cold_tier_of(const std::vector<Building>& buildings) {
    const FridgeTier tier = Freshness::cold_of(buildings);
    return tier == FridgeTier::days ? "days" : tier == FridgeTier::hours ? "hours" : "";
}

// Of equally near buildings the later one counts, and one exactly at the reach as well.
template <class PointOf>
Facility nearest_store(const std::vector<Building>& buildings, const Vec3& world_pos, float reach, PointOf point_of) {
    Facility nearest = Facility::none;
    // Distances stay squared, so no root is taken: with a reach of 3 the limit starts at 9, a
    // store 2 away in x and 2 in z gives 8 and passes, and from then on 8 is the limit.
    float best = reach * reach;
    for (const Building& building : buildings) {
        const BuildingRole role = BuildingCatalog::def(building.building_id).role;
        if (role != BuildingRole::warehouse && role != BuildingRole::silo) continue;
        // Only x and z count below, so a difference in height never puts a store out of reach.
        const Vec3 away = point_of(building) - world_pos;
        const float distance = away.x * away.x + away.z * away.z;
        if (distance > best) continue;
        best = distance;
        nearest = role == BuildingRole::silo ? Facility::silo : Facility::storage;
    }
    return nearest;
}

}  // namespace

bool Plots::holds(int slot_id) const { return _mirror->holds(slot_id); }
const std::vector<int>& Plots::slots() const { return _mirror->slots(); }
const PlotPtr& Plots::plot(int slot_id) const { return _mirror->plot(slot_id); }
// Gives the record inside the held plot, not a copy, so the reference is good only as long as that
// plot object lives. The pointer is followed without a test; a caller unsure of the slot asks
// holds first, as is_my_slot does.
const Property& Plots::get_slot_property(int slot_id) const { return plot(slot_id)->record; }
const Tile* Plots::get_tile_layer(int slot_id, int cell_x, int cell_y, TileLayer layer) const {
    return plot(slot_id)->tile_at(cell_x, cell_y, layer);
}
CropStage Plots::get_cell_crop_stage(int slot_id, int cell_x, int cell_y) const {
    const Tile* tile = get_tile(slot_id, cell_x, cell_y);
    return tile ? tile->crop_stage : CropStage::none;
}
const Tree* Plots::get_tree_at(int slot_id, int cell_x, int cell_y) const {
    return PlotQueries::get_tree_at(get_slot_property(slot_id), cell_x, cell_y);
}
const Animal* Plots::get_animal_at(int slot_id, int cell_x, int cell_y) const {
    return PlotQueries::get_animal_at(get_slot_property(slot_id), cell_x, cell_y);
}
int Plots::count_animals_at_cell(int slot_id, int cell_x, int cell_y) const {
    return PlotQueries::count_animals_at_cell(get_slot_property(slot_id), cell_x, cell_y);
}
int Plots::count_animals_in_pen_building(int slot_id, const Building& pen) const {
    return PlotQueries::count_animals_in_pen_building(get_slot_property(slot_id), pen);
}
const Building* Plots::pen_at_cell(int slot_id, int cell_x, int cell_y) const {
    return PlotQueries::pen_at_cell(get_slot_property(slot_id), cell_x, cell_y);
}
const Building* Plots::building_at_cell(int slot_id, int cell_x, int cell_y) const {
    return PlotQueries::building_at_cell(get_slot_property(slot_id), cell_x, cell_y);
}
bool Plots::has_role(int slot_id, BuildingRole role) const { return PlotQueries::has_building(get_slot_property(slot_id), role); }

// An animal on the cell itself wins. Otherwise the pen covering the cell is searched for the
// animal the fewest steps away, so any cell of a pen will do. Null means no pen there, or no
// animal within its cells.
const Animal* Plots::animal_for_collect_at(int slot_id, int cell_x, int cell_y) const {
    if (const Animal* there = get_animal_at(slot_id, cell_x, cell_y)) return there;
    const Building* pen = pen_at_cell(slot_id, cell_x, cell_y);
    if (!pen) return nullptr;
    const CellRect cells = BuildingCatalog::pen_cells(*pen);
    const Animal* nearest = nullptr;
    int best = 0;
    for (const Animal& animal : get_animals(slot_id)) {
        if (!cells.has(animal.cell_x, animal.cell_y)) continue;
        const int steps = std::abs(animal.cell_x - cell_x) + std::abs(animal.cell_y - cell_y);
        // best means nothing until there is a nearest, hence the first test. Ties keep the earlier
        // animal: from cell (4, 4), animals at (2, 4) and (5, 5) are both 2 steps off, and the one
        // listed first is returned.
        if (nearest && steps >= best) continue;
        nearest = &animal;
        best = steps;
    }
    return nearest;
}

bool Plots::has_working_greenhouse(int slot_id) const { return GrowthRules::has_working_greenhouse(get_buildings(slot_id)); }

// The first store or pen in list order that covers the cell decides. Other roles are passed over,
// so a cell covered only by those gives none.
Facility Plots::facility_at_cell(int slot_id, int cell_x, int cell_y) const {
    for (const Building& building : get_buildings(slot_id)) {
        switch (BuildingCatalog::def(building.building_id).role) {
        case BuildingRole::warehouse:
            if (BuildingCatalog::cell_in_building(building, cell_x, cell_y)) return Facility::storage;
            break;
        case BuildingRole::silo:
            if (BuildingCatalog::cell_in_building(building, cell_x, cell_y)) return Facility::silo;
            break;
        // Pens are matched by pen_cells, the same area animal_for_collect_at searches, and a coop
        // answers barn like any other pen.
        case BuildingRole::animal_pen:
            if (BuildingCatalog::pen_cells(building).has(cell_x, cell_y)) return Facility::barn;
            break;
        default: break;
        }
    }
    return Facility::none;
}

// cap and used run over all pens, while the coop fields hold only the coops' part, so the barns'
// share is the difference. A coop of 6 with 2 animals and a barn of 10 with 5 give cap 16, used 7,
// coop_cap 6 and coop_used 2.
PenStats Plots::plot_animal_pen_stats(int slot_id) const {
    const Property& property = get_slot_property(slot_id);
    PenStats stats;
    for (const Building& building : property.buildings) {
        if (BuildingCatalog::def(building.building_id).role != BuildingRole::animal_pen) continue;
        const int cap = PlotQueries::pen_capacity(property, building);
        const int used = PlotQueries::count_animals_in_pen_building(property, building);
        stats.cap += cap;
        stats.used += used;
        // The start of the id alone tells a coop. A pen with any other id counts as a barn, so a
        // new kind of coop has to keep this prefix.
        const bool coop = building.building_id.text().starts_with("building_coop");
        (coop ? stats.has_coop : stats.has_barn) = true;
        if (!coop) continue;
        stats.coop_cap += cap;
        stats.coop_used += used;
    }
    return stats;
}

PlotFacility Plots::get_plot_facility(int slot_id) const {
    const HeldPlot& held = *plot(slot_id);
    const Property& property = held.record;
    // Bonuses add up over all buildings of a role: two silos of 50 each pass 100 to the level
    // formula. They have no effect where the record states the capacity.
    int64_t silo_bonus = 0, storage_bonus = 0;
    for (const Building& building : property.buildings) {
        const BuildingDef& def = BuildingCatalog::def(building.building_id);
        if (def.role == BuildingRole::silo) silo_bonus += def.storage_bonus;
        if (def.role == BuildingRole::warehouse) storage_bonus += def.storage_bonus;
    }
    PlotFacility facility{.barn_level = property.barn_level, .storage_level = property.storage_level, .silo_level = property.silo_level};
    // What the server states counts before what the levels would give.
    facility.silo_capacity = property.silo_capacity ? *property.silo_capacity
                                                    : ProgressionCatalog::silo_capacity(property.silo_level, silo_bonus);
    // The test asks whether a figure was stated, not whether it is above zero, so a stated 0 stays
    // 0 and the level is not consulted.
    facility.storage_capacity = property.storage_capacity ? *property.storage_capacity
                                                          : ProgressionCatalog::warehouse_capacity(property.storage_level, storage_bonus);
    facility.cold_tier = property.cold_tier.empty() ? cold_tier_of(property.buildings) : property.cold_tier;
    // With the stock lines known, use is counted from them: 30 of a silo item and 12 of another
    // make silo_used 30 and storage_used 12. Without them the record's own totals are given.
    if (held.stored_known) {
        for (const ItemLine& line : property.stored)
            (TruckCargo::is_silo_item(line.item_id) ? facility.silo_used : facility.storage_used) += line.qty;
    } else {
        facility.silo_used = property.silo_used;
        facility.storage_used = property.storage_used;
    }
    return facility;
}

// Finds the first building over the cell whose role needs upkeep and whose durability is below
// 100, so 99 qualifies and 100 does not. One that fails these tests does not end the search.
const Building* Plots::get_repairable_building_at_cell(int slot_id, int cell_x, int cell_y) const {
    for (const Building& building : get_buildings(slot_id)) {
        if (building.durability >= 100 || !BuildingCatalog::role_needs_upkeep(BuildingCatalog::def(building.building_id).role)) continue;
        if (BuildingCatalog::cell_in_building(building, cell_x, cell_y)) return &building;
    }
    return nullptr;
}

const Tile* Plots::get_repairable_house_tile(int slot_id, int cell_x, int cell_y) const {
    // The wall is tried before the ground, so with both worn the wall comes back first, and the
    // ground tile only once the wall is at 100 again.
    for (const TileLayer layer : {TileLayer::wall, TileLayer::ground}) {
        const Tile* tile = get_tile_layer(slot_id, cell_x, cell_y, layer);
        if (tile && tile->durability < 100 && (tile->tile_id == PBC::TILE_FLOOR || tile->tile_id == PBC::TILE_WALL)) return tile;
    }
    return nullptr;
}

Vec3 Plots::plot_origin(int slot_id) const { return MC::slot_to_world(slot_id) + Vec3(0, MC::H_PLAINS, 0); }

// Here and in the next three methods plot_origin is the parameter, which hides the method of that
// name, so the caller chooses the origin.
Placement::Checkpoint Plots::storage_checkpoint_near(int slot_id, const Vec3& plot_origin, const Vec3& world_pos, float max_dist) const {
    return Placement::storage_checkpoint_near(get_slot_property(slot_id), plot_origin, world_pos, max_dist);
}
const Building* Plots::get_building_at_checkpoint(int slot_id, const Vec3& plot_origin, const Vec3& world_pos, float max_dist) const {
    return Placement::nearest_checkpoint_building(get_slot_property(slot_id), plot_origin, world_pos, max_dist);
}

Facility Plots::storage_truck_load_near(int slot_id, const Vec3& plot_origin, const Vec3& world_pos, float max_dist) const {
    return nearest_store(get_buildings(slot_id), world_pos, max_dist, [&](const Building& b) {
        return BuildingCatalog::truck_checkpoint_world_pos(b.building_id, b.cell_x, b.cell_y, plot_origin, b.rotation);
    });
}

Facility Plots::storage_browse_near(int slot_id, const Vec3& plot_origin, const Vec3& world_pos, float max_dist) const {
    return nearest_store(get_buildings(slot_id), world_pos, max_dist, [&](const Building& b) {
        // Only a building with neither a free position nor a place_uid is measured by its cell;
        // the others go by pos_x and pos_z below.
        if (!BuildingCatalog::has_free_position(b) && b.place_uid <= 0)
            return BuildingCatalog::browse_checkpoint_world_pos(b.building_id, b.cell_x, b.cell_y, plot_origin, b.rotation);
        const Vec3 offset = BuildingCatalog::browse_checkpoint_local_offset(b.building_id);
        // A rot_y of 0 falls back on the quarter turns, so rotation 3 becomes 270 degrees. The
        // result is a flat vector whose y holds the world's z.
        const Vec2 turned = BuildingCatalog::rotate_offset_xz_deg({offset.x, offset.z}, b.rot_y != 0 ? b.rot_y : b.rotation * 90.0f);
        return plot_origin + Vec3(b.pos_x + turned.x, offset.y, b.pos_z + turned.y);
    });
}

bool Plots::is_cell_unlocked(int slot_id, int cell_x, int cell_y) const {
    return PlotExpansion::is_cell_unlocked(get_slot_property(slot_id), cell_x, cell_y);
}
bool Plots::has_place_stock(Id item_id) const { return Placement::has_place_stock(_net.profile.view(), item_id); }
// This verdict and the three below come from the mirrored record and the profile, without asking
// the server. place_building does not call it, so a caller who wants the check makes it first.
Placement::Verdict Plots::can_place_building_at(int slot_id, int cell_x, int cell_y, Id building_id, int rotation, int story) const {
    return Placement::can_place_building_at(get_slot_property(slot_id), _net.profile.view(), cell_x, cell_y, building_id, rotation, story);
}
Placement::Verdict Plots::can_place_building_free(int slot_id, const Vec3& local_pos, Id building_id, float rot_y, int story) const {
    return Placement::can_place_building_free(get_slot_property(slot_id), _net.profile.view(), local_pos, building_id, rot_y, story);
}
Placement::Verdict Plots::can_place_tile_at(int slot_id, int cell_x, int cell_y, Id tile_id) const {
    return Placement::can_place_tile_at(get_slot_property(slot_id), _net.profile.view(), cell_x, cell_y, tile_id);
}
Placement::Verdict Plots::can_place_animal_at(int slot_id, int cell_x, int cell_y, Id animal_id) const {
    return Placement::can_place_animal_at(get_slot_property(slot_id), _net.profile.view(), cell_x, cell_y, animal_id);
}

// holds has to come first, so that the record is read only for a slot the mirror has.
bool Plots::is_my_slot(int slot_id) const { return _mirror->holds(slot_id) && _net.profile.view().owns(get_slot_property(slot_id)); }

// With several own plots the first in the mirror's order is given. -1 stands for none, so test the
// result before using it as a slot.
int Plots::my_plot_slot_id() const {
    for (const int slot_id : _mirror->slots())
        if (is_my_slot(slot_id)) return slot_id;
    return -1;
}

// The server time is cut to a whole number before the comparison, 12.9 counting as 12.
int64_t Plots::plot_name_cooldown_left(int slot_id) const {
    return LandRules::rename_wait_s(get_slot_property(slot_id).name_changed_at, static_cast<int64_t>(_net.world.get_server_time()));
}
