/*
 * Asks the plot rules what may be built, hung up, kept or taken away, and compares the answers
 * with small plots set up by hand. Most tests share a fixture whose build() adds a piece without
 * asking any rule, so a test can create the exact state that it needs, while placed_at and
 * placed_free compute the record of a piece put down by the rules. Heights and answers depend on
 * what already stands, so the order in which a test adds and removes pieces matters. The last two
 * tests use no fixture and cover the unlocking of cells and the stamps of painted paths.
 */
#include "rules/building_diy.h"
#include "rules/building_doors.h"
#include "rules/error_texts.h"
#include "rules/paint_strokes.h"
#include "rules/placement.h"
#include "rules/plot_expansion.h"
#include "rules/plot_queries.h"
#include "rules/removal.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

// The player's own plot, wholly unlocked unless said otherwise, and an administrator's bag, which never runs out.
struct PlacementTest : testing::Test {
    PlacementTest() {
        // Equal ids make this the player's own plot; a test that wants a neighbour's plot changes
        // one of them.
        plot.owner_id = player.user_id = 7;
        player.is_admin = true;
        for (const PlotExpansion::Pack& pack : PlotExpansion::PACKS) plot.expansion_packs.push_back(pack.id);
    }
    // Adds the piece unchecked, at the height given. The reference points into the vector, so
    // another build() may leave it dangling; take a copy when more pieces follow.
    Building& build(const char* name, int x, int y, int rotation = 0, float pos_y = 0) {
        plot.buildings.push_back({.building_id = Id::of(name), .cell_x = x, .cell_y = y, .rotation = rotation, .pos_y = pos_y});
        return plot.buildings.back();
    }
    // Rotation counts quarter turns here, while free() takes degrees. Both helpers reduce the
    // answer to yes or no; tests that want the reason read why_not themselves.
    bool grid(const char* name, int x, int y, int rotation = 0, int story = 0) {
        return Placement::can_place_building_at(plot, player, x, y, Id::of(name), rotation, story);
    }
    bool free(const char* name, Vec3 pos, float rot_y = 0, int story = 0) {
        return Placement::can_place_building_free(plot, player, pos, Id::of(name), rot_y, story);
    }
    bool animal(const char* name, int x, int y) { return Placement::can_place_animal_at(plot, player, x, y, Id::of(name)); }

    Property plot;
    PlayerView player;
};

}  // namespace

TEST_F(PlacementTest, stockOwnershipAndLockedCells) {
    EXPECT_TRUE(grid("building_barn_l1", 5, 5));
    EXPECT_TRUE(free("building_decor_bench_01", {5, 0.13f, 5}));
    EXPECT_TRUE(Placement::can_place_tile_at(plot, player, 5, 5, PBC::TILE_SOIL));

    player.is_admin = false;
    EXPECT_FALSE(grid("building_barn_l1", 5, 5)) << "not in the bag";
    const ItemLine bag[] = {{Id::of("building_barn_l1"), 1}, {Id::of("building_decor_bench_01"), 1}};
    player.inventory = bag;
    EXPECT_TRUE(grid("building_barn_l1", 5, 5));
    EXPECT_TRUE(free("building_decor_bench_01", {5, 0.13f, 5}));
    player.is_admin = true;

    // The player is an administrator again, so the refusals that follow come from the owner and
    // not from an empty bag.
    plot.owner_id = 8;
    EXPECT_FALSE(free("building_decor_bench_01", {5, 0.13f, 5})) << "a neighbour's plot";
    EXPECT_FALSE(Placement::can_place_tile_at(plot, player, 5, 5, PBC::TILE_SOIL));

    plot.expansion_packs.clear();
    // Without packs just the ten starting cells are open. The coop is two cells wide: from column
    // 11 it fits, from column 10 it needs a locked cell.
    EXPECT_TRUE(grid("building_coop_l1", 11, 24));
    EXPECT_FALSE(grid("building_coop_l1", 10, 24)) << "half of it on locked cells";
}

TEST_F(PlacementTest, gridBuildingsWantClearCells) {
    // The barn covers three columns, so from 26 it would need column 28, and the last one is 27.
    EXPECT_FALSE(grid("building_barn_l1", 26, 5)) << "reaches off the grid";
    EXPECT_TRUE(grid("building_decor_arch_01", 13, 27));
    EXPECT_FALSE(grid("building_decor_md_bar_01", 28, 5));
    EXPECT_FALSE(grid("building_unknown", 5, 5));

    // Each obstacle lies in the far corner of a barn's 3 x 3 cells: the soil at 7,7 for a barn at
    // 5,5, the tree at 10,7 for one at 8,5, the animal at 13,7 for one at 11,5. A check of the
    // first cell alone would miss them.
    plot.tiles = {{.cell_x = 7, .cell_y = 7, .tile_id = PBC::TILE_SOIL}, {.cell_x = 1, .cell_y = 1, .tile_id = PBC::TILE_FLOOR}};
    plot.trees = {{.cell_x = 10, .cell_y = 7}};
    plot.animals = {{.cell_x = 13, .cell_y = 7}};
    for (const int x : {5, 8, 11}) EXPECT_FALSE(grid("building_barn_l1", x, 5)) << x;
    EXPECT_TRUE(grid("building_barn_l1", 0, 0)) << "a floor is no obstacle";

    build("building_barn_l1", 20, 20);
    // The barn takes columns 20 to 22, so a coop at 22 overlaps it and one at 23 touches it
    // without sharing a cell.
    EXPECT_FALSE(grid("building_coop_l1", 22, 22));
    EXPECT_TRUE(grid("building_coop_l1", 23, 22));
    for (const char* single : {"building_storage_l1", "building_silo_l1", "building_generator"}) {
        EXPECT_TRUE(grid(single, 16, 0)) << single;
        // Eight columns away from the spot that is asked about, so the second one is refused for
        // its number and not for lack of room. It is popped again before the next kind is tried.
        build(single, 24, 0);
        EXPECT_FALSE(grid(single, 16, 0)) << "a second " << single;
        plot.buildings.pop_back();
    }
}

TEST_F(PlacementTest, noBuildingStandsInAWarehouseBesideIt) {
    build("building_storage_l1", 10, 10);
    // The warehouse covers columns 10 to 12 and the coop is two wide. From 8 or 13 the coop would
    // touch it; from 7 or 14 one free column remains between them.
    for (const int x : {8, 13}) EXPECT_FALSE(grid("building_coop_l1", x, 10)) << x;
    for (const int x : {7, 14}) EXPECT_TRUE(grid("building_coop_l1", x, 10)) << x;
    EXPECT_TRUE(grid("building_foundation_01", 13, 11)) << "that is ground";

    plot.buildings.clear();
    // The same gap is demanded when the warehouse comes second: the coop ends at column 11, so 12
    // is too near and 13 will do.
    build("building_coop_l1", 10, 10);
    EXPECT_FALSE(grid("building_storage_l1", 12, 10));
    EXPECT_TRUE(grid("building_storage_l1", 13, 10));
}

