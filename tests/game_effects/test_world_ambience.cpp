/*
 * Checks that ducking lowers the ambience and lets it climb back to exactly 0.
 */
#include "engine/scene/scene_tree.h"
#include "game/effects/world_ambience.h"

#include <gtest/gtest.h>

// The level is still full at 120 ms, part of the way back at 320 and at rest by 520.
TEST(WorldAmbience, steps_back_for_a_blow_and_returns_slowly) {
    SceneTree tree;
    auto* ambience = tree.root().add<WorldAmbience>();
    auto after = [&](int ms) {
        for (int i = 0; i < ms / 10; ++i) tree.run_frame(0.01f);
        return ambience->ducked_db();
    };
    ambience->duck(-3.5f, 0.22f);
    EXPECT_FLOAT_EQ(after(120), -3.5f);
    EXPECT_NEAR(after(200), -2.1f, 0.3f);
    EXPECT_FLOAT_EQ(after(200), 0);
}
