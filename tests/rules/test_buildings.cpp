/*
 * Pins the numbers of the building rules: what the catalog offers, which cells and rooms a
 * building takes, and where walls, floors, roofs, stairs and doors may go. Most rules are
 * functions over a list of placed buildings, so the tests make such lists with on_cell for things
 * on the grid and at for things placed freely. Expected values often lie just on either side of a
 * limit. Door sockets come from a file in the data folder, so their fixture swaps that folder and
 * puts it back.
 */
#include "rules/building_catalog.h"
#include "rules/building_diy.h"
#include "rules/building_doors.h"

#include "base/files.h"

#include <gtest/gtest.h>

#include <set>

using namespace BuildingCatalog;

namespace {

Id named(const char* text) { return Id::of(text); }

// Leaves place_uid and the free position at their defaults, so the rules have to work out the
// place from cell and quarter turns.
Building on_cell(const char* name, int x, int y, int rotation = 0, float pos_y = 0) {
    return {.building_id = named(name), .cell_x = x, .cell_y = y, .rotation = rotation, .pos_y = pos_y};
}

// Sets place_uid and an exact position, and derives cell and quarter turns from the same values,
// so both ways of reading the place agree.
Building at(const char* name, Vec3 pos, float rot_y = 0) {
    const Cell cell = PBC::local_to_cell(pos);
    return {.building_id = named(name),
            .cell_x = cell.cell_x,
            .cell_y = cell.cell_y,
            .rotation = quarter_turns_of_yaw(rot_y),
            .place_uid = 1,
            .pos_x = pos.x,
            .pos_y = pos.y,
            .pos_z = pos.z,
            .rot_y = rot_y};
}

// Measures the length of the difference, so the tolerance holds for all three axes together.
void expect_near(const Vec3& got, const Vec3& want, const char* what = "") {
    EXPECT_NEAR(glm::distance(got, want), 0.0f, 1e-4f) << what << " got " << got.x << ", " << got.y << ", " << got.z;
}

}  // namespace

TEST(BuildingCatalog, offersEveryBuildingOnceAndFindsIt) {
    // Sorted by text, as the set needs an order for ids. It drops repeats: of 558 listed entries
    // 547 are different, so some buildings stand in the list more than once.
    const std::set<Id, bool (*)(Id, Id)> distinct(all_ids().begin(), all_ids().end(), by_text);
    EXPECT_EQ(all_ids().size(), 558u);
    EXPECT_EQ(distinct.size(), 547u);
    EXPECT_EQ(house_ids().size(), 288u);
    EXPECT_EQ(house_part_ids().size(), 261u);
    EXPECT_EQ(decor_ids().size(), 238u);
    EXPECT_EQ(stairs_ids().size(), 16u);
    for (const Id id : distinct) {
        const BuildingDef& d = def(id);
        EXPECT_EQ(d.id, id) << id.text();
        EXPECT_NE(d.role, BuildingRole::none) << id.text();
        EXPECT_FALSE(d.label.empty()) << id.text();
        EXPECT_TRUE(d.model.starts_with("assets/") || d.model.starts_with("scenes/")) << id.text();
        EXPECT_TRUE(d.footprint_w <= MAX_FOOTPRINT && d.footprint_h <= MAX_FOOTPRINT) << id.text();
        const Vec3 center = footprint_center_offset(id);
        // The farthest a room can reach from its building's first cell: half its size, plus its
        // shift to either side, plus the way to the middle of the footprint. Code that looks for
        // rooms near a point can rely on MAX_ROOM_REACH only while this holds for all buildings.
        const Vec2 room = interior_half_extents(id, 0) + glm::abs(d.interior_offset) + Vec2(center.x, center.z);
        EXPECT_LE(std::max(room.x, room.y), MAX_ROOM_REACH) << id.text();
        // A price of 0 is kept for what only admins may place.
        EXPECT_TRUE(d.price > 0 || d.admin_only) << id.text();
    }
}

