/*
 * Puts vehicles into parking buildings by writing the building's uid and cell into the vehicle;
 * the building itself holds no list. How full a lot is gets counted from the garage of the account
 * passed in, so a place is free again once no vehicle there names it. Both ways in check the role
 * and the count before put_in changes the vehicle, and neither saves the account.
 */
#include "server/parking.h"

#include "base/flat.h"
#include "rules/building_catalog.h"
#include "rules/building_place.h"
#include "rules/map.h"
#include "server/checks.h"
#include "server/settle.h"

#include <algorithm>

namespace {

constexpr int PLACES = 2;
constexpr float LOT_REACH_M = 12;  // from a vehicle to the middle of the building

int parked_in(const Account& owner, const Building& lot) {
    return static_cast<int>(std::count_if(owner.garage.begin(), owner.garage.end(), [&](const OwnVehicle& own) {
        return own.in_lot && own.lot_uid == lot.place_uid && own.lot_x == lot.cell_x && own.lot_y == lot.cell_y;
    }));
}

bool is_lot(const Building& building) { return BuildingCatalog::def(building.building_id).role == BuildingRole::parking; }

void put_in(const Building& lot, OwnVehicle& vehicle) {
    vehicle.standing = false;
    vehicle.spawn_slot = 0;
    vehicle.in_lot = true;
    vehicle.lot_uid = lot.place_uid;
    vehicle.lot_x = lot.cell_x;
    vehicle.lot_y = lot.cell_y;
}

}  // namespace

bool is_lot_used(const Account& owner, const Building& lot) { return is_lot(lot) && parked_in(owner, lot) > 0; }

Refused park_in_lot(Plot& plot, const Account& me, OwnVehicle& vehicle, const DespawnVehicle& where) {
    const Building* lot = building_at(plot, where.place_uid, {where.cell_x.value_or(-1), where.cell_y.value_or(-1)});
    if (!lot || !is_lot(*lot)) return "no parking lot here";
    const Vec2 middle = BuildingCatalog::building_local_center_xz(*lot);
    if (flat_distance(on_plot(plot.record.slot_id, middle.x, middle.y), vehicle.position()) > LOT_REACH_M) return "vehicle too far";
    // With one vehicle inside, 1 >= 2 fails and the second gets in; a third finds 2 >= 2.
    if (parked_in(me, *lot) >= PLACES) return "parking lot full";
    put_in(*lot, vehicle);
    return "";
}

bool park_at_home(Town& town, const Account& me, OwnVehicle& car) {
    const Plot* plot = town.own_plot(me);
    if (!plot || MC::slot_at_world({car.x, 0, car.z}) != plot->record.slot_id) return false;
    // The first lot in building order with room is taken, with no test of reach: standing anywhere
    // on the own plot is enough.
    for (const Building& building : plot->record.buildings) {
        if (!is_lot(building) || parked_in(me, building) >= PLACES) continue;
        put_in(building, car);
        return true;
    }
    return false;
}
