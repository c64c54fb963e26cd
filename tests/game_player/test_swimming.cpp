// The player in the water and on ladders, by keys in a small world: a shore that slopes into a deep lake, and a wall.
#include "game/common/blocks_gameplay.h"
#include "game/common/driving.h"
#include "game/common/farm_water_query.h"
#include "game/common/ladder_zone.h"
#include "tests/game_player/on_foot.h"

namespace {

// The water lies 0.2 m below the shore, whose ground is at y = 0. On dry land depth() is therefore
// negative.
constexpr float LEVEL = -0.2f;

// The player is never handed this lake by a test; the name it joins is the link between them.
class TestLake : public Node, public WaterSurface {
public:
    TestLake() { join(id("farm_water")); }
    // NAN stands for no water: the lake begins at z = 0 and has no end toward +z.
    float sample_surface_y(const Vec3& at) const override { return at.z > 0 ? LEVEL : NAN; }
};

// Stops play for as long as it is in the tree; the tests close it with free().
class OpenWindow : public Node, public BlocksGameplay {
public:
    OpenWindow() { join(id("blocks_gameplay")); }
    bool blocks_gameplay() const override { return true; }
};

class SunkenCar : public Node3D, public Driving {
public:
    explicit SunkenCar(LocalPlayer& driver) : _driver(driver) { join(id("vehicle_manager")); }
    // The car keeps no state of its own but asks the player, so leave_vehicle() has to change his
    // flag. The cast is needed because a const method must return a node that can be changed.
    Node3D* driven_vehicle() const override { return _driver.is_driving() ? const_cast<SunkenCar*>(this) : nullptr; }
    void leave_vehicle() override { _driver.set_driving(false); }

private:
    LocalPlayer& _driver;
};

struct Swimming : OnFoot {
    void SetUp() override {
        world->add<TestLake>();
        // The shore's top is at y = 0 and ends at z = 0; the lake bed's top is at y = -10.
        box({0, -1, -20}, {100, 2, 40});
        box({0, -11, 50}, {100, 2, 100});  // 10 m deep
        // One metre down on three.
        box({0, -5, 14}, {100, 1, 34})->set_angles({std::atan(1.0f / 3), 0, 0});
        come({0, 0, -2});
    }
    float depth() const { return LEVEL - at().y; }
    void swim_out() {
        player->put_at({0, -10, 40});
        // 0.9 m is the depth at which he floats, so he starts close to rest.
        player->set_position({0, LEVEL - 0.9f, 40});
        run(0.5f);
    }
};

}  // namespace

TEST_F(Swimming, wades_in_swims_and_walks_out) {
    key(Key::w, true);
    float began = 0, waded = 0;
    for (int i = 0; i < 60 * 12; ++i) {
        run(STEP_S);
        // 0 means not yet, so each depth is taken just once, in the first frame of wading and of
        // swimming.
        if (player->water().info().wading && !waded) waded = depth();
        if (player->is_swimming() && !began) began = depth();
    }
    EXPECT_NEAR(waded, 0.2f, 0.05f);
    EXPECT_NEAR(began, 0.83f, 0.06f);
    EXPECT_TRUE(player->is_swimming());
    EXPECT_NEAR(depth(), 0.9f, 0.08f);  // afloat, on small waves
    EXPECT_NEAR(glm::length(Vec2(player->velocity.x, player->velocity.z)), 4.2f, 0.05f);
    key(Key::w, false);
    player->face({0, 0, -1});
    key(Key::w, true);
    // 14 s for the way back, which took him 12 s going out.
    run(14);
    EXPECT_FALSE(player->is_swimming());
    EXPECT_NEAR(at().y, 0, 0.03f);
}

TEST_F(Swimming, dives_and_comes_up_in_its_time) {
    swim_out();
    key(Key::left_ctrl, true);
    run(2);
    EXPECT_TRUE(player->is_underwater());
    EXPECT_GT(player->water().dive_pitch(), 0.5f);
    const float deep = depth();
    // 3.2 m/s for 2 s, from the 0.9 m where he floats, make 7.3 m. The bed is 9.8 m below the
    // surface, so he does not touch it.
    EXPECT_NEAR(deep, 0.9f + 3.2f * 2, 0.3f);
    key(Key::left_ctrl, false);
    run(0.5f);
    EXPECT_NEAR(depth(), deep - 3.2f, 0.3f);  // 6.4 m/s, not at once
    run(1);
    EXPECT_NEAR(depth(), 0.9f, 0.08f);
    EXPECT_FALSE(player->is_underwater());
}