TEST_F(PlacementTest, tropicalHousesStandOnPlatforms) {
    EXPECT_FALSE(grid("building_tropical_house_01", 5, 5));
    // This platform covers columns and rows 5 to 7. A house must lie wholly on it, while stairs
    // want to touch it from outside, at column 8 or row 8.
    build("building_tropical_floor_01", 5, 5);
    EXPECT_TRUE(grid("building_tropical_house_01", 5, 5));
    EXPECT_FALSE(grid("building_tropical_house_01", 6, 5)) << "partly beside it";
    EXPECT_TRUE(grid("building_tropical_stairs_01", 8, 5));
    EXPECT_TRUE(grid("building_tropical_stairs_01", 6, 8));
    EXPECT_FALSE(grid("building_tropical_stairs_01", 9, 5)) << "a cell away";
    build("building_tropical_house_01", 5, 5);
    // The roof shares its cells with the house and is still allowed; an ordinary building on the
    // same cells is not.
    EXPECT_TRUE(grid("building_tropical_roof_01", 5, 5));
    EXPECT_FALSE(grid("building_barn_l1", 5, 5));
}

// A second click must not pay for a thing that nobody sees.
TEST_F(PlacementTest, nothingIsBuiltTwiceInOnePlace) {
    // Every item starts again from this empty plot, so that no earlier item can be the reason for
    // a refusal.
    const Property bare = plot;
    for (const Id item : BuildingCatalog::all_ids()) {
        const BuildingDef& def = BuildingCatalog::def(item);
        if (def.placement_mode != PlaceMode::grid) continue;
        plot = bare;
        const std::string name(item.text());
        int y = 10;
        if (def.requires_floor) {
            // Pieces whose name ends in 02 are tried on the second kind of platform, the others on
            // the first.
            const Building& platform = build(name.ends_with("02") ? "building_tropical_floor_02" : "building_tropical_floor_01", 10, 10);
            const CellRect covered = BuildingCatalog::footprint_cells(platform);
            // Stairs go on the first row behind the platform: one that begins at row 10 and is
            // three deep puts them at row 13.
            if (def.role == BuildingRole::stairs) y = covered.y + covered.h;  // beside it
        }
        // Gives the item the support it asks for, a foundation for kit pieces and a wall for those
        // that need one. Without it the first placement would fail and the second would prove
        // nothing.
        if (def.kit_piece != KitPiece::none && def.kit_piece != KitPiece::foundation) build("building_foundation_01", 10, 10);
        if (def.requires_diy_walls) build("building_cozy_wall_1_01", 10, 10, 0, 1.06f);
        ASSERT_TRUE(grid(name.c_str(), 10, y)) << name;
        // Uses the record that a real placement would make, with its computed height, because a
        // hand-written height could hide the duplicate from the check.
        plot.buildings.push_back(Placement::placed_at(plot, 10, y, item));
        EXPECT_FALSE(grid(name.c_str(), 10, y)) << name;
    }
}

TEST_F(PlacementTest, cozyHousesGrowStoryByStory) {
    // Raised by 0.12, which lifts everything on it: the wall to 1.06 + 0.12 = 1.18 and the floor
    // of story 2 to 7.025 + 0.12 = 7.145.
    build("building_foundation_01", 5, 5, 0, 0.12f);
    const char* wall = "building_cozy_wall_12_01";
    EXPECT_TRUE(grid(wall, 5, 5, 0, 0));
    EXPECT_FALSE(grid(wall, 5, 5, 0, 1)) << "nothing below";
    build(wall, 5, 5, 0, 1.18f);
    EXPECT_TRUE(grid(wall, 5, 5, 0, 1));
    EXPECT_FALSE(grid(wall, 5, 5, 0, 2));
    EXPECT_FALSE(grid("building_cozy_ceiling_01", 12, 12)) << "no wall in reach";
    EXPECT_TRUE(grid("building_cozy_ceiling_01", 5, 5));

    // The floor of story 2 goes in although just the ground-floor wall stands. It then carries a
    // wall on that story, which was refused a moment before.
    EXPECT_TRUE(grid("building_cozy_floor_09", 5, 5, 0, 2));
    build("building_cozy_floor_09", 5, 5, 0, 7.145f);
    EXPECT_TRUE(grid(wall, 5, 5, 0, 2)) << "stands on the floor of that story";
    // Side 3 of column 6 is the same edge as side 1 of column 5, where the floor ends. Side 1 of
    // column 6 is the far edge, with nothing under it.
    EXPECT_TRUE(grid(wall, 6, 5, 3, 2)) << "on its edge, from the other side";
    EXPECT_FALSE(grid(wall, 6, 5, 1, 2)) << "a cell away from it";
    EXPECT_FALSE(grid("building_cozy_floor_09", 5, 5, 0, 2));
    EXPECT_TRUE(grid("building_cozy_floor_09", 5, 5, 0, 1));
    EXPECT_TRUE(grid("building_cozy_ceiling_01", 5, 5)) << "a house with floors gets its roof, too";

    // Adds the walls at 4.18, 7.18 and 10.18, so that together with the first one all four stories
    // are taken.
    for (int story = 1; story < 4; ++story) build(wall, 5, 5, 0, 1.18f + 3 * story);
    for (int story = 0; story < 4; ++story) EXPECT_FALSE(grid(wall, 5, 5, 0, story)) << "a fifth wall";
}

