/*
 * Checks how a building record becomes something that stands, moves and glows in the scene. A
 * record goes through where_it_stands, which gives a Standing with position, yaw and story;
 * FarmBuilding takes slot, record and Standing and hangs a visual with its doors and lamps below
 * itself. Later changes reach it through follow, whose answer tells whether the building could
 * take them on as it is. What needs time moves only with run_frame, so the tests set the scene,
 * change the record, call follow and then run frames. Light lists and burning fuel are also
 * checked straight from their inputs, without a scene.
 */
#include "base/json.h"
#include "base/time.h"
#include "engine/physics/static_body.h"
#include "engine/render/lights.h"
#include "engine/render/model_instance.h"
#include "engine/scene/scene_tree.h"
#include "game/buildings/light_rig.h"
#include "game/buildings/plot_door.h"
#include "game/buildings/pot_fire.h"
#include "game/common/ladder_zone.h"
#include "game/common/town_hour.h"
#include "game/effects/mesh_tint.h"

#include <gtest/gtest.h>

TEST(Standing, things_stand_on_what_carries_them) {
    // Adds the piece itself to the list last, so a case names only what else is on the plot.
    const auto stand = [](const Building& one, std::vector<Building> all = {}, std::vector<Tile> tiles = {}) {
        all.push_back(one);
        return where_it_stands(one, all, tiles);
    };
    // On its cells, turned with its footprint.
    const Standing barn = stand({.building_id = id("building_barn_l1"), .cell_x = 4, .cell_y = 4, .rotation = -1});
    // Yaw comes back in the positive range: one quarter turn backwards is expected as 270 degrees,
    // not as -90, and EXPECT_NEAR would not treat the two as equal.
    EXPECT_NEAR(barn.yaw, radians(270), 1e-4f);
    EXPECT_EQ(barn.position.y, 0);
    // Free, with degrees before quarter turns.
    EXPECT_NEAR(stand({.building_id = id("building_barn_l1"), .rotation = 1, .place_uid = 3, .pos_x = 1, .rot_y = 30}).yaw, radians(30),
                1e-4f);
    // A cozy floor on its foundation, and one a story higher.
    const Building base{.building_id = BuildingCatalog::foundation_ids()[0], .cell_x = 5, .cell_y = 5};
    const Building floor{.building_id = BuildingCatalog::cozy_floor_ids()[0], .cell_x = 5, .cell_y = 5};
    const Standing ground = stand(floor, {base});
    EXPECT_GT(ground.position.y, 0.5f);
    EXPECT_EQ(ground.story, 0);
    // With no foundation below, the top of the floor, its position plus its thickness, must clear
    // the plot surface by more than 0.05, or the lawn would cover it.
    EXPECT_GT(stand(floor).position.y + BuildingCatalog::DIY_FLOOR_THICKNESS, PBC::PLOT_SURFACE_Y + 0.05f) << "on the lawn it is seen";
    Building above = floor;
    above.place_uid = 9;
    above.pos_x = ground.position.x;
    above.pos_z = ground.position.z;
    // Exactly one wall height above the ground floor is enough to count as story 1, although the
    // record still names the same cell.
    above.pos_y = ground.position.y + BuildingCatalog::DIY_WALL_HEIGHT;
    EXPECT_EQ(stand(above, {base, floor}).story, 1);
}

