/*
 * Walks a body of 0.4 radius and 1.8 height over floors, steps, ramps, walls and other bodies, and
 * compares where it ends with distances worked out from speed and time. The fixture's walk plays
 * the part of the game: on each tick it sets the velocity, tries a step up and then slides, while
 * it records the greatest height and the ticks spent off the floor. Most tests put the player
 * down, let it land, walk it and then look at its position. The last test looks at the drawn
 * position between steps.
 */
#include "base/random.h"
#include "engine/models/model.h"
#include "tests/engine_physics/world.h"

#include <gtest/gtest.h>

namespace {

struct Walking : testing::Test, SmallWorld {
    WalkingBody* player = world->add<WalkingBody>(0.4f, 1.8f, "Player");

    void put(const Vec3& p) { player->set_position(p); }
    // Walks as the game does: gravity off the floor, steps up, a wish that stays.
    void walk(const Vec3& wish, float seconds, float step = 0.55f) {
        for (int i = 0; i < static_cast<int>(seconds * 60); ++i) {
            Vec3& v = player->velocity;
            // On the floor a fall is cancelled but an upward speed is kept, or a jump set by a
            // test would be lost before it began. In the air gravity takes 26 / 60, about 0.43,
            // from the speed each tick.
            v.y = player->on_floor() ? std::max(v.y, 0.0f) : v.y - 26 / 60.0f;
            v.x = wish.x;
            v.z = wish.z;
            // The step comes before the slide, which would otherwise stop at the edge. A step of 0
            // turns climbing off.
            if (player->on_floor() && step > 0 && wish != Vec3(0)) player->step_up(wish, step);
            player->slide();
            highest = std::max(highest, player->position().y);
            if (!player->on_floor()) ++ticks_in_air;
        }
    }
    // Half a second to settle after being put down slightly above the floor. The records are then
    // cleared, so that this small drop does not count in them.
    void land() {
        walk({0, 0, 0}, 0.5f);
        highest = player->position().y;
        ticks_in_air = 0;
    }
    float highest = -INFINITY;
    int ticks_in_air = 0;
};

}  // namespace

// Two seconds eastward at walking speed, over what begins one metre ahead.
TEST_F(Walking, overWhatLiesAhead) {
    box({0, -0.5f, 0}, {40, 1, 40});
    const struct {
        const char* what;
        std::vector<std::pair<Vec3, Vec3>> boxes;  // centre and size
        Vec3 tilt;                                 // of them all, in degrees
        float step, x, y;                          // where it ends
    } cases[] = {
        {"nothing", {}, {}, 0.55f, 5.6f, 0},
        {"a kerb", {{{6, 0, 0}, {10, 0.4f, 4}}}, {}, 0.55f, 5.6f, 0.2f},
        {"a low kerb without steps", {{{6, 0, 0}, {10, 0.2f, 4}}}, {}, 0, 5.6f, 0.1f},
        {"the highest step", {{{6, 0, 0}, {10, 1.06f, 4}}}, {}, 0.55f, 5.6f, 0.53f},
        {"a wall just too high", {{{6, 0, 0}, {10, 1.2f, 4}}}, {}, 0.55f, 0.6f, 0},
        {"a fence post to the face", {{{1.5f, 0.9f, 0}, {0.1f, 1.8f, 0.1f}}}, {}, 0.55f, 1.05f, 0},
        {"stairs",
         {{{6.0f, 0, 0}, {10, 0.4f, 4}}, {{6.3f, 0, 0}, {10, 0.8f, 4}}, {{6.6f, 0, 0}, {10, 1.2f, 4}}, {{6.9f, 0, 0}, {10, 1.6f, 4}}},
         {},
         0.55f,
         5.6f,
         0.8f},
        {"a low roof", {{{6, 1.9f, 0}, {10, 0.4f, 4}}}, {}, 0.55f, 0.73f, 0},
        {"a door", {{{3, 1, 1.45f}, {0.3f, 2, 2}}, {{3, 1, -1.45f}, {0.3f, 2, 2}}}, {}, 0.55f, 5.6f, 0},
    };
    // Boxes centred on y = 0 stand out by half their height: 1.06 gives a step of 0.53, just under
    // the limit of 0.55, while 1.2 gives 0.6 and is a wall. An open way of two seconds is 5.6
    // long; a wall at x = 1 stops the body at 0.6, a radius short. Under the low roof at 1.7 the
    // round head gets a little further, to 0.73.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        std::vector<StaticBody*> made;
        for (const auto& [center, size] : c.boxes) made.push_back(box(center, size, {}, c.tilt));
        put({0, 0.01f, 0});
        land();
        walk({2.8f, 0, 0}, 2, c.step);
        EXPECT_NEAR(player->position().x, c.x, 0.06f);
        EXPECT_NEAR(player->position().y, c.y, 0.01f);
        EXPECT_NEAR(player->position().z, 0, 0.01f);
        EXPECT_TRUE(player->on_floor());
        // Climbing a step must not count as leaving the floor, not even for one tick.
        EXPECT_EQ(ticks_in_air, 0);
        for (StaticBody* body : made) body->free();
    }
}

