/*
 * Checks what a plot's interior builds from a record and how little it touches when the record
 * changes. A test edits the record in Farm, reads from tell() how many things are left to do, and
 * calls build() before it looks at heights, nodes, bodies or drawn spheres. Other tests put a
 * sowing machine, roaming hens and useless records to it. The last one checks the ghost that shows
 * a thing before it is placed.
 */
#include "base/random.h"
#include "engine/render/model_instance.h"
#include "game/buildings/farm_building.h"
#include "game/common/session_service.h"
#include "game/common/things.h"
#include "game/player/local_player.h"
#include "game/plots/placement_ghost.h"
#include "game/vehicles/farm_vehicle.h"
#include "game/vehicles/vehicle_manager.h"
#include "rules/building_place.h"
#include "rules/plot_grid.h"
#include "rules/plot_paints.h"
#include "session/line.h"
#include "tests/game_plots/farm.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

// A stage of `none` gives bare soil without a crop; any other stage is corn.
Tile bed(int x, int y, CropStage stage = CropStage::none) {
    return {.cell_x = x,
            .cell_y = y,
            .tile_id = PBC::TILE_SOIL,
            .crop_type = stage == CropStage::none ? Id{} : id("seed_corn"),
            .crop_stage = stage};
}

}  // namespace

TEST(PlotInterior, sowing_one_cell_of_a_full_farm_touches_one) {
    Farm farm;
    // 28 by 28 cells make the 784 things expected below.
    for (const Cell cell : CellRect{0, 0, 28, 28}) farm.record.tiles.push_back(bed(cell.cell_x, cell.cell_y, CropStage::growing));
    EXPECT_EQ(farm.tell(), 784);
    farm.build();
    const int full = farm.pictures();
    farm.record.tiles[400].crop_stage = CropStage::ready;
    EXPECT_EQ(farm.tell(), 1);
    farm.record.tiles[17].crop_stage = CropStage::none;
    // Work left over adds up: cell 400 still waits, and cell 17 joins it.
    EXPECT_EQ(farm.tell(), 2);  // the first has not been built yet
    farm.build();
    // Cell 400 went from growing to ready and keeps its number of pictures; cell 17 lost its crop,
    // and with it four.
    EXPECT_EQ(farm.pictures(), full - 4);  // the plants of a cell

    const Vec3 cell = PBC::cell_to_local(5, 6);
    // The ray has to name the cell it hits, even where beds cover the whole plot.
    const ThingRef soil = farm.below(cell.x, cell.z);
    EXPECT_EQ(soil, cell_thing(ThingKind::soil, SLOT, 5, 6));
    EXPECT_GT(farm.height(cell.x, cell.z), PBC::PLOT_SURFACE_Y + 0.2f);
}

TEST(PlotInterior, what_a_machine_sows_comes_up_behind_its_drill) {
    Farm farm;
    farm.record.tiles = {bed(14, 14), bed(3, 3, CropStage::seedling)};
    farm.tell();
    farm.build();
    GameNet& net = farm.tree.add_service<SessionService>(GameNetOptions{})->net;
    net.start();
    auto* player = farm.world->add<LocalPlayer>();
    auto* vehicles = farm.world->add<VehicleManager>();
    farm.tree.run_frame(0.016f);
    // The session is told of a tractor as the server would tell it, which gives the manager an
    // active vehicle to mount.
    net.line.dispatch(R"({"op":"vehicle_ok","vehicle_spawn":{"spawned":true,"vehicle_id":"tractor_blue","x":0,"y":0,"z":0,"rot_y":0}})");
    ASSERT_TRUE(vehicles->active() && vehicles->active()->mount(*player));
    vehicles->active()->set_implement(id("implement_planter"));
    vehicles->set_field_mode(id("sow"));

    // The record already has the seedling, but the plot holds it back while the machine is still
    // over the bed.
    farm.record.tiles[0] = bed(14, 14, CropStage::seedling);
    farm.tell();
    // `z` is the machine's place along z from the middle of the bed. At -1 and at 1.5 the seedling
    // still waits; at 4 the drill is past and the work completes. The generous share of 1000
    // leaves the machine as the thing that holds it up.
    const auto comes_up_with_machine_at = [&](float z) {
        vehicles->active()->set_position(PBC::cell_to_local(14, 14) + Vec3(0, 0, z));
        farm.tree.share(1000);
        farm.interior().work(farm.tree);
        return farm.interior().complete();
    };
    EXPECT_FALSE(comes_up_with_machine_at(-1));
    EXPECT_FALSE(comes_up_with_machine_at(1.5f));
    EXPECT_TRUE(comes_up_with_machine_at(4));
}