TEST(Standing, furniture_of_older_records_reaches_through_no_wall) {
    const Building house{.building_id = id("building_house_02"), .cell_x = 10, .cell_y = 10};
    const Building all[] = {house};
    const auto stands_at = [&](float x, float yaw) {
        // The table is absent from the list it is checked against; only the house can push it.
        const Building table{
            .building_id = id("building_decor_md_furn_01"), .place_uid = 3, .pos_x = x, .pos_y = 0.33f, .pos_z = -6.4f, .rot_y = yaw};
        return where_it_stands(table, all, {}).position;
    };
    // The limit lies at x = -5 + 2.5 = -2.5 and the unturned table reaches 0.65 to each side.
    // Asked for at -2.8 it would reach -2.15, so it is moved back to -3.15. Turned by 90 degrees
    // it reaches only 0.42 and needs to go no further than -2.92.
    EXPECT_NEAR(stands_at(-2.8f, 0).x, -5 + 2.5f - 0.65f, 0.01f);
    EXPECT_NEAR(stands_at(-2.8f, 90).x, -5 + 2.5f - 0.42f, 0.01f) << "turned, it is narrower";
    // Compared exactly, not nearly: a piece that touches no wall must keep its recorded position
    // to the last bit.
    EXPECT_EQ(stands_at(-5.3f, 0), Vec3(-5.3f, 0.33f, -6.4f)) << "clear of all walls";
    EXPECT_EQ(stands_at(8, 0).x, 8) << "in no room";
}

// Nothing sticks out of a ceiling: what has no room below one says so.
TEST(Standing, what_is_taller_than_a_story_is_known) {
    SceneTree tree;
    for (const Id building : BuildingCatalog::all_ids()) {
        const BuildingDef& def = BuildingCatalog::def(building);
        // Only pieces that are placed freely are measured; kit pieces and stairs are left out.
        if (def.placement_mode != PlaceMode::free || def.kit_piece != KitPiece::none || def.role == BuildingRole::stairs) continue;
        auto* visual = static_cast<Node3D*>(tree.root().add_child(building_visual(def)));
        Box3 body;
        MeshTint::each_model(*visual, [&](ModelInstance& model) { body.add(model.world_bounds()); });
        // Works both ways: a model more than 0.05 above the wall height must state its height,
        // since a tall_m left at 0 fails here, and a height that is stated must fit the model even
        // when the piece is low.
        if (body.high.y > BuildingCatalog::DIY_WALL_HEIGHT + 0.05f || def.tall_m > 0)
            EXPECT_NEAR(def.tall_m, body.high.y, 0.1f) << building.text();
        visual->free();
    }
}

TEST(Standing, cozy_pieces_keep_the_height_on_which_they_were_set) {
    const Id wall = BuildingCatalog::cozy_wall_ids()[0], floor = BuildingCatalog::cozy_floor_ids()[0];
    const std::vector<Building> house = {{.building_id = BuildingCatalog::foundation_ids()[0], .cell_x = 5, .cell_y = 5},
                                         {.building_id = wall, .cell_x = 5, .cell_y = 5, .pos_y = 1.06f},
                                         {.building_id = wall, .cell_x = 5, .cell_y = 5},  // an old record
                                         {.building_id = floor, .cell_x = 5, .cell_y = 5, .pos_y = 4.025f}};
    // Same order as the records in house. The second wall has no height of its own and shares its
    // cell with the first, so it is expected on top of it, 3 higher: 1.06 + 3 = 4.06. The others
    // keep the pos_y they carry.
    const float heights[] = {0, 1.06f, 4.06f, 4.025f};
    for (size_t i = 0; i < house.size(); ++i) EXPECT_NEAR(where_it_stands(house[i], house, {}).position.y, heights[i], 0.001f) << i;
    EXPECT_EQ(where_it_stands(house[3], house, {}).story, 1);
}

TEST(FarmBuilding, the_mill_turns_its_sails_while_it_works) {
    SceneTree tree;
    Building mill{.building_id = id("building_windmill_l1"), .cell_x = 3, .cell_y = 3};
    tree.set_scene(std::make_unique<FarmBuilding>(0, mill, Standing{}));
    auto& building = dynamic_cast<FarmBuilding&>(*tree.scene());
    const auto* sails = building.visual()->child<Node3D>("WindmillCap");
    ASSERT_TRUE(sails);
    EXPECT_GT(sails->position().y, 3);
    const Quat still = sails->rotation();
    // Half a second passes with mill_spinning unset, which shows that time alone does not turn the
    // sails.
    tree.run_frame(0.5f);
    EXPECT_EQ(sails->rotation(), still);
    mill.mill_spinning = true;
    EXPECT_TRUE(building.follow(mill));
    tree.run_frame(0.5f);
    EXPECT_NE(sails->rotation(), still);
    mill.durability = 40;
    EXPECT_FALSE(building.follow(mill)) << "worn walls are another look";
}

