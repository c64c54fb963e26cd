/*
 * Keeps one active vehicle and a map of parked ones in line with what the server tells, and drives
 * the active one from keys and touch. News from the net leads into update(), which settles the
 * active vehicle first, then the parked ones, then how full they look. In the other direction,
 * step() sends fuel and damage at intervals, and the pose at the wheel goes out as the player's
 * presence. After a lost line the two sides are matched first: _asked_back marks that a vehicle
 * was asked for again, and holds back the regular levels until that is answered.
 */
#include "game/vehicles/vehicle_manager.h"

#include "base/time.h"
#include "engine/input/input.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/player/world_interact.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/vehicles/farm_vehicle.h"
#include "rules/plot_grid.h"
#include "rules/truck_cargo.h"
#include "session/presence.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float NEAR_M = 30;  // a driven vehicle is moved only when the server has it farther away
// Least time between two messages of one kind: a tank that drains at every step is still told only
// once in 0.8 s.
constexpr float FUEL_EVERY_S = 0.8f, HP_EVERY_S = 0.6f;

}  // namespace

VehicleManager::VehicleManager() : Node3D("VehicleManager") {
    // of() finds the manager through this group.
    join(id("vehicle_manager"));
    join(id("enters_world"));
    run_steps();
    run_frames();
}

VehicleManager* VehicleManager::of(const Node* node) {
    return node && node->tree() ? node->tree()->first<VehicleManager>(id("vehicle_manager")) : nullptr;
}

LocalPlayer* VehicleManager::player() const { return LocalPlayer::of(this); }
bool VehicleManager::is_driving() const { return _active && _active->is_mounted(); }
Node3D* VehicleManager::driven_vehicle() const { return is_driving() ? _active : nullptr; }

Node3D* VehicleManager::own_vehicle() const { return _active; }
bool VehicleManager::own_vehicle_runs() const { return _active && !_active->is_broken() && !_active->is_fuel_empty(); }

// The place is taken into the vehicle's own axes, so the covered rectangle turns with it; height
// does not count. A body 2 wide and 4 long with around_m 0.5 covers 1.5 to each side and 2.5 to
// front and rear.
bool VehicleManager::parked_over(const Vec3& place, float around_m) const {
    const auto covers = [&](const FarmVehicle* vehicle) {
        if (!vehicle || vehicle->is_mounted()) return false;
        const Vec3 at = vehicle->to_local(place), half = vehicle->rig().def.collision_size / 2.0f;
        return std::abs(at.x) < half.x + around_m && std::abs(at.z) < half.z + around_m;
    };
    return covers(_active) || std::any_of(_parked.begin(), _parked.end(), [&](const auto& parked) { return covers(parked.second); });
}

void VehicleManager::enter() {
    if (auto* input = tree()->service<Input>())
        input->listen(InputStage::late, this, [this](const InputEvent& event) { return key(event); });
    // What the server told while this world was set aside.
    if (_was_away)
        defer([this] {
            // _was_away falls only after this update, so that keeps_vehicle() refuses until then
            // and the server's word wins over where the vehicle stood before.
            update();
            _was_away = false;
        });
}