// The sign above a hen follows.
TEST(PlotInterior, an_egg_that_was_taken_touches_its_hen) {
    Farm farm;
    farm.record.animals = {{.cell_x = 2, .cell_y = 2, .animal_id = id("animal_hen")}};
    farm.tell();
    farm.build();
    // Nothing but the time of collecting differs, and that has to count as a change to one animal.
    farm.record.animals[0].last_collect_at = 1'800'000'000;
    EXPECT_EQ(farm.tell(), 1);
}

// A henhouse has a yard of one row before its door; where that is tilled, a hen would sink into the bed.
TEST(PlotInterior, hens_stay_off_the_beds_before_their_house) {
    Farm farm;
    const Building coop{.building_id = id("building_coop_l1"), .cell_x = 10, .cell_y = 10};
    const CellRect house = BuildingCatalog::footprint_cells(coop);
    farm.record.buildings = {coop};
    farm.record.animals = {{.cell_x = 10, .cell_y = 10, .animal_id = id("animal_hen")}};
    // Counts the frames in which the hen is outside the walls, over 20 * 300 steps of 0.05, which
    // is five minutes. place_of() must know the hen, or value() throws.
    const auto strays = [&] {
        int outside = 0;
        for (int i = 0; i < 20 * 300; ++i) {
            farm.tree.run_frame(0.05f);
            const Vec3 at = farm.interior().place_of(farm.record.animals[0]).value();
            const Cell cell = PBC::local_to_cell(at);
            outside += !house.has(cell.cell_x, cell.cell_y);
        }
        return outside;
    };
    farm.tell();
    farm.build();
    // Without beds the hen does go out. That gives the zero at the end its meaning.
    EXPECT_GT(strays(), 0);
    // Tills the part of the pen that isn't under the house, which leaves the hen no free ground
    // outside.
    for (const Cell cell : BuildingCatalog::pen_cells(coop))
        if (!house.has(cell.cell_x, cell.cell_y)) farm.record.tiles.push_back(bed(cell.cell_x, cell.cell_y));
    farm.tell();
    farm.build();
    // The hen may be in the yard when the beds appear, so it gets 20 seconds before the count
    // starts again.
    for (int i = 0; i < 20 * 20; ++i) farm.tree.run_frame(0.05f);  // it comes in
    EXPECT_EQ(strays(), 0);
}

// Feet stay on the earth from bed to bed, and go down only where grass begins.
TEST(PlotInterior, beds_that_lie_together_are_one_ground) {
    Farm farm;
    farm.record.tiles = {bed(5, 5), bed(6, 5), bed(5, 6)};
    const Vec3 cell = PBC::cell_to_local(5, 5);
    // From the middle of a cell to its border. Bed 5,5 has neighbours at +x and +z, so its ground
    // stays high at those borders and slopes down at the other two.
    constexpr float EDGE = PBC::CELL_SIZE / 2;
    const auto high = [&](float x, float z) { return farm.height(cell.x + x, cell.z + z) > PBC::PLOT_SURFACE_Y + 0.2f; };
    farm.tell();
    farm.build();
    EXPECT_TRUE(high(EDGE, 0) && high(0, EDGE));
    EXPECT_FALSE(high(-EDGE, 0) || high(0, -EDGE));
    // The neighbour at +x goes and one at -x comes. Bed 5,5 is the same in the record, yet its
    // borders must be shaped anew, which the checks below show.
    farm.record.tiles.erase(farm.record.tiles.begin() + 1);
    farm.record.tiles.push_back(bed(4, 5));
    farm.tell();
    farm.build();
    EXPECT_TRUE(high(-EDGE, 0) && high(0, EDGE));
    EXPECT_FALSE(high(EDGE, 0)) << "the bed there is gone";
}

