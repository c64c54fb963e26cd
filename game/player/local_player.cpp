#include "game/player/local_player.h"

#include "base/flat.h"
#include "engine/audio/audio.h"
#include "game/common/bench_seat.h"
#include "game/common/caves.h"
#include "game/common/fuel_can_user.h"
#include "game/common/ground.h"
#include "game/common/session_service.h"
#include "game/effects/sfx.h"
#include "game/player/arrival.h"
#include "game/player/water_fx.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_ui_state.h"
#include "rules/building_diy.h"
#include "session/plots.h"
#include "session/presence.h"
#include "session/profile.h"

#include <algorithm>

namespace {

constexpr float BEFORE_SEAT_M = 0.65f, PAST_END_M = 1.45f;
constexpr float BREATH_FOR_A_RUN = 25;  // of 100
constexpr float HANDS_DONE = 0.75f;     // of a clip; then one may walk on
constexpr float VIEW_FOLLOWS = 0.25f;   // how much of a slanting way the view takes over
constexpr float ROOF_WAIT = 0.2f, ROOF_M = 12;

}  // namespace

LocalPlayer::LocalPlayer() : WalkingBody(0.4f, 1.8f, "Player") {
    join(id("player"));
    join(id("enters_world"));
    set_look({LAYER_GROUND, Surface::hard, {}, true});
    _glide = add<BetweenSteps>();
    _figure = _glide->add<PlayerVisual>();
    _figure->set_detail(6);  // nobody is looked at longer
    _camera = add<OrbitCamera>(_glide);
    _vitals = add<Vitals>();
    add<WaterFx>(*this);
    run_steps();
}

LocalPlayer::~LocalPlayer() = default;

LocalPlayer* LocalPlayer::of(const Node* node) { return node && node->tree() ? node->tree()->first<LocalPlayer>(id("player")) : nullptr; }

void LocalPlayer::enter() {
    if (GameNet* net = game_net_if_any(this)) {
        net->presence.source = this;
        bind_profile(*net);
        if (_dressed) apply_profile();  // back from being set aside, when it heard nothing
    }
    if (auto* audio = tree()->service<Audio>()) audio->set_ear(_camera);
}

void LocalPlayer::ready() {
    const float clip = _figure->get_jump_duration();
    _figure->configure_jump(PlayerWalk::JUMP_AIR_TIME, clip > 0 ? clip : 1.9f);
    // Land and farms are built about him: let them be those where he will stand, while the town is still on its way.
    if (const GameNet* net = game_net_if_any(this); !_spawned && net && net->profile.saved_spawn) {
        set_position(*net->profile.saved_spawn);
        _camera->snap_to_orbit();
    }
    apply_profile();
}

void LocalPlayer::leave_tree() {
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    if (net->presence.source == this) net->presence.source = nullptr;
    net->told_anew.disconnect(this);
    net->profile.gear_changed.disconnect(this);
    net->profile.appearance_changed.disconnect(this);
}

void LocalPlayer::bind_profile(GameNet& net) {
    net.told_anew.connect(this, [this](bool) { apply_profile(); });
    net.profile.gear_changed.connect(this, [this](const EquippedGear&) { apply_gear(); });
    net.profile.appearance_changed.connect(this, [this](const Appearance& look) { _figure->apply_appearance(look); });
}

void LocalPlayer::apply_profile() {
    GameNet* net = game_net_if_any(this);
    if (!net || !net->is_online()) return;
    apply_gear();
    _figure->apply_appearance(net->me.appearance);
}

void LocalPlayer::apply_gear() {
    const Profile& me = game_net(this).profile;
    _figure->apply_character_gender(me.character_gender);
    EquippedGear clothes = me.equipped_gear;
    clothes.tool = {};
    if (_dressed && !same_record(clothes, _last_clothes)) play_sfx(*this, SFX_CLOTH);
    _dressed = true;
    _last_clothes = clothes;
    _figure->apply_gear(me.equipped_gear);
    const auto* can = tree()->first<FuelCanUser>(id("fuel_can_use"));
    _figure->apply_tool(can && can->is_holding_can() ? id("tool_fuel_can") : me.equipped_gear.tool);
}

// --- places ---

