/*
 * Puts bodies of known size into a small physics world and asks it with rays, swept balls and
 * overlap tests, comparing the answers with places worked out by hand. Further cases change bodies
 * after they are made, by moving, scaling, switching and removing them, and ask again to see that
 * the world has followed. The last ones cover numbers that are not finite, zones, and the memory
 * of shapes that are no longer used.
 */
#include "base/log.h"
#include "engine/models/model.h"
#include "tests/engine_physics/world.h"

#include <gtest/gtest.h>

#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace {

// Ground that rises evenly along x and is level along z, with its middle at the origin. With 257
// points 16 apart, the middle is point 128 at height 6 + 64 = 70. At x = 40, two and a half cells
// on, it is 1.25 higher.
HeightGrid hills(int size, float spacing, float rise = 0.5f) {
    std::vector<float> heights;
    for (int z = 0; z < size; ++z)
        for (int x = 0; x < size; ++x) heights.push_back(6 + static_cast<float>(x) * rise);
    const float half = spacing * static_cast<float>(size - 1) / 2;
    return {size, spacing, std::make_shared<std::vector<float>>(std::move(heights)), {-half, 0, -half}};
}

// A flat heap, 1.2 to each side at the bottom and 1 at the top. Its flanks go in by 0.2 over a
// height of 0.5, so their normal is (0.5, 0.2) made unit length: 0.928 and 0.371.
ShapePtr soil_bed() {
    std::vector<Vec3> points;
    for (const float x : {-1.0f, 1.0f})
        for (const float z : {-1.0f, 1.0f}) {
            points.push_back({x * 1.2f, -0.25f, z * 1.2f});
            points.push_back({x, 0.25f, z});
        }
    return hull_shape(points);
}

struct Queries : testing::Test, SmallWorld {};

}  // namespace

// Every kind of shape, far from the world's middle, straight from 2,000 m above: where and which way up.
TEST_F(Queries, raysFindTheTopOfEveryShape) {
    // clang-format off
    const struct { const char* what; ShapePtr shape; Transform place; Vec3 aim; float top; Vec3 normal; } cases[] = {
        {"box", box_shape({2, 1, 2}), {}, {0.9f, 0, 0.9f}, 0.5f, {0, 1, 0}},
        {"wide mirrored box", box_shape({1, 1, 1}), {{}, from_yaw(1), {-4, 2, 1}}, {0, 0, 0}, 1, {0, 1, 0}},
        {"ball", sphere_shape(1), {}, {0.6f, 0, 0}, 0.8f, {0.6f, 0.8f, 0}},
        {"capsule", capsule_shape(0.4f, 1.8f, {0, 0.9f, 0}), {}, {0, 0, 0}, 1.8f, {0, 1, 0}},
        {"trunk", cylinder_shape(0.45f, 2.6f), {}, {0.4f, 0, 0}, 1.3f, {0, 1, 0}},
        {"soil", soil_bed(), {}, {0.5f, 0, -0.5f}, 0.25f, {0, 1, 0}},
        {"soil's edge, mirrored", soil_bed(), {{}, Quat(1, 0, 0, 0), {-1, 1, 1}}, {1.1f, 0, 0}, 0, {0.928f, 0.371f, 0}},
        {"mesh", mesh_shape(box_mesh({2, 1, 2})), {{}, Quat(1, 0, 0, 0), {1, 3, 1}}, {0.3f, 0, 0.2f}, 1.5f, {0, 1, 0}},
        {"mesh mirrored", mesh_shape(box_mesh({2, 1, 2})), {{}, Quat(1, 0, 0, 0), {1, -3, 1}}, {0.3f, 0, 0.2f}, 1.5f, {0, 1, 0}},
        {"flat ground", height_shape(hills(3, 16, 0)), {}, {1, 0, 3}, 6, {0, 1, 0}},
        {"flat mesh", mesh_shape(plane_mesh(4, 4)), {}, {1, 0, 1}, 0, {0, 1, 0}},
        {"ground", height_shape(hills(257, 16)), {}, {40, 0, 3}, 6 + 128 * 0.5f + 1.25f, glm::normalize(Vec3(-0.5f, 16, 0))},
    };
    // clang-format on
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        auto* body = world->add<StaticBody>(BodyLook{LAYER_TILE, Surface::soil, {7, 3}}, c.shape);
        Transform place = c.place;
        // Everything is lifted by 6 and moved far out, where floats are coarser. Each expected top
        // therefore gets 6 added.
        place.position += Vec3(1500, 6, -1800);
        body->set_transform(place);
        const Vec3 aim = c.aim + Vec3(1500, 0, -1800);
        const BodyHit hit = physics().ray({aim.x, 2000, aim.z}, {aim.x, -200, aim.z}, {LAYER_TILE});
        ASSERT_EQ(hit.node, body);
        EXPECT_NEAR(hit.point.y, 6 + c.top, 0.002f);
        EXPECT_LT(glm::distance(hit.normal, c.normal), 0.01f);
        EXPECT_EQ(hit.thing, (ThingRef{7, 3}));
        EXPECT_EQ(hit.surface, Surface::soil);
        // The same ray, asking for another layer, must pass through.
        EXPECT_FALSE(physics().ray({aim.x, 2000, aim.z}, {aim.x, -200, aim.z}, {LAYER_GROUND}));

        // A ball rolled down the same line stops just above the same place.
        const BodyHit ball = physics().sweep({aim.x, 100, aim.z}, {aim.x, -20, aim.z}, 0.002f, {LAYER_TILE});
        ASSERT_TRUE(ball);
        EXPECT_NEAR(ball.point.y, 6 + c.top, 0.02f);
        EXPECT_LT(glm::distance(ball.normal, c.normal), 0.03f);
        // The next case stands in the same place and must not meet this body.
        body->free();
    }
}