TEST_F(PlacementTest, freeThingsNeedGroundAndRoom) {
    const char* bench = "building_decor_bench_01";
    EXPECT_TRUE(free(bench, {5, 0.115f, 5}));
    EXPECT_FALSE(free(bench, {5, 0.1f, 5})) << "under the ground";
    EXPECT_TRUE(free(bench, {5, 3, 5}));
    EXPECT_FALSE(free(bench, {5, 3.1f, 5})) << "too high";
    EXPECT_TRUE(free(bench, {35.6f, 0.13f, 5}));
    EXPECT_FALSE(free(bench, {35.7f, 0.13f, 5})) << "over the plot's edge";
    // At z = 37 a thing is accepted in line with the gate, at x = 0, but not five to the side of
    // it.
    EXPECT_TRUE(free("building_decor_arch_01", {0, 0.13f, 37}));
    EXPECT_FALSE(free("building_decor_arch_01", {5, 0.13f, 37})) << "beside the gate";
    EXPECT_FALSE(free("building_barn_l1", {5, 0.13f, 5})) << "belongs on cells";

    build("building_house_01", 10, 10);
    // A point inside the house at 10,10. Furniture is welcome there and the garden bench is not,
    // so the same spot tests both ways.
    const Vec3 room{-5.78f, 0.33f, -6.02f};
    EXPECT_TRUE(free("building_decor_md_furn_01", room));
    EXPECT_FALSE(free(bench, room)) << "a garden bench in the parlour";
    // Stored for one question and popped right after, since a cupboard left here would stand in
    // the way of the checks that follow.
    plot.buildings.push_back(Placement::placed_free(room, id("building_decor_md_furn_01")));
    EXPECT_FALSE(free("building_decor_md_furn_01", room)) << "two cupboards in one";
    plot.buildings.pop_back();
    EXPECT_FALSE(free("building_cozy_door_05", room)) << "a door with nothing to hang in";
    EXPECT_FALSE(free("building_decor_md_furn_01", {5, 0.13f, 5})) << "a cupboard in the rain";
    build("building_storage_l1", 20, 10);
    // The middle of the warehouse just built, found through back(); nothing may be added between
    // the two lines.
    const Vec2 hall = BuildingCatalog::building_local_center_xz(plot.buildings.back());
    EXPECT_TRUE(free("building_decor_wh_fridge_s", {hall.x, 0.13f, hall.y}));
    EXPECT_FALSE(free("building_decor_wh_fridge_s", {5, 0.13f, 5}));

    // In a cozy house beside its walls, and on the grass before it.
    build("building_foundation_01", 3, 20);
    build("building_cozy_wall_1_01", 3, 20, 0, 1.06f);
    // The wall stands on side 0, towards the next row, so these two points lie on either side of
    // it: one at the height of the foundation's top, the other on the ground.
    const Vec3 indoors = PBC::cell_to_local(3, 20) + Vec3(0, 1.105f, 0), outside = PBC::cell_to_local(3, 21) + Vec3(0, 0.13f, 0);
    EXPECT_TRUE(free(bench, indoors));
    EXPECT_TRUE(free(bench, outside));
    // At 1.105 - 0.3 = 0.805 the bench would be sunk into the foundation.
    EXPECT_FALSE(free(bench, indoors - Vec3(0, 0.3f, 0)));

    // Upstairs it stands on a floor, not on air.
    const Vec3 upstairs = PBC::cell_to_local(3, 20) + Vec3(0, 4.105f, 0);
    EXPECT_FALSE(free(bench, upstairs, 0, 1));
    build("building_cozy_floor_09", 3, 20, 0, 4.025f);
    EXPECT_TRUE(free(bench, upstairs, 0, 1));
    EXPECT_FALSE(free(bench, upstairs + Vec3(0, 3, 0), 0, 1)) << "at the ceiling";
    build("building_cozy_wall_1_03", 3, 20, 0, 4.11f);
    // The socket gives position and yaw of the opening in the upper wall. Both are passed on
    // unchanged, as a frame must sit in its opening.
    const auto doorway = BuildingCatalog::nearest_cozy_frame_wall_socket(plot.buildings, upstairs);
    ASSERT_TRUE(doorway);
    EXPECT_TRUE(free("building_cozy_door_frame_01", doorway->pos, doorway->yaw, 1));

    // Turned by 135 degrees a thing of 3 x 2 cells still lies along x.
    plot.trees = {{.cell_x = 15, .cell_y = 20}};
    const Vec3 beside = PBC::cell_to_local(16, 20) + Vec3(0, 0.13f, 0);
    EXPECT_FALSE(free("building_decor_yd_waterfall_03", beside, 135));
    EXPECT_TRUE(free("building_decor_yd_waterfall_03", beside, -90));
}

TEST_F(PlacementTest, animalsFillTheirPen) {
    EXPECT_FALSE(animal("animal_cow", 5, 5));
    // The reference stays valid because no further building is added in this test; its durability
    // is changed through it below.
    Building& barn = build("building_barn_l1", 5, 5);
    EXPECT_TRUE(animal("animal_cow", 5, 5));
    EXPECT_TRUE(animal("animal_cow", 5, 4)) << "in the yard";
    EXPECT_FALSE(animal("animal_hen", 5, 5));
    // A pen at durability 0 takes no animals; 1 is already enough to open it again.
    barn.durability = 0;
    EXPECT_FALSE(animal("animal_cow", 5, 5));
    barn.durability = 1;

    // Two animals fill one cell. The next question moves to column 7, so that there the pen's own
    // limit decides.
    plot.animals.assign(2, {.cell_x = 5, .cell_y = 5});
    EXPECT_FALSE(animal("animal_cow", 5, 5)) << "the cell is full";
    // Keeps the two animals and adds six at 6,5, which makes eight, the limit of a barn at level
    // 1. Level 2 has room again, and at ten it is full.
    plot.animals.resize(8, {.cell_x = 6, .cell_y = 5});
    EXPECT_FALSE(animal("animal_cow", 7, 5)) << "the pen is full";
    plot.barn_level = 2;
    EXPECT_TRUE(animal("animal_cow", 7, 5));
    plot.animals.resize(10, {.cell_x = 6, .cell_y = 6});
    EXPECT_FALSE(animal("animal_cow", 7, 5));
}

TEST_F(PlacementTest, whereYardsMeetEachAnimalLivesInOnePen) {
    build("building_coop_l1", 5, 9);
    build("building_barn_l1", 5, 12);
    // Copies, because a reference into the vector would not survive further building.
    const Building coop = plot.buildings[0], barn = plot.buildings[1];
    // Row 11 lies between the coop, rows 9 and 10, and the barn, which starts at row 12. The test
    // means something just as long as this cell belongs to both yards.
    ASSERT_TRUE(BuildingCatalog::pen_cells(coop).has(5, 11) && BuildingCatalog::pen_cells(barn).has(5, 11));
    EXPECT_TRUE(animal("animal_hen", 5, 11));
    EXPECT_TRUE(animal("animal_cow", 5, 11));
    plot.animals.assign(2, {.cell_x = 5, .cell_y = 11});
    plot.animals[0].animal_id = id("animal_hen");
    plot.animals[1].animal_id = id("animal_cow");
    // Two animals stand in the shared cell, but each pen counts the kind that it accepts, so
    // neither loses room to the other's animal.
    EXPECT_EQ(PlotQueries::count_animals_in_pen_building(plot, coop), 1);
    EXPECT_EQ(PlotQueries::count_animals_in_pen_building(plot, barn), 1);
}

TEST_F(PlacementTest, anAnimalHasAHomeWhileThereIsRoomForOneMore) {
    const auto home = [&](std::vector<ItemLine> bag, const char* name) { return Placement::has_home_for(plot, bag, Id::of(name)); };
    EXPECT_FALSE(home({}, "animal_cow"));
    // A pen in the bag counts as a home too, so an animal can be bought before its barn is placed.
    EXPECT_TRUE(home({{id("building_barn_l1"), 1}}, "animal_cow")) << "still to be built";
    build("building_barn_l1", 5, 5);
    EXPECT_TRUE(home({}, "animal_cow"));
    EXPECT_FALSE(home({}, "animal_hen"));
    // Seven of the eight places are taken. One cow more still has a home, but a cow already in the
    // bag claims that last place.
    plot.animals.resize(7, {.cell_x = 6, .cell_y = 5});
    EXPECT_TRUE(home({}, "animal_cow"));
    EXPECT_FALSE(home({{id("animal_cow"), 1}}, "animal_cow")) << "the last place is taken by the one that he carries";
}