// Up and down a long ramp: the same speed over the ground, never in the air; too steep a one is a wall.
TEST_F(Walking, slopes) {
    // The steepest slope that can be walked lies between 57 and 59 degrees; both sides of it are
    // tried.
    for (const float degrees : {-45.0f, -20.0f, 5.0f, 30.0f, 45.0f, 57.0f, 59.0f, 75.0f}) {
        SCOPED_TRACE(degrees);
        StaticBody* ground = box({-10, -0.5f, 0}, {20, 1, 10});
        const Vec3 along = from_angles({0, 0, radians(degrees)}) * Vec3(1, 0, 0);
        // The centre is 10 along the slope and half the thickness below its surface, so the top of
        // the ramp starts at the origin, where the level ground ends.
        StaticBody* ramp = box(along * 10.0f - from_angles({0, 0, radians(degrees)}) * Vec3(0, 0.5f, 0), {20, 1, 10}, {}, {0, 0, degrees});
        put({-2, 0.01f, 0});
        land();
        const Vec3 before = player->position();
        walk({2.8f, 0, 0}, 2, 0);
        // The distance from the origin, where the ramp begins. From x = -2, a walk of 5.6 leaves
        // 3.6 for the ramp, measured along its surface, so a slope that cost speed would show
        // here. Without a ramp climbed, a small height is left out.
        const float walked = glm::length(player->position() -
                                         Vec3(0, player->position().y > 0.1f || degrees < 0 ? 0 : player->position().y, 0));
        if (degrees > 58) {
            EXPECT_LT(player->position().x, 0.1f);
            EXPECT_LT(player->position().y, 0.1f);
            EXPECT_TRUE(player->met_wall());
        } else {
            EXPECT_NEAR(walked, 5.6f + before.x, 0.35f);
            // Only the way down at 45 degrees may lose the floor, and for two ticks at most.
            EXPECT_LT(ticks_in_air, degrees < -30 ? 3 : 1);
        }
        // Standing, it stays where it is.
        const Vec3 stood = player->position();
        walk({0, 0, 0}, 1, 0);
        // Gravity must not make a standing body creep down the slope.
        EXPECT_LT(glm::distance(player->position(), stood), 0.002f);
        if (degrees < 58) {
            put({-0.5f, 0.01f, 0});
            land();
            player->velocity.y = 2.8f;
            walk({4.2f, 0, 0}, 1.2f, 0);
            EXPECT_TRUE(player->on_floor());  // a hop ends there, however one walks on
        }
        ground->free();
        ramp->free();
    }
}

TEST_F(Walking, downStairsOnFootAndOffALedge) {
    // Box i ends at x = 0.3 * i with its top at -0.2 * i, which makes steps going down to -1.4 at
    // x = 2.1. The floor below lies at -2.5.
    for (int i = 0; i < 8; ++i) box({static_cast<float>(i) * 0.3f - 5, -0.2f * static_cast<float>(i) - 1, 0}, {10, 2, 4});
    box({0, -3, 0}, {60, 1, 60});
    put({-1, 0.01f, 0});
    land();
    walk({2.8f, 0, 0}, 1.05f);
    EXPECT_EQ(ticks_in_air, 0);
    EXPECT_NEAR(player->position().x, 1.93f, 0.05f);  // stairs cost no pace
    // The walk ends a little past the edge at x = 1.8. The round foot still rests on that edge, so
    // the height is just under -1.2 and not yet that of the next step.
    EXPECT_NEAR(player->position().y, -1.22f, 0.02f);
    walk({2.8f, 0, 0}, 1.2f);  // 1.1 m down
    EXPECT_GT(ticks_in_air, 5);
    EXPECT_NEAR(player->position().y, -2.5f, 0.01f);
}

