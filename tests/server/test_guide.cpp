/*
 * Follows the guide's quest from the player's side. Newcomer sends requests through act, which
 * hands all the news heard to note, and note keeps the newest quest, the gold and the gifts; step
 * tells from the quest what is asked for now. One test takes the steps in order, one out of order,
 * one has them skipped by a keeper, and two look at the tasks of the day. The fields change in
 * note alone, so after a bare ask or advance they still hold what the last act brought.
 */
#include "tests/server/town.h"

#include "rules/map.h"
#include "rules/plot_grid.h"

namespace {

constexpr int SLOT = 40;  // dry land

// A newcomer as the guide sees him: what she asks for now, and all that she ever gave.
struct Newcomer : Guest {
    explicit Newcomer(GameServer& s) : Guest(s) { note(join("Ana")); }

    // News carry just some members, and what is missing leaves the old value as it was. A reward
    // goes into given when it comes in a quest_ok together with an active_quest; one without the
    // quest is left out.
    void note(const Json& news) {
        if (!news["active_quest"].is_null()) quest = news["active_quest"];
        if (!news["gold"].is_null()) gold = news["gold"].whole();
        if (news["op"].text() == "quest_ok" && news["gold_reward"].whole() > 0 && !news["active_quest"].is_null())
            given.push_back(news["gold_reward"].whole());
    }
    // Asks and hears all of it. Whatever is refused is a fault unless it is expected.
    void act(const std::string& text, const std::string& refused = "") {
        // What advance brought since the last act is dropped here too. Tests that wait for a gift
        // therefore send a ping afterwards and read what comes with it.
        heard.clear();
        say(text);
        std::string why;
        for (const Json& news : heard) {
            note(news);
            if (news["op"].text() == "error") why = news["msg"].text();
        }
        EXPECT_EQ(why, refused) << text;
    }
    void go_home() {
        const MC::GridPos grid = MC::id_to_grid(SLOT);
        // Cell 13 is the middle of the beds 11 to 15. He has to stand there for tutorial_arrive,
        // which from the square doesn't move the quest on.
        const Vec3 bed = MC::slot_to_world(grid.gx, grid.gy) + PBC::cell_to_local(13, 24);
        stand(bed.x, bed.z);
    }
    void buy(const std::string& item, int qty) {
        act(R"({"op":"shop_buy","item_id":")" + item + "\",\"qty\":" + std::to_string(qty) + "}");
    }
    void sell(const std::string& item, int qty, const std::string& site) {
        act(R"({"op":"direct_sell","item_id":")" + item + "\",\"qty\":" + std::to_string(qty) + R"(,"sell_site":")" + site + "\"}");
    }
    void throw_away(const std::string& item, int qty) {
        act(R"({"op":"action_discard","item_id":")" + item + "\",\"qty\":" + std::to_string(qty) + "}");
    }
    void buy_land() { act("{\"op\":\"request_land\",\"slot_id\":" + std::to_string(SLOT) + "}"); }
    void take_car() { act(R"({"op":"spawn_vehicle","vehicle_id":"car_sm02","at_dealer":true,"x":3,"y":6,"z":70})"); }
    void sow(int x) {
        // Each bed takes a tile and a seed, so the five of both that the guide asks for just fill
        // cells 11 to 15.
        act(at("place_tile", SLOT, x, 24, R"(,"tile_id":"tile_soil")"));
        act(at("action_sow", SLOT, x, 24, R"(,"seed_type":"seed_wheat")"));
    }
    void harvest(int x) { act(at("action_harvest", SLOT, x, 24)); }
    void fell(int x) {
        act(R"({"op":"equip_tool","item_id":"tool_axe"})");
        for (int swing = 0; swing < 5; ++swing) act(at("chop_tree", SLOT, x, 25));
    }
    std::string step() const { return quest["completed"].flag() ? "done" : quest["trigger"].text(); }

    Json quest;
    int64_t gold = 0;
    std::vector<int64_t> given;
};

}  // namespace

