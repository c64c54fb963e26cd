// The desktop's HTML view under a real pointer and keyboard: for whoever has it and a screen, ./test pages.
#include "engine/html_view/html_view.h"
#include "game/hud/game_menu.h"
#include "game/items/inventory_ui.h"
#include "game/overlay/nui_view.h"
#include "game/social/friends_ui.h"
#include "game/ui_kit/display_settings.h"
#include "session/profile.h"
#include "tests/game_ui_kit/kit.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <thread>

namespace {

// Tells when something was drawn, and how solid the page is at one place of it.
struct Watched : CanvasTextures {
    // A spot that the bag covers and the narrower friends window leaves free;
    // AClosedPageLeavesNothingBehind depends on that difference.
    static constexpr int SPOT_X = 340, SPOT_Y = 360;
    CanvasTextures& to;
    int writes = 0;
    uint8_t solid = 0;
    explicit Watched(CanvasTextures& to) : to(to) {}
    TextureId create(int width, int height, bool alpha_only, bool smooth) override {
        // Nothing has been written to a new texture yet, so what was seen in the one before no
        // longer counts.
        solid = 0;
        return to.create(width, height, alpha_only, smooth);
    }
    void write(TextureId texture, int x, int y, int width, int height, const void* pixels) override {
        ++writes;
        // A write may cover just a part of the texture, and one that misses the spot leaves solid
        // as it was. A write of 100 by 20 at 300, 350 has the spot in column 40, row 10, and its
        // alpha at byte (10 * 100 + 40) * 4 + 3 = 4163.
        if (const int column = SPOT_X - x, row = SPOT_Y - y; column >= 0 && column < width && row >= 0 && row < height)
            solid = static_cast<const uint8_t*>(pixels)[(static_cast<size_t>(row) * width + column) * 4 + 3];
        to.write(texture, x, y, width, height, pixels);
    }
    void destroy(TextureId texture) override { to.destroy(texture); }
};

struct Desktop : Kit {
    // Stands between the page's host and the kit's own textures, and passes on whatever it has
    // noted.
    Watched drawn{raster};
    NuiView* view = nullptr;

