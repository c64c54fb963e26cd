/*
 * Exercises the heads-up display by changing session data or pressing keys, letting simulated time
 * run, and reading back what the screen shows. The Hud fixture puts a SessionHUD and a ToolHotbar
 * into the scene, and come_online flips the connection under them. Data mostly reaches the display
 * by a field write followed by a signal, so the order of those two matters; active_deliveries is
 * written without a signal and has to be picked up by the next frame. Layout tests compare screen
 * rectangles, with y growing downwards. The compass test is plain arithmetic and needs no scene.
 */
#include "game/common/fuel_can_user.h"
#include "game/hud/compass_strip.h"
#include "game/hud/session_hud.h"
#include "game/hud/tool_hotbar.h"
#include "game/ui_kit/display_settings.h"
#include "rules/world_time.h"
#include "session/connection.h"
#include "session/deliveries.h"
#include "session/plots.h"
#include "session/profile.h"
#include "session/world.h"
#include "tests/game_ui_kit/kit.h"

#include <gtest/gtest.h>

namespace {

struct Hud : Kit {
    Node& scene = *tree.scene();
    SessionHUD& hud = *scene.add<SessionHUD>();
    ToolHotbar& tools = *scene.add<ToolHotbar>();

    // The member initialisers have already put both displays into the scene when this body runs,
    // so the language and the name reach them afterwards. The short pass lets them settle before a
    // test looks.
    explicit Hud(Vec2 size = {1280, 720}, float scale = 0.8f) : Kit(size, scale) {
        tree.add_service<GameLocale>("en");
        net.connection.username = "ana";
        pass(0.1f);
    }
    // As after a welcome.
    void come_online(bool on = true) {
        // The state is written before the signal, so a listener that reads the connection finds
        // the new value.
        net.connection.state = on ? ConnectionState::authenticated : ConnectionState::disconnected;
        net.online_changed.emit(on);
        frame();
    }
};

TEST(Hud, FollowsTheLine) {
    Hud h;
    EXPECT_TRUE(h.hand.shows("Not connected"));
    h.press(Key::j);
    // Half a second gives a list that did open time to appear; a check straight after the key
    // could pass merely because nothing had moved yet.
    h.pass(0.5f);
    EXPECT_FALSE(h.hand.shows("[J] Close")) << "nothing to read offline";

    h.come_online();
    EXPECT_TRUE(h.hand.shows("ana"));
    h.press(Key::j);
    h.pass(0.5f);
    EXPECT_TRUE(h.hand.shows("[J] Close"));
    // No key is pressed here, so the open list must go because the line went.
    h.come_online(false);
    h.pass(0.5f);
    EXPECT_TRUE(h.hand.shows("Not connected"));
    EXPECT_FALSE(h.hand.shows("[J] Close"));
}

TEST(Hud, TwoQuickPressesLeaveTheTasksAsTheyWere) {
    Hud h;
    h.come_online();
    // Both rounds share one display. Two presses end closed again, which is the state the round of
    // three needs to end open.
    for (const int presses : {2, 3}) {
        for (int i = 0; i < presses; ++i) {
            h.press(Key::j);
            h.pass(0.05f);
        }
        h.pass(0.5f);
        EXPECT_EQ(h.hand.shows("[J] Close"), presses == 3) << presses;
    }
}

// Rewards come without an answer to any deed, and a hundred plots at once when one enters.
TEST(Hud, ShowsNewGoldInTheSameFrameAndRestsAfterwards) {
    Hud h;
    h.come_online();
    h.pass(1);
    const Control* gold = h.tree.first<Control>(id("gold_hud_anchor"));
    h.net.profile.set_gold(12345);
    // A hundred signals fall into the same frame as the new gold. The group sizes below show that
    // a refresh replaces the old anchors instead of adding more.
    for (int i = 0; i < 100; ++i) h.net.plots.property_changed.emit(Property());
    h.frame();
    EXPECT_EQ(gold->spoken(), "12,345");
    EXPECT_EQ(h.tree.group(id("gold_hud_anchor")).size(), 1u);
    EXPECT_EQ(h.tree.group(id("xp_hud_anchor")).size(), 1u);

    h.pass(3);  // the toast has gone
    // This draw takes up whatever the three seconds changed, so the second draw measures a frame
    // in which nothing happened.
    h.gui.draw();
    h.frame();
    h.gui.draw();
    EXPECT_EQ(h.gui.figures().drawn_layers, 0) << "nothing changed";
}

TEST(Hud, CountsDownToRestartsAndArrivals) {
    Hud h;
    h.come_online();
    const auto now = static_cast<int64_t>(h.net.world.get_server_time());
    const struct {
        int64_t left;
        const char* text;
    } restarts[] = {{90, "Restart in 1 min"}, {89, "Restart in 89s"}, {-5, "Restart in 1s"}};
    // At 90 seconds the text counts whole minutes (90 / 60 gives 1), at 89 it counts seconds, and
    // a moment already past stays at 1s instead of going negative. A frame of zero length keeps
    // the clock from eating into these figures.
    for (const auto& c : restarts) {
        h.net.world.restart_at = now + c.left;
        h.net.world.world_state_changed.emit();
        h.frame(0);
        EXPECT_TRUE(h.hand.shows(c.text)) << c.text << "\n" << h.hand.screen_text();
    }
    // 125 seconds read as 2:05. For 660 the expected text is 3:00, not 11:00, so a distant arrival
    // is not shown as a plain countdown.
    const Delivery road{.status = id("pending"), .deliver_at = now + 125}, far{.status = id("pending"), .deliver_at = now + 660};
    // What counts is boxes less those claimed: 3 - 1 leaves 2 to collect, 3 - 3 leaves none. In
    // the rows below the nearest arrival wins whatever its place in the list, and an order on the
    // road goes before boxes that wait.
    const Delivery waits{.status = id("ready"), .box_count = 3, .boxes_claimed = 1},
        fetched{.status = id("ready"), .box_count = 3, .boxes_claimed = 3};
    const struct {
        std::vector<Delivery> deliveries;
        const char *main, *sub;
    } orders[] = {{{road}, "Your order arrives in 2:05", "on its way"},
                  {{far}, "in 3:00", "on its way"},
                  {{far, road}, "in 2:05", "2 orders"},
                  {{road, waits}, "in 2:05", "2 orders"},
                  {{waits, fetched}, "Boxes to collect: 2", "by your mailbox"}};
    for (const auto& c : orders) {
        h.net.deliveries.active_deliveries = c.deliveries;
        h.frame(0);
        EXPECT_TRUE(h.hand.shows(c.main) && h.hand.shows(c.sub)) << c.main << "\n" << h.hand.screen_text();
    }
    h.net.deliveries.active_deliveries = {fetched};
    h.frame(0);
    EXPECT_FALSE(h.hand.shows("Boxes"));
}

TEST(Hud, OnAnUprightPhoneEveryEventFindsRoomBesideTheBadge) {
    // The kind of screen is shared beyond this fixture, so it is set before the display is built
    // and put back at the end for the tests that follow.
    UIT::set_screen_kind(UIT::ScreenKind::small);
    Hud h({390, 844}, 0.75f);
    h.come_online();
    h.net.world.event_ends_at = static_cast<int64_t>(h.net.world.get_server_time()) + 900;
    for (const char* language : {"es", "en", "pt"}) {
        h.tree.service<GameLocale>()->set_locale(language);
        for (const auto& event : WorldTimeCatalog::events()) {
            h.net.world.world_event = event.event;
            h.net.world.world_state_changed.emit();
            h.pass(0.1f);
            const Rect badge = h.hud.find<Control>("HudPlayerBadge")->screen_rect();
            // The compass must begin no further left than the badge's right edge, for the longest
            // event name in the widest language as well.
            EXPECT_GE(h.tree.first<Control>(id("hud_compass"))->screen_rect().x, badge.x + badge.w) << language << event.event.text;
        }
    }
    UIT::set_screen_kind(UIT::ScreenKind::wide);
}

TEST(Hud, HintsStandAboveADashboardThatHasMoreToSay) {
    Hud h;
    h.come_online();
    auto* board = h.scene.add<GuiLayer>(17, "Dashboard")->add<Panel>(StyleBox(), "Panel");
    board->join(id("dashboard"));
    board->set_min_size({400, 240});
    // Pinned to the middle of the bottom edge, the panel takes up at least 240 units that the hint
    // has to stay above.
    board->pin({0.5f, 1}, {0, 0});
    h.pass(0.5f);
    auto* hint = h.tree.first<Control>(id("hint_pill"));
    hint->set_shown(true);
    h.frame(0);
    // An empty rectangle could satisfy the next check without a hint being visible.
    EXPECT_GT(hint->screen_rect().h, 0);
    EXPECT_LE(hint->screen_rect().y + hint->screen_rect().h, board->screen_rect().y);
}

TEST(Hud, GrowsWithTheWindowAndKeepsWhatItShows) {
    Hud h;
    DisplaySettings& settings = *h.tree.add_service<DisplaySettings>(nullptr, nullptr);
    settings.apply_resolution({1280, 720}, false);
    // The fixture's displays were built before the settings service existed, so fresh ones take
    // their place. h.hud and h.tools refer to freed nodes from here on and must not be used.
    h.scene.add<SessionHUD>();
    h.scene.add<ToolHotbar>();
    h.hud.free();
    h.tools.free();
    h.come_online();
    const float before = h.tree.first<Control>(id("hud_compass"))->size().x;
    settings.apply_resolution({1920, 1080}, false);
    h.frame();
    EXPECT_GT(h.tree.first<Control>(id("hud_compass"))->size().x, before);
    EXPECT_EQ(h.tree.group(id("hud_compass")).size(), 1u);
    EXPECT_TRUE(h.hand.shows("ana"));

    // A page sets the world aside while one is in the lobby, where the size can be changed, too.
    std::unique_ptr<Node> world = h.tree.take_scene();
    // The scene is outside the tree while the size changes, so it has to catch up when it returns.
    // The size is the first one again, hence the exact comparison with the first width.
    settings.apply_resolution({1280, 720}, false);
    h.frame();
    h.tree.set_scene(std::move(world));
    h.pass(0.1f);
    EXPECT_EQ(h.tree.first<Control>(id("hud_compass"))->size().x, before);
    EXPECT_TRUE(h.hand.shows("TOOLS"));
}

TEST(Compass, PointsSlideAgainstTheTurn) {
    const struct {
        float heading;
        const char* quarter;
        float north, east;
    } cases[] = {{0, "N", 0, 90},     {80, "E", -80, 10},    {44, "N", -44, 46},   {45, "E", -45, 45},
                 {-45, "N", 45, 135}, {135, "S", -135, -45}, {-90, "O", 90, -180}, {270, "O", 90, -180}};
    // An offset is the bearing less the heading, wrapped into -180 up to but not including 180: 0
    // - 270 gives -270, hence 90, and 90 - (-90) gives 180, hence -180. A quarter includes its
    // lower edge, so 44 is still N and 45 is E. West is written O.
    for (const auto& c : cases) {
        EXPECT_STREQ(CompassStrip::quarter(c.heading), c.quarter) << c.heading;
        EXPECT_FLOAT_EQ(CompassStrip::offset_deg(0, c.heading), c.north) << c.heading;
        EXPECT_FLOAT_EQ(CompassStrip::offset_deg(90, c.heading), c.east) << c.heading;
    }
}

struct Can : Node, FuelCanUser {
    bool held = false;
    // Joining the group is what lets the hotbar find this node.
    Can() { join(id("fuel_can_use")); }
    bool is_holding_can() const override { return held; }
    void set_holding_can(bool on) override { held = on; }
};

TEST(Tools, MoveTogetherAndTheCanGoesBeforeATool) {
    Hud h;
    Can& can = *h.scene.add<Can>();
    h.come_online();
    Profile& me = h.net.profile;
    me.inventory = {{.item_id = id("product_fuel"), .qty = 2}, {.item_id = id("tool_pickaxe"), .qty = 1}};
    // The inventory was written directly, so the signal is sent again to have the hotbar read it.
    // Fuel stands first in the bag, yet the pickaxe gets slot 1 and the fuel slot 2.
    h.net.online_changed.emit(true);
    h.frame();
    h.press(Key::digit_2);
    EXPECT_TRUE(can.held) << "the fuel follows the only tool";
    h.press(Key::digit_1);
    EXPECT_FALSE(can.held);
    h.press(Key::digit_3);
    EXPECT_FALSE(can.held);

    me.inventory.clear();  // sold while it was on the screen
    // No signal announces the empty bag, so the key must check the inventory at the moment it is
    // pressed, not trust the slot on the screen.
    h.press(Key::digit_2);
    h.frame();
    EXPECT_FALSE(can.held);
    EXPECT_TRUE(h.hand.shows("You have no fuel left"));
    h.press(Key::digit_1);
    h.frame();
    EXPECT_TRUE(h.hand.shows("You are not carrying"));
}

}  // namespace
