/*
 * Checks the geometry of the map: where farm slots lie, how they are named by the compass, where
 * water and terrain count, and how a slot is divided into cells. A slot number turns into a grid
 * position and then into a world centre, and the tests also follow that path back. Cells are
 * measured from the centre of their slot, so the two grids meet in world_to_cell. Heights matter
 * for water, terrain and walls, but not for finding a slot or a cell.
 */
#include <gtest/gtest.h>

#include "rules/map.h"
#include "rules/plot_grid.h"
#include "tests/tables.h"

TEST(Map, slotsLieInFourQuadrantsAroundTheTown) {
    const struct {
        int id;
        Vec3 center;
    } cases[] = {
        {0, {322, 0, 322}},   {4, {658, 0, 322}},   {5, {-322, 0, 322}},   {9, {-658, 0, 322}},
        {37, {-490, 0, 574}}, {50, {322, 0, -322}}, {55, {-322, 0, -322}}, {99, {-658, 0, -658}},
    };
    for (const auto& c : cases) {
        // Ten slots make a row: 37 is gx 7, gy 3. Positions 0 to 4 run outwards on the positive
        // side in steps of 84 and 5 to 9 on the negative side, so gx 7 lies at −(322 + 2 × 84) =
        // −490.
        const MC::GridPos grid = MC::id_to_grid(c.id);
        EXPECT_EQ(MC::slot_id(grid.gx, grid.gy), c.id);
        EXPECT_EQ(MC::slot_to_world(grid.gx, grid.gy), c.center) << c.id;
        // The point lies on a corner, 36 from the centre both ways, and still belongs to the slot;
        // its height of 500 is ignored.
        EXPECT_EQ(MC::slot_at_world(c.center + Vec3(-36, 500, 36)), c.id);
    }
    EXPECT_EQ(MC::slot_at_world({0, 0, 0}), -1);
    EXPECT_EQ(MC::slot_at_world({285.6f, 0, 322}), -1);
    EXPECT_EQ(MC::slot_at_world({364, 0, 322}), -1) << "a street";
    // The margin widens the slot on each side, with the edge included: 322 + 36 + 2.5 = 360.5 is
    // the last x that counts.
    EXPECT_EQ(MC::slot_at_world({360.5f, 0, 322}, 2.5f), 0);
    EXPECT_EQ(MC::slot_at_world({360.75f, 0, 322}, 2.5f), -1);
}

// One stands in the town and turns to a farm: the compass and the name of its quarter agree, and right of north is east.
TEST(Map, quartersAreCalledAsTheCompassSays) {
    const Tables texts;
    const struct {
        int slot;
        float compass_deg;
        // The quarters carry Spanish letters, in which O (oeste) is west.
        const char* quarter;
    } cases[] = {{0, -45, "NO"}, {5, 45, "NE"}, {50, -135, "SO"}, {55, 135, "SE"}};
    for (const auto& c : cases) {
        const MC::GridPos grid = MC::id_to_grid(c.slot);
        EXPECT_FLOAT_EQ(MC::compass_deg(MC::slot_to_world(grid.gx, grid.gy)), c.compass_deg) << c.slot;
        EXPECT_TRUE(MC::quadrant_name(grid.gx, grid.gy).str().starts_with(c.quarter)) << c.slot;
    }
    // North is +z, and the cross product gives (−1, 0, 0). East is therefore −x, which is why slot
    // 0, at positive x, lies in the northwest.
    const Vec3 north{0, 0, 1}, right_of_it = glm::cross(north, Vec3(0, 1, 0));
    EXPECT_FLOAT_EQ(MC::compass_deg(right_of_it), 90);
}

TEST(Map, waterIsFoundWhereOneWouldWade) {
    using MC::WaterKind;
    const struct {
        Vec3 at;
        WaterKind kind;
    } cases[] = {
        {{1200, 3.5f, -1000}, WaterKind::lake}, {{1200, 3.75f, -1000}, WaterKind::none},
        {{1658, 3, -1000}, WaterKind::lake},    {{1660, 3, -1000}, WaterKind::none},
        {{160, 5, -430}, WaterKind::river},     {{160, 7, -430}, WaterKind::none},
        {{60, 5, -170}, WaterKind::none},       {{0, 0, 0}, WaterKind::none},
    };
    // Both place and height decide: the same spot in the lake is water at 3.5 and dry at 3.75, so
    // someone above the surface is not wading.
    for (const auto& c : cases) EXPECT_EQ(MC::query_water(c.at).kind, c.kind) << c.at.x << ", " << c.at.y;
    // The river has no single level, so its surface has to be asked for at a place.
    EXPECT_FLOAT_EQ(MC::river_surface_y({60, -220}), 5.88f);
    EXPECT_FLOAT_EQ(MC::river_surface_y({2000, -1100}), 3.2f);
}

