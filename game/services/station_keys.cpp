/*
 * Works out what the interact key offers while the player stands on a plot of their own. ready()
 * registers two steps: offer() for the ring or building in reach, and inside_offer() for the
 * inside of a warehouse. offer() goes from craft stations over repairs and lamps to the stores,
 * and the first case that fits ends the search; an empty result means that this step has nothing
 * to offer. The deeds run later than the search, so they capture copies such as slot, uid or visit
 * and no pointer to a building.
 */
#include "game/services/station_keys.h"

#include "base/duration.h"
#include "base/time.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/player/world_interact.h"
#include "game/services/station_window.h"
#include "game/ui_kit/game_toast.h"
#include "rules/building_catalog.h"
#include "rules/crafting.h"
#include "rules/crops.h"
#include "rules/electricity.h"
#include "rules/items.h"
#include "rules/own_player.h"
#include "rules/plot_grid.h"
#include "rules/truck_cargo.h"
#include "session/notices.h"
#include "session/plots.h"

#include <algorithm>

using Placement::Checkpoint;

// A lamp beside a bed does not keep one from sowing and harvesting there.
static bool work_at_feet(const GameNet& net, const Tile* tile) {
    if (!tile || tile->tile_id != PBC::TILE_SOIL) return false;
    // A crop that is still growing gives no work, so a lamp beside it keeps its offer. Empty soil
    // counts as work only if first_owned_ground_seed() finds something to sow.
    if (tile->crop_stage != CropStage::none) return tile->crop_stage == CropStage::ready || tile->crop_stage == CropStage::spoiled;
    return bool(CropCatalog::first_owned_ground_seed(net.me.preferred_seed, net.me.inventory));
}

void StationKeys::ready() {
    Offers& offers = WorldInteract::of(this)->offers;
    offers.add_step(OfferStep::station, [this] { return offer(); });
    offers.add_step(OfferStep::inside_store, [this] { return inside_offer(); });
}

std::optional<Offer> StationKeys::offer() {
    const GameNet* net = game_net_if_any(this);
    const Vec3 at = LocalPlayer::of(this)->position();
    const int slot = MC::slot_at_world(at);
    if (!net || !net->is_online() || !net->is_my_slot(slot)) return {};
    const Plots& plots = net->plots;
    const Vec3 origin = plots.plot_origin(slot);
    const Checkpoint point = plots.storage_checkpoint_near(slot, origin, at);
    const Building* building = point == Checkpoint::none ? nullptr : plots.get_building_at_checkpoint(slot, origin, at);
    if (building && (point == Checkpoint::craft_pot || point == Checkpoint::craft_sewing)) return craft_offer(slot, at);

    // What is damaged is mended first.
    const bool store = point == Checkpoint::storage || point == Checkpoint::silo;
    const Cell cell = PBC::world_to_cell(origin, at);
    // The empty result is what leaves the key to the mending. Durability 99 is already enough for
    // it. A building at a craft ring has been answered above and does not get this far, whatever
    // its damage.
    if (building && building->durability < 100 && (store || point == Checkpoint::mill || point == Checkpoint::repair)) return {};
    // For a player with a hammer the cell underfoot counts too: a repairable house tile or
    // building there holds back the offers below, even away from the rings named above.
    if (net->me.has_hammer() &&
        (plots.get_repairable_house_tile(slot, cell.cell_x, cell.cell_y) ||
         plots.get_repairable_building_at_cell(slot, cell.cell_x, cell.cell_y)))
        return {};

    if (building && point == Checkpoint::power && !work_at_feet(*net, plots.get_tile(slot, cell.cell_x, cell.cell_y))) {
        // Being unlit is not enough for the dark prompt; Electricity::trouble() must also have
        // something to report for this kind of building. Either way the same window opens.
        const bool lacks_power = !building->lit && *Electricity::trouble(net->property(slot), building->building_id);
        return Offer{lacks_power ? Text("ui.offer.dark_lamp") : Text("ui.offer.lamp"),
                     [this, visit = StationWindow::visit(slot, *building)] { return open_window(this, "PowerLightUI", visit); }};
    }

    // Whoever carries something stores it, as long as there is room. The silo's two rings lie close together.
    const Facility looks_into = plots.storage_browse_near(slot, origin, at);
    if (!store && looks_into == Facility::none) return {};
    // On a ring the ring itself says which store is meant; beside one, the facility that
    // storage_browse_near() found decides.
    const bool silo = store ? point == Checkpoint::silo : looks_into == Facility::silo;
    const bool grain = TruckCargo::has_any(net->me.inventory, TruckCargo::silo_items()),
               other = TruckCargo::has_any(net->me.inventory, TruckCargo::warehouse_items()), carries = silo ? grain : other;
    const PlotFacility now = plots.get_plot_facility(slot);
    const bool full = silo ? now.silo_used >= now.silo_capacity : now.storage_used >= now.storage_capacity;
    // With 199 of 200 used, whoever carries fitting goods gets no offer here, and the key is left
    // to the storing by hand. At 200 of 200 nothing more goes in, so the code goes on and offers a
    // look inside.
    if (store && carries && !full) return {};
    // What is ripe at one's feet is brought in before one looks at the stock.
    const Tile* bed = plots.get_tile(slot, cell.cell_x, cell.cell_y);
    if (bed && bed->crop_stage == CropStage::ready) return {};
    // After the check above, store && carries can only be true when the store is full, so it
    // serves as is_full. Away from the ring it is false, and the window then opens without a
    // refusal.
    Offer look = store_offer(slot, silo, store && carries);
    // He stands on the ring with what belongs into the other one.
    if (store && !carries && (grain || other)) look.prompt = silo ? "ui.offer.look_silo_with_other" : "ui.offer.look_warehouse_with_grain";
    return look;
}