TEST(Guide, LeadsFromTheSquareToTheFirstSale) {
    auto server = open_town();
    Newcomer ana(*server);
    EXPECT_EQ(ana.step(), "meet_npc") << ana.quest.str();
    EXPECT_EQ(ana.quest["waypoint"].text(), "guide_npc");
    ana.stand(0, 0);
    ana.act(R"({"op":"tutorial_hud_done"})");
    EXPECT_EQ(ana.step(), "land");
    EXPECT_EQ(ana.quest["spotlight_ui"].text(), "RealtorUI");
    ana.buy_land();
    EXPECT_EQ(ana.step(), "buy_soil");
    // Three and two make the five tiles wanted; progress keeps the count between purchases.
    ana.buy("tile_soil", 3);
    EXPECT_EQ(ana.quest["progress"].whole(), 3) << ana.quest.str();
    ana.buy("tile_soil", 2);
    EXPECT_EQ(ana.step(), "buy_seed");
    ana.buy("seed_wheat", 5);
    EXPECT_EQ(ana.step(), "buy_vehicle");
    ana.act(R"({"op":"buy_vehicle","vehicle_id":"car_sm02"})");
    EXPECT_EQ(ana.step(), "spawn_vehicle");
    ana.take_car();
    EXPECT_EQ(ana.step(), "board_vehicle");
    ana.act(R"({"op":"tutorial_board"})");
    EXPECT_EQ(ana.step(), "arrive_plot");
    ana.act(R"({"op":"tutorial_arrive"})");
    EXPECT_EQ(ana.step(), "arrive_plot") << "from the square";
    ana.act(R"({"op":"vehicle_hp_sync","body_hp":0})");
    EXPECT_EQ(ana.ask(R"({"op":"sync"})", "sync")["vehicle_spawn"]["body_hp"].whole(), 10) << "he could not pay for the mechanic";
    ana.go_home();
    ana.act(R"({"op":"tutorial_arrive"})");
    EXPECT_EQ(ana.step(), "sow");
    for (int x = 11; x < 16; ++x) ana.sow(x);
    EXPECT_EQ(ana.step(), "harvest");
    server->advance(200);
    EXPECT_TRUE(ana.given.empty()) << "his first gold is enough until now";
    for (int x = 11; x < 16; ++x) ana.harvest(x);
    EXPECT_EQ(ana.step(), "plot_expand");
    EXPECT_EQ(ana.gold, 1500) << "what Lote I costs and he lacked";
    ana.act(R"({"op":"vehicle_fuel_sync","fuel_liters":10})");
    ana.stand(3, 70);
    // Three sips of 12 are paid back as one gift of 36. Until then given holds just the one that
    // raised the gold to 1500.
    for (const char* sip : {"11", "12", "13"}) ana.act(R"({"op":"vehicle_refuel","gold_spent":12,"fuel_liters":)" + std::string(sip) + "}");
    EXPECT_EQ(ana.given.size(), 1u) << "not at every sip";
    server->advance(5);
    ana.act(R"({"op":"ping"})");
    EXPECT_EQ(ana.given.back(), 36) << "but when the pump has stopped";
    ana.act("{\"op\":\"buy_plot_expansion\",\"item_id\":\"pack_1\",\"slot_id\":" + std::to_string(SLOT) + "}");
    EXPECT_EQ(ana.step(), "refuel");
    ana.act(R"({"op":"vehicle_refuel","gold_spent":12,"fuel_liters":21,"finalize":true})");
    EXPECT_EQ(ana.step(), "buy_axe_tree");
    EXPECT_EQ(ana.gold, 140) << "what axe and tree cost";
    // Two fills of 70 use up the 140, and no gift may answer them at once; it comes with the ping
    // after 13 seconds and makes 140 again.
    for (const char* sip : {"20", "26"})
        ana.act(R"({"op":"vehicle_refuel","gold_spent":70,"finalize":true,"fuel_liters":)" + std::string(sip) + "}");
    EXPECT_EQ(ana.gold, 0) << "he fills on, and more would go into the tank";
    server->advance(13);
    ana.act(R"({"op":"ping"})");
    EXPECT_EQ(ana.gold, 140) << "once he has stopped";
    server->call_event(id("shortage"));  // dearer now, and he could not pay for the tree
    ana.buy("tool_axe", 1);
    EXPECT_EQ(ana.quest["progress"].whole(), 1);
    ana.buy("seed_tree", 1);
    EXPECT_EQ(ana.step(), "tree_plant");
    ana.act(at("plant_tree", SLOT, 11, 25, R"(,"item_id":"seed_tree")"));
    EXPECT_EQ(ana.step(), "tree_chop");
    server->advance(400);
    ana.fell(11);
    EXPECT_EQ(ana.step(), "sell_crop");
    // After this one more bite would leave fewer than the 2 that the next sale needs, hence the
    // refusal that act is told to expect.
    ana.act(R"({"op":"action_discard","item_id":"crop_wheat","qty":8})");
    ana.act(R"({"op":"action_eat","item_id":"crop_wheat"})", "guarda al menos 2 para vender en el elevador (tutorial)");
    ana.sell("crop_wheat", 2, "grain_elevator");
    EXPECT_EQ(ana.step(), "sell_wood");
    ana.sell("item_wood", 20, "sawmill");
    EXPECT_EQ(ana.step(), "done") << ana.quest.str();
    EXPECT_TRUE(ana.ask(R"({"op":"sync"})", "sync")["active_quest"]["completed"].flag());
    // The same request that moved the quest on from meet_npc at the beginning; once all is done it
    // must not start it anew.
    ana.act(R"({"op":"tutorial_hud_done"})");
    EXPECT_EQ(ana.step(), "done") << "after a tour seen again";
}