// Each refusal has its own sentence, and each sentence a translation.
TEST_F(PlacementTest, saysWhyNot) {
    // Takes the last pack away, so that cells far from the start, such as 0,0, are locked and can
    // be refused for that.
    plot.expansion_packs.pop_back();
    plot.trees = {{.cell_x = 12, .cell_y = 12}};
    build("building_barn_l1", 13, 16);
    build("building_storage_l1", 17, 20);
    build("building_foundation_01", 9, 24);
    const char* wall = "building_cozy_wall_12_01";
    // Four walls at 1.06, 4.06, 7.06 and 10.06 fill the stories 0 to 3, so the fourth story asked
    // for below is over the limit.
    for (int story = 0; story < 4; ++story) build(wall, 9, 24, 0, 1.06f + 3 * static_cast<float>(story));
    plot.animals.assign(8, {.cell_x = 13, .cell_y = 16});
    build("building_foundation_01", 7, 24, 0, 0.12f);
    // A floor already lies here. The same floor again is called a duplicate, another model on the
    // same cells just finds the place occupied.
    build("building_cozy_floor_05", 7, 24, 0, 1.145f);
    build("building_house_01", 4, 4);
    const Vec2 parlour = BuildingCatalog::building_local_center_xz(plot.buildings.back());
    const auto at = [&](const char* name, int x, int y, int story = 0) {
        return Placement::can_place_building_at(plot, player, x, y, Id::of(name), 0, story).why_not;
    };
    const auto free_at = [&](const char* name, Vec3 pos) {
        return Placement::can_place_building_free(plot, player, pos, Id::of(name)).why_not;
    };
    const auto stairs = BuildingCatalog::cozy_stairs_ids();
    // Takes the first stairs that need support from the catalog instead of naming them; the
    // iterator is dereferenced below, so at least one such stairs must exist.
    const auto indoor_stairs = std::find_if(stairs.begin(), stairs.end(),
                                            [](Id s) { return BuildingCatalog::def(s).requires_diy_support; });
    // The answers are all computed here, against one unchanged plot. Several reasons can apply to
    // one spot, so each row also fixes which reason is told first.
    const std::pair<std::string_view, std::string_view> cases[] = {
        {at("building_coop_l1", 0, 0), "aún no desbloqueada"},
        {at("building_coop_l1", 12, 12), "cell has tree"},
        {at("building_coop_l1", 13, 16), "espacio ocupado"},
        {at("building_coop_l1", 40, 0), "fuera de la parcela"},
        {at("building_storage_l1", 13, 22), "solo un almacén por parcela"},
        {at("building_coop_l1", 20, 20), "muy cerca del almacén"},
        {at("building_tropical_house_01", 13, 22), "necesita piso tropical primero"},
        {at("building_cozy_ceiling_01", 15, 25), "necesita una pared cerca"},
        {at(wall, 9, 24, 3), "máximo 4 pisos de pared"},
        {at(wall, 13, 24, 2), "elegí el piso correcto para esa pared"},
        {at("building_cozy_floor_05", 7, 24), "ya hay uno igual aquí"},
        {at("building_cozy_floor_03", 7, 24), "espacio ocupado"},
        {free_at(indoor_stairs->c_str(), {12, 0.2f, 12}), "necesita cimiento debajo"},
        {free_at("building_door_01", {12, 0.2f, 12}), "apuntá al hueco de la puerta"},
        {free_at("building_decor_md_furn_01", {12, 0.13f, 12}), "colocá dentro de una casa (modo libre)"},
        {free_at("building_decor_table_01", {parlour.x, 0.33f, parlour.y}), "va fuera de las casas listas"},
        {Placement::can_place_animal_at(plot, player, 14, 17, id("animal_cow")).why_not, "corral lleno"},
        {Placement::can_place_animal_at(plot, player, 14, 17, id("animal_hen")).why_not, "este edificio no acepta ese animal"},
        {Placement::can_place_tile_at(plot, player, 12, 12, PBC::TILE_SOIL).why_not, "cell has tree"},
    };
    for (const auto& [said, wanted] : cases) {
        EXPECT_EQ(said, wanted);
        // The reason doubles as the lookup for its translation: a reworded refusal without a
        // matching entry would give an empty key.
        EXPECT_TRUE(ErrorI18n::text(wanted).key().size()) << wanted;
    }
    player.is_admin = false;
    // The coop is in no bag now, so the stock is what the refusal names.
    EXPECT_EQ(at("building_coop_l1", 13, 22), "no tienes ese item");
}

TEST_F(PlacementTest, furnitureStaysBetweenTheWallsOfAHouseOnItsPlatform) {
    build("building_tropical_floor_01", 5, 5);
    build("building_tropical_house_01", 5, 5);
    const Vec2 middle = BuildingCatalog::building_local_center_xz(plot.buildings.back());
    const auto room = BuildingCatalog::room_for(plot.buildings, {middle.x, 1.57f, middle.y}, id("building_decor_md_furn_01"));
    ASSERT_TRUE(room);
    // Half the width between the walls, 5.4 in all. The platform is three columns wide, so its
    // edge must not be taken for the edge of the room.
    EXPECT_FLOAT_EQ(room->half.x, 2.7f);
}

// What the server keeps of a piece says on which story it stands.
TEST_F(PlacementTest, kitPiecesRememberTheirStory) {
    build("building_foundation_01", 9, 24);
    // Asks where a piece would land without storing it, so the plot stays the same for the next
    // height.
    const auto height = [&](const char* name, int story) { return Placement::placed_at(plot, 9, 24, Id::of(name), 0, story).pos_y; };
    EXPECT_NEAR(height("building_cozy_wall_12_01", 0), 1.06f, 0.001f);
    // Two stories of 3 above the first wall: 1.06 + 6 = 7.06. A barn is no kit piece, so the story
    // asked for leaves it at 0.
    EXPECT_NEAR(height("building_cozy_wall_12_01", 2), 7.06f, 0.001f);
    EXPECT_NEAR(height("building_cozy_floor_09", 1), 4.025f, 0.001f);
    EXPECT_EQ(height("building_barn_l1", 2), 0);
}

