/*
 * Opens the game menu with a key and works its pages as a player would, by pressing labels,
 * dragging a slider and typing. The Menu fixture signs in and adds the language and display
 * settings before the menu, then presses X and waits for the window. The settings tests compare
 * what the controls show, what the live service holds and what is stored on disk.
 */
#include "game/hud/game_menu.h"
#include "game/ui_kit/display_settings.h"
#include "session/world.h"
#include "tests/game_ui_kit/kit.h"

#include <gtest/gtest.h>

namespace {

struct Menu : Kit {
    GameMenu* menu = nullptr;

    Menu() {
        tree.add_service<GameLocale>("en");
        tree.add_service<DisplaySettings>(nullptr, nullptr)->apply_resolution({1280, 720}, false);
        sign_in();
        menu = tree.scene()->add<GameMenu>();
        // X opens the window here and closes it again in a later test, so each test starts with it
        // open.
        press(Key::x);
        pass(0.4f);
    }
    DisplaySettings& settings() { return *tree.service<DisplaySettings>(); }
};

TEST(GameMenu, TellsHowLongAnEventLasts) {
    Menu m;
    EXPECT_TRUE(m.hand.shows("A day like any other"));
    const auto now = static_cast<int64_t>(m.net.world.get_server_time());
    m.net.world.world_event = id("rain");
    const struct {
        int64_t left;
        const char* text;
    } cases[] = {{3725, "62 min left"}, {125, "2:05 left"}, {-9, "0:00 left"}};
    // 3725 seconds are 62 whole minutes with 5 seconds dropped, 125 are shown as 2:05, and an end
    // already past stays at 0:00. The fields are written without a signal, so refresh_soon has to
    // ask for the new text.
    for (const auto& c : cases) {
        m.net.world.event_ends_at = now + c.left;
        m.menu->refresh_soon();
        m.frame(0);
        EXPECT_TRUE(m.hand.shows(c.text)) << c.text << "\n" << m.hand.screen_text();
    }
}

// Letters are made for one size of the screen, and the size is chosen in this very window.
TEST(GameMenu, AnotherSizeOfTheScreenLeavesThePageOpen) {
    Menu m;
    EXPECT_TRUE(m.hand.press("Settings"));
    m.pass(0.5f);
    const float before = m.menu->find<Slider>("ui.settings.vol.mouse")->screen_rect().w;
    m.settings().set_mouse_sensitivity(2, false);
    m.settings().apply_resolution({1920, 1080}, false);
    m.pass(0.5f);
    EXPECT_TRUE(m.hand.screen_text().find("Mouse speed    200%") != std::string::npos) << m.hand.screen_text();
    // The slider is looked up again instead of being kept from before, since a new size may
    // replace the controls.
    EXPECT_GT(m.menu->find<Slider>("ui.settings.vol.mouse")->screen_rect().w, before);
    m.press(Key::x);
    m.frame();
    EXPECT_FALSE(m.menu->is_open());
}

TEST(GameMenu, ASliderIsHeardAtOnceAndKeptWhenLetGo) {
    Menu m;
    EXPECT_TRUE(m.hand.press("Settings"));
    m.pass(0.5f);
    // Reads the stored file afresh at each call, so it tells what is on disk and not what the
    // service holds.
    const auto kept = [] { return read_file(user_path(DisplaySettings::PATH)); };
    const auto before = kept();
    const Rect slider = m.hand.find("ui.settings.vol.mouse")->screen_rect();  // scrolled into view
    const Vec2 middle{slider.x + slider.w / 2, slider.y + slider.h / 2}, end{slider.x + slider.w, middle.y};
    m.hand.move_to(middle);
    m.input.push({.kind = RawEvent::Kind::mouse_button, .pressed = true, .button = MouseButton::left, .position = middle});
    // Press and move arrive in the same frame with the button still down. The right end of the
    // slider stands for 2.5, which must take effect at once while the file stays as it was.
    m.input.push({.kind = RawEvent::Kind::mouse_move, .position = end, .motion = end - middle});
    m.frame();
    EXPECT_FLOAT_EQ(m.settings().mouse_sensitivity, 2.5f);
    EXPECT_EQ(kept(), before) << "still in the hand";
    // With pressed left at false this is the release, and that is what writes the file.
    m.input.push({.kind = RawEvent::Kind::mouse_button, .button = MouseButton::left, .position = end});
    m.frame();
    EXPECT_NE(kept(), before);
}

// Each control is moved by hand. Then the program starts anew, and its settings are those that were left.
TEST(GameMenu, EverySettingIsThereAfterARestart) {
    Menu m;
    const Json first = to_json<DisplayRecord>(m.settings());
    EXPECT_TRUE(m.hand.press("Settings"));
    m.pass(0.5f);
    for (const char* name : {"ui.settings.vol.mouse", "ui.settings.vol.master", "ui.settings.vol.sfx", "ui.settings.vol.voice",
                             "ui.settings.vol.mic", "ui.settings.perf_mode", "ui.settings.show_fps", "ui.settings.cam_follow"}) {
        const Control* control = m.hand.find(name);
        ASSERT_TRUE(control) << name;
        const Rect at = control->screen_rect();
        // One point suits both kinds of control: five hundredths from the left edge, it presses a
        // switch and drops a slider near its low end.
        m.hand.press_at({at.x + at.w * 0.05f, at.y + at.h / 2});
        m.pass(0.1f);
    }
    EXPECT_TRUE(m.hand.choose("FrameRates", "120")) << m.hand.why();
    m.pass(0.5f);
    const Json left = to_json<DisplayRecord>(m.settings());
    // A second service is built while the first still lives. It is given none of the first one's
    // values, so what agrees must have come from storage.
    const Json anew = to_json<DisplayRecord>(*m.tree.root().add<DisplaySettings>(nullptr, nullptr));
    for (const char* name : {"mouse_sensitivity", "volume", "sfx_volume", "voice_volume", "mic_gain", "performance_mode", "show_fps",
                             "camera_auto_follow", "fps_limit"}) {
        // Without this check a control that did nothing would pass, because defaults equal
        // defaults after a restart.
        EXPECT_NE(left[name].str(), first[name].str()) << name;
        EXPECT_EQ(anew[name].str(), left[name].str()) << name;
    }
}

TEST(GameMenu, AReportStaysWhileThereIsNoLine) {
    Menu m;
    EXPECT_TRUE(m.hand.press("Report a problem"));
    m.pass(0.3f);
    // Sent empty, the report is refused with a hint. The second attempt has text, which must still
    // be in the field afterwards, with Send there to try again.
    EXPECT_TRUE(m.hand.press("Send"));
    EXPECT_TRUE(m.hand.shows("Write what happened first."));
    auto* text = m.menu->find<TextField>("BugText");
    text->insert("The hens fly");
    EXPECT_TRUE(m.hand.press("Send"));
    m.pass(0.5f);
    EXPECT_TRUE(m.hand.shows("The hens fly"));
    EXPECT_TRUE(m.hand.shows("Send"));
}

}  // namespace
