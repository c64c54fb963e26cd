#include "tests/server/town.h"

// From bare ground to eggs in the warehouse.
TEST(Building, ANewFarmYard) {
    auto server = open_town({.settled = true});
    Guest ana(*server), neighbour(*server);
    const int64_t slot = own_plot(ana.join("Ana"))["slot_id"].whole(-1);
    neighbour.join("Bea");
    ana.stand(1, 1);  // the shops are in town
    const auto buy = [&](const std::string& item, int qty) {
        return ana.ask(R"({"op":"shop_buy","item_id":")" + item + "\",\"qty\":" + std::to_string(qty) + "}", "shop_ok");
    };
    const std::string warehouse = R"(,"item_id":"building_storage_l1")", hen = R"(,"item_id":"animal_hen")";

    EXPECT_EQ(ana.ask(at("place_building", slot, 11, 21, warehouse), "building_place_ok")["msg"].text(), "no tienes ese item");
    EXPECT_LT(buy("building_storage_l1", 2)["gold"].whole(), 500);
    EXPECT_EQ(ana.ask(at("place_building", slot, 12, 24, warehouse), "building_place_ok")["msg"].text(), "espacio ocupado");  // a bed
    const Json placed = ana.ask(at("place_building", slot, 12, 21, warehouse), "building_place_ok");
    EXPECT_EQ(placed["property"]["buildings"].size(), 1u) << placed.str();
    EXPECT_FALSE(placed["property"].has("tiles"));
    EXPECT_EQ(neighbour.last("property_update")["property"]["buildings"][0]["building_id"].text(), "building_storage_l1");
    EXPECT_EQ(ana.ask(at("place_building", slot, 12, 21, warehouse), "building_place_ok")["msg"].text(), "solo un almacén por parcela");
    EXPECT_EQ(ana.ask(at("place_animal", slot, 12, 22, hen), "animal_place_ok")["msg"].text(), "no tienes ese item");

    ana.say(R"({"op":"equip_tool","item_id":"tool_axe"})");
    ana.say(at("chop_tree", slot, 16, 24));
    const std::string wood = R"(,"item_id":"item_wood","qty":)";
    EXPECT_EQ(ana.ask(at("deposit_storage", slot, 0, 0, wood + "9"), "deposit_ok")["msg"].text(), "no tienes ese item");
    EXPECT_EQ(qty_of(ana.ask(at("deposit_storage", slot, 0, 0, wood + "4"), "deposit_ok")["property"]["stored"], "item_wood"), 4);
    EXPECT_EQ(ana.ask(at("remove_building", slot, 12, 21), "building_remove_ok")["msg"].text(), "vacía el almacén antes de quitarlo");
    EXPECT_EQ(qty_of(ana.ask(at("withdraw_storage", slot, 0, 0, wood + "4"), "withdraw_ok")["inventory"], "item_wood"), 4);
    EXPECT_EQ(qty_of(ana.ask(at("remove_building", slot, 12, 21), "building_remove_ok")["inventory"], "building_storage_l1"), 2);

    EXPECT_EQ(ana.ask(at("remove_tile", slot, 12, 24, R"(,"layer":"ground")"), "remove_ok")["property"]["tiles"].size(), 9u);
    EXPECT_EQ(neighbour.ask(at("place_tile", slot, 12, 24, R"(,"tile_id":"tile_soil")"), "place_ok")["msg"].text(), "not your active plot");
    EXPECT_EQ(ana.ask(at("place_tile", slot, 12, 24, R"(,"tile_id":"tile_soil")"), "place_ok")["property"]["tiles"].size(), 10u);
}

TEST(Building, HensLayOncePerWait) {
    auto server = open_town({.settled = true});
    Guest ana(*server);
    const int64_t slot = own_plot(ana.join("Ana"))["slot_id"].whole(-1);
    for (int day = 0; day < 3; ++day) {  // the coop is for the second level
        for (int x = 11; x < 16; ++x) ana.say(at("action_sow", slot, x, 24, R"(,"seed_type":"seed_wheat")"));
        server->advance(200);
        for (int x = 11; x < 16; ++x) ana.say(at("action_harvest", slot, x, 24));
    }
    ana.stand(1, 1);
    ana.say(R"({"op":"shop_buy","item_id":"building_coop_l1","qty":1})");
    ana.say(R"({"op":"shop_buy","item_id":"animal_hen","qty":1})");
    const Json coop = ana.ask(at("place_building", slot, 12, 21, R"(,"item_id":"building_coop_l1")"), "building_place_ok");
    ASSERT_EQ(coop["op"].text(), "building_place_ok") << coop.str();
    EXPECT_EQ(ana.ask(at("place_animal", slot, 15, 21, R"(,"item_id":"animal_hen")"), "animal_place_ok")["msg"].text(),
              "coloca el animal dentro de un corral construido");
    EXPECT_EQ(ana.ask(at("place_animal", slot, 12, 22, R"(,"item_id":"animal_hen")"), "animal_place_ok")["property"]["animals"].size(), 1u);
    EXPECT_EQ(ana.ask(at("collect_animal", slot, 12, 22), "animal_collect_ok")["msg"].text(), "espera 240s");
    server->advance(240);
    EXPECT_EQ(qty_of(ana.ask(at("collect_animal", slot, 12, 22), "animal_collect_ok")["inventory"], "product_egg"), 1);
    EXPECT_EQ(ana.ask(at("remove_building", slot, 12, 21), "building_remove_ok")["msg"].text(),
              "sacá los animales antes de moverlo o quitarlo");
    EXPECT_EQ(qty_of(ana.ask(at("remove_animal", slot, 12, 22), "animal_remove_ok")["inventory"], "product_chicken"), 3);
}

TEST(Building, WhatStandsFreelyBelongsToTheCellsUnderIt) {
    auto server = open_town({.settled = true});
    Guest ana(*server);
    const int64_t slot = own_plot(ana.join("Ana"))["slot_id"].whole(-1);
    ana.stand(1, 1);
    ana.say(R"({"op":"shop_buy","item_id":"building_foundation_free_01","qty":1})");
    const Json placed = ana.ask(
        at("place_building", slot, 3, 3, R"(,"item_id":"building_foundation_free_01","x":-1,"y":0.12,"z":16,"rot_y":90)"),
        "building_place_ok");
    const Json& building = placed["property"]["buildings"][0];
    EXPECT_EQ(building["cell_x"].whole(), 13) << placed.str();
    EXPECT_EQ(building["cell_y"].whole(), 20);
    EXPECT_EQ(building["rotation"].whole(), 1);
}
