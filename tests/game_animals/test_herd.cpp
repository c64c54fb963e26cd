#include "game/animals/herd.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// Two to a cell, as the server lets players put them.
std::vector<int> fill(Herd& herd, Id animal, float length, const Rect& pen, int count) {
    std::vector<int> places;
    for (int i = 0; i < count; ++i) {
        const Vec2 cell{pen.x + 1.05f + 2.5f * static_cast<float>(i / 2 % 3), pen.y + 1.05f + 2.5f * static_cast<float>(i / 6)};
        const Vec2 at = cell + (i % 2 ? Vec2(0.38f, 0.22f) : Vec2(0, 0));
        places.push_back(herd.add({.gait = &gait_of(animal), .at = at, .home = at, .pen = pen, .length = length}));
    }
    return places;
}

float closest(const Herd& herd, const std::vector<int>& places) {
    float least = 99;
    for (size_t a = 0; a < places.size(); ++a)
        for (size_t b = 0; b < a; ++b) least = std::min(least, glm::distance(herd.member(places[a]).at, herd.member(places[b]).at));
    return least;
}

}  // namespace

TEST(Herd, an_hour_in_a_full_pen) {
    for (const uint64_t seed : {1, 2, 3}) {
        Herd herd(seed);
        const Rect pen{-3.55f, -6, 7.1f, 9.6f};
        const std::vector<int> cows = fill(herd, id("animal_cow"), 2.4f, pen, 12);
        float least = 99, walked = 0;
        for (int step = 0; step < 3600 * 15; ++step) {
            for (const int cow : cows) {
                const Vec2 before = herd.member(cow).at;
                herd.advance(cow, 1 / 15.0f);
                const Vec2 at = herd.member(cow).at;
                walked += glm::distance(at, before);
                ASSERT_LT(glm::distance(at, before), 0.1f);
                ASSERT_TRUE(pen.contains(at)) << at.x << ' ' << at.y;
            }
            if (step >= 60 * 15) least = std::min(least, closest(herd, cows));
        }
        EXPECT_GT(least, 0.6f);
        EXPECT_GT(walked / 12, 100);  // metres each
    }
}

TEST(Herd, without_a_pen_it_stays_about_its_place) {
    Herd herd(5);
    const int hen = herd.add({.gait = &gait_of(id("animal_hen")), .at = {3, 4}, .home = {3, 4}, .length = 0.4f});
    float farthest = 0;
    for (int step = 0; step < 20000; ++step) {
        herd.advance(hen, 0.05f);
        farthest = std::max(farthest, glm::distance(herd.member(hen).at, Vec2(3, 4)));
    }
    EXPECT_LE(farthest, 0.43f);
    EXPECT_GT(farthest, 0.3f);
}
