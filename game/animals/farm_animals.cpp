/*
 * Shows the animals of one plot and lets them live at a pace that depends on how far the player
 * is. _herd moves them on the plot's plane; each Kept holds the figure, marker and voice for one
 * key and finds its herd member by number. frame() gathers the visitors, advances the members
 * whose turn it is, and passes each on to give_legs(), show() and call(). The markers are looked
 * at about once a second, or in the next frame after put().
 */
#include "game/animals/farm_animals.h"

#include "base/flat.h"
#include "engine/animation/rig.h"
#include "engine/audio/sound_player.h"
#include "engine/render/model_instance.h"
#include "engine/render/signs.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "game/common/session_service.h"
#include "game/ui_kit/icon_catalog.h"
#include "rules/animals.h"
#include "rules/map.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float HEARD_M = 16, TRY_AGAIN_S = 1.5f;
constexpr float MARKER_ABOVE_M = 0.45f, MARKER_M_PER_PIXEL = 0.0035f;
constexpr float LEGS_M = 22;
constexpr float NEAR_M = 30, FAR_M = 70;  // every frame; every fourth; every sixteenth

}  // namespace

FarmAnimals::FarmAnimals(int slot_id) : Node3D("Animals"), _herd(any_chance().next() + static_cast<uint64_t>(slot_id)) { run_frames(); }

void FarmAnimals::put(uint64_t key, const Stay& stay) {
    // For the same animal only the time of collecting is taken over; place, yaw and pen in stay
    // are ignored, and a new pen goes through keep_in(). Another animal under the key replaces the
    // old one.
    if (const auto there = _kept.find(key); there != _kept.end() && there->second.animal == stay.animal) {
        there->second.last_collect_at = stay.last_collect_at;
        // Lets the next frame look at the markers instead of waiting out the second.
        _until_marks_s = 0;
        return;
    }
    take(key);
    const AnimalCatalog::AnimalDef& def = *AnimalCatalog::def(stay.animal);
    const ModelPtr model = load<Model>(def.model);
    const Box3 box = model->bounds();
    Kept kept{.animal = stay.animal, .last_collect_at = stay.last_collect_at};
    // Without clips the figure is a plain ModelInstance, which give_legs() and show() rely on when
    // they cast it. With clips it is a Rig that carries the model.
    if (model->clips.empty()) {
        kept.figure = add<ModelInstance>(model, def.animal.text);
    } else {
        kept.figure = kept.rig = add<Rig>(model, def.animal.text);
        kept.rig->clips().add_library("own", model);
        auto* body = kept.rig->add<ModelInstance>(model);
        for (int skin = 0; skin < static_cast<int>(model->skins.size()); ++skin)
            kept.rig->bend(body, *model, skin, [body, skin](std::span<const Mat4> bones) { body->set_skin_matrices(skin, bones); });
        // A random start within the clip keeps animals of one kind from idling in step.
        kept.rig->clips().play("own/Idle", {.loop = ClipLoop::always, .from = any_chance().range(0, 2)});
    }
    kept.height = box.size().y * def.scale;
    // Puts the lowest point of the model on stay.at.y: with low.y at -0.5 and a scale of 2 the
    // origin stands 1 m higher. A model that floats above its origin is brought down by its own
    // height at most.
    kept.ground = stay.at.y - std::min(box.low.y * def.scale, kept.height);
    kept.until_call_s = any_chance().range(3.0f, 16.8f);
    kept.member = _herd.add({.gait = &gait_of(stay.animal),
                             .at = {stay.at.x, stay.at.z},
                             .home = {stay.at.x, stay.at.z},
                             .pen = stay.pen,
                             .nose = box.high.z * def.scale,
                             .tail = -box.low.z * def.scale,
                             .half = box.size().x / 2 * def.scale,
                             .yaw = stay.yaw});
    kept.figure->set_scale(def.scale);
    show(kept, true);
    _kept.emplace(key, std::move(kept));
    _until_marks_s = 0;
}

