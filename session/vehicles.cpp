/*
 * Keeps the local picture of the player's machines in step with the server and sends the requests
 * that concern them. Most requests change nothing here: the answers come back as patches, and the
 * apply functions take over the fields that those name. These functions share vehicle_spawn, which
 * has to be current before hitches are read. The questions are answered from the stored fields
 * alone, without asking the server.
 */
#include "session/vehicles.h"

#include "rules/error_texts.h"
#include "rules/item_lines.h"
#include "rules/truck_cargo.h"
#include "rules/vehicle_upgrades.h"
#include "rules/vehicles.h"
#include "session/game_net.h"
#include "session/line.h"
#include "session/notices.h"

#include <algorithm>
#include <cmath>

void Vehicles::start() {
    Line& line = _net.line;
    line.on(Say::dealer_parking, [this](AnswerPatch& news) { apply_lists(news); });
    line.on(Say::world_vehicles, [this](AnswerPatch& news) { apply_lists(news); });
    line.on(Say::vehicle_mechanic_accepted, [this](const Patch<MechanicNews>& news) { mechanic_accepted(news.value); });
    line.on(Say::vehicle_mechanic_cancel, [this](const Patch<MechanicNews>& news) {
        if (news.value.msg.empty()) _net.notices.info("ui.toast.mechanic_cancelled");
        else _net.notices.info(ErrorI18n::text(news.value.msg));
        mechanic_cancelled(news.value);
    });
}

// --- What messages change ---

void Vehicles::apply_profile(AnswerPatch& news) {
    // The vehicle in the world goes before the hitches, because apply_hitches falls back on it
    // when a hitch names no vehicle. The empty op matches none of the answers in apply_cargo, so a
    // profile without cargo leaves the old cargo standing.
    news.take(&Answer::vehicles, vehicles);
    news.take(&Answer::vehicle_spawn, vehicle_spawn);
    apply_cargo({}, news);
    apply_parks(news);
    apply_hitches(news);
    apply_upgrades(news);
    apply_lists(news);
}

// A patch may bring the full list, a single hitch or both; the single one is applied last and wins
// for its vehicle. An unhitched vehicle has no entry, rather than an empty one.
void Vehicles::apply_hitches(const AnswerPatch& news) {
    if (news.has(&Answer::vehicle_hitches)) {
        vehicle_hitches.clear();
        for (const Hitch& hitch : news.value.vehicle_hitches)
            if (hitch.vehicle_id && hitch.implement_id) vehicle_hitches[hitch.vehicle_id] = hitch;
    }
    if (!news.take(&Answer::vehicle_hitch, vehicle_hitch)) return;
    // A hitch without a vehicle is taken for the one in vehicle_spawn. If that has no id either,
    // the report stays in vehicle_hitch alone, where hitch_for_vehicle can still find it.
    const Id vehicle = vehicle_hitch.vehicle_id ? vehicle_hitch.vehicle_id : vehicle_spawn.vehicle_id;
    if (!vehicle) return;
    if (vehicle_hitch.implement_id) {
        Hitch& hitch = vehicle_hitches[vehicle] = vehicle_hitch;
        hitch.vehicle_id = vehicle;
    } else {
        vehicle_hitches.remove(vehicle);
    }
}

// Cargo named in the patch counts whatever the op is. Where it is missing, the op decides:
// vehicle_load_ok without cargo empties the list, vehicle_refuel_ok without it changes nothing.
void Vehicles::apply_cargo(Id op, AnswerPatch& news) {
    if (news.take(&Answer::vehicle_cargo, vehicle_cargo)) return;
    // These answers tell the whole cargo: none named, none left.
    if (op == Say::vehicle_sell_ok.name || op == Say::vehicle_load_ok.name || op == Say::vehicle_unload_ok.name ||
        op == Say::vehicle_ok.name)
        vehicle_cargo.clear();
}

void Vehicles::apply_parks(AnswerPatch& news) {
    news.take(&Answer::farm_park, farm_park);
    news.take(&Answer::plot_park, plot_park);
}