TEST_F(Queries, bodiesFollowTheirNodesAndSwitches) {
    Node3D* house = world->add<Node3D>("house");
    auto* wall = house->add<StaticBody>(BodyLook{}, box_shape({1, 1, 1}));
    auto sees = [&](float x) { return physics().ray({x, 0, 5}, {x, 0, -5}).node == wall; };
    EXPECT_TRUE(sees(0));
    house->set_position({3, 0, 0});
    EXPECT_TRUE(!sees(0) && sees(3));
    house->set_scale({4, 1, 1});
    // The wall is half a metre to each side. Scaled by 4 around x = 3, it reaches from 1 to 5.
    EXPECT_TRUE(sees(4.9f));
    wall->set_layer(0);
    EXPECT_FALSE(sees(3));
    wall->set_layer(LAYER_FENCE);
    EXPECT_TRUE(sees(3));
    wall->set_solid(false);
    EXPECT_EQ(physics().body_count(), 0);
    wall->set_solid(true);
    EXPECT_TRUE(sees(3));
    // A mask of all layers, with the wall itself on the list of what to leave out.
    EXPECT_FALSE(physics().ray({3, 0, 5}, {3, 0, -5}, {~0u, {wall}}));
    // A scale of zero leaves no volume to hit, and the body has to come back once the scale does.
    house->set_scale(0);  // grows out of nothing
    EXPECT_FALSE(sees(3));
    house->set_scale(1);
    EXPECT_TRUE(sees(3));
    house->free();
    EXPECT_EQ(physics().body_count(), 0);
}

TEST_F(Queries, rowsComeGoAndMove) {
    auto* trunks = world->add<BodyStore>();
    const ShapePtr trunk = cylinder_shape(0.45f, 2.6f);
    int rows[3];
    for (int i = 0; i < 3; ++i)
        rows[i] = trunks->add_body(trunk, {{static_cast<float>(i) * 5, 1.3f, 0}}, {LAYER_GROUND, Surface::hard, {2, -1, -1, -1, i}});
    auto row_at = [&](float x) { return physics().ray({x, 1, 5}, {x, 1, -5}).row; };
    EXPECT_EQ(row_at(5), rows[1]);
    trunks->remove_body(rows[1]);
    EXPECT_EQ(row_at(5), -1);
    // The number of a row stays good after another row is removed, so this still moves the third
    // trunk.
    trunks->set_place(rows[2], {{5, 1.3f, 0}});
    EXPECT_EQ(row_at(5), rows[2]);
    // The two trunks left stand at x = 0 and x = 5, both 2.5 from the middle and within the radius
    // of 3. They were added with 2 as the first number of their ThingRef, so asking for 1 finds
    // none.
    const auto things = physics().things_near({2.5f, 1, 0}, 3, 2);
    ASSERT_EQ(things.size(), 2u);
    EXPECT_TRUE(physics().things_near({2.5f, 1, 0}, 3, 1).empty());
    // Both trunks touch, but the last argument caps the answer at one.
    EXPECT_EQ(physics().touching({2.5f, 1, 0}, 3, {}, 1).size(), 1u);
}