// What is taken away leaves nothing in the air; what still has another support does not hold it.
TEST_F(PlacementTest, nothingIsLeftHanging) {
    const char *base = "building_foundation_01", *floor = "building_cozy_floor_09", *wall = "building_cozy_wall_12_01",
               *chair = "building_decor_bench_01";
    // The side is the quarter turn of the piece and tells on which edge of its cell a wall stands:
    // 0 and 2 face along the rows, 1 and 3 along the columns.
    struct Piece {
        const char* name;
        int x, y, side, story;
    };
    const auto middle = [](float height) { return PBC::cell_to_local(5, 5) + Vec3(0, height, 0); };
    // Some cases hang on shared edges. A wall on side 1 of column 5 also borders column 6, so the
    // second foundation carries it and the first may go. The wide wall spans both columns and
    // needs both foundations.
    struct {
        const char* about;
        std::vector<Piece> pieces;  // the first goes
        // The bench's position, with its full height, or nothing when the case has no bench.
        std::optional<Vec3> chair;
        bool free;
    } const cases[] = {
        {"a bare foundation", {{base, 5, 5}, {base, 6, 5}, {wall, 6, 5, 1}}, {}, true},
        {"a wall on it", {{base, 5, 5}, {base, 6, 5}, {wall, 5, 5, 0}}, {}, false},
        {"a wall between two", {{base, 5, 5}, {base, 6, 5}, {wall, 5, 5, 1}}, {}, true},
        {"half a wide wall", {{base, 5, 5}, {base, 6, 5}, {"building_cozy_wall_12_02", 5, 5, 0}}, {}, false},
        {"a floor on it", {{base, 5, 5}, {base, 6, 5}, {floor, 5, 5}}, {}, false},
        {"a floor that juts out", {{base, 5, 5}, {floor, 6, 5}}, {}, false},
        {"a bench on it", {{base, 5, 5}}, middle(1), false},
        {"a bench beside it", {{base, 5, 5}}, middle(0.12f) + Vec3(2.5f, 0, 0), true},
        {"a floor under a bench, on a foundation", {{floor, 5, 5}, {base, 5, 5}}, middle(1.105f), true},
        {"a floor under a bench upstairs", {{floor, 5, 5, 0, 1}, {base, 5, 5}, {wall, 5, 5, 0}}, middle(4.105f), false},
        {"a wall under a wall", {{wall, 5, 5, 0}, {base, 5, 5}, {wall, 5, 5, 0, 1}}, {}, false},
        {"the upper one", {{wall, 5, 5, 0, 1}, {base, 5, 5}, {wall, 5, 5, 0}}, {}, true},
        {"one of two walls under a ceiling",
         {{wall, 5, 5, 0}, {base, 5, 5}, {wall, 5, 5, 2}, {"building_cozy_ceiling_01", 5, 5}},
         {},
         true},
        {"a wall beside another, under an upper floor",
         {{wall, 5, 5}, {base, 5, 5}, {base, 6, 5}, {wall, 6, 5}, {floor, 5, 5, 0, 1}, {floor, 6, 5, 0, 1}, {wall, 5, 5, 0, 1}},
         {},
         true},
        {"one of two floors without walls", {{floor, 5, 5, 0, 1}, {base, 5, 5}, {base, 6, 5}, {floor, 6, 5, 0, 1}}, {}, true},
        {"the last wall under a ceiling", {{wall, 5, 5, 0}, {base, 5, 5}, {"building_cozy_ceiling_01", 5, 5}}, {}, false},
    };
    for (const auto& c : cases) {
        plot.buildings.clear();
        // Foundations go in first because placed_at works out a height from what already stands; a
        // wall added before its foundation would get another height.
        for (const bool foundations : {true, false})  // they carry the others
            for (const Piece& p : c.pieces)
                if (BuildingCatalog::is_foundation(Id::of(p.name)) == foundations)
                    plot.buildings.push_back(Placement::placed_at(plot, p.x, p.y, Id::of(p.name), p.side, p.story));
        if (c.chair) plot.buildings.push_back(Placement::placed_free(*c.chair, Id::of(chair)));
        const Piece& gone = c.pieces[0];
        // The piece that goes is first in the list but may be stored later, so it is searched for.
        // Its row is not compared, as every piece lies in row 5, and a height above 3 tells the
        // upper story from the ground floor: 4.06 against 1.06 for a wall.
        const auto there = std::find_if(plot.buildings.begin(), plot.buildings.end(), [&](const Building& b) {
            return b.building_id == Id::of(gone.name) && b.cell_x == gone.x && b.rotation == gone.side && (b.pos_y > 3) == (gone.story > 0);
        });
        ASSERT_NE(there, plot.buildings.end()) << c.about;
        EXPECT_EQ(bool(Placement::can_take_away(plot, *there)), c.free) << c.about;
    }
}

TEST_F(PlacementTest, aHouseGoesWhenItIsEmpty) {
    build("building_house_01", 10, 10);
    EXPECT_TRUE(Placement::can_take_away(plot, plot.buildings[0]));
    plot.buildings.push_back(Placement::placed_free({-5.78f, 0.33f, -6.02f}, id("building_decor_md_furn_01")));
    EXPECT_FALSE(Placement::can_take_away(plot, plot.buildings[0])) << "a cupboard";
    plot.buildings.pop_back();
    // The sockets are read from the empty house, after the cupboard is gone, and the door is then
    // hung in the first of them.
    const auto doorways = BuildingCatalog::house_door_sockets(plot.buildings[0]);
    ASSERT_FALSE(doorways.empty());
    plot.buildings.push_back(Placement::placed_free(doorways[0].pos, id("building_door_01")));
    // The message has to name the door, because the house blocks its own removal with something a
    // player may not count as its contents.
    EXPECT_EQ(Placement::can_take_away(plot, plot.buildings[0]).why_not, "quita primero la puerta") << "whoever sees an empty room";

    plot.buildings.clear();
    for (const char* part : {"building_tropical_floor_01", "building_tropical_house_01", "building_tropical_roof_01"}) build(part, 5, 5);
    // Takes the stack down from the top. With three parts just the roof may go, then the house,
    // then the platform; comparing addresses tells which part is last.
    for (; !plot.buildings.empty(); plot.buildings.pop_back())
        for (const Building& part : plot.buildings)
            EXPECT_EQ(bool(Placement::can_take_away(plot, part)), &part == &plot.buildings.back()) << part.building_id.text();
}

// Door, frame, wall: each goes once nothing hangs in it. An arch and its gate do, too.
TEST_F(PlacementTest, nothingIsTakenFromAroundADoor) {
    build("building_foundation_01", 5, 5);
    build("building_cozy_wall_1_03", 5, 5, 0, 1.06f);
    // Looks near the middle of side 0, which lies 1.25 from the cell's centre, so the opening of
    // that wall is the nearest one.
    const auto doorway = BuildingCatalog::nearest_cozy_frame_wall_socket(plot.buildings, PBC::cell_to_local(5, 5) + Vec3(0, 1.06f, 1.25f));
    ASSERT_TRUE(doorway);
    // Frame and door share one position, so height alone cannot tell what holds what; the door
    // must still be found to hang in the frame.
    plot.buildings.push_back(Placement::placed_free(doorway->pos, id("building_cozy_door_frame_01"), doorway->yaw));
    plot.buildings.push_back(Placement::placed_free(doorway->pos, id("building_cozy_door_01"), doorway->yaw));
    // Stops with the foundation left over. On the way the door, the frame and the wall each become
    // free in turn.
    for (; plot.buildings.size() > 1; plot.buildings.pop_back())
        for (const Building& part : plot.buildings)
            EXPECT_EQ(bool(Placement::can_take_away(plot, part)), &part == &plot.buildings.back()) << part.building_id.text();
    // The wing hangs 1.2 to the left of the arch's middle. It holds the arch in place, while it
    // can be taken off itself.
    plot.buildings = {Placement::placed_free({5, 0.12f, 3}, id("building_decor_arch_02")),
                      Placement::placed_free({3.8f, 0.12f, 3}, id("building_decor_arch_03"))};
    EXPECT_FALSE(Placement::can_take_away(plot, plot.buildings[0]));
    EXPECT_TRUE(Placement::can_take_away(plot, plot.buildings[1]));
}

