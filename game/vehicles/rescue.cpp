/*
 * Handles the two kinds of help for the active vehicle when it is broken, tow and mechanic. Keys,
 * touch and dashboard lead to the ask methods, which pass may_ask() and send a request; what
 * follows hangs on the signals connected in ready(). A tow runs on _wait_s and _towed: the screen
 * goes black, and frame() moves the vehicle to _bay once the server has agreed. A mechanic's call
 * is kept in the manager's mechanic_called, from its acceptance to end_call().
 */
#include "game/vehicles/rescue.h"

#include "base/duration.h"
#include "engine/input/input.h"
#include "engine/resources/places.h"
#include "game/common/session_service.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/widgets.h"
#include "game/vehicles/farm_vehicle.h"
#include "game/vehicles/mechanic_npc.h"
#include "game/vehicles/vehicle_manager.h"
#include "records/messages/news.h"
#include "rules/own_player.h"
#include "rules/vehicle_upgrades.h"

namespace {

constexpr float PATIENCE_S = 10;  // with a server that says nothing
constexpr int BAYS = 3;

}  // namespace

void add_service_bays(PlaceMakers& makers) {
    makers.attach("service", "auto_service", [](const PlaceRow&, Node3D& place) { place.join(id("auto_service")); });
}

VehicleRescue::VehicleRescue() : GuiLayer(80, "TowFadeLayer"), _black(add<ColorRect>(Color(0, 0, 0), "TowFade")) {
    _black->fill_parent();
    _black->set_opacity(0);
    _black->set_shown(false);
    _coming = add_label(*_black, "ui.veh.tow_en_route", 18 * UIT::hud_size(), UIT::C_TEXT);
    _coming->pin({0.5f, 0.5f});
    run_frames();
}

// Also of a world that is set aside, where a call ends with the line.
VehicleManager* VehicleRescue::manager() const {
    if (!_vehicles) _vehicles = VehicleManager::of(this);
    return _vehicles.get();
}

void VehicleRescue::ready() {
    if (auto* touch = tree()->service<TouchInput>())
        touch->pressed.connect(this, [this, touch](TouchPress press) {
            // consume() stands last, so it is not called for presses of other kinds, nor for those
            // made while inside() is false.
            if ((press != TouchPress::tow && press != TouchPress::mechanic) || !inside() || !touch->consume(press)) return;
            press == TouchPress::tow ? ask_for_tow() : ask_for_mechanic();
        });
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    if (VehicleManager* vehicles = manager()) {
        vehicles->tow_wanted.connect(this, &VehicleRescue::ask_for_tow);
        vehicles->mechanic_wanted.connect(this, &VehicleRescue::ask_for_mechanic);
    }
    // A late answer counts all the same: it was paid for.
    net->action_ok.connect(this, [this](Id op, const AnswerPatch&) {
        // Only noted here; frame() does the move, so that it can wait for the black.
        if (op == id("vehicle_tow_ok")) _towed = true;
        if (op != id("vehicle_mechanic_ok")) return;
        end_call();
        if (VehicleManager* vehicles = inside() ? manager() : nullptr; vehicles && vehicles->active()) {
            vehicles->active()->set_body_hp(VehicleUpgradeCatalog::BODY_HP_MAX, false);
            vehicles->active()->stop_motion();
        }
    });
    net->vehicles.mechanic_accepted.connect(this, [this](const MechanicNews& news) {
        if (VehicleManager* vehicles = manager()) vehicles->mechanic_called = true;
        toast(this, news.busy ? ToastKind::warn : ToastKind::info,
              {news.busy ? "ui.veh.mechanic_busy" : "ui.veh.mechanic_en_route", {duration_text(static_cast<int64_t>(news.eta_sec))}});
        // He must arrive and work before the time is up: of 60 s, 32 are waited, then 8 are for
        // the way and 20 for the work. Under 28 s he comes almost at once.
        after(std::max(0.01f, news.eta_sec - MechanicNpc::WAY_S - MechanicNpc::WORK_S), [this] { send_mechanic(); });
    });
    net->vehicles.mechanic_cancelled.connect(this, [this](const MechanicNews&) { end_call(); });
    net->online_changed.connect(this, [this](bool online) {
        if (!online) end_call();
    });
    // Perhaps the tow was refused: nobody sits in the dark for that.
    net->refused.connect(this, [this](const std::string&) {
        if (_wait_s > 0) end_tow();
    });
}

void VehicleRescue::enter() {
    auto* input = tree()->service<Input>();
    if (!input) return;
    input->listen(InputStage::late, this, [this](const InputEvent& event) {
        const bool tow = event.is_press(Key::g), mechanic = event.is_press(Key::h);
        const VehicleManager* vehicles = tow || mechanic ? manager() : nullptr;
        // The keys are claimed only at the wheel of a broken vehicle; otherwise false leaves them
        // to other listeners.
        if (!vehicles || !vehicles->is_driving() || !vehicles->active()->is_broken()) return false;
        if (tow) ask_for_tow();
        else ask_for_mechanic();
        return true;
    });
}

