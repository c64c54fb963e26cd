// What the player asks the server to do on a plot.
#include "rules/item_lines.h"
#include "rules/truck_cargo.h"
#include "session/game_net.h"
#include "session/line.h"
#include "session/notices.h"
#include "session/plot_cache.h"
#include "session/plot_mirror.h"
#include "session/plots.h"
#include "session/profile.h"

#include <algorithm>

namespace {

// Zero means no uid and leaves the field out of the request; any other value is sent as it is.
std::optional<int64_t> uid_if_any(int64_t place_uid) { return place_uid ? std::optional(place_uid) : std::nullopt; }
std::optional<Id> id_if_any(Id id) { return id ? std::optional(id) : std::nullopt; }

}  // namespace

// Without unless_current no revision is sent. With it, the mirror's revision goes along if the
// detail is loaded, else the cached one: a mirrored plot at revision 7 without detail and a cached
// 5 send 5. Offline, or with an invalid slot, nothing is sent.
void Plots::fetch_plot(int slot_id, bool unless_current) {
    if (!_net.is_online() || !PlotMirror::valid(slot_id)) return;
    int64_t revision = 0;
    if (unless_current) {
        if (_mirror->holds(slot_id) && get_slot_property(slot_id).detail_loaded) revision = get_slot_property(slot_id).revision;
        if (revision <= 0) revision = _cache->get_plot_revision(slot_id);
    }
    _net.line.send(Ask::fetch_plot, {slot_id, revision > 0 ? std::optional(revision) : std::nullopt});
}

// A blank name counts as no name and is left out, since trimming turns it into empty text first;
// rename_plot sends such a name as empty text instead.
void Plots::request_land(int slot_id, const std::string& plot_name) {
    const std::string name(trimmed(plot_name));
    _net.line.send(Ask::request_land, {slot_id, name.empty() ? std::nullopt : std::optional(name)});
}
void Plots::rename_plot(int slot_id, const std::string& plot_name) {
    _net.line.send(Ask::rename_plot, {slot_id, std::string(trimmed(plot_name))});
}

// Like the other requests here it only sends. The call itself does not change the mirror, so a
// query made right after it still sees the old state.
void Plots::action_sow(int slot_id, Id seed_type, int cell_x, int cell_y) {
    _net.line.send(Ask::action_sow, {slot_id, seed_type, cell_x, cell_y});
}
void Plots::action_harvest(int slot_id, int cell_x, int cell_y) {
    ActionHarvest ask{slot_id, {}, {}};
    // Both coordinates go along or neither: (3, 0) is sent as a cell, while (-1, 4) leaves both
    // fields empty and names only the slot.
    if (cell_x >= 0 && cell_y >= 0) {
        ask.cell_x = cell_x;
        ask.cell_y = cell_y;
    }
    _net.line.send(Ask::action_harvest, ask);
}

void Plots::place_tile(int slot_id, int cell_x, int cell_y, Id tile_id, int rotation) {
    _net.line.send(Ask::place_tile, {slot_id, cell_x, cell_y, tile_id, rotation});
}
// Any layer but wall goes out as ground. repair_tile below takes the layer as text and passes it
// on as given.
void Plots::remove_tile(int slot_id, int cell_x, int cell_y, TileLayer layer) {
    _net.line.send(Ask::remove_tile, {slot_id, cell_x, cell_y, layer == TileLayer::wall ? "wall" : "ground"});
}
void Plots::repair_tile(int slot_id, int cell_x, int cell_y, const std::string& layer) {
    _net.line.send(Ask::repair_tile, {slot_id, cell_x, cell_y, layer});
}

void Plots::place_animal(int slot_id, int cell_x, int cell_y, Id animal_id) {
    _net.line.send(Ask::place_animal, {slot_id, cell_x, cell_y, animal_id});
}
// Several animals can share a cell, so stack_idx goes along to tell them apart. The cell is the
// animal's own, which may differ from the one handed to animal_for_collect_at.
void Plots::collect_animal(int slot_id, const Animal& animal) {
    _net.line.send(Ask::collect_animal, {slot_id, animal.cell_x, animal.cell_y, animal.stack_idx});
}
void Plots::remove_animal(int slot_id, const Animal& animal) {
    _net.line.send(Ask::remove_animal, {slot_id, animal.cell_x, animal.cell_y, animal.stack_idx});
}

