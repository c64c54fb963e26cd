#include "game/farming/digging.h"

#include "base/flat.h"
#include "engine/input/input.h"
#include "engine/render/camera3d.h"
#include "game/common/session_service.h"
#include "game/common/things.h"
#include "game/effects/hit_feedback.h"
#include "game/effects/sfx.h"
#include "game/player/local_player.h"
#include "game/player/world_interact.h"
#include "game/ui_kit/game_toast.h"
#include "game/vehicles/farm_vehicle.h"
#include "game/vehicles/vehicle_manager.h"
#include "rules/own_player.h"
#include "rules/truck_cargo.h"
#include "session/presence.h"
#include "session/vehicles.h"
#include "session/world.h"

#include <algorithm>
#include <utility>

namespace {

constexpr float COOLDOWN_S = 0.55f, HIT_RATIO = 0.38f, HIT_WITHOUT_CLIP_S = 0.25f, WARN_PAUSE_S = 3, LOOK_EVERY_S = 0.12f;
constexpr float RAY_M = 13.5f, DOWNWARD = -0.32f;
constexpr float ARM_M = 4;
constexpr float INTO_ROCK_M = 0.35f;  // a hole begins behind the face that was struck
constexpr float SHOULDER_M = 0.6f;
constexpr float LOW_M = 0.2f, HIGH_M = 2.4f, HEAD_ROOM_M = 2.9f;
const Color GOOD{1, 1, 1, 1}, BAD{1, 0.38f, 0.32f, 0.8f};

// A stone truck beside the player takes what the bag cannot.
bool truck_has_room(const Node* from) {
    const auto* vehicles = VehicleManager::of(from);
    const FarmVehicle* truck = vehicles ? vehicles->active() : nullptr;
    if (!truck || truck->vehicle_id() != id("truck_rocks")) return false;
    const Vehicles& mine = game_net(from).vehicles;
    const int64_t room = TruckCargo::capacity_kg(truck->vehicle_id(), mine.get_vehicle_upgrade(truck->vehicle_id()).cargo_pct) -
        mine.vehicle_cargo_weight();
    const Vec3 way = truck->world_position() - LocalPlayer::of(from)->position();
    return flat_length(way) <= Mines::TRUCK_NEAR_M && room >= Mines::STONE_PER_HIT;
}

}  // namespace

void Digging::enter() {
    _player = above<LocalPlayer>();
    WorldInteract* interact = WorldInteract::of(this);
    if (!interact || std::exchange(_listening, true)) return;
    StoneChipFx::warmup(_player);
    interact->add_click(
        ClickStep::dig, [this] { return click() || tell_far(); }, [this] { return go_on(); });
    interact->offers.add_step(OfferStep::rock, [this] { return tell_how(); });
}

// The key does nothing here: a click digs, and needs a pickaxe.
std::optional<Offer> Digging::tell_how() const {
    const auto tell = [](const char* words) { return Offer{.prompt = words, .deed = [] { return false; }, .only_tells = true}; };
    if (aiming()) return _takes ? std::optional(tell("ui.interact.dig")) : std::nullopt;
    const CaveYard* yard = CaveYard::of(this);
    if (!yard || _player->is_driving()) return {};
    // As a blow from here would strike: a hill's outer walls are not to be dug.
    const Vec3 breast = _player->position() + Vec3(0, HEAD_ROOM_M / 2, 0), ahead = _player->ahead();
    const BodyHit wall = PhysicsWorld::of(*_player).ray(breast, breast + ahead * ARM_M, {.except = {_player}});
    if (!wall || !yard->blow_at(wall.point + ahead * INTO_ROCK_M)) return {};
    return tell("ui.interact.need_pickaxe_use");
}

bool Digging::aiming() const {
    const GameNet* net = game_net_if_any(this);
    const WorldInteract* interact = WorldInteract::of(this);
    return net && interact && net->me.has_pickaxe() && !interact->blocked() && !_player->is_driving() && !_player->is_sitting() &&
        !_player->is_swimming();
}

void Digging::frame(float delta_s) {
    _wait = std::max(0.0f, _wait - delta_s);
    _warn_left = std::max(0.0f, _warn_left - delta_s);
    const bool on = aiming();
    _player->camera().set_dig_aim_mode(on);
    show_cross(on);
    if (!on || (_look_wait -= delta_s) > 0) return;
    _look_wait = LOOK_EVERY_S;
    _takes = bool(aim());
    for (ColorRect* bar : _bars) bar->set_color(_takes ? GOOD : BAD);
}

void Digging::show_cross(bool on) {
    if (!_cross && on) {
        _cross = add<GuiLayer>(40, "DigCrosshairLayer");
        auto* whole = _cross->add<Control>("DigCrosshair");
        whole->fill_parent();
        whole->set_pointer_mode(PointerMode::ignore);
        for (size_t i = 0; i < _bars.size(); ++i) {
            _bars[i] = whole->add<ColorRect>(GOOD.with_alpha(0.75f));
            _bars[i]->pin({0.5f, 0.5f}, {0, 0}, i == 0 ? Vec2(14, 2) : Vec2(2, 14));
        }
    }
    if (_cross) _cross->set_shown(on);
}

