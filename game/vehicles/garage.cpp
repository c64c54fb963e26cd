// How vehicles come out of the garage, the dealer's yard and the parking buildings of the own plot, and go back there.
#include "base/flat.h"
#include "game/common/session_service.h"
#include "game/common/things.h"
#include "game/player/local_player.h"
#include "game/player/offers.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_toast.h"
#include "game/vehicles/farm_vehicle.h"
#include "game/vehicles/vehicle_manager.h"
#include "rules/building_catalog.h"
#include "rules/building_place.h"
#include "rules/placement.h"

constexpr float ROOF_M = 8;
constexpr float PASSES_KMH = 12;                 // faster he only drives past
constexpr float AT_LOT_M = 2, MEANS_LOT_M = 10;  // from a vehicle's body to the parking building it stands at, or is meant for
constexpr float ON_FOOT_M = 1;                   // from whoever gets out beside it

// A place before the player, or elsewhere around him, that is wide enough and under the open sky.
static Vec3 room_near(const LocalPlayer& player, const VehicleCatalog::VehicleDef& def) {
    const PhysicsWorld& things = PhysicsWorld::of(player);
    const float length = def.collision_size.z, radius = def.collision_size.x / 2;
    const Vec3 ahead = player.ahead();
    for (const float away : {4.0f, 6.0f, 8.0f, 11.0f})
        for (const float turn : {0.0f, 0.8f, -0.8f, 1.6f, -1.6f, 2.4f, -2.4f, PI}) {
            const Vec3 place = player.position() + from_yaw(turn) * ahead * away, chest = place + Vec3(0, 1, 0);
            bool free = true;
            for (const float along : {-0.5f, 0.0f, 0.5f}) {
                const Vec3 at = place + ahead * (along * (length - 2 * radius)) + Vec3(0, radius + 0.5f, 0);
                free = free && !things.touches(at, radius, {VEHICLE_MASK | LAYER_KERB});
            }
            if (free && !things.ray(player.position() + Vec3(0, 1, 0), chest, {BUILDING_MASK | LAYER_FENCE}) &&
                !things.ray(chest, chest + Vec3(0, ROOF_M, 0), {BUILDING_MASK}))
                return place;
        }
    return player.position() + ahead * 4.0f;
}

static std::optional<ParkingRef> lot_of(const Visit& visit) {
    if (kind_of(visit.thing) != ThingKind::building) return {};
    return ParkingRef{visit.slot, visit.thing.cell_x, visit.thing.cell_y, visit.thing.uid};
}

// --- out ---

bool VehicleManager::spawn_at_player(Id vehicle, const std::optional<ParkingRef>& from) {
    GameNet* net = game_net_if_any(this);
    const LocalPlayer* body = player();
    const VehicleCatalog::VehicleDef* def = VehicleCatalog::get_def(vehicle);
    if (!net || !net->is_online() || !body || !def) return false;
    const Vec3 ahead = body->ahead();
    net->vehicles.spawn_vehicle(vehicle, room_near(*body, *def), std::atan2(ahead.x, ahead.z), false, from);
    return true;
}

bool VehicleManager::take_out(Id vehicle, const Visit& visit) {
    GameNet* net = game_net_if_any(this);
    if (!net || !net->is_online() || !player()) return false;
    if (is_driving()) dismount();
    const auto lot = lot_of(visit);
    const DealerYard* yard = lot ? nullptr : dealer_yard(*tree());
    if (const auto bay = yard ? yard->bay(1) : std::nullopt) {
        const Vec3 ahead = bay->rotation * Vec3(0, 0, 1);
        net->vehicles.spawn_vehicle(vehicle, bay->position, std::atan2(ahead.x, ahead.z), true);
    } else if (!spawn_at_player(vehicle, lot)) {
        return false;
    }
    allow_next_spawn(vehicle);
    return true;
}

// Only one can be out, wherever that was left: also who gets on his tractor reads where his car went. Machines stay on their
// field.
void VehicleManager::tell_where_went(Id before) {
    const Vehicles& told = game_net(this).vehicles;
    if (!before || !_active || _active->vehicle_id() == before || told.vehicle_in_farm_park(before)) return;
    toast(this, ToastKind::info,
          {told.vehicle_in_plot_park(before) ? "ui.veh.other_in_lot" : "ui.veh.other_put_away", {told.name_of(before)}});
}

// --- back ---

static bool is_lot(const Building& building) { return BuildingCatalog::def(building.building_id).role == BuildingRole::parking; }

// The place on the building's ground that is nearest to another, however slanted it stands.
static Vec3 nearest_ground(const Building& lot, const Vec3& plot_origin, const Vec3& to) {
    const Vec2 middle = BuildingCatalog::building_local_center_xz(lot);
    const float yaw = BuildingCatalog::building_yaw_deg(lot);
    const Cell cells = BuildingCatalog::footprint_wh(lot.building_id);
    const Vec2 half = Vec2(cells.cell_x, cells.cell_y) * (PBC::CELL_SIZE / 2);
    const Vec3 here = to - plot_origin;
    const Vec2 seen = BuildingCatalog::rotate_offset_xz_deg(Vec2(here.x, here.z) - middle, -yaw);
    const Vec2 nearest = middle + BuildingCatalog::rotate_offset_xz_deg(glm::clamp(seen, -half, half), yaw);
    return plot_origin + Vec3(nearest.x, here.y, nearest.y);
}