// Within the surface it would see neither the water's top nor its underside.
TEST_F(Swimming, the_view_passes_the_surface_at_once) {
    swim_out();
    for (const bool dives : {true, false}) {
        key(Key::left_ctrl, dives);
        for (int i = 0; i < 60 * 2; ++i) {
            run(STEP_S);
            const float over = player->camera().position().y - LEVEL;
            // Every frame must be more than 0.2 m away from the surface, so to change sides the
            // view has to cross at least 0.4 m within one frame.
            ASSERT_GT(std::fabs(over), 0.2f) << "frame " << i << (dives ? " down" : " up");
        }
        EXPECT_EQ(player->camera().position().y < LEVEL, dives);
    }
}

// With a window open he stays where he is, and his air runs on until it lifts him.
TEST_F(Swimming, a_window_neither_sinks_nor_saves_a_diver) {
    swim_out();
    key(Key::left_ctrl, true);
    run(1.5f);
    auto* window = world->add<OpenWindow>();
    run(0.2f);
    const float deep = depth(), air = player->water().oxygen();
    run(3);
    EXPECT_NEAR(depth(), deep, 0.1f);
    EXPECT_NEAR(air - player->water().oxygen(), 10, 0.5f);
    // 10 in 3 s means that 100 last for 30 s. By the end of this run 31.7 s have passed since the
    // dive, so he has been lifted although the dive key is still down.
    run(27);
    EXPECT_LT(depth(), 1.8f);
    window->free();
    key(Key::left_ctrl, false);
    run(4.5f);
    EXPECT_EQ(player->water().oxygen(), 100);
}

TEST_F(Swimming, leaves_a_flooded_cabin_when_the_air_is_gone) {
    world->add<SunkenCar>(*player);
    player->set_position({0, -9, 40});
    player->set_driving(true);
    run(1);
    EXPECT_TRUE(player->is_underwater());
    // The same 30 s of air: after 28 s he still sits at the wheel, after 33 s he is out and
    // afloat.
    run(27);
    EXPECT_TRUE(player->is_driving());
    run(5);
    EXPECT_FALSE(player->is_driving());
    EXPECT_NEAR(depth(), 0.9f, 0.08f);
}

TEST_F(Swimming, floats_no_lower_than_the_ground) {
    // Its top is 0.7 m below the surface. Floating at 0.9 m he would be 0.2 m inside it, so the
    // ground has to carry him.
    auto* shoal = box({0, LEVEL - 0.7f - 0.5f, 40}, {10, 1, 10});
    player->set_position({0, LEVEL - 0.5f, 40});
    run(0.3f);
    key(Key::w, true);
    run(0.5f);
    EXPECT_GT(at().y, LEVEL - 0.72f);
    shoal->free();
}

TEST_F(Swimming, climbs_a_ladder_and_steps_onto_the_wall) {
    box({0, 2, -15}, {6, 4, 10});  // its front at z = -10
    auto* wall = world->add<Node3D>();
    wall->set_position({0, 0, -10});
    // The zone is 4.35 m high and is set at half its height below, so it begins at the ground and
    // reaches 0.35 m above the wall.
    auto* ladder = wall->add<LadderZone>(Vec3(1, 4.35f, 1), 4.0f);
    ladder->set_position({0, 4.35f / 2, 0.32f});
    player->put_at({0, 0, -8.8f});
    player->face({0, 0, -1});
    key(Key::w, true);
    run(0.5f);
    EXPECT_TRUE(player->is_climbing());
    run(0.4f);
    key(Key::w, false);
    const float high = at().y;
    auto* window = world->add<OpenWindow>();
    run(1);
    EXPECT_NEAR(at().y, high, 0.05f);  // holds on
    window->free();
    key(Key::w, true);
    run(2);
    key(Key::w, false);
    EXPECT_NEAR(at().y, 4, 0.05f);
    EXPECT_LT(at().z, -10);

    player->put_at({0, 0, -8.8f});
    player->face({0, 0, -1});
    key(Key::w, true);
    run(0.7f);
    key(Key::w, false);
    float fallen = 0;
    player->landed.connect([&](float height) { fallen = height; });
    // The ground is at 0, so the height where he lets go is also the height of the fall that
    // landed must report.
    const float left_at = at().y;
    key(Key::d, true);
    run(0.1f);
    EXPECT_FALSE(player->is_climbing());
    key(Key::d, false);
    run(1.2f);
    EXPECT_GT(at().x, 0.2f);  // the right of who looks toward -z
    EXPECT_NEAR(fallen, left_at, 0.15f);
}
