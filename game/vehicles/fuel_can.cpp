/*
 * Fills the tank here at once and settles with the server afterwards. Each frame reads the held
 * key and either pours or stops; pouring adds whole litres to the vehicle and counts them in
 * _poured, and stopping sends that count as one request. From then on _asked bars a new pour until
 * an answer, a refusal or too long a silence. An answer brings the server's tank level, a refusal
 * takes the counted litres out again, and both clear the count.
 */
#include "game/vehicles/fuel_can.h"

#include "engine/input/input.h"
#include "engine/render/signs.h"
#include "game/common/refusals.h"
#include "game/common/session_service.h"
#include "game/effects/sfx.h"
#include "game/player/local_player.h"
#include "game/player/world_interact.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/uit.h"
#include "game/vehicles/gas_station.h"
#include "game/vehicles/vehicle_manager.h"
#include "rules/own_player.h"
#include "session/connection.h"
#include "session/presence.h"

namespace {

// At 1.1 litres a second one litre takes about 0.9 s.
constexpr float LITERS_S = 1.1f, REACH_M = 6, PATIENCE_S = 10;
constexpr const char* CLIP = "Farm_Watering";

constexpr std::string_view REFUSALS[] = {"fuel clamp failed",
                                         "no vehicle spawned",
                                         "not connected",
                                         "qty required",
                                         "vehicle too far",
                                         "sin gasolina en el bidón",
                                         "sin tu posición (mueve un poco)"};

// Where a pump could fill, the can rests.
bool pump_fills(SceneTree& tree) {
    const auto& stations = tree.group(id("gas_station"));
    return std::any_of(stations.begin(), stations.end(), [](Node* node) {
        const auto* station = dynamic_cast<const GasStation*>(node);
        return station && station->can_fill();
    });
}

}  // namespace

FuelCanInteract::FuelCanInteract() : Node3D("FuelCan") {
    join(id("fuel_can_use"));
    _words = add<Label3D>(
        Text(), LabelStyle{.size = 22, .color = {1, 0.92f, 0.55f}, .outline = 6, .bold = true, .depth_test = false, .grows_to = 1.7f});
    UIT::apply_world_prompt_layer(_words);
    _words->set_visible(false);
    run_frames();
}

void FuelCanInteract::ready() {
    if (WorldInteract* interact = WorldInteract::of(this))
        interact->offers.add_step(OfferStep::fuel_can, [this]() -> std::optional<Offer> {
            if (!can_pour()) return {};
            return Offer{.prompt = "", .deed = [] { return true; }, .ends_chain = true};  // the key stays held
        });
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    net->action_ok.connect(this, [this](Id op, const AnswerPatch& news) {
        if (op != id("vehicle_fuel_can_ok")) return;
        // The server's level replaces the local one instead of being added, since the litres are
        // in the tank already.
        if (const float* liters = news.get(&Answer::fuel_liters))
            if (FarmVehicle* vehicle = _into.get()) vehicle->set_fuel(*liters, false);
        answered();
    });
    net->refused.connect(this, [this](const std::string& error) {
        // An error counts only while a request is open and if it is listed; otherwise something
        // unrelated would take the litres back.
        if (_asked && is_among(error, REFUSALS)) refused();
    });
}

void FuelCanInteract::set_holding_can(bool on) {
    if (_held == on) return;
    // Stopping comes first, so that litres poured so far are still reported when the can is put
    // away.
    if (!on) stop();
    _held = on;
    if (LocalPlayer* player = LocalPlayer::of(this)) player->apply_gear();
}

// The bag still holds poured litres until the server has answered: with 5 in it and 2 poured, 3
// are left.
int64_t FuelCanInteract::left() const { return game_net(this).me.inventory_qty(id("product_fuel")) - _poured; }

FarmVehicle* FuelCanInteract::parked() const {
    const auto* manager = VehicleManager::of(this);
    const LocalPlayer* player = LocalPlayer::of(this);
    if (!manager || manager->is_driving() || !player) return nullptr;
    // A pour stays with the vehicle it began on, also while the answer is awaited, even if another
    // is nearer by now.
    FarmVehicle* begun = _pours || _asked ? _into.get() : nullptr;
    return begun ? begun : manager->to_fill(player->position(), REACH_M);
}