// Paint, a building and a tile change before the plot is built again, and while it is being built.
TEST(PlotInterior, changes_of_every_list_arrive_together) {
    Farm farm;
    farm.record.paints = {{3, 3, PaintCatalog::TEX_PATH}, {4, 3, PaintCatalog::TEX_PATH}};
    farm.record.buildings = {{.building_id = id("building_barn_l1"), .cell_x = 10, .cell_y = 10}};
    farm.record.trees = {{.cell_x = 20, .cell_y = 20, .stage = TreeStage::young, .tree_kind = id("lumber")}};
    farm.tell();
    farm.build();
    const int before = farm.pictures();
    const FarmBuilding* barn = farm.interior().building(farm.record.buildings[0]);
    ASSERT_TRUE(barn);

    // Taken away here and put back further down, at the end of the list, while the removal may or
    // may not have been carried out.
    farm.record.paints.erase(farm.record.paints.begin());
    farm.tell();
    farm.record.trees[0].stage = TreeStage::sapling;
    farm.record.tiles.push_back(bed(1, 1));
    farm.tell();
    // Even a share of nothing lets some work through, so the record changes again with the plot
    // half done.
    farm.tree.share(0);
    farm.interior().work(farm.tree);                               // one thing
    farm.record.paints.push_back({3, 3, PaintCatalog::TEX_PATH});  // painted again as it was
    EXPECT_GE(farm.tell(), 2);
    farm.build();
    // The new bed adds one picture. The paint is back as it was, and the tree changed its stage
    // without changing the count.
    EXPECT_EQ(farm.pictures(), before + 1);
    EXPECT_EQ(farm.interior().building(farm.record.buildings[0]), barn) << "nothing about it changed";
}

TEST(PlotInterior, a_switched_building_stays_and_a_moved_one_moves) {
    Farm farm;
    farm.record.buildings = {{.building_id = id("building_storage_l1"), .cell_x = 8, .cell_y = 8, .place_uid = 5, .pos_x = 2, .pos_z = 3}};
    // A reference into the list, good as long as no building is added or removed.
    Building& store = farm.record.buildings[0];
    farm.tell();
    farm.build();
    const FarmBuilding* node = farm.interior().building(store);
    store.lit = true;
    farm.tell();
    farm.build();
    // Switching the light updates the record in the node that stands; a rebuilt node would have
    // another address.
    EXPECT_EQ(farm.interior().building(store), node);
    EXPECT_TRUE(node->record().lit);
    store.pos_x = 6;
    farm.tell();
    farm.build();
    // The node is asked for again, since a move may replace it. What counts is that it stands at
    // the new pos_x.
    EXPECT_FLOAT_EQ(farm.interior().building(store)->position().x, 6);
}

TEST(PlotInterior, away_it_has_no_bodies_and_comes_back_whole) {
    Farm farm;
    // Counted before anything is told, so it holds just the bodies that the empty world has
    // anyway.
    const int bare = PhysicsWorld::of(*farm.world).body_count();
    farm.record.tiles = {bed(2, 2, CropStage::ready)};
    farm.record.buildings = {{.building_id = id("building_barn_l1"), .cell_x = 10, .cell_y = 10}};
    farm.tell();
    farm.build();
    const int pictures = farm.pictures(), bodies = PhysicsWorld::of(*farm.world).body_count();
    farm.site->set_near(false);
    farm.tree.run_frame(0.016f);
    EXPECT_EQ(PhysicsWorld::of(*farm.world).body_count(), bare);
    EXPECT_EQ(farm.pictures(), 1);  // the grass
    farm.site->set_near(true);
    farm.tree.run_frame(0.016f);
    // No tell() or build() comes in between: one frame after the plot is near again, bodies and
    // pictures must be back in full.
    EXPECT_EQ(PhysicsWorld::of(*farm.world).body_count(), bodies);
    EXPECT_EQ(farm.pictures(), pictures);
}

