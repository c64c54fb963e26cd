/*
 * Plays a farm's life through the requests a player sends: beds are sown and reaped, trees
 * planted, picked and felled, a silo and a greenhouse put up. Each test opens a town of its own,
 * takes the plot's slot_id from the welcome and then works on cells of that plot. Crops and trees
 * change as server->advance moves the clock, so the test decides how old they are when a request
 * comes. What happened is read from the answer, whose msg names a refusal, or from the news
 * gathered in heard.
 */
#include "tests/server/town.h"

#include <set>

TEST(Farming, FromSeedToGold) {
    auto server = open_town({.settled = true});
    Guest ana(*server), neighbour(*server);
    const Json welcome = ana.join("Ana");
    neighbour.join("Bea");
    const int64_t slot = own_plot(welcome)["slot_id"].whole(-1);
    const int64_t seeds = qty_of(welcome["inventory"], "seed_wheat");
    const std::string wheat = R"(,"seed_type":"seed_wheat")";
    // Emptied so that the property_update found after the sowing can't be one from the time when
    // the two joined.
    neighbour.heard.clear();

    const Json sown = ana.ask(at("action_sow", slot, 12, 24, wheat), "sow_ok");
    EXPECT_EQ(sown["tile_patch"]["crop_stage"].text(), "SEEDLING") << sown.str();
    EXPECT_EQ(qty_of(sown["inventory"], "seed_wheat"), seeds - 1);
    EXPECT_EQ(neighbour.last("property_update")["tile_patches"][0]["crop_type"].text(), "seed_wheat");
    EXPECT_EQ(ana.ask(at("action_sow", slot, 12, 24, wheat), "sow_ok")["msg"].text(), "plot already has crop");
    EXPECT_EQ(ana.ask(at("action_harvest", slot, 12, 24), "harvest_ok")["msg"].text(), "crop not ready");
    EXPECT_EQ(neighbour.ask(at("action_harvest", slot, 12, 24), "harvest_ok")["msg"].text(), "not your active plot");

    // With the news of the sowing gone, READY has to come from what advance sends by itself; she
    // asks for nothing in between.
    ana.heard.clear();
    server->advance(200);  // enough in any weather
    EXPECT_EQ(ana.last("property_update")["tile_patches"][0]["crop_stage"].text(), "READY");
    const Json harvest = ana.ask(at("action_harvest", slot, 12, 24), "harvest_ok");
    const int64_t wheats = qty_of(harvest["inventory"], "crop_wheat");
    // At least two are needed further on: one is sold and one must be left to eat, or the refusal
    // below could be for want of wheat.
    EXPECT_GE(wheats, 2) << harvest.str();
    EXPECT_GT(harvest["xp"].whole(), 0);

    EXPECT_EQ(ana.last("milestone_ok")["msg"].text(), "¡Primera cosecha!");
    const int64_t gold = harvest["gold"].whole();
    const Json sold = ana.ask(R"({"op":"direct_sell","item_id":"crop_wheat","qty":1,"sell_site":"grain_elevator"})", "sell_ok");
    EXPECT_GT(sold["gold"].whole(), gold) << sold.str();
    ana.say(R"({"op":"presence","x":1,"y":6,"z":1})");
    for (const double later : {0, 150}) {  // in which he hardly gets hungry
        server->advance(later);
        const std::string full = ana.ask(R"({"op":"action_eat","item_id":"crop_wheat"})", "error")["msg"].text();
        EXPECT_EQ(full, "no tienes hambre") << "a slip of the finger costs no meal";
    }
}

TEST(Farming, WhatIsLeftStandingSpoils) {
    auto server = open_town({.settled = true});
    Guest ana(*server);
    const int64_t slot = own_plot(ana.join("Ana"))["slot_id"].whole(-1);
    ana.say(at("action_sow", slot, 12, 24, R"(,"seed_type":"seed_wheat")"));
    // 26 hours are 93600 seconds, while 200 are enough to ripen the wheat. The harvest then clears
    // the bed and puts none into the bag.
    server->advance(26 * 3600);
    const Json cleared = ana.ask(at("action_harvest", slot, 12, 24), "harvest_ok");
    EXPECT_EQ(cleared["msg"].text(), "spoil_clear");
    EXPECT_EQ(qty_of(cleared["inventory"], "crop_wheat"), 0);
}

