/*
 * Checks how windows open, close, refresh and share the screen with the pointer, the keys and the
 * messages. Small windows defined here stand in the world scene of a Kit, are driven by keys or by
 * the pretended hand, and are judged by their state and their rectangles. Opening builds and
 * refreshes a window and frees the pointer, and closing gives the pointer back once nothing else
 * is open. The last tests cover the confirming dialog and the prompt for a rating, which rests on
 * what was saved from one prompt to the next.
 */
#include "game/common/holds_keys.h"
#include "game/ui_kit/confirm_overlay.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/game_window.h"
#include "game/ui_kit/review_prompt.h"
#include "game/ui_kit/widgets.h"
#include "session/connection.h"
#include "session/profile.h"
#include "tests/game_ui_kit/kit.h"

#include <gtest/gtest.h>

namespace {

class Shelf : public GameWindow {
public:
    explicit Shelf(std::string name = "Shelf", int layer = 22)
        : GameWindow(std::move(name), {.title = Text::plain("Shelf"), .layer = layer}) {}
    int refreshed = 0;
    // Together with on_open this makes a loop: refresh emits the very signal that asks for the
    // next refresh.
    bool restless = false;  // what it does on refreshing makes it refresh
    bool sold_out = false;

private:
    void build(ColumnBox& body) override {
        body.add<TextField>(Text(), "note");
        body.add<NumberField>(1, 99, 1, "amount");
    }
    void refresh() override {
        ++refreshed;
        // The first refresh belongs to opening, so with sold_out the window closes before open()
        // is through.
        if (sold_out) close();
        if (restless) game_net(this).profile.gold_changed.emit(refreshed, 1);
    }
    // The link is made on each opening. It must not outlast the window's being open, or a closed
    // shelf would go on refreshing.
    void on_open() override { refresh_on(game_net(this).profile.gold_changed); }
};

struct Small : GameWindow {
    explicit Small(const char* title, float width) : GameWindow("Small", {.title = Text::plain(title), .width = width}) {}
    void build(ColumnBox& body) override { add_label(body, Text::plain("Wood")); }
};

TEST(Windows, TheUppermostClosesFirstAndThePointerFollows) {
    Kit kit;
    Node* world = kit.tree.scene();
    GameUIState::restore_mouse_mode(kit.tree);
    EXPECT_TRUE(kit.input.mouse_captured());

    // The layers speak against the order of opening: 30 is opened first and 22 last. The close key
    // must go by the layer, so Upper is the first to go.
    auto* upper = world->add<Shelf>("Upper", 30);
    auto* lower = world->add<Shelf>("Lower", 22);
    upper->open();
    lower->open();  // later, and yet below
    EXPECT_TRUE(GameUIState::blocks_gameplay(kit.tree));
    EXPECT_FALSE(kit.input.mouse_captured());

    kit.press(Key::x);
    EXPECT_FALSE(upper->is_open());
    EXPECT_TRUE(lower->is_open());
    EXPECT_FALSE(kit.input.mouse_captured());

    kit.frame();
    // The field holds the focus after typing, so X is a letter there. The number field takes no
    // letters and lets the key through to the window.
    ASSERT_TRUE(kit.hand.type_into("Lower/note", "xxx")) << kit.hand.why();
    kit.press(Key::x);
    EXPECT_TRUE(lower->is_open()) << "X goes into the text";
    ASSERT_TRUE(kit.hand.type_into("Lower/amount", "7")) << kit.hand.why();
    kit.press(Key::x);
    EXPECT_FALSE(lower->is_open()) << "a number has no X";
    EXPECT_EQ(lower->find<NumberField>()->value(), 7);
    EXPECT_FALSE(GameUIState::blocks_gameplay(kit.tree));
    EXPECT_TRUE(kit.input.mouse_captured());

    lower->open();
    // The window is freed while open, without close(). The pointer must be caught again all the
    // same, or the player could no longer look around.
    lower->free();  // with its scene, say
    kit.frame();
    EXPECT_TRUE(kit.input.mouse_captured());
    kit.go_to(Scene::login);
    // In the lobby the pointer stays free even with no window open.
    GameUIState::restore_mouse_mode(kit.tree);
    EXPECT_FALSE(kit.input.mouse_captured());
}

TEST(Windows, WhatClosesWhileItOpensIsNotSeen) {
    Kit kit;
    auto* shelf = kit.tree.scene()->add<Shelf>();
    shelf->sold_out = true;
    shelf->open();
    kit.frame();
    EXPECT_FALSE(shelf->is_open());
    EXPECT_FALSE(shelf->shown());
}

TEST(Windows, ManySignalsRefreshOnce) {
    Kit kit;
    auto* shelf = kit.tree.scene()->add<Shelf>();
    shelf->open();
    kit.frame();
    // Counted after a frame, so that the refreshes of opening itself are left out.
    const int before = shelf->refreshed;
    // Eight changes and one signal emitted by hand fall into one frame and lead to a single
    // refresh.
    for (int gold = 1; gold < 9; ++gold) kit.net.profile.set_gold(gold);
    kit.net.profile.gold_changed.emit(9, 1);
    kit.frame();
    EXPECT_EQ(shelf->refreshed, before + 1);
    shelf->close();
    kit.net.profile.gold_changed.emit(10, 1);
    kit.frame();
    EXPECT_EQ(shelf->refreshed, before + 1);
}

TEST(Windows, ARefreshThatCausesTheNextWaitsForTheNextFrame) {
    Kit kit;
    auto* shelf = kit.tree.scene()->add<Shelf>();
    shelf->restless = true;
    shelf->open();
    kit.pass(0.5f);  // ten frames
    // Half a second is ten frames, and at most one refresh in each, with a few from opening, stays
    // within 12. A refresh that answered its own signal at once would never return.
    EXPECT_GE(shelf->refreshed, 5);
    EXPECT_LE(shelf->refreshed, 12);
}

TEST(Windows, OnAPhoneTheContentScrollsAndTheMainButtonStays) {
    struct Long : GameWindow {
        Long() : GameWindow("Long", {.title = "ui.menu.title", .width = 700}) {}
        void build(ColumnBox& body) override {
            for (int i = 0; i < 40; ++i) add_label(body, Text::plain("line " + std::to_string(i)));
            add_button(body, "ui.close", ButtonLook::gold, [this] { close(); })->set_name("Main");
        }
    };
    // A phone held flat, one held upright and a low upright screen. Each gets a Kit of its own,
    // since the size is set when it is made.
    for (const Vec2 size : {Vec2(844, 390), Vec2(390, 844), Vec2(390, 480)}) {
        Kit kit(size, 0.75f);
        UIT::set_screen_kind(UIT::ScreenKind::small);
        auto* window = kit.tree.scene()->add<Long>();
        window->open();
        kit.pass(0.3f);
        const Rect frame = window->find<Control>("Frame")->screen_rect();
        EXPECT_TRUE(frame.x >= 0 && frame.y >= 0 && frame.x + frame.w <= size.x && frame.y + frame.h <= size.y) << size.x;
        kit.toasts.info(Text::plain("Sold"));
        kit.pass(0.1f);
        const auto* title = dynamic_cast<const Label*>(window->find("TitleRow")->first_child());
        ASSERT_TRUE(title);
        Rect words = title->screen_rect();
        // The title's rectangle also spans the free space beside its words. That part is taken
        // off, because a message may stand there.
        words.w -= window->beside_title().w;
        EXPECT_TRUE(kit.toasts.taken().intersection(words).empty()) << "a message covers the title at " << size.x;
        auto* scroll = window->find<ScrollBox>();
        EXPECT_GT(scroll->most_offset().y, 0);
        // Scrolled down on purpose, so that the reopened window has an offset to lose.
        scroll->set_offset({0, 50});
        window->close();
        window->open();
        EXPECT_EQ(scroll->offset().y, 0) << "each opening begins at the top";
        // Forty lines do not fit, yet the button can be pressed with the list at its top, so it
        // must stand outside the scrolled part.
        EXPECT_TRUE(kit.hand.press("Main")) << kit.hand.why();
        EXPECT_FALSE(window->is_open());
        UIT::set_screen_kind(UIT::ScreenKind::wide);
    }
}

TEST(Windows, OnAnUprightPhoneALongMessageToldBeforeFindsRoomAbove) {
    struct Map : GameWindow {
        // Far larger than the screen, so the window takes all the room it is given, and what is
        // left above it is left for the message.
        Map() : GameWindow("Map", {.title = "ui.menu.title", .width = 2000, .height = 2000}) {}
        void build(ColumnBox&) override {}
    };
    Kit kit({390, 844}, 0.75f);
    UIT::set_screen_kind(UIT::ScreenKind::small);
    // Said before the window exists. The frame must make way for a message that is already there,
    // and for one of several lines.
    kit.toasts.warn(Text::plain("Urgent upkeep! Some structures can't be used: take your hammer and wood, and tap the hand there"));
    kit.frame();
    auto* window = kit.tree.scene()->add<Map>();
    window->open();
    kit.pass(0.3f);
    const Rect said = kit.toasts.taken();
    EXPECT_GE(said.y, 0);
    EXPECT_LE(said.y + said.h, window->frame_rect().y);
    UIT::set_screen_kind(UIT::ScreenKind::wide);
}

TEST(Windows, InASmallOneTheGuidesLineLeavesTheTitleItsRow) {
    Kit kit;
    auto* window = kit.tree.scene()->add<Small>("Lamp, uses 1 power", 460);
    window->set_guide_line(Text::plain("Meet your guide"));
    window->open();
    kit.frame();
    const Control *row = window->find<Control>("TitleRow"), *line = window->find<Control>("GuideLine");
    ASSERT_TRUE(row && line);
    // The line begins no higher than the lower edge of the title's row. In a window this narrow,
    // the two side by side would squeeze the title.
    EXPECT_GE(line->screen_rect().y, row->screen_rect().y + row->screen_rect().h);
}

TEST(Windows, BesideASmallOneThereIsRoomForMessages) {
    Kit kit;
    auto* window = kit.tree.scene()->add<Small>("Sawmill", 700);
    window->open();
    kit.frame();
    for (const char* text :
         {"Sold", "No cargo to sell here: what you carry yourself pays loose prices, and whole lots are paid in full."}) {
        kit.toasts.info(Text::plain(text));
        kit.frame();
        const Rect frame = window->find<Control>("Frame")->screen_rect(), said = kit.toasts.taken();
        EXPECT_GT(said.x, frame.x + frame.w) << text;
        // 360 is half the height of 720.
        EXPECT_LT(said.y, 360) << "below lies the small map, or the chat";
    }
}

TEST(Windows, TheirOwnKeyOpensThemWhileTheGameHasTheKeys) {
    struct Bag : GameWindow {
        Bag() : GameWindow("Bag", {.title = "ui.menu.title", .own_key = Key::i, .own_touch = TouchPress::inventory}) {}
        void build(ColumnBox&) override {}
    };
    struct Building : Node, HoldsKeys {
        bool holds_keys() const override { return true; }
    };
    Kit kit;
    auto* touch = kit.tree.add_service<TouchInput>();
    auto* bag = kit.tree.scene()->add<Bag>();
    auto* shelf = kit.tree.scene()->add<Shelf>();
    // Tells whether the key opened the bag and closes it again, so each question starts from a
    // closed bag.
    const auto opens = [&] {
        kit.press(Key::i);
        const bool open = bag->is_open();
        bag->close();
        return open;
    };
    EXPECT_FALSE(opens()) << "nobody is signed in";
    kit.sign_in();
    EXPECT_TRUE(opens());
    // The touch button opens the bag just as the key does, and the key then closes what the button
    // opened.
    touch->press(TouchPress::inventory);
    EXPECT_TRUE(bag->is_open());
    kit.press(Key::i);
    EXPECT_FALSE(bag->is_open());
    shelf->open();
    EXPECT_FALSE(opens()) << "behind another window";
    shelf->close();
    Node* building = kit.tree.scene()->add<Building>();
    // The game asks the members of this group, so the node has to join it besides being a
    // HoldsKeys.
    building->join(id("holds_keys"));
    EXPECT_FALSE(opens()) << "while one builds";
    building->free();
    // The shelf is closed and serves just as a way into the tree, where the window is looked up by
    // name. An unknown name gives false.
    EXPECT_TRUE(open_window(shelf, "Bag"));
    EXPECT_FALSE(open_window(shelf, "Nothing"));
}

TEST(Windows, OnlyTheConfirmingButtonConfirms) {
    Kit kit;
    auto* shelf = kit.tree.scene()->add<Shelf>();
    shelf->open();
    int confirmed = 0;
    // Opens the question anew over the shelf. It is asked five times, and confirmed must end at 1.
    const auto ask = [&] {
        show_confirm(
            *shelf,
            {.title = Text::plain("Sure?"), .text = Text::plain("It is gone then."), .ok = Text::plain("Yes"), .cancel = Text::plain("No")},
            [&] { ++confirmed; });
        kit.pass(0.3f);
    };
    ask();
    ASSERT_TRUE(kit.hand.press("No")) << kit.hand.why();
    ask();
    // A press in the corner, outside the dialog, counts as a no.
    kit.hand.press_at({5, 5});
    kit.frame();
    EXPECT_EQ(kit.hand.find("Yes"), nullptr);
    ask();
    kit.press(Key::x);
    kit.frame();
    EXPECT_EQ(kit.hand.find("Yes"), nullptr);
    EXPECT_TRUE(shelf->is_open()) << "the key closes the dialog alone";
    ask();
    // The question goes with its window. If it came back on reopening, a late "Yes" would answer
    // for something long past.
    shelf->close();
    shelf->open();
    kit.frame();
    EXPECT_EQ(kit.hand.find("Yes"), nullptr) << "a question of before";
    ask();
    ASSERT_TRUE(kit.hand.press("Yes")) << kit.hand.why();
    kit.frame();
    EXPECT_EQ(confirmed, 1);
    EXPECT_EQ(kit.hand.find("Yes"), nullptr);
}

TEST(Review, AsksOnceAfterHalfAnHourOnlineAndKeepsWhatWasSaid) {
    Kit kit;
    auto* prompt = kit.tree.scene()->add<ReviewPrompt>();
    // One frame that claims a whole hour. frame() moves the time the prompt adds up but not the
    // clocks, which the snooze further down goes by and which advance_clocks moves.
    kit.frame(3600);
    EXPECT_FALSE(prompt->is_open()) << "time offline does not count";
    kit.sign_in();
    // 29 minutes are gathered before this prompt is freed. The next one must find them saved, or
    // the minutes below would not be enough.
    kit.frame(1740);
    prompt->free();
    kit.frame();
    prompt = kit.tree.scene()->add<ReviewPrompt>();  // another day
    auto* player = kit.tree.scene()->add<Node3D>();
    player->join(id("player"));
    // One more minute passes half an hour: 1740 + 61 = 1801. The player moves in each frame,
    // though, so the prompt waits until he stands still.
    for (int i = 0; i < 61; ++i) {
        player->set_position({static_cast<float>(i), 0, 0});
        kit.frame(1);
    }
    EXPECT_FALSE(prompt->is_open()) << "not before running feet";
    kit.frame(61);
    ASSERT_TRUE(prompt->is_open());
    kit.frame();

    ASSERT_TRUE(kit.hand.press(tr("ui.review.send"))) << kit.hand.why();
    EXPECT_TRUE(prompt->is_open()) << "no star yet";
    ASSERT_TRUE(kit.hand.press("star4")) << kit.hand.why();
    // The line is gone at the moment of sending. The prompt stays open, so the rating can be sent
    // again.
    kit.net.connection.state = ConnectionState::disconnected;
    kit.hand.press(tr("ui.review.send"));
    EXPECT_TRUE(prompt->is_open()) << "a rating that did not go out is not done";

    prompt->close_by_key();  // later
    kit.sign_in();
    // The minute is online and the player stands still, so the snooze alone holds the prompt back.
    kit.frame(60);
    EXPECT_FALSE(prompt->is_open());
    advance_clocks(ReviewPrompt::SNOOZE_SEC + 1);
    kit.frame(1);
    EXPECT_TRUE(prompt->is_open());
    prompt->close_by_key();
    advance_clocks(ReviewPrompt::SNOOZE_SEC + 1);
    // One frame with stars in the profile settles it for good: the snooze is over, and going back
    // to 0 does not bring the question back.
    kit.net.profile.my_review_stars = 5;  // given elsewhere
    kit.frame(1);
    kit.net.profile.my_review_stars = 0;
    kit.frame(1);
    EXPECT_FALSE(prompt->is_open());
}

}  // namespace