bool FuelCanInteract::can_pour() const {
    const LocalPlayer* player = LocalPlayer::of(this);
    const FarmVehicle* vehicle = _held && !_asked ? parked() : nullptr;
    // The sum is the whole bag, not what remains: after the last litre this still holds, and
    // pour() gets its turn to say that the can is empty. The distance is needed because parked()
    // does not measure it for a vehicle already begun.
    return vehicle && player && glm::distance(player->position(), vehicle->position()) <= REACH_M && !vehicle->is_fuel_full() &&
        left() + _poured > 0 && !pump_fills(*tree());
}

void FuelCanInteract::frame(float delta_s) {
    const GameNet* net = game_net_if_any(this);
    if (!net) return;
    _silent_s = _asked ? _silent_s + delta_s : 0;
    if (_asked && (!net->is_online() || _silent_s > PATIENCE_S)) refused();
    if (_held && net->me.inventory_qty(id("product_fuel")) <= 0) set_holding_can(false);
    const auto* input = tree()->service<Input>();
    const auto* touch = tree()->service<TouchInput>();
    const WorldInteract* interact = WorldInteract::of(this);
    const bool key = interact && !interact->blocked() && ((input && input->held(Key::e)) || (touch && touch->interact_held));
    if (!key) _told = false;
    if (net->is_online() && key && !_told && can_pour()) pour(delta_s);
    else if (_pours) stop();
    show_words();
}

void FuelCanInteract::pour(float delta_s) {
    // Call it only right after can_pour() has held, which makes sure that there is a vehicle.
    FarmVehicle& vehicle = *parked();
    LocalPlayer* player = LocalPlayer::of(this);
    if (!std::exchange(_pours, true)) {
        _next = 0;
        _into = &vehicle;
        play_pour(*this);
        player->figure().play_action(CLIP, true);
        game_net(this).presence.broadcast_action(CLIP);
    }
    const float room = vehicle.fuel_max() - vehicle.fuel();
    if (left() <= 0 || room <= 0.05f) {
        _told = true;
        toast(this, left() <= 0 ? ToastKind::warn : ToastKind::success, left() <= 0 ? "ui.fuel.empty_can" : "ui.fuel.tank_full");
        return stop();
    }
    // At most one litre flows in a frame and the rest is carried on: 0.95 plus 0.11 from a frame
    // of 0.1 s makes 1.06, so 0.06 stays for the next.
    _next += LITERS_S * delta_s;
    if (_next < 1 || room < 0.5f) return;
    _next -= 1;
    vehicle.add_fuel(1);
    ++_poured;
}

void FuelCanInteract::stop() {
    // Without a pour under way this does nothing, so no count is sent twice.
    if (!std::exchange(_pours, false)) return;
    stop_pour(*this);
    if (LocalPlayer* player = LocalPlayer::of(this)) player->figure().clear_action();
    if (_poured == 0) return;
    if (!game_net(this).is_online()) return refused();
    _asked = true;
    const FarmVehicle* vehicle = _into.get();
    game_net(this).vehicles.vehicle_fuel_can(vehicle ? vehicle->vehicle_id() : Id(), _poured, true);
}

void FuelCanInteract::answered() {
    _asked = false;
    _poured = 0;
}

// What the server did not get is not in the tank either. The error itself is told already.
void FuelCanInteract::refused() {
    // If 3 litres took the tank from 20 to 23, it goes back to 20. This must come before
    // answered(), which clears the count.
    if (FarmVehicle* vehicle = _into.get()) vehicle->set_fuel(vehicle->fuel() - static_cast<float>(_poured), false);
    answered();
}

void FuelCanInteract::show_words() {
    const LocalPlayer* player = LocalPlayer::of(this);
    const FarmVehicle* vehicle = _held ? parked() : nullptr;
    const bool near = vehicle && player && glm::distance(player->position(), vehicle->position()) <= REACH_M && !pump_fills(*tree());
    _words->set_visible(near);
    if (!near) return;
    const int tank = static_cast<int>(vehicle->fuel()), size = static_cast<int>(vehicle->fuel_max());
    if (_pours) _words->set_text({"ui.fuel.poured", {_poured, tank, size, left()}});
    else if (_asked) _words->set_text({"ui.fuel.saving", {_poured}});
    else _words->set_text({"ui.fuel.hold_pour", {left()}});
    _words->set_position(_pours || _asked ? player->position() + Vec3(0, 2.25f, 0) : vehicle->position() + Vec3(0, 2.4f, 0));
}