// The list is complete, so a vehicle missing from it loses its entry. Without a list nothing
// changes and no signal is sent.
void Vehicles::apply_upgrades(const AnswerPatch& news) {
    if (!news.has(&Answer::vehicle_upgrades)) return;
    vehicle_upgrades.clear();
    for (const VehicleUpgrade& upgrade : news.value.vehicle_upgrades)
        if (upgrade.vehicle_id) vehicle_upgrades[upgrade.vehicle_id] = upgrade;
    vehicle_upgrades_changed(vehicle_upgrades);
}

void Vehicles::apply_lists(AnswerPatch& news) {
    if (news.take(&Answer::dealer_parking, dealer_parking)) dealer_parking_changed(dealer_parking);
    if (news.take(&Answer::world_vehicles, world_vehicles)) world_vehicles_changed(world_vehicles);
}

// Switches on the hash of the answer's name; an op not listed changes nothing. Cargo and hitches
// are left to apply_cargo and apply_hitches.
void Vehicles::apply_result(Id op, AnswerPatch& news) {
    switch (op.hash) {
    case id("vehicle_ok").hash:
        news.take(&Answer::vehicles, vehicles);
        // An answer that names no vehicle means that none is out, whatever its spawned flag says.
        if (news.take(&Answer::vehicle_spawn, vehicle_spawn) && !vehicle_spawn.vehicle_id) vehicle_spawn.spawned = false;
        apply_parks(news);
        apply_upgrades(news);
        vehicles_changed(news);
        return;
    case id("vehicle_refuel_ok").hash:
    case id("vehicle_fuel_can_ok").hash:
        news.take(&Answer::vehicle_spawn, vehicle_spawn);
        apply_parks(news);
        return;
    case id("vehicle_upgrade_ok").hash:
        news.take(&Answer::vehicle_spawn, vehicle_spawn);
        // A single upgrade is merged, where a full list replaces everything; the list is applied
        // second and has the last word. The signal below is needed because apply_upgrades is
        // silent without a list.
        if (news.has(&Answer::vehicle_upgrade) && news.value.vehicle_upgrade.vehicle_id)
            vehicle_upgrades[news.value.vehicle_upgrade.vehicle_id] = news.value.vehicle_upgrade;
        apply_upgrades(news);
        vehicle_upgrades_changed(vehicle_upgrades);
        return;
    case id("vehicle_tow_ok").hash:
    case id("vehicle_body_repair_ok").hash:
    case id("vehicle_mechanic_ok").hash: news.take(&Answer::vehicle_spawn, vehicle_spawn); return;
    case id("field_work_ok").hash:
        news.take(&Answer::vehicle_spawn, vehicle_spawn);
        // Read after vehicle_spawn, so that the separate fuel figure overrides the one in the
        // record.
        if (const float* liters = news.get(&Answer::fuel_liters)) vehicle_spawn.fuel_liters = *liters;
        return;
    default: return;
    }
}

void Vehicles::reset() {
    vehicles.clear();
    vehicle_spawn = {};
    vehicle_cargo.clear();
    farm_park.clear();
    plot_park.clear();
    vehicle_hitch = {};
    vehicle_hitches.clear();
    vehicle_upgrades.clear();
    dealer_parking.clear();
}

// --- Questions ---

bool Vehicles::owns_vehicle(Id vehicle_id) const { return std::find(vehicles.begin(), vehicles.end(), vehicle_id) != vehicles.end(); }

bool Vehicles::is_out(Id vehicle_id) const { return vehicle_spawn.spawned && vehicle_spawn.vehicle_id == vehicle_id; }

