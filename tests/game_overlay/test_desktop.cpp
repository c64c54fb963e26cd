// The desktop's HTML view under a real pointer and keyboard: for whoever has it and a screen, ./test pages.
#include "engine/html_view/html_view.h"
#include "game/items/inventory_ui.h"
#include "game/social/friends_ui.h"
#include "game/overlay/nui_view.h"
#include "session/profile.h"
#include "tests/game_ui_kit/kit.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <thread>

namespace {

struct Desktop : Kit {
    NuiView* view = nullptr;

    Desktop() {
        sign_in();
        view = tree.add_service<NuiView>(make_nui_host(tree, raster));
    }
    template <class Done> bool until(Done done) {
        for (const Stopwatch watch; watch.ms() < 60000; std::this_thread::sleep_for(std::chrono::milliseconds(5))) {
            advance_clocks(0.02f);
            frame(0.02f);
            if (done()) return true;
        }
        return false;
    }
    void press_in_page(const std::string& name) {
        const Json place = page(("[\"place\",\"" + name + "\"]").c_str());
        hand.press_at(Vec2(place[0].number(), place[1].number()) * gui.size());
    }
    bool says(const char* text) { return page(R"(["texts"])").str().find(text) != std::string::npos; }
    // As a window reports them.
    void letter(Key key, const char* text) {
        input.push({.letter = key, .place = key, .pressed = true});
        input.push({.kind = RawEvent::Kind::text, .text = text});
        input.push({.letter = key, .place = key});
    }
    Json page(const char* call) {
        Json answer;
        parse_json(view->host()->hand(call), answer);
        return answer;
    }
};

TEST(DesktopPages, HearPointerAndKeyboard) {
    if (!html_view_available() || !std::getenv("TILLBROOK_PAGE_HAND")) GTEST_SKIP() << "no HTML view here";
    Desktop d;
    d.net.profile.inventory = {{Id::of("tool_axe"), 1}, {Id::of("seed_wheat"), 5}};
    auto* bag = d.tree.scene()->add<InventoryUI>();
    bag->open();
    ASSERT_TRUE(d.until([&] { return d.view->shown() == bag; }));
    d.press_in_page("DropAll");
    EXPECT_TRUE(d.until([&] { return d.says("ui.inv.discard_title"); }));
    d.letter(Key::x, "x");
    EXPECT_TRUE(d.until([&] { return !d.says("ui.inv.discard_title"); }));
    EXPECT_TRUE(bag->is_open()) << "one press closes one thing";
    d.letter(Key::i, "i");
    EXPECT_TRUE(d.until([&] { return !bag->is_open(); }));

    auto* friends = d.tree.scene()->add<FriendsUI>();
    friends->open();
    ASSERT_TRUE(d.until([&] { return d.view->shown() == friends; }));
    d.press_in_page("FriendName");
    EXPECT_TRUE(d.until([&] { return d.page(R"(["typing"])").flag(); }));
    d.letter(Key::p, "p");
    d.letter(Key::x, "x");
    d.letter(Key::semicolon, "ñ");
    EXPECT_TRUE(d.until([&] { return d.says("pxñ"); }));
    EXPECT_TRUE(friends->is_open());
}

}  // namespace
