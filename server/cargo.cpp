// What vehicles carry, to and from the farm.
#include "rules/building_place.h"
#include "rules/truck_cargo.h"
#include "server/checks.h"
#include "server/profile.h"
#include "server/upkeep.h"
#include "server/vehicles.h"
#include "server/yard.h"

#include <algorithm>

namespace {

constexpr float STORE_REACH_M = 10;  // from a vehicle to where a store is loaded

Refused at_store(const Plot& plot, const OwnVehicle& vehicle) {
    const MC::GridPos grid = MC::id_to_grid(plot.record.slot_id);
    const Vec3 middle = MC::slot_to_world(grid.gx, grid.gy);
    for (const Building& store : plot.record.buildings) {
        const BuildingRole role = BuildingCatalog::def(store.building_id).role;
        if (role != BuildingRole::silo && role != BuildingRole::warehouse) continue;
        const Vec3 point = BuildingCatalog::truck_checkpoint_world_pos(store.building_id, store.cell_x, store.cell_y, middle,
                                                                       store.rotation);
        if (glm::distance(Vec2(point.x, point.z), Vec2(vehicle.x, vehicle.z)) <= STORE_REACH_M) return "";
    }
    return "necesitas almacén o silo";
}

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
    OwnVehicle* vehicle = nullptr;
    if (Refused no = at_the_wheel(visitor, vehicle)) return no;
    if (Refused no = at_store(plot, *vehicle)) return no;
    if (vehicle->cargo.empty()) return "nada descargable aquí";
    Refused reason;
    bool any = false;
    for (ItemLine& line : vehicle->cargo) {
        int64_t stored = line.qty;
        if (Refused no = store(plot, line.item_id, stored)) reason = no;
        if (stored <= 0) continue;
        move_fresh(vehicle->fresh, visitor.account->fresh_stored, line.item_id, stored);
        line.qty -= stored;
        any = true;
    }
    if (!any) return reason;
    std::erase_if(vehicle->cargo, [](const ItemLine& line) { return line.qty <= 0; });
    answer_cargo(town, visitor, plot, Say::vehicle_unload_ok, *vehicle);
    return "";
}

}  // namespace

void add_cargo(Requests& requests) { requests.on(Ask::vehicle_unload, &unload); }