float LocalPlayer::floor_near(const Vec3& place) const {
    const BodyHit hit = PhysicsWorld::of(*this).ray(place + Vec3(0, 1.6f, 0), place - Vec3(0, 4, 0), {mask});
    return hit ? hit.point.y : place.y;
}

void LocalPlayer::put_at(const Vec3& place) {
    _climb.let_go();
    set_position({place.x, floor_near(place) + 0.05f, place.z});
    rest_feet();
    _glide->jump();
    _camera->snap_to_orbit();
}

void LocalPlayer::set_flying(bool on) {
    _flying = on;
    _climb.let_go();
    rest_feet();
    set_look({on ? 0u : LAYER_GROUND, Surface::hard, {}, true});
    _figure->set_locomotion({});
}

void LocalPlayer::face(const Vec3& direction) {
    _figure->reset_facing(direction);
    sync_camera_to_heading(direction);
}

void LocalPlayer::ground_ready(const Transform& newcomers_place) {
    const bool first = !std::exchange(_spawned, true);
    Vec3 place = first ? newcomers_place.position : position();
    Vec3 direction = newcomers_place.rotation * Vec3(0, 0, 1);
    if (const GameNet* net = game_net_if_any(this); first && net && net->profile.saved_spawn) {
        place = *net->profile.saved_spawn;
        direction = from_yaw(net->profile.saved_rot_y) * Vec3(0, 0, 1);
    }
    // A saved height may lie under ground that has changed since.
    const float ground = height_at_raw(find_terrain(this), place.x, place.z);
    if (!std::isnan(ground)) place.y = std::max(place.y, ground);
    _arrives_at = place;
    put_at(place);
    if (first) face(direction);
}

void LocalPlayer::world_shown() {
    // Roofs and floors have come since. Who left in the air, or where the land has changed, stands on what lies below.
    if (!_driving && !_sitting) come_down(*this, _arrives_at);
    GameUIState::restore_mouse_mode(*tree());
}

void LocalPlayer::lock_movement(float seconds) { _lock_left = std::max(_lock_left, seconds); }

void LocalPlayer::turn_to(const Vec3& place) {
    const Vec3 way = place - position();
    // Whoever stands on the very spot works where he looks.
    if (way.x * way.x + way.z * way.z > 0.04f) _figure->set_locomotion({.face_dir = flat_way(way)});
}

float LocalPlayer::work(std::string_view clip, const Vec3& place) {
    turn_to(place);
    const float length = _figure->play_action(clip);
    lock_movement(length * HANDS_DONE);
    _working = length > 0;
    return length;
}

// Whoever is carried neither walks nor runs, whatever keys are held.
void LocalPlayer::rest_feet() {
    velocity = Vec3(0);
    _walk.rest();
}

void LocalPlayer::set_driving(bool on, const Node3D* vehicle) {
    _driving = on;
    rest_feet();
    set_look({on ? 0u : LAYER_GROUND, Surface::hard, {}, true});
    if (on) return;
    const Vec3 forward = flat_way(vehicle ? transform_direction(vehicle->world_matrix(), {0, 0, 1}) : _camera->forward());
    if (forward != Vec3(0)) _figure->reset_facing(forward);
}

void LocalPlayer::take_seat(const Transform& seat) {
    set_position(seat.position);
    if (!std::exchange(_carried, true)) {
        _glide->set_held(true);
        _figure->set_rotation(Quat(1, 0, 0, 0));
    }
    _glide->set_transform({Vec3(0), seat.rotation, Vec3(1)});
}

void LocalPlayer::leave_seat() {
    if (std::exchange(_carried, false)) _glide->set_held(false);
}

bool LocalPlayer::try_sit(const Vec3& seat, const Vec3& facing) {
    if (_sitting || _driving || _flying) return false;
    _sitting = true;
    set_position(seat);
    rest_feet();
    _figure->reset_facing(facing);
    _figure->start_sit();
    return true;
}

