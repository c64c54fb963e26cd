/*
 * Keeps track of where the vehicles of each account are: in the garage, in a parking lot, in a
 * dealer's bay or out in the world. An account has one record per vehicle, whose `standing` tells
 * whether it is in the world, while `vehicle_out` names the one that its owner uses. Requests
 * check everything first, then change the record, keep the account and answer the player. What
 * others can see only sets a flag on the town, and tell_vehicles later sends the whole picture to
 * everybody and clears it.
 */
#include "server/vehicles.h"

#include "rules/truck_cargo.h"
#include "rules/vehicle_upgrades.h"
#include "rules/vehicles.h"
#include "server/checks.h"
#include "server/deeds.h"
#include "server/parking.h"
#include "server/profile.h"

#include <algorithm>

namespace {

// Seconds. Who left at 1000 has his car put into the garage from 1120 on.
constexpr double AWAY_S = 120;
// Bays count from 1, since a spawn_slot of 0 means that the vehicle is in none.
constexpr int DEALER_SLOTS = 15;
constexpr float BAY_M = 3.5f;  // who is farther from a bay's middle leaves it free

// The pointer leads into the account's own record, so callers change the garage through it.
OwnVehicle* find_vehicle(Account& me, Id vehicle) {
    for (OwnVehicle& own : me.garage)
        if (own.vehicle_id == vehicle) return &own;
    return nullptr;
}
// Ownership is read from `vehicles`, not from the garage, whose records may be made later.
bool owns(const Account& me, Id vehicle) { return std::find(me.vehicles.begin(), me.vehicles.end(), vehicle) != me.vehicles.end(); }

// The common end of buying, taking out and putting away. It comes after the last change, because
// the answer is built from the account as it is now.
void answer_vehicles(Town& town, Visitor& visitor) {
    Account& me = *visitor.account;
    town.keep(me);
    AnswerPatch news = purse(me);
    add_vehicles(town, me, news);
    visitor.say(Say::vehicle_ok, news);
    vehicles_changed(town);
}

// Somebody may sit in his vehicle for a while before he leaves the bay, or stop in it again.
bool stands_in(const OwnVehicle& own, int slot, const Vec3& first_bay) {
    // A vehicle still in a bay takes that one and no other. One that does not stand in the world
    // takes none.
    if (!own.standing || own.spawn_slot > 0) return own.standing && own.spawn_slot == slot;
    // The first bay's place is known from the request, so whatever has been driven there blocks
    // it, wherever it came from.
    if (slot == 1) return std::hypot(own.x - first_bay.x, own.z - first_bay.z) < BAY_M;
    // Of the other bays only the place noted by drive_to is known. With bay 4 left at (10, 20), a
    // vehicle at (12, 21) is 2.2 m off and still blocks it, while at (10, 24) it is 4 m off and
    // the bay is free.
    return own.left_bay == slot && std::hypot(own.x - own.bay_x, own.z - own.bay_z) < BAY_M;
}

// The lowest free bay, or 0 if all are taken. The garages of all accounts are searched, also of
// players who are not here.
int free_slot(const Town& town, const Vec3& first_bay) {
    for (int slot = 1; slot <= DEALER_SLOTS; ++slot) {
        const bool taken = std::any_of(town.accounts.begin(), town.accounts.end(), [&](const auto& row) {
            return std::any_of(row.second->garage.begin(), row.second->garage.end(),
                               [&](const OwnVehicle& own) { return stands_in(own, slot, first_bay); });
        });
        if (!taken) return slot;
    }
    return 0;
}

Refused buy(Town& town, Visitor& visitor, const BuyVehicle& asked) {
    Account& me = *visitor.account;
    const VehicleCatalog::VehicleDef* def = VehicleCatalog::get_def(asked.vehicle_id);
    if (!def || (def->admin_only && !me.is_admin)) return "unknown vehicle";
    if (owns(me, asked.vehicle_id)) return "already owned";
    if (Refused no = in_town(visitor)) return no;
    if (Refused no = can_pay(me, def->price)) return no;
    me.gold -= def->price;
    me.vehicles.push_back(asked.vehicle_id);
    own_vehicle(me, asked.vehicle_id);
    // Of the paints only those that the factory delivers come with the vehicle.
    const std::string_view paint = asked.paint_id ? asked.paint_id->text() : "";
    // Another paint does not stop the purchase. It is dropped and the vehicle comes without a
    // paint entry.
    if (def->factory_colors && VehicleUpgradeCatalog::parse_paint(paint).finish == "factory" && VehicleUpgradeCatalog::paint_valid(paint))
        me.vehicle_upgrades.push_back({.vehicle_id = asked.vehicle_id, .paint_id = *asked.paint_id});
    answer_vehicles(town, visitor);
    count_deed(town, visitor, "buy_vehicle");
    reach(town, visitor, "vehicles_owned", static_cast<int64_t>(me.vehicles.size()));
    return "";
}

Refused take_out(Town& town, Visitor& visitor, const SpawnVehicle& asked) {
    Account& me = *visitor.account;
    if (!VehicleCatalog::has(asked.vehicle_id)) return "unknown vehicle";
    if (!owns(me, asked.vehicle_id)) return "vehicle not owned";
    if (!visitor.present) return "sin tu posición (mueve un poco)";
    const Vec3 here = visitor.figure.position();
    // Makes the record if an owned vehicle has none yet, which is why ownership is checked before.
    OwnVehicle& own = own_vehicle(me, asked.vehicle_id);
    if (own.standing) {
        // It stays where it is, whatever the client thinks: he gets in there.
        if (glm::distance(here, own.position()) > VEHICLE_REACH_M) return "vehicle too far";
    } else {
        const bool from_lot = asked.at_plot_park.value_or(false);
        // Where the client believes the vehicle to be must agree with the record, or one stored in
        // a lot could be fetched from the garage as well.
        if (from_lot != own.in_lot) return own.in_lot ? "vehicle stored in plot parking" : "vehicle not in plot park";
        // Building and cell must both match: a vehicle in cell (3, 4) is not handed out at (3, 5).
        if (from_lot && (own.lot_uid != asked.place_uid.value_or(0) || own.lot_x != asked.cell_x || own.lot_y != asked.cell_y))
            return "wrong parking lot";
        // At the dealer the place is measured from the middle of town, elsewhere from the player
        // himself.
        const float away = asked.at_dealer ? std::hypot(asked.position.x, asked.position.z) : glm::distance(here, asked.position);
        if (!finite(asked.position) || !finite(asked.rot_y) || away > (asked.at_dealer ? MC::TOWN_RADIUS : VEHICLE_REACH_M))
            return "vehicle too far";
        const int bay = asked.at_dealer ? free_slot(town, asked.position) : 0;
        if (asked.at_dealer) {
            if (Refused no = in_town(visitor)) return no;
            if (bay == 0) return "dealer parking full";
        }
        // Nothing refuses from here on, so a refused request leaves the vehicle where it was.
        own.standing = true;
        own.in_lot = false;
        own.body_hp = std::max(own.body_hp, VehicleUpgradeCatalog::WRECK_HP);
        own.spawn_slot = bay;
        own.x = asked.position.x;
        own.y = asked.position.y;
        own.z = asked.position.z;
        own.rot_y = asked.rot_y;
    }
    // Must come before the next line: garage_car works on `vehicle_out`, which still names the
    // former vehicle. A farm machine stays where it stands.
    if (me.vehicle_out != asked.vehicle_id) garage_car(town, me, true);
    me.vehicle_out = asked.vehicle_id;
    answer_vehicles(town, visitor);
    return "";
}

Refused put_away(Town& town, Visitor& visitor, const DespawnVehicle& asked) {
    Account& me = *visitor.account;
    OwnVehicle* out = vehicle_out(me);
    if (!out) return "no vehicle spawned";
    if (asked.at_plot_park.value_or(false)) {
        Plot* plot = town.active_plot(me, asked.slot_id.value_or(-1));
        if (!plot) return "not your active plot";
        // The lot may still refuse, so this comes before the vehicle is taken out of the world.
        if (Refused no = park_in_lot(*plot, me, *out, asked)) return no;
    }
    // Position and fuel stay in the record. Clearing the slot frees a dealer's bay at once.
    out->standing = false;
    out->spawn_slot = 0;
    me.vehicle_out = {};
    answer_vehicles(town, visitor);
    return "";
}

// What a driver burns and breaks. Both only ever fall by this, and nobody is answered.
Refused burn(Town& town, Visitor& visitor, const FuelLevel& asked) {
    OwnVehicle* out = find_vehicle(*visitor.account, visitor.account->vehicle_out);
    if (!out || !finite(asked.fuel_liters)) return "";
    // With 30 litres left, a report of 25 is taken over and one of 40 changes nothing.
    out->fuel_liters = clamp(asked.fuel_liters, 0.0f, out->fuel_liters);
    town.keep(*visitor.account);
    return "";
}
Refused take_harm(Town& town, Visitor& visitor, const BodyLevel& asked) {
    Account& me = *visitor.account;
    OwnVehicle* out = find_vehicle(me, me.vehicle_out);
    if (!out) return "";
    // The floor depends on the present state and on whether a guide step is set, so one report
    // cannot lower the body further than least_body_hp allows.
    out->body_hp = clamp(asked.body_hp, VehicleUpgradeCatalog::least_body_hp(out->body_hp, bool(me.guide_step)), out->body_hp);
    town.keep(me);
    return "";
}

// Counted only if his vehicle really stands in the world. Otherwise the request passes in silence.
Refused board(Town& town, Visitor& visitor, const Nothing&) {
    if (spawn_of(*visitor.account).spawned) count_deed(town, visitor, "board_vehicle");
    return "";
}

}  // namespace

