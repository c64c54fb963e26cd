/*
 * Moves a player through sand zones and a cave and checks how sand and rain effects follow. Zones,
 * cave and hour are plain nodes in the same scene; the effects hang on the player and are handed
 * none of them. The two small nodes defined here stand in for a real cave and a real sun by
 * joining the groups for these.
 */
#include "engine/scene/scene_tree.h"
#include "game/common/caves.h"
#include "game/common/town_hour.h"
#include "game/world/event_fx.h"
#include "game/world/zone_ambience.h"

#include <gtest/gtest.h>

TEST(ZoneAmbience, fills_the_air_with_sand_and_lets_it_settle) {
    SceneTree tree;
    auto* world = tree.root().add<World3D>();
    world->add<SandZone>(Vec3(80, 60, 80), SandLook{.intensity = 0.8f});
    world->add<SandZone>(Vec3(20, 60, 20), SandLook{.intensity = 1.5f});
    auto* player = world->add<Node3D>();
    auto* air = player->add<ZoneAmbience>();
    auto run = [&](float seconds) {
        for (float t = 0; t < seconds; t += 0.02f) tree.run_frame(0.02f);
    };
    // Both zones cover the middle and the smaller, stronger one answers. The sizes are whole
    // widths: 80 m reach 40 m to each side, edge included, and 40.1 is outside.
    EXPECT_FLOAT_EQ(SandZone::at(tree, {0, 0, 0})->look.intensity, 1.5f);
    EXPECT_FLOAT_EQ(SandZone::at(tree, {40, 0, 0})->look.intensity, 0.8f);
    EXPECT_EQ(SandZone::at(tree, {40.1f, 0, 0}), nullptr);
    run(2.1f);
    EXPECT_FLOAT_EQ(air->sand_weight(), 1);
    player->set_position({100, 0, 0});
    run(2);
    // The sand fades: two seconds after leaving some is still in the air, after four it is exactly
    // gone.
    EXPECT_GT(air->sand_weight(), 0.3f);
    run(2);
    EXPECT_FLOAT_EQ(air->sand_weight(), 0);
}

// All beyond x 10 is cave, so the player enters and leaves it by a change of x alone.
struct OneCave : Node, Caves {
    OneCave() { join(id("caves")); }
    bool contains_world_point(const Vec3& point) const override { return point.x > 10; }
};
struct RainySun : Node3D, KeepsHour {
    RainySun() { join(id("world_sun")); }
    TownHour shown_hour() const override { return {12, id("rain")}; }
};

TEST(WorldEventFx, stays_outside_a_cave) {
    SceneTree tree;
    tree.add_service<Audio>(AudioOutput::memory);
    auto* world = tree.root().add<World3D>();
    world->add<OneCave>();
    world->add<RainySun>();
    auto* player = world->add<Node3D>();
    const auto* fx = player->add<WorldEventFx>();
    // Out, in and out again: the last step shows that rain and its sound come back after the cave.
    for (const float x : {0.0f, 20.0f, 0.0f}) {
        player->set_position({x, 0, 0});
        for (int i = 0; i < 60; ++i) tree.run_frame(0.02f);
        EXPECT_EQ(fx->child<Particles>("RainNear")->emitting(), x < 10);
        EXPECT_EQ(fx->child<SoundPlayer>("RainSfx")->playing(), x < 10);
    }
}
