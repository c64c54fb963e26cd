/*
 * Follows a pet dog through doors, past corners, up a step, to places set by the server and into
 * water. The fixture builds a world with a floor, a person and the dog, then moves the person by
 * hand while the scene tree runs the dog. run() also records the dog's longest move in a single
 * step, so a test can tell walking from jumping.
 */
#include "engine/physics/static_body.h"
#include "engine/scene/scene_tree.h"
#include "game/animals/farm_pet.h"
#include "game/common/farm_water_query.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

constexpr float STEP_S = 1.0f / 60;

// A dog and a person on a floor, with whatever stands in between.
struct Course : testing::Test {
    SceneTree tree;
    World3D* world;
    BodyStore* things;
    Node3D* person;
    FarmPet* dog;
    // It only grows, so a test that cares about one stretch sets it back to 0 first.
    float leap = 0;  // the longest way that the dog made in one step

    void SetUp() override {
        auto made = std::make_unique<World3D>();
        // The plain pointers are taken before the world is handed to the tree. Only ownership
        // moves, so they stay valid as long as the tree keeps the scene.
        world = made.get();
        things = made->add<BodyStore>();
        // A box one metre high with its middle at -0.5 has its top at 0, the height the person
        // stands on.
        things->add_body(box_shape({200, 1, 200}), {.position = {0, -0.5f, 0}});
        person = made->add<Node3D>("Person");
        person->set_position({0, 0, 2});
        dog = made->add<FarmPet>(7, *PetCatalog::def(id("aslan")));
        tree.set_scene(std::move(made));
        dog->set_person(person);
        dog->set_mode(FarmPet::Mode::follow, true);
        run(0.2f);
    }
    void wall(Vec3 middle, Vec3 size) { things->add_body(box_shape(size), {.position = middle}); }
    void run(float seconds) {
        for (float t = 0; t < seconds; t += STEP_S) {
            const Vec3 before = dog->position();
            tree.run_frame(STEP_S);
            leap = std::max(leap, glm::distance(dog->position(), before));
        }
    }
    void walk_to(Vec3 goal, float speed = 2.8f) {
        while (glm::distance(person->position(), goal) > 0.01f) {
            const Vec3 way = goal - person->position();
            // The last stride is cut to what is left, so the person lands on the goal and does not
            // swing around it.
            person->set_position(person->position() + way * std::min(1.0f, speed * STEP_S / glm::length(way)));
            // Half a step still runs one frame, as the loop in run() starts at 0, and rounding
            // cannot add a second.
            run(STEP_S * 0.5f);
        }
    }
    float away() const { return glm::distance(dog->position(), person->position()); }
};

struct Lake : Node, WaterSurface {
    // The group is how the water is found. The surface lies at 2 everywhere, two metres above the
    // floor.
    Lake() { join(id("farm_water")); }
    float sample_surface_y(const Vec3&) const override { return 2; }
};

}  // namespace