// One door to a doorway, of whatever kind and whichever way round; an arch has room for two wings.
TEST_F(PlacementTest, anOpeningTakesOneDoorAndOneFrame) {
    build("building_foundation_01", 5, 5);
    build("building_cozy_wall_1_03", 5, 5, 0, 1.06f);
    player.is_admin = true;
    // Stores the piece if it fits and returns the reason, which is empty on success. Later calls
    // therefore meet whatever earlier ones have hung up.
    const auto hang = [&](const char* name, const Vec3& at, float yaw) {
        const auto fits = Placement::can_place_building_free(plot, player, at, Id::of(name), yaw);
        if (fits) plot.buildings.push_back(Placement::placed_free(at, Id::of(name), yaw));
        return fits.why_not;
    };
    const Vec3 middle = PBC::cell_to_local(5, 5) + Vec3(0, 1.06f, 1.25f);
    const auto frame = BuildingCatalog::nearest_cozy_frame_wall_socket(plot.buildings, middle);
    ASSERT_TRUE(frame);
    EXPECT_EQ(hang("building_cozy_door_frame_01", frame->pos, frame->yaw), "");
    // Another model, turned to face the other way, is still a second frame in the same opening.
    EXPECT_EQ(hang("building_cozy_door_frame_07", frame->pos, frame->yaw + 180), "espacio ocupado");
    // The socket is asked for with the door's id, and after the frame is in place, since the door
    // hangs at the place that this search returns.
    const auto doorway = BuildingCatalog::nearest_cozy_door_socket(plot.buildings, middle, id("building_cozy_door_02"));
    ASSERT_TRUE(doorway);
    EXPECT_EQ(hang("building_cozy_door_02", doorway->pos, doorway->yaw), "");
    EXPECT_EQ(hang("building_cozy_door_03", doorway->pos, doorway->yaw), "espacio ocupado");

    constexpr float WING = 1.2f;
    const Vec3 arch{5, 0.12f, 3}, left = arch - Vec3(WING, 0, 0), right = arch + Vec3(WING, 0, 0);
    plot.buildings = {Placement::placed_free(arch, id("building_decor_arch_02"))};
    EXPECT_EQ(hang("building_decor_arch_03", left, 0), "");
    // The left side is taken even for another model turned around, and the right side is still
    // free for one wing.
    EXPECT_EQ(hang("building_decor_arch_04", left, 180), "espacio ocupado");
    EXPECT_EQ(hang("building_decor_arch_03", right, 180), "");
    EXPECT_EQ(hang("building_decor_arch_04", right, 0), "espacio ocupado");
}

TEST_F(PlacementTest, nothingTallSticksThroughACeiling) {
    const char *tall = "building_light_small", *low = "building_light_path", *ceiling = "building_cozy_ceiling_01";
    // Two equal cells side by side: the lamp goes into the first, and the second shows that a
    // ceiling is refused just where something tall stands.
    for (int x = 4; x <= 5; ++x) {
        build("building_foundation_01", x, 5);
        build("building_cozy_wall_1_01", x, 5, 0, 1.06f);
    }
    const Vec3 room = PBC::cell_to_local(4, 5) + Vec3(0, 1.105f, 0);
    EXPECT_TRUE(free(tall, room)) << "under the sky";
    plot.buildings.push_back(Placement::placed_free(room, Id::of(tall)));
    EXPECT_FALSE(grid(ceiling, 4, 5));
    EXPECT_TRUE(grid(ceiling, 5, 5));
    plot.buildings.pop_back();
    // The ceiling lies one story above the foot of the wall: 1.06 + 3 = 4.06. Now the question is
    // turned round, with the roof there first and the tall thing second.
    build(ceiling, 4, 5, 0, 4.06f);
    for (const char* one : {tall, "building_decor_arch_01", "building_decor_yd_pergola"}) EXPECT_FALSE(free(one, room)) << one;
    EXPECT_TRUE(free(low, room));
    // Gives the pergola something to stand on once it is moved 4.1 along x, out from under the
    // ceiling over column 4.
    build("building_foundation_01", 6, 5);
    EXPECT_TRUE(free("building_decor_yd_pergola", room + Vec3(4.1f, 0, 0))) << "right beside the house";
}

// A partition carries ceilings on both sides; the back of a taller house does not lift the roof of the annex beside it.
TEST_F(PlacementTest, ceilingsLieOnTheWallsAroundThem) {
    const char *wall = "building_cozy_wall_12_01", *ceiling = "building_cozy_ceiling_01";
    // The height at which a ceiling over column x would come to lie, given the walls built so far.
    const auto height = [&](int x) { return Placement::placed_at(plot, x, 5, Id::of(ceiling), 0, 0).pos_y; };
    for (int x = 4; x <= 7; ++x) build("building_foundation_01", x, 5);
    // Side 1 of column 5 is the edge between 5 and 6, so both of these columns have a wall and may
    // be roofed. Columns 4 and 7 do not touch it.
    build(wall, 5, 5, 1, 1.06f);
    for (const int x : {5, 6}) EXPECT_TRUE(grid(ceiling, x, 5)) << x;
    for (const int x : {4, 7}) EXPECT_FALSE(grid(ceiling, x, 5)) << x;
    // A second wall on the same edge lifts the ceiling over column 6 to 4.06 + 3 = 7.06. The lower
    // wall on its own side 0 then brings it down to 1.06 + 3 = 4.06.
    build(wall, 5, 5, 1, 4.06f);
    EXPECT_FLOAT_EQ(height(6), 7.06f);
    build(wall, 6, 5, 0, 1.06f);
    EXPECT_FLOAT_EQ(height(6), 4.06f);
}

// The middle of a wide room is out of the walls' reach: its roof is closed from the rim inwards, at one height.
TEST_F(PlacementTest, aWideRoomIsRoofedFromItsRim) {
    const char *wall = "building_cozy_wall_12_01", *ceiling = "building_cozy_ceiling_01";
    for (int x = 5; x <= 7; ++x)
        for (int y = 5; y <= 7; ++y) build("building_foundation_01", x, y);
    // Closes the four sides of the 3 x 3 room, with each wall on the outer edge of its cell. The
    // middle cell at 6,6 touches none of them.
    for (int i = 5; i <= 7; ++i) {
        build(wall, i, 7, 0, 1.06f);
        build(wall, 7, i, 1, 1.06f);
        build(wall, i, 5, 2, 1.06f);
        build(wall, 5, i, 3, 1.06f);
    }
    build(ceiling, 5, 6, 0, 4.06f);
    EXPECT_FALSE(grid(ceiling, 6, 6)) << "one side carries nothing";
    // Lies at 7.06, one story above the first ceiling, and so does not count as a second support
    // at 4.06.
    build(ceiling, 6, 7, 0, 7.06f);
    EXPECT_FALSE(grid(ceiling, 6, 6)) << "nor does the roof of a taller part";
    // Now the ceilings to the left and right of the middle lie at the same height, so the gap
    // between them can be closed, at that height.
    build(ceiling, 7, 6, 0, 4.06f);
    EXPECT_TRUE(grid(ceiling, 6, 6));
    EXPECT_FLOAT_EQ(Placement::placed_at(plot, 6, 6, Id::of(ceiling), 0, 0).pos_y, 4.06f);
}