// Along a wall of many pieces at 45 degrees: half the speed is lost, never more.
TEST_F(Walking, alongAWallWithoutSticking) {
    // Floor and wall are cut into pieces of one metre, so the body crosses a seam at each metre,
    // where it could catch on an inner edge.
    for (int i = 0; i < 40; ++i) {
        box({static_cast<float>(i) - 5, -0.5f, 0}, {1, 1, 10});
        box({static_cast<float>(i) - 5, 1.5f, 1.5f}, {1, 3, 1});
    }
    put({0, 0.01f, 0.5f});
    land();
    float slowest = INFINITY;
    for (int i = 0; i < 120; ++i) {
        const float x = player->position().x;
        // One tick at a time, because a short stop at a seam would vanish in the average of a
        // longer walk.
        walk({2, 0, 2}, 1.01f / 60);
        slowest = std::min(slowest, player->position().x - x);
    }
    // The wall takes the sideways part of the speed. The forward part of 2 must remain in each
    // single tick, less 5 percent.
    EXPECT_GT(slowest, 2 / 60.0f * 0.95f);
    EXPECT_EQ(ticks_in_air, 0);
    // The wall's face is at z = 1, so the centre runs a radius away from it.
    EXPECT_NEAR(player->position().z, 0.6f, 0.01f);
}

// Who keeps to the side of a doorway gets over its sill, even when the jamb leans over him a little.
TEST_F(Walking, overASillBesideALeaningJamb) {
    box({0, -0.5f, 0}, {40, 1, 40});
    box({6, 0, 0}, {10, 0.1f, 4});
    // The jamb's face is near z = 0.45, which leaves the body about 0.05 to the side. The tilt
    // brings the jamb closer at one height than at another, so lifting the body over the sill can
    // make it touch.
    box({3, 1.5f, 0.95f}, {12, 3, 1}, {}, {-0.3f, 0, 0});
    put({0, 0.01f, 0});
    land();
    walk({2.8f, 0, 0.3f}, 2);
    EXPECT_NEAR(player->position().x, 5.6f, 0.1f);
    EXPECT_NEAR(player->position().y, 0.05f, 0.01f);
}

// Down over the edge of the front steps, past a corner at the height of his shins.
TEST_F(Walking, offAnEdgePastACorner) {
    box({0, -0.5f, 0}, {40, 1, 40});
    box({-4, 0, 0}, {10, 0.05f, 4});
    StaticBody* corner = box({}, Vec3(1));
    for (const Vec2& at : {Vec2(0.23f, 0.35f), Vec2(0.245f, 0.355f), Vec2(0.215f, 0.35f)}) {
        SCOPED_TRACE(at.x);
        // The first number is the height of the corner's top and the second the z of its near
        // side. That side is closer than the radius of 0.4, so the rounded lower end of the body
        // brushes the edge.
        corner->set_position({0.6f, at.x - 0.5f, at.y + 0.5f});
        put({-0.6f, 0.03f, 0});
        land();
        walk({2.8f, 0, 0}, 1.2f);
        // An unhindered walk would end near 2.76; being caught on the corner would leave it well
        // short of 2.5.
        EXPECT_GT(player->position().x, 2.5f);
    }
}

// Steps between two rails, hardly wider than the walker: the rails' front posts lead him in, wherever he comes from.
TEST_F(Walking, upStepsOffTheirMiddle) {
    box({0, -0.5f, 0}, {40, 1, 40});
    for (int i = 0; i < 4; ++i) {
        const float high = 0.2f * static_cast<float>(i + 1);
        box({4 + 0.3f * static_cast<float>(i), high / 2, 0}, {6, high, 1.2f});
    }
    // The inner faces are 1.11 apart and the body is 0.8 wide, so it has about 0.15 to spare on
    // each side. Starts at 0.4 off the middle run into the front of a rail.
    for (const float side : {-0.6f, 0.6f}) box({3.6f, 0.9f, side}, {5, 1.8f, 0.09f});
    // The first number is where he starts across the steps, the second his sideways speed.
    for (const Vec2 way : {Vec2(-0.4f, 0), Vec2(-0.2f, 0), Vec2(0, 0), Vec2(0.3f, 0), Vec2(0.4f, 0), Vec2(-0.8f, 0.9f), Vec2(0, 0.9f)}) {
        SCOPED_TRACE(way.x);
        put({0, 0.01f, way.x});
        land();
        walk({2.8f, 0, way.y}, 1.8f);
        EXPECT_NEAR(player->position().y, 0.8f, 0.01f);
        EXPECT_GT(player->position().x, 2.2f);
    }
}

