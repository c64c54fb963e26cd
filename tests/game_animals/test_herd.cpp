/*
 * Moves herds through long stretches of simulated time and checks them after each step, not just
 * at the end. fill() sets up a crowded pen, then the tests call advance() for one animal after
 * another and look at its place. They cover a full pen with a visitor, a car that drives in, and a
 * single hen without a pen.
 */
#include "game/animals/herd.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// Two to a cell, as the server lets players put them.
std::vector<int> fill(Herd& herd, Id animal, const Rect& pen, int count) {
    const bool hen = animal == id("animal_hen");
    const float nose = hen ? 0.24f : 1.01f, tail = hen ? 0.24f : 0.72f, half = hen ? 0.12f : 0.33f;
    // At least two columns, even in a narrow pen: 4 / 2.5 gives 1 and is raised to 2.
    const int columns = std::max(static_cast<int>(pen.w / 2.5f), 2);
    std::vector<int> places;
    for (int i = 0; i < count; ++i) {
        // i / 2 numbers the cells, so two animals share each. With two columns, i = 5 is in cell
        // 2: column 0, row 1.
        const Vec2 cell{pen.x + 0.6f + 2.5f * static_cast<float>(i / 2 % columns),
                        pen.y + 1.05f + 2.5f * static_cast<float>(i / 2 / columns)};
        const Vec2 at = cell + (i % 2 ? Vec2(0.38f, 0.22f) : Vec2(0, 0));
        places.push_back(herd.add({.gait = &gait_of(animal), .at = at, .home = at, .pen = pen, .nose = nose, .tail = tail, .half = half}));
    }
    return places;
}

}  // namespace

TEST(Herd, an_hour_in_a_full_pen_and_nobody_stands_in_another) {
    const struct {
        Id animal;
        int count;
        Rect pen;
    } PENS[] = {{id("animal_cow"), 12, {-3.05f, -6, 6.1f, 8.4f}},    // a barn with its yard
                {id("animal_cow"), 8, {-3.05f, -3.5f, 6.1f, 5.9f}},  // something grows in the yard
                {id("animal_hen"), 8, {-2, -2.3f, 4, 4.3f}}};
    for (const auto& pen : PENS) {
        Herd herd(1);
        // Someone stands still in the pen, halfway across and one metre in from its edge, and
        // takes up room.
        herd.visitors = {{{pen.pen.x + pen.pen.w / 2, pen.pen.y + 1}, {0, 1}, {0.3f, 0.3f}, {0, 1}, 0, false}};
        const std::vector<int> all = fill(herd, pen.animal, pen.pen, pen.count);
        float least = 99, walked = 0;
        for (int step = 0; step < 3600 * 15; ++step)
            for (const int one : all) {
                const Vec2 before = herd.member(one).at;
                herd.advance(one, 1 / 15.0f);
                const Herd::Member& now = herd.member(one);
                walked += glm::distance(now.at, before);
                // At 15 steps a second this allows 1.5 metres a second, so a jump out of a tight
                // spot fails.
                ASSERT_LT(glm::distance(now.at, before), 0.1f);
                least = std::min(least, herd.room_at(one, {now.at, now.yaw}));
            }
        // Room may fall a little below zero in such a crowd, but not beyond this.
        EXPECT_GT(least, -0.21f) << pen.animal.text();
        // Animals that merely stood still would pass the checks above, so they must also get
        // about.
        EXPECT_GT(walked / static_cast<float>(pen.count), 40) << pen.animal.text();  // metres each
    }
}

TEST(Herd, makes_way_for_a_car_that_drives_into_its_barn) {
    const Rect pen{-3.05f, -6, 6.1f, 8.4f};
    const float half = 0.33f, speed = 6, step_s = 1 / 30.0f;
    Herd herd(1);
    const std::vector<int> all = fill(herd, id("animal_cow"), pen, 5);
    // Each step is 6 / 30 = 0.2 metres. The car stops at -1, but z runs on to 20, which leaves
    // about 105 steps with it parked among the cows.
    for (float z = -30; z < 20; z += speed * step_s) {  // in as far as the wall, where it stays
        const bool drives = z < -1;
        const Comer car{{0, std::min(z, -1.0f)}, {0, 1}, {0.9f, 2.2f}, {0, 1}, drives ? speed : 0, true};
        herd.visitors = {car};
        for (const int one : all) {
            herd.advance(one, step_s);
            const Herd::Member& cow = herd.member(one);
            // Half the cow's half width is kept as a margin around its middle.
            ASSERT_FALSE(car.holds(cow.at, cow.at, half / 2)) << z;
            // Making way must not push a cow out through the side walls.
            ASSERT_LT(std::abs(cow.at.x), pen.w / 2) << z;
        }
    }
}

TEST(Herd, without_a_pen_it_stays_about_its_place) {
    Herd herd(5);
    const int hen = herd.add({.gait = &gait_of(id("animal_hen")), .at = {3, 4}, .home = {3, 4}});
    float farthest = 0;
    for (int step = 0; step < 20000; ++step) {
        herd.advance(hen, 0.05f);
        farthest = std::max(farthest, glm::distance(herd.member(hen).at, Vec2(3, 4)));
    }
    EXPECT_LE(farthest, 0.43f);
    // The lower bound shows that the hen does wander and uses most of the room it has.
    EXPECT_GT(farthest, 0.3f);
}
