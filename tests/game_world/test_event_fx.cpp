/*
 * Puts a player with the event effects into a small scene and checks which particles and sounds
 * run for each world event, in the open at x 0 and below a plate at x 50. The event is written
 * into the session's world, and the effects have to pick it up from there while frames pass. One
 * effect node goes through all the cases in turn, so each case also shows that the one before it
 * was ended.
 */
#include "engine/physics/static_body.h"
#include "engine/scene/scene_tree.h"
#include "game/common/session_service.h"
#include "game/world/event_fx.h"
#include "session/world.h"

#include <gtest/gtest.h>

TEST(WorldEventFx, falls_in_the_open_and_is_only_heard_under_a_roof) {
    SceneTree tree;
    World& town = tree.add_service<SessionService>(GameNetOptions{})->net.world;
    tree.add_service<Audio>(AudioOutput::memory);
    auto* world = tree.root().add<World3D>();
    world->add<StaticBody>(BodyLook{}, box_shape({4, 0.2f, 4}))->set_position({50, 4, 0});
    auto* player = world->add<Node3D>();
    auto* fx = player->add<WorldEventFx>();
    // clang-format off
    const struct { const char* event; float x; bool rain, confetti, sound; } cases[] = {
        {"", 0, false, false, false}, {"rain", 0, true, false, true}, {"rain", 50, false, false, true},
        {"festival", 50, false, false, false}, {"festival", 0, false, true, false}, {"drought", 0, false, false, false},
    };
    // clang-format on
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.event << " at " << c.x);
        town.world_event = Id::of(c.event);
        player->set_position({c.x, 0, 0});
        // 60 frames of 0.02 s give the effects 1.2 s to start or stop.
        for (int i = 0; i < 60; ++i) tree.run_frame(0.02f);
        EXPECT_EQ(fx->child<Particles>("RainNear")->emitting(), c.rain);
        EXPECT_EQ(fx->child<Particles>("FestivalConfetti")->emitting(), c.confetti);
        EXPECT_EQ(fx->child<SoundPlayer>("RainSfx")->playing(), c.sound);
    }
}
