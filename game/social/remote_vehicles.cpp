/*
 * Shows other players' vehicles from two sources: the session's list of vehicles and what each
 * player tells of his driving. read_list() marks what is listed, follow() what is driven, and a
 * vehicle that is neither is dropped, so the dropping must come after both. Driven vehicles then
 * glide towards the last place told, while parked ones stand where the list puts them. Vehicles
 * are made a few at a time, and whatever has to wait sets _list_changed so that the next frame
 * reads the list again.
 */
#include "game/social/remote_vehicles.h"

#include "engine/render/camera3d.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "game/common/session_service.h"
#include "game/player/figure.h"
#include "game/vehicles/farm_vehicle.h"
#include "rules/implements.h"
#include "rules/map.h"
#include "rules/vehicle_upgrades.h"
#include "session/players.h"
#include "session/vehicles.h"

#include <algorithm>

namespace {

constexpr int MADE_A_FRAME = 3;  // a hundred at once would be felt
constexpr float DETAIL_M = 60;   // nearer ones tilt with the ground, raise dust and turn their wheels

}  // namespace

RemoteVehicles::RemoteVehicles(std::string name) : Node3D(std::move(name)) { run_frames(); }

void RemoteVehicles::ready() {
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    _list_changed = true;
    net->vehicles.world_vehicles_changed.connect(this, [this](const auto&) { _list_changed = true; });
    net->players.remote_player_changed.connect(this, [this](int64_t user_id) {
        if (user_id == 0 || !inside()) _list_changed = true;
        else _changed.push_back(user_id);
    });
}

FarmVehicle* RemoteVehicles::vehicle(int64_t user_id, Id vehicle_id) const {
    const auto found = _shown.find({user_id, vehicle_id.hash});
    return found == _shown.end() ? nullptr : found->second.node;
}

bool RemoteVehicles::in_sight(const Vec3& place) const {
    return finite(place) && (!town_only || std::hypot(place.x, place.z) <= MC::TOWN_RADIUS);
}

// What others say is looked up before anything is made of it.
RemoteVehicles::Shown* RemoteVehicles::show(int64_t user_id, Id vehicle_id, const Vec3& place, float yaw) {
    // The caller gets nullptr for what is refused as well as for what is not made yet; only the
    // second is tried again by itself. A vehicle already shown is also refused once its new place
    // is out of sight.
    if (!VehicleCatalog::has(vehicle_id) || !in_sight(place) || !finite(yaw)) return nullptr;
    const Key key{user_id, vehicle_id.hash};
    if (const auto known = _shown.find(key); known != _shown.end()) return &known->second;
    const char* model = VehicleCatalog::get_def(vehicle_id)->model;
    // A packaged model has to be loaded first. Vehicles still waiting for theirs do not use up the
    // three a frame, because _made is counted only after that test.
    if ((packaged().exists(model) && !loaded<Model>(model)) || ++_made > MADE_A_FRAME) {
        _list_changed = true;  // the next frames make the others
        return nullptr;
    }
    Shown& shown = _shown[key];
    shown.node = add<FarmVehicle>(FarmVehicle::Use::others);
    shown.node->setup(vehicle_id);
    shown.node->set_solid(true);
    shown.node->stand_at(place, yaw);
    shown.glide.rest_at(place);
    shown.yaw = yaw;
    return &shown;
}

void RemoteVehicles::read_list(GameNet& net) {
    for (auto& [key, shown] : _shown) shown.listed = false;
    for (const WorldVehicle& there : net.vehicles.world_vehicles) {
        if (there.user_id <= 0 || there.user_id == net.user_id()) continue;
        const Vec3 place(there.x, there.y, there.z);
        Shown* shown = show(there.user_id, there.vehicle_id, place, there.rot_y);
        if (!shown) continue;
        shown->listed = true;
        // A paint the catalog does not know is passed over, and the vehicle keeps what it has.
        if (VehicleUpgradeCatalog::paint_valid(there.paint_id.text()) || !there.paint_id) shown->node->apply_paint(there.paint_id.text());
        const auto player = net.players.remote_players.find(there.user_id);
        // While the owner drives it, his own messages tell the place; the one from the list would
        // pull the vehicle back.
        if (player != net.players.remote_players.end() && player->second.in_vehicle && player->second.vehicle_id == there.vehicle_id)
            continue;
        shown->node->set_implement(FarmImplementCatalog::has(there.implement_id) ? there.implement_id : Id{});
        leave(*shown);
        if (shown->glide.target() == place && shown->yaw == there.rot_y) continue;
        shown->glide.rest_at(place);
        shown->yaw = there.rot_y;
        shown->node->stand_at(place, there.rot_y);
    }
    // All are followed after the list, so that vehicles just made get their drivers and frame()
    // goes on to drop_unwanted().
    for (const auto& [user_id, player] : net.players.remote_players) _changed.push_back(user_id);
    for (const auto& [key, shown] : _shown) _changed.push_back(key.first);
}

void RemoteVehicles::follow(GameNet& net, int64_t user_id) {
    const auto found = net.players.remote_players.find(user_id);
    const RemotePlayer* player = found == net.players.remote_players.end() ? nullptr : &found->second;
    if (player && player->in_vehicle)
        if (Shown* shown = show(user_id, player->vehicle_id, player->position(), player->rot_y)) drive(*shown, *player);
    // He sits in one at most.
    for (auto at = _shown.lower_bound({user_id, 0}); at != _shown.end() && at->first.first == user_id; ++at) {
        // The map sorts by owner first, so one owner's vehicles lie together: for user 7 the walk
        // starts at {7, 0} and ends at the first key of a higher user.
        Shown& shown = at->second;
        // One driven out of sight counts as left, and is dropped if the list does not hold it
        // either.
        if (player && player->in_vehicle && player->vehicle_id.hash == at->first.second && in_sight(player->position())) continue;
        leave(shown);
    }
}

