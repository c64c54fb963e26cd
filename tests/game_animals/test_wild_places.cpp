/*
 * Holds the drawing of wild herds to two promises: the same result on each platform, and places on
 * land that beasts may use. The home-made sine is compared with the library's, then herds are
 * drawn over an invented landscape and their places checked, with the same seed and with another.
 */
#include "game/animals/wild_places.h"
#include "rules/map.h"

#include <gtest/gtest.h>

#include <cmath>

// Desktop and browser must agree to the last digit, so nothing of the platform's own mathematics is asked.
TEST(WildPlaces, one_sine_for_all) {
    for (float angle = -20; angle < 20; angle += 0.0137f) EXPECT_NEAR(WildPlaces::same_sine(angle), std::sin(angle), 2e-6f) << angle;
}

TEST(WildPlaces, herds_live_on_dry_land_beyond_the_farms) {
    // East of x = 1000 the ground is 70 high, west of -1500 it has no height (NAN). Between them
    // it rises with the distance from z = 0: z = 300 gives 6 + 3 = 9.
    GroundHeight hills = [](float x, float z) { return x > 1000 ? 70.0f : x < -1500 ? NAN : 6 + std::fabs(z) * 0.01f; };
    const std::vector<WildPlace> herds = WildPlaces::draw(42, hills);
    EXPECT_GT(herds.size(), 150u);
    for (const WildPlace& beast : herds) {
        EXPECT_TRUE(WildPlaces::allowed(beast.at, hills)) << beast.at.x << ' ' << beast.at.z;
        EXPECT_LT(glm::distance(beast.at, beast.home), 19);
        EXPECT_LT(beast.at.x, 1000);
    }
    const std::vector<WildPlace> again = WildPlaces::draw(42, hills), other = WildPlaces::draw(43, hills);
    ASSERT_EQ(again.size(), herds.size());
    for (size_t i = 0; i < herds.size(); ++i) EXPECT_EQ(again[i].at, herds[i].at);
    EXPECT_NE(other.front().at, herds.front().at);
}