void VehicleRescue::leave_tree() {
    if (auto* input = tree()->service<Input>()) input->stop_listening(this);
}

bool VehicleRescue::may_ask(int price, const char* too_poor) const {
    const GameNet* net = game_net_if_any(this);
    const VehicleManager* vehicles = manager();
    // A running tow bars both kinds of help, and a called mechanic does too. Only a lack of gold
    // is told to the player.
    if (!net || !net->is_online() || _wait_s > 0 || !vehicles || vehicles->mechanic_called || !vehicles->active() ||
        !vehicles->active()->is_broken())
        return false;
    if (net->me.gold >= price) return true;
    toast(this, ToastKind::warn, {too_poor, {price}});
    return false;
}

std::optional<Transform> VehicleRescue::free_bay() const {
    for (Node* node : tree()->group(id("auto_service")))
        for (int number = 1; number <= BAYS; ++number) {
            const auto* bay = node->at<Node3D>("Check_Point/" + std::to_string(number));
            if (!bay) continue;
            const Mat4& m = bay->world_matrix();
            // Only the turn around the upright axis is kept: a marker facing along x gives
            // atan2(1, 0), a quarter turn, while its tilt and scale are dropped.
            const Transform place{Vec3(m[3]), from_yaw(std::atan2(m[2].x, m[2].z)), Vec3(1)};
            if (!PhysicsWorld::of(*bay).touches(place.position + Vec3(0, 1.4f, 0), 1, {BUILDING_MASK})) return place;
        }
    return {};
}

void VehicleRescue::ask_for_tow() {
    if (!may_ask(VehicleUpgradeCatalog::TOW_COST, "ui.veh.tow_cost")) return;
    const auto bay = free_bay();
    if (!bay) return toast(this, ToastKind::warn, "ui.veh.no_bay");
    // Kept for frame(), which moves the vehicle there when the answer has come.
    _bay = *bay;
    _wait_s = PATIENCE_S;
    manager()->tell_levels_now();
    manager()->tow_asked = true;
    const Vec3 ahead = bay->rotation * Vec3(0, 0, 1);
    game_net(this).vehicles.vehicle_tow(bay->position, std::atan2(ahead.x, ahead.z));
    fade(1, 0.55f);
}

void VehicleRescue::ask_for_mechanic() {
    if (!may_ask(VehicleUpgradeCatalog::MECHANIC_COST, "ui.veh.mechanic_cost")) return;
    manager()->tell_levels_now();
    game_net(this).vehicles.vehicle_mechanic_call();
}

void VehicleRescue::send_mechanic() {
    const VehicleManager* vehicles = manager();
    // The timer is not stopped when a call ends, so the state is looked at again here.
    if (_mechanic || !vehicles || !vehicles->mechanic_called || !vehicles->active()) return;
    _mechanic = tree()->scene()->add<MechanicNpc>(*vehicles->active());
}

void VehicleRescue::end_call() {
    if (VehicleManager* vehicles = manager()) vehicles->mechanic_called = false;
    if (MechanicNpc* mechanic = _mechanic.get()) mechanic->begin_leave();
    // Let go at once, so a new call can send another while this one still runs off.
    _mechanic = nullptr;
}

void VehicleRescue::fade(float to, float seconds) {
    // Starts from the present opacity, as a quick refusal can turn the fade around halfway.
    const float from = _black->opacity();
    _black->set_shown(true);
    tween().run(seconds, to > from ? Ease::cubic_in : Ease::cubic_out, [this, from, to](float t) {
        _black->set_opacity(lerp(from, to, t));
        if (t == 1 && to == 0) _black->set_shown(false);
    });
}

void VehicleRescue::end_tow() {
    _wait_s = 0;
    fade(0, 0.65f);
}

void VehicleRescue::frame(float delta_s) {
    VehicleManager* vehicles = manager();
    _coming->set_shown(_wait_s > 0 && !_towed);
    // In the usual case the vehicle moves when the screen is black. After the patience has run out
    // nothing hides it any more, so a late answer moves it without waiting.
    if (_towed && (_black->opacity() >= 0.99f || _wait_s <= 0)) {
        _towed = false;
        if (vehicles) vehicles->put_towed(_bay);
        if (_wait_s > 0) end_tow();
    }
    if (_wait_s <= 0) return;
    _wait_s -= delta_s;
    const GameNet* net = game_net_if_any(this);
    // Ends the wait but not the tow: _towed can still be set later, and the move is then made.
    if (_wait_s <= 0 || !net || !net->is_online()) end_tow();
}