TEST(Guide, WhoeverGoesHisOwnWayGetsThereToo) {
    auto server = open_town();
    Newcomer ana(*server);
    ana.stand(3, 70);
    ana.act(R"({"op":"buy_vehicle","vehicle_id":"car_sm02"})");
    ana.take_car();
    ana.act(R"({"op":"tutorial_board"})");
    ana.buy("tool_axe", 1);
    ana.throw_away("tool_axe", 1);
    EXPECT_EQ(ana.gold, 100);
    // Twenty tiles take the gold from 100 to 0, so one costs 5. At that price the next two
    // purchases cost 200, and ending at 50 means that 150 were given on the way.
    ana.buy("tile_soil", 20);
    EXPECT_EQ(ana.gold, 0);
    ana.act(R"({"op":"tutorial_hud_done"})");
    EXPECT_EQ(ana.step(), "land");
    EXPECT_EQ(ana.gold, 100) << "a field's price";
    ana.buy("tile_soil", 20);
    ana.buy("tile_soil", 20);
    EXPECT_EQ(ana.gold, 50) << "and some more, but not for ever";
    server->advance(700);
    // The 50 left pay for exactly ten tiles, so the 100 afterwards are all a new gift, which comes
    // again after the 700 seconds.
    ana.buy("tile_soil", 10);
    EXPECT_EQ(ana.gold, 100) << "nobody is stuck for long";

    ana.buy_land();
    EXPECT_EQ(ana.step(), "buy_seed") << "he has soil for years";
    ana.buy("seed_wheat", 5);
    EXPECT_EQ(ana.step(), "arrive_plot") << "and a car";
    ana.throw_away("seed_wheat", 5);
    EXPECT_EQ(ana.step(), "buy_seed") << "without seeds there is nothing to sow";
    ana.buy("seed_wheat", 5);
    ana.go_home();
    ana.act(R"({"op":"tutorial_arrive"})");
    for (int x = 11; x < 16; ++x) ana.sow(x);
    server->advance(200);
    // Bed 15 stays unharvested, and 30 hours are more than its wheat outlasts. The quest falls
    // back to buy_seed but keeps the 4 harvests made.
    for (int x = 11; x < 15; ++x) ana.harvest(x);
    server->advance(30 * 3600);
    ana.act(R"({"op":"ping"})");
    EXPECT_EQ(ana.step(), "buy_seed") << "the last of them rotted on its bed";
    EXPECT_EQ(ana.quest["progress"].whole(), 4);
    // Clears away the rotten crop, since a bed with a crop on it refuses another. Its soil stays,
    // so below action_sow is sent without laying a new tile.
    ana.harvest(15);
    ana.stand(0, 0);
    ana.buy("seed_wheat", 1);
    ana.act(at("action_sow", SLOT, 15, 24, R"(,"seed_type":"seed_wheat")"));
    server->advance(200);
    ana.harvest(15);
    EXPECT_EQ(ana.step(), "plot_expand");

    // A tree before she asks for one.
    ana.buy("tool_axe", 1);
    ana.buy("seed_tree", 1);
    ana.act(at("plant_tree", SLOT, 11, 25, R"(,"item_id":"seed_tree")"));
    server->advance(400);
    ana.fell(11);
    EXPECT_EQ(ana.step(), "plot_expand");
}