TEST(BuildingCatalog, everyBuildingHasANameOfItsOwn) {
    // A missing file becomes an empty table, and the test then fails at the first label without a
    // translation instead of here.
    const int table = translations().add_csv(read_file("content/texts/buildings.csv").value_or(""));
    std::set<std::string> names;
    for (const char* language : {"es", "en", "pt"}) {
        translations().set_language(language);
        names.clear();
        for (const Id id : all_ids()) {
            EXPECT_TRUE(has_translation(label(id).key())) << id.text();
            names.insert(label(id).str());
        }
        // As many labels as different ids, so no two buildings share one. Ids listed twice add the
        // same label again and change nothing.
        EXPECT_EQ(names.size(), 547u) << language;
    }
    // The translations are shared by the whole program, so the language and the table must be put
    // back for the tests that follow.
    translations().set_language("es");
    translations().remove(table);
}

TEST(BuildingCatalog, knowsWhatTheRulesRelyOn) {
    const struct {
        const char* id;
        BuildingRole role;
        int price;
        const char* model;
    } cases[] = {
        {"building_barn_l1", BuildingRole::animal_pen, 350, "assets/models/farm/Buildings/Barn_02.glb"},
        {"building_coop_l1", BuildingRole::animal_pen, 180, "assets/models/farm/Buildings/\u0421hicken\u0421oop_01.glb"},
        {"building_house_02", BuildingRole::house, 50000, "assets/models/farm/Buildings/House_01.glb"},
        {"building_pet_den", BuildingRole::decor, 0, "assets/models/pets/aslan_house.glb"},
        {"building_cozy_wall_1_02_free", BuildingRole::decor, 2400, "assets/models/farm/Buildings/cozy/SM_Walls_Wall1_02.glb"},
        {"building_cozy_wall_16_01", BuildingRole::decor, 1200, "assets/models/farm/Buildings/cozy/SM_Walls_Wall16_01.glb"},
        {"building_cozy_door_frame_01", BuildingRole::decor, 800, "assets/models/farm/Buildings/cozy/Doors/SM_Doors_DoorFrame_01.glb"},
        {"building_foundation_free_01", BuildingRole::foundation, 200, "assets/models/farm/Buildings/diy/foundation_block_01.glb"},
        {"building_decor_bucket_02", BuildingRole::decor, 500, "assets/models/farm/Props/Bucket_01.glb"},
        {"building_decor_yd_waterfall_01", BuildingRole::decor, 10500, "assets/models/farm/Props/decoration/yd_waterfall_01.glb"},
        {"building_decor_veg_grass_03w", BuildingRole::plant, 200, "assets/On_build/decoration/vegetation/grass_03.2.glb"},
        {"building_cozy_wall_../../x_01", BuildingRole::none, 0, ""},
        {"building_barn_l3", BuildingRole::none, 0, ""},
    };
    for (const auto& c : cases) {
        // Asking for an unknown id is allowed and gives an empty definition, so callers tell by
        // the role whether a building exists.
        const BuildingDef& d = def(named(c.id));
        EXPECT_EQ(d.role, c.role) << c.id;
        EXPECT_EQ(d.price, c.price) << c.id;
        EXPECT_EQ(d.model, c.model) << c.id;
    }
    EXPECT_TRUE(def(id("building_cozy_door_01")).requires_door_frame);
    // The frame's id also begins like a door's, so a test by the start of the name alone would
    // make it need a frame itself.
    EXPECT_FALSE(def(id("building_cozy_door_frame_01")).requires_door_frame);
    // Scaled in height so that 0.9746 of the model comes out as exactly one foundation.
    EXPECT_FLOAT_EQ(def(id("building_cozy_stairs_05")).scale.y * 0.9746f, DIY_FOUNDATION_HEIGHT);
    EXPECT_FLOAT_EQ(def(id("building_decor_yd_swing")).scale.x, 2.55f);
    // Without a translation the id itself is shown.
    EXPECT_EQ(label(named("building_nobody_knows")).str(), "building_nobody_knows");
}

