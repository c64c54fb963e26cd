/*
 * Checks the small parts of the interface that turn numbers and ids into sizes, paths and texts,
 * and then the settings of the device. The first tests call functions directly, while the later
 * ones use a Kit or a Device with a pretended window. A Device can start its settings again on the
 * same window and folder, which shows what was saved and what was forgotten. The interface scale
 * is shared by the whole program, so whoever depends on it sets it first.
 */
#include "base/duration.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/icon_catalog.h"
#include "game/ui_kit/loading_overlay.h"
#include "game/ui_kit/process_timer.h"
#include "game/ui_kit/settings_rows.h"
#include "tests/game_ui_kit/kit.h"

#include <gtest/gtest.h>

namespace {

TEST(Sizes, FollowTheScaleWithinItsBounds) {
    struct {
        float scale, design;
        // The expected pixels fit a scale held between 0.68 and 0.88: 14 at 0.5 is counted as 14 ×
        // 0.68 = 9.52 and gives 10, and 44 at 1 is counted as 44 × 0.88 = 38.72 and gives 39. A
        // design size of 1 still keeps one pixel.
        int pixels;
    } const cases[] = {{0.5f, 14, 10}, {0.68f, 22, 15}, {0.68f, 1, 1}, {0.8f, 11, 9}, {1, 44, 39}};
    for (const auto& c : cases) {
        UIT::set_ui_scale(c.scale);
        EXPECT_EQ(UIT::pxi(c.design), c.pixels) << c.scale << " " << c.design;
    }
}

TEST(Icons, OnlyPlainIdsBecomePaths) {
    EXPECT_EQ(IconCatalog::hud_png_path("gold"), "assets/ui/icons/hud/gold.png");
    EXPECT_EQ(IconCatalog::world_png_path("festival"), "assets/ui/icons/hud/festival.png");
    // An id becomes part of a file path, so dots, slashes and line breaks are refused, and an
    // empty id gives no path either.
    for (const char* id : {"", "../hud/gold", "gold.png", "gold/", "gold\n"}) {
        EXPECT_EQ(IconCatalog::hud_png_path(id), "") << id;
        EXPECT_EQ(IconCatalog::item_png_path(id), "") << id;
    }
    // A known id yields no sign at all, while an unknown one yields a dash, so the two cases can
    // be told apart.
    EXPECT_EQ(UIT::hud_sym("gold"), "");
    EXPECT_EQ(UIT::hud_sym("nothing_like_it"), "-");
}

TEST(Icons, ShopEntriesShowAModelOrAPicture) {
    struct {
        ShopEntryIcon entry;
        // Without an item_id the id decides, and the "@5" behind it does not hinder the match.
        // Category and buy_kind can turn the answer: a seed listed under meals is a picture, and
        // so is a building that is being sold.
        bool model;
    } const cases[] = {{{.id = "seed_wheat@5"}, true},
                       {{.item_id = "seed_corn", .category = "meals"}, false},
                       {{.item_id = "product_fuel"}, true},
                       {{.item_id = "product_milk"}, false},
                       {{.item_id = "building_barn_l1", .buy_kind = "sell"}, false},
                       {{.id = "x", .buy_kind = "appearance", .appearance_key = "skin"}, false},
                       {{.id = "x", .buy_kind = "appearance", .appearance_key = "hair_id"}, true}};
    for (const auto& c : cases) EXPECT_EQ(IconCatalog::shop_uses_glb(c.entry), c.model) << c.entry.id << c.entry.item_id;
    EXPECT_TRUE(IconCatalog::build_uses_glb(ThumbKind::tool, "tool_fuel_can"));
    EXPECT_FALSE(IconCatalog::build_uses_glb(ThumbKind::tool, "tool_shovel"));
}

TEST(Outside, OnlySecureWebAddressesOpen) {
    for (const char* address :
         {"", "file:///etc/passwd", "javascript:alert(1)", "http://example.org/", "http://localhost:9200/", "https://a b", "--help"})
        EXPECT_FALSE(UIT::open_external_url(address)) << address;
    // The second argument does not open the door to plain http for this host either.
    EXPECT_FALSE(UIT::open_external_url("http://example.org/", true));
}

TEST(Timers, TellHowFarAndHowLong) {
    struct {
        int64_t seconds;
        const char* text;
    } const texts[] = {{-5, "0s"}, {59, "59s"}, {60, "1m 00s"}, {3599, "59m 59s"}, {3600, "1h 00m"}, {90061, "25h 01m"}};
    for (const auto& c : texts) EXPECT_EQ(duration_text(c.seconds), c.text);

    ProcessTimer timer;
    EXPECT_TRUE(timer.snapshot(1000).finished);
    // The end lies at 1010.2, so at 1010 there are 0.2 s left. They are rounded up to "1s", since
    // "0s" would claim an end that has not come. At 990 the elapsed time is negative, but progress
    // stops at 0.
    timer.configure(10.2, 1000);
    EXPECT_EQ(timer.format_remaining(1010), "1s");
    EXPECT_EQ(timer.snapshot(990).progress, 0);  // begins later
    EXPECT_LT(timer.snapshot(990).elapsed_sec, 0);
    // The length has to be known before configure_until, which counts back from the end: 2000 -
    // 100 = 1900, and at 1975 the share is 75 / 100.
    timer.duration_sec = 100;
    timer.configure_until(2000);
    EXPECT_NEAR(timer.snapshot(1975).progress, 0.75, 1e-9);
    EXPECT_TRUE(timer.snapshot(2000).finished);
}

TEST(Loading, ShowsWhatItIsFedWithoutJumping) {
    Kit kit;
    auto* overlay = kit.add<LoadingOverlay>();
    overlay->show_loading();
    kit.pass(0.5f);
    EXPECT_EQ(overlay->shown_percent(), 1);
    overlay->bump_target(90);
    // bump_target only raises the target, so the late 80 leaves the 90 in place. set_progress,
    // used further down, also goes back and shows its value at once.
    overlay->bump_target(80);
    kit.pass(2);
    EXPECT_EQ(overlay->shown_percent(), 90);
    overlay->set_progress(50);
    EXPECT_EQ(overlay->shown_percent(), 50);
    // Too high a value is cut to 99, not to 100.
    overlay->set_progress(150);
    EXPECT_EQ(overlay->target_percent(), 99);

    constexpr int64_t MB = 1 << 20;
    // With a total of zero there is nothing to measure against, so the text stays empty.
    overlay->set_download_progress(5, 0);
    EXPECT_EQ(overlay->download_text(), "");
    overlay->set_download_stats(2 * MB, 50 * MB);
    EXPECT_EQ(overlay->download_text(), "2 MB / 50 MB");
    // The time left is rounded up. 2 MB in 1.999 s leave 46 MB for about 45.98 s, which shows as
    // 46s, while a hair more than 2 s could tip it to 47s.
    advance_clocks(1.999);  // 2 s, and the clock may stand anywhere
    overlay->set_download_stats(4 * MB, 50 * MB);
    EXPECT_EQ(overlay->download_text(), "4 MB / 50 MB  ·  1 MB/s  ·  " + tr_format("ui.loading.eta_left", {"46s"}));
    overlay->pause_download_speed();
    EXPECT_EQ(overlay->download_text(), "4 MB / 50 MB");
    // The unit is chosen before rounding: one byte short of a megabyte is still counted in KB and
    // then rounds to 1024.
    EXPECT_EQ(byte_text(1048575), "1024 KB");
    EXPECT_EQ(time_left_text(59.2), "1m 0s");
    EXPECT_EQ(time_left_text(3725), "1h 2m");
}

// --- settings of the device ---

struct FakeWindow : Window {
    // Tests read and write these fields directly. The setters merely record: a change of mode
    // leaves the size alone, and a new size raises no signal, so a test that drags the window must
    // emit window_resized itself.
    IVec2 now{1280, 720}, screen{2560, 1440};
    WindowMode state = WindowMode::windowed;
    IVec2 size() const override { return now; }
    float pixel_scale() const override { return 1; }
    void set_size(IVec2 size) override { now = size; }
    WindowMode mode() const override { return state; }
    void set_mode(WindowMode mode) override { state = mode; }
    void set_vsync(bool) override {}
    IVec2 screen_size() const override { return screen; }
    // More than the 144 that max_fps() is expected to give, so the cap shows.
    float refresh_rate() const override { return 165; }
    void set_title(const std::string&) override {}
    void set_icon(const Image&) override {}
    bool focused() const override { return true; }
    void poll(const Callback<void(RawEvent)>&) override {}
    void show() override {}
    void make_current() override {}
};

struct Device : Kit {
    FakeWindow window;
    Audio& audio = *tree.add_service<Audio>(AudioOutput::memory);
    DisplaySettings* settings = nullptr;

