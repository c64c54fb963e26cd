/*
 * Plays news of a plot against a name being typed into the window of that plot. Each piece of news
 * goes through the session's plots, is announced and gets a frame, the way server answers reach an
 * open window. The field may take over a told name only when that name has really changed, and
 * renaming depends on when the name was last given.
 */
#include "game/services/plot_facilities_ui.h"
#include "session/plots.h"
#include "session/profile.h"
#include "tests/game_ui_kit/kit.h"

#include <gtest/gtest.h>

// News of the town arrive all the time: what is being typed stays, and a name that was just given is locked.
TEST(Facilities, ANameIsTypedInPeace) {
    Kit kit;
    kit.sign_in();
    kit.net.connection.user_id = 7;
    const auto tell = [&](const char* name, int64_t named_at) {
        Property plot{.slot_id = 3, .state = SlotState::owned_active, .owner_id = 7, .display_name = name, .name_changed_at = named_at};
        AnswerPatch news;
        news.set(&Answer::property, Patch<Property>::whole(std::move(plot)));
        kit.net.plots.apply_changes(news);
        kit.net.note_change();
        kit.frame();
    };
    tell("Sol", 0);
    auto* window = kit.tree.scene()->add<PlotFacilitiesUI>();
    // User 7 owns only slot 3, so slot 4 must not open.
    EXPECT_FALSE(window->open_for({.slot = 4})) << "somebody else's";
    ASSERT_TRUE(window->open_for({.slot = 3}));
    kit.frame();
    auto& name = *window->find<TextField>("PlotName");
    EXPECT_EQ(name.text(), "Sol");
    name.focus();
    name.set_text("Luna");
    tell("Sol", 0);
    name.unfocus();
    // The same name told again must not replace the typed one, even though the field no longer has
    // the focus.
    tell("Sol", 0);
    EXPECT_EQ(name.text(), "Luna") << "he tapped beside it before he saved";
    // Named 29 days before, which leaves one day of a lock of 30.
    tell("Mar", 1'800'000'000 - 29 * 86400);
    window->refresh_soon();
    kit.frame();
    EXPECT_EQ(name.text(), "Mar");
    window->rename();
    // Nothing is waited for, so no request went out.
    EXPECT_FALSE(window->waiting()) << "locked for one more day";
}