TEST(BuildingCatalog, sortsIntoSubcategories) {
    const struct {
        Ids ids;
        size_t count;
    } cases[] = {
        {house_ids_for_subcat(""), 288},       {house_ids_for_subcat("parts"), 8},   {house_ids_for_subcat("stairs"), 11},
        {house_ids_for_subcat("doors"), 12},   {house_ids_for_subcat("garden"), 0},  {decor_ids_for_subcat("all"), 238},
        {decor_ids_for_subcat("fantasy"), 33}, {decor_ids_for_subcat("kitchen"), 5}, {decor_ids_for_subcat("doors"), 0},
    };
    // An empty name gives all houses and "all" gives all decor. A name from the other list gives
    // nothing: garden has no houses, and doors has 12 among the houses but none in decor.
    for (const auto& c : cases) EXPECT_EQ(c.ids.size(), c.count);
    // The first and last entries pin the order of the list, which the counts would not notice.
    EXPECT_EQ(decor_ids().front(), id("building_decor_arch_01"));
    EXPECT_EQ(decor_ids().back(), id("building_decor_veg_t_bamboo_02"));
    for (const Subcat& subcat : decor_subcats()) EXPECT_FALSE(decor_ids_for_subcat(subcat.id).empty()) << subcat.id;
}

TEST(BuildingCatalog, fitsModelsToTheirCells) {
    // A piece is stretched over its cells with 4 cm to spare, cells being 2.5 m: 4 m times 1.26 is
    // 5.04 for two cells, and below 2 m times 1.27 is 2.54 for one. Depth takes the same factor
    // and height stays. Negative x and z together turn the piece half round without mirroring it.
    expect_near(model_scale_for_aabb(def(id("building_cozy_wall_1_02")), {4, 3, 0.2f}), {1.26f, 1, 1.26f});
    expect_near(model_scale_for_aabb(def(id("building_cozy_wall_1_05")), {2, 3, 0.2f}), {-1.27f, 1, -1.27f});
    EXPECT_FLOAT_EQ(model_scale_for_aabb(def(id("building_cozy_stairs_01")), {2, 3, 5}).y, 3.025f / 3);

    // Chosen off centre so that each rule gives another result. The middle lies at x 1 and z -1
    // and the lowest point at y -0.5; doubled and negated that is -2, 2 and 1, which centres the
    // model and sets it on the ground.
    const Box3 bounds{{-1, -0.5f, -2}, {3, 4, 0}};
    expect_near(visual_model_offset(def(id("building_barn_l1")), bounds, Vec3(2)), {-2, 1, 2}, "centred");
    // A leaf is shifted by its low x edge instead of its middle: -1 doubled and negated is 2, so
    // the hinge lies at the origin and the leaf can turn about it.
    expect_near(visual_model_offset(def(id("building_decor_arch_03")), bounds, Vec3(2)), {2, 1, 2}, "on its hinge");
    expect_near(visual_model_offset(def(id("building_door_01")), bounds, Vec3(2)), {-2, 1, 2}, "a house door");
    // In z the wall goes by its front, here at 0, and not by its middle, and it sinks by the sill.
    expect_near(visual_model_offset(def(id("building_cozy_wall_1_01")), bounds, Vec3(2)), {-2, 1 - DIY_WALL_SILL, -DIY_WALL_EDGE_INSET},
                "its face on the edge");
    // Empty bounds add nothing, so only the silo's own shift is left.
    expect_near(visual_model_offset(def(id("building_silo_l1")), {}, Vec3(2)), {0, 0, 0.65f}, "no meshes");
}