TEST(Guide, LetsGoOfWhoeverAKeeperSpares) {
    auto server = open_town({.with = "admin"});
    Newcomer ana(*server);
    ana.act(R"({"op":"admin_cmd","msg":"skip_tutorial Ana"})");
    EXPECT_EQ(ana.step(), "done");
    ana.buy_land();
    server->advance(1);
    EXPECT_EQ(ana.last("quest_ok")["daily_quests"].size(), 2u) << "today's tasks wait for no midnight";
}

TEST(Guide, TasksOfTheDayAskOnlyForWhatOneCanDo) {
    auto server = open_town();
    Newcomer ana(*server);
    const auto tasks = [&] { return ana.ask(R"({"op":"sync"})", "sync")["daily_quests"]; };
    EXPECT_EQ(tasks().size(), 0u) << "without land";
    ana.buy_land();
    ana.heard.clear();
    // A whole day crosses midnight whatever the hour at the start, and heard was emptied before,
    // so the two tasks must have been told in that time.
    server->advance(86400);
    const Json told = ana.last("quest_ok")["daily_quests"];
    ASSERT_EQ(told.size(), 2u) << "at midnight";
    for (const Json& task : told.items()) EXPECT_TRUE(task["trigger"].text() == "sow" || task["trigger"].text() == "harvest") << task.str();
}

TEST(Guide, FruitIsAskedForOnceATreeHasGrown) {
    auto server = open_town({.with = "gold=2000,level=6"});
    Newcomer ana(*server);
    ana.buy_land();
    const auto asked_within_days = [&] {
        std::set<std::string> deeds;
        // A day names just a few tasks, so four days are gathered into one set. The first call
        // must give exactly three deeds, without fruit; during the second the apple tree grows
        // while the days go by.
        for (int day = 0; day < 4; ++day) {
            server->advance(86400);
            const Json told = ana.ask(R"({"op":"sync"})", "sync")["daily_quests"];
            for (const Json& task : told.items()) deeds.insert(task["trigger"].text());
        }
        return deeds;
    };
    EXPECT_EQ(asked_within_days(), (std::set<std::string>{"harvest", "sow", "tree_chop"}));
    ana.stand(0, 0);
    ana.buy("seed_apple", 1);
    ana.go_home();
    ana.act(at("plant_tree", SLOT, 11, 25, R"(,"item_id":"seed_apple")"));
    EXPECT_TRUE(asked_within_days().contains("collect_fruit"));
}