    Desktop() {
        sign_in();
        view = tree.add_service<NuiView>(make_nui_host(tree, drawn));
    }
    // Plays frames until done() holds, and gives up after a minute by the stopwatch. The page
    // works at its own pace, hence the short sleep between frames. At least one frame is played
    // before done() is first asked.
    template <class Done> bool until(Done done) {
        for (const Stopwatch watch; watch.ms() < 60000; std::this_thread::sleep_for(std::chrono::milliseconds(5))) {
            advance_clocks(0.02f);
            frame(0.02f);
            if (done()) return true;
        }
        return false;
    }
    // The page gives a place as shares of its size: 0.5 and 0.25 in a window of 1280 by 720 become
    // 640, 180. The name goes into the JSON as it is, so it must hold no quotes.
    void press_in_page(const std::string& name) {
        const Json place = page(("[\"place\",\"" + name + "\"]").c_str());
        hand.press_at(Vec2(place[0].number(), place[1].number()) * gui.size());
    }
    // Searches the whole answer as one string, so a piece of a longer text counts as found too.
    bool says(const char* text) { return page(R"(["texts"])").str().find(text) != std::string::npos; }
    // As a window reports them.
    void letter(Key key, const char* text) {
        // Press, text and release are three events: the key serves shortcuts, the text serves
        // fields.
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
    // The variable just has to be set; its value is not looked at.
    if (!html_view_available() || !std::getenv("TILLBROOK_PAGE_HAND")) GTEST_SKIP() << "no HTML view here";
    Desktop d;
    d.net.profile.inventory = {{Id::of("tool_axe"), 1}, {Id::of("seed_wheat"), 5}};
    auto* bag = d.tree.scene()->add<InventoryUI>();
    bag->open();
    ASSERT_TRUE(d.until([&] { return d.view->shown() == bag; }));
    d.press_in_page("DropAll");
    // No locale is added in this fixture, and the tests look for the keys of the texts.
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
    // The field must have the keyboard before the letters come, or P and X would be taken as
    // shortcuts.
    EXPECT_TRUE(d.until([&] { return d.page(R"(["typing"])").flag(); }));
    d.letter(Key::p, "p");
    d.letter(Key::x, "x");
    // The key and its letter differ here, as on a Spanish keyboard; the field must go by the text.
    d.letter(Key::semicolon, "ñ");
    EXPECT_TRUE(d.until([&] { return d.says("pxñ"); }));
    EXPECT_TRUE(friends->is_open());
}

TEST(DesktopPages, ChoicesUnfoldInThePageAndHoldNoKeys) {
    if (!html_view_available() || !std::getenv("TILLBROOK_PAGE_HAND")) GTEST_SKIP() << "no HTML view here";
    Desktop d;
    auto& device = *d.tree.add_service<DisplaySettings>(nullptr, nullptr);
    auto* menu = d.tree.scene()->add<GameMenu>();
    menu->open();
    // Being shown is not enough: the press below needs the tab's text to be in the page already.
    ASSERT_TRUE(d.until([&] { return d.view->shown() == menu && d.says("ui.menu.tab.options"); }));
    d.press_in_page("ui.menu.tab.options");
    ASSERT_TRUE(d.until([&] { return d.says("ui.settings.fps_hint"); }));
    d.press_in_page("FrameRates");
    ASSERT_TRUE(d.until([&] { return d.says("144"); }));
    d.press_in_page("144");
    EXPECT_TRUE(d.until([&] { return device.fps_limit == 144; }));
    d.press_in_page("ui.settings.show_fps");
    EXPECT_TRUE(d.until([&] { return device.show_fps; }));
    // With the list folded up again, X must reach the menu and close it.
    d.letter(Key::x, "x");
    EXPECT_TRUE(d.until([&] { return !menu->is_open(); }));
}

TEST(DesktopPages, AClosedPageLeavesNothingBehind) {
    if (!html_view_available() || !std::getenv("TILLBROOK_PAGE_HAND")) GTEST_SKIP() << "no HTML view here";
    Desktop d;
    auto* bag = d.tree.scene()->add<InventoryUI>();
    auto* friends = d.tree.scene()->add<FriendsUI>();
    bag->open();
    // Alpha goes up to 255, so above 200 the bag is drawn at the spot, and below 10 it has gone
    // from there.
    ASSERT_TRUE(d.until([&] { return d.drawn.solid > 200; }));
    bag->close();
    // No frame passes between closing and opening, so one page takes over directly from the other.
    friends->open();  // less wide
    ASSERT_TRUE(d.until([&] { return d.view->shown() == friends && d.says("ui.social.friends"); }));
    EXPECT_TRUE(d.until([&] { return d.drawn.solid < 10; }));
}

TEST(DesktopPages, APressBesideOneClosesItsWindow) {
    if (!html_view_available() || !std::getenv("TILLBROOK_PAGE_HAND")) GTEST_SKIP() << "no HTML view here";
    Desktop d;
    auto* bag = d.tree.scene()->add<InventoryUI>();
    bag->open();
    ASSERT_TRUE(d.until([&] { return d.drawn.solid > 200; }));
    // The middle of the window lies on the page, and a press there must leave the bag open.
    d.hand.press_at(d.gui.size() / 2.0f);
    d.frame();
    EXPECT_TRUE(bag->is_open());
    d.hand.press_at({4, 4});
    EXPECT_TRUE(d.until([&] { return !bag->is_open(); }));
}

// Printed, for whoever changes the way from a press to its picture.
TEST(DesktopPages, AnswerInTime) {
    if (!html_view_available() || !std::getenv("TILLBROOK_PAGE_HAND")) GTEST_SKIP() << "no HTML view here";
    Desktop d;
    for (const char* item : {"tool_axe", "seed_wheat", "seed_corn", "crop_corn", "crop_apple"})
        d.net.profile.inventory.push_back({Id::of(item), 5});
    auto* bag = d.tree.scene()->add<InventoryUI>();
    bag->open();
    ASSERT_TRUE(d.until([&] { return d.drawn.writes > 2; }));
    double longest = 0, sum = 0, work = 0;
    int frames = 0;
    constexpr int PRESSES = 20;
    for (int i = 0; i < PRESSES; ++i) {
        // The two items take turns, so each press changes the choice and gives the page something
        // new to draw.
        const Json place = d.page(i % 2 ? R"(["place","tool_axe"])" : R"(["place","seed_wheat"])");
        // The rest and the frame let late drawing from the press before arrive, so that it is not
        // taken for the answer to this one.
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        d.frame();
        const int before = d.drawn.writes;
        const Stopwatch watch;
        d.hand.press_at(Vec2(place[0].number(), place[1].number()) * d.gui.size());
        // An answer that never comes costs five seconds instead of hanging the test.
        while (d.drawn.writes == before && watch.ms() < 5000) {
            const Stopwatch frame;
            d.frame();
            work += frame.ms();
            ++frames;
            // Fills each frame up to 16.7 ms, about sixty a second: after 4.7 ms of work it sleeps
            // 12, and after a longer frame not at all.
            std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(std::max(0.0, 16.7 - frame.ms())));
        }
        sum += watch.ms();
        longest = std::max(longest, watch.ms());
    }
    std::printf("press to picture: mean %.0f ms, longest %.0f ms; a frame's work: %.2f ms\n", sum / PRESSES, longest, work / frames);
}

}  // namespace