Text Vehicles::name_of(Id vehicle_id) const {
    // The plain name stays while the paint is the factory's variant 1 and no workshop paint.
    // Otherwise the key is built from the id, for example item.tractor.repainted for tractor, with
    // the plain name as its argument.
    const Text name = VehicleCatalog::display_name(vehicle_id);
    const std::string_view paint = get_vehicle_upgrade(vehicle_id).paint_id.text();
    if (!VehicleUpgradeCatalog::is_workshop_paint(paint) && VehicleUpgradeCatalog::factory_variant(paint) == 1) return name;
    return {"item." + std::string(vehicle_id.text()) + ".repainted", "%s", {name}};
}
Hitch Vehicles::hitch_for_vehicle(Id vehicle_id) const {
    // The dictionary goes first. The fallback serves a hitch that was reported without a vehicle
    // before vehicle_spawn was known: it was never filed, and now belongs to the vehicle in
    // vehicle_spawn.
    if (const Hitch* hitch = vehicle_id ? vehicle_hitches.find(vehicle_id) : nullptr) return *hitch;
    // The last one told may be of another machine.
    const bool its_own = !vehicle_hitch.vehicle_id || vehicle_hitch.vehicle_id == vehicle_id;
    return its_own && vehicle_spawn.vehicle_id == vehicle_id ? vehicle_hitch : Hitch{};
}
bool Vehicles::vehicle_in_plot_park(Id vehicle_id) const {
    return std::any_of(plot_park.begin(), plot_park.end(), [&](const PlotParked& p) { return p.vehicle_id == vehicle_id; });
}
bool Vehicles::vehicle_in_farm_park(Id vehicle_id) const {
    return std::any_of(farm_park.begin(), farm_park.end(), [&](const FarmParked& p) { return p.vehicle_id == vehicle_id; });
}
std::optional<float> Vehicles::fuel_of(Id vehicle_id) const {
    // The record in vehicle_spawn goes before the farm park. The plot park is not searched, so a
    // vehicle listed only there gives no value.
    if (vehicle_spawn.vehicle_id == vehicle_id) return vehicle_spawn.fuel_liters;
    for (const FarmParked& parked : farm_park)
        if (parked.vehicle_id == vehicle_id) return parked.fuel_liters;
    return {};
}
// With a place_uid, slot and uid decide and the cell is ignored. With 0 the cell decides, and
// records that carry a uid do not match: asked for slot 2, cell 5,5 and uid 0, a record with uid 9
// on that cell is left out.
std::vector<PlotParked> Vehicles::plot_park_for_lot(int slot_id, int cell_x, int cell_y, int64_t place_uid) const {
    std::vector<PlotParked> parked;
    for (const PlotParked& p : plot_park)
        if (p.slot_id == slot_id && p.place_uid == place_uid && (place_uid || (p.cell_x == cell_x && p.cell_y == cell_y)))
            parked.push_back(p);
    return parked;
}
VehicleUpgrade Vehicles::get_vehicle_upgrade(Id vehicle_id) const {
    // Without an entry the caller gets a default upgrade that carries the id, and needs no check.
    const VehicleUpgrade* upgrade = vehicle_upgrades.find(vehicle_id);
    return upgrade ? *upgrade : VehicleUpgrade{.vehicle_id = vehicle_id};
}
int64_t Vehicles::vehicle_cargo_qty(Id item_id) const { return item_qty(vehicle_cargo, item_id); }
int64_t Vehicles::vehicle_cargo_weight() const { return TruckCargo::cargo_weight_kg(vehicle_cargo); }

// --- Requests ---