// Pressed along a wall up the stairs, one gets past what juts out of it from head height on.
TEST_F(Walking, upStairsBesideAnUpperWallThatJutsOut) {
    box({0, -0.5f, 0}, {40, 1, 40});
    for (int i = 0; i < 10; ++i) {
        const float high = 0.2f * static_cast<float>(i + 1);
        box({6 + 0.3f * static_cast<float>(i), high / 2, 0}, {10, high, 4});
    }
    // The lower wall's face is at z = 0.4, so the body at z = 0 already touches it.
    box({3, 1.5f, 0.9f}, {16, 3, 1});
    for (const float juts : {0.05f, 0.13f}) {
        SCOPED_TRACE(juts);
        // The upper wall begins at 2.9. The head reaches it once the feet are above 1.1, so on the
        // way up the body has to give way sideways by as much as the wall juts out, while it is
        // still being pressed towards it.
        StaticBody* upper = box({3, 4.4f, 0.9f - juts}, {16, 3, 1});
        put({0, 0.01f, 0});
        land();
        walk({2.8f, 0, 0.3f}, 2.5f);
        EXPECT_NEAR(player->position().y, 2, 0.01f);
        EXPECT_GT(player->position().x, 6);
        upper->free();
    }
}

// Pressed into corners of every width it stands as still as the wall.
TEST_F(Walking, noJitterInCorners) {
    box({0, -0.5f, 0}, {60, 1, 60});
    for (const float half_angle : {20.0f, 45.0f, 60.0f, 80.0f}) {
        SCOPED_TRACE(half_angle);
        // Two walls that meet ahead, at x = 3.
        StaticBody* walls[2];
        for (const int side : {-1, 1}) {
            const float turn = static_cast<float>(side) * half_angle;
            const Vec3 along = from_yaw(radians(turn)) * Vec3(-1, 0, 0),
                       out = from_yaw(radians(turn)) * Vec3(0, 0, 1) * static_cast<float>(side);
            // Each wall is 10 long with its centre 4 back from the corner, so it runs 1 past the
            // meeting point and leaves no gap there. Half the thickness goes outward, which puts
            // the inner faces exactly through x = 3.
            walls[side > 0] = box(Vec3(3, 1, 0) + along * 4.0f + out * 0.25f, {10, 2, 0.5f}, {}, {0, turn, 0});
        }
        put({0, 0.01f, 0});
        land();
        // Three seconds to arrive and settle. The slight sideways wish makes the two walls push
        // unequally.
        walk({2.8f, 0, 0.1f}, 3);
        Box3 places;
        for (int i = 0; i < 60; ++i) {
            walk({2.8f, 0, 0.1f}, 1.01f / 60);
            places.add(player->position());
        }
        // The box around 60 positions in a row has a diagonal under a millimetre.
        EXPECT_LT(glm::length(places.size()), 0.001f);
        EXPECT_LT(player->position().x, 3);
        EXPECT_TRUE(player->met_wall());
        for (StaticBody* wall : walls) wall->free();
    }
}

TEST_F(Walking, jumpsLandsAndMeetsTheCeiling) {
    box({0, -0.5f, 0}, {10, 1, 10});
    put({0, 0.01f, 0});
    land();
    // Against a gravity of 26 this speed rises about 1.2 and lasts some 0.6 seconds. After 0.25
    // the body is still in the air above 1, and after 0.75 it has landed.
    player->velocity.y = 7.887f;
    walk({0, 0, 0}, 0.25f);
    EXPECT_FALSE(player->on_floor());
    EXPECT_GT(highest, 1.0f);
    walk({0, 0, 0}, 0.5f);
    EXPECT_TRUE(player->on_floor());
    EXPECT_EQ(player->velocity.y, 0);
    // The underside is at 2.2, which leaves 0.4 above a head at 1.8.
    box({0, 2.7f, 0}, {10, 1, 10});
    highest = 0;
    player->velocity.y = 7.887f;
    walk({0, 0, 0}, 0.2f);
    EXPECT_LT(highest, 0.41f);
    // Without the ceiling there would still be an upward speed of about 2.7 now, so a negative one
    // shows that the blow ended the rise.
    EXPECT_LT(player->velocity.y, 0);
}

