/*
 * Runs the wild animals for minutes of game time and counts what goes wrong, first with a player
 * standing at their homes, then with a car driven through them. Both tests keep a copy of the
 * places from before a pass and compare it with the live list afterwards, so that a new collision
 * can be told from an old one. A few mishaps are allowed, and a least amount of walking or of
 * meetings proves that something happened at all.
 */
#include "tests/game_animals/wild_world.h"

#include "base/flat.h"
#include "engine/physics/physics_world.h"
#include "game/vehicles/farm_vehicle.h"

#include <gtest/gtest.h>

TEST(Wildlife, herds_roam_without_walking_through_trees_or_each_other) {
    constexpr float STEP_S = 1.0f / 30, SEEN_M = 35, BODY_M = 0.5f;
    any_chance() = Random(7);
    WildWorld world(STEP_S);
    ASSERT_EQ(world.scene->failure(), "");

    // Probes a small ball one metre above the animal's place, against LAYER_FADES alone, so the
    // ground under it doesn't count.
    const auto in_trunk = [&](const Vec3& at) { return PhysicsWorld::of(*world.scene).touches(at + Vec3(0, 1, 0), 0.1f, {LAYER_FADES}); };
    int met = 0;
    float walked = 0;
    const std::vector<Wildlife::Beast>& beasts = world.wildlife->beasts();
    // herd is an index into the beasts, not a herd's number. With 200 beasts the step is 16, which
    // gives 13 starting places.
    for (size_t herd = 0; herd < beasts.size(); herd += beasts.size() / 12) {
        world.player->set_position(beasts[herd].place.home);
        for (float t = 0; t < 90; t += STEP_S) {
            std::vector<Vec3> before;
            // beasts refers to the live list, which pass() changes, hence the copy.
            for (const Wildlife::Beast& beast : beasts) before.push_back(beast.place.at);
            world.pass();
            for (size_t i = 0; i < beasts.size(); ++i) {
                const Vec3& at = beasts[i].place.at;
                if (!beasts[i].figure || flat_distance(at, world.player->position()) > SEEN_M) continue;
                walked += flat_distance(at, before[i]);
                met += in_trunk(at) && !in_trunk(before[i]);  // the herds' places are drawn without regard to trees
                for (size_t k = 0; k < i; ++k)
                    met += beasts[k].figure && flat_distance(beasts[k].place.at, at) < BODY_M &&
                        flat_distance(before[k], before[i]) >= BODY_M;
            }
        }
    }
    EXPECT_LE(met, 1);  // whoever was drawn into a tree may leave it through the next one
    EXPECT_GT(walked, 1000);
}

// Through the middle of each herd: all but few get away by themselves. A car that is there all at once pushes them aside.
TEST(Wildlife, shies_away_from_a_car_that_comes) {
    constexpr float STEP_S = 1.0f / 30, FROM_M = 60, SPEED = 12;
    any_chance() = Random(7);
    WildWorld world(STEP_S);
    ASSERT_EQ(world.scene->failure(), "");
    auto* car = world.scene->add<FarmVehicle>(FarmVehicle::Use::others);
    ASSERT_TRUE(car->setup(id("car_06")));
    const Vec3 half = car->rig().def.collision_size / 2.0f;

    const std::vector<Wildlife::Beast>& beasts = world.wildlife->beasts();
    // The car stands at yaw 0, so its box lies along the axes and half sizes are enough. The
    // animal is tried at its middle and at 0.7 of its half length to the front and back.
    const auto in_car = [&](const Wildlife::Beast& beast) {
        const auto has = [&](float part) {
            const Vec3 nose(std::sin(beast.yaw), 0, std::cos(beast.yaw));
            const Vec3 off = beast.place.at + nose * (part * beast.half_m) - car->position();
            return std::abs(off.x) < half.x && std::abs(off.z) < half.z;
        };
        return beast.figure && (has(-0.7f) || has(0) || has(0.7f));
    };

    int met = 0, shoved = 0;
    for (size_t herd = 0; herd < beasts.size(); herd += beasts.size() / 12) {
        const Vec3 home = beasts[herd].place.home;
        world.player->set_position(home + Vec3(0, 0, -FROM_M));
        car->stand_at(world.player->position(), 0);
        for (int i = 0; i < 90; ++i) world.pass();
        // 12 m/s at 30 passes a second is 0.4 m a pass: the 120 m take about 300 passes.
        for (float along = -FROM_M; along < FROM_M; along += SPEED * STEP_S) {
            const Vec3 place = home + Vec3(0, 0, along);
            car->stand_at(place, 0);
            car->show_remote(STEP_S, SPEED, 0, 1, {.driven = true});
            world.player->set_position(place);
            std::vector<Vec3> before;
            for (const Wildlife::Beast& beast : beasts) before.push_back(beast.place.at);
            world.pass();
            for (size_t i = 0; i < beasts.size(); ++i) {
                const Wildlife::Beast& beast = beasts[i];
                if (!beast.figure || flat_distance(beast.place.at, place) > 10) continue;
                ++met;
                // More than a third of a metre in one pass is faster than 10 m/s, which counts as
                // pushed, not run.
                shoved += flat_distance(before[i], beast.place.at) > 10 * STEP_S;
                EXPECT_FALSE(in_car(beast)) << i;
            }
        }
        world.player->set_position(home);
        for (size_t i = herd; i < std::min(herd + 4, beasts.size()); ++i) {
            // Set down almost on top of the animal, which has this one pass to be out of the box.
            car->stand_at(beasts[i].place.at + Vec3(0.3f, 0, 0.2f), 0);
            world.pass();
            EXPECT_FALSE(in_car(beasts[i])) << i;
        }
    }
    EXPECT_GT(met, 500);
    EXPECT_LE(shoved, 3);
}
