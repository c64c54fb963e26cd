/*
 * Drives game screens by frames, keys and page commands, and checks which page the host shows,
 * what it is told and when a native window takes the page's place. Each test adds a screen to the
 * scene tree, opens it and lets a frame pass so that the host hears of it. Words from a page go
 * the other way through ask(), whose effect is checked at once, with no further frame.
 */
#include "game/hud/game_menu.h"
#include "game/items/inventory_ui.h"
#include "game/items/trade_ui.h"
#include "game/ui_kit/restart_modal.h"
#include "game/ui_kit/review_prompt.h"
#include "session/profile.h"
#include "session/social.h"
#include "tests/game_overlay/host.h"

#include <gtest/gtest.h>

namespace {

const std::string BAG = "ui/nui/inv/index.html", BARTER = "ui/nui/trade/index.html", MENU = "ui/nui/pause/index.html";

TEST(Pages, TheLatestThatIsOpenIsSeenAndClosesByItsKey) {
    Pages p;
    auto* bag = p.tree.scene()->add<InventoryUI>();
    auto* barter = p.tree.scene()->add<TradeUI>();
    bag->open();
    p.frame();
    EXPECT_EQ(p.host->page, BAG);
    EXPECT_FALSE(p.frame_shown(*bag));

    // Somebody asks for a barter meanwhile, and is declined. What the game itself wanted to know lay over that.
    auto* review = p.tree.scene()->add<ReviewPrompt>();
    review->open();
    // The invite lies over the bag and closes the review prompt, but the bag stays open beneath
    // it. That is why declining brings BAG back without anyone opening it again.
    p.net.social.trade_event.emit(Say::trade_invite, TradeNews{.user_id = 7, .username = "ben"});
    p.frame();
    EXPECT_EQ(p.host->page, BARTER);
    EXPECT_EQ(p.host->snap["mode"].text(), "invite");
    EXPECT_FALSE(review->is_open());
    p.ask("invite:no");
    EXPECT_FALSE(barter->is_open());
    EXPECT_EQ(p.host->page, BAG);

    p.press(Key::x);
    p.frame();
    EXPECT_FALSE(bag->is_open());
    EXPECT_EQ(p.host->page, "");
}

TEST(Pages, StepAsideForWhatWantsAnAnswer) {
    Pages p;
    auto* menu = p.tree.scene()->add<GameMenu>();
    menu->open();
    p.frame();
    EXPECT_EQ(p.host->page, MENU);
    p.toasts.show_restart(static_cast<int64_t>(unix_time()) + 300);
    p.frame();
    EXPECT_EQ(p.host->page, "");
    p.toasts.hide_restart();
    p.frame();
    EXPECT_EQ(p.host->page, MENU);

    // Refused for want of a letterbox: the menu is still there, and so is its page.
    p.ask("order");
    EXPECT_TRUE(menu->is_open());
    EXPECT_EQ(p.host->page, MENU);
    p.ask("continue");
    EXPECT_FALSE(menu->is_open());
}

TEST(Pages, ANativeWindowOpensWhereItsPageDoesNotCome) {
    Pages p;
    auto* bag = p.tree.scene()->add<InventoryUI>();
    p.host->missing = {BAG};
    bag->open();
    p.frame();
    EXPECT_FALSE(p.frame_shown(*bag)) << "it may come at any moment";
    // The wait for a missing page runs out somewhere between the first frame and 1.1 s.
    p.pass(1.1f);
    EXPECT_TRUE(p.frame_shown(*bag));
    p.host->missing.clear();
    p.frame();
    EXPECT_TRUE(p.frame_shown(*bag)) << "nothing changes under the player's hand";
    // Only closing and opening again gives the page another chance.
    bag->close();
    p.frame();
    bag->open();
    p.frame();
    EXPECT_EQ(p.host->page, BAG);

    // A host that is gone gets no such wait: the native frame must be there in the very next
    // frame.
    p.host->lives = false;
    p.frame();
    EXPECT_TRUE(p.frame_shown(*bag));
}

TEST(Pages, AreToldOnlyWhatIsNew) {
    Pages p;
    p.net.profile.inventory = {{Id::of("crop_wheat"), 3}, {Id::of("tool_axe"), 1}};
    auto* bag = p.tree.scene()->add<InventoryUI>();
    bag->open();
    p.pass(1);
    // Read after a whole second, so that what the opening itself sends is not counted.
    const int made = p.view->snapshots(), told = p.host->told;
    p.pass(2);
    EXPECT_EQ(p.view->snapshots(), made) << "nothing has happened";
    p.net.profile.inventory[0].qty = 4;
    p.net.note_change();
    p.net.poll(time_s());
    p.pass(0.3f);
    EXPECT_EQ(p.host->told, told + 1);
    EXPECT_EQ(p.host->snap["items"][0]["qty"].whole(), 4);
    p.ask("tab:tools");
    EXPECT_EQ(p.host->snap["items"].size(), 1u) << "the same frame shows what a press did";
}

TEST(Pages, LettersOfAPageAreNoCommands) {
    Pages p;
    auto* bag = p.tree.scene()->add<InventoryUI>();
    bag->open();
    p.frame();
    // While type:1 holds, x is a letter for the page; after type:0 the same key closes the bag.
    p.ask("type:1");
    p.press(Key::x);
    p.frame();
    EXPECT_TRUE(bag->is_open());
    p.ask("type:0");
    p.press(Key::x);
    p.frame();
    EXPECT_FALSE(bag->is_open());
}

}  // namespace