TEST_F(Walking, overlapsResolveThemselves) {
    box({0, -0.5f, 0}, {20, 1, 20});
    StaticBody* door = box({1, 1, 0}, {0.2f, 2, 2});
    // It starts inside both the door, whose face is at 0.9, and the floor. It has to come out of
    // each by the shortest way, to x = 0.5 and y = 0.
    put({0.85f, -0.1f, 0});
    walk({0, 0, 0}, 0.1f);
    EXPECT_NEAR(player->position().x, 0.5f, 0.01f);
    EXPECT_NEAR(player->position().y, 0, 0.01f);
    for (int i = 0; i < 60; ++i) {  // the door swings into the player
        door->set_position(door->position() - Vec3(0.01f, 0, 0));
        walk({0, 0, 0}, 1.01f / 60);
    }
    // The door has moved by 0.6, so its face is at 0.3 and the body a radius further on.
    EXPECT_NEAR(player->position().x, -0.1f, 0.02f);
    // Being pushed out of something moves the body but must not leave it with a speed.
    EXPECT_LT(glm::length(player->velocity), 0.01f);
}

// The ground is thin: whoever is pressed half through it falls for ever.
TEST_F(Walking, nothingPressesOneThroughTheFloor) {
    world->add<StaticBody>(BodyLook{}, mesh_shape(plane_mesh(20, 20)));
    put({0, 0.01f, 0});
    land();
    // The slab's underside is at 0.9, half the body's height, so there is no room for both.
    // Pushing the body down out of it would take it through the sheet below, so the floor has to
    // win.
    box({0, 0.95f, 0}, {4, 0.1f, 4});
    walk({0, 0, 0}, 2);
    EXPECT_NEAR(player->position().y, 0, 0.01f);
}

TEST_F(Walking, animalsBlockTheWayAndAreNoFloor) {
    box({0, -0.5f, 0}, {20, 1, 20});
    auto* pet = world->add<WalkingBody>(0.2f, 0.7f, "Pet");
    pet->set_position({2, 0, 0});
    put({0, 0.01f, 0});
    land();
    walk({2.8f, 0, 0}, 2);
    // The two radii, 0.2 and 0.4, keep the centres 0.6 apart.
    EXPECT_NEAR(player->position().x, 1.4f, 0.02f);
    EXPECT_FALSE(physics().ray({2, 5, 0}, {2, 0.1f, 0}, {PLAYER_MASK}));
    // Walking bodies are left out of a ray unless the last field of the filter asks for them.
    EXPECT_EQ(physics().ray({2, 5, 0}, {2, 0.1f, 0}, {PLAYER_MASK, {}, true}).node, pet);
    // Slightly off the pet's middle, so there is a side to slide down to.
    put({2.05f, 1.5f, 0});  // dropped on its back, the player comes to stand beside it
    walk({0, 0, 0}, 2);
    EXPECT_NEAR(player->position().y, 0, 0.01f);
    EXPECT_GT(player->position().x, 2.59f);
}

TEST_F(Walking, swimsFliesAndSurvivesNonsense) {
    box({0, -0.5f, 0}, {20, 1, 20});
    put({0, 0.5f, 0});
    // Without a floor to know and without snapping, as when swimming, the ground still stops the
    // body but does not count as something to stand on.
    player->knows_floor = false;
    player->snap = 0;
    player->velocity = {1, -3, 0};
    for (int i = 0; i < 60; ++i) player->slide();
    EXPECT_FALSE(player->on_floor());
    EXPECT_NEAR(player->position().y, 0, 0.01f);
    EXPECT_NEAR(player->position().x, 1, 0.01f);
    // A mask of 0 collides with nothing, so one second at speed 3 goes straight through the floor.
    player->mask = 0;
    player->velocity = {0, -3, 0};
    for (int i = 0; i < 60; ++i) player->slide();
    EXPECT_NEAR(player->position().y, -3, 0.01f);
    // A velocity that is not a number is dropped and set to zero. Otherwise it would spread to the
    // position and stay there.
    player->velocity = {NAN, 0, 0};
    player->slide();
    EXPECT_TRUE(finite(player->position()));
    EXPECT_EQ(player->velocity, Vec3(0));
}