void VehicleManager::ready() {
    GameNet* net = game_net_if_any(this);
    if (net) {
        net->told_anew.connect(this, [this, net](bool signed_in) {
            // The answer to a tow may have been lost with the line: then it was paid for all the same.
            const VehicleSpawn& told = net->vehicles.vehicle_spawn;
            // Sound again at the server but broken here means that the tow was done. Health that
            // was not told counts as 0 and proves nothing.
            if (tow_asked && _active && _active->is_broken() && told.vehicle_id == _active->vehicle_id() && told.body_hp.value_or(0) > 0)
                put_towed(place_of(told));
            if (!signed_in && _asked_back) return;  // older than the answer that is awaited
            _asked_back = false;
            // When keeps_vehicle() is true, update() must not run: the server has the vehicle put
            // away, and show_active() would remove it before the answer comes.
            if (signed_in && !tell_put_away() && keeps_vehicle(told)) return;
            update();
            if (signed_in) tell_levels_now();  // what burnt and broke while the line was down
        });
        net->refused.connect(this, [this](const std::string&) {
            // A refusal ends the wait, and update() then shows the server's state after all, which
            // may take the vehicle away.
            if (std::exchange(_asked_back, false)) update();
        });
        net->vehicles.vehicles_changed.connect(this, [this](const AnswerPatch&) {
            // Read before update(), which may free the active vehicle or put another in its place.
            const Id before = _active ? _active->vehicle_id() : Id{};
            update(true);
            tell_where_went(before);
            // tell_levels() was silent during the wait, so what gathered meanwhile goes out now.
            if (std::exchange(_asked_back, false)) tell_levels_now();
            tell_put_away();
            if (!_awaited || !_active || _active->vehicle_id() != _awaited || is_driving()) return;
            const bool still_meant = time_s() < _awaited_until;
            // Cleared even when the time has run out, or the player would be seated without
            // warning when this vehicle turns up much later.
            _awaited = {};
            if (still_meant) mount_active();
        });
        net->action_ok.connect(this, [this](Id, const AnswerPatch&) { show_cargo(); });
        // The last chance to tell the levels while the vehicle is still the active one.
        net->vehicles.about_to_despawn.connect(this, [this] { tell_levels_now(); });
    }
    if (WorldInteract* interact = WorldInteract::of(this)) {
        interact->offers.add_step(OfferStep::vehicle, [this] { return offer(); });
        interact->offers.add_step(OfferStep::own_store, [this] { return loading_offer(); });
        interact->offers.add_step(OfferStep::own_store, [this] { return put_away_offer(); });
        interact->offers.add_step(OfferStep::own_store, [this] { return get_out_offer(); });
        interact->offers.add_step(OfferStep::station, [this] { return lot_offer(); });
        interact->offers.add_step(OfferStep::garage, [this] { return garage_offer(); });
    }
}

void VehicleManager::leave_tree() {
    tell_levels_now();
    _was_away = true;
    // The vehicle has let the player out already: it left before this node.
    if (GameNet* net = game_net_if_any(this); net && net->presence.source == this) net->presence.source = nullptr;
    if (auto* input = tree()->service<Input>()) input->stop_listening(this);
}

void VehicleManager::ground_ready(const Transform&) { update(); }

void VehicleManager::world_shown() {
    // Yards and floors have come since.
    if (_active && !is_driving()) _active->snap_to_ground();
    for (const auto& [vehicle, parked] : _parked) parked->snap_to_ground();
}

// --- what stands in the world ---

Transform VehicleManager::place_of(const VehicleSpawn& state) const {
    // A bay in the dealer's yard goes before the told coordinates; these serve when there is no
    // slot, no yard or no such bay.
    if (const DealerYard* yard = dealer_yard(*tree()); yard && state.spawn_slot > 0)
        if (const auto bay = yard->bay(state.spawn_slot)) return *bay;
    return {{state.x, state.y, state.z}, from_yaw(state.rot_y), Vec3(1)};
}

// The order matters: show_active() may take a node out of _parked, and show_parked() skips
// whatever is active. Loads come last, so that nodes just made are filled too.
void VehicleManager::update(bool may_move) {
    GameNet* net = game_net_if_any(this);
    if (!net || !inside()) return;
    show_active(net->vehicles.vehicle_spawn, may_move);
    show_parked(*net);
    show_cargo();
}

// The server tells only what the vehicle in use carries; the others keep what they had when one left them.
void VehicleManager::show_cargo() {
    const GameNet* net = game_net_if_any(this);
    if (!net) return;
    if (_active) {
        const Id vehicle = _active->vehicle_id();
        const int64_t room = TruckCargo::capacity_kg(vehicle, net->vehicles.get_vehicle_upgrade(vehicle).cargo_pct);
        const auto carries = static_cast<float>(net->vehicles.vehicle_cargo_weight());
        // The share is remembered by vehicle, so it outlasts the node: 500 kg of 2000 gives 0.25,
        // and the vehicle still shows that once it is parked. Without any room it is 0, which
        // avoids a division by zero.
        _active->look().fill(_filled[vehicle] = room > 0 ? carries / static_cast<float>(room) : 0);
    }
    for (const auto& [vehicle, parked] : _parked) parked->look().fill(_filled[vehicle]);
}