TEST(Farming, OnlyWhoHasASiloIsSentThere) {
    auto server = open_town({.with = "land,things,level=3"});  // a bag that is more than full
    Guest ana(*server);
    const int64_t slot = own_plot(ana.join("Ana"))["slot_id"].whole(-1);
    ana.say(at("action_sow", slot, 12, 24, R"(,"seed_type":"seed_wheat")"));
    server->advance(200);
    // The refusal must leave the crop standing, as the same cell is harvested again below and has
    // to meet the full bag once more.
    EXPECT_EQ(ana.ask(at("action_harvest", slot, 12, 24), "harvest_ok")["msg"].text(), "inventario lleno");
    EXPECT_EQ(ana.ask(at("place_building", slot, 12, 20, R"(,"item_id":"building_silo_l1")"), "building_place_ok")["msg"].text(), "");
    EXPECT_EQ(ana.ask(at("action_harvest", slot, 12, 24), "harvest_ok")["msg"].text(), "inventario lleno — guarda trigo en el silo [E]");
}

TEST(Farming, TreesArePlantedPickedAndFelled) {
    auto server = open_town({.settled = true});
    Guest ana(*server);
    const Json plot = own_plot(ana.join("Ana"));
    const int64_t slot = plot["slot_id"].whole(-1);
    const std::string seed = R"(,"item_id":"seed_tree")";
    EXPECT_EQ(ana.ask(at("plant_tree", slot, 12, 23, seed), "tree_plant_ok")["msg"].text(), "aún no desbloqueada");
    // Five beds in row 24 and two in row 25 are sown, which gives the seven harvests counted
    // below.
    for (int x = 11; x < 16; ++x) ana.say(at("action_sow", slot, x, 24, R"(,"seed_type":"seed_wheat")"));
    for (int x = 11; x < 13; ++x) ana.say(at("action_sow", slot, x, 25, R"(,"seed_type":"seed_wheat")"));
    server->advance(200);
    for (int x = 11; x < 16; ++x) ana.say(at("action_harvest", slot, x, 24));
    for (int x = 11; x < 13; ++x) ana.say(at("action_harvest", slot, x, 25));
    EXPECT_EQ(ana.last("level_up")["level"].whole(), 2);  // seven harvests
    EXPECT_EQ(ana.ask(at("plant_tree", slot, 12, 24, seed), "tree_plant_ok")["msg"].text(), "espacio ocupado");
    EXPECT_EQ(ana.ask(at("plant_tree", slot, 3, 3, seed), "tree_plant_ok")["msg"].text(), "invalid cell");
    EXPECT_EQ(ana.ask(at("plant_tree", slot, 12, 23, seed), "tree_plant_ok")["tree_patch"]["stage"].text(), "SAPLING");
    EXPECT_EQ(ana.ask(at("chop_tree", slot, 12, 23), "tree_chop_ok")["msg"].text(), "el árbol aún crece");
    server->advance(200);

    EXPECT_EQ(ana.ask(at("chop_tree", slot, 12, 23), "tree_chop_ok")["msg"].text(), "equipa tu hacha");
    ana.say(R"({"op":"equip_tool","item_id":"tool_axe"})");
    Json chopped;
    int swings = 0;
    // Swings until no wood is left in the tree. The bound of 50 ends the loop when wood_left
    // doesn't fall, and the test then fails at the check for remove instead of hanging.
    do chopped = ana.ask(at("chop_tree", slot, 12, 23), "tree_chop_ok");
    while (++swings < 50 && chopped["wood_left"].whole() > 0);
    EXPECT_TRUE(chopped["tree_patch"]["remove"].flag()) << chopped.str();
    EXPECT_EQ(qty_of(chopped["inventory"], "item_wood"), 20);

    // This tree was not planted here but comes with the settled plot. It gives three apples, and
    // the same request right after is put off by 7200 seconds, two hours.
    EXPECT_EQ(qty_of(ana.ask(at("collect_fruit", slot, 10, 24), "fruit_collect_ok")["inventory"], "crop_apple"), 3);
    EXPECT_EQ(ana.ask(at("collect_fruit", slot, 10, 24), "fruit_collect_ok")["msg"].text(), "espera 7200s");
}