TEST_F(Queries, theCameraKeepsItsDistance) {
    box({0, 0, -5}, {10, 10, 1});
    // The wall's face is at z = -4.5. Radius and margin together keep the centre 0.5 away from it,
    // so the ball stops at -4, which is 0.4 of the way.
    const BodyHit hit = physics().sweep({0, 0, 0}, {0, 0, -10}, 0.42f, {CAMERA_MASK}, 0.08f);
    EXPECT_NEAR(hit.share * 10, 4.0f, 0.001f);
    EXPECT_NEAR(hit.normal.z, 1, 0.001f);
    EXPECT_FALSE(physics().sweep({0, 0, 0}, {0, 0, 10}, 0.42f));
    EXPECT_TRUE(physics().touches({0, 0, -4}, 0.6f));
    EXPECT_FALSE(physics().touches({0, 0, -4}, 0.4f));
}

TEST_F(Queries, noWorldAnswersNothingAndNonsenseIsNamed) {
    Node3D lonely("lonely");
    EXPECT_FALSE(PhysicsWorld::of(lonely).ray({0, 9, 0}, {0, -9, 0}));

    std::string log;
    const int sink = add_log_sink([&](const LogLine& line) { log += line.text; });
    log_to_console(false);
    EXPECT_EQ(box_shape({1, NAN, 1}), nullptr);
    EXPECT_EQ(hull_shape(std::vector<Vec3>{{0, 0, 0}, {1, INFINITY, 1}}), nullptr);
    EXPECT_FALSE(physics().ray({0, NAN, 0}, {0, 0, 0}));
    Node3D* far = world->add<Node3D>();
    // Two scales of 1e30 multiply to 1e60, beyond what a float can hold, so the barn's world
    // transform is infinite although each single scale is finite.
    far->set_scale(1e30f);
    Node3D* farther = far->add<Node3D>();
    farther->set_scale(1e30f);
    auto* barn = farther->add<StaticBody>(BodyLook{}, box_shape({1, 1, 1}), Transform{}, "Barn");
    EXPECT_FALSE(physics().ray({0, 9, 0}, {0, -9, 0}));
    log_to_console(true);
    remove_log_sink(sink);
    EXPECT_NE(log.find(barn->name()), std::string::npos);
}

TEST_F(Queries, zonesContainPointsAndHitNothing) {
    auto* ladder = world->add<Zone>(Vec3(1, 4, 0.6f));
    // The quarter turn lays the depth along x: 0.6 times the scale of 2 is 1.2, so the zone
    // reaches 0.6 to each side there and 0.5 along z. A point at 0.65 is outside until a margin of
    // 0.1 is allowed.
    ladder->set_transform({{0, 2, 0}, from_yaw(PI / 2), {1, 1, 2}});
    EXPECT_TRUE(ladder->contains({0.55f, 2, 0.4f}));
    EXPECT_FALSE(ladder->contains({0.65f, 2, 0}));
    EXPECT_TRUE(ladder->contains({0.65f, 2, 0}, 0.1f));
    auto* player = world->add<WalkingBody>(0.4f, 1.8f);
    // With a radius of 0.4 the body reaches in to x = 0.55, inside the zone's edge at 0.6. Lifted
    // to 4.1, its feet are above the zone's top at 4.
    player->set_position({0.95f, 0, 0});
    EXPECT_TRUE(ladder->touches(*player));
    player->set_position({0.95f, 4.1f, 0});
    EXPECT_FALSE(ladder->touches(*player));
    EXPECT_FALSE(physics().ray({0, 2, 5}, {0, 2, -5}));
}

#ifdef __GLIBC__
// As those of hills, whose parts are new ones each time somebody comes near.
TEST(Shapes, thatNobodyUsesAnyMoreLeaveNothingBehind) {
    const auto make_thousands = [] {
        for (int i = 0; i < 5000; ++i) EXPECT_TRUE(mesh_shape(box_mesh(Vec3(1))));
        return mallinfo2().uordblks;
    };
    // The first run lets pools and caches grow to their size, so that only what is left behind by
    // the second counts. The allowance comes to 20 bytes for each of the 5000 shapes, less than a
    // forgotten shape would take.
    const size_t before = make_thousands();
    EXPECT_LT(make_thousands(), before + 100'000);
}
#endif