void VehicleManager::remove_active() {
    if (!_active) return;
    // The player gets out while _active is still set; freeing first would leave him in a vehicle
    // that is gone.
    if (is_driving()) dismount();
    std::exchange(_active, nullptr)->free();
}

// Where a vehicle went while the line was down only the player knows: the server hears of it now. One that it has put into
// the garage meanwhile is asked for again; true: its answer is awaited, and the vehicle stays as it is.
bool VehicleManager::keeps_vehicle(const VehicleSpawn& told) {
    constexpr float BESIDE_M = 12;
    const LocalPlayer* body = player();
    if (!inside() || _was_away || !_active || !body || (told.spawned && told.vehicle_id != _active->vehicle_id())) return false;
    const Vec3 here = _active->position(), there = place_of(told).position;
    // Within 5 cm of the told place there is nothing to correct.
    if (told.spawned && glm::distance(Vec2(here.x, here.z), Vec2(there.x, there.z)) < 0.05f) return false;
    GameNet& net = game_net(this);
    net.presence.send_presence(pose_at_wheel());
    net.presence.force_presence_now();
    // If the server still has it out, the presence just sent is enough, and the update() that
    // follows leaves the vehicle where it stands. It is asked for again only with the player
    // within 12 m of it.
    if (told.spawned || glm::distance(body->position(), here) > BESIDE_M) return false;
    if (is_driving()) allow_next_spawn(_active->vehicle_id());
    _asked_back = true;
    net.vehicles.spawn_vehicle(_active->vehicle_id(), here, _active->yaw());
    return true;
}

void VehicleManager::show_active(const VehicleSpawn& state, bool may_move) {
    if (!state.spawned || !VehicleCatalog::has(state.vehicle_id)) return remove_active();
    const Transform place = place_of(state);
    const Vec3 ahead = place.rotation * Vec3(0, 0, 1);
    // Zero when facing along +z, a quarter turn (about 1.57) when facing along +x.
    const float yaw = std::atan2(ahead.x, ahead.z);
    const bool same = _active && _active->vehicle_id() == state.vehicle_id;
    // Under the player's hands the vehicle here is ahead of the server's state, so fuel, health
    // and implement are skipped as well as the place. With may_move, 12 m of difference changes
    // nothing, while 40 m lets all of it through.
    if (same && is_driving() && (!may_move || glm::distance(place.position, _active->position()) < NEAR_M)) return;
    if (!same) {
        remove_active();
        if (const auto parked = _parked.find(state.vehicle_id); parked != _parked.end()) {
            _active = parked->second;  // the player gets into what stands there
            _active->set_name("Vehicle_" + std::string(state.vehicle_id.text()));
            // Must leave the map, or show_parked() would free the node that is now active.
            _parked.erase(parked);
        } else {
            _active = add<FarmVehicle>(FarmVehicle::Use::own, "Vehicle_" + std::string(state.vehicle_id.text()));
            _active->setup(state.vehicle_id);
        }
    }
    // Levels not yet told are newer than the server's and stay. A vehicle that has just become
    // active takes the server's in any case.
    if (!same || !_active->has_untold_levels()) {
        if (state.fuel_liters) _active->set_fuel(*state.fuel_liters, false);
        _active->set_body_hp(state.body_hp.value_or(100), false);
    }
    // Measured along the ground only, so that a height changed by snap_to_ground() does not count
    // as a move.
    const bool moved = glm::distance(Vec2(place.position.x, place.position.z), Vec2(_active->position().x, _active->position().z)) > 0.05f;
    if (!same || (moved && may_move)) _active->put_at(place.position, yaw);
    _active->set_implement(game_net(this).vehicles.hitch_for_vehicle(state.vehicle_id).implement_id);
}

