/*
 * Keeps a list of all beasts and gives a figure only to those near the player. Once the ground is
 * ready and the herds are placed, a frame streams figures in and out, gathers the comers, pushes
 * beasts out of them and then lets each take its step. A beast stands, wanders or shies: `speed`
 * and `shies` tell which, and `left_s` how long at most. The first places come from the world's
 * seed, but headings, goals and pauses come from `_chance`, which does not.
 */
#include "game/animals/wildlife.h"

#include "base/flat.h"
#include "base/log.h"
#include "engine/animation/rig.h"
#include "engine/physics/physics_world.h"
#include "engine/render/model_instance.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "game/common/ground.h"
#include "game/common/session_service.h"
#include "rules/animals.h"
#include "session/world.h"

#include <algorithm>

namespace {

// The gap between COMES_M and GOES_M keeps a beast at the edge from being made and freed over and
// over.
constexpr float COMES_M = 180, GOES_M = 220, NEAR_M = 70, STRAYS_M = 38;
constexpr int MOST_NEW = 2;  // in one frame
constexpr float CHEST_M = 1, CHEST_HALF_M = 0.35f;
constexpr float HALF_WIDE_M = 0.4f;  // of a beast, and a little room

}  // namespace

Wildlife::Wildlife() : Node3D("Wildlife"), _chance(any_chance().next()) {
    join(id("enters_world"));
    run_frames();
}

int Wildlife::seen_count() const {
    return static_cast<int>(std::count_if(_beasts.begin(), _beasts.end(), [](const Beast& beast) { return beast.figure != nullptr; }));
}

// Once: a world that was set aside comes back with them.
void Wildlife::place_herds() {
    const GameNet* net = game_net_if_any(this);
    const TerrainView* terrain = find_terrain(this);
    // `_placed` is still false here, so `frame` tries again until the session, its seed and the
    // terrain are all there.
    if (!net || net->world.world_seed < 0 || !terrain) return;
    _placed = true;
    // The callback keeps the bare pointer, so the terrain must live as long as beasts are moved.
    _height = [terrain](float x, float z) { return height_at_raw(terrain, x, z); };
    log_info("[Wildlife] world_seed=%lld — fauna determinista en todos los clientes", static_cast<long long>(net->world.world_seed));
    int packs = 0;
    for (const WildPlace& place : WildPlaces::draw(net->world.world_seed, _height)) {
        const WildlifeCatalog::WildlifeDef& def = *WildlifeCatalog::def(place.species);
        // Left out only after the draw, so a model that is not there shifts nobody else's place.
        if (!packaged().exists(def.model)) continue;
        // Counts a pack where the home differs from that of the beast before, which works because
        // `draw` returns the members of a pack one after another. It must come before the
        // `push_back`.
        packs += _beasts.empty() || _beasts.back().place.home != place.home;
        _beasts.push_back({.place = place, .target = place.at, .yaw = _chance.range(0, TAU)});
    }
    log_info("[Wildlife] Initialized %d virtual animals across %d packs (on-demand streaming active)", static_cast<int>(_beasts.size()),
             packs);
}

void Wildlife::frame(float delta_s) {
    if (!_on_ground) return;
    if (!_placed) return place_herds();
    const auto& players = tree()->group(id("player"));
    const auto* player = players.empty() ? nullptr : dynamic_cast<const Node3D*>(players.front());
    if (!player) return;
    const Vec3 eye = player->world_position();
    if ((_stream_s -= delta_s) <= 0) stream(eye);
    find_comers(*tree(), eye, NEAR_M, _comers);
    ++_turn;
    for (size_t i = 0; i < _beasts.size(); ++i) {
        Beast& beast = _beasts[i];
        if (!beast.figure) continue;
        // Before `live`, which reads the place, and in every frame, also for beasts whose step is
        // put off.
        push_aside(beast);
        beast.owed_s += delta_s;
        // Far beasts take a step in every third frame, spread by index: at turn 4 those with index
        // 2, 5 and 8. `owed_s` gathers the time between, so three frames of 0.016 s make one step
        // of 0.048 s. Beyond 0.2 s the rest is dropped, lest a long frame carry a beast through a
        // tree.
        if (glm::distance(beast.place.at, eye) > NEAR_M && (_turn + i) % 3) continue;
        live(beast, std::min(std::exchange(beast.owed_s, 0.0f), 0.2f));
    }
}