// Records are other people's: whatever stands in them, nothing breaks and nothing is drawn off the plot.
TEST(PlotInterior, nonsense_is_passed_over) {
    Farm farm;
    const float nan = std::nanf(""), huge = 1e30f;
    // Cells run from 0 to 27, so 28 and -1 lie outside. The third tile has a good cell but an
    // unknown id.
    farm.record.tiles = {bed(28, 3), bed(-1, 0), {.cell_x = 1, .cell_y = 1, .tile_id = Id::of("../../secret")}};
    // An unknown id and a place that is no number drop out. The third barn has a real id and
    // numbers that are merely far too big, so it is kept and held to the plot.
    farm.record.buildings = {{.building_id = Id::of("building_of_nobody"), .cell_x = 1, .cell_y = 1},
                             {.building_id = id("building_barn_l1"), .cell_x = 4, .cell_y = 4, .place_uid = 1, .pos_x = nan},
                             {.building_id = id("building_barn_l1"),
                              .cell_x = 4,
                              .cell_y = 4,
                              .rotation = INT32_MIN,
                              .place_uid = 2,
                              .pos_x = huge,
                              .pos_y = -huge,
                              .rot_y = huge}};
    farm.record.animals = {{.cell_x = 2, .cell_y = 2, .animal_id = Id::of("dragon")},
                           {.cell_x = 2, .cell_y = 2, .animal_id = id("animal_hen"), .stack_idx = INT32_MIN}};
    farm.record.implements = {{.place_uid = 1, .implement_id = Id::of("wand")}};
    farm.record.paints = {{29, 0, PaintCatalog::TEX_PATH}, {0, 0, Id::of("invisible")}};
    // The stamp without a usable x drops out. The last two give no id, and both count all the
    // same.
    farm.record.paint_stamps = {{.id = 1, .x = nan, .texture_id = PaintCatalog::TEX_PATH},
                                {.id = 2, .x = huge, .radius = huge, .texture_id = PaintCatalog::TEX_PATH},
                                {.x = 1, .texture_id = PaintCatalog::TEX_PATH},
                                {.x = 2, .texture_id = PaintCatalog::TEX_PATH}};
    EXPECT_EQ(farm.tell(), 5);  // a barn held to the plot, a hen, three stamps
    farm.build();
    auto& drawn = farm.world->part<DrawWorld>();
    drawn.refresh();
    for (const Vec4& sphere : drawn.spheres()) {
        // Measures to the nearest point of the sphere, not to its middle: one that lies 70 out
        // with a radius of 15 gives 55 and passes. Spheres without a radius are skipped.
        if (sphere.w > 0) { EXPECT_LT(std::hypot(sphere.x, sphere.z) - sphere.w, 60); }
    }
}

TEST(PlacementGhost, is_built_for_each_thing_and_only_repainted_otherwise) {
    const struct {
        ThumbKind kind;
        Id item;
    } CASES[] = {{ThumbKind::tile, PBC::TILE_WALL},     {ThumbKind::building, id("building_barn_l1")},
                 {ThumbKind::animal, id("animal_hen")}, {ThumbKind::seed, id("seed_corn")},
                 {ThumbKind::seed, id("seed_tree")},    {ThumbKind::building, Id::of("building_of_nobody")},
                 {ThumbKind::paint, id("parcela_path")}};
    PlacementGhost ghost;
    for (const auto& c : CASES) {
        ghost.show(c.kind, c.item, true);
        const Node* visual = ghost.child("Visual");
        ASSERT_TRUE(visual) << c.item.text();
        // The visual is either a model itself or a holder with the model as its first child.
        const auto* model = visual->child_count() ? dynamic_cast<const ModelInstance*>(visual->first_child())
                                                  : dynamic_cast<const ModelInstance*>(visual);
        ASSERT_TRUE(model);
        // Kept as a copy, because the next call changes the material in place.
        const Material fits = model->material(0);
        ghost.show(c.kind, c.item, false);
        // The same node means that going from fitting to not fitting has only changed the paint.
        EXPECT_EQ(ghost.child("Visual"), visual);
        EXPECT_NE(model->material(0), fits);
        // One ghost serves the whole list, so this also shows that the visual of the thing before
        // has gone.
        EXPECT_EQ(ghost.child_count(), 1);
    }
}