void Plots::place_building(int slot_id, int cell_x, int cell_y, Id building_id, int rotation, const Vec3& pos, float rot_y, bool free,
                           int story) {
    PlaceBuilding ask{slot_id, cell_x, cell_y, building_id, rotation, story, {}, {}, {}, {}};
    // The cell and the quarter turn are sent either way, the exact position and rot_y only for
    // free placement; otherwise pos and rot_y are ignored.
    if (free) {
        ask.x = pos.x;
        ask.y = pos.y;
        ask.z = pos.z;
        ask.rot_y = rot_y;
    }
    _net.line.send(Ask::place_building, ask);
}
void Plots::remove_building(int slot_id, int cell_x, int cell_y, Id building_id, int64_t place_uid, int rotation, std::optional<float> y) {
    // Side 0 is a real rotation, so only a negative number can mean that none is given.
    const std::optional<int32_t> side = rotation >= 0 ? std::optional(rotation) : std::nullopt;
    _net.line.send(Ask::remove_building, {slot_id, cell_x, cell_y, uid_if_any(place_uid), id_if_any(building_id), side, y});
}
void Plots::repair_building(int slot_id, int cell_x, int cell_y) { _net.line.send(Ask::repair_building, {slot_id, cell_x, cell_y}); }
void Plots::toggle_door(int slot_id, int cell_x, int cell_y, int64_t place_uid, Id building_id) {
    _net.line.send(Ask::toggle_door, {slot_id, cell_x, cell_y, uid_if_any(place_uid), id_if_any(building_id), {}, {}});
}
// States the wanted position, on or off, whereas toggle_door only names the door.
void Plots::power_toggle(int slot_id, int cell_x, int cell_y, bool on, int64_t place_uid, Id building_id) {
    _net.line.send(Ask::power_toggle, {slot_id, cell_x, cell_y, on, uid_if_any(place_uid), id_if_any(building_id)});
}
void Plots::power_auto_night(int slot_id, int cell_x, int cell_y, bool automatic, int64_t place_uid, Id building_id) {
    _net.line.send(Ask::power_auto_night, {slot_id, cell_x, cell_y, automatic, uid_if_any(place_uid), id_if_any(building_id)});
}
void Plots::generator_upgrade(int slot_id) { _net.line.send(Ask::generator_upgrade, {slot_id}); }
void Plots::power_pay_bill(int slot_id) { _net.line.send(Ask::power_pay_bill, {slot_id}); }
void Plots::upgrade_facility(int slot_id, Id facility) { _net.line.send(Ask::upgrade_facility, {slot_id, facility}); }
void Plots::buy_plot_expansion(int slot_id, Id pack_id) { _net.line.send(Ask::buy_plot_expansion, {slot_id, pack_id}); }
void Plots::buy_plot_fence_style(int slot_id, Id style_id) { _net.line.send(Ask::buy_plot_fence_style, {slot_id, style_id}); }

void Plots::plant_tree(int slot_id, int cell_x, int cell_y, Id seed_id) {
    _net.line.send(Ask::plant_tree, {slot_id, cell_x, cell_y, seed_id});
}
void Plots::chop_tree(int slot_id, int cell_x, int cell_y) { _net.line.send(Ask::chop_tree, {slot_id, cell_x, cell_y}); }
void Plots::collect_fruit(int slot_id, int cell_x, int cell_y) { _net.line.send(Ask::collect_fruit, {slot_id, cell_x, cell_y}); }
void Plots::collect_mill(int slot_id, int cell_x, int cell_y) { _net.line.send(Ask::collect_mill, {slot_id, cell_x, cell_y}); }