TEST(BuildingPlace, footprintsPensAndCheckpointsTurn) {
    // Turns wrap around: -3 is the same as 1. The greenhouse then takes 2 by 3 cells from 5, 5,
    // that is x 5 to 6 and y 5 to 7, so 6, 7 is in and 7, 5 is out.
    const CellRect turned = footprint_cells(id("building_greenhouse_l1"), 5, 5, -3);
    EXPECT_TRUE(turned.w == 2 && turned.h == 3 && turned.has(6, 7) && !turned.has(7, 5));
    EXPECT_TRUE(footprint_cells(named("building_nobody_knows"), 5, 5).empty());
    // Counted from the middle of the first cell: 2 by 3 cells have their centre half a cell along
    // x and a whole cell along z.
    expect_near(footprint_center_offset(id("building_greenhouse_l1"), 1), {1.25f, 0, 2.5f});

    // The barn's pen has one row more than the 3 by 3 cells at the end of the table, and the row
    // goes round with the building: before it in y, before it in x, then behind it in y and in x.
    // Where the row lies before the first cell, the start moves back by one. At 0, 0 that row
    // would be off the grid and is cut, leaving 3 rows.
    const struct {
        Id pen;
        int x, y, rotation;
        CellRect cells;
    } pens[] = {
        {id("building_barn_l1"), 10, 10, 0, {10, 9, 3, 4}},  {id("building_barn_l1"), 10, 10, 1, {9, 10, 4, 3}},
        {id("building_barn_l1"), 10, 10, 2, {10, 10, 3, 4}}, {id("building_barn_l1"), 10, 10, 3, {10, 10, 4, 3}},
        {id("building_barn_l1"), 0, 0, 0, {0, 0, 3, 3}},     {id("building_coop_l1"), 4, 4, 0, {4, 4, 2, 3}},
    };
    for (const auto& p : pens) {
        const CellRect got = pen_cells(p.pen, p.x, p.y, p.rotation);
        EXPECT_TRUE(got.x == p.cells.x && got.y == p.cells.y && got.w == p.cells.w && got.h == p.cells.h)
            << p.pen.text() << " turned " << p.rotation;
    }

    expect_near(checkpoint_world_pos(id("building_barn_l1"), 10, 10, Vec3(0)), {-6.25f, 0, -10.2f});
    // One turn swaps x and z here, since the barn stands on the same cell number in both
    // directions.
    expect_near(checkpoint_world_pos(id("building_barn_l1"), 10, 10, Vec3(0), 1), {-10.2f, 0, -6.25f});
    // Coop and barn have it on opposite sides, so the sign belongs to the building. An unknown
    // building still gets a usable spot, 2.8 m along negative z.
    expect_near(truck_checkpoint_local_offset(id("building_coop_l1")), {0, 0, 5.65f});
    expect_near(truck_checkpoint_local_offset(id("building_barn_l1")), {0, 0, -6.75f});
    expect_near(browse_checkpoint_local_offset(id("building_storage_l1")), {2.4f, 0, -3.95f});
    expect_near(truck_checkpoint_local_offset(named("building_nobody_knows")), {0, 0, -2.8f});
    expect_near(grid_edge_offset(id("building_cozy_wall_1_01"), 1), {1.25f, 0, 0});
}

TEST(BuildingPlace, roomsTurnWithTheirHouse) {
    // The room is not in the middle of its house but 1.39 m off it, towards negative z, then
    // negative x, positive z and positive x as the house turns about -5, -5.
    const Vec2 centers[] = {{-5, -6.39f}, {-6.39f, -5}, {-5, -3.61f}, {-3.61f, -5}};
    for (int q = 0; q < 4; ++q) {
        const Building house[] = {on_cell("building_house_02", 10, 10, q)};
        const Vec3 middle{centers[q].x, 0, centers[q].y};
        // The room reaches 2.5 m to each side and 2.5 m up: 2.49 is inside, 2.51 is not, and the
        // upper limit itself still counts.
        EXPECT_TRUE(point_in_any_interior(house, middle + Vec3(2.49f, 2.5f, -2.49f))) << q;
        EXPECT_FALSE(point_in_any_interior(house, middle + Vec3(2.51f, 0, 0))) << q;
        EXPECT_FALSE(point_in_any_interior(house, middle + Vec3(0, 2.51f, 0))) << q;
        EXPECT_FLOAT_EQ(interior_floor_y_at(house, centers[q]), 0.33f);
        // A table may reach a little into the wall.
        EXPECT_TRUE(interior_fits_furniture(house, middle + Vec3(2.2f, 1, 0), id("building_decor_md_furn_01")));
        EXPECT_FALSE(interior_fits_furniture(house, middle + Vec3(2.3f, 1, 0), id("building_decor_md_furn_01")));
        // A chair leans on it from outside, and stands in no wall.
        for (const auto& [away, reaches] : {std::pair(2.7f, true), std::pair(2.85f, true), std::pair(2.95f, false)}) {
            // The chair is 0.25 m deep to each side, so its near face is at 2.45, 2.6 and 2.7 m
            // from the middle. The first two touch the wall around the room, the last stands free.
            const Vec3 chair = middle + Vec3(0.5f, 0, away);
            EXPECT_EQ(reaches_into_bought(house, {chair - Vec3(0.25f, 0, 0.25f), chair + Vec3(0.25f, 1, 0.25f)}), reaches) << away;
        }
    }
    // With no house there is no floor, and callers get NO_SUPPORT rather than 0, which could be a
    // real height.
    EXPECT_EQ(interior_floor_y_at({}, {0, 0}), NO_SUPPORT);
}

