/*
 * Drives the town's moving and glowing things by frames of fixed length and reads back what they
 * show: pictures on a billboard, spin angles, fireflies by hour and distance, and the height of a
 * marker ring. What they depend on is put into the scene by hand, such as a sun whose hour the
 * test sets and bodies for the ring to lie on.
 */
#include "engine/physics/static_body.h"
#include "engine/scene/scene_tree.h"
#include "game/common/things.h"
#include "game/common/town_hour.h"
#include "game/effects/billboard.h"
#include "game/effects/checkpoint_marker.h"
#include "game/effects/night_fireflies.h"
#include "game/effects/server_spin.h"

#include <gtest/gtest.h>

// Each round runs 81 frames of 0.1 s, so 8.1 s, in which the picture must change exactly once; the
// fifth reading is the first picture again.
TEST(Billboard, shows_each_of_its_pictures_and_begins_anew) {
    SceneTree tree;
    auto* board = tree.root().add<World3D>()->add<Billboard>();
    for (const int wanted : {0, 1, 2, 3, 0}) {
        EXPECT_EQ(board->picture(), wanted);
        EXPECT_EQ(board->material(0).texture, Billboard::PICTURES[static_cast<size_t>(wanted)]);
        for (int i = 0; i < 81; ++i) tree.run_frame(0.1f);
    }
}

// Near 1.8e9 a float can only step by 128 s, so the time must be brought down to a turn in double
// before it is narrowed. Half a second at 22 degrees makes 11.
TEST(ServerSpin, is_exact_after_half_a_century_and_sets_props_apart) {
    constexpr double NOW = 1.8e9 + 0.25;
    const float one = ServerSpin::angle({.speed_deg = 22}, NOW), soon = ServerSpin::angle({.speed_deg = 22}, NOW + 0.5);
    // The remainder keeps the difference within half a turn, so it does not matter if a full turn
    // is passed between the two readings.
    EXPECT_NEAR(std::remainder(soon - one - radians(11), TAU), 0, 1e-4);
    EXPECT_NEAR(std::fabs(std::remainder(ServerSpin::angle({.speed_deg = 22, .phase_deg = 180}, NOW) - one, TAU)), PI, 1e-4);
    EXPECT_GE(ServerSpin::angle({.speed_deg = -22}, NOW), 0);
}

// A sun that stands still at one hour.
struct HeldSun : Node3D, KeepsHour {
    HeldSun() { join(id("world_sun")); }
    TownHour shown_hour() const override { return now; }
    TownHour now;
};

TEST(NightFireflies, shine_by_night_and_swarms_only_for_who_is_near) {
    SceneTree tree;
    auto* world = tree.root().add<World3D>();
    auto* sun = world->add<HeldSun>();
    auto* player = world->add<Node3D>();
    player->join(id("player"));
    auto* own = player->add<NightFireflies>();
    auto* fall = world->add<Node3D>();
    // Attached twice on purpose: the second call must leave the one swarm that is there.
    NightFireflies::attach_swarm(*fall, {0, 0, 0});
    NightFireflies::attach_swarm(*fall, {0, 0, 0});
    ASSERT_EQ(fall->child_count(), 1);
    const auto* swarm = fall->child<NightFireflies>("NightFireflies");
    // clang-format off
    const struct { int hour; float away; bool own, swarm; } cases[] = {{19, 5, false, false}, {20, 41, true, true}, {5, 43, true, false}, {6, 5, false, false}};
    // clang-format on
    for (const auto& c : cases) {
        SCOPED_TRACE(c.hour);
        sun->now.hour = c.hour;
        player->set_position({c.away, 0, 0});
        // The answer need not come with the first frame; 0.8 s is allowed for it.
        for (int i = 0; i < 8; ++i) tree.run_frame(0.1f);
        // One's own fireflies go by the hour alone, lit at 20 and 5 but not at 19 and 6. The swarm
        // also needs the player near: 41 m will do, 43 m will not.
        EXPECT_EQ(own->shining(), c.own);
        EXPECT_EQ(swarm->shining(), c.swarm);
    }
    EXPECT_EQ(own->wanted(), 10);
    EXPECT_EQ(swarm->wanted(), 14);
}

TEST(CheckpointMarker, lies_on_the_ground_and_on_a_bed_that_would_cover_its_edge) {
    SceneTree tree;
    auto* world = tree.root().add<World3D>();
    world->add<StaticBody>(BodyLook{}, box_shape({20, 1, 20}), Transform{{0, -0.5f, 0}});
    const auto* ring = world->add<CheckpointMarker>(MarkerLook{.near_m = 0});
    // Runs 0.4 s before reading, so that the ring has time to notice what was put down or taken
    // away.
    const auto height = [&] {
        for (int i = 0; i < 4; ++i) tree.run_frame(0.1f);
        return ring->position().y;
    };
    EXPECT_NEAR(height(), 0.08f, 0.01f);
    // The bed spans x from 0.25 to 2.25, so it misses the ring's middle and still lifts it: its
    // top at 0.4 and the usual 0.08 make 0.48.
    auto* bed = world->add<StaticBody>(BodyLook{LAYER_SOIL, Surface::soil}, box_shape({2, 0.4f, 2}), Transform{{1.25f, 0.2f, 0}});
    EXPECT_NEAR(height(), 0.48f, 0.01f);
    bed->free();
    EXPECT_NEAR(height(), 0.08f, 0.01f);
    // The vehicle stands right over the middle with its top at 0.65, and the ring must stay on the
    // ground below it.
    BodyLook parked{LAYER_TILE_FADES, Surface::hard};
    parked.thing.kind = static_cast<uint16_t>(ThingKind::vehicle);
    world->add<StaticBody>(parked, box_shape({2, 0.6f, 4}), Transform{{0, 0.35f, 0}});
    EXPECT_NEAR(height(), 0.08f, 0.01f);
}
