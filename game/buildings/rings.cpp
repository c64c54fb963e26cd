/*
 * Marks the places where the owner of a building can use it. add_rings() hangs one Rings node on
 * the building, and ready() decides from the definition and the record which markers it gets;
 * mark() adds one of them. Where there is no session, or the slot is somebody else's, the node
 * stays empty.
 */
#include "game/buildings/building_part.h"
#include "game/common/session_service.h"
#include "game/effects/checkpoint_marker.h"
#include "rules/building_place.h"

namespace {

// Radii of the rings where one stands, looks through the stock.
constexpr float WALK_RING = PBC::CELL_SIZE * 0.18f, LOOK_RING = PBC::CELL_SIZE * 0.16f;

// Others can't use it, and see a yard without rings.
class Rings : public Node3D {
public:
    // Keeps a reference to the building that it is added to as a child.
    explicit Rings(const FarmBuilding& building) : Node3D("Rings"), _building(building) {}

private:
    void ready() override;
    // The service gives the colour and overwrites one set in `look`; the rest of the look is the
    // caller's.
    void mark(Id service, const Vec3& at, const char* name, MarkerLook look = {.radius = WALK_RING, .near_m = 0}) {
        look.color = CheckpointMarker::preset_color(service);
        add<CheckpointMarker>(look, name)->set_position(at);
    }
    const FarmBuilding& _building;
};

// The role or the id picks one branch of the chain, while the craft stations are asked about
// separately below, so one building can get rings from both. The record is read here and not
// followed: a pen gets its repair ring if its durability is below 100 at this moment.
void Rings::ready() {
    using namespace BuildingCatalog;
    const GameNet* net = game_net_if_any(this);
    if (!net || !net->is_my_slot(_building.slot_id())) return;
    const BuildingDef& def = _building.def();
    const Vec3 walk = checkpoint_local_offset(def.id);
    if (def.role == BuildingRole::warehouse || def.role == BuildingRole::silo) {
        const bool silo = def.role == BuildingRole::silo;
        // A silo's rings for storing and browsing are for people on foot; a warehouse's lack that
        // limit.
        mark(silo ? id("silo") : id("storage"), walk, "StorageCheckpoint", {.radius = WALK_RING, .near_m = 0, .on_foot = silo});
        // Vehicles have a spot and a ring size of their own, apart from the one for walkers.
        mark(id("truck"), truck_checkpoint_local_offset(def.id), "TruckLoadCheckpoint",
             {.radius = PARK_RING, .near_m = 22, .for_vehicles = true});
        mark(silo ? id("browse_silo") : id("browse"), browse_checkpoint_local_offset(def.id), "StorageBrowseCheckpoint",
             {.radius = LOOK_RING, .near_m = 8, .on_foot = silo});
    } else if (def.role == BuildingRole::parking) {
        mark(id("parking"), walk, "ParkingCheckpoint");
    } else if (def.id == id("building_windmill_l1")) {
        mark(id("mill"), walk, "MillCheckpoint");
    } else if (def.role == BuildingRole::light) {
        // Only for whoever comes to its switch: from farther off it is a second light at the lamp's foot.
        mark(id("power"), walk, "PowerCheckpoint", {.radius = WALK_RING, .near_m = 2.5f});
    } else if (def.role == BuildingRole::animal_pen && _building.record().durability < 100) {
        mark(id("repair"), walk, "RepairCheckpoint");
    }
    // Not part of the chain above, so it holds whatever the role is.
    if (def.craft_station == CraftStation::pot) mark(id("craft_pot"), walk, "CraftPotCheckpoint");
    if (def.craft_station == CraftStation::sewing) mark(id("craft_sewing"), walk, "CraftSewingCheckpoint");
}

}  // namespace

void add_rings(FarmBuilding& building) { building.add<Rings>(building); }