    // The old settings are freed and new ones read the same user folder, while the window keeps
    // its state. Whatever carries over between two starts therefore came from the file or the
    // window.
    void start() {  // as the program does, also anew
        if (settings) settings->free();
        settings = tree.root().add<DisplaySettings>(&window, nullptr);
        frame();
    }
};

TEST(Settings, ANewPlayerGetsTheWholeScreenAndAChosenSizeIsKept) {
    Device device;
    device.start();
    EXPECT_EQ(device.window.state, WindowMode::fullscreen);
    EXPECT_EQ(device.settings->current_size, IVec2(2560, 1440));
    EXPECT_FLOAT_EQ(UIT::ui_scale(), 0.88f);
    EXPECT_FALSE(device.settings->performance_mode);
    EXPECT_EQ(device.settings->max_fps(), 144);

    device.settings->apply_preset_index(4);
    EXPECT_EQ(device.window.now, IVec2(1600, 900));
    // The window now contradicts the saved choice, so the next start has to bring back windowed
    // mode itself.
    device.window.state = WindowMode::fullscreen;  // whatever the system makes of it
    device.start();
    EXPECT_EQ(device.window.state, WindowMode::windowed);
    EXPECT_EQ(device.settings->current_size, IVec2(1600, 900));

    device.press(Key::f11);
    EXPECT_EQ(device.window.state, WindowMode::fullscreen);
    EXPECT_FLOAT_EQ(UIT::ui_scale(), 0.88f);
    // Leaving fullscreen cannot reuse 2560 × 1440, which would fill the whole screen again, so a
    // smaller size is taken.
    device.press(Key::f11);
    EXPECT_EQ(device.window.state, WindowMode::windowed);
    EXPECT_EQ(device.window.now, IVec2(1920, 1080)) << "smaller than the screen";
    device.press(Key::f11);
    device.start();
    EXPECT_EQ(device.settings->current_size, IVec2(2560, 1440)) << "fullscreen forgets the size";
    EXPECT_EQ(device.settings->preset_index_for(device.settings->current_size), 0);
}

TEST(Settings, ADraggedWindowGetsLettersOfItsSizeOnceTheHandRests) {
    Device device;
    device.start();
    device.settings->apply_preset_index(4);
    int told = 0;
    // Connected after the preset is applied, so that change is not counted.
    device.settings->resolution_changed.connect([&](IVec2) { ++told; });
    for (const int height : {700, 800, 1300}) {
        device.window.now = {1600, height};
        device.input.window_resized.emit(Vec2(device.window.now));
        // Each pause of 0.1 s is shorter than the rest that is waited for, so every new size
        // starts the wait again. The last size has rested 0.4 s in all when the signal is counted
        // once.
        device.pass(0.1f);
    }
    EXPECT_EQ(told, 0);
    device.pass(0.3f);
    EXPECT_EQ(told, 1);
    EXPECT_EQ(device.settings->current_size, IVec2(1600, 1300));
    EXPECT_EQ(device.window.now, IVec2(1600, 1300)) << "it is not pulled about";
}

TEST(Settings, DamagedValuesBecomeSoundOnes) {
    Device device;
    // The file must be there before start(), which reads it. Each value is mended on its own: a
    // word for a volume gives the default 1, 7 is cut to 1, 75 is no limit on offer and becomes 0,
    // and the good show_fps beside them survives.
    EXPECT_TRUE(write_file(user_path(DisplaySettings::PATH),
                           R"({"volume":"loud","sfx_volume":7,"mic_device":"","fps_limit":75,"mouse_sensitivity":0,"show_fps":true})"));
    device.start();
    EXPECT_EQ(device.settings->master_volume, 1);
    EXPECT_EQ(device.settings->sfx_volume, 1);
    EXPECT_EQ(device.settings->mic_device, "Default");
    EXPECT_EQ(device.settings->fps_limit, 0);
    EXPECT_FLOAT_EQ(device.settings->mouse_sensitivity, 0.2f);
    EXPECT_TRUE(device.settings->show_fps);
    // A file that cannot be parsed gives the defaults, and show_fps does not linger from the start
    // before.
    EXPECT_TRUE(write_file(user_path(DisplaySettings::PATH), "[1, 2"));
    device.start();
    EXPECT_FALSE(device.settings->show_fps);
}

TEST(Settings, AListThatIsOpenStaysOpenWhileNewsCome) {
    Kit kit;
    kit.tree.add_service<DisplaySettings>(nullptr, nullptr);
    auto* rows = kit.tree.scene()->add<GuiLayer>(10)->add<SettingsRows>(SettingsRows::Group::picture);
    kit.frame();
    auto* sizes = rows->find<DropDown>("WindowSizes");
    sizes->open();
    // Were the rows built anew here, the open list would be lost under the player's hand.
    rows->refresh();  // as the pause menu does with each word of the server
    EXPECT_TRUE(sizes->is_open());
}

TEST(Settings, TheMuteKeyMutesUnlessSomebodyTypes) {
    Device device;
    device.start();
    AudioBus& master = device.audio.bus(id("Master"));
    // Volume and mute are kept apart. At volume 0 the bus stands near -80 dB, and lifting the mute
    // must leave it there instead of making it loud.
    device.settings->set_master_volume(0);
    device.press(Key::n);
    EXPECT_TRUE(master.muted());
    device.press(Key::n);
    EXPECT_FALSE(master.muted());
    EXPECT_NEAR(master.db(), -80, 0.1);
    device.press(Key::n);
    device.settings->set_master_volume(0.5f);
    EXPECT_FALSE(master.muted()) << "turning it up means wanting to hear";

    auto* field = device.add<TextField>();
    field->place({10, 10, 200, 30});
    // With the focus in a text field the letter belongs to the text, so the mute flag must stay as
    // it was.
    field->focus();
    device.frame();
    device.press(Key::n);
    EXPECT_FALSE(device.settings->audio_muted);
}

}  // namespace