// place_uid is sent even when it is 0, unlike in the door and power requests, which leave a 0 out.
void Plots::craft_pot_fuel(int slot_id, int64_t place_uid, int cell_x, int cell_y) {
    _net.line.send(Ask::craft_pot_fuel, {slot_id, place_uid, cell_x, cell_y});
}
// The request takes the cell before the recipe, the reverse of the parameters here; the same holds
// for craft_sewing.
void Plots::craft_pot_cook(int slot_id, int64_t place_uid, Id recipe_id, int cell_x, int cell_y) {
    _net.line.send(Ask::craft_pot_cook, {slot_id, place_uid, cell_x, cell_y, recipe_id});
}
void Plots::craft_sewing(int slot_id, int64_t place_uid, Id recipe_id, int cell_x, int cell_y) {
    _net.line.send(Ask::craft_sewing, {slot_id, place_uid, cell_x, cell_y, recipe_id});
}
void Plots::collect_craft(int slot_id, int64_t place_uid, int cell_x, int cell_y) {
    _net.line.send(Ask::collect_craft, {slot_id, place_uid, cell_x, cell_y});
}

// A qty of 0 or less means as much as fits. Holding 40 with 75 of 100 used leaves room for 25, so
// 25 are sent. A positive qty is sent without these checks.
void Plots::deposit_storage(int slot_id, Id item_id, int64_t qty) {
    if (qty <= 0) {
        const PlotFacility facility = get_plot_facility(slot_id);
        // get_plot_facility splits the stock lines by the same test, so an item is measured
        // against the store it is counted in.
        const bool silo = TruckCargo::is_silo_item(item_id);
        const int64_t space = silo ? facility.silo_capacity - facility.silo_used : facility.storage_capacity - facility.storage_used;
        // Room is tested before the inventory, so a full store is what the player hears of even
        // when he carries none of the item.
        if (space <= 0) return _net.notices.refusal(silo ? "silo lleno" : "almacén lleno");
        qty = std::min(_net.profile.inventory_qty(item_id), space);
        if (qty <= 0) return _net.notices.refusal("no tienes ese item");
    }
    _net.line.send(Ask::deposit_storage, {slot_id, item_id, qty});
}
void Plots::withdraw_storage(int slot_id, Id item_id, int64_t qty) { _net.line.send(Ask::withdraw_storage, {slot_id, item_id, qty}); }
// Asks for one kind of item per call, the first in warehouse_items order that the plot has in
// stock; further kinds need further calls. With the carried weight at capacity no request goes
// out.
void Plots::withdraw_warehouse(int slot_id) {
    if (_net.profile.carry_weight_used() < _net.profile.carry_capacity())
        for (const Id item : TruckCargo::warehouse_items())
            if (item_qty(get_slot_property(slot_id).stored, item) > 0) return withdraw_storage(slot_id, item);
    _net.notices.refusal("inventario lleno");
}

// An empty list sends nothing, and the same guard stands in the other paint requests that take a
// list.
void Plots::paint_ground(int slot_id, Id texture_id, const std::vector<Cell>& cells) {
    if (!cells.empty()) _net.line.send(Ask::paint_ground, {slot_id, texture_id, cells});
}
// Shares its request with erase_paint_spray: this one fills the cells and leaves points and radius
// empty, the other does the reverse.
void Plots::erase_paint(int slot_id, const std::vector<Cell>& cells) {
    if (!cells.empty()) _net.line.send(Ask::erase_paint, {slot_id, cells, {}, {}});
}
void Plots::paint_building(int slot_id, int cell_x, int cell_y, int64_t place_uid, Id texture_id) {
    _net.line.send(Ask::paint_building, {slot_id, cell_x, cell_y, place_uid, texture_id});
}
void Plots::paint_spray(int slot_id, Id texture_id, const std::vector<PaintPoint>& points, float radius, StampShape shape, float strength) {
    if (!points.empty()) _net.line.send(Ask::paint_spray, {slot_id, texture_id, points, radius, shape, strength});
}
void Plots::erase_paint_spray(int slot_id, const std::vector<PaintPoint>& points, float radius) {
    if (!points.empty()) _net.line.send(Ask::erase_paint, {slot_id, {}, points, radius});
}
