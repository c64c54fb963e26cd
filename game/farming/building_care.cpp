/*
 * Chooses what can be done at a building of the player's own and returns it as an Offer: a prompt
 * and a deed to run later. offer() asks repair_offer() first and station_offer() only if that has
 * nothing. Both find the place from the player's position and the plot's checkpoints; repair also
 * looks at the grid cell. Time passes between offer and key press, so the deeds carry copies and
 * cells instead of pointers into the plot.
 */
#include "game/farming/building_care.h"

#include "game/common/session_service.h"
#include "game/effects/field_fx.h"
#include "game/effects/hit_feedback.h"
#include "game/effects/sfx.h"
#include "game/player/local_player.h"
#include "game/ui_kit/game_toast.h"
#include "rules/crafting.h"
#include "rules/own_player.h"
#include "rules/truck_cargo.h"
#include "session/plots.h"

#include <algorithm>

using Placement::Checkpoint;

static constexpr float HAMMER_HIT_RATIO = 0.42f;  // of the clip

std::optional<Offer> BuildingCare::offer(const OwnGround& here) {
    auto repair = repair_offer(here);
    return repair ? std::move(repair) : station_offer(here);
}

std::optional<Offer> BuildingCare::repair_offer(const OwnGround& here) {
    const Plots& plots = net().plots;
    const bool hammer = net().me.has_hammer();
    const Checkpoint point = plots.storage_checkpoint_near(here.slot, here.origin, _player->position());
    const Building* building = point == Checkpoint::none ? nullptr
                                                         : plots.get_building_at_checkpoint(here.slot, here.origin, _player->position());
    // At the repair point durability is not tested here; at mill, storage and silo the building
    // must be below 100.
    const bool due = building &&
        (point == Checkpoint::repair ||
         (building->durability < 100 && (point == Checkpoint::mill || point == Checkpoint::storage || point == Checkpoint::silo)));
    if (due && !hammer) return warning("ui.interact.need_hammer");
    const Tile* tile = nullptr;
    if (hammer && here.on_grid) {
        tile = plots.get_repairable_house_tile(here.slot, here.cell.cell_x, here.cell.cell_y);
        // A building around the cell replaces the one at the checkpoint only when that one is not
        // due, so a worn building at its checkpoint keeps precedence.
        if (const Building* around = plots.get_repairable_building_at_cell(here.slot, here.cell.cell_x, here.cell.cell_y); around && !due)
            building = around;
    }
    if (!tile && !(hammer && building && building->durability < 100)) return {};
    // By value: the plot may change before the key is pressed.
    const std::optional<Tile> mend_tile = tile ? std::optional(*tile) : std::nullopt;
    const std::optional<Building> mend_building = building ? std::optional(*building) : std::nullopt;
    // The pointers given to repair() lead into the lambda's own copies, so repair() must not keep
    // them for its delayed callback.
    return Offer{{"ui.offer.repair"}, [this, here, mend_tile, mend_building] {
                     return repair(here, mend_building ? &*mend_building : nullptr, mend_tile ? &*mend_tile : nullptr);
                 }};
}

// One of building and tile must be set, and the tile wins if both are. Lack of wood ends it with a
// toast and true, the same result as a repair.
bool BuildingCare::repair(const OwnGround& here, const Building* building, const Tile* tile) {
    if (net().me.inventory_qty(id("item_wood")) <= 0) {
        toast(this, ToastKind::warn, {"ui.interact.need_wood_inv"});
        return true;
    }
    const float length = play("TreeChopping",
                              middle_of(here.slot, tile ? Cell{tile->cell_x, tile->cell_y} : Cell{building->cell_x, building->cell_y}));
    // Sound, chips and shake wait for the hammer to land, 0.42 s into a clip of 1 s. The repair
    // itself is sent at once, below.
    after(length * HAMMER_HIT_RATIO, [this] {
        play_sfx(*_player, SFX_HAMMER);
        WoodChipFx::spawn(_player, WoodChipFx::in_front_of(_player->position(), _player->ahead()));
        HitFeedback::trigger_impact(&_player->figure(), nullptr, HitFeedback::TRAUMA, 0.05f, 0);
    });
    if (tile) net().plots.repair_tile(here.slot, tile->cell_x, tile->cell_y, tile->layer == TileLayer::wall ? "wall" : "ground");
    else net().plots.repair_building(here.slot, building->cell_x, building->cell_y);
    return true;
}

std::optional<Offer> BuildingCare::station_offer(const OwnGround& here) {
    const Plots& plots = net().plots;
    const Checkpoint point = plots.storage_checkpoint_near(here.slot, here.origin, _player->position());
    if (point == Checkpoint::storage || point == Checkpoint::silo)
        return Offer{carries_for(point == Checkpoint::silo) ? Text("ui.offer.store") : Text(),
                     [this, here, point] { return store_carried(here.slot, point == Checkpoint::silo); }};
    const Building* building = point == Checkpoint::none ? nullptr
                                                         : plots.get_building_at_checkpoint(here.slot, here.origin, _player->position());
    if (point == Checkpoint::mill && building) {
        const auto collect = [this, here, cell = Cell{building->cell_x, building->cell_y}] {
            net().plots.collect_mill(here.slot, cell.cell_x, cell.cell_y);
            return true;
        };
        if (!building->mill_spinning) return Offer{.prompt = "ui.toast.hint.need_silo_grain", .deed = collect, .only_tells = true};
        // What fetch() gets is the time still to go: started at 1000 and asked at 1010, that is
        // FLOUR_EVERY_S - 10, and below zero once the flour is overdue. A mill without a start
        // time gives 0.
        const auto ready_at = static_cast<double>(building->craft_started_at + Crafting::FLOUR_EVERY_S);
        return fetch(id("product_flour"), building->craft_started_at > 0 ? ready_at - net().server_time() : 0, collect);
    }
    return {};
}

bool BuildingCare::carries_for(bool silo) const {
    return TruckCargo::has_any(net().me.inventory, silo ? TruckCargo::silo_items() : TruckCargo::warehouse_items());
}

// As much of each thing as there is room for.
bool BuildingCare::store_carried(int slot, bool silo) {
    const PlotFacility store = net().plots.get_plot_facility(slot);
    // The facility was read once, so the room left is counted down here. All kinds share it: with
    // room for 50, and 30 of one kind and 40 of the next in the bag, 30 and 20 go in, and the loop
    // ends at the next kind held.
    int64_t room = silo ? store.silo_capacity - store.silo_used : store.storage_capacity - store.storage_used;
    const bool full = room <= 0;
    for (Id item : silo ? TruckCargo::silo_items() : TruckCargo::warehouse_items()) {
        const int64_t held = net().me.inventory_qty(item);
        if (held <= 0) continue;
        if (full) {
            net().plots.deposit_storage(slot, item);  // says that the store is full
            return true;
        }
        const int64_t part = std::min(held, room);
        if (part <= 0) break;
        net().plots.deposit_storage(slot, item, part);
        room -= part;
    }
    return true;
}