void FarmAnimals::keep_in(uint64_t key, const Rect& pen) {
    if (const auto there = _kept.find(key); there != _kept.end()) _herd.keep_in(there->second.member, pen);
}

void FarmAnimals::take(uint64_t key) {
    const auto found = _kept.find(key);
    if (found == _kept.end()) return;
    _herd.remove(found->second.member);
    found->second.figure->free();
    // The marker hangs on the plot and not on the figure, so it has to be freed by itself.
    if (found->second.marker) found->second.marker->free();
    _kept.erase(found);
}

std::optional<Vec3> FarmAnimals::place_of(uint64_t key) const {
    const auto found = _kept.find(key);
    if (found == _kept.end()) return {};
    return found->second.figure->world_position();
}

void FarmAnimals::frame(float delta_s) {
    if (_kept.empty() || !shown()) return;
    const auto& players = tree()->group(id("player"));
    const auto* player = players.empty() ? nullptr : dynamic_cast<const Node3D*>(players.front());
    // Without a player, distances are measured from the plot's origin.
    const Vec3 eye = player ? to_local(player->world_position()) : Vec3(0);
    _herd.visitors.clear();
    // The list was cleared just before, so with the player farther off the herd has no visitors to
    // heed.
    if (player && glm::length(eye) < MC::PLOT_SIZE) find_comers(*tree(), player->world_position(), MC::PLOT_SIZE, _herd.visitors);
    for (Comer& visitor : _herd.visitors) visitor.middle -= xz(world_position());  // a plot lies as the world does
    const bool marks = (_until_marks_s -= delta_s) <= 0;
    double now = 0;
    if (marks) {
        _until_marks_s = 1;
        now = game_net(this).server_time();
    }
    ++_turn;
    for (auto& [key, kept] : _kept) {
        kept.owed_s += delta_s;
        if (marks) mark(kept, now);
        const Vec2 at = _herd.member(kept.member).at;
        const float away = glm::distance(at, Vec2(eye.x, eye.z));
        const uint32_t every = away < NEAR_M ? 1 : away < FAR_M ? 4 : 16;
        // The member's number shifts its turn, so that distant animals do not all fall on one
        // frame: with every at 4, member 3 comes when _turn % 4 is 1. The divisors are powers of
        // two, so the rhythm also survives the counter's wrap.
        if ((_turn + static_cast<uint32_t>(kept.member)) % every) continue;
        // The time of skipped frames is lived through at once, but no more than one second: at 60
        // frames a second, sixteen frames owe about 0.27 s.
        const float lived_s = std::min(std::exchange(kept.owed_s, 0.0f), 1.0f);
        const bool moved = _herd.advance(kept.member, lived_s);
        // Legs come within 22 m and go beyond 26 m, so a player at the edge does not make the
        // model change back and forth.
        give_legs(kept, away < (kept.legs ? LEGS_M + 4 : LEGS_M));
        // Near by, a standing animal is drawn anew as well, since it still breathes and sways;
        // farther off only one that moved.
        if (moved || away < NEAR_M) show(kept, moved);
        if (away < HEARD_M + 4 || kept.until_call_s > 0) call(kept, player, lived_s);
    }
}

void FarmAnimals::give_legs(Kept& kept, bool on) {
    if (kept.rig || on == (kept.legs != nullptr)) return;
    const Legged& legs = with_legs(load<Model>(AnimalCatalog::def(kept.animal)->model));
    if (legs.joints.empty()) return;
    kept.legs = on ? &legs : nullptr;
    // The swing starts from 0 with the new model; show() sends skin matrices only when it changes.
    kept.swing = 0;
    static_cast<ModelInstance*>(kept.figure)->set_model(on ? legs.model : load<Model>(AnimalCatalog::def(kept.animal)->model));
}

