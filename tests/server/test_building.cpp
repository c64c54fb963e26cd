/*
 * Plays the building rules through the messages a player would send: buying, placing, storing,
 * keeping hens, painting and taking down. Ana joins and learns her slot, and the tests then send
 * requests for cells of that plot and read the answer, which is either the awaited message or a
 * refusal with its reason in msg. State builds up inside a test, so the order of requests matters:
 * a refusal is often followed by the same request once its cause is gone. Tests share nothing with
 * each other, as each opens its own town.
 */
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
    // These pieces begin with a comma because they are added behind the fields that are already in
    // the message.
    const std::string warehouse = R"(,"item_id":"building_storage_l1")", hen = R"(,"item_id":"animal_hen")";

    EXPECT_EQ(ana.ask(at("place_building", slot, 11, 21, warehouse), "building_place_ok")["msg"].text(), "no tienes ese item");
    EXPECT_EQ(buy("building_storage_l1", 2)["msg"].text(), "solo un almacén por parcela");
    EXPECT_LT(buy("building_storage_l1", 1)["gold"].whole(), 500);
    EXPECT_EQ(ana.ask(at("place_building", slot, 12, 24, warehouse), "building_place_ok")["msg"].text(), "espacio ocupado");  // a bed
    // The refusal above cost nothing: the one warehouse that was bought is still in the bag and is
    // set down here.
    const Json placed = ana.ask(at("place_building", slot, 12, 21, warehouse), "building_place_ok");
    EXPECT_EQ(placed["property"]["buildings"].size(), 1u) << placed.str();
    // The answer to a placement leaves the tiles out, so a client must keep those it has.
    EXPECT_FALSE(placed["property"].has("tiles"));
    EXPECT_EQ(neighbour.last("property_update")["property"]["buildings"][0]["building_id"].text(), "building_storage_l1");
    // The limit counts what already stands on the plot as well as what is being bought.
    EXPECT_EQ(buy("building_storage_l1", 1)["msg"].text(), "solo un almacén por parcela") << "it could not be built";
    // Ana has neither a hen nor a coop here, and the missing item is what gets reported first.
    EXPECT_EQ(ana.ask(at("place_animal", slot, 12, 22, hen), "animal_place_ok")["msg"].text(), "no tienes ese item");

    ana.say(R"({"op":"equip_tool","item_id":"tool_axe"})");
    ana.say(at("chop_tree", slot, 16, 24));
    const std::string wood = R"(,"item_id":"item_wood","qty":)";
    // Nine is more than the tree gave, and the deposit is refused whole instead of storing what
    // there is. The four put in and taken out again below are all the wood she has.
    EXPECT_EQ(ana.ask(at("deposit_storage", slot, 0, 0, wood + "9"), "deposit_ok")["msg"].text(), "no tienes ese item");
    EXPECT_EQ(qty_of(ana.ask(at("deposit_storage", slot, 0, 0, wood + "4"), "deposit_ok")["property"]["stored"], "item_wood"), 4);
    // Stored goods block the removal, so the wood has to come out before the warehouse can go back
    // into the bag.
    EXPECT_EQ(ana.ask(at("remove_building", slot, 12, 21), "building_remove_ok")["msg"].text(), "vacía el almacén antes de quitarlo");
    EXPECT_EQ(qty_of(ana.ask(at("withdraw_storage", slot, 0, 0, wood + "4"), "withdraw_ok")["inventory"], "item_wood"), 4);
    EXPECT_EQ(qty_of(ana.ask(at("remove_building", slot, 12, 21), "building_remove_ok")["inventory"], "building_storage_l1"), 1);

    EXPECT_EQ(ana.ask(at("remove_tile", slot, 12, 24, R"(,"layer":"ground")"), "remove_ok")["property"]["tiles"].size(), 9u);
    // Tried while the cell is bare, so that the only thing against it is whose plot it is. Ana's
    // same request succeeds next and brings the tiles from 9 back to 10.
    EXPECT_EQ(neighbour.ask(at("place_tile", slot, 12, 24, R"(,"tile_id":"tile_soil")"), "place_ok")["msg"].text(), "not your active plot");
    EXPECT_EQ(ana.ask(at("place_tile", slot, 12, 24, R"(,"tile_id":"tile_soil")"), "place_ok")["property"]["tiles"].size(), 10u);
}

