/*
 * Scatters balls over the desert once its ground is loaded, then rolls those near the player. Each
 * weed carries its heading, speed and time until the next change, so a frame needs only that state
 * and the height of the ground. Weeds out of sight stand still.
 */
#include "game/effects/tumbleweeds.h"

#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "engine/scene/scene_tree.h"
#include "game/common/ground.h"

constexpr const char* NEST = "assets/models/nature/nest.glb";
constexpr float SEEN_M = 260, SLOWEST = 2.8f, FASTEST = 10;

static Vec2 way_of(float turn) { return {std::sin(turn), std::cos(turn)}; }

Tumbleweeds::Tumbleweeds(int count) : Node3D("Tumbleweeds"), _wanted(count), _chance(any_chance().next()) { run_frames(); }

void Tumbleweeds::ready() {
    if (!packaged().exists(NEST)) _wanted = 0;
}

// Anywhere in the desert where there is ground.
bool Tumbleweeds::place(Weed& weed) {
    for (int i = 0; i < 16; ++i) {
        const Vec2 at = DESERT + way_of(_chance.range(0, TAU)) * _chance.range(40, 0.85f * DESERT_M);
        const float height = height_at_raw(find_terrain(this), at.x, at.y);
        if (std::isnan(height)) continue;
        weed.ball->set_position({at.x, height + RADIUS, at.y});
        return true;
    }
    return false;
}

void Tumbleweeds::frame(float delta_s) {
    const auto* player = tree()->first<Node3D>(id("player"));
    if (!player) return;
    const Vec3 here = player->world_position();
    const TerrainView* terrain = find_terrain(this);
    if (_weeds.empty() && _wanted > 0 && terrain && terrain->loaded()) {
        // The count goes down whether or not a place is found, so this runs only once; a weed
        // without ground is freed, not tried again.
        for (; _wanted > 0; --_wanted) {
            Weed weed{add<ModelInstance>(load<Model>(NEST), "Tumbleweed"), way_of(_chance.range(0, TAU)), _chance.range(SLOWEST, FASTEST),
                      _chance.range(1.5f, 6)};
            weed.ball->set_scale(1.4f);
            weed.ball->set_settings({.far_m = SEEN_M, .fade_m = 40});
            if (place(weed)) _weeds.push_back(weed);
            else weed.ball->free();
        }
    }
    if (glm::distance(Vec2(here.x, here.z), DESERT) > DESERT_M + SEEN_M) return;
    for (Weed& weed : _weeds)
        if (glm::distance(weed.ball->position(), here) <= SEEN_M) roll(weed, delta_s);
}

void Tumbleweeds::roll(Weed& weed, float delta_s) {
    if ((weed.wait -= delta_s) <= 0) {
        // atan2 undoes way_of, so the new heading lies within 2.4 radians of the old. About one
        // change in five brings a gust, at most 10 * 2.2 = 22 m/s.
        const float turn = std::atan2(weed.way.x, weed.way.y) + _chance.range(-2.4f, 2.4f);
        weed.way = way_of(turn);
        weed.speed = _chance.range(SLOWEST, FASTEST) * (_chance.chance(0.22f) ? _chance.range(1.4f, 2.2f) : 1);
        weed.wait = _chance.range(1.2f, 7.5f);
    }
    const Vec3 was = weed.ball->position();
    Vec2 to = Vec2(was.x, was.z) + weed.way * weed.speed * delta_s;
    // Past 0.92 of the radius it is set back on that circle and sent inward. The old heading
    // weighs only 0.35, so the sum can neither be zero nor point outward.
    if (const Vec2 out = to - DESERT; glm::length(out) > 0.92f * DESERT_M) {
        const Vec2 home = -glm::normalize(out);
        weed.way = glm::normalize(home + weed.way * 0.35f);
        to = DESERT - home * (0.92f * DESERT_M);
    }
    const float height = height_at_raw(find_terrain(this), to.x, to.y);
    // Where the ground has no height, the former one is kept.
    weed.ball->set_position({to.x, std::isnan(height) ? was.y : height + RADIUS, to.y});
    const Vec3 axis = glm::cross(Vec3(0, 1, 0), Vec3(weed.way.x, 0, weed.way.y));
    // Rolls without slipping: distance / RADIUS radians about the level axis across its way.
    // Multiplied from the left, the turn keeps to that axis however the ball already lies.
    weed.ball->set_rotation(glm::normalize(glm::angleAxis(weed.speed * delta_s / RADIUS, axis) * weed.ball->rotation()));
}