TEST(LadderZone, feet_climb_to_the_top_of_what_it_leans_on) {
    SceneTree tree;
    auto house = std::make_unique<World3D>();
    house->set_position({5, 10, 0});
    auto* zone = house->add<LadderZone>(Vec3(1, 4, 1), 3.2f);
    zone->set_position({0, 2, 0.32f});
    tree.set_scene(std::move(house));
    // The zone is 4 high with its middle at 10 + 2, so its foot is at 10. Feet may go from 0.05
    // above that to 0.05 below the 3.2 that was passed in: 10.05 to 13.15, well short of the box's
    // own top at 14.
    EXPECT_NEAR(zone->climb_feet_y_range().low, 10.05f, 1e-4f);
    EXPECT_NEAR(zone->climb_feet_y_range().high, 13.15f, 1e-4f);
    EXPECT_EQ(zone->face_out(), Vec3(0, 0, 1));
    EXPECT_TRUE(zone->contains({5, 11, 0.5f}, 0.1f));
}

TEST(PlotDoor, a_leaf_swings_about_its_hinge_and_pushes_nobody_meanwhile) {
    SceneTree tree;
    Building record{.building_id = id("building_door_01"), .place_uid = 4};
    auto house = std::make_unique<World3D>();
    auto* building = house->add<FarmBuilding>(0, record, Standing{.yaw = radians(90)});
    tree.set_scene(std::move(house));
    auto* door = building->child<PlotDoor>("PlotDoor");
    ASSERT_TRUE(door);
    const auto* body = building->visual()->child<BodyStore>("BuildingCollision");
    const Vec3 shut = building->visual()->position();
    const Box3 bounds = building->model_bounds();
    // Taken while the door is shut, because the visual's transform changes as soon as the leaf
    // swings. The hinge is on the high x side of the model.
    const Vec3 edge = building->visual()->transform().matrix() * Vec4(bounds.high.x, 0, 0, 1);

    record.powered_on = true;
    EXPECT_TRUE(building->follow(record));
    tree.run_frame(0.1f);
    // After 0.1 seconds the leaf is still on its way and its body must not be solid; at 0.6
    // seconds in all it has come to rest and blocks again.
    EXPECT_FALSE(body->solid());
    EXPECT_TRUE(building->follow(record)) << "what the server repeats changes nothing";
    tree.run_frame(0.5f);
    EXPECT_TRUE(body->solid());
    const Vec3 hinge(edge.x, 0, 0), way = building->visual()->position() - hinge;
    // The line from hinge to leaf, turned by -95 degrees from where it was when shut, must give
    // the open position. This checks the angle and the pivot at once.
    EXPECT_NEAR(glm::distance(way, from_yaw(radians(-95)) * (shut - hinge)), 0, 1e-3f);

    door->set_open(false);
    tree.run_frame(0.5f);
    EXPECT_NEAR(glm::distance(building->visual()->position(), shut), 0, 1e-4f);
}

TEST(PlotDoor, what_closes_one_way_swings_together) {
    Node3D farm;
    const auto door = [&](const char* what, Vec3 at, int slot = 0) {
        // Every door gets the same place_uid, so the expectations below rest on kind, slot and
        // position alone.
        const Building record{.building_id = Id::of(what), .place_uid = 1, .pos_x = at.x, .pos_z = at.z};
        return farm.add<FarmBuilding>(slot, record, Standing{.position = at})->child<PlotDoor>("PlotDoor");
    };
    const PlotDoor* left = door("building_decor_arch_03", {0, 0, 9});
    ASSERT_TRUE(left);
    // Two different arch leaves 2 apart in one slot make a pair. Another slot, the same leaf twice
    // or an unrelated door does not.
    EXPECT_TRUE(left->swings_with(*door("building_decor_arch_04", {2, 0, 9})));
    EXPECT_FALSE(left->swings_with(*door("building_decor_arch_04", {2, 0, 9}, 1)));
    EXPECT_FALSE(left->swings_with(*door("building_decor_arch_03", {2, 0, 9})));
    EXPECT_FALSE(left->swings_with(*door("building_door_01", {1, 0, 9})));
    const PlotDoor* first = door("building_cozy_door_02", {5, 0, 0});
    EXPECT_TRUE(first->swings_with(*door("building_cozy_door_03", {5, 0, 0}))) << "older farms have two in one doorway";
    // The same two kinds as above, but 2 apart, are separate doors; for the arch leaves that
    // distance was fine.
    EXPECT_FALSE(first->swings_with(*door("building_cozy_door_03", {7, 0, 0})));
}

