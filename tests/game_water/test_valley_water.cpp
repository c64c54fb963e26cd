// The valley's water as it is drawn: one surface over every wet spot, as high as the question for water says.
#include "base/random.h"
#include "engine/scene/scene_tree.h"
#include "game/common/ground.h"
#include "game/water/decor_waterfall.h"
#include "game/water/water_lake.h"
#include "game/water/water_mesh.h"
#include "game/water/world_waterfall.h"

#include <gtest/gtest.h>
#include <map>

namespace {

// Builds the scene the drawn water needs: terrain data read from the terrain_data folder, shared
// between this struct and the TerrainView, and the lake node. The scene belongs to the tree once
// set_scene has taken it, so the plain pointer in water is good as long as the tree keeps that
// scene.
struct Valley {
    Valley() {
        auto scene = std::make_unique<World3D>("World");
        ground->load_folder("terrain_data");
        scene->add<TerrainView>("Terrain")->share(ground);
        water = scene->add<WaterLake>();
        tree.set_scene(std::move(scene));
        // Frames have to pass before shapes() or a question for the water is asked; a test that
        // builds a Valley may ask at once.
        for (int i = 0; i < 3; ++i) tree.run_frame(STEP_S);
    }
    std::vector<WaterShape> shapes() const {
        std::vector<WaterShape> all;
        // A cast to a reference throws when a child is no Lake, so a stranger among the children
        // fails the test instead of being left out.
        for (Node* node : water->children()) all.push_back(dynamic_cast<Lake&>(*node).shape());
        return all;
    }
    SceneTree tree;
    std::shared_ptr<Terrain> ground = std::make_shared<Terrain>();
    WaterLake* water = nullptr;
};

// How high each triangle lies over the point.
void add_heights(const MeshData& mesh, Vec2 at, std::vector<float>& heights) {
    for (size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
        const Vec3 &a = mesh.positions[mesh.indices[i]], &b = mesh.positions[mesh.indices[i + 1]], &c = mesh.positions[mesh.indices[i + 2]];
        // Tells on which side of the edge p to q the point lies, seen from above; at.y holds the
        // world's z. With a (0, 0), b (0, 1), c (1, 0) as x and z and the point (0.25, 0.25) the
        // three results are 0.25, 0.5 and 0.25, so it is inside. A triangle wound the other way
        // gives negative results and is not counted.
        const auto side = [&](const Vec3& p, const Vec3& q) { return (q.z - p.z) * (at.x - p.x) - (q.x - p.x) * (at.y - p.z); };
        // The mean of the corners stands for the height at the point. On a sloping triangle that
        // is slightly off, which the 0.03 tolerance of the caller has to cover.
        if (side(a, b) >= 0 && side(b, c) >= 0 && side(c, a) >= 0) heights.push_back((a.y + b.y + c.y) / 3);
    }
}

}  // namespace

TEST(ValleyWater, one_surface_covers_every_wet_spot) {
    Valley valley;
    const std::vector<WaterShape> shapes = valley.shapes();
    ASSERT_EQ(shapes.size(), 3u);
    const struct {
        const char* name;
        Vec2 low, high;
    } areas[] = {{"pond and spring", {0, -300}, {130, -160}},
                 {"river's bend", {170, -760}, {300, -640}},
                 {"mouth and lake", {940, -1060}, {1200, -880}}};
    // A fixed start gives the same points in each run. The areas draw from it in turn, so a new
    // area put in front moves the points of those behind it.
    Random draws(3);
    for (const auto& area : areas) {
        std::vector<std::pair<Vec2, MeshPtr>> tiles;
        // Tries each water as the owner of each tile that touches the area. Rounding the low
        // corner down takes in the tile the area begins in, and a null mesh means this water has
        // nothing to draw there.
        for (size_t own = 0; own < shapes.size(); ++own)
            for (float z = std::floor(area.low.y / WATER_TILE_M); z * WATER_TILE_M < area.high.y; ++z)
                for (float x = std::floor(area.low.x / WATER_TILE_M); x * WATER_TILE_M < area.high.x; ++x)
                    if (MeshPtr mesh = water_tile(*valley.ground, shapes, own, {x, z}, {}, {}))
                        tiles.emplace_back(Vec2(x, z) * WATER_TILE_M, std::move(mesh));
        // Where two waters meet, one does not look between them.
        std::map<std::pair<float, float>, float> levels;
        for (const auto& [corner, mesh] : tiles)
            for (const Vec3& point : mesh->positions) {
                const Vec2 at = corner + Vec2(point.x, point.z);
                // The first mesh to reach a spot sets its level and later ones are measured
                // against it. Only points with exactly equal coordinates meet in the map.
                const float level = levels.try_emplace({at.x, at.y}, point.y).first->second;
                EXPECT_NEAR(point.y, level, 0.001f) << area.name << " at " << at.x << ", " << at.y;
            }
        int wet = 0;
        for (int i = 0; i < 400; ++i) {
            const Vec3 at(draws.range(area.low.x, area.high.x), 0, draws.range(area.low.y, area.high.y));
            const float surface = farm_water_query::sample_surface_y(valley.water, at);
            // Not a number means no water here. Under 5 cm of depth the spot counts as shore and
            // is left out.
            if (std::isnan(surface) || surface - valley.ground->height(at.x, at.z) < 0.05f) continue;
            ++wet;
            std::vector<float> heights;
            for (const auto& [corner, mesh] : tiles) add_heights(*mesh, Vec2(at.x, at.z) - corner, heights);
            // None would be a hole in the surface, two would be waters drawn over each other.
            ASSERT_EQ(heights.size(), 1u) << area.name << " at " << at.x << ", " << at.z;
            EXPECT_NEAR(heights[0], surface, 0.03f) << area.name << " at " << at.x << ", " << at.z;
        }
        // Without this an area where all 400 points were skipped would pass.
        EXPECT_GT(wet, 50) << area.name;
    }
}

TEST(ValleyWater, a_fall_ends_on_the_water_wherever_its_lip_is_moved) {
    Valley valley;
    auto* fall = valley.water->parent()->add<WorldWaterfallFx>(WorldWaterfall{});
    for (const float lip : {12.0f, 20.0f}) {
        fall->set_world_position({1200, lip, -1000});
        valley.tree.run_frame(STEP_S);
        // The curve is measured from the fall's own position, so the lip's height is added to get
        // the world height of its end.
        EXPECT_NEAR(lip + fall->curve_points().back().y, farm_water_query::sample_surface_y(fall, {1200, 0, -1000}), 0.001f);
    }
}

TEST(ValleyWater, spouts_beside_each_other_fall_each_for_itself) {
    const std::pair<const char*, int> cases[] = {{"building_decor_yd_waterfall_01", 1}, {"building_decor_yd_waterfall_03", 3}};
    for (const auto& [building, falls] : cases) {
        const DecorWaterfall* how = decor_waterfall_preset(Id::of(building));
        ASSERT_TRUE(how) << building;
        const DecorWaterfallFx fx(*how);
        int ribbons = 0;
        // Ribbons are known by the start of their names; each match adds one, so renaming these
        // children breaks the count.
        for (const Node* child : fx.children()) ribbons += child->name().starts_with("Ribbon");
        EXPECT_EQ(ribbons, falls) << building;
    }
}
