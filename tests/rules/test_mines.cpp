#include "rules/mines.h"

#include <gtest/gtest.h>

#include <cmath>

// Players' tunnels are kept by cell numbers: whoever changes a hill moves them. These sums change with the least of it.
TEST(Mines, TheHillsStayAsTheyWereMade) {
    const struct {
        const char* cave_id;
        Vec3 corner;
        uint32_t sum;
    } hills[] = {{"Cave_04", {-1308, 6, -644}, 3403836861u},
                 {"Cave_05", {-1366, 6, -663}, 1525269008u},
                 {"Cave_07", {-1366, 6, -725}, 757307563u},
                 {"Cave_08", {-1308, 6, -744}, 3579756090u}};
    for (const auto& h : hills) {
        const Mines::Hill* hill = Mines::hill(h.cave_id);
        ASSERT_TRUE(hill) << h.cave_id;
        EXPECT_EQ(hill->corner, h.corner);
        uint32_t sum = 2166136261u;
        for (int cell = 0; cell < Mines::CELLS; ++cell) sum = (sum ^ (Mines::diggable(*hill, cell) ? 1 : 2)) * 16777619u;
        EXPECT_EQ(sum, h.sum) << h.cave_id;
    }
}

// Each boulder can be walked up to, and none stands in a way into the rock.
TEST(Mines, BouldersStandFree) {
    EXPECT_EQ(Mines::boulders().size(), 24u);
    for (const Mines::Boulder& boulder : Mines::boulders()) {
        EXPECT_LT(glm::distance(boulder.place, Mines::YARD), Mines::YARD_RADIUS);
        for (const Mines::Hill& hill : Mines::hills()) {
            EXPECT_FALSE(Mines::contains(hill, boulder.place)) << boulder.anchor;
            for (const Mines::Tunnel& tunnel : hill.tunnels) {
                const Vec2 on = Vec2(boulder.place.x - hill.corner.x, boulder.place.z - hill.corner.z) - tunnel.from;
                const bool before_it = glm::dot(on, tunnel.way) > 0 &&
                    std::fabs(on.x * tunnel.way.y - on.y * tunnel.way.x) < tunnel.half_width;
                EXPECT_FALSE(before_it && glm::length(on) < tunnel.length + 5) << boulder.anchor;
            }
        }
    }
}

TEST(Mines, NothingIsDugFromNowhere) {
    for (const Vec3 point : {Vec3(0), Vec3(1e30f), Vec3(NAN), Mines::YARD})
        for (const Mines::Hill& hill : Mines::hills()) EXPECT_TRUE(Mines::cells_of_blow(hill, point).empty());
}
