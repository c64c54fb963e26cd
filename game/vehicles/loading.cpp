// What the interact key does at the own stores while the player drives.
#include "game/common/session_service.h"
#include "game/player/world_interact.h"
#include "game/vehicles/farm_vehicle.h"
#include "game/vehicles/vehicle_manager.h"
#include "session/plots.h"

std::optional<Offer> VehicleManager::loading_offer() const {
    GameNet* net = game_net_if_any(this);
    if (!is_driving() || !net) return {};
    const int slot = MC::slot_at_world(_active->position());
    const bool stone = _active->vehicle_id() == id("truck_rocks");
    if (!net->is_my_slot(slot)) {
        // Stone is loaded out of the bag wherever one is, but where it is sold it is sold.
        const WorldInteract* interact = WorldInteract::of(this);
        if (!stone || !interact || interact->nearest_interactable(true)) return {};
        return Offer{"ui.offer.load", [this] { return open_window(this, "TruckCargoUI", {.detail = "inventory"}); }};
    }
    const Facility store = net->plots.storage_truck_load_near(slot, net->plot_origin(slot), _active->position());
    if (net->vehicles.vehicle_cargo_weight() <= 0 || (store == Facility::none && stone)) {
        if (store == Facility::none && !stone) return {};
        const char* source = stone ? "inventory" : store == Facility::silo ? "silo" : "warehouse";
        return Offer{"ui.offer.load", [this, slot, source] { return open_window(this, "TruckCargoUI", {.slot = slot, .detail = source}); }};
    }
    if (store == Facility::none) return {};
    return Offer{"ui.offer.unload", [net, slot] {
                     net->vehicles.vehicle_unload(slot);
                     return true;
                 }};
}
