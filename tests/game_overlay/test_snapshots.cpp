// What the pages are told, and what they ask for.
#include "game/hud/game_menu.h"
#include "game/items/inventory_ui.h"
#include "game/services/storage_ui.h"
#include "game/social/friends_ui.h"
#include "game/town/leaderboard_ui.h"
#include "game/ui_kit/display_settings.h"
#include "session/plots.h"
#include "session/profile.h"
#include "session/social.h"
#include "session/world.h"
#include "tests/game_overlay/host.h"
#include "tests/game_program_services/fake_http.h"

#include <gtest/gtest.h>

namespace {

// The frame after opening is what brings the window's first snapshot to the host, so callers can
// read it at once.
template <class Window> Window* opened(Pages& p, Window* window) {
    window->open();
    p.frame();
    return window;
}

TEST(PausePage, SetsWhatItShows) {
    Pages p;
    auto& device = *p.tree.add_service<DisplaySettings>(nullptr, nullptr);
    opened(p, p.tree.scene()->add<GameMenu>());
    // The cases run in order on one menu, and each finds what the earlier ones left. "vol:master"
    // without a number keeps the 100 that 150 was cut down to, 10 for the mouse is raised to 20,
    // and "abc" or an unknown slider changes nothing. A cap of 90 is not taken and puts the 120
    // back to 0.
    const struct {
        const char *deed, *field;
        int64_t shown;
    } cases[] = {
        {"vol:mic:75", "mic", 75},      {"vol:mouse:10", "mouse", 20}, {"vol:master:150", "master", 100}, {"vol:master", "master", 100},
        {"vol:sfx:abc", "sfx", 100},    {"vol:tuba:3", "voice", 100},  {"tog:fps:true", "fps", 1},        {"tog:fps:yes", "fps", 0},
        {"fpscap:120", "fps_cap", 120}, {"fpscap:90", "fps_cap", 0},   {"nonsense:1:2:3", "fps_cap", 0},
    };
    for (const auto& c : cases) {
        p.ask(c.deed);
        const Json& shown = p.host->snap["settings"][c.field];
        // A flag is read as 0 or 1, so switches and sliders fit in one table.
        EXPECT_EQ(shown.kind() == Json::Kind::flag ? shown.flag() : shown.whole(), c.shown) << c.deed;
    }
    // The 75 on the page is a gain of 1.5 in the device, twice its share.
    EXPECT_FLOAT_EQ(device.mic_gain, 1.5f);
    p.ask("lang:pt");
    EXPECT_EQ(p.host->snap["settings"]["lang"].text(), "pt");
}

TEST(PausePage, ASliderIsKeptWhenItRests) {
    Pages p;
    p.tree.add_service<DisplaySettings>(nullptr, nullptr);
    opened(p, p.tree.scene()->add<GameMenu>());
    const auto kept = [] { return read_file(user_path(DisplaySettings::PATH)).value_or(""); };
    const std::string before = kept();
    // Seven moves, 0.1 s apart, leave the file untouched; it is written once the slider has rested
    // through the longer pass below.
    for (int percent = 90; percent > 20; percent -= 10) {
        p.ask("vol:master:" + std::to_string(percent));
        p.pass(0.1f);
        EXPECT_EQ(kept(), before);
    }
    p.pass(0.6f);
    EXPECT_NE(kept(), before);
}

TEST(PausePage, TellsTheTimeOfAnEvent) {
    Pages p;
    auto* menu = opened(p, p.tree.scene()->add<GameMenu>());
    EXPECT_FALSE(p.host->snap["event"]["on"].flag());
    p.net.world.world_event = id("rain");
    const auto now = static_cast<int64_t>(p.net.world.get_server_time());
    // 125 seconds are 2 * 60 + 5, three hours are told in whole minutes, and an event already over
    // stays at zero instead of going negative.
    const std::pair<int64_t, const char*> cases[] = {{125, "2:05 left"}, {3 * 3600, "180 min left"}, {-9, "0:00 left"}};
    for (const auto& [left, shown] : cases) {
        p.net.world.event_ends_at = now + left;
        // The snapshot is taken from the menu directly, without a frame, so the clock does not
        // move between now and the reading.
        EXPECT_EQ(menu->page_snapshot()["event"]["timer"].text(), shown);
    }
    p.net.connection.state = ConnectionState::disconnected;
    EXPECT_EQ(menu->page_snapshot()["user"].text(), "Not connected") << "the way to the lobby stays open";
}

TEST(BagPage, AsksForWhatItsButtonsSay) {
    Pages p;
    p.net.profile.inventory = {{Id::of("seed_wheat"), 9}, {Id::of("crop_wheat"), 2}, {Id::of("tile_soil"), 1}};
    auto* bag = opened(p, p.tree.scene()->add<InventoryUI>());
    const auto names = [&] {
        std::string all;
        for (const Json& item : p.host->snap["items"].items()) all += item["id"].text() + ":" + item["use"]["id"].text() + " ";
        return all;
    };
    EXPECT_EQ(names(), "seed_wheat:seed crop_wheat:eat tile_soil:plot ");
    EXPECT_EQ(p.host->snap["cap"].whole(), 30);
    // The two items change places and the one between them stays, which is why the seed is at
    // index 2 from here on.
    p.ask("swap:seed_wheat:tile_soil");
    EXPECT_EQ(names(), "tile_soil:plot crop_wheat:eat seed_wheat:seed ");
    p.ask("use:seed_wheat");
    EXPECT_EQ(p.net.profile.preferred_seed, id("seed_wheat"));
    EXPECT_TRUE(p.host->snap["items"][2]["seed_e"].flag());
    // Deeds with a missing or negative amount, an empty name or an unknown tab must pass without
    // effect: the bag stays open, on the tab it had.
    for (const char* nothing : {"drop:seed_wheat", "drop::3", "drop:seed_wheat:-2", "swap::", "tab:nowhere", "use:"}) p.ask(nothing);
    EXPECT_TRUE(bag->is_open());
    EXPECT_EQ(p.host->snap["tab"].text(), "all");
}

TEST(RankingPage, HasAPodiumAndReadsAnything) {
    Pages p;
    FakeHttp town;
    p.net.connection.server_url = "ws://town/ws";
    p.net.connection.username = "ana";
    std::string entries;
    for (const char* name : {"ben", "ana", "<b>x</b>", "eva", ""}) {
        // All five entries claim rank 1, so their places follow from the order of the list.
        entries += entries.empty() ? "" : ",";
        entries += R"({"rank":1,"username":")" + std::string(name) + R"(","play_seconds":90061,"xp":1234567,"gold":-7})";
    }
    // The bare 7 at the front is no entry and is dropped, which leaves five: three for the podium
    // and two for the rest.
    town.otherwise = {200, R"({"server_name":"Valle","entries":[7,)" + entries + "]}"};
    opened(p, p.tree.scene()->add<LeaderboardUI>(&town));
    p.pass(0.5f);
    const Json& page = p.host->snap;
    ASSERT_EQ(page["podium"].size(), 3u);
    ASSERT_EQ(page["rest"].size(), 2u);
    EXPECT_TRUE(page["podium"][1]["me"].flag());
    EXPECT_EQ(page["podium"][2]["name"].text(), "<b>x</b>") << "the page shows it as text";
    EXPECT_EQ(page["rest"][1]["name"].text(), "?");
    // 90061 seconds are 86400 + 3600 + 61, a day, an hour and a little more that is not told.
    EXPECT_EQ(page["podium"][0]["time"].text(), "1d 1h");
    EXPECT_EQ(page["podium"][0]["gold"].text(), "0");
    EXPECT_EQ(page["eyebrow"].text(), "VALLE");
    // Another order is asked of the server anew. When that fails the old podium must go, and the
    // status names the code.
    town.otherwise = {500, ""};
    p.ask("sort:playtime");
    EXPECT_NE(town.requests.back().url.find("sort=playtime"), std::string::npos);
    p.pass(0.2f);
    EXPECT_EQ(p.host->snap["podium"].size(), 0u);
    EXPECT_NE(p.host->snap["status"].text().find("500"), std::string::npos);
}

TEST(StoragePage, ShowsTheGoodsOfItsHouse) {
    Pages p;
    Property plot{
        .slot_id = 3,
        .state = SlotState::owned_active,
        .stored = {{Id::of("crop_wheat"), 5}, {Id::of("product_cheese_herb"), 2}, {Id::of("item_wood"), 0}, {Id::of("crop_apple"), 4}}};
    AnswerPatch news;
    news.set(&Answer::property, Patch<Property>::whole(std::move(plot)));
    p.net.plots.apply_changes(news);
    auto* stores = p.tree.scene()->add<StorageUI>();
    ASSERT_TRUE(stores->open_for({.slot = 3}));
    p.frame();
    const Json& items = p.host->snap["items"];
    // The plot's goods are shared out among its houses: this one lists two of the four, the silo
    // below just the wheat.
    ASSERT_EQ(items.size(), 2u);
    EXPECT_TRUE(items[0]["perish"].flag());
    EXPECT_EQ(items[1]["id"].text(), "crop_apple");
    EXPECT_LE(p.host->snap["pct"].number(), 1);
    // Opened again without being closed, the window must change over to the other house.
    ASSERT_TRUE(stores->open_for({.slot = 3, .detail = "silo"}));
    p.pass(0.3f);
    EXPECT_EQ(p.host->snap["items"][0]["id"].text(), "crop_wheat");
    EXPECT_EQ(p.host->snap["items"].size(), 1u);
}

TEST(FriendsPage, CountsOnlyPeople) {
    Pages p;
    // An id of 0 is nobody and is left out, while a person whose name is empty still counts and is
    // shown as "?". The same goes for requests: the one without a user id is not counted.
    p.net.social.friends = {{"ben", 1, true}, {"", 2}, {"no", 0}};
    p.net.social.friend_requests = {{.from_name = "no"}, {.from_name = "eva", .from_user_id = 5}};
    opened(p, p.tree.scene()->add<FriendsUI>());
    const Json& page = p.host->snap;
    EXPECT_EQ(page["req_n"].whole(), 1);
    EXPECT_EQ(page["friends"].size(), 2u);
    EXPECT_EQ(page["friends"][1]["name"].text(), "?");
}

}  // namespace
