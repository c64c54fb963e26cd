// The player on his feet in a small world that the test builds, moved by keys.
#pragma once

#include "engine/input/input.h"
#include "engine/scene/scene_tree.h"
#include "game/player/local_player.h"

#include <gtest/gtest.h>

// The player is null until come() has run. A pushed key waits for the next run() to take effect.
struct OnFoot : testing::Test {
    SceneTree tree;
    Input* input = tree.add_service<Input>();
    World3D* world = tree.root().add<World3D>();
    LocalPlayer* player = nullptr;

    // The size is the full extent: a centre at y = -1 with a height of 2 puts the top at 0.
    StaticBody* box(const Vec3& center, const Vec3& size, Surface surface = Surface::hard) {
        auto* body = world->add<StaticBody>(BodyLook{LAYER_GROUND, surface}, box_shape(size));
        body->set_position(center);
        return body;
    }
    void come(const Vec3& place) {
        player = world->add<LocalPlayer>();
        player->ground_ready({place, from_yaw(0), Vec3(1)});
        run(0.2f);
    }
    void run(float seconds) {
        // Rounds to whole frames, 60 to the second: 0.2 s makes 12, less than 1/120 s none.
        for (int i = 0, n = static_cast<int>(seconds * 60 + 0.5f); i < n; ++i) tree.run_frame(STEP_S);
    }
    void key(Key k, bool down) { input->push({.kind = RawEvent::Kind::key, .letter = k, .place = k, .pressed = down}); }
    Vec3 at() const { return player->position(); }
};