TEST(LightRig, reads_what_a_developer_placed_and_forgives_the_rest) {
    // clang-format off
    const struct { const char* light; float cone_deg; bool bulb; Vec3 size; } CASES[] = {
        {R"({"type":"SPOT"})", 45, true, {0.62f, 0.42f, 0.05f}},
        {R"({"type":"spot","spot_angle":30,"has_flare":false})", 30, false, {}},
        {R"({"type":"lantern","pos":"up","color":"red"})", 0, false, {}},
        {R"({"has_flare":true,"flare_mesh":"sphere","flare_size":[0.2,0,0]})", 0, true, {0.4f, 0.4f, 0.4f}},
        {R"({"has_flare":true,"flare_size":[0,0,0]})", 0, true, {0.62f, 0.42f, 0.05f}},
    };
    // clang-format on
    for (const auto& c : CASES) {
        Json building;
        // The 7 in front is no light object and must be skipped, so exactly one light is left.
        ASSERT_TRUE(parse_json(R"({"lights":[7,)" + std::string(c.light) + "]}", building));
        const auto lights = LightRig::read_lights(building);
        ASSERT_EQ(lights.size(), 1u) << c.light;
        EXPECT_NEAR(lights[0].cone, radians(c.cone_deg), 1e-4f) << c.light;
        // Has to be an ASSERT, because the next line reads through bulb.
        ASSERT_EQ(lights[0].bulb != nullptr, c.bulb) << c.light;
        if (c.bulb) EXPECT_LT(glm::distance(lights[0].bulb->bounds.size(), c.size), 0.02f) << c.light;
        EXPECT_EQ(lights[0].color, Color(1.0f, 0.92f, 0.75f)) << c.light;
    }
}

TEST(Lamps, shine_when_the_record_says_so) {
    SceneTree tree;
    Building record{.building_id = id("building_light_path"), .place_uid = 4};
    auto farm = std::make_unique<World3D>();
    auto* building = farm->add<FarmBuilding>(0, record, Standing{});
    tree.set_scene(std::move(farm));
    const auto* lamp = building->find<Lamp>("L_0");
    ASSERT_TRUE(lamp);
    const int bulb = building->visual()->find<ModelInstance>()->part("Bulb");
    // Looks the model up anew on each call, while the lamp found above is expected to stay the
    // same node through every follow.
    const auto glow = [&] { return building->visual()->find<ModelInstance>()->material(bulb).emission_energy; };
    // Goes on and off more than once, to catch a switch that works only the first time. No frame
    // runs before the checks, so follow must take effect at once.
    for (const bool lit : {false, true, false, true}) {
        record.lit = lit;
        EXPECT_TRUE(building->follow(record));
        EXPECT_EQ(lamp->shown(), lit);
        EXPECT_EQ(glow() > 0, lit);
    }
}

// Takes the sun's place in the scene and reports whatever hour the test writes into it.
struct HeldSun : Node3D, KeepsHour {
    HeldSun() { join(id("world_sun")); }
    TownHour shown_hour() const override { return {hour, {}}; }
    int hour = 12;
};