TEST_F(PlacementTest, wallsAndStairsComeInAnyOrder) {
    for (int x = 4; x <= 8; ++x)
        for (int y = 4; y <= 6; ++y) build("building_foundation_01", x, y);
    // Turned by 90 degrees, the stairs run along the columns. A wall on side 0 stands parallel to
    // them and fits; one on side 1 would cut across the steps.
    const Vec3 along = PBC::cell_to_local(6, 5) + Vec3(0, 1.105f, -0.1f);
    ASSERT_TRUE(free("building_cozy_stairs_01", along, 90));
    plot.buildings.push_back(Placement::placed_free(along, id("building_cozy_stairs_01"), 90));
    const char* wall = "building_cozy_wall_12_01";
    EXPECT_TRUE(grid(wall, 6, 5, 0));
    EXPECT_FALSE(grid(wall, 6, 5, 1)) << "through the steps";
}

// The wall between two cells may be counted to the one that has no foundation yet.
TEST_F(PlacementTest, aFoundationGoesUnderWhatANeighbourCarries) {
    const char *base = "building_foundation_01", *wall = "building_cozy_wall_12_01";
    build(base, 5, 5);
    // Side 3 of column 6 is the edge shared with column 5, whose foundation carries the wall,
    // although the record names column 6.
    ASSERT_TRUE(grid(wall, 6, 5, 3));
    plot.buildings.push_back(Placement::placed_at(plot, 6, 5, Id::of(wall), 3));
    EXPECT_TRUE(grid(base, 6, 5));
    build(base, 6, 5);
    EXPECT_FALSE(grid(base, 6, 5)) << "a second one";
    // Stored without asking, on a cell without a foundation and with side 0, which the neighbour
    // at column 16 does not reach. A foundation here would rise around the foot of the wall.
    plot.buildings.push_back(Placement::placed_at(plot, 15, 5, Id::of(wall)));
    build(base, 16, 5);
    EXPECT_FALSE(grid(base, 15, 5)) << "it would bury a wall on the grass";
}

// A wall of the ground floor is changed for one with a window while the house stands.
TEST_F(PlacementTest, aMissingWallIsPutBack) {
    const char* wall = "building_cozy_wall_12_01";
    build("building_foundation_01", 5, 5);
    // An upper floor at 4.025 and a wall on it at 4.11, with no wall below: the state in which a
    // ground-floor wall has been taken out to be replaced.
    build("building_cozy_floor_09", 5, 5, 0, 4.025f);
    build(wall, 5, 5, 0, 4.11f);
    EXPECT_TRUE(grid(wall, 5, 5, 0, 0));
    EXPECT_FALSE(grid(wall, 5, 5, 0, 1)) << "there it stands";
    EXPECT_TRUE(grid(wall, 5, 5, 0, 2));
}

TEST_F(PlacementTest, findsTheCheckpointWhereOneStands) {
    using Placement::Checkpoint;
    // The plot's place in the world. The stand is a world position while cells and free pieces
    // count from the plot, so an origin that is not zero shows whether it is added.
    const Vec3 origin{322, 6, 322};
    const struct {
        const char* id;
        // Distance along x from the building's interaction point. The pairs sit close to each
        // limit: a warehouse answers at 1.4 but not at 1.5, a parking lot at 2.9 but not at 3.1.
        float away;
        Checkpoint kind;
    } cases[] = {
        {"building_storage_l1", 1.4f, Checkpoint::storage},
        {"building_storage_l1", 1.5f, Checkpoint::none},
        {"building_parking_lot", 2.9f, Checkpoint::parking},
        {"building_parking_lot", 3.1f, Checkpoint::none},
        {"building_decor_craft_pot", 1.9f, Checkpoint::craft_pot},
        {"building_decor_craft_table", 2.1f, Checkpoint::none},
        {"building_windmill_l1", 1, Checkpoint::mill},
        {"building_greenhouse_l1", 0, Checkpoint::none},
        {"building_barn_l1", 0, Checkpoint::none},
    };
    for (const auto& c : cases) {
        plot.buildings.clear();
        const Building& building = build(c.id, 10, 10, 1);
        // Lifted by 9 as well, since height must not count for the distance.
        const Vec3 stand = Placement::building_interact_world_pos(origin, building) + Vec3(c.away, 9, 0);
        EXPECT_EQ(Placement::storage_checkpoint_near(plot, origin, stand), c.kind) << c.id << " from " << c.away;
    }
    // The barn of the last row gave no checkpoint when undamaged. One point of wear makes the same
    // spot a place for repairs.
    plot.buildings.back().durability = 99;
    EXPECT_EQ(Placement::storage_checkpoint_near(plot, origin, Placement::building_interact_world_pos(origin, plot.buildings.back())),
              Checkpoint::repair);

    // A freely placed piece counts by position and degrees, not by cell. Turned by 90 degrees, its
    // interaction point lies 1.1 further along x, at 6.1.
    Building pot{.building_id = Id::of("building_decor_craft_pot"), .place_uid = 3, .pos_x = 5, .pos_z = 5, .rot_y = 90};
    EXPECT_NEAR(glm::distance(Placement::building_interact_world_pos(Vec3(0), pot), Vec3(6.1f, 0, 5)), 0, 1e-4f);
    plot.buildings = {pot};
    // At 3.9 the player is 2.2 from the interaction point but just 1.1 from the pot's middle, so
    // touching the pot itself is enough.
    EXPECT_EQ(Placement::storage_checkpoint_near(plot, Vec3(0), {3.9f, 0, 5}), Checkpoint::craft_pot) << "touches it from behind";
}

TEST_F(PlacementTest, nothingBarsTheRingsOfAStore) {
    const char* const fridge = "building_decor_wh_fridge_l";
    for (const int rotation : {0, 1}) {
        plot.buildings.clear();
        const Building store = build("building_storage_l1", 10, 10, rotation);
        const Vec3 ring = Placement::building_interact_world_pos(Vec3(0), store) + Vec3(0, 0.13f, 0);
        // The direction from the ring into the room, turned along with the building, so that the
        // same distances hold for both rotations.
        const Vec2 in = BuildingCatalog::rotate_offset_xz({0, 1}, rotation);
        const float yaw = static_cast<float>(rotation) * 90;
        const auto ahead = [&](float way) { return ring + Vec3(in.x, 0, in.y) * way; };
        EXPECT_FALSE(free(fridge, ring, yaw));
        EXPECT_FALSE(free(fridge, ahead(1.2f), yaw)) << "hides the ring from the room";
        EXPECT_TRUE(free(fridge, ahead(2.5f), yaw));
        // At 2.5 the fridge is clear when aligned with the store, but a quarter turn points its
        // longer side at the ring.
        EXPECT_FALSE(free(fridge, ahead(2.5f), yaw + 90)) << "turned, it reaches there";
    }
    for (const char* const store : {"building_silo_l1", "building_windmill_l1"}) {
        plot.buildings.clear();
        const Vec3 ring = Placement::building_interact_world_pos(Vec3(0), build(store, 10, 10)) + Vec3(0, 0.13f, 0);
        EXPECT_FALSE(free("building_decor_craft_pot", ring)) << store;
        // Replaces the store by a pot standing on the place where the ring would be. The store
        // must then be refused, or the order of building would decide whether the ring can be
        // reached.
        plot.buildings = {Placement::placed_free(ring, id("building_decor_craft_pot"))};
        EXPECT_FALSE(grid(store, 10, 10)) << store << ", the other way round";
    }
}