void VehicleManager::show_parked(GameNet& net) {
    std::unordered_map<Id, FarmVehicle*> kept;
    for (const FarmParked& there : net.vehicles.farm_park) {
        if (!VehicleCatalog::has(there.vehicle_id) || (_active && _active->vehicle_id() == there.vehicle_id)) continue;
        // A reference into the new map: a vehicle listed twice finds its node here the second
        // time, and no second one is made.
        FarmVehicle*& vehicle = kept[there.vehicle_id];
        if (const auto known = _parked.find(there.vehicle_id); !vehicle && known != _parked.end()) vehicle = known->second;
        const bool fresh = !vehicle;
        if (fresh) {
            vehicle = add<FarmVehicle>(FarmVehicle::Use::own, "Parked_" + std::string(there.vehicle_id.text()));
            vehicle->setup(there.vehicle_id);
        }
        if (!vehicle->has_untold_levels()) vehicle->set_fuel(there.fuel_liters, false);  // else it is being filled
        vehicle->set_body_hp(there.body_hp, false);
        if (fresh || glm::distance(Vec2(vehicle->position().x, vehicle->position().z), Vec2(there.x, there.z)) > 0.05f)
            vehicle->put_at({there.x, there.y, there.z}, there.rot_y);
        vehicle->set_implement(net.vehicles.hitch_for_vehicle(there.vehicle_id).implement_id);
    }
    // Nodes that were not taken over are freed before the old map goes, as it holds the last
    // pointers to them here.
    for (const auto& [vehicle, node] : _parked)
        if (!kept.contains(vehicle)) node->free();
    _parked = std::move(kept);
}

FarmVehicle* VehicleManager::to_fill(const Vec3& place, float reach) const {
    FarmVehicle* best = _active;
    float best_m = INFINITY;
    const auto look_at = [&](FarmVehicle* vehicle) {
        const float away = vehicle ? glm::distance(vehicle->position(), place) : INFINITY;
        if (away > reach) return;
        // A full tank counts as farther by the whole reach, so one with room wins. With reach 5, a
        // full one at 1 m counts 6 and loses to one with room at 4 m; full ones are chosen only
        // among themselves.
        const float counts = vehicle->is_fuel_full() ? away + reach : away;
        if (counts >= best_m) return;
        best_m = counts;
        best = vehicle;
    };
    look_at(_active);
    for (const auto& [vehicle, parked] : _parked) look_at(parked);
    return best;
}

void VehicleManager::set_field_mode(Id mode) {
    _field_mode = mode;
    if (!_active) return;
    const bool works = mode != id("drive");
    _active->set_field_work(works);
    _active->set_ignore_soil(works);
    // The pose carries field_work, so the change is told at once.
    if (GameNet* net = game_net_if_any(this)) net->presence.force_presence_now();
}

bool VehicleManager::drill_comes_to(const Vec3& place) const {
    constexpr float CELL = PBC::CELL_SIZE;
    if (_field_mode != id("sow") || !is_driving() || _active->is_reversing()) return false;
    // In the vehicle's axes +z is ahead and +x is left. A bed 1.5 cells to the left still counts,
    // one 1.5 cells to the right does not; once the drill has passed it, at.z is no longer greater
    // than drill.z.
    const Vec3 at = _active->to_local(place), drill = _active->to_local(_active->look().drop_point());
    return at.z > drill.z && at.z < 1.5f * CELL && at.x > -CELL && at.x < 2 * CELL;  // the second bed lies to its left
}

void VehicleManager::show_hitches() {
    const Vehicles& told = game_net(this).vehicles;
    if (_active) _active->set_implement(told.hitch_for_vehicle(_active->vehicle_id()).implement_id);
    for (const auto& [vehicle, parked] : _parked) parked->set_implement(told.hitch_for_vehicle(vehicle).implement_id);
    set_field_mode(id("drive"));
}

void VehicleManager::put_towed(const Transform& bay) {
    tow_asked = false;
    GameNet* net = game_net_if_any(this);
    if (!_active || !net) return;
    const Vec3 ahead = bay.rotation * Vec3(0, 0, 1);
    _active->put_at(bay.position, std::atan2(ahead.x, ahead.z));
    // Taken without asking for untold levels, unlike in show_active(): damage from before the tow
    // must not outlive it.
    _active->set_body_hp(net->vehicles.vehicle_spawn.body_hp.value_or(100), false);
    if (LocalPlayer* body = player(); body && is_driving()) body->sync_camera_to_heading(_active->ahead());
    net->presence.force_presence_now();
}

