/*
 * Opens the realtor's window on a signed-in kit and checks what it says and offers for a plot. The
 * tests change the session's data directly or by news, then select a plot or let the window
 * refresh, and read the named parts. The user is number 7, and who owns a slot decides between
 * buying, looking at one's own plot and offering nothing.
 */
#include "game/services/realtor_ui.h"
#include "rules/error_texts.h"
#include "session/players.h"
#include "session/plots.h"
#include "session/profile.h"
#include "session/social.h"
#include "tests/game_ui_kit/kit.h"

#include <gtest/gtest.h>

namespace {

struct RealtorKit : Kit {
    RealtorUI* window;
    explicit RealtorKit(Vec2 size = {1280, 720}, float scale = 1) : Kit(size, scale) {
        sign_in();
        net.connection.user_id = 7;
        window = tree.scene()->add<RealtorUI>();
        window->open_for({.detail = "map"});
        frame();
    }
    void tell(int slot, SlotState state, int64_t owner) {
        AnswerPatch news;
        // Only these three fields are sent, so whatever else is known of the plot stays as it was.
        Patch<Property> plot;
        plot.set(&Property::slot_id, slot);
        plot.set(&Property::state, state);
        plot.set(&Property::owner_id, owner);
        news.set(&Answer::property, plot);
        net.plots.apply_changes(news);
        window->refresh_soon();
        frame();
    }
    // The part must exist under that name and type, since the pointer is followed unchecked.
    template <class Part> Part& part(const char* name) { return *window->find<Part>(name); }
};

}  // namespace

// Which deed the button offers, for every sort of field.
TEST(Realtor, OffersWhatIsPossible) {
    RealtorKit kit;
    Profile& me = kit.net.profile;
    Button& button = kit.part<Button>("Act");
    // 60 gold is too little for this plot and 100 is enough. The button stays in sight either way,
    // so one learns what is lacking.
    me.gold = 60;
    kit.window->select(40);
    EXPECT_TRUE(button.shown() && button.disabled());
    EXPECT_EQ(button.text(), Text("ui.realtor.need_gold", {40}));
    me.gold = 100;
    // The gold was changed behind the window's back; selecting again makes it work out the button
    // anew.
    kit.window->select(40);
    EXPECT_FALSE(button.disabled());
    EXPECT_EQ(kit.window->tutorial_target(id("buy_land")), &button);
    // Typed for a plot that can be bought, so that the loop can show it gone once another plot is
    // selected.
    kit.part<TextField>("FarmName").set_text("Sol");
    for (const SlotState state : {SlotState::blocked, SlotState::owned_active, SlotState::owned_inactive}) {
        // A blocked plot belongs to nobody, the other two kinds to user 9.
        kit.tell(41, state, state == SlotState::blocked ? 0 : 9);
        kit.window->select(41);
        EXPECT_FALSE(button.shown());
        EXPECT_EQ(kit.part<TextField>("FarmName").text(), "") << "nobody buys this one";
    }
    // Owning a plot changes the offer everywhere: the free plot 40 now leads to the own plot 12
    // instead of being for sale.
    kit.tell(12, SlotState::owned_active, 7);
    kit.window->select(40);
    EXPECT_EQ(button.text(), Text("ui.realtor.view_plot_n", {12}));
    button.press();
    EXPECT_FALSE(button.shown()) << "shows the own plot";
}

// Who lives where: by name whoever is in the world or a friend.
TEST(Realtor, NamesNeighbours) {
    RealtorKit kit;
    kit.net.players.remote_players[9].username = "bea";
    kit.net.social.friends = {{.username = "leo", .user_id = 10}};
    kit.tell(12, SlotState::owned_active, 7);
    // Owner 9 is known from the world, 10 from the friends, and 11 from neither, so he gets the
    // words without a name.
    const std::pair<int, Text> owners[] = {{9, {"ui.realtor.occupied_by", {Text::plain("bea")}}},
                                           {10, {"ui.realtor.occupied_by", {Text::plain("leo")}}},
                                           {11, "ui.realtor.occupied_farmer"}};
    for (const auto& [owner, words] : owners) {
        kit.tell(40, SlotState::owned_active, owner);
        kit.window->select(40);
        EXPECT_EQ(kit.part<Label>("Status").text(), words);
    }
}

// A refusal stands on the page that is open, and stays while figures change.
TEST(Realtor, TellsRefusalsWhereOneLooks) {
    RealtorKit kit;
    const Label& status = kit.part<Label>("Status");
    for (const char* page : {"map", "power"}) {
        kit.window->show_page(Id::of(page));
        kit.net.refused("insufficient gold");
        // The change announced right after the refusal makes the window renew its figures, which
        // must not wipe the message away.
        kit.net.note_change();
        kit.frame();
        EXPECT_TRUE(status.shown_on_screen());
        EXPECT_EQ(status.text(), ErrorI18n::text("insufficient gold")) << page;
    }
}

// Held upright a phone shows the boards in part, and all else whole.
TEST(Realtor, FitsAPhone) {
    // The screen kind holds for the whole program. It is set before the window is built and set
    // back after the inner block has taken the kit down.
    UIT::set_screen_kind(UIT::ScreenKind::small);
    {
        RealtorKit kit({390, 844}, 0.75f);
        kit.window->select(40);
        for (const char* page : {"map", "power"}) {
            kit.window->show_page(Id::of(page));
            kit.pass(0.1f);
            // Nothing to scroll sideways means that the page fits a width of 390.
            EXPECT_EQ(kit.part<ScrollBox>("WindowScroll").most_offset().x, 0) << page;
        }
    }
    UIT::set_screen_kind(UIT::ScreenKind::wide);
}