void Wildlife::stream(const Vec3& eye) {
    int made = 0;
    for (Beast& beast : _beasts) {
        const float away = glm::distance(beast.place.at, eye);
        if (beast.figure && away > GOES_M) {
            // Only the figure goes. Place and yaw stay in the list, and `show` takes them up
            // again.
            beast.figure->free();
            beast.figure = nullptr;
        } else if (!beast.figure && away <= COMES_M) {
            // `_stream_s` stays at or below zero, so `frame` calls again at once and not after 0.3
            // s.
            if (made >= MOST_NEW) return;  // the others in the next frame
            made += show(beast);
        }
    }
    _stream_s = 0.3f;
}

bool Wildlife::show(Beast& beast) {
    const WildlifeCatalog::WildlifeDef& def = *WildlifeCatalog::def(beast.place.species);
    // False does not count toward MOST_NEW, so a model that is not loaded yet holds up no other
    // beast.
    if (!loaded<Model>(def.model)) return false;
    const ModelPtr model = load<Model>(def.model);
    beast.figure = add<Rig>(model);
    beast.figure->set_scale(def.scale);
    // Along z, since a yaw of 0 points the nose to +z.
    beast.half_m = model->bounds().size().z / 2 * def.scale;
    beast.figure->clips().add_library("own", model);
    auto* body = beast.figure->add<ModelInstance>(model);
    for (int skin = 0; skin < static_cast<int>(model->skins.size()); ++skin)
        beast.figure->bend(body, *model, skin, [body, skin](std::span<const Mat4> bones) { body->set_skin_matrices(skin, bones); });
    // Needs the clips added above. It also ends a walk that was under way when the last figure was
    // freed.
    stand(beast);
    beast.figure->set_position(beast.place.at);
    beast.figure->set_yaw(beast.yaw);
    return true;
}

void Wildlife::play(Beast& beast, const char* clip, float speed) {
    const std::string key = std::string("own/") + clip;
    ClipPlayer& clips = beast.figure->clips();
    // Starts at a random point of the clip, so that a herd does not move in step. If the model
    // lacks the clip, nothing changes.
    if (clips.has(key)) clips.play(key, {.loop = ClipLoop::always, .speed = speed, .from = _chance.range(0, 1), .blend_s = 0.15f});
}

void Wildlife::stand(Beast& beast) {
    beast.speed = 0;
    beast.shies = false;
    beast.left_s = _chance.range(2, 7);
    const bool other = _chance.unit() <= 0.35f && beast.figure->clips().has("own/Idle_2");
    play(beast, other ? "Idle_2" : "Idle");
}

void Wildlife::set_out(Beast& beast) {
    const WildlifeCatalog::WildlifeDef& def = *WildlifeCatalog::def(beast.place.species);
    // Asked with the size that `reaches` sweeps. A sweep that begins inside a tree could refuse
    // every goal, so whoever touches one needs only a goal on allowed land.
    const bool free = !touches_tree(beast, CHEST_HALF_M);
    for (int i = 0; i < 8; ++i) {
        const float angle = _chance.range(0, TAU), far = _chance.range(6, STRAYS_M);
        // Around the home and not around where it stands, so that wandering does not carry it off
        // step by step.
        const Vec3 goal = beast.place.home + Vec3(std::cos(angle), 0, std::sin(angle)) * far;
        if (free ? !reaches(beast, goal) : !WildPlaces::allowed(goal, _height)) continue;
        const bool runs = _chance.chance(0.28f);
        beast.target = goal;
        beast.speed = runs ? def.run : def.speed;
        beast.left_s = _chance.range(4, 12);
        return play(beast, runs ? "Gallop" : "Walk");
    }
    stand(beast);
}