TEST_F(Course, comes_through_doors_round_corners_and_past_benches) {
    const struct {
        const char* name;
        // For the door, middles at -5.5 and 5.5 with a width of 10 leave the way free from -0.5 to
        // 0.5.
        std::vector<std::pair<Vec3, Vec3>> walls;  // middle, size
        std::vector<Vec3> way;
    } cases[] = {
        {"a door one metre wide", {{{-5.5f, 1, 8}, {10, 2, 0.2f}}, {{5.5f, 1, 8}, {10, 2, 0.2f}}}, {{0, 0, 10}, {4, 0, 12}}},
        {"a gate, from the side",
         {{{-7, 0.6f, 8}, {12, 1.2f, 0.1f}}, {{7, 0.6f, 8}, {12, 1.2f, 0.1f}}},
         {{-6, 0, 7}, {0, 0, 7}, {0, 0, 9}, {-6, 0, 10}}},
        {"a corner", {{{3, 1, 6}, {6, 2, 0.2f}}, {{0, 1, 9}, {0.2f, 2, 6}}}, {{-1, 0, 5}, {-1, 0, 13}, {4, 0, 13}, {4, 0, 8}}},
        {"a bench", {{{0, 0.4f, 6}, {2.4f, 0.8f, 0.8f}}}, {{0, 0, 5}, {1.8f, 0, 5}, {1.8f, 0, 7.5f}, {0, 0, 9}}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        things->clear_bodies();
        // Clearing took the floor away too, so it is laid again before the dog moves.
        things->add_body(box_shape({200, 1, 200}), {.position = {0, -0.5f, 0}});
        person->set_position({0, 0, 2});
        dog->set_position({0, 0.05f, 0});
        dog->set_mode(FarmPet::Mode::follow, true);
        run(0.5f);
        for (const auto& [middle, size] : c.walls) wall(middle, size);
        // Settling at the start does not count, only the way past the walls.
        leap = 0;
        for (const Vec3& corner : c.way) walk_to(corner);
        run(3);
        EXPECT_LT(away(), 3.2f) << dog->position().x << ' ' << dog->position().z;
        // Half a metre in a sixtieth of a second would be 30 metres a second, so a dog that is put
        // past a wall is caught.
        EXPECT_LT(leap, 0.5f);
    }
}

TEST_F(Course, keeps_up_with_whoever_runs) {
    walk_to({0, 0, 70}, 7.3f);
    // It may fall behind during the 68 metre run, but must catch up in the six seconds after.
    EXPECT_LT(away(), 17);
    EXPECT_LT(leap, 0.5f);
    run(6);
    EXPECT_LT(away(), 3.2f);
    // Nor may it end up standing in the person.
    EXPECT_GT(away(), 0.7f);
}

TEST_F(Course, climbs_a_step_but_no_wall) {
    for (const auto& [height, climbs] : {std::pair(0.35f, true), std::pair(0.4f, false)}) {
        SCOPED_TRACE(height);
        things->clear_bodies();
        things->add_body(box_shape({200, 1, 200}), {.position = {0, -0.5f, 0}});
        // The middle at half the height puts the top at exactly that height. The block reaches
        // from z = 4 to 14, so the person at 8 stands on it.
        wall({0, height / 2, 9}, {60, height, 10});
        person->set_position({0, 0, 2});
        dog->set_position({0, 0.05f, 0});
        dog->set_mode(FarmPet::Mode::follow, true);
        run(0.5f);
        person->set_position({0, height, 8});
        float highest = 0;
        for (int i = 0; i < 40; ++i) {
            run(0.1f);
            // The highest point is kept, so climbing up and coming down again still counts as a
            // climb.
            highest = std::max(highest, dog->position().y);
        }
        // The limit lies between the two heights: 0.35 must be climbed and 0.4 must not.
        EXPECT_EQ(highest > height - 0.05f, climbs) << highest << " at " << dog->position().z << ' ' << dog->doing();
    }
}

TEST_F(Course, once_the_server_says_where_it_is_it_goes_nowhere_else) {
    dog->take_place({6, 0, 0}, false);
    run(3);
    EXPECT_LT(glm::distance(dog->position(), Vec3(6, 0, 0)), 0.8f);
    // The dog was told to follow in SetUp(), but a place from the server outranks that, even when
    // the person walks off.
    walk_to({0, 0, 20});
    run(2);
    EXPECT_LT(glm::distance(dog->position(), Vec3(6, 0, 0)), 0.8f);
    dog->take_place({6, 0, 30}, false);  // too far to be walked
    // A tenth of a second is far too short to run 30 metres, so the dog has to be set there
    // directly.
    run(0.1f);
    EXPECT_LT(glm::distance(dog->position(), Vec3(6, 0, 30)), 0.8f);
    // A place that is not a number must not get into the dog's position.
    dog->take_place({NAN, 0, 1}, false);
    run(0.1f);
    EXPECT_TRUE(finite(dog->position()));
}

TEST_F(Course, in_deep_water_it_swims_whatever_it_is_told) {
    auto* lake = world->add<Lake>();
    run(3);
    // Each order would be obeyed on land. Here the dog keeps afloat at 1.5, half a metre under the
    // surface.
    for (const auto order : {&FarmPet::sit, &FarmPet::sleep, &FarmPet::give_paw}) {
        (dog->*order)();
        run(1);
        EXPECT_EQ(dog->doing(), "waits");
        EXPECT_NEAR(dog->position().y, 1.5f, 0.05f);
    }
    lake->free();
    // Gives the dog time to get out of its swimming state once the water is gone. The order to sit
    // then shows at once, without another frame.
    run(2);
    dog->sit();
    EXPECT_EQ(dog->doing(), "sits");
}