TEST(Building, HensLayOncePerWait) {
    auto server = open_town({.settled = true});
    Guest ana(*server);
    const int64_t slot = own_plot(ana.join("Ana"))["slot_id"].whole(-1);
    // Five beds sown and harvested three times make fifteen harvests, and 200 seconds are enough
    // for the wheat to ripen each time.
    for (int day = 0; day < 3; ++day) {  // the coop is for the second level
        for (int x = 11; x < 16; ++x) ana.say(at("action_sow", slot, x, 24, R"(,"seed_type":"seed_wheat")"));
        server->advance(200);
        for (int x = 11; x < 16; ++x) ana.say(at("action_harvest", slot, x, 24));
    }
    ana.stand(1, 1);
    ana.say(R"({"op":"shop_buy","item_id":"building_coop_l1","qty":1})");
    ana.say(R"({"op":"shop_buy","item_id":"animal_hen","qty":3})");
    const Json coop = ana.ask(at("place_building", slot, 12, 21, R"(,"item_id":"building_coop_l1")"), "building_place_ok");
    // Stops here if the coop does not stand, since everything below depends on it.
    ASSERT_EQ(coop["op"].text(), "building_place_ok") << coop.str();
    // The hen is in the bag this time, so it is the cell that is refused. The coop was placed at
    // 12, 21 and also covers 12, 22, where the next request succeeds.
    EXPECT_EQ(ana.ask(at("place_animal", slot, 15, 21, R"(,"item_id":"animal_hen")"), "animal_place_ok")["msg"].text(),
              "coloca el animal dentro de un corral construido");
    EXPECT_EQ(ana.ask(at("place_animal", slot, 12, 22, R"(,"item_id":"animal_hen")"), "animal_place_ok")["property"]["animals"].size(), 1u);
    // The wait runs from the placing of the hen, and a wait of exactly 240 seconds is enough.
    EXPECT_EQ(ana.ask(at("collect_animal", slot, 12, 22), "animal_collect_ok")["msg"].text(), "espera 240s");
    server->advance(240);
    EXPECT_EQ(qty_of(ana.ask(at("collect_animal", slot, 12, 22), "animal_collect_ok")["inventory"], "product_egg"), 1);
    EXPECT_EQ(ana.ask(at("remove_building", slot, 12, 21), "building_remove_ok")["msg"].text(),
              "sacá los animales antes de moverlo o quitarlo");
    // A hen that is taken away turns into meat and does not return to the bag. Two of the three
    // bought are left for the steps below, and a fourth has to be bought later.
    EXPECT_EQ(qty_of(ana.ask(at("remove_animal", slot, 12, 22), "animal_remove_ok")["inventory"], "product_chicken"), 3);

    // Two on one cell: the one that was pointed at goes, and the next one takes its number.
    const auto numbers = [&](const Json& answer) {
        std::vector<int64_t> all;
        for (const Json& hen : answer["property"]["animals"].items()) all.push_back(hen["stack_idx"].whole());
        return all;
    };
    const std::string place = at("place_animal", slot, 12, 22, R"(,"item_id":"animal_hen")");
    ana.say(place);
    ana.say(place);
    // The hen that stays keeps number 1; nothing is renumbered when a lower one goes.
    EXPECT_EQ(numbers(ana.ask(at("remove_animal", slot, 12, 22, R"(,"stack_idx":0)"), "animal_remove_ok")), std::vector<int64_t>{1});
    ana.say(R"({"op":"shop_buy","item_id":"animal_hen","qty":1})");
    // The new hen gets the free number 0 but is listed last, hence 1 before 0.
    EXPECT_EQ(numbers(ana.ask(place, "animal_place_ok")), (std::vector<int64_t>{1, 0}));

    // Both have an egg: the one that is named gives.
    server->advance(240);
    const Json fetched = ana.ask(at("collect_animal", slot, 12, 22, R"(,"stack_idx":0)"), "animal_collect_ok")["property"]["animals"];
    // The list still runs 1, 0, so the hen named as number 0 is found at index 1. Only her time of
    // collection has moved on.
    EXPECT_GT(fetched[1]["last_collect_at"].whole(), fetched[0]["last_collect_at"].whole());
}