TEST(BuildingPlace, freeThingsKeepTheirDistance) {
    // The rule is for two things of the same kind: a second bench needs more than 17 cm sideways
    // or enough height above the first, while a chair may share its very spot.
    const Building bench[] = {at("building_decor_bench_01", {3, 0, 0})};
    const struct {
        const char* id;
        Vec3 pos;
        bool ok;
    } cases[] = {
        {"building_decor_bench_01", {3.17f, 0, 0}, false},
        {"building_decor_bench_01", {3.19f, 0, 0}, true},
        {"building_decor_bench_01", {3, 0.36f, 0}, true},
        {"building_decor_chair_01", {3, 0, 0}, true},
    };
    for (const auto& c : cases) EXPECT_EQ(free_same_mesh_ok(bench, named(c.id), c.pos), c.ok) << c.pos.x;
    // The sink is 0.9 by 0.4 m to its sides. Free angles are treated as the nearer of straight and
    // crosswise: 45 already swaps the sides, 44 and 136 do not, and -45 counts like 315.
    for (const float swapped : {45.0f, 90.0f, 225.0f, 270.0f, -45.0f})
        EXPECT_FLOAT_EQ(free_place_half_xz(id("building_decor_tk_sink_01"), swapped).x, 0.4f) << swapped;
    for (const float straight : {0.0f, 44.0f, 136.0f, 180.0f, 360.0f})
        EXPECT_FLOAT_EQ(free_place_half_xz(id("building_decor_tk_sink_01"), straight).x, 0.9f) << straight;

    // The limits are not alike on both sides: x -2.5 still belongs to the overhang and 2.5 does
    // not. In z, 38.5 is in and 38.6 is out.
    EXPECT_TRUE(is_entrance_overhang_local({0, 0, 37}) && is_entrance_overhang_local({-2.5f, 0, 38.5f}));
    EXPECT_FALSE(is_entrance_overhang_local({2.5f, 0, 37}) || is_entrance_overhang_local({0, 0, 36}) ||
                 is_entrance_overhang_local({0, 0, 38.6f}));
}

