/*
 * Checks which messages reach the screen, in what order, for how long and above which windows.
 * Messages come straight through the toasts or by way of the session's notices, profile,
 * connection and world, whose signals the tests emit by hand. The text of the whole screen is then
 * compared, so a message too many fails as surely as one too few. Time moves through pass(), and
 * the waits are chosen to lie on either side of a message's life or of the time in which sums are
 * gathered.
 */
#include "game/ui_kit/gains.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/game_window.h"
#include "session/connection.h"
#include "session/notices.h"
#include "session/profile.h"
#include "session/world.h"
#include "tests/game_ui_kit/kit.h"

#include <gtest/gtest.h>

namespace {

TEST(Toasts, TheSameAgainCountsAndTheOldestMakesRoom) {
    Kit kit;
    for (int i = 0; i < 3; ++i) kit.toasts.warn(Text::plain("No water"));
    EXPECT_EQ(kit.hand.screen_text(), "No water  ×3\n");
    kit.toasts.info(Text::plain("b"));
    kit.toasts.info(Text::plain("c"));
    kit.pass(2);
    // The spaces at the end make it a new message instead of a fourth count. Three are on the
    // screen already, so the oldest, the counted one, goes. The blank message after it takes no
    // place.
    kit.toasts.info(Text::plain("No water  "));  // another text
    kit.toasts.info(Text::plain("  "));
    EXPECT_EQ(kit.hand.screen_text(), "b\nc\nNo water  \n");
    // b and c are now 3.5 s old and gone, while the later message is 1.5 s old and stays. A
    // message thus lasts more than 2 s and less than 3.5 s.
    kit.pass(1.5f);
    EXPECT_EQ(kit.hand.screen_text(), "No water  \n");
    kit.pass(2);
    EXPECT_EQ(kit.hand.screen_text(), "");
    kit.toasts.info(Text::plain("b"));
    kit.toasts.info(Text::plain("Stay close"));
    kit.toasts.take_back(Text::plain("Stay close"));
    // Taking back a text that is not there changes nothing, and b stays.
    kit.toasts.take_back(Text::plain("never said"));
    kit.frame();
    EXPECT_EQ(kit.hand.screen_text(), "b\n");
}

TEST(Toasts, WhatADeedBroughtAddsUp) {
    Kit kit;
    // The test brings its own Spanish texts, so the result does not hang on the game's tables.
    // Other languages are left empty.
    const int table = translations().add_csv(
        "keys,es,en,pt\ntest.sold,%s ×%d · +%'d de oro,,\ntest.box,Caja: %s,,\nitem.lamp.name,Farol,,\nitem.keg.name,Barril,,\n");
    const auto sold = [&](const char* what, int64_t qty, int64_t gold) { kit.net.notices.tally({"test.sold", {what}, {qty, gold}}); };
    sold("Huevo", 1, 990);
    sold("Leche", 2, 40);
    // The same key and name are added to the line already shown: 1 + 3 = 4 pieces and 990 + 2970 =
    // 3960 gold, grouped as 3.960. The line that grew moves behind the one for milk.
    sold("Huevo", 3, 2970);
    kit.frame();
    EXPECT_EQ(kit.hand.screen_text(), "Leche ×2 · +40 de oro\nHuevo ×4 · +3.960 de oro\n");
    kit.pass(4);
    sold("Huevo", 1, 990);
    kit.frame();
    EXPECT_EQ(kit.hand.screen_text(), "Huevo ×1 · +990 de oro\n") << "what was read is past";
    kit.pass(4);
    const auto opened = [&](std::vector<ItemLine> goods) { kit.net.notices.tally({.key = "test.box", .goods = std::move(goods)}); };
    opened({{Id::of("lamp"), 2}});
    opened({{Id::of("lamp"), 2}});
    // Goods are summed by item across the three boxes: 2 + 2 + 1 = 5 lamps and one keg, in the
    // order in which they first came.
    opened({{Id::of("keg"), 1}, {Id::of("lamp"), 1}});
    kit.frame();
    EXPECT_EQ(kit.hand.screen_text(), "Caja: Farol ×5, Barril ×1\n");
    // The translations outlive this Kit, so the table must go or later tests would find its texts.
    translations().remove(table);
}

TEST(Toasts, WhatAWindowToldIsNotSaidAgainOnceItIsClosed) {
    struct Counter : GameWindow {
        Counter() : GameWindow("Counter", {.title = Text::plain("Counter")}) {}
        Text answer() const override { return Text::plain("Nothing aboard."); }
        void build(ColumnBox&) override {}
        void refresh() override {}
    };
    Kit kit;
    auto* counter = kit.tree.scene()->add<Counter>();
    counter->open();
    // The open window already shows this very text as its answer, so the message is dropped for
    // good and not merely put off. Otherwise it would turn up beside "Sold" after closing.
    kit.toasts.info(counter->answer());
    kit.frame();
    counter->close();
    kit.toasts.info(Text::plain("Sold"));
    kit.frame();
    EXPECT_EQ(kit.hand.screen_text(), "Sold\n");
}

TEST(Toasts, WhatTheSessionSaysIsShownAndGoldIsGathered) {
    Kit kit;
    kit.net.notices.success(Text::plain("Harvested"));
    // The second number is the change. 10 and 15 come 0.05 s apart and are gathered into one
    // "+25".
    kit.net.profile.gold_changed.emit(110, 10);
    kit.pass(0.05f);
    kit.net.profile.gold_changed.emit(125, 15);
    // A loss of experience is not announced, so no "XP" may appear.
    kit.net.profile.xp_changed.emit(5, -5);
    kit.pass(0.2f);
    const std::string text = kit.hand.screen_text();
    EXPECT_NE(text.find("Harvested"), std::string::npos);
    EXPECT_NE(text.find("+25"), std::string::npos) << text;
    EXPECT_EQ(text.find("XP"), std::string::npos);
    // Each payment comes 0.45 s after the last and still joins the same number: 3 × -14 = -42. It
    // is also kept apart from the +25 earned before, which would otherwise have shrunk.
    for (int paid = 0; paid < 3; ++paid) {
        kit.toasts.gains().gold(-14);
        kit.pass(0.45f);
    }
    EXPECT_NE(kit.hand.screen_text().find("-42"), std::string::npos) << "one number, which grows";
    EXPECT_EQ(kit.hand.screen_text().find("-14"), std::string::npos);
    kit.pass(6);
    EXPECT_EQ(kit.hand.screen_text(), "");
}

TEST(Toasts, ASurpriseKeepsOnlyItsOwnGold) {
    Kit kit;
    kit.toasts.gains().gold(80);
    kit.pass(0.05f);
    // What was gathered before the hold still appears as +80. The 25 that come during it are
    // neither shown nor added to make 105, and they follow by themselves once the hold ends.
    kit.toasts.gains().hold(true);
    kit.toasts.gains().gold(25);
    kit.pass(0.3f);
    EXPECT_EQ(kit.hand.screen_text(), "+80\n");
    kit.toasts.gains().hold(false);
    kit.pass(0.3f);
    EXPECT_NE(kit.hand.screen_text().find("+25"), std::string::npos);
}

TEST(Toasts, WhatWasSaidInLobbyOrWorldStaysThere) {
    Kit kit;
    kit.go_to(Scene::login);
    kit.toasts.warn(Text::plain("Wrong password"));
    kit.pass(0.1f);
    EXPECT_EQ(kit.hand.screen_text(), "Wrong password\n");
    kit.go_to(Scene::world);
    kit.pass(0.1f);
    EXPECT_EQ(kit.hand.screen_text(), "");
    kit.toasts.error(Text::plain("No room"));
    // No frame runs between the change of scene and the next message. The toasts must therefore
    // tell the two scenes apart at the moment of speaking: clearing everything on the next frame
    // would also wipe out the reason for being sent to the login.
    kit.go_to(Scene::login);
    kit.toasts.error(Text::plain("Signed in elsewhere"));  // which is why he is here
    kit.pass(0.1f);
    EXPECT_EQ(kit.hand.screen_text(), "Signed in elsewhere\n");
}

TEST(Toasts, ALostLineCountsDown) {
    Kit kit;
    kit.net.connection.reconnect_counts_down(3);
    // The second call rewrites the line of the first instead of adding another. A negative number
    // takes it away.
    kit.net.connection.reconnect_counts_down(2);
    kit.frame();
    EXPECT_EQ(kit.hand.screen_text(), Text("ui.toast.reconnect_in", {2}).str() + "\n");
    kit.net.connection.reconnect_counts_down(-1);
    kit.frame();
    EXPECT_EQ(kit.hand.screen_text(), "");
}

TEST(Toasts, NoWindowDarkensWhatIsSaid) {
    struct Large : GameWindow {
        Large() : GameWindow("Large", {.title = Text::plain("Large"), .layer = 60}) {}
        void build(ColumnBox&) override {}
    };
    Kit kit;
    auto* window = kit.tree.scene()->add<Large>();
    // The number decides what is drawn above what. It rises over the window while something is
    // being said and returns to this value when the last message is gone.
    const int usual = kit.toasts.number();
    window->open();
    kit.toasts.info(Text::plain("Sold"));
    kit.frame();
    EXPECT_GT(kit.toasts.number(), window->number());
    kit.pass(4);
    EXPECT_EQ(kit.toasts.number(), usual);
    kit.net.connection.reconnect_counts_down(3);
    // No frame lies between, so the countdown must lift the toasts at once.
    EXPECT_GT(kit.toasts.number(), window->number());
    window->close();
    kit.net.connection.reconnect_counts_down(-1);
    EXPECT_EQ(kit.toasts.number(), usual);
}

TEST(Toasts, WhereOneStandsAloneARefusalIsReadBeforeWhatIsToldAfterIt) {
    struct Small : GameWindow {
        Small() : GameWindow("Small", {}) {}
        void build(ColumnBox&) override {}
        void refresh() override {}
    };
    Kit kit({390, 844}, 0.75f);
    // The screen kind belongs to the whole program and Kit does not set it, hence the way back to
    // wide at the end. Without that, the following tests would lay out for a phone.
    UIT::set_screen_kind(UIT::ScreenKind::small);
    kit.tree.scene()->add<Small>()->open();
    const auto read = [&] { return kit.hand.screen_text(); };
    kit.toasts.success(Text::plain("Sown"));
    // There is room for one message here, and a refusal pushes aside the success that came before
    // it.
    kit.toasts.warn(Text::plain("Too far"));
    kit.pass(0.5f);
    EXPECT_NE(read().find("Too far"), std::string::npos);
    EXPECT_EQ(read().find("Sown"), std::string::npos);
    // This success has to wait its turn but is not lost: after 1.5 s the refusal is still read,
    // and at 2.5 s the success stands in its place.
    kit.toasts.success(Text::plain("Sown"));
    kit.pass(1);
    EXPECT_NE(read().find("Too far"), std::string::npos);
    EXPECT_EQ(read().find("Sown"), std::string::npos);
    kit.pass(1);
    EXPECT_EQ(read().find("Too far"), std::string::npos);
    EXPECT_NE(read().find("Sown"), std::string::npos);
    kit.toasts.warn(Text::plain("No room"));
    kit.toasts.error(Text::plain("No water"));
    kit.frame();
    EXPECT_NE(read().find("No water"), std::string::npos) << "the newer refusal";
    UIT::set_screen_kind(UIT::ScreenKind::wide);
}

TEST(Toasts, TipsNeedTheHud) {
    Kit kit;
    // Without a node named SessionHUD the tip is dropped.
    kit.toasts.event_tip(Text::plain("Rain"), Text::plain("Fields are watered"));
    kit.frame();
    EXPECT_EQ(kit.hand.screen_text(), "");
    kit.tree.scene()->add<Node>("SessionHUD");
    auto* compass = kit.tree.scene()->add<Control>("HudCompass");
    compass->place({500, 10, 280, 40});
    kit.frame();
    kit.toasts.event_tip(Text::plain("Wind"), {});
    // The later tip replaces the one about wind, so there is a single tip to place.
    kit.toasts.event_tip(Text::plain("Rain"), Text::plain("Fields are watered"));
    kit.pass(0.3f);
    const Control* tip = kit.toasts.find<Control>("EventTip");
    ASSERT_TRUE(tip);
    // The compass ends at 10 + 40 = 50, and the tip begins below it.
    EXPECT_GE(tip->screen_rect().y, 50);
    EXPECT_EQ(kit.hand.screen_text(), "Rain\nFields are watered\n");
    auto* rear = kit.tree.scene()->add<Control>();
    // The panel is found by its group, not by its name. It ends at 60 + 220 = 280, which pushes
    // the tip down while the panel exists.
    rear->join(id("rear_camera"));
    rear->place({460, 60, 360, 220});
    kit.pass(0.1f);
    EXPECT_GE(tip->screen_rect().y, 280) << "he drives backward";
    rear->free();
    kit.pass(0.1f);
    EXPECT_LT(tip->screen_rect().y, 60);
}

TEST(Toasts, OnAnUprightPhoneATipGivesWayToWhatComesAfterIt) {
    Kit kit({390, 844}, 0.75f);
    UIT::set_screen_kind(UIT::ScreenKind::small);
    auto* touch = kit.tree.add_service<TouchInput>();
    touch->ui_active = true;
    touch->leave_room({.hud_end = 200});
    kit.tree.scene()->add<Node>("SessionHUD");
    kit.toasts.event_tip(Text::plain("Rain"), Text::plain("Fields are watered"));
    kit.pass(0.3f);
    const Control* tip = kit.toasts.find<Control>("EventTip");
    ASSERT_TRUE(tip);
    for (const Id group : {id("guide_card"), id("rear_camera")}) {
        auto* panel = kit.tree.scene()->add<Control>();
        panel->join(group);
        // Placed where the upper part of the HUD ends, the panel reaches down to 200 + 90 = 290.
        // The tip has been up for some time by then, so its place must be worked out again and not
        // just when it appears.
        panel->place({10, 200, 370, 90});
        kit.pass(0.1f);
        EXPECT_GE(tip->screen_rect().y, 290) << group.text();
        panel->free();
        kit.pass(0.1f);
        EXPECT_LT(tip->screen_rect().y, 290) << group.text();
    }
    UIT::set_screen_kind(UIT::ScreenKind::wide);
}

TEST(Toasts, ARestartCanBePutAwayUntilItsLastSeconds) {
    Kit kit;
    // Read once from the held clock, so all times below count from here while pass() moves the
    // clock on.
    const auto now = static_cast<int64_t>(unix_time());
    const auto open = [&] { return kit.toasts.child("RestartModal") != nullptr; };
    kit.input.set_mouse_mode(MouseMode::captured);
    kit.net.world.restart_announced.emit(now + 25, false);
    kit.frame();
    EXPECT_TRUE(GameUIState::blocks_gameplay(kit.tree)) << "nobody sows behind it";
    EXPECT_EQ(kit.input.mouse_mode(), MouseMode::visible) << "its button can be pressed";
    kit.press(Key::escape);
    EXPECT_FALSE(open());
    // The pointer is caught again with the next frame, not with the key itself.
    kit.frame();
    EXPECT_EQ(kit.input.mouse_mode(), MouseMode::captured);
    kit.net.world.restart_announced.emit(now + 25, false);
    // Of the 25 s, 19 are left. The notice can no longer be put away, and its button for playing
    // on is gone.
    kit.pass(6);
    kit.press(Key::escape);
    EXPECT_TRUE(open());
    EXPECT_EQ(kit.hand.find(tr("ui.restart.keep_playing")), nullptr);
    // The restart is 1 s overdue and the notice still holds. The next 11 s make it 12 s overdue,
    // and then it gives way by itself.
    kit.pass(20);
    EXPECT_TRUE(open());
    kit.pass(11);
    EXPECT_FALSE(open()) << "it did not come, and nobody is held for good";
    kit.net.world.restart_announced.emit(now + 25, true);  // sent out
    kit.frame();
    ASSERT_TRUE(kit.hand.press(tr("ui.restart.ok"))) << kit.hand.why();
    EXPECT_FALSE(open());
    kit.net.world.restart_announced.emit(now + 500, false);
    kit.frame();
    kit.press(Key::x);
    EXPECT_FALSE(open()) << "the close key means it, not what lies behind it";
    kit.net.world.restart_announced.emit(now + 500, false);
    // A cancelled restart takes its notice down at once, without a frame.
    kit.net.world.restart_cancelled.emit();
    EXPECT_FALSE(open());
}

}  // namespace