TEST(Map, onlyTheTerrainBlocksSlots) {
    using MC::SlotBlock;
    for (int id = 0; id < MC::SLOT_COUNT; ++id) {
        const MC::GridPos grid = MC::id_to_grid(id);
        // Without a height function there is no terrain to object, so every slot stays free.
        EXPECT_EQ(MC::slot_terrain_block_reason({}, grid.gx, grid.gy), SlotBlock::none) << id;
    }
    // Across the 72 units of a slot this ramp rises about 2.48 and the next one 2.4; the limit
    // lies between them.
    EXPECT_EQ(MC::slot_terrain_block_reason([](Vec2 p) { return p.x / 29; }, 0, 0), SlotBlock::slope);
    EXPECT_EQ(MC::slot_terrain_block_reason([](Vec2 p) { return p.x / 30; }, 0, 0), SlotBlock::none);
    // Level ground passes the slope test but can still lie too low.
    EXPECT_EQ(MC::slot_terrain_block_reason([](Vec2) { return 3.4f; }, 0, 0), SlotBlock::basin);
}

TEST(PlotGrid, everyCellOwnsItsLowerEdges) {
    const struct {
        Vec3 local;
        Cell cell;
    } cases[] = {
        {{0, 0, 0}, {14, 14}},       {{-35, 9, -35}, {0, 0}}, {{-32.5f, 0, -32.51f}, {1, 0}},
        {{-35.01f, 0, 0}, {-1, 14}}, {{35, 0, 35}, {28, 28}},
    };
    // Cells are 2.5 wide and start at −35: −32.5 already belongs to cell 1, −32.51 still to cell
    // 0. Points outside are not clamped, so −1 and 28 come back and callers must check the range.
    for (const auto& c : cases) EXPECT_EQ(PBC::local_to_cell(c.local), c.cell) << c.local.x;
    // The result is the middle of the cell: −35 + 13 × 2.5 + 1.25 = −1.25.
    EXPECT_EQ(PBC::cell_to_local(13, 27), Vec3(-1.25f, 0, 33.75f));
    for (int i = 0; i < PBC::GRID_CELLS; ++i) {
        const Vec3 origin = MC::slot_to_world(9, 9);
        EXPECT_EQ(PBC::world_to_cell(origin, origin + PBC::cell_to_local(i, 27 - i)), (Cell{i, 27 - i}));
    }
}

TEST(PlotGrid, wallsStandClearOfWhatLiesBesideThem) {
    // clang-format off
    const Tile tiles[] = {
        {.cell_x = 5, .cell_y = 5, .tile_id = PBC::TILE_SOIL},
        {.cell_x = 7, .cell_y = 5, .tile_id = PBC::TILE_FLOOR},
        {.cell_x = 9, .cell_y = 9, .tile_id = PBC::TILE_WALL, .layer = TileLayer::wall},
    };
    // clang-format on
    EXPECT_FLOAT_EQ(PBC::surface_y_for_cell(tiles, 5, 5), 0.48f);
    EXPECT_FLOAT_EQ(PBC::surface_y_for_cell(tiles, 7, 5), 0.20f);
    // A tile on the wall layer does not raise the ground, so this cell is as high as a bare one.
    EXPECT_FLOAT_EQ(PBC::surface_y_for_cell(tiles, 9, 9), 0.13f);
    // Soil lies on one side and floor on the other; the wall starts from the higher, or the soil
    // would cover its foot.
    EXPECT_FLOAT_EQ(PBC::wall_base_y(tiles, 6, 5), 0.48f);
    EXPECT_FLOAT_EQ(PBC::wall_base_y(tiles, 8, 5), 0.20f);
    EXPECT_FLOAT_EQ(PBC::wall_base_y(tiles, 6, 6), 0.13f) << "corners do not touch";
}