void add_vehicle_requests(Requests& requests) {
    requests.on(Ask::buy_vehicle, &buy);
    requests.on(Ask::spawn_vehicle, &take_out);
    requests.on(Ask::despawn_vehicle, &put_away);
    requests.on(Ask::vehicle_fuel_sync, &burn);
    requests.on(Ask::vehicle_hp_sync, &take_harm);
    requests.on(Ask::tutorial_board, &board);
}

VehicleSpawn spawn_of(const Account& me) {
    for (const OwnVehicle& out : me.garage)
        if (out.vehicle_id == me.vehicle_out && out.standing)
            return {true, out.vehicle_id, out.spawn_slot, out.x, out.y, out.z, out.rot_y, out.fuel_liters, out.body_hp};
    return {};
}

// The catalogue's tank, enlarged by the upgrade's percentage. Without an upgrade that is 0
// percent, and an unknown vehicle holds nothing.
float tank_of(const Account& me, Id vehicle) {
    int pct = 0;
    for (const VehicleUpgrade& upgrade : me.vehicle_upgrades)
        if (upgrade.vehicle_id == vehicle) pct = upgrade.tank_pct;
    const VehicleCatalog::VehicleDef* def = VehicleCatalog::get_def(vehicle);
    return def ? static_cast<float>(VehicleUpgradeCatalog::tank_liters(def->fuel_tank, pct)) : 0;
}