TEST(Building, WhatStandsFreelyBelongsToTheCellsUnderIt) {
    auto server = open_town({.settled = true});
    Guest ana(*server);
    const int64_t slot = own_plot(ana.join("Ana"))["slot_id"].whole(-1);
    ana.stand(1, 1);
    ana.say(R"({"op":"shop_buy","item_id":"building_foundation_free_01","qty":1})");
    // The cell 3, 3 in the request is not used: the server works out 13, 20 from x and z, and
    // turns rot_y 90 into rotation 1, a single quarter turn.
    const Json placed = ana.ask(
        at("place_building", slot, 3, 3, R"(,"item_id":"building_foundation_free_01","x":-1,"y":0.12,"z":16,"rot_y":90)"),
        "building_place_ok");
    const Json& building = placed["property"]["buildings"][0];
    EXPECT_EQ(building["cell_x"].whole(), 13) << placed.str();
    EXPECT_EQ(building["cell_y"].whole(), 20);
    EXPECT_EQ(building["rotation"].whole(), 1);
}

// A town with land and goods, for tests that build at once. Members are initialised in the order
// they are declared, and each needs the one before: the guest needs the server, and the slot comes
// from the guest joining.
struct Builder {
    std::unique_ptr<GameServer> server = open_town({.settled = true, .with = "land,things,gold=10000"});
    Guest ana{*server};
    int64_t slot = own_plot(ana.join("Ana"))["slot_id"].whole(-1);

    // Hands back the answer unchecked, so a caller that relies on the piece must look at op
    // itself.
    Json place(const std::string& item, int x, int y, int rotation = 0, int story = 0) {
        const std::string more = ",\"item_id\":\"" + item + "\",\"rotation\":" + std::to_string(rotation) +
            ",\"story\":" + std::to_string(story);
        return ana.ask(at("place_building", slot, x, y, more), "building_place_ok");
    }
};

// Paint is paid to the unit, and what is hidden for good goes.
TEST(Building, PaintOnTheGround) {
    Builder b;
    const auto ask = [&](const std::string& op, const std::string& more, const std::string& answer) {
        return b.ana.ask("{\"op\":\"" + op + "\",\"slot_id\":" + std::to_string(b.slot) + "," + more + "}", answer);
    };
    const std::string dirt = R"("item_id":"parcela_dirt",)";
    // Of the four cells one is named twice and one lies off the plot. Two are painted and paid
    // for, at 5 gold each: 10000 - 10 = 9990.
    Json said = ask(
        "paint_ground",
        dirt + R"("paint_cells":[{"cell_x":3,"cell_y":3},{"cell_x":4,"cell_y":3},{"cell_x":4,"cell_y":3},{"cell_x":40,"cell_y":3}])",
        "paint_ok");
    EXPECT_EQ(said["gold"].whole(), 9990) << said.str();
    EXPECT_EQ(said["property"]["paints"].size(), 2u);
    said = ask("paint_ground", dirt + R"("paint_cells":[{"cell_x":3,"cell_y":3}])", "paint_ok");
    EXPECT_EQ(said["gold"].whole(), 9990) << "it was dirt already";

    // One point has no length and is charged as one metre, 2 gold. The radius of 900 is cut down
    // to 3, and the negative strength is not refused either.
    said = ask("paint_spray", dirt + R"("paint_points":[{"x":0,"z":0}],"paint_radius":900,"paint_strength":-5)", "paint_ok");
    EXPECT_EQ(said["gold"].whole(), 9988) << "a metre at least";
    EXPECT_EQ(said["property"]["paint_stamps"][0]["radius"].number(), 3);
    said = ask("paint_spray", dirt + R"("paint_points":[{"x":0,"z":0},{"x":10,"z":0},{"x":99,"z":0}],"paint_radius":3)", "paint_ok");
    // The stroke from 0 to 10 costs 10 x 2 = 20, so 9988 becomes 9968.
    EXPECT_EQ(said["gold"].whole(), 9968) << "ten metres; the last point is off the plot";
    EXPECT_EQ(said["property"]["paint_stamps"].size(), 9u) << "the faint one lies under a full one";

    // Erasing along points takes sprayed stamps and leaves painted cells alone; those go by cell,
    // as in the request after this one.
    said = ask("erase_paint", R"("paint_points":[{"x":0,"z":0},{"x":10,"z":0}],"paint_radius":1)", "erase_paint_ok");
    EXPECT_EQ(said["property"]["paint_stamps"].size(), 0u);
    EXPECT_EQ(said["property"]["paints"].size(), 2u);
    EXPECT_EQ(ask("erase_paint", R"("paint_cells":[{"cell_x":3,"cell_y":3}])", "erase_paint_ok")["property"]["paints"].size(), 1u);
    // This same paint is accepted for a building further down: ground and buildings do not take
    // the same paints.
    EXPECT_EQ(ask("paint_ground", R"("item_id":"found_slate","paint_cells":[{"cell_x":3,"cell_y":3}])", "paint_ok")["msg"].text(),
              "unknown paint");
}