void FarmAnimals::show(Kept& kept, bool moved) {
    const Herd::Member& now = _herd.member(kept.member);
    const Gait& gait = *now.gait;
    float lift = 0, roll = 0;
    if (kept.rig) {  // legs of its own: it neither hops nor rolls
        if (now.walking != kept.strides) {
            kept.strides = now.walking;
            kept.rig->clips().play(now.walking ? "own/Walk" : "own/Idle", {.loop = ClipLoop::always, .blend_s = 0.15f});
        }
        if (!moved) return;
    } else {
        // At least 1.5 cm, so that small animals visibly hop: a height of 0.2 m with a bob of 0.05
        // would give only 1 cm.
        const float bob = std::max(kept.height * gait.bob, 0.015f);
        lift = now.walking ? std::abs(std::sin(now.phase)) * bob : (0.5f + 0.5f * std::sin(now.phase)) * 0.3f * bob;
        if (kept.legs) {
            // As far as keeps the feet on the ground.
            const float most = clamp(gait.speed / (kept.legs->length * kept.figure->scale().y * gait.rate), 0.12f, 0.5f);
            const float before = kept.swing;
            // While standing, the swing goes back by 0.02 per call and not per second: from 0.5 it
            // takes 25 calls.
            kept.swing = now.walking ? most * std::sin(now.phase) : move_toward(kept.swing, 0, 0.02f);
            if (kept.swing != before) static_cast<ModelInstance*>(kept.figure)->set_skin_matrices(0, swung(*kept.legs, kept.swing));
        }
        // The roll runs at half the phase of the hops, so two hops lean to one side and the next
        // two to the other.
        roll = now.walking ? std::sin(0.5f * now.phase) * gait.sway : std::sin(0.65f * now.phase) * 0.35f * gait.sway;
    }
    Transform place = kept.figure->transform();
    place.position = {now.at.x, kept.ground + lift, now.at.y};
    place.rotation = from_angles({0, now.yaw, roll});
    kept.figure->set_transform(place);
    // Leaves out the lift, so the marker glides level while the animal hops.
    if (kept.marker && moved) kept.marker->set_position({now.at.x, kept.ground + kept.height + MARKER_ABOVE_M, now.at.y});
}

void FarmAnimals::mark(Kept& kept, double now) {
    const AnimalCatalog::AnimalDef& def = *AnimalCatalog::def(kept.animal);
    // An animal without a cooldown is never ready; one never collected from is ready at once. With
    // a cooldown of 600 s and a last collection at 1000, it is ready from 1600 on.
    const bool ready = def.cooldown_sec > 0 &&
        (kept.last_collect_at <= 0 || static_cast<int64_t>(now) - kept.last_collect_at >= def.cooldown_sec);
    if (ready && !kept.marker) {
        const std::string picture = IconCatalog::item_png_path(def.product.text);
        if (picture.empty()) return;
        kept.marker = add<Sprite3D>(picture, MARKER_M_PER_PIXEL, "ReadyMarker");
        const Vec2 at = _herd.member(kept.member).at;
        kept.marker->set_position({at.x, kept.ground + kept.height + MARKER_ABOVE_M, at.y});
    }
    if (kept.marker) kept.marker->set_visible(ready);
}

void FarmAnimals::call(Kept& kept, const Node3D* player, float delta_s) {
    // While the last call still sounds, the countdown rests.
    if (kept.voice || (kept.until_call_s -= delta_s) > 0) return;
    const Vec3 mouth = kept.figure->world_position();
    const std::string file = AnimalCatalog::def(kept.animal)->sfx;
    // Set before the checks, so that a refusal, such as a player too far off, is tried again after
    // 1.5 s; only a call that was played sets the long pause.
    kept.until_call_s = TRY_AGAIN_S;
    if (!player || glm::distance(player->world_position(), mouth) > HEARD_M || file.empty() || !packaged().exists(file)) return;
    kept.voice = play_once_at(*this, mouth, load<Sound>(file), {.farthest = HEARD_M, .unit = 3.5f}, varied({.db = -10}));
    kept.until_call_s = any_chance().range(10, 28);
}