OwnVehicle& own_vehicle(Account& me, Id vehicle) {
    if (OwnVehicle* known = find_vehicle(me, vehicle)) return *known;
    return me.garage.emplace_back(OwnVehicle{.vehicle_id = vehicle, .fuel_liters = tank_of(me, vehicle)});
}

// An empty id finds nothing, so vehicle_out gives nullptr while no vehicle is in use.
OwnVehicle* standing_vehicle(Account& me, Id vehicle) {
    OwnVehicle* own = vehicle ? find_vehicle(me, vehicle) : nullptr;
    return own && own->standing ? own : nullptr;
}
OwnVehicle* vehicle_out(Account& me) { return standing_vehicle(me, me.vehicle_out); }

std::vector<FarmParked> parked_machines(const Account& me) {
    std::vector<FarmParked> parked;
    for (const OwnVehicle& own : me.garage)
        if (own.standing && own.vehicle_id != me.vehicle_out)
            parked.push_back({own.vehicle_id, own.x, own.y, own.z, own.rot_y, own.fuel_liters, own.body_hp});
    return parked;
}

// His figure must sit in the very vehicle that is out. `out` is set even when this refuses, and
// may then be nullptr.
Refused at_the_wheel(const Visitor& visitor, OwnVehicle*& out) {
    out = vehicle_out(*visitor.account);
    const bool drives = out && visitor.figure.in_vehicle && visitor.figure.vehicle_id == out->vehicle_id;
    return drives ? "" : "debes ir en el vehículo";
}

int64_t cargo_room(const Account& me, const OwnVehicle& own) {
    int pct = 0;
    for (const VehicleUpgrade& upgrade : me.vehicle_upgrades)
        if (upgrade.vehicle_id == own.vehicle_id) pct = upgrade.cargo_pct;
    // An overloaded vehicle has no room rather than a negative one: 1200 kg on a capacity of 1000
    // gives 0.
    return std::max<int64_t>(0, TruckCargo::capacity_kg(own.vehicle_id, pct) - TruckCargo::cargo_weight_kg(own.cargo));
}

bool drive_to(Town& town, Account& me, Id vehicle, const Vec3& place, float rot_y) {
    OwnVehicle* own = vehicle && vehicle == me.vehicle_out ? find_vehicle(me, vehicle) : nullptr;
    if (!own || !own->standing) return false;
    // True only for the first move out of a bay. The place of that move is noted as the bay's
    // middle for stands_in, and the others are told because the vehicle changes from the list of
    // bays to that of the open world.
    if (const int32_t bay = std::exchange(own->spawn_slot, 0)) {
        own->left_bay = bay;
        own->bay_x = place.x;
        own->bay_z = place.z;
        vehicles_changed(town);
    }
    own->x = place.x;
    own->y = place.y;
    own->z = place.z;
    own->rot_y = rot_y;
    return true;
}

