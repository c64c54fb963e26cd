/*
 * Fills the player's parked vehicle at the nearest pump while the key is held, and charges for it
 * in parts. Each frame leads from the key and can_fill() through fill() to pour(), which raises
 * the tank here at once and adds to _liters and _owed; bill() then sends what is owed and waits.
 * The answer or the refusal comes back through the signals connected in ready(). Frames start only
 * when the deferred half of ready() has found pumps, since frame() uses _words and _hose
 * unchecked.
 */
#include "game/vehicles/gas_station.h"

#include "engine/input/input.h"
#include "engine/render/instance_store.h"
#include "engine/render/signs.h"
#include "engine/resources/places.h"
#include "game/common/refusals.h"
#include "game/common/session_service.h"
#include "game/effects/checkpoint_marker.h"
#include "game/player/local_player.h"
#include "game/player/world_interact.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/uit.h"
#include "game/vehicles/farm_vehicle.h"
#include "game/vehicles/fuel_hose.h"
#include "game/vehicles/vehicle_manager.h"
#include "records/messages/news.h"
#include "rules/own_player.h"
#include "rules/vehicle_upgrades.h"

#include <algorithm>

namespace {

constexpr float PRICE = VehicleUpgradeCatalog::FUEL_GOLD_PER_LITER, LITERS_S = 2.5f;
constexpr float PUMP_REACH_M = 4.5f, VEHICLE_REACH_M = 5.5f, WORDS_SEEN_M = 6.5f;
constexpr float FIRST_BILL_S = 0.35f, BILL_EVERY_S = 0.45f, PATIENCE_S = 10;

// The refusal signal brings only a text, so this list tells which of them end a bill that waits.
// After an error left out of it, _asked can stay set until the silence outlasts PATIENCE_S.
constexpr std::string_view REFUSALS[] = {"insufficient gold", "no vehicle spawned", "fuel clamp failed",
                                         "solo en el pueblo", "vehicle too far",    "sin tu posición (mueve un poco)"};

}  // namespace

void add_gas_stations(PlaceMakers& makers) {
    makers.attach("service", "gas_station", [](const PlaceRow&, Node3D& place) { place.add<GasStation>(); });
}

// The pumps come after this node, so it looks for them at the frame's end.
void GasStation::ready() {
    defer([this] {
        const auto* place = dynamic_cast<Node3D*>(parent());
        Node3D* points = place ? place->find<Node3D>("Check_points") : nullptr;
        if (!points) return;
        for (Node* child : points->children())
            if (auto* pump = dynamic_cast<Node3D*>(child)) _pumps.push_back(pump);
        for (Node3D* pump : _pumps)
            pump->add<CheckpointMarker>(
                MarkerLook{.color = CheckpointMarker::preset_color(id("fuel")), .radius = 0.38f, .near_m = 14, .for_vehicles = true});
        if (_pumps.empty()) return;
        join(id("interactable"));
        join(id("gas_station"));
        _words = add<Label3D>(Text(),
                              LabelStyle{.size = 28,
                                         .color = {1, 0.92f, 0.35f},
                                         .outline = 8,
                                         .bold = true,
                                         .depth_test = false,
                                         .priority = 8,
                                         .max_width = 340,
                                         .grows_to = 1.7f});  // read from the car, too
        UIT::apply_world_prompt_layer(_words);
        _words->set_visible(false);
        const Node3D* pumps = place->find<Node3D>("Pumps");
        _hose = add<FuelHose>(pumps ? pumps->find<InstanceStore>("Hose") : nullptr);
        run_frames();
    });
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    net->action_ok.connect(this, [this](Id op, const AnswerPatch& news) {
        if (op != id("vehicle_refuel_ok")) return;
        _asked = false;
        _billed = 0;
        // What has flowed since is not in the server's figure.
        if (const float* told = news.get(&Answer::fuel_liters))
            if (FarmVehicle* vehicle = _into.get()) vehicle->set_fuel(*told + _liters, false);
        if (_due) bill();
    });
    net->refused.connect(this, [this](const std::string& error) {
        if (_asked && is_among(error, REFUSALS)) refused();
    });
}