// A server may be broken and a client hostile: whatever numbers arrive, an answer comes. Sanitized builds watch.
TEST_F(PlacementTest, standsAnyNumber) {
    // The extremes make any plain addition or negation of a cell number overflow, while -1 and 13
    // stand for a value just outside and one inside the grid.
    constexpr int LOW = std::numeric_limits<int>::min(), HIGH = std::numeric_limits<int>::max();
    for (const int cell : {LOW, -1, 13, HIGH}) {
        for (const char* name : {"building_barn_l1", "building_tropical_floor_01", "building_cozy_wall_1_02", "building_cozy_floor_01",
                                 "building_foundation_01", "building_light_path"}) {
            // The same number serves as column, row and rotation, and as a free position, so every
            // piece carries odd values in several fields.
            build(name, cell, cell, cell).pos_x = static_cast<float>(cell);
        }
        plot.tiles.push_back({.cell_x = cell, .cell_y = cell, .tile_id = PBC::TILE_SOIL, .rotation = cell});
        plot.unlocked_cells.push_back({cell, cell});
    }
    for (const Id building : BuildingCatalog::all_ids()) {
        for (const int number : {LOW, 13, HIGH}) {
            // Far outside any plot, about 2e29 for the extremes, but still finite as a float;
            // turned into a cell number without a check, it would not fit into an int.
            const float far = static_cast<float>(number) * 1e20f;
            EXPECT_FALSE(Placement::can_place_building_at(plot, player, number, number, building, number, number));
            EXPECT_FALSE(Placement::can_place_building_free(plot, player, {far, far, 37}, building, far, number));
        }
    }
    EXPECT_FALSE(animal("animal_cow", LOW, HIGH));
}

TEST_F(PlacementTest, picksTheRoofBeforeWhatItCovers) {
    build("building_tropical_floor_01", 5, 5);
    // Stands on the platform, so two buildings cover cell 6,6 and the smaller one on top is
    // picked. The roof then goes before both.
    build("building_decor_table_01", 6, 6);
    EXPECT_EQ(PlotQueries::building_at_cell(plot, 6, 6)->building_id, id("building_decor_table_01"));
    build("building_tropical_roof_01", 5, 5);
    EXPECT_EQ(PlotQueries::building_at_cell(plot, 6, 6)->building_id, id("building_tropical_roof_01"));
    EXPECT_EQ(PlotQueries::building_at_cell(plot, 9, 9), nullptr);
}

TEST(PlotExpansion, packsOpenTheNearestCells) {
    using namespace PlotExpansion;
    Property plot;
    EXPECT_EQ(unlocked_count(plot), 10);
    EXPECT_TRUE(is_cell_unlocked(plot, 13, 24) && !is_cell_unlocked(plot, 13, 23));
    // One pack twice, one gap and one unknown id: pack_1 counts once with 36 cells, pack_3 adds
    // 120 and pack_9 nothing, so 10 + 36 + 120 = 166 cells are open.
    plot.expansion_packs = {id("pack_1"), id("pack_1"), id("pack_3"), id("pack_9")};
    EXPECT_EQ(unlocked_count(plot), 10 + 36 + 120);
    EXPECT_TRUE(is_cell_unlocked(plot, 12, 23) && is_cell_unlocked(plot, 13, 26));
    // The first pack not yet owned is offered, even though a later one is already there.
    EXPECT_EQ(next_available_pack(plot)->id, id("pack_2"));
    EXPECT_TRUE(footprint_unlocked(plot, id("building_barn_l1"), 11, 22));
    EXPECT_FALSE(footprint_unlocked(plot, id("building_barn_l1"), 0, 0));

    // Column 28 and the negative cell lie off the grid and are not counted, which leaves one.
    plot.unlocked_cells = {{3, 3}, {28, 0}, {-1, -1}};
    EXPECT_EQ(unlocked_count(plot), 1) << "the server's own list counts alone";

    plot.unlocked_cells.clear();
    for (int i = 0; i < 500; ++i) plot.unlocked_cells.push_back({i % 28, i / 28});
    // The grid has 28 x 28 = 784 cells; with 500 open the last pack gives the remaining 284, and
    // the label says so. With 440 open, more cells remain and the label with a fixed text is used.
    EXPECT_EQ(pack_label_for_prop(PACKS[4], plot), Text("ui.fac.pack_5", {284}));
    plot.unlocked_cells.resize(440);
    EXPECT_EQ(pack_label_for_prop(PACKS[4], plot).key(), "ui.fac.pack_5_fixed");
    // Clears the cell list first, because a list from the server would hide what the packs unlock.
    plot = {};
    for (const Pack& pack : PACKS) plot.expansion_packs.push_back(pack.id);
    EXPECT_EQ(unlocked_count(plot), TOTAL_CELLS);
    EXPECT_EQ(next_available_pack(plot), nullptr);
}

TEST(PaintStrokes, stampsLieEvenlyAlongTheWay) {
    using namespace PaintStrokes;
    const std::vector<PaintPoint> way = {{0, 0}, {1, 0}, {2, 0}};
    const auto stamps = stamps_along(way, {.radius = 1.1f});
    // Stamps lie 0.44 apart for a radius of 1.1, so a way of length 2 gets them at 0, 0.44, 0.88,
    // 1.32 and 1.76. The next, at 2.2, would lie past the end.
    ASSERT_EQ(stamps.size(), 5u);
    for (size_t i = 0; i < stamps.size(); ++i) EXPECT_NEAR(stamps[i].x, 0.44f * static_cast<float>(i), 0.001f);
    EXPECT_EQ(stamps_along(std::vector<PaintPoint>{{0, 0}, {0.4f, 0}}, {.radius = 0.4f}).size(), 3u) << "one falls on the last point";
    // Dirt costs 2 a metre, so two metres cost 4, and a single point without any length is charged
    // as one metre.
    EXPECT_EQ(price(id("parcela_dirt"), way), 4);
    EXPECT_EQ(price(id("parcela_dirt"), std::vector<PaintPoint>{{3, 3}}), 2) << "a metre at least";

    // Of equal radius the square hides the circle but not the other way round: its corners are
    // about 1.41 from the middle, which takes a circle of 1.5 to cover.
    const PaintStamp round{.radius = 1}, square{.radius = 1, .shape = StampShape::square};
    struct {
        PaintStamp upper, lower;
        bool hidden;
    } const cases[] = {{round, round, true},
                       {square, round, true},
                       {round, square, false},
                       {{.radius = 1.5f}, square, true},
                       {{.x = 0.4f, .radius = 1.5f}, round, true},
                       {{.x = 0.6f, .radius = 1.5f}, round, false},
                       {{.radius = 3, .strength = 0.9f}, round, false}};
    // For circles the offset counts towards the reach: 0.4 + 1 = 1.4 fits within 1.5, while 0.6 +
    // 1 = 1.6 does not. A stamp of strength 0.9 lets the lower one show through and hides nothing
    // here, however large.
    for (const auto& c : cases) EXPECT_EQ(hides(c.upper, c.lower), c.hidden) << c.upper.radius << " " << c.upper.x;
}