// Whoever has just come in with a harvest looks for the place to put it.
std::optional<Offer> StationKeys::inside_offer() const {
    const GameNet* net = game_net_if_any(this);
    const Vec3 at = LocalPlayer::of(this)->position();
    const int slot = MC::slot_at_world(at);
    if (!net || !net->is_online() || !net->is_my_slot(slot)) return {};
    const Cell cell = PBC::world_to_cell(net->plot_origin(slot), at);
    const Building* around = net->plots.building_at_cell(slot, cell.cell_x, cell.cell_y);
    if (!around || BuildingCatalog::def(around->building_id).role != BuildingRole::warehouse ||
        !TruckCargo::has_any(net->me.inventory, TruckCargo::warehouse_items()))
        return {};
    // Nothing is stored from here: the deed returns false and only_tells is set, so the offer
    // merely points to the ring, where the goods can be put away.
    return Offer{.prompt = "ui.offer.store_on_ring", .deed = [] { return false; }, .only_tells = true};
}

Offer StationKeys::store_offer(int slot, bool silo, bool is_full) {
    return {silo ? Text("ui.offer.look_silo") : Text("ui.offer.look_warehouse"), [this, slot, silo, is_full] {
                // Told inside the deed, so the notice comes with the key press and not each time
                // the offer is worked out. The window opens in both cases.
                if (is_full) game_net(this).notices.refusal(silo ? "silo lleno" : "almacén lleno");
                return open_window(this, "StorageUI", {.slot = slot, .detail = silo ? "silo" : "warehouse"});
            }};
}

// What is finished comes first, then what can be begun, and last what one has to wait for; of equals the nearest.
std::optional<Offer> StationKeys::craft_offer(int slot, const Vec3& at) {
    const GameNet& net = game_net(this);
    auto near = Placement::checkpoint_buildings(net.property(slot), net.plot_origin(slot), at);
    // Buildings without a craft station have to go, because the other craft_offer() takes whatever
    // is not a pot for a sewing station.
    std::erase_if(near, [](const Building* b) { return BuildingCatalog::def(b->building_id).craft_station == CraftStation::none; });
    // The partition is stable, so both halves keep the order in which checkpoint_buildings() gave
    // them. With working stations ready at 120, 90 and 80 and the time at 100, the order becomes
    // 90, 80, 120.
    std::stable_partition(near.begin(), near.end(), [now = net.server_time()](const Building* station) {
        return Crafting::works(*station) && station->craft_ready_at <= static_cast<int64_t>(now);
    });
    BestOffer best;
    for (const Building* station : near)
        if (best.add(craft_offer(slot, *station))) break;
    return best.take();
}

Offer StationKeys::craft_offer(int slot, const Building& station) {
    const GameNet& net = game_net(this);
    const bool pot = BuildingCatalog::def(station.building_id).craft_station == CraftStation::pot;
    // An idle station opens its window; a working one never does, but either tells how long it
    // takes or hands over what it made.
    if (!Crafting::works(station))
        return {pot ? Text("ui.offer.cook") : Text("ui.offer.sew"), [this, pot, visit = StationWindow::visit(slot, station)] {
                    return open_window(this, pot ? "CraftPotUI" : "CraftSewingUI", visit);
                }};
    const double now = net.server_time();
    // The time is cut to a whole number just as in the partition above, so both agree on when a
    // craft is finished. Ready at 500 with the time at 497.8 leaves 3; from 500 on, left is 0 or
    // less and the craft can be fetched.
    const int64_t left = station.craft_ready_at - static_cast<int64_t>(now);
    if (left > 0) {
        const Text words("ui.interact.cooking_wait", {item_name(station.craft_out_id), duration_text(left)});
        return {.prompt = words,
                .deed =
                    [this, words] {
            toast(this, ToastKind::warn, words);
            return true;
                },
                .only_tells = true};
    }
    // Nothing is left to wait for, so the key collects at once without a window. Uid and cell are
    // copied, since the station reference may no longer hold when the deed runs.
    return {{"ui.offer.fetch", {Text::pattern("%s ×%d", {item_name(station.craft_out_id), station.craft_out_qty})}},
            [this, slot, uid = station.place_uid, cell = Cell{station.cell_x, station.cell_y}] {
        game_net(this).plots.collect_craft(slot, uid, cell.cell_x, cell.cell_y);
        return true;
            }};
}