void LocalPlayer::stand_up() {
    if (!_sitting) return;
    _sitting = false;
    _figure->end_sit();
    // Before the bench, not on it; past its ends where something stands there.
    const auto upright = [&](const Vec3& at) { return Vec3(at.x, floor_near(at) + 0.05f, at.z); };
    const Vec3 front = ahead(), side(front.z, 0, -front.x), seat = position(), chest = seat + Vec3(0, height() / 2, 0);
    const auto is_free = [&](const Vec3& way) {
        const Vec3 at = upright(seat + way);
        const bool as_low = at.y > seat.y - 1 && at.y < seat.y + 0.1f;  // on no hedge either
        return as_low && has_room(*this, at) && !PhysicsWorld::of(*this).ray(chest, chest + way, {mask});
    };
    constexpr float FARTHER_M = PAST_END_M + BenchSeat::BESIDE_M;
    const Vec3 ways[] = {front * BEFORE_SEAT_M, side * PAST_END_M, side * -PAST_END_M, side * FARTHER_M, side * -FARTHER_M};
    const Vec3* way = std::find_if(std::begin(ways), std::end(ways), is_free);
    set_position(upright(way == std::end(ways) ? seat : seat + *way));
    rest_feet();  // the press that stands up does not jump as well
}

// --- reading the player's wish ---

Vec2 LocalPlayer::read_input() const {
    Vec2 way(0);
    if (const auto* input = tree()->service<Input>())
        way = Vec2(input->held(Key::d) - input->held(Key::a), input->held(Key::s) - input->held(Key::w));
    if (const auto* touch = tree()->service<TouchInput>()) way += touch->move_vector;
    const float length = glm::length(way);
    return length > 1 ? way / length : way;
}

Vec3 LocalPlayer::wish_direction(const Vec2& way) const {
    if (way == Vec2(0)) return Vec3(0);
    return flat_way(flat_way(_camera->forward()) * -way.y + flat_way(_camera->right()) * way.x);
}

// Out of breath with the key still held, one walks until there is enough for a run; else every step would begin one.
bool LocalPlayer::may_sprint() {
    const auto* input = tree()->service<Input>();
    const auto* touch = tree()->service<TouchInput>();
    const bool held = (input && input->held_shift()) || (touch && touch->sprint_held);
    if (!held || _vitals->stamina >= BREATH_FOR_A_RUN) _winded = false;
    if (held && !_vitals->can_sprint()) _winded = true;
    return held && !_winded;
}

bool LocalPlayer::is_sprinting() const { return feet().sprinting && feet().speed > 0.22f; }
bool LocalPlayer::is_falling() const { return !_flying && _walk.falling(); }
Vec3 LocalPlayer::ahead() const { return from_yaw(_figure->world_yaw()) * Vec3(0, 0, 1); }

// --- the step ---

void LocalPlayer::step(float delta_s) {
    if (!_spawned) return;  // he would fall: there is no ground yet
    const auto* input = tree()->service<Input>();
    auto* touch = tree()->service<TouchInput>();
    const bool accept = input && (input->pressed(Key::space) || input->pressed(Key::enter));
    if ((_driving || _sitting) && !GameUIState::blocks_gameplay(*tree())) eat_when_asked();
    if (_driving) {
        if (touch) touch->consume(TouchPress::jump);  // it was the brake: nobody jumps out
        return;
    }
    if (_flying) return _water.ride(false, delta_s);
    if (_sitting) {
        velocity = Vec3(0);
        if (accept || glm::length(read_input()) > 0.1f || (touch && touch->consume(TouchPress::jump))) stand_up();
        return;
    }
    _water.feel(delta_s);
    if (GameUIState::blocks_gameplay(*tree())) {
        if (!off_his_feet(true, delta_s)) _walk.stand_still(delta_s);
        return;
    }
    if (accept || (touch && touch->consume(TouchPress::jump))) _walk.wish_jump();
    if (_lock_left > 0) {
        _lock_left -= delta_s;
        if (!off_his_feet(true, delta_s)) _walk.stand_still(delta_s);
        return;
    }
    eat_when_asked();
    if (off_his_feet(false, delta_s)) return;
    const Vec2 keys = read_input();
    const Vec3 way = wish_direction(keys);
    const bool wishes = way != Vec3(0);
    if (wishes && std::exchange(_working, false)) _figure->clear_action();  // the hands are done: nobody glides along
    _walk.walk({keys, way, may_sprint() && wishes}, delta_s);
    if (wishes) draw_view_behind(way, -keys.y);
    look_for_roof(delta_s);
}