// In whose way it would be there, now or soon.
const Comer* Wildlife::comer_to(const Beast& beast, const Vec3& place) const {
    const auto comes = [&](const Comer& comer) { return comer.comes_to(xz(place), beast.half_m + HALF_WIDE_M); };
    const auto comer = std::find_if(_comers.begin(), _comers.end(), comes);
    // Points into `_comers` and must not be kept beyond this frame. It is the first that matches,
    // not the nearest.
    return comer == _comers.end() ? nullptr : &*comer;
}

// By a tree, a rock or another beast. Whoever stands in one already may leave.
bool Wildlife::is_taken(const Beast& beast, const Vec3& next) const {
    const float brush = beast.shies ? 0.6f : 0.8f;  // share of their lengths: so near they pass each other
    const Vec3& at = beast.place.at;
    for (const Beast& other : _beasts) {
        if (!other.figure || &other == &beast) continue;
        const float away = flat_distance(next, other.place.at);
        // With half lengths of 1 and 1.2 the limit is 1.76 m, or 1.32 m when shying. A step that
        // leads away from the other is free even below that.
        if (away < brush * (beast.half_m + other.half_m) && away < flat_distance(at, other.place.at)) return true;
    }
    const Vec3 chest = Vec3(std::sin(beast.yaw), 0, std::cos(beast.yaw)) * (beast.half_m * 0.7f) + Vec3(0, CHEST_M, 0);
    // Probes ahead of the next place, so that the chest and not the middle meets the tree. The
    // small second test is at the present middle.
    return PhysicsWorld::of(*this).touches(next + chest, CHEST_HALF_M, {VEHICLE_MASK}) && !touches_tree(beast, 0.1f);
}

// Or in a rock or a fence.
bool Wildlife::touches_tree(const Beast& beast, float half_m) const {
    return PhysicsWorld::of(*this).touches(beast.place.at + Vec3(0, CHEST_M, 0), half_m, {VEHICLE_MASK});
}

bool Wildlife::reaches(const Beast& beast, const Vec3& goal) {
    const Vec3 there(goal.x, _height(goal.x, goal.z) + CHEST_M, goal.z);
    // `allowed` goes first: without ground the height in `there` is NaN, which must not get into
    // the sweep.
    return WildPlaces::allowed(goal, _height) &&
        !PhysicsWorld::of(*this).sweep(beast.place.at + Vec3(0, CHEST_M, 0), there, CHEST_HALF_M, {VEHICLE_MASK});
}

// To the side where it stands; to the other one where that is closed and there is time to cross.
void Wildlife::shy_away(Beast& beast, const Comer& comer) {
    constexpr float BEYOND_M = 4, CROSSES_S = 1.5f, ARRIVED_M = 1.2f;
    const WildlifeCatalog::WildlifeDef& def = *WildlifeCatalog::def(beast.place.species);
    const Vec3& at = beast.place.at;
    const float speed = comer.speed > def.speed ? def.run : def.speed;
    // Keeps to a flight that is under way. Chosen anew at each step, the side could change back
    // and forth.
    if (beast.shies && beast.speed >= speed && flat_distance(at, beast.target) > ARRIVED_M) return;
    const Vec2 off = xz(at) - comer.middle, left(comer.way.y, -comer.way.x);
    const float aside = glm::dot(off, left), side = aside < 0 ? -1 : 1;
    const auto beyond = [&](float to) {
        // `aside` is how far it already stands to the left. If the goal lies 6 m out and `aside`
        // is 0.5, it goes 5.5 m to the left or 6.5 m to the right.
        const Vec2 way = left * (to * (comer.half.x + beast.half_m + BEYOND_M) - aside);
        return at + Vec3(way.x, 0, way.y);
    };
    // For a comer at 10 m/s with a half length of 2 m, its middle must be more than 17 m away.
    const bool crosses = glm::dot(off, comer.way) - comer.half.y > comer.speed * CROSSES_S;
    beast.target = beyond(crosses && !reaches(beast, beyond(side)) && reaches(beast, beyond(-side)) ? -side : side);
    beast.left_s = 4;
    // Before `speed` and `shies` are set, since it compares the old ones: the clip starts anew
    // only when the gait changes.
    if (!beast.shies || beast.speed < speed) play(beast, speed == def.run ? "Gallop" : "Walk");
    beast.speed = speed;
    beast.shies = true;
}

