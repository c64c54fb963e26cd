// How the player gets into his vehicles and out of them.
#include "base/time.h"
#include "engine/input/input.h"
#include "engine/physics/physics_world.h"
#include "game/common/fuel_can_user.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/player/world_interact.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_toast.h"
#include "game/vehicles/farm_vehicle.h"
#include "game/vehicles/vehicle_manager.h"
#include "session/presence.h"
#include "session/profile.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float REACH_M = 4.5f;  // from the player to a vehicle that he gets into
constexpr double AWAITED_S = 8;  // a seat that was asked for longer ago is no longer meant

}  // namespace

// Measures to each vehicle's position, starting from REACH_M, so it returns null when none is
// nearer than that. Without a player the distance is infinite, which gives null too.
FarmVehicle* VehicleManager::nearest_parked() const {
    const LocalPlayer* body = player();
    FarmVehicle* nearest = nullptr;
    float distance = REACH_M;
    for (const auto& [vehicle, parked] : _parked)
        if (const float here = body ? glm::distance(body->position(), parked->position()) : INFINITY; here < distance) {
            distance = here;
            nearest = parked;
        }
    return nearest;
}

// Gets out when driving, otherwise in. The active vehicle in reach goes before a parked one, even
// a nearer one. True means that something was done or asked for: a parked vehicle is only
// requested here, so the player does not sit in it yet.
bool VehicleManager::toggle_mount() {
    LocalPlayer* body = player();
    if (!body) return false;
    if (is_driving()) {
        dismount();
        return true;
    }
    if (body->is_sitting() || body->is_flying()) return false;
    if (_active && glm::distance(body->position(), _active->position()) <= REACH_M) return mount_active();
    FarmVehicle* parked = nearest_parked();
    GameNet* net = game_net_if_any(this);
    if (!parked) return tell_whose_vehicle(*body);
    if (!net || !net->is_online()) return false;
    // Noted before the request goes out, so that the awaited id is already set whenever the
    // vehicle comes.
    allow_next_spawn(parked->vehicle_id());
    net->vehicles.spawn_vehicle(parked->vehicle_id(), parked->position(), parked->yaw());
    return true;
}

// Tells the player why there is nothing to get into. It returns false in each case, so that
// toggle_mount() can pass the result straight on.
bool VehicleManager::tell_whose_vehicle(const LocalPlayer& body) {
    const Vec3 chest = body.position() + Vec3(0, 1, 0);
    const BodyHit hit = PhysicsWorld::of(body).ray(chest, chest + body.ahead() * REACH_M, {.except = {&body}});
    const auto* ahead = hit ? dynamic_cast<const FarmVehicle*>(hit.node) : nullptr;
    // The ray may hit a part of a vehicle, so the vehicle itself is looked for further up the
    // tree.
    if (hit && !ahead) ahead = hit.node->above<FarmVehicle>();
    // One of this manager's vehicles can have its side within the ray's length while its middle,
    // from which the reach counts, is beyond it: side at 3 m, middle at 5 m.
    if (ahead && ahead->parent() == this) {
        toast(this, ToastKind::info, "err.too_far_to_get_in");
        return false;
    }
    bool there = ahead != nullptr, driven = false;
    // While its owner drives it, no ray hits it.
    for (const Node* node : tree()->group(id("others_vehicle"))) {
        const auto* other = static_cast<const FarmVehicle*>(node);
        if (glm::distance(body.position(), other->position()) >= REACH_M) continue;
        there = true;
        driven |= other->shows_driven();
    }
    constexpr float STEPS_OFF_M = 9;  // the reach counts from its middle, which a long one hides well
    const auto& own = tree()->group(id("own_vehicle"));
    const bool own_near = std::any_of(own.begin(), own.end(), [&](const Node* vehicle) {
        return glm::distance(body.position(), static_cast<const FarmVehicle*>(vehicle)->position()) < STEPS_OFF_M;
    });
    const auto* touch = tree()->service<TouchInput>();
    // A vehicle that the ray has hit is answered with its ownership, even if another one close by
    // is being driven.
    if (there) toast(this, ToastKind::info, driven && !ahead ? "ui.veh.no_passengers" : "err.vehicle_not_owned");
    else if (own_near) toast(this, ToastKind::info, "err.too_far_to_get_in");
    else if (touch && touch->ui_active) toast(this, ToastKind::info, "ui.shop.no_vehicle_here");  // its button is always in sight
    return false;
}

// A refused mount changes nothing else. Presence gets its new source before it is forced, or the
// report would still be made from the old one.
bool VehicleManager::mount_active() {
    LocalPlayer* body = player();
    if (!_active || !body || !_active->mount(*body)) return false;
    body->sync_camera_to_heading(_active->ahead());
    if (GameNet* net = game_net_if_any(this)) {
        net->presence.source = this;
        net->presence.force_presence_now();
        net->profile.tutorial_board();
    }
    return true;
}

void VehicleManager::leave_vehicle() {
    if (is_driving()) dismount();
}

// Needs an active vehicle: toggle_mount() and leave_vehicle() both test is_driving() first. The
// pose is sent before the player leaves the wheel. Without a net the local part still runs.
void VehicleManager::dismount() {
    GameNet* net = game_net_if_any(this);
    if (net) {
        // The others, and the server, learn where exactly it stands.
        tell_levels_now();
        net->presence.send_presence(pose_at_wheel());
    }
    set_field_mode(id("drive"));
    _active->dismount();
    if (!net) return;
    // Handed back to the player only if it is still this manager; a source that was set by
    // somebody else stays.
    if (net->presence.source == this) net->presence.source = player();
    net->presence.force_presence_now();
}

// A later call replaces the earlier id and starts the time afresh: called at 100 s, it holds until
// 108 s.
void VehicleManager::allow_next_spawn(Id mount_after) {
    _awaited = mount_after;
    _awaited_until = time_s() + AWAITED_S;
}

bool VehicleManager::key(const InputEvent& event) {
    if (!event.is_press(Key::f)) return false;
    const WorldInteract* interact = WorldInteract::of(this);
    return interact && !interact->blocked() && toggle_mount();
}

// Tests the same distances as toggle_mount(), which does the work when the offer is taken by hand.
// With a fuel can in hand the prompt still shows, but by_hand stays empty.
std::optional<Offer> VehicleManager::offer() {
    const LocalPlayer* body = player();
    if (!body || is_driving()) return {};
    const bool near = (_active && glm::distance(body->position(), _active->position()) <= REACH_M) || nearest_parked();
    if (!near) return {};
    Offer get_in{.prompt = "ui.offer.get_in", .only_tells = true};
    const auto* can = tree()->first<FuelCanUser>(id("fuel_can_use"));
    if (!can || !can->is_holding_can()) get_in.by_hand = [this] { return toggle_mount(); };  // else the hand pours
    return get_in;
}