// A piece that is taken up and set down again keeps paint and wear; of equal walls around a cell the meant one goes.
TEST(Building, MovingKeepsWhatAPieceIs) {
    Builder b;
    ASSERT_EQ(b.place("building_foundation_01", 5, 5)["op"].text(), "building_place_ok");
    const Json painted = b.ana.ask(at("paint_building", b.slot, 5, 5, R"(,"item_id":"found_slate")"), "paint_building_ok");
    EXPECT_EQ(painted["gold"].whole(), 10015) << painted.str();
    b.ana.ask(at("remove_building", b.slot, 5, 5), "building_remove_ok");
    Json there = b.place("building_foundation_01", 8, 8)["property"]["buildings"];
    // The piece set down last is at the end of the list, and its paint has come along through the
    // bag.
    EXPECT_EQ(there[there.size() - 1]["paint_id"].text(), "found_slate");

    for (const int side : {0, 1, 2}) b.place("building_cozy_wall_1_01", 8, 8, side);
    EXPECT_EQ(b.place("building_cozy_wall_1_01", 8, 8, 1, 1)["op"].text(), "building_place_ok");
    // Two walls fit this request, one on each story of side 1, and the upper one is taken.
    there = b.ana.ask(at("remove_building", b.slot, 8, 8, R"(,"item_id":"building_cozy_wall_1_01","rotation":1)"), "building_remove_ok");
    int low = 0;
    for (const Json& wall : there["property"]["buildings"].items()) {
        // The foundation stands on the same plot and must not be counted among the walls.
        if (wall["building_id"].text() != "building_cozy_wall_1_01") continue;
        EXPECT_LT(wall["pos_y"].number(), 2) << "the upper one went";
        ++low;
    }
    EXPECT_EQ(low, 3);
}

TEST(Building, APotForTheYardEarnsNoBuildersBadge) {
    auto server = open_town({.with = "gold=900,land,things,level=1"});
    Guest ana(*server);
    const int64_t slot = own_plot(ana.join("Ana"))["slot_id"].whole(-1);
    ana.stand(1, 1);
    ana.say(R"({"op":"shop_buy","item_id":"building_foundation_free_01","qty":1})");
    const auto badge_for = [&](const std::string& thing) {
        // The quote after item_id is left open here, so the argument starts with the bare id and
        // closes the quote itself before adding its position.
        const Json placed = ana.ask(at("place_building", slot, 0, 0, R"(,"item_id":")" + thing), "building_place_ok");
        EXPECT_EQ(placed["op"].text(), "building_place_ok") << placed.str();
        return ana.last("achievement_unlocked")["item_id"].text();
    };
    // The pot has to come first, because last would go on finding the badge once the foundation
    // has earned it.
    EXPECT_EQ(badge_for(R"(building_decor_craft_pot","x":0,"y":0.12,"z":8)"), "");
    EXPECT_EQ(badge_for(R"(building_foundation_free_01","x":-1,"y":0.12,"z":16,"rot_y":90)"), "building_first");
}