void Vehicles::buy_vehicle(Id vehicle_id, Id paint_id) {
    _net.line.send(Ask::buy_vehicle, {vehicle_id, paint_id ? std::optional(paint_id) : std::nullopt});
}
void Vehicles::spawn_vehicle(Id vehicle_id, const Vec3& pos, float rot_y, bool at_dealer, const std::optional<ParkingRef>& park) {
    // A parking building overrules the dealer: with park given, at_dealer is sent as false even if
    // the caller passed true.
    SpawnVehicle ask{vehicle_id, pos, rot_y, at_dealer && !park, {}, {}, {}, {}, {}};
    if (park) {
        ask.at_plot_park = true;
        ask.slot_id = park->slot_id;
        ask.cell_x = park->cell_x;
        ask.cell_y = park->cell_y;
        ask.place_uid = park->place_uid;
    }
    _net.line.send(Ask::spawn_vehicle, ask);
}
void Vehicles::despawn_vehicle(const std::optional<ParkingRef>& park) {
    // Signalled before the request, so that a listener's vehicle_fuel_sync is sent ahead of the
    // despawn.
    about_to_despawn();
    DespawnVehicle ask;
    if (park) ask = {true, park->slot_id, park->cell_x, park->cell_y, park->place_uid};
    _net.line.send(Ask::despawn_vehicle, ask);
}
void Vehicles::vehicle_field_work(int slot_id, int cell_x, int cell_y, const std::string& field_mode, const std::vector<Cell>& cells) {
    _net.line.send(Ask::vehicle_field_work, {slot_id, cell_x, cell_y, field_mode, cells.empty() ? std::nullopt : std::optional(cells)});
}
void Vehicles::place_implement(int slot_id, Id item_id, const Vec3& pos, float rot_y) {
    _net.line.send(Ask::place_implement, {slot_id, item_id, pos, rot_y});
}
void Vehicles::vehicle_hitch_op(int slot_id, const Vec3& pos, float rot_y, int64_t place_uid) {
    _net.line.send(Ask::vehicle_hitch, {slot_id, true, pos, rot_y, place_uid});
}
void Vehicles::vehicle_unhitch(int slot_id, const Vec3& pos, float rot_y) { _net.line.send(Ask::vehicle_unhitch, {slot_id, pos, rot_y}); }
void Vehicles::planter_set_seed(Id seed_type, int slot_id) { _net.line.send(Ask::planter_set_seed, {seed_type, slot_id}); }
// Leaves out the id of the vehicle in vehicle_spawn, so a request without an id stands for that
// one. The spawned flag is not looked at.
std::optional<Id> Vehicles::unless_out(Id vehicle_id) const {
    return vehicle_id == vehicle_spawn.vehicle_id ? std::nullopt : std::optional(vehicle_id);
}
void Vehicles::vehicle_refuel(Id vehicle_id, double gold_cost, float fuel_liters, bool finalize) {
    // Rounded up to whole gold: 12.1 becomes 13, 12.0 stays 12.
    const auto gold = static_cast<int64_t>(std::ceil(gold_cost));
    _net.line.send(Ask::vehicle_refuel, {gold, fuel_liters, finalize, unless_out(vehicle_id)});
}
void Vehicles::vehicle_fuel_can(Id vehicle_id, int liters, bool finalize) {
    _net.line.send(Ask::vehicle_fuel_can, {liters, finalize, unless_out(vehicle_id)});
}
void Vehicles::vehicle_fuel_sync(float fuel_liters) {
    // The local copy follows without waiting for an answer. The request goes out whether or not
    // the copy was changed.
    if (vehicle_spawn.fuel_liters) vehicle_spawn.fuel_liters = fuel_liters;
    _net.line.send(Ask::vehicle_fuel_sync, {fuel_liters});
}
void Vehicles::vehicle_hp_sync(int body_hp) { _net.line.send(Ask::vehicle_hp_sync, {body_hp}); }
void Vehicles::vehicle_body_repair() { _net.line.send(Ask::vehicle_body_repair); }
void Vehicles::vehicle_tow(const Vec3& pos, float rot_y) { _net.line.send(Ask::vehicle_tow, {pos, rot_y}); }
void Vehicles::vehicle_mechanic_call() { _net.line.send(Ask::vehicle_mechanic_call); }
void Vehicles::vehicle_upgrade(Id vehicle_id, int engine_pct, int cargo_pct, int tank_pct, Id paint_id) {
    _net.line.send(Ask::vehicle_upgrade, {vehicle_id, engine_pct, cargo_pct, tank_pct, paint_id});
}
void Vehicles::vehicle_load(int slot_id, const std::vector<CargoPacks>& loads, const std::string& load_source) {
    _net.line.send(Ask::vehicle_load, {slot_id, loads, load_source, true});
}
void Vehicles::vehicle_unload(int slot_id) { _net.line.send(Ask::vehicle_unload, {slot_id, true}); }
// The cargo stays listed until the answer comes; a vehicle_sell_ok that names no cargo then
// empties it.
void Vehicles::vehicle_sell_cargo(const std::vector<CargoPacks>& loads, const std::string& sell_site, int64_t gold) {
    _net.line.send(Ask::vehicle_sell_cargo, {loads, sell_site, true, gold});
}
