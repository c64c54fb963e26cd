// The player's vehicles and what they pull and carry, everybody's vehicles out in the world, and the requests.
#pragma once

#include "base/signal.h"
#include "base/text.h"
#include "records/messages/news.h"
#include "records/messages/requests.h"

#include <optional>
#include <string>
#include <vector>

class GameNet;

// A parking building on the player's own plot.
struct ParkingRef {
    int slot_id = -1, cell_x = 0, cell_y = 0;
    int64_t place_uid = 0;
};

class Vehicles {
public:
    explicit Vehicles(GameNet& net) : _net(net) {}

    // Read freely; only the session writes.
    std::vector<Id> vehicles;    // owned
    VehicleSpawn vehicle_spawn;  // the one in the world, if any
    std::vector<ItemLine> vehicle_cargo;
    std::vector<FarmParked> farm_park;
    std::vector<PlotParked> plot_park;
    Hitch vehicle_hitch;                // last reported
    Dictionary<Hitch> vehicle_hitches;  // by vehicle
    Dictionary<VehicleUpgrade> vehicle_upgrades;
    std::vector<DealerParked> dealer_parking;
    std::vector<WorldVehicle> world_vehicles;

    bool owns_vehicle(Id vehicle_id) const;
    bool is_out(Id vehicle_id) const;              // the one in the world
    Text name_of(Id vehicle_id) const;             // without the colour that it had when new, once it has another
    Hitch hitch_for_vehicle(Id vehicle_id) const;  // without implement: none
    bool vehicle_in_plot_park(Id vehicle_id) const;
    bool vehicle_in_farm_park(Id vehicle_id) const;
    std::optional<float> fuel_of(Id vehicle_id) const;  // litres, of one that stands in the world
    std::vector<PlotParked> plot_park_for_lot(int slot_id, int cell_x, int cell_y, int64_t place_uid) const;
    VehicleUpgrade get_vehicle_upgrade(Id vehicle_id) const;
    int64_t vehicle_cargo_qty(Id item_id) const;
    int64_t vehicle_cargo_weight() const;  // kg

    void buy_vehicle(Id vehicle_id, Id paint_id = {});
    void spawn_vehicle(Id vehicle_id, const Vec3& pos, float rot_y, bool at_dealer = false, const std::optional<ParkingRef>& park = {});
    void despawn_vehicle(const std::optional<ParkingRef>& park = {});
    void vehicle_field_work(int slot_id, int cell_x, int cell_y, const std::string& field_mode, const std::vector<Cell>& cells = {});
    void place_implement(int slot_id, Id item_id, const Vec3& pos, float rot_y = 0);
    void vehicle_hitch_op(int slot_id, const Vec3& pos, float rot_y, int64_t place_uid = 0);
    void vehicle_unhitch(int slot_id, const Vec3& pos, float rot_y);
    void planter_set_seed(Id seed_type, int slot_id = -1);
    void vehicle_refuel(Id vehicle_id, double gold_cost, float fuel_liters, bool finalize = false);
    void vehicle_fuel_can(Id vehicle_id, int liters, bool finalize = false);
    void vehicle_fuel_sync(float fuel_liters);
    void vehicle_hp_sync(int body_hp);
    void vehicle_body_repair();
    void vehicle_tow(const Vec3& pos, float rot_y);
    void vehicle_mechanic_call();
    void vehicle_upgrade(Id vehicle_id, int engine_pct, int cargo_pct, int tank_pct, Id paint_id);
    void vehicle_load(int slot_id, const std::vector<CargoPacks>& loads, const std::string& load_source = "warehouse");
    void vehicle_unload(int slot_id);
    void vehicle_sell_cargo(const std::vector<CargoPacks>& loads, const std::string& sell_site, int64_t gold);  // what was agreed

    Signal<const AnswerPatch&> vehicles_changed;
    Signal<const Dictionary<VehicleUpgrade>&> vehicle_upgrades_changed;
    Signal<const std::vector<DealerParked>&> dealer_parking_changed;
    Signal<const std::vector<WorldVehicle>&> world_vehicles_changed;
    Signal<> about_to_despawn;  // the last moment to report the tank's level
    Signal<const MechanicNews&> mechanic_accepted, mechanic_cancelled;

    // --- For the session itself ---
    void start();
    void apply_profile(AnswerPatch& news);
    void apply_hitches(const AnswerPatch& news);
    void apply_cargo(Id op, AnswerPatch& news);
    void apply_result(Id op, AnswerPatch& news);  // of an answer about vehicles
    void reset();

private:
    void apply_parks(AnswerPatch& news);
    void apply_upgrades(const AnswerPatch& news);
    void apply_lists(AnswerPatch& news);
    std::optional<Id> unless_out(Id vehicle_id) const;

    GameNet& _net;
};