void LocalPlayer::eat_when_asked() {
    const auto* input = tree()->service<Input>();
    auto* touch = tree()->service<TouchInput>();
    if (!(input && input->pressed(Key::r)) && !(touch && touch->consume(TouchPress::eat))) return;
    _vitals->try_eat();
}

// Swims or climbs. Idle, with a window open or a bite in the mouth, he keeps his place.
bool LocalPlayer::off_his_feet(bool idle, float delta_s) {
    const auto* input = tree()->service<Input>();
    const auto* touch = tree()->service<TouchInput>();
    const Vec2 keys = idle ? Vec2(0) : read_input();
    const Vec3 wish = wish_direction(keys);
    if (_water.swimming()) {
        _climb.let_go();
        const bool up = (input && (input->held(Key::space) || input->held(Key::enter))) || (touch && touch->jump_held);
        const bool down = input && input->held_ctrl();
        _water.swim({wish, idle ? 0.0f : static_cast<float>(up) - static_cast<float>(down), idle}, delta_s);
    } else if (idle ? _climb.climbing() : _climb.holds(wish, keys)) {
        _climb.climb(keys, !idle && _walk.wishes_jump(), delta_s);
    } else {
        return false;
    }
    _walk.rest();
    return true;
}

// A way ahead draws the view gently behind the back. Steps aside and back leave it alone: they go by the view, and would
// run in a circle after it. Whoever builds keeps the place in sight that he works at.
void LocalPlayer::draw_view_behind(const Vec3& way, float ahead) {
    if (GameUIState::keys_held(*tree())) return;
    const Vec3 view = from_yaw(radians(_camera->yaw_deg())) * Vec3(0, 0, -1);
    sync_camera_to_heading(lerp(view, way, clamp(ahead, 0.0f, 1.0f) * VIEW_FOLLOWS), false, 3.5f);
}

void LocalPlayer::sync_camera_to_heading(const Vec3& heading, bool snap, float follow_smooth) {
    _camera->sync_yaw_from_world_forward(-flat_way(heading), snap, follow_smooth);
}

// Inside a house or a hill the view comes closer. Whoever builds a room that is still open above looks into it from outside.
void LocalPlayer::look_for_roof(float delta_s) {
    if ((_roof_wait -= delta_s) > 0) return;
    _roof_wait = ROOF_WAIT;
    const GameNet* net = game_net_if_any(this);
    const int slot = net ? MC::slot_at_world(position()) : -1;
    bool inside = false, closed = false;
    if (slot >= 0) {
        const Vec3 at = position() - net->plot_origin(slot);
        inside = BuildingCatalog::in_a_house(net->property(slot).buildings, at, !GameUIState::keys_held(*tree()));
        const Vec3 head = position() + Vec3(0, 1.9f, 0);
        closed = inside && PhysicsWorld::of(*this).ray(head, head + Vec3(0, ROOF_M, 0), {BUILDING_MASK});
        if (closed) {
            const HeldPlot& plot = *net->plots.plot(slot);
            _room_lamps.mark(*this, plot, net->plot_origin(slot));
            _room_lamps.light_room(*this, plot, net->plot_origin(slot));
        }
    }
    if (!closed) _room_lamps.leave_room();
    _camera->set_interior_framing((inside && !_camera->looks_from_above()) || in_cave(*tree(), position()));
    _camera->keep_in_room(inside);
    _camera->close_room(closed);
}

bool LocalPlayer::player_pose(PlayerPose& pose) const {
    if (!inside() || !_spawned) return false;
    pose.position = position();
    pose.rot_y = _figure->world_yaw();
    pose.swimming = is_swimming();
    pose.dive_pitch = _water.dive_pitch();
    pose.falling = !pose.swimming && !is_climbing() && is_falling();
    pose.jumping = !pose.falling && !pose.swimming && !is_climbing() && (is_jumping() || (!on_floor() && std::fabs(velocity.y) > 0.4f));
    pose.sprinting = is_sprinting();
    pose.in_vehicle = _driving;
    pose.strafe_lean = feet().moving ? _walk.lean() : 0;
    return true;
}