// Over the triangles of a ground far from the world's middle, at sprinting speed.
TEST_F(Walking, overHills) {
    std::vector<float> heights;
    for (int z = 0; z < 65; ++z)
        for (int x = 0; x < 65; ++x) heights.push_back(4 * std::sin(static_cast<float>(x)) * std::cos(static_cast<float>(z)));
    // 65 points 16 apart make a ground of 1024 to each side, starting at x = 1000 and z = -2000,
    // with hills up to 4 high. The start at height 8 is above all of them.
    world->add<StaticBody>(BodyLook{}, height_shape({65, 16, std::make_shared<std::vector<float>>(std::move(heights)), {1000, 0, -2000}}));
    put({1300, 8, -1700});
    walk({0, 0, 0}, 2);
    ticks_in_air = 0;
    const Vec3 from = player->position();
    walk({5, 0, 5}, 20);
    EXPECT_EQ(ticks_in_air, 0);
    // The wish is about 7.07 fast, so 20 seconds make some 141 on level ground; the rest is left
    // for the ups and downs.
    EXPECT_GT(glm::distance(from, player->position()), 130);
    const BodyHit ground = physics().ray(player->position() + Vec3(0, 1, 0), player->position() - Vec3(0, 1, 0), {PLAYER_MASK});
    ASSERT_TRUE(ground);
    EXPECT_NEAR(ground.point.y, player->position().y, 0.05f);
}

// A heap of tilted boxes, run over at random: nobody sinks in, falls through or is thrown.
TEST_F(Walking, throughARubbishHeap) {
    Random chance(7);
    box({0, -0.5f, 0}, {400, 1, 400});
    for (int i = 0; i < 150; ++i) {
        // Every third box is tilted by up to 50 degrees, and the others are only turned around the
        // upright axis.
        const float tilt = i % 3 ? 0.0f : 50.0f;
        box({chance.range(-15, 15), chance.range(-0.5f, 1), chance.range(-15, 15)},
            {chance.range(0.1f, 4), chance.range(0.1f, 3), chance.range(0.1f, 4)}, {},
            {chance.range(-tilt, tilt), chance.range(0, 180), chance.range(-tilt, tilt)});
    }
    put({0, 5, 0});
    for (int i = 0; i < 400; ++i) {
        const Vec3 wish = from_yaw(chance.range(0, TAU)) * Vec3(0, 0, chance.chance(0.5f) ? 2.8f : 7.3f);
        for (int tick = 0; tick < 30; ++tick) {
            const Vec3 before = player->position();
            walk(wish, 1.01f / 60);
            const Vec3 way = player->position() - before;
            // No tick may carry the body further than its wish, with 0.15 left for being pushed
            // out of a box.
            ASSERT_LT(glm::length(Vec3(way.x, 0, way.z)), glm::length(wish) / 60 + 0.15f);
            ASSERT_GT(player->position().y, -0.01f);
            // A ball in the place of the body's rounded lower end, one centimetre smaller, must be
            // free of everything after each tick.
            ASSERT_FALSE(physics().touches(player->position() + Vec3(0, 0.4f, 0), 0.39f));
        }
    }
}

TEST_F(Walking, isDrawnBetweenItsSteps) {
    auto* looks = player->add<BetweenSteps>();
    // Moves the body by 0.1 in each step, so the position itself advances in jumps, whatever the
    // length of the frames.
    struct Mover : Node {
        WalkingBody* body;
        explicit Mover(WalkingBody* b) : body(b) { run_steps(); }
        void step(float) override { body->set_position(body->position() + Vec3(0.1f, 0, 0)); }
    };
    world->add<Mover>(player);
    tree.run_frame(STEP_S);
    float last = looks->world_position().x;
    for (int i = 0; i < 20; ++i) {
        tree.run_frame(STEP_S * 0.4f);
        // A frame is 0.4 of a step, so the drawn place should advance by 0.04 each time, even in
        // frames in which the body does not move. The first few frames are left out while the
        // drawing settles into this rhythm.
        if (i > 3) { EXPECT_NEAR(looks->world_position().x - last, 0.04f, 0.002f); }
        last = looks->world_position().x;
    }
    player->set_position({50, 0, 0});
    // A frame without time runs no step. The far jump must still show at once, not as a glide from
    // the old place.
    tree.run_frame(0);
    EXPECT_EQ(looks->world_position().x, 50);
}