// Null without pumps or without a local player. So whoever gets a pump here may use
// LocalPlayer::of() unchecked, as can_fill() and the show methods do.
Node3D* GasStation::pump() const {
    const LocalPlayer* player = LocalPlayer::of(this);
    const auto away = [&](const Node3D* p) { return glm::distance(p->world_position(), player->position()); };
    const auto nearest = player ? std::min_element(_pumps.begin(), _pumps.end(), [&](auto* a, auto* b) { return away(a) < away(b); })
                                : _pumps.end();
    return nearest == _pumps.end() ? nullptr : *nearest;
}

FarmVehicle* GasStation::parked() const {
    const VehicleManager* vehicles = VehicleManager::of(this);
    const Node3D* at = pump();
    if (!vehicles || vehicles->is_driving() || !at) return nullptr;
    // A vehicle once begun is kept while fuel flows or a bill waits, so that another one parked
    // closer cannot take over its litres.
    FarmVehicle* begun = _flows || _asked ? _into.get() : nullptr;
    return begun ? begun : vehicles->to_fill(at->world_position(), VEHICLE_REACH_M);
}

Vec3 GasStation::interact_position() const {
    const Node3D* nearest = pump();
    return nearest ? nearest->world_position() : world_position();
}

bool GasStation::can_fill() const {
    const Node3D* at = pump();
    const FarmVehicle* vehicle = parked();
    // The vehicle's distance is measured again, because parked() returns a begun vehicle however
    // far off it is.
    return at && vehicle && glm::distance(LocalPlayer::of(this)->position(), at->world_position()) <= PUMP_REACH_M &&
        glm::distance(vehicle->position(), at->world_position()) <= VEHICLE_REACH_M && !vehicle->is_fuel_full();
}

bool GasStation::try_interact() {
    if (can_fill()) return true;  // the key stays held
    toast(this, ToastKind::warn, parked() ? "ui.gas.warn_hold" : "ui.gas.warn_near");
    return false;
}

bool GasStation::key_held() const {
    const auto* input = tree()->service<Input>();
    const auto* touch = tree()->service<TouchInput>();
    const WorldInteract* interact = WorldInteract::of(this);
    return interact && !interact->blocked() && ((input && input->held(Key::e)) || (touch && touch->interact_held));
}

void GasStation::frame(float delta_s) {
    const GameNet* net = game_net_if_any(this);
    const bool online = net && net->is_online();
    _silent_s = _asked ? _silent_s + delta_s : 0;
    if (_asked && (!online || _silent_s > PATIENCE_S)) refused();
    const bool held = key_held();
    if (!held) _told = false;
    // _told holds back a new flow after a full tank or too little gold, or the toast would come
    // back each frame until the key is released. stop() runs once per flow, as it clears _flows.
    if (online && held && !_told && can_fill()) fill(delta_s);
    else if (_flows) stop();
    show_words();
    show_hose();
}

void GasStation::pour(float liters) {
    // Needs parked() to return a vehicle, which the callers make sure of. What add_fuel() returns
    // is charged, not what was asked for.
    const float added = parked()->add_fuel(liters);
    _liters += added;
    _owed += added * PRICE;
}

void GasStation::fill(float delta_s) {
    FarmVehicle& vehicle = *parked();
    if (!std::exchange(_flows, true)) {
        _next_bill_s = FIRST_BILL_S;
        _into = &vehicle;
        const auto told = game_net(this).vehicles.fuel_of(vehicle.vehicle_id());
        // A lower level from the server is taken over only while nothing is unbilled or waiting,
        // as those litres may not be in its figure yet.
        if (told && !_asked && _liters == 0 && *told < vehicle.fuel()) vehicle.set_fuel(*told, false);
    }
    const float room = vehicle.fuel_max() - vehicle.fuel();
    if (room <= 0.05f) {
        stop();
        _told = true;
        return toast(this, ToastKind::success, "ui.gas.full_toast");
    }
    // Gold already promised is set aside: with 100 gold, 3.2 owed and 5 in the waiting bill, 91.8
    // is left to spend.
    const float gold = static_cast<float>(game_net(this).me.gold) - _owed - _billed;
    const float liters = std::min(std::min(LITERS_S * delta_s, room), gold / PRICE);
    if (liters <= 0.001f) {
        stop();
        _told = true;
        return toast(this, ToastKind::warn, "ui.gas.no_gold");
    }
    pour(liters);
    _next_bill_s -= delta_s;
    if (_next_bill_s > 0) return;
    _next_bill_s = BILL_EVERY_S;
    bill();
}