TEST(CozyKit, piecesFindTheirHeight) {
    const Building foundation = on_cell("building_foundation_01", 5, 5, 0, 0.12f);
    std::vector<Building> house{foundation};
    const Vec3 cell = PBC::cell_to_local(5, 5);
    const Vec2 middle{cell.x, cell.z};

    // A foundation at 0.12 carries a wall at 1.18, which is 1.06 higher. A story adds 3 m, and
    // story 5 gives 1.18 plus 9, because stories above the third are held to it.
    EXPECT_FLOAT_EQ(diy_wall_foot_y_at_story(house, 5, 5, 0, 0), 1.18f);
    EXPECT_FLOAT_EQ(diy_wall_foot_y_at_story(house, 5, 5, 0, 1), 4.18f);
    EXPECT_FLOAT_EQ(diy_wall_foot_y_at_story(house, 5, 5, 0, 5), 10.18f);
    // A floor lies 3.5 cm lower than a wall's foot: 1.145 plus two stories of 3 m.
    EXPECT_FLOAT_EQ(diy_floor_place_y_at(house, middle, 2), 7.145f);
    EXPECT_FLOAT_EQ(diy_wall_stack_foot_y(house, 5, 5, 0), 1.18f);
    // Supports are searched a little beyond their own cell: a point one cell off in both
    // directions still finds the foundation, two cells off along x does not.
    EXPECT_GE(diy_foundation_y_at(house, middle + Vec2(2.5f)), 0) << "the diagonal neighbour";
    EXPECT_EQ(diy_foundation_y_at(house, middle + Vec2(5, 0)), NO_SUPPORT);

    house.push_back(on_cell("building_cozy_floor_09", 5, 5, 0, 1.145f));
    // With a floor laid the wall stands on it, 8.5 cm above the floor's own height: 1.145 becomes
    // 1.23. The floor counts for the story it lies in and not for the one above.
    EXPECT_FLOAT_EQ(diy_wall_foot_y_at_story(house, 5, 5, 0, 0), 1.23f);
    EXPECT_TRUE(diy_floor_covers_story(house, 5, 5, 0));
    EXPECT_FALSE(diy_floor_covers_story(house, 5, 5, 1));

    house = {foundation, on_cell("building_cozy_wall_12_01", 5, 5)};  // stored before it had a height
    // A stored height of 0 is not taken as the ground: the wall is reckoned from its foundation at
    // 1.18, and the next one starts 2.94 m higher.
    EXPECT_FLOAT_EQ(diy_wall_stack_foot_y(house, 5, 5, 0), 4.12f);
    EXPECT_FLOAT_EQ(support_roof_y_at(house, middle), 4.12f);

    const Building high[] = {on_cell("building_foundation_01", 0, 0, 0, 5), on_cell("building_cozy_floor_09", 0, 0, 0, 6.025f)};
    // The same steps at another height: the floor at 6.025 plus 0.085, though the foundation alone
    // would give 6.06.
    EXPECT_FLOAT_EQ(diy_wall_foot_y_at_story(high, 0, 0, 0, 0), 6.11f);
}

TEST(CozyKit, wallsAreCountedFromBothSides) {
    // Both walls stand on the one edge between the cells 4, 4 and 4, 5, the first seen from one
    // side and the second from the other. They must count as two stories of one wall, whichever
    // side is asked.
    const Building pair[] = {on_cell("building_cozy_wall_1_01", 4, 4, 0), on_cell("building_cozy_wall_1_01", 4, 5, 2)};
    EXPECT_EQ(diy_wall_story_count(pair, 4, 4, 0), 2);
    EXPECT_EQ(diy_wall_story_count(pair, 4, 5, 2), 2);
    EXPECT_EQ(diy_wall_story_count(pair, 4, 4, 1), 0);
    // Stories are numbered from 0, so two walls on an edge give 1 and four give 3.
    EXPECT_EQ(diy_max_working_story(pair), 1);
    // Four equal walls without a height: stories come from the number of walls on an edge, not
    // from where they were stored.
    const std::vector<Building> tower(4, on_cell("building_cozy_wall_1_02", 4, 4, 1));
    EXPECT_EQ(diy_wall_story_count(tower, 4, 5, 1), 4) << "a wide wall covers two cells";
    EXPECT_EQ(diy_max_working_story(tower), 3);
}