// Leaves `vehicle_out` alone, so a vehicle that is not in use becomes a parked one.
void stand_vehicle(Town& town, Account& me, Id vehicle, const Vec3& place, float rot_y) {
    OwnVehicle& own = own_vehicle(me, vehicle);
    own.standing = true;
    own.x = place.x;
    own.y = place.y;
    own.z = place.z;
    own.rot_y = rot_y;
    town.keep(me);
    vehicles_changed(town);
}

void garage_car(Town& town, Account& me, bool at_home) {
    if (!me.vehicle_out || VehicleCatalog::is_farm_machine(me.vehicle_out)) return;
    // park_at_home is tried only with `at_home`. If it takes the car, the record stays as it left
    // it; if not, the car goes into the garage.
    if (OwnVehicle* car = vehicle_out(me); car && !(at_home && park_at_home(town, me, *car))) {
        car->standing = false;
        car->spawn_slot = 0;
    }
    // Noted before the next line forgets which car it was.
    if (!at_home) me.garaged = me.vehicle_out;  // he leaves, or has left
    me.vehicle_out = {};
    town.keep(me);
    vehicles_changed(town);
}

void garage_left_cars(Town& town) {
    for (const auto& [user, me] : town.accounts) {
        // Zero means that he is not away or has been dealt with.
        if (me->left_at <= 0 || town.now() < me->left_at + AWAY_S) continue;
        me->left_at = 0;
        // Kept here too, because garage_car returns early without keeping when no car is out.
        town.keep(*me);
        garage_car(town, *me);
    }
}

void add_vehicles(Town& town, const Account& me, AnswerPatch& news) {
    const Plot* plot = town.own_plot(me);
    news.set(&Answer::vehicles, me.vehicles);
    news.set(&Answer::vehicle_spawn, spawn_of(me));
    // vehicle_out wants an account that it may change but only reads it, so the cast alters
    // nothing.
    const OwnVehicle* out = vehicle_out(const_cast<Account&>(me));
    news.set(&Answer::vehicle_cargo, out ? out->cargo : std::vector<ItemLine>{});
    news.set(&Answer::farm_park, parked_machines(me));
    std::vector<PlotParked> in_lots;
    for (const OwnVehicle& own : me.garage)
        if (own.in_lot) in_lots.push_back({own.vehicle_id, plot ? plot->record.slot_id : -1, own.lot_x, own.lot_y, own.lot_uid});
    news.set(&Answer::plot_park, std::move(in_lots));
    news.set(&Answer::vehicle_hitches, me.hitches);
    news.set(&Answer::vehicle_upgrades, me.vehicle_upgrades);
}

void vehicles_changed(Town& town) { town.untold_vehicles = true; }

void add_everybodys_vehicles(const Town& town, AnswerPatch& news) {
    std::vector<DealerParked> bays;
    std::vector<WorldVehicle> standing;
    for (const auto& [user, me] : town.accounts) {
        for (const OwnVehicle& own : me->garage) {
            if (!own.standing) continue;
            // Who stands in a bay is told by its number alone. The rest go with place, paint and
            // implement.
            if (own.spawn_slot > 0) {
                bays.push_back({user, own.vehicle_id, own.spawn_slot});
                continue;
            }
            WorldVehicle& there = standing.emplace_back(WorldVehicle{user, own.vehicle_id, own.x, own.y, own.z, own.rot_y, {}, {}});
            for (const VehicleUpgrade& upgrade : me->vehicle_upgrades)
                if (upgrade.vehicle_id == own.vehicle_id) there.paint_id = upgrade.paint_id;
            for (const Hitch& hitch : me->hitches)
                if (hitch.vehicle_id == own.vehicle_id) there.implement_id = hitch.implement_id;
        }
    }
    news.set(&Answer::dealer_parking, std::move(bays));
    news.set(&Answer::world_vehicles, std::move(standing));
}

void tell_vehicles(Town& town) {
    // The flag is taken down as it is read, so many changes between two calls cost one telling.
    if (!std::exchange(town.untold_vehicles, false)) return;
    AnswerPatch all;
    add_everybodys_vehicles(town, all);
    AnswerPatch bays, standing;
    bays.set(&Answer::dealer_parking, std::move(all.value.dealer_parking));
    standing.set(&Answer::world_vehicles, std::move(all.value.world_vehicles));
    town.tell_all(Say::dealer_parking, bays);
    town.tell_all(Say::world_vehicles, standing);
}
