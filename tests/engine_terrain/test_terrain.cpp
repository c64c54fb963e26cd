/*
 * Tests the ground in the packaged terrain_data folder: heights at and between samples, the
 * triangles of chunk meshes from fine to coarse, and the reading of damaged region files. The
 * heights and meshes come from a Terrain that has loaded the folder, while damage is tried on the
 * text of one region.
 */
#include "base/files.h"
#include "base/random.h"
#include "engine/terrain/chunk_mesh.h"

#include <gtest/gtest.h>

TEST(terrain, heights_of_the_packaged_ground) {
    Terrain terrain;
    // NaN stands for no ground: nothing loaded, a point outside, or a coordinate that is itself
    // NaN.
    EXPECT_TRUE(std::isnan(terrain.height(0, 0)));
    ASSERT_EQ(terrain.load_folder("terrain_data"), 16);
    EXPECT_EQ(terrain.height(0, 0), 6);
    EXPECT_EQ(terrain.height(-600.3f, 512.7f), 6) << "plots lie level";
    EXPECT_GT(terrain.height(1200, 1300), 40) << "a mountain";
    EXPECT_TRUE(std::isnan(terrain.height(2050, 0)));
    EXPECT_TRUE(std::isnan(terrain.height(NAN, 0)));
    // Between samples the ground goes straight.
    const float a = terrain.height(1200, 1300), b = terrain.height(1204, 1300);
    // The two samples are 4 apart, so 1201 lies a quarter of the way from a to b.
    EXPECT_NEAR(terrain.height(1201, 1300), a + (b - a) / 4, 1e-3);
    EXPECT_FALSE(terrain.foliage_kinds().empty());
}

TEST(terrain, chunks_cover_their_square_at_every_level) {
    Terrain terrain;
    terrain.load_folder("terrain_data");
    for (const IVec2 chunk : {IVec2(16, 16), IVec2(25, 26), IVec2(0, 31), IVec2(12, 33)}) {
        const ChunkGrid grid = chunk_grid(terrain, chunk);
        // Starts above any real count, so that the first level passes and each later one must have
        // fewer triangles.
        int finer = 1 << 30;
        for (const MeshPtr& level : chunk_levels(grid, {}, {})) {
            EXPECT_LT(level->triangles(), finer);
            finer = level->triangles();
            double area = 0;
            for (size_t i = 0; i < level->indices.size(); i += 3) {
                const Vec3 a = level->positions[level->indices[i]], b = level->positions[level->indices[i + 1]],
                           c = level->positions[level->indices[i + 2]];
                // The y of the cross product is twice the triangle's area seen from above. The
                // halves must add up to 128 * 128 = 16384, so a hole shows as a shortfall.
                const float up = glm::cross(b - a, c - a).y;
                EXPECT_GT(up, -1e-2) << "seen from above";
                area += up / 2;
            }
            EXPECT_NEAR(area, 128 * 128, 1);
        }
    }
}

TEST(terrain, damaged_regions) {
    const std::string good = read_file(data_path("terrain_data/region_1_1.res")).value_or("");
    TerrainRegion region;
    ASSERT_EQ(Terrain::read_region(good, region), "");
    // A fixed seed makes a failure repeat.
    Random random(3);
    for (int i = 0; i < 300; ++i) {
        // Every third text is also cut at a random length. Odd rounds then damage only the first
        // 40 bytes, even ones any byte.
        std::string bad = good.substr(0, i % 3 ? good.size() : random.next() % good.size());
        for (int k = 0; k <= i % 4 && !bad.empty(); ++k)
            bad[random.next() % std::min<size_t>(bad.size(), i % 2 ? 40 : bad.size())] = static_cast<char>(random.next());
        // Damage may go unnoticed, but a region that is accepted must hold finite heights.
        if (Terrain::read_region(bad, region).empty()) {
            for (float h : region.heights) ASSERT_TRUE(finite(h));
        }
    }
}
