/*
 * Plays hours of town life through simulated guests and checks how goods age and buildings wear.
 * Requests go out as JSON and are judged by their answers, while the server's clock is pushed on
 * in steps of 300 seconds between them. Later checks build on what earlier requests left behind,
 * so their order matters.
 */
#include "tests/server/town.h"

// Milk keeps two hours in the warm and six times as long beside a fridge; moving it about does not make it fresh, and
// whoever was away reads what is gone when he comes back.
TEST(Upkeep, MilkSpoilsUnlessItIsKeptCold) {
    auto server = open_town({.with = "gold=25,land,things"});
    auto ana = std::make_unique<Guest>(*server);
    const int64_t slot = own_plot(ana->join("Ana"))["slot_id"].whole(-1);
    // Takes ana by reference, so it also serves the guest who logs in again further down.
    const auto move = [&](const char* op, const char* answer, int qty) {
        return ana->ask(std::string(R"({"op":")") + op + R"(","slot_id":)" + std::to_string(slot) + R"(,"item_id":"product_milk","qty":)" +
                            std::to_string(qty) + "}",
                        answer);
    };
    // Rounds up to whole steps: 1.2 hours are 4,320 seconds, which take 15 steps and so last 1.25
    // hours.
    const auto pass = [&](double hours) {
        for (double left = hours * 3600; left > 0; left -= 300) server->advance(300);
    };
    ana->ask(at("place_building", slot, 20, 20, R"(,"item_id":"building_storage_l1")"), "building_place_ok");
    // In the middle of the warehouse.
    const Json fridge = ana->ask(at("place_building", slot, 0, 0, R"(,"item_id":"building_decor_wh_fridge_s","x":18.75,"y":0.2,"z":18.75)"),
                                 "building_place_ok");
    ASSERT_EQ(fridge["op"].text(), "building_place_ok") << fridge["msg"].text();
    pass(1);
    EXPECT_EQ(move("deposit_storage", "deposit_ok", 10)["op"].text(), "deposit_ok");
    // Drops what was heard so far, so that the notice read below must come from the next stretch.
    ana->heard.clear();
    pass(1.2);
    const Json spoiled = ana->last("item_spoil");
    EXPECT_NE(spoiled["msg"].text().find("Se estropeó"), std::string_view::npos) << spoiled.str();
    EXPECT_EQ(qty_of(spoiled["inventory"], "product_milk"), 0);
    EXPECT_EQ(qty_of(spoiled["inventory"], "product_wool"), 20);
    EXPECT_EQ(qty_of(move("withdraw_storage", "withdraw_ok", 1)["inventory"], "product_milk"), 1) << "kept cold";
    move("withdraw_storage", "withdraw_ok", 2);
    // The milk went in after a warm hour; 1.25 cold hours count for about 0.21, so these three
    // pass the two hours now.
    pass(1);
    const Json both = ana->last("item_spoil");
    EXPECT_EQ(qty_of(both["inventory"], "product_milk"), 0) << "it was an hour old before";
    EXPECT_NE(both["msg"].text().find("Leche ×3"), std::string_view::npos) << "taken out twice, named once: " << both["msg"].text();

    ana = nullptr;
    // By the end the seven left behind have had 8.25 cold hours, worth 1.375 warm ones on top of
    // the first.
    pass(6);
    ana = std::make_unique<Guest>(*server);
    const Json back = ana->ask(R"({"op":"login","username":"Ana","password":"wheat and corn"})", "welcome");
    EXPECT_NE(back["msg"].text().find(" +"), std::string_view::npos) << "a notice is one line: " << back["msg"].text();
    EXPECT_EQ(move("withdraw_storage", "error", 1)["op"].text(), "error") << "the last seven are gone as well";
}

// Stores wear seldom, and a hammer and wood mend them.
TEST(Upkeep, StoresWearDownAndAreMended) {
    auto server = open_town({.with = "gold=25,land,things"});
    Guest ana(*server);
    const int64_t slot = own_plot(ana.join("Ana"))["slot_id"].whole(-1);
    ana.ask(at("place_building", slot, 4, 20, R"(,"item_id":"building_silo_l1")"), "building_place_ok");
    ana.stand(322, 322);
    const auto repair = [&] { return ana.ask(at("repair_building", slot, 4, 20), "building_repair_ok"); };
    const auto durability = [&] {
        return ana.ask(at("fetch_plot", slot, 0, 0), "property_update")["property"]["buildings"][0]["durability"].whole(100);
    };
    const auto play = [&](int hours) {
        for (int i = 0; i < hours * 12; ++i) server->advance(300);
    };
    play(24);
    EXPECT_EQ(durability(), 100);
    // With the 24 hours before, this makes 51.
    play(27);
    EXPECT_EQ(durability(), 50);
    EXPECT_EQ(repair()["msg"].text(), "equipa el martillo");
    ana.say(R"({"op":"equip_tool","item_id":"tool_hammer"})");
    // Mending takes one wood and gives back 25 points, from 50 to 75 to 100. The call itself does
    // the work, so one more inside a check would shift the counts below.
    EXPECT_EQ(qty_of(repair()["inventory"], "item_wood"), 19);
    EXPECT_EQ(durability(), 75);
    EXPECT_EQ(qty_of(repair()["inventory"], "item_wood"), 18);
    EXPECT_EQ(repair()["msg"].text(), "ya está en buen estado");
}