TEST(CozyKit, roofsAndStairsNeedTheirSupport) {
    const Building wall[] = {at("building_cozy_wall_1_01_free", {5, 0, 5})};
    // A roof may have its middle up to somewhere between 2.2 and 2.3 m from a wall.
    EXPECT_TRUE(diy_roof_walls_ok(wall, {7.2f, 5}));
    EXPECT_FALSE(diy_roof_walls_ok(wall, {7.3f, 5}));

    const Id stairs = id("building_cozy_stairs_01");  // 1.25 by 2.8 m to each side
    // The stairs reach 2.8 m towards the wall, and the wall has some thickness of its own: 2.84 m
    // between the middles is enough, 2.82 is not.
    EXPECT_TRUE(diy_stairs_clear_of_walls(wall, {5, 0, 5 + 2.84f}, stairs));
    EXPECT_FALSE(diy_stairs_clear_of_walls(wall, {5, 0, 5 + 2.82f}, stairs));
    // A wall on cells stands on their edge: stairs may lie along it, not through it.
    const Building edge[] = {on_cell("building_cozy_wall_1_01", 10, 10, 2)};
    // Turned by 90 the stairs lie along the wall and reach 1.25 m towards it. The edge is 1.25 m
    // from the middle of the cell, so these 10 cm keep them apart; moved back by 1.2 m they would
    // lie across it.
    const Vec3 beside = PBC::cell_to_local(10, 10) + Vec3(0, 0, 0.1f);
    EXPECT_TRUE(diy_stairs_clear_of_walls(edge, beside, stairs, 90));
    EXPECT_FALSE(diy_stairs_clear_of_walls(edge, beside - Vec3(0, 0, 1.2f), stairs, 90));
    const Building upstairs[] = {on_cell("building_cozy_wall_1_01", 10, 10, 2, 4.11f)};
    // The same spot in plan as the refused one. The wall stands at 4.11 and the stairs begin at
    // 1.1, so height has to be compared as well.
    EXPECT_TRUE(diy_stairs_clear_of_walls(upstairs, beside + Vec3(0, 1.1f, -1.2f), stairs, 90)) << "a wall of the story above";
    // One cell is left empty between the blocks. Stairs over it reach both with their ends, which
    // is enough; with one block and moved away from it, they have no footing at the far end.
    const Building blocks[] = {on_cell("building_foundation_01", 14, 14), on_cell("building_foundation_01", 14, 16)};
    const Vec3 on_them = PBC::cell_to_local(14, 15);
    EXPECT_TRUE(diy_stairs_footing_ok(blocks, on_them, stairs));
    EXPECT_FALSE(diy_stairs_footing_ok({blocks, 1}, on_them + Vec3(0, 0, 0.1f), stairs));

    // A tropical house on its platform: the roof follows the platform, however the house was stored.
    for (const float stored : {0.0f, 1.57f}) {
        const Building platform[] = {on_cell("building_tropical_floor_01", 10, 10),
                                     on_cell("building_tropical_house_01", 10, 10, 0, stored)};
        const Vec2 center = building_local_center_xz(platform[0]);
        // The platform lifts the house by 1.57 and the roof is 2.4 above that, 3.97 in all. A
        // house stored with 1.57 must not be lifted twice. With nothing below, 2.4 alone remains.
        EXPECT_FLOAT_EQ(support_roof_y_at(platform, center), 3.97f);
    }
    EXPECT_FLOAT_EQ(support_roof_y_at({}, {0, 0}), 2.4f);
}

class Doors : public testing::Test {
protected:
    // Sockets are kept in memory after reading, so a new file or folder takes effect only with the
    // reload at the end.
    void use_sockets(const char* json) {
        const std::string folder = testing::TempDir() + "tb_doors/";
        make_folders(folder);
        ASSERT_TRUE(write_file(folder + "house_door_sockets.json", json));
        set_data_folder(folder);
        reload_authored_door_socks();
    }
    // Runs after a failed check too, so later tests never see the temporary folder or its sockets.
    void TearDown() override {
        set_data_folder(_data);
        reload_authored_door_socks();
    }

private:
    // Taken when the fixture is built, before use_sockets can change the folder.
    const std::string _data = data_folder();
};