Digging::Aim Digging::aim() const {
    const auto* input = tree()->service<Input>();
    const WorldInteract* interact = WorldInteract::of(this);
    const CaveYard* yard = CaveYard::of(this);
    if (!input || !interact || !yard) return {};
    const Camera3D::Ray ray = _player->camera().ray(interact->aim_point(), input->window_size());
    const BodyHit hit = PhysicsWorld::of(*_player).ray(ray.from, ray.from + ray.way * RAY_M, {.except = {_player}});
    if (!hit || glm::distance(hit.point, _player->position()) > REACH_M) return {};
    Aim aim{.level = ray.way.y > DOWNWARD, .point = hit.point};
    if (kind_of(hit.thing) == ThingKind::rock) aim.boulder = static_cast<int>(hit.thing.uid);
    else aim.rock = yard->blow_at(aim.point = before_the_feet(hit.point + ray.way * INTO_ROCK_M));
    return aim;
}

// One looks over the shoulder but walks straight on: there the hole opens, from the floor to above the head. Whoever
// points at the roof or at the floor means that.
Vec3 Digging::before_the_feet(const Vec3& point) const {
    const Vec3 right = _player->camera().right();
    const Vec3 aside = glm::normalize(Vec3(right.x, 0, right.z));
    const Vec3 from_feet = point - _player->position();
    Vec3 middle = point - aside * clamp(glm::dot(from_feet, aside), -SHOULDER_M, SHOULDER_M);
    if (from_feet.y > LOW_M && from_feet.y < HIGH_M) middle.y = _player->position().y + HEAD_ROOM_M / 2;
    return middle;
}

bool Digging::may_go_on(const Aim& aim) {
    const GameNet& net = game_net(this);
    const bool online = net.is_online();
    if (online &&
        (aim.boulder == 0 || net.me.carry_weight_used() + Mines::STONE_PER_HIT <= net.me.carry_capacity() || truck_has_room(this)))
        return true;
    if (_warn_left > 0) return false;  // who keeps pressing hears it again, but not at every press
    toast(this, ToastKind::warn, online ? "ui.interact.bag_full" : "ui.interact.no_line");
    _warn_left = WARN_PAUSE_S;
    return false;
}

bool Digging::click() {
    if (!aiming()) return false;
    const Aim aim = this->aim();
    if (aim && _wait > 0) return true;  // held from now on, the next blow follows this one
    if (!aim || !may_go_on(aim)) return false;
    const char* clip = aim.level ? "TreeChopping" : "Mining";
    const float length = _player->work(clip, aim.point);
    game_net(this).presence.broadcast_action(clip);
    _wait = std::max(length + 0.05f, COOLDOWN_S);
    _player->lock_movement(_wait);
    after(length > 0.05f ? length * HIT_RATIO : HIT_WITHOUT_CLIP_S, [this, aim] { hit(aim); });
    return true;
}

// In a hill one points at rock all around: whoever is too far from it would press in vain, without a word.
bool Digging::tell_far() {
    const CaveYard* yard = CaveYard::of(this);
    if (!yard || !aiming() || _warn_left > 0 || !yard->contains_world_point(_player->position()) || aim()) return false;
    toast(this, ToastKind::info, "ui.interact.dig_far");
    return true;
}

// Held down, the pick also takes the next rock on the way; what was said ends it.
bool Digging::go_on() { return _wait > 0 || click() || (_warn_left <= 0 && aiming()); }

void Digging::hit(const Aim& aim) {
    World& world = game_net(this).world;
    CaveYard* yard = CaveYard::of(this);
    if (!yard || !may_go_on(aim)) return;  // the line was lost while the pick was in the air
    play_sfx(*_player, SFX_PICK);
    HitFeedback::trigger_impact(&_player->figure(), nullptr, HitFeedback::TRAUMA, 0.05f, 0);
    if (aim.boulder == 0) {
        StoneChipFx::spawn(_player, aim.point);
        // A friend may have dug there meanwhile.
        if (const CaveYard::Blow rock = yard->blow_at(aim.point)) yard->dig(rock, aim.point);
        if (!std::exchange(_told_stone, true)) toast(this, ToastKind::info, "ui.interact.dig_stone");
        return;
    }
    if (!yard->boulders().stands(aim.boulder)) return;
    world.cave_rock_chip(Mines::boulder(aim.boulder)->place);
    const bool broke = yard->boulders().strike(aim.boulder);
    StoneChipFx::spawn(_player, aim.point, broke);
    if (!broke) return;
    world.cave_rock_break(aim.boulder);
    yard->boulders().show(world.get_cave_dead_rocks());
}
