/*
 * Asks for water at a point and checks the answer on two overlapping round basins, on a cave laid
 * over them and, with no node given, on the map alone. The basins and the cave join the scene
 * groups "farm_water" and "caves", and a query is handed a node of that scene and a point. The
 * terrain has two heights, so that one point lies under water level and yet below the ground.
 */
#include "engine/scene/scene_tree.h"
#include "game/common/caves.h"
#include "game/common/farm_water_query.h"
#include "game/common/ground.h"

#include <gtest/gtest.h>

namespace {

// Level water in a disc round the world's origin, wherever the node itself stands. Beyond the
// reach the surface is NAN, which stands for no water here.
class Basin : public Node, public WaterSurface {
public:
    Basin(float level, float reach) : level(level), reach(reach) { join(id("farm_water")); }
    float sample_surface_y(const Vec3& at) const override { return std::hypot(at.x, at.z) <= reach ? level : NAN; }
    float level, reach;
};

// All that lies east of x = 8 counts as inside the hill, at whatever height.
class Hill : public Node, public Caves {
public:
    Hill() { join(id("caves")); }
    bool contains_world_point(const Vec3& point) const override { return point.x > 8; }
};

// Two basins in ground that lies 4 m high and, west of them, 7 m.
struct Valley {
    Valley() {
        auto ground = std::make_shared<Terrain>();
        for (const int x : {1, 2}) {
            TerrainRegion region{x, 2, std::vector<float>(256 * 256, x == 1 ? 7.0f : 4.0f), std::vector<uint32_t>(256 * 256), {}};
            ground->add(std::move(region));
        }
        // The pointer is taken before the move, since the tree owns the scene afterwards and the
        // local one is empty.
        auto scene = std::make_unique<TerrainView>("World");
        scene->share(ground);
        world = scene.get();
        scene->add<Basin>(5.0f, 10.0f);
        scene->add<Basin>(6.0f, 5.0f);
        tree.set_scene(std::move(scene));
        tree.run_frame(0);
    }
    SceneTree tree;
    Node* world = nullptr;
};

}  // namespace

TEST(FarmWaterQuery, answers_for_feet) {
    Valley valley;
    const struct {
        Vec3 at;
        bool in_water;
        float surface, depth;
    } cases[] = {
        {{9, 4, 1}, true, 5, 0.92f},      // the wide one
        {{2, 4, 1}, true, 6, 1.92f},      // the higher of two
        {{9, 5.12f, 1}, true, 5, -0.2f},  // a splash above it
        {{9, 5.15f, 1}, false, 5, 0},     // on a plank
        {{12, 4, 1}, false, NAN, 0},      // beyond
        {{-5, 4, 1}, false, NAN, 0},      // below ground that lies higher than the water
    };
    // Depth is the surface less the height of the feet less 0.08: 5 - 4 - 0.08 = 0.92, and 5 -
    // 5.12 - 0.08 = -0.2 still counts as in water. At 5.15 it would be -0.23, which is too high
    // above, so the answer is dry with depth 0, though the surface is still told.
    for (const auto& c : cases) {
        const MC::WaterQuery water = farm_water_query::query_at(valley.world, c.at);
        EXPECT_EQ(water.in_water, c.in_water) << c.at.x << ", " << c.at.y;
        EXPECT_NEAR(water.depth, c.depth, 1e-4f) << c.at.x << ", " << c.at.y;
        const float surface = farm_water_query::sample_surface_y(valley.world, c.at);
        // NAN equals nothing, itself included, so a missing surface needs a check of its own.
        if (std::isnan(c.surface)) EXPECT_TRUE(std::isnan(surface)) << c.at.x;
        else EXPECT_FLOAT_EQ(surface, c.surface) << c.at.x;
    }
    // The same point was 0.92 m deep in the first case; now x = 9 lies within the hill, and the
    // cave takes the water away.
    valley.world->add<Hill>();
    EXPECT_FALSE(farm_water_query::query_at(valley.world, {9, 4, 1}).in_water);
    EXPECT_TRUE(std::isnan(farm_water_query::sample_surface_y(valley.world, {9, 4, 1})));
}

// Before any lake stands, and for whoever has no node at hand.
TEST(FarmWaterQuery, falls_back_on_the_map) {
    // With a null node there is no scene to search, and still the lake is found by its place.
    const Vec3 lake{1200, 3, -1000};
    EXPECT_EQ(farm_water_query::query_at(nullptr, lake).kind, MC::WaterKind::lake);
    EXPECT_FALSE(farm_water_query::query_at(nullptr, {0, 6, 0}).in_water);
}