TEST_F(Doors, hangInTheSocketsOfHouses) {
    // Damaged entries beside good ones: the 7 is passed over and the socket before it stays,
    // fields left out get defaults, and a text in place of a list means no sockets.
    use_sockets(R"({"building_house_01": [{"x": 0, "y": 0.35, "z": -2.5, "yaw": 0}, 7],
                    "building_tropical_house_01": [{"y": 0.1}], "building_house_02": "none"})");
    const Vec3 sides[] = {{0, 0.35f, -2.5f}, {-2.5f, 0.35f, 0}, {0, 0.35f, 2.5f}, {2.5f, 0.35f, 0}};
    for (int q = 0; q < 4; ++q) {
        // Turns from -4 to -1 must act like 0 to 3.
        const Building house[] = {on_cell("building_house_01", 10, 10, q - 4)};
        const auto sockets = house_door_sockets(house[0]);
        ASSERT_EQ(sockets.size(), 1u);
        // The file gives the place relative to the middle of the unturned house, which is at -5,
        // -5 here; it goes round with the house, and the yaw grows by 90 a turn.
        expect_near(sockets[0].pos, Vec3(-5, 0, -5) + sides[q]);
        EXPECT_FLOAT_EQ(sockets[0].yaw, 90.0f * q);
        // A door may be 2.4 m beside the socket and still snap to it, but 2.6 m above it belongs
        // to no socket.
        EXPECT_TRUE(house_door_place_ok(house, sockets[0].pos + Vec3(2.4f, 0, 0)));
        EXPECT_FALSE(house_door_place_ok(house, sockets[0].pos + Vec3(0, 2.6f, 0)));
        // A door need not hang exactly in the socket to take it: 0.89 m beside is close enough.
        const Building with_door[] = {house[0], at("building_door_01", sockets[0].pos + Vec3(0.89f, 0, 0))};
        EXPECT_FALSE(house_door_place_ok(with_door, sockets[0].pos)) << "taken";
    }
    EXPECT_FALSE(house_has_authored_door_socket(id("building_house_02")));

    const Building raised[] = {on_cell("building_tropical_floor_01", 10, 10), on_cell("building_tropical_house_01", 10, 10)};
    // Needs the list of the other buildings to find the platform below: 1.57 for it plus 0.1 from
    // the file.
    EXPECT_FLOAT_EQ(house_door_sockets(raised[1], raised).at(0).pos.y, 1.67f);

    // An unreadable file clears what was loaded before; house_01 had a socket until now.
    use_sockets("{ broken");
    EXPECT_FALSE(house_has_authored_door_socket(id("building_house_01")));
}

TEST(CozyDoors, snapIntoWallsAndFrames) {
    const Building wall[] = {at("building_cozy_wall_12_03_free", {5, 1, 5}, 90)};
    // The height asked for does not matter, as the socket takes that of the wall: 0 goes in and 1
    // comes out. A point 1 m away finds the wall, one 3.1 m away does not.
    const auto frame = nearest_cozy_frame_wall_socket(wall, {6, 0, 5});
    ASSERT_TRUE(frame);
    expect_near(frame->pos, {4.935f, 1, 5});
    EXPECT_FLOAT_EQ(frame->yaw, 90);
    EXPECT_FALSE(nearest_cozy_frame_wall_socket(wall, {8.1f, 0, 5}));

    const Building frames[] = {at("building_cozy_door_frame_01", {5, 1, 5}), at("building_cozy_door_frame_02", {-5, 1, 5}, 180)};
    // The leaf sits a little off the middle of its frame, and how far depends on the frame: 0.172
    // m in the first, 0.038 m in the second, which is of another kind and turned round.
    expect_near(nearest_cozy_door_socket(frames, {5, 0, 5}, id("building_cozy_door_03"))->pos, {5, 1, 5.172f});
    expect_near(nearest_cozy_door_socket(frames, {-5, 0, 5}, id("building_cozy_door_03"))->pos, {-5, 1, 5.038f});
    // A house door does not fit these frames, even right in front of one.
    EXPECT_FALSE(nearest_cozy_door_socket(frames, {5, 0, 5}, id("building_door_01")));

    const Building openings[] = {at("building_decor_arch_01", {5, 0, 20}), at("building_decor_arch_wide_01", {5, 0, -20}), frames[1]};
    const char* leaves[] = {"building_decor_arch_03", "building_decor_arch_wide_03", "building_cozy_door_01"};
    // How far from its opening a leaf may be, in the order of openings; the wide arch lets it be
    // farther away.
    const float reach[] = {2.2f, 3.88f, 2.2f};
    for (int i = 0; i < 3; ++i)
        for (int leaf = 0; leaf < 3; ++leaf) {
            const Vec3 middle(openings[i].pos_x, 0, openings[i].pos_z);
            const auto near = [&](float away) {
                // Gives the rule a single opening at a time, so that no other can answer for it.
                return near_door_frame({&openings[i], 1}, middle + Vec3(away, 0, 0), Id::of(leaves[leaf]));
            };
            // Just within reach only the leaf made for this opening is accepted. Just beyond it,
            // the next check wants all three refused, the right one too.
            EXPECT_EQ(near(reach[i] - 0.05f), i == leaf) << leaves[leaf] << " in " << openings[i].building_id.text();
            EXPECT_FALSE(near(reach[i] + 0.05f)) << leaves[leaf];
        }
}