TEST(Farming, DeedsEarnBadgesAndFinishTheDaysTasks) {
    auto server = open_town({.settled = true});
    Guest ana(*server);
    const Json welcome = ana.join("Ana");
    const int64_t slot = own_plot(welcome)["slot_id"].whole(-1);
    ASSERT_EQ(welcome["daily_quests"].size(), 3u);
    EXPECT_EQ(ana.ask(R"({"op":"equip_title","item_id":"sow_10"})", "title_equipped")["msg"].text(), "aún no desbloqueada");
    std::set<std::string> done, earned;
    // Sorts the gathered news into finished tasks and earned badges and then empties heard. A
    // quest_ok without msg is not counted, and the sets take a repeated name once.
    const auto note = [&] {
        for (const Json& news : ana.heard) {
            if (news["op"].text() == "quest_ok" && !news["msg"].text().empty()) done.insert(news["msg"].text());
            if (news["op"].text() == "achievement_unlocked") earned.insert(news["item_id"].text());
        }
        ana.heard.clear();
    };
    for (int y = 24; y < 26; ++y)
        for (int x = 11; x < 16; ++x) ana.say(at("action_sow", slot, x, y, R"(,"seed_type":"seed_wheat")"));
    server->advance(200);
    for (int y = 24; y < 26; ++y)
        for (int x = 11; x < 16; ++x) ana.say(at("action_harvest", slot, x, y));
    // Which tasks the day holds is read from the welcome, not fixed here. Picking and felling are
    // therefore done besides sowing and harvesting.
    ana.say(at("collect_fruit", slot, 10, 24));
    ana.say(R"({"op":"equip_tool","item_id":"tool_axe"})");
    for (int swing = 0; swing < 5; ++swing) ana.say(at("chop_tree", slot, 16, 24));
    note();
    // The finished task is known by the key of its title: a trigger sow has to have brought
    // quest.daily.sow.title.
    for (const Json& task : welcome["daily_quests"].items())
        EXPECT_TRUE(done.contains("quest.daily." + task["trigger"].text() + ".title")) << task.str();
    EXPECT_TRUE(earned.contains("first_sprout") && earned.contains("sow_10"));
    EXPECT_EQ(ana.ask(R"({"op":"equip_title","item_id":"sow_10"})", "title_equipped")["title_label"].text(), "Manos a la tierra");
    EXPECT_EQ(ana.ask(R"({"op":"sync"})", "sync")["title_badge"].text(), "sow_10");
}

TEST(Farming, AGreenhouseHurriesCropsAndKeepsThem) {
    auto server = open_town({.settled = true, .with = "land,things"});
    Guest ana(*server);
    const int64_t slot = own_plot(ana.join("Ana"))["slot_id"].whole(-1);
    ana.ask(at("place_building", slot, 4, 4, R"(,"item_id":"building_greenhouse_l1")"), "building_place_ok");
    ana.say(at("action_sow", slot, 11, 24, R"(,"seed_type":"seed_wheat")"));
    // Three days are far beyond the 26 hours after which wheat on open ground was spoiled, so a
    // greenhouse that didn't work would leave nothing to count.
    server->advance(3 * 24 * 3600);
    const Json harvest = ana.ask(at("action_harvest", slot, 11, 24), "harvest_ok");
    EXPECT_GT(qty_of(harvest["inventory"], "crop_wheat"), 20) << harvest.str();
}
