/*
 * Follows goods through two machines, the cheese pot and the windmill, from what goes in to what
 * is collected. Each test places its machine, tries it before it can work, then feeds it and moves
 * the town's clock on. Amounts in the bag and the seconds named in refusals show what was used and
 * how far the work has come.
 */
#include "tests/server/town.h"

// A cheese costs its wood and milk once, waits for its cook, and is given once. What is refused costs nothing.
TEST(Crafts, FireMilkCheese) {
    auto server = open_town({.with = "gold=25,land,things,level=1"});  // a bag that is more than full
    Guest ana(*server);
    const Json me = ana.join("Ana");
    const int64_t slot = own_plot(me)["slot_id"].whole(-1);
    const Json placed = ana.ask(at("place_building", slot, 0, 0, R"(,"item_id":"building_decor_craft_pot","x":0,"y":0.12,"z":8)"),
                                "building_place_ok");
    // The pot is named by the uid it got when placed; the cell in the requests below is just 0, 0.
    const std::string pot = R"(,"place_uid":)" + std::to_string(placed["property"]["buildings"][0]["place_uid"].whole());
    const auto ask = [&](const char* op, const char* answer, const std::string& more = "") {
        return ana.ask(at(op, slot, 0, 0, pot + more), answer);
    };
    const std::string white = R"(,"item_id":"cheese_white")";
    const auto held = [](const Json& news, std::string_view item) { return qty_of(news["inventory"], item); };
    // Asks for the plot anew each time, because the fire changes as time passes and earlier
    // answers would be out of date.
    const auto fuel = [&] {
        return ana.ask(at("fetch_plot", slot, 0, 0), "property_update")["property"]["buildings"][0]["fuel_state"].text();
    };

    EXPECT_EQ(ask("craft_pot_cook", "craft_pot_ok", white)["msg"].text(), "enciende la olla con madera primero");
    const Json lit = ask("craft_pot_fuel", "craft_pot_ok");
    EXPECT_EQ(held(lit, "item_wood"), 15);
    EXPECT_EQ(lit["fuel_state"].text(), "logs");
    EXPECT_EQ(ask("craft_pot_fuel", "craft_pot_ok")["msg"].text(), "la olla ya tiene fuego");
    EXPECT_EQ(ask("craft_pot_cook", "craft_pot_ok", R"(,"item_id":"scarf")")["msg"].text(), "receta desconocida");
    const Json cooking = ask("craft_pot_cook", "craft_pot_ok", white);
    EXPECT_EQ(held(cooking, "product_milk"), 18);
    // The yield is settled when cooking starts and may be one or two, so it is kept for the count
    // at the end.
    const int64_t pieces = cooking["craft_out_qty"].whole();
    EXPECT_TRUE(pieces == 1 || pieces == 2);
    EXPECT_EQ(ask("craft_pot_cook", "craft_pot_ok", white)["msg"].text(), "espera 20s");
    EXPECT_EQ(ask("collect_craft", "craft_collect_ok")["msg"].text(), "espera 20s");
    server->advance(20);
    // A full bag refuses the cheese without losing it: it waits in the pot until there is room.
    EXPECT_EQ(ask("collect_craft", "craft_collect_ok")["msg"].text(), "inventario lleno");
    for (const Json& line : me["inventory"].items()) {
        const std::string_view item = line["item_id"].text();
        const bool used = item == "item_wood" || item == "product_milk";
        // These lines are from the time of joining. Wood and milk have since gone down to 15 and
        // 18, so the old amounts would be too much and 10 is thrown away instead. The cheese
        // stays, as it is what gets counted.
        if (item != "product_cheese_white")
            ana.say(R"({"op":"action_discard","item_id":")" + std::string(item) + R"(","qty":)" +
                    std::to_string(used ? 10 : line["qty"].whole()) + "}");
    }
    const Json fetched = ask("collect_craft", "craft_collect_ok");
    EXPECT_EQ(held(fetched, "product_cheese_white"), 20 + pieces) << fetched["msg"].text();
    EXPECT_EQ(ask("collect_craft", "craft_collect_ok")["msg"].text(), "nada que recoger");

    // With the 20 seconds of cooking, the fire is now 110 seconds old.
    server->advance(90);
    EXPECT_EQ(fuel(), "charcoal");
    server->advance(600);
    EXPECT_EQ(fuel(), "") << "cold";
}

// One flour for two minutes and one grain, and none for the time without grain.
TEST(Crafts, TheMillGrindsWhatTheSiloHolds) {
    auto server = open_town({.with = "gold=25,land,things"});
    Guest ana(*server);
    const int64_t slot = own_plot(ana.join("Ana"))["slot_id"].whole(-1);
    const auto mill = [&] { return ana.ask(at("collect_mill", slot, 20, 4), "mill_collect_ok"); };
    ana.ask(at("place_building", slot, 20, 4, R"(,"item_id":"building_windmill_l1")"), "building_place_ok");
    EXPECT_EQ(mill()["msg"].text(), "necesitas un silo con trigo o maíz");
    ana.ask(at("place_building", slot, 4, 20, R"(,"item_id":"building_silo_l1")"), "building_place_ok");
    server->advance(1);  // it begins to turn
    server->advance(3600);
    EXPECT_EQ(mill()["msg"].text(), "no hay trigo ni maíz en el silo");
    ana.ask(R"({"op":"deposit_storage","slot_id":)" + std::to_string(slot) + R"(,"item_id":"crop_wheat","qty":3})", "deposit_ok");
    const Json flour = mill();
    // The hour had time for 3600 / 120 = 30 flours, but three grains make only three.
    EXPECT_EQ(flour["qty"].whole(), 3) << flour.str();
    EXPECT_EQ(flour["property"]["silo_used"].whole(-1), 0);
    ana.ask(R"({"op":"deposit_storage","slot_id":)" + std::to_string(slot) + R"(,"item_id":"crop_wheat","qty":1})", "deposit_ok");
    server->advance(30);
    // The unused time of that hour is not saved up: the new grain needs its full 120 seconds, and
    // 30 have passed.
    EXPECT_EQ(mill()["msg"].text(), "espera 90s");
}