// Nothing stands in another.
void Wildlife::push_aside(Beast& beast) {
    // The beast is taken as a line with HALF_WIDE_M of room around it, so the line ends that much
    // short of the nose.
    const Vec2 nose = Vec2(std::sin(beast.yaw), std::cos(beast.yaw)) * (beast.half_m - HALF_WIDE_M), before = xz(beast.place.at);
    Vec2 at = before;
    for (const Comer& comer : _comers)
        if (comer.holds(at - nose, at + nose, HALF_WIDE_M)) at += comer.ways_out(at - nose, at + nose, HALF_WIDE_M)[0];
    if (at == before) return;
    // Neither trees nor the edge of the land are asked here, so a push may end in either.
    beast.place.at = {at.x, _height(at.x, at.y), at.y};
    beast.figure->set_position(beast.place.at);
}

void Wildlife::live(Beast& beast, float delta_s) {
    const Comer* comer = comer_to(beast, beast.place.at);
    // Before the test for standing, because it sets the speed that gets a resting beast going.
    if (comer) shy_away(beast, *comer);
    beast.left_s -= delta_s;
    if (beast.speed <= 0) {
        if (beast.left_s <= 0) set_out(beast);
        return;
    }
    Vec3& at = beast.place.at;
    const Vec2 way(beast.target.x - at.x, beast.target.z - at.z);
    if (beast.left_s <= 0 || glm::length(way) < 1.2f) return stand(beast);
    // It goes where its nose points, and turns that toward the goal.
    const float off = angle_difference(beast.yaw, std::atan2(way.x, way.y)), turn = (beast.shies ? 6 : 2.2f) * delta_s;
    beast.yaw += clamp(off, -turn, turn);
    // Slower while the goal is far off to the side, so that it turns in a tight bend.
    const float pace = std::abs(off) > 1.2f ? 0.4f : 1;
    const Vec3 next = at + Vec3(std::sin(beast.yaw), 0, std::cos(beast.yaw)) * (beast.speed * pace * delta_s);
    const bool leaves_land = !WildPlaces::allowed(next, _height) && WildPlaces::allowed(at, _height);  // who made way may be beyond it
    const bool taken = is_taken(beast, next);
    if (taken && (beast.shies || std::abs(off) > 0.1f)) {
        constexpr float ALONG_M = 6;  // what closes its way out
        // It faces its goal and is still blocked, so the goal moves a quarter turn aside: with the
        // nose to +z, 6 m toward +x. The next steps turn it on the spot until the way ahead is
        // open.
        if (std::abs(off) <= 0.1f) beast.target = at + Vec3(std::cos(beast.yaw), 0, -std::sin(beast.yaw)) * ALONG_M;
        return beast.figure->set_yaw(beast.yaw);
    }
    // One that shies ignores the land's edge and other comers; getting out of the way goes first.
    if (!beast.shies && (leaves_land || taken || comer_to(beast, next))) return stand(beast);
    at = {next.x, _height(next.x, next.z), next.z};
    beast.figure->set_position(at);
    beast.figure->set_yaw(beast.yaw);
}