void RemoteVehicles::drive(Shown& shown, const RemotePlayer& player) {
    if (!std::exchange(shown.driven, true)) shown.node->set_solid(false);
    const Vec3 place = player.position();
    if (place != shown.glide.target() || player.rot_y != shown.yaw) {
        const float seconds = shown.glide.go_to(place, shown.node->position());
        shown.yaw = player.rot_y;
        // The turn shall end together with the glide: 1 radian in 0.5 s makes 2 radians a second.
        // With no time to glide, the vehicle is put there at once.
        if (seconds > 0) shown.turn_pace = std::fabs(angle_difference(shown.node->yaw(), player.rot_y)) / seconds;
        else shown.node->stand_at(place, player.rot_y);
    }
    shown.steer = player.vehicle_steer;
    shown.node->set_implement(FarmImplementCatalog::has(player.hitch_id) ? player.hitch_id : Id{});
    shown.node->set_field_work(player.field_work);
    if (shown.node->rig().def.show_driver) dress(shown, player);
}

void RemoteVehicles::leave(Shown& shown) {
    // Also called for vehicles that nobody drove, which must stay as they are.
    if (!std::exchange(shown.driven, false)) return;
    shown.node->set_solid(true);
    shown.node->set_field_work(false);
    shown.node->set_remote_driver(nullptr);
    shown.speed = shown.steer = 0;
}

void RemoteVehicles::dress(Shown& shown, const RemotePlayer& player) {
    PlayerVisual* figure = shown.driver.get();
    const bool fresh = !figure;
    if (fresh) {
        figure = shown.node->look().add<PlayerVisual>("Driver");
        shown.driver = figure;
        shown.node->set_remote_driver(figure);
    }
    figure->apply_character_gender(player.character_gender);
    // Gear and look are compared with what was last put on, so a message without new clothes
    // changes nothing. A fresh figure is dressed even when they are equal, because Shown remembers
    // them longer than the weak driver may live.
    if (fresh || player.equipped_gear != shown.gear) figure->apply_gear(shown.gear = player.equipped_gear);
    if (fresh || player.appearance != shown.look) figure->apply_appearance(shown.look = player.appearance);
}

void RemoteVehicles::drop_unwanted() {
    std::erase_if(_shown, [](const auto& row) {
        const bool wanted = row.second.listed || row.second.driven;
        // The entry does not own its node, which would stay in the world if only the entry were
        // erased.
        if (!wanted) row.second.node->free();
        return !wanted;
    });
}

void RemoteVehicles::glide(Shown& shown, float delta_s) {
    const Vec3 from = shown.node->position(), moved = shown.glide.move(from, delta_s);
    const float yaw = shown.node->yaw();
    // At most turn_pace either way: 2 radians a second over 0.016 s allow 0.032 radians.
    const float turn = clamp(angle_difference(yaw, shown.yaw), -shown.turn_pace * delta_s, shown.turn_pace * delta_s);
    if (moved != Vec3(0) || turn != 0) shown.node->set_transform({from + moved, from_yaw(yaw + turn), Vec3(1)});
    const float pace = std::hypot(moved.x, moved.z) / std::max(delta_s, 0.0001f);
    // Slower than 0.05 m a second counts as forward, so the sign does not flicker while the
    // vehicle comes to rest.
    const bool back = pace > 0.05f && glm::dot(moved, shown.node->ahead()) < 0;
    // Smoothed alike at any frame rate: after 1/60 s the speed has taken 1 - exp(-0.233), about 21
    // % of the difference.
    shown.speed = lerp(shown.speed, back ? -pace : pace, 1 - std::exp(-delta_s * 14));
}

void RemoteVehicles::frame(float delta_s) {
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    _made = 0;
    // Cleared before the reading, since show() may set it again for vehicles that have to wait.
    if (std::exchange(_list_changed, false)) read_list(*net);
    if (!_changed.empty()) {
        std::sort(_changed.begin(), _changed.end());
        _changed.erase(std::unique(_changed.begin(), _changed.end()), _changed.end());
        for (const int64_t user_id : _changed) follow(*net, user_id);
        _changed.clear();
        drop_unwanted();
    }
    const Camera3D* camera = Camera3D::current_of(*tree());
    const Vec3 eye = camera ? camera->world_position() : Vec3(0);
    for (auto& [key, shown] : _shown) {
        if (!shown.driven) continue;
        glide(shown, delta_s);
        shown.away = glm::distance(eye, shown.node->position());
    }
    for (auto& [key, shown] : _shown) {
        const bool near = shown.away < DETAIL_M;
        // A vehicle just left is still shown to until it no longer looks driven; after that a
        // parked one is skipped.
        if (!shown.driven && !shown.node->shows_driven()) continue;
        if (PlayerVisual* figure = shown.driver.get()) figure->set_anim_tick(near ? 1 : 0);
        shown.node->show_remote(delta_s, std::fabs(shown.speed), shown.steer, shown.speed < 0 ? -1.0f : 1.0f,
                                {.driven = shown.driven, .near = near});
    }
}
