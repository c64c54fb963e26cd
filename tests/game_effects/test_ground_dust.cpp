/*
 * Feeds one dust effect with foot motions and reads its left emitter: how many particles it gives
 * and how strong their colour is, by speed, sprint, footing and ground.
 */
#include "engine/physics/static_body.h"
#include "engine/scene/scene_tree.h"
#include "game/effects/ground_dust.h"

#include <gtest/gtest.h>

TEST(GroundDust, rises_with_the_pace_and_the_ground) {
    SceneTree tree;
    auto* world = tree.root().add<World3D>();
    // A hard slab with its top at y = 0, far enough off that x = 0 has no body under it.
    world->add<StaticBody>(BodyLook{LAYER_GROUND, Surface::hard}, box_shape({4, 1, 4}))->set_position({50, -0.5f, 0});
    auto* dust = world->add<GroundDustFx>();
    // clang-format off
    const struct { float x, speed; bool on_ground, sprinting; int count; } cases[] = {
        {0, 1.1f, true, false, 0}, {0, 1.15f, true, false, 5},  {0, 1.15f, true, true, 7},   {0, 9, true, false, 24},
        {0, 9, false, false, 0},   {50, 1.15f, true, false, 2}, {50, 9, true, false, 10}, {0, 5, true, true, 24},
    };
    // clang-format on
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.speed << " m/s at " << c.x);
        dust->set_foot_motion({c.x, 0, 0}, c.speed, c.on_ground, c.sprinting);
        // No frame runs in between, so the motion must reach the emitter within the call itself. A
        // missing emitter counts as no dust.
        const auto* foot = dust->child<Particles>("DustL");
        EXPECT_EQ(foot && foot->emitting() ? foot->style().count : 0, c.count);
        if (!c.count) continue;
        // On the slab the dust is fainter as well as less: 2 instead of 5 at 1.15 m/s.
        EXPECT_EQ(foot->style().colors[0].a < 0.2f, c.x == 50);
    }
}