void VehicleManager::frame(float delta_s) {
    if ((_beds_wait_s -= delta_s) <= 0) {
        _beds_wait_s = 0.3f;
        if (_active && !is_driving()) _active->mind_beds();
        for (const auto& [vehicle, parked] : _parked) parked->mind_beds();
    }
    auto* touch = tree()->service<TouchInput>();
    const WorldInteract* interact = WorldInteract::of(this);
    // consume() stands last, so a press is not used up here while interaction is blocked.
    if (touch && interact && !interact->blocked() && touch->consume(TouchPress::mount)) toggle_mount();
    // Here consume() comes early: a press made on foot is used up and cannot act later at the
    // wheel.
    if (touch && touch->consume(TouchPress::store) && is_driving() && !put_away_here()) toast(this, ToastKind::info, "shop.veh.store_hint");
}

// --- driving ---

void VehicleManager::step(float delta_s) {
    // Levels change without a driver too, as when a parked vehicle is filled.
    if (!is_driving()) return tell_levels(delta_s);
    if (GameUIState::blocks_gameplay(*tree())) return _active->hold_still();
    const auto* input = tree()->service<Input>();
    const auto* touch = tree()->service<TouchInput>();
    Vec2 way(0);
    if (input) way = Vec2(input->held(Key::d) - input->held(Key::a), input->held(Key::s) - input->held(Key::w));
    if (touch) way += touch->move_vector;
    // W and D together give (1, -1), of length 1.41, which becomes about (0.71, -0.71). Shorter
    // ways stay as they are, so a touch stick pushed halfway drives gently.
    if (const float length = glm::length(way); length > 1) way /= length;
    _active->drive(way, delta_s, (input && input->held(Key::space)) || (touch && touch->jump_held));
    _active->tick_rotor(delta_s);
    tell_levels(delta_s);
    if (LocalPlayer* body = player()) body->sync_camera_to_heading(_active->ahead(), false);
}

// Needs an active vehicle; both callers check that first.
PlayerPose VehicleManager::pose_at_wheel() const {
    PlayerPose pose;
    pose.position = _active->position();
    pose.rot_y = _active->yaw();
    pose.in_vehicle = true;
    pose.vehicle_id = _active->vehicle_id();
    pose.vehicle_steer = _active->steer_ratio();
    pose.hitch_id = _active->implement();
    pose.field_work = _active->field_work();
    return pose;
}

bool VehicleManager::player_pose(PlayerPose& pose) const {
    if (!is_driving()) return false;
    pose = pose_at_wheel();
    return true;
}

// --- what the server is told: nothing while the line is down, and all when it is back ---

void VehicleManager::tell_levels(float delta_s) {
    GameNet* net = game_net_if_any(this);
    _fuel_wait_s = std::max(_fuel_wait_s - delta_s, 0.0f);
    _hp_wait_s = std::max(_hp_wait_s - delta_s, 0.0f);
    // Leaves before the dirty marks are taken, so that changes made offline are still marked when
    // the line is back.
    if (!net || !net->is_online() || !_active || _asked_back) return;
    // The wait is clamped at 0, so the comparison is exact. It is checked before the mark is
    // taken; the other way round, a change during the wait would lose its mark unsent.
    if (_fuel_wait_s == 0 && _active->take_fuel_dirty()) {
        _fuel_wait_s = FUEL_EVERY_S;
        net->vehicles.vehicle_fuel_sync(_active->fuel());
    }
    if (_hp_wait_s == 0 && _active->take_hp_dirty()) {
        _hp_wait_s = HP_EVERY_S;
        net->vehicles.vehicle_hp_sync(_active->body_hp());
    }
}

void VehicleManager::tell_levels_now() {
    GameNet* net = game_net_if_any(this);
    if (!net || !net->is_online() || !_active) return;
    // The marks are cleared whatever they say, since both levels are sent below; otherwise
    // tell_levels() would send the same values again. The waits start anew for the same reason.
    _active->take_fuel_dirty();
    _active->take_hp_dirty();
    _fuel_wait_s = FUEL_EVERY_S;
    _hp_wait_s = HP_EVERY_S;
    net->vehicles.vehicle_fuel_sync(_active->fuel());
    net->vehicles.vehicle_hp_sync(_active->body_hp());
}