void GasStation::stop() {
    _flows = false;
    const FarmVehicle* vehicle = parked();
    const float room = vehicle ? vehicle->fuel_max() - vehicle->fuel() : 0;
    const float gold = static_cast<float>(game_net(this).me.gold) - _owed - _billed;
    // A gap under 0.75 litres is closed in one go if the gold is enough: a tank of 60 left at 59.5
    // gets its last 0.5 and ends full.
    if (room > 0 && room < 0.75f && room * PRICE <= gold) pour(room);
    // Makes bill() send even with nothing owed, so the server learns that the flow ended. If a
    // bill still waits, the mark stays set until the next one goes out.
    _last = true;
    bill();
}

void GasStation::bill() {
    const FarmVehicle* vehicle = _into.get();
    // One bill at a time: a call during the wait only leaves a note in _due, and _owed goes on
    // growing until the answer.
    _due = _asked;
    if (_asked || !vehicle || (_owed < 0.01f && !_last)) return;
    _asked = true;
    _billed = std::ceil(_owed);
    game_net(this).vehicles.vehicle_refuel(vehicle->vehicle_id(), _owed, vehicle->fuel(), _last);
    // From here these count only what flows after the request; the answer adds _liters to the
    // server's figure, so 40 told and 0.8 flowed make 40.8.
    _liters = _owed = 0;
    _last = false;
}

// The tank holds what the server says. The error itself is told already.
void GasStation::refused() {
    // Also the way out after silence or a lost connection. _flows is cleared directly, because
    // stop() could top up and send another bill.
    _asked = _due = _last = _flows = false;
    _liters = _owed = _billed = _silent_s = 0;
    FarmVehicle* vehicle = _into.get();
    const auto told = vehicle ? game_net(this).vehicles.fuel_of(vehicle->vehicle_id()) : std::nullopt;
    if (told) vehicle->set_fuel(*told, false);
}

void GasStation::show_words() {
    const Node3D* at = pump();
    const bool near = at && glm::distance(LocalPlayer::of(this)->position(), at->world_position()) <= WORDS_SEEN_M;
    _words->set_visible(near);
    if (!near) return;
    const VehicleManager* vehicles = VehicleManager::of(this);
    // parked() gives null while the player drives, so the driven vehicle is taken then to tell him
    // to get out.
    const FarmVehicle* vehicle = vehicles && vehicles->is_driving() ? vehicles->active() : parked();
    const int price = static_cast<int>(PRICE);
    _words->set_position(to_local(at->world_position() + Vec3(0, 1.6f, 0)));
    const bool beside = vehicle && glm::distance(vehicle->position(), at->world_position()) <= VEHICLE_REACH_M;
    if (!beside) _words->set_text("ui.gas.prompt_near");
    else if (vehicles->is_driving()) _words->set_text(vehicle->is_fuel_full() ? "ui.gas.prompt_full" : "ui.gas.prompt_exit");
    else if (_flows)
        _words->set_text({"ui.gas.loading", {static_cast<int>(vehicle->fuel()), static_cast<int>(vehicle->fuel_max()), price}});
    else if (vehicle->is_fuel_full()) _words->set_text("ui.gas.prompt_full");
    else _words->set_text({"ui.gas.prompt_hold", {price}});
}

void GasStation::show_hose() {
    if (const FarmVehicle* vehicle = _flows ? parked() : nullptr)
        _hose->reach(*vehicle, pump()->world_position(), LocalPlayer::of(this)->position());
    else _hose->put_back();
}
