// What vehicles carry, to and from the farm.
#include "base/flat.h"
#include "rules/building_place.h"
#include "rules/economy.h"
#include "rules/item_lines.h"
#include "rules/truck_cargo.h"
#include "server/bag.h"
#include "server/checks.h"
#include "server/profile.h"
#include "server/settle.h"
#include "server/upkeep.h"
#include "server/vehicles.h"
#include "server/yard.h"

#include <algorithm>

namespace {

constexpr float STORE_REACH_M = 10;  // from a vehicle to where a store is loaded

// One silo or warehouse in reach is enough, whichever it is. The distance is taken from the
// building's loading point and not from its middle, so a large store is reached from its loading
// side.
Refused at_store(const Plot& plot, const OwnVehicle& vehicle) {
    const Vec3 middle = on_plot(plot.record.slot_id, 0, 0);
    for (const Building& store : plot.record.buildings) {
        const BuildingRole role = BuildingCatalog::def(store.building_id).role;
        if (role != BuildingRole::silo && role != BuildingRole::warehouse) continue;
        // The loading point depends on cell and rotation and is worked out from the middle of the
        // plot in the world, so that it can be compared with the vehicle's position.
        const Vec3 point = BuildingCatalog::truck_checkpoint_world_pos(store.building_id, store.cell_x, store.cell_y, middle,
                                                                       store.rotation);
        // Measured on the ground, heights do not count, and exactly 10 m is still near enough.
        if (flat_distance(point, vehicle.position()) <= STORE_REACH_M) return "";
    }
    return "necesitas almacén o silo";
}

// For changes that touch both the account and the plot's store. Both are kept before the answer
// goes out, and the answer carries the purse, the cargo and the stored goods together, so the
// client sees both sides of the move.
void answer_cargo(Town& town, Visitor& visitor, Plot& plot, const Op<Answer>& op, const OwnVehicle& vehicle) {
    town.keep(*visitor.account);
    town.keep(plot);
    AnswerPatch news = purse(*visitor.account);
    news.set(&Answer::vehicle_cargo, vehicle.cargo);
    news.set(&Answer::property, part_of_plot(plot, &Property::stored));
    visitor.say(op, news);
}

// Each good goes into its own store; what does not fit stays aboard.
Refused unload(Town& town, Visitor& visitor, Plot& plot, const VehicleUnload&) {
    // Filled in by at_the_wheel; it may be used only after that check has given no reason.
    OwnVehicle* vehicle = nullptr;
    if (Refused no = at_the_wheel(visitor, vehicle)) return no;
    if (Refused no = at_store(plot, *vehicle)) return no;
    if (vehicle->cargo.empty()) return "nada descargable aquí";
    Refused reason;
    bool any = false;
    for (ItemLine& line : vehicle->cargo) {
        // Goes in as the wished amount and comes back as what was really stored. With 30 aboard
        // and room for 12, stored becomes 12 and 18 stay in the line.
        int64_t stored = line.qty;
        // A full store does not end the loop, since the next good may belong to another one. The
        // reason is remembered and told only if nothing at all could be unloaded.
        if (Refused no = store(plot, line.item_id, stored)) reason = no;
        if (stored <= 0) continue;
        // The fresh share is counted apart from the cargo and has to move by the same amount.
        move_fresh(vehicle->fresh, visitor.account->fresh_stored, line.item_id, stored);
        line.qty -= stored;
        any = true;
    }
    if (!any) return reason;
    // Emptied lines go only now, because the loop above walks over this same list.
    std::erase_if(vehicle->cargo, [](const ItemLine& line) { return line.qty <= 0; });
    answer_cargo(town, visitor, plot, Say::vehicle_unload_ok, *vehicle);
    return "";
}

// Stone comes out of the bag, all else out of the store that keeps it.
Refused load(Town& town, Visitor& visitor, const VehicleLoad& asked) {
    Account& me = *visitor.account;
    OwnVehicle* vehicle = nullptr;
    if (Refused no = at_the_wheel(visitor, vehicle)) return no;
    const Id source = Id::of(asked.load_source);
    const bool from_bag = source == TruckCargo::LOAD_SOURCE_INVENTORY;
    if (!from_bag && source != TruckCargo::LOAD_SOURCE_WAREHOUSE && source != TruckCargo::LOAD_SOURCE_SILO)
        return "origen de carga inválido";
    // Both sides must agree: the bag loads only the stone truck, and the stone truck loads only
    // from the bag.
    if (from_bag != (vehicle->vehicle_id == id("truck_rocks"))) return "solo el volquete carga desde inventario";
    // From here on a null plot means that the goods come out of the bag; the lines below choose
    // their source by it.
    Plot* plot = from_bag ? nullptr : town.active_plot(me, asked.slot_id);
    if (!from_bag && !plot) return "not your active plot";
    if (plot)
        if (Refused no = at_store(*plot, *vehicle)) return no;
    // What may be loaded depends on source and vehicle, and every asked line is checked against
    // this list.
    const auto items = TruckCargo::load_items_for(source, vehicle->vehicle_id);
    std::vector<ItemLine> wanted;
    for (const CargoPacks& line : asked.loads) {
        if (std::find(items.begin(), items.end(), line.item_id) == items.end()) return "item no cargable: ";
        if (line.packs <= 0) return "línea inválida";
        // Requests count in packs, while stores and cargo count single items: 3 packs of a good
        // with 10 to the pack are 30. The product is made in 64 bits so that a large number of
        // packs does not overflow.
        add_items(wanted, line.item_id, int64_t(line.packs) * TownEconomy::pack_size(line.item_id));
    }
    if (wanted.empty()) return "selecciona carga";
    // The whole wish is weighed at once against the room that is left; there is no loading in
    // part.
    if (TruckCargo::cargo_weight_kg(wanted) > cargo_room(me, *vehicle)) return "tolva llena";
    // All lines are checked before the first one is moved, so a refusal leaves source and cargo
    // untouched.
    for (const ItemLine& line : wanted)
        if (item_qty(plot ? plot->record.stored : me.inventory, line.item_id) < line.qty) return "no tienes suficientes";
    for (const ItemLine& line : wanted) {
        if (plot) take_stored(*plot, line.item_id, line.qty);
        else take_away(me, line.item_id, line.qty);
        // The way back of the move in unload, with the bag's own fresh count when there is no
        // plot.
        move_fresh(plot ? me.fresh_stored : me.fresh, vehicle->fresh, line.item_id, line.qty);
        add_items(vehicle->cargo, line.item_id, line.qty);
    }
    if (plot) {
        answer_cargo(town, visitor, *plot, Say::vehicle_load_ok, *vehicle);
        return "";
    }
    // No plot was changed on this path, so only the account is kept and the answer has no stored
    // goods in it.
    town.keep(me);
    AnswerPatch news = purse(me);
    news.set(&Answer::vehicle_cargo, vehicle->cargo);
    visitor.say(Say::vehicle_load_ok, news);
    return "";
}

}  // namespace

void add_cargo(Requests& requests) {
    requests.on(Ask::vehicle_load, &load);
    requests.on(Ask::vehicle_unload, &unload);
}