// Of the own plot's parking buildings; `away` tells how far off their nearest ground is.
template <class Away> static const Building* nearest_lot(const GameNet& net, const Vec3& here, float reach, Away away) {
    const Building* nearest = nullptr;
    for (const Building& building : net.property(net.my_slot()).buildings) {
        if (!is_lot(building)) continue;
        const float metres = away(nearest_ground(building, net.plot_origin(net.my_slot()), here));
        if (metres > reach) continue;
        reach = metres;
        nearest = &building;
    }
    return nearest;
}

const Building* VehicleManager::lot_of_driver(float reach) const {
    const GameNet* net = game_net_if_any(this);
    if (!net || !is_driving() || net->my_slot() < 0) return nullptr;
    const Vec3 body = _active->rig().def.collision_size / 2.0f;
    return nearest_lot(*net, _active->position(), reach, [&](const Vec3& ground) {
        const Vec3 at = _active->to_local(ground);
        return glm::length(glm::max(glm::abs(Vec2(at.x, at.z)) - Vec2(body.x, body.z), Vec2(0)));
    });
}

// It stays where it is until the server has agreed: the place may be full.
void VehicleManager::put_away(const std::optional<ParkingRef>& lot, Text news) {
    if (is_driving()) dismount();
    _put_away = std::move(news);
    game_net(this).vehicles.despawn_vehicle(lot);
}

bool VehicleManager::tell_put_away() {
    const Text news = std::exchange(_put_away, {});
    if (news.empty() || game_net(this).vehicles.vehicle_spawn.spawned) return false;
    toast(this, ToastKind::success, news);
    return true;
}

bool VehicleManager::put_away_here() {
    const GameNet* net = game_net_if_any(this);
    if (!is_driving() || !net || !net->is_online()) return false;
    const Vec3 here = _active->position();
    if (const DealerYard* yard = dealer_yard(*tree()); yard && yard->holds(here)) {
        put_away({}, "ui.veh.put_away");
        return true;
    }
    if (const Building* lot = lot_of_driver(AT_LOT_M)) {
        put_away(ParkingRef{net->my_slot(), lot->cell_x, lot->cell_y, lot->place_uid}, "ui.interact.veh_parked");
        return true;
    }
    if (_active->speed_kmh() > PASSES_KMH || !lot_of_driver(MEANS_LOT_M)) return false;
    toast(this, ToastKind::info, "ui.veh.not_at_lot");
    return true;
}

std::optional<Offer> VehicleManager::put_away_offer() {
    if (!is_driving() || std::fabs(_active->speed_kmh()) > PASSES_KMH) return {};
    const DealerYard* yard = dealer_yard(*tree());
    if (!(yard && yard->holds(_active->position())) && !lot_of_driver(AT_LOT_M)) return {};
    return Offer{.prompt = "ui.offer.put_away", .only_tells = true, .by_hand = [this] { return put_away_here(); }};
}

// The hand that let him in also lets him out, where it has nothing better to do. Keys stand in the panel at the wheel.
std::optional<Offer> VehicleManager::get_out_offer() {
    auto* touch = tree()->service<TouchInput>();
    if (!is_driving() || !touch || !touch->ui_active || std::fabs(_active->speed_kmh()) > PASSES_KMH) return {};
    return Offer{.prompt = "ui.offer.get_out", .only_tells = true, .gives_way = true, .by_hand = [this, touch] {
                     touch->interact_held = false;  // the same press fills no tank
                     return toggle_mount();
                 }};
}

// --- on foot ---

std::optional<Offer> VehicleManager::lot_offer() {
    const GameNet* net = game_net_if_any(this);
    const LocalPlayer* body = player();
    const int slot = body ? MC::slot_at_world(body->position()) : -1;
    if (!net || is_driving() || !net->is_my_slot(slot)) return {};
    const Vec3 here = body->position();
    const Building* lot = Placement::nearest_checkpoint_building(net->property(slot), net->plot_origin(slot), here, 3);
    if (!lot || !is_lot(*lot))
        lot = nearest_lot(*net, here, ON_FOOT_M, [&](const Vec3& ground) { return glm::distance(xz(ground), xz(here)); });
    if (!lot) return {};
    return Offer{"ui.offer.parking", [this, slot, thing = cell_thing(ThingKind::building, slot, lot->cell_x, lot->cell_y, lot->place_uid)] {
                     return open_window(this, "UnifiedShopUI", {.thing = thing, .slot = slot, .detail = "parking"});
                 }};
}

std::optional<Offer> VehicleManager::garage_offer() {
    const LocalPlayer* body = player();
    const DealerYard* yard = dealer_yard(*tree());
    if (!body || is_driving() || !yard || !yard->holds(body->position())) return {};
    const bool owns_any = !game_net(this).vehicles.vehicles.empty();
    return Offer{owns_any ? "ui.offer.garage" : "", [this] {
                     if (!game_net(this).vehicles.vehicles.empty()) return open_window(this, "UnifiedShopUI", {.detail = "garage"});
                     toast(this, ToastKind::warn, "ui.dealer.no_veh");
                     return true;
                 }};
}