TEST(FireGlow, lights_what_lies_around_by_night) {
    SceneTree tree;
    auto farm = std::make_unique<World3D>();
    auto* sun = farm->add<HeldSun>();
    const auto* campfire = farm->add<FarmBuilding>(0, Building{.building_id = id("building_decor_fire_01"), .place_uid = 4}, Standing{});
    const auto* bench = farm->add<FarmBuilding>(0, Building{.building_id = id("building_decor_bench_01"), .place_uid = 5}, Standing{});
    tree.set_scene(std::move(farm));
    const auto* light = campfire->find<Lamp>();
    ASSERT_TRUE(light);
    EXPECT_FALSE(bench->find<Lamp>());
    for (const int hour : {12, 23, 12}) {
        sun->hour = hour;
        // Gives the glow 6 seconds to settle after each change of hour. The second noon shows that
        // the light also goes out again.
        for (int i = 0; i < 60; ++i) tree.run_frame(0.1f);
        EXPECT_EQ(light->shown(), hour == 23) << hour;
    }
}

TEST(Waterfall, gives_way_with_its_rocks) {
    // Never enters a tree, so both water parts must exist as soon as the building is constructed.
    FarmBuilding garden(0, {.building_id = id("building_decor_yd_waterfall_01"), .place_uid = 4}, Standing{});
    for (const char* water : {"Ribbon", "PoolSurface"}) {
        const auto* part = garden.find<ModelInstance>(water);
        ASSERT_TRUE(part) << water;
        EXPECT_TRUE(part->settings().gives_way) << water;
    }
}

TEST(PotFire, logs_burn_down_to_embers) {
    // clang-format off
    const struct { const char* fuel; double age; bool logs, charcoal; int smoke; } CASES[] = {
        {"logs", 0, true, false, 0},    {"logs", 45, true, false, 16},  {"logs", 60, true, true, 16},
        {"logs", 70.2, true, true, 16}, {"logs", 70.8, false, true, 16}, {"logs", 95, false, true, 22},
        {"logs", 300, false, true, 28}, {"charcoal", 0, false, true, 0},
    };
    // clang-format on
    for (const auto& c : CASES) {
        const PotFire::Burn burn = PotFire::burn_at(Id::of(c.fuel), c.age);
        EXPECT_EQ(burn.logs, c.logs) << c.fuel << c.age;
        EXPECT_EQ(burn.charcoal, c.charcoal) << c.fuel << c.age;
        EXPECT_EQ(burn.smoke, c.smoke) << c.fuel << c.age;
    }
}

TEST(CraftStation, fire_and_sign_follow_the_record) {
    // Holds the clock at 5000, so the fire has burned for 10 and the butter is due in 2. Advancing
    // by 3 passes 5002, and the next frame shows the sign.
    hold_clocks(5000);
    SceneTree tree;
    Building pot{.building_id = id("building_decor_craft_pot"), .place_uid = 4};
    auto farm = std::make_unique<World3D>();
    auto* building = farm->add<FarmBuilding>(0, pot, Standing{});
    tree.set_scene(std::move(farm));
    EXPECT_FALSE(building->find("CraftLiquid"));
    pot.fuel_state = id("logs");
    pot.lit_at = 4990;
    pot.craft_out_id = id("product_butter");
    pot.craft_out_qty = 1;
    pot.craft_ready_at = 5002;
    EXPECT_TRUE(building->follow(pot));
    const Node* liquid = building->find("CraftLiquid");
    EXPECT_TRUE(liquid);
    const auto* sign = building->child<Node3D>("CraftReadyMarker");
    tree.run_frame(0.5f);
    EXPECT_FALSE(sign->visible());
    advance_clocks(3);
    tree.run_frame(0.5f);
    EXPECT_TRUE(sign->visible());
    pot.craft_out_id = {};  // fetched
    EXPECT_TRUE(building->follow(pot));
    EXPECT_FALSE(sign->visible());
    // Compares the pointer, not mere presence: taking out the product must not rebuild the liquid.
    // It depends on the fuel and goes only when fuel_state turns to none.
    EXPECT_EQ(building->find("CraftLiquid"), liquid) << "the fire burns on";
    pot.fuel_state = id("none");
    EXPECT_TRUE(building->follow(pot));
    EXPECT_FALSE(building->find("CraftLiquid"));
}
