// The pause menu as a page: what it shows, and what its buttons ask for.
#include "game/common/arranges_thumbs.h"
#include "game/common/session_service.h"
#include "game/hud/game_menu.h"
#include "game/hud/menu_game_page.h"
#include "game/hud/menu_keys_page.h"
#include "game/hud/report_window.h"
#include "game/hud/session_hud.h"
#include "game/program_services/game_locale.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/addresses.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/icon_catalog.h"
#include "game/ui_kit/mic_test.h"
#include "game/ui_kit/settings_rows.h"
#include "rules/world_time.h"
#include "session/connection.h"
#include "session/world.h"

#include <algorithm>
#include <cmath>

namespace {

// Counted from a slider's move to the write, so that a drag doesn't write the settings at each
// step.
constexpr float SAVE_AFTER_S = 0.5f;

// One row ties a slider's key to the field it shows and the setter it calls, so
// settings_snapshot() and set_amount() work from the same scale. The sliders count in percent of
// whole: for "mic" whole is 2, so 50 percent is a gain of 1.
struct Amount {
    const char* key;
    double whole, low, high;  // 100 percent as the setting has it, and its bounds
    float DisplayRecord::*value;
    void (DisplaySettings::*set)(float, bool);
};
constexpr Amount AMOUNTS[] = {
    {"master", 1, 0, 1, &DisplayRecord::master_volume, &DisplaySettings::set_master_volume},
    {"sfx", 1, 0, 1, &DisplayRecord::sfx_volume, &DisplaySettings::set_sfx_volume},
    {"voice", 1, 0, 1, &DisplayRecord::voice_volume, &DisplaySettings::set_voice_volume},
    {"mic", 2, 0, 2, &DisplayRecord::mic_gain, &DisplaySettings::set_mic_gain},
    {"mouse", 1, 0.2, 2.5, &DisplayRecord::mouse_sensitivity, &DisplaySettings::set_mouse_sensitivity},
};

// The key of a row is both the name in the snapshot and the one that the "tog" deed brings back,
// so the page and this table have to agree on it.
struct Switch {
    const char* key;
    bool DisplayRecord::*value;
    void (DisplaySettings::*set)(bool, bool);
};
constexpr Switch SWITCHES[] = {
    {"fps", &DisplayRecord::show_fps, &DisplaySettings::set_show_fps},
    {"perf", &DisplayRecord::performance_mode, &DisplaySettings::set_performance_mode},
    {"cam", &DisplayRecord::camera_auto_follow, &DisplaySettings::set_camera_auto_follow},
};

Json texts(const std::vector<Text>& labels) {
    Json list = Json::list();
    for (const Text& label : labels) list.add(label.str());
    return list;
}

// Without a net the card shows a calm day at 12 o'clock. An event exists only with a net, so the
// branches that test event may read net->world.
Json event_card(const GameNet* net) {
    const Id phase = net ? net->world.world_phase : id("day"), event = net ? net->world.world_event : Id();
    Json card = Json::object();
    card.set("on", event != Id());
    card.set("badge", Text(event ? "ui.menu.event_active" : "ui.menu.event_calm").str());
    card.set("title", (event ? WorldTimeCatalog::event_label(event) : Text("ui.menu.no_event")).str());
    card.set("desc", (event ? WorldTimeCatalog::event_desc(event) : Text("ui.menu.no_event_desc")).str());
    card.set("meta", WorldTimeCatalog::phase_label(phase).str() + " · " + WorldTimeCatalog::format_clock(net ? net->world.game_hour : 12));
    std::string timer;
    if (event && net->world.event_ends_at > 0) {
        // Server time may have passed the end already, so the rest stops at 0. Below an hour it is
        // told in minutes and seconds, 125 giving 2 and 5; from 3600 on in whole minutes, 4000
        // giving 66.
        const int64_t left = std::max<int64_t>(0, net->world.event_ends_at - static_cast<int64_t>(net->world.get_server_time()));
        timer = (left < 3600 ? Text("ui.menu.event_left", {left / 60, left % 60}) : Text("ui.menu.event_left_min", {left / 60})).str();
    }
    card.set("timer", timer);
    card.set("good", !event || WorldTimeCatalog::event_is_good(event));
    card.set("icon",
             page_picture(
                 IconCatalog::world_png_path(event ? WorldTimeCatalog::event_icon_key(event) : WorldTimeCatalog::phase_icon_key(phase))));
    return card;
}

Json key_list(const Node* scene) {
    Json keys = Json::list();
    for (const KeyBinding& binding : key_bindings(scene)) {
        Json& row = keys.add(Json::object());
        row.set("k", binding.key.str());
        row.set("d", Text(binding.deed).str());
        row.set("g", binding.moves ? "move" : "ui");
    }
    return keys;
}

// Part of each snapshot, since one of the words changes: the send button has another text while a
// letter is on its way.
Json page_words(bool sends_letter) {
    return page_copy({{"title", "ui.menu.title"},
                      {"tab_game", "ui.menu.tab.game"},
                      {"tab_controls", "ui.menu.tab.controls"},
                      {"tab_options", "ui.menu.tab.options"},
                      {"continue", "ui.menu.continue"},
                      {"bugs", "ui.menu.report_bugs"},
                      {"lobby", "ui.menu.exit_lobby"},
                      {"quit", "ui.menu.exit"},
                      {"actions", "ui.menu.actions_here"},
                      {"world", "ui.menu.world_keeps_running"},
                      {"quick", "ui.menu.quick_access"},
                      {"order", "ui.menu.order_online"},
                      {"order_hint", "ui.menu.order_hint"},
                      {"controls", "ui.controls.title"},
                      {"sprint_m", "ui.controls.sprint_mobile"},
                      {"sprint_hint", "ui.controls.sprint_hint"},
                      {"sprint_auto", "ui.controls.sprint_auto"},
                      {"sprint_toggle", "ui.controls.sprint_toggle"},
                      {"sprint_hold", "ui.controls.sprint_hold"},
                      {"layout_m", "ui.controls.layout_mobile"},
                      {"layout_right", "ui.controls.layout_right"},
                      {"layout_left", "ui.controls.layout_left"},
                      {"layout_compact", "ui.controls.layout_compact"},
                      {"edit_layout", "ui.controls.edit_layout"},
                      {"lang", "ui.settings.language"},
                      {"lang_es", "ui.settings.language.es"},
                      {"lang_en", "ui.settings.language.en"},
                      {"lang_pt", "ui.settings.language.pt"},
                      {"audio", "ui.settings.audio"},
                      {"vol_master", "ui.settings.vol.master"},
                      {"vol_sfx", "ui.settings.vol.sfx"},
                      {"vol_voice", "ui.settings.vol.voice"},
                      {"vol_mic", "ui.settings.vol.mic"},
                      {"mouse", "ui.settings.mouse"},
                      {"vol_mouse", "ui.settings.vol.mouse"},
                      {"mic_dev", "ui.settings.mic_device"},
                      {"mic_default", "ui.settings.mic.default"},
                      {"enable_audio", "ui.settings.enable_audio"},
                      {"test_sfx", "ui.settings.test_sfx"},
                      {"test_mic", "ui.settings.test_mic"},
                      {"mic_level", "ui.settings.mic_level"},
                      {"fullscreen", "ui.settings.fullscreen"},
                      {"fps", "ui.settings.show_fps"},
                      {"perf", "ui.settings.perf_mode"},
                      {"perf_hint", "ui.settings.perf_hint"},
                      {"fps_limit", "ui.settings.fps_limit"},
                      {"fps_hint", "ui.settings.fps_hint"},
                      {"cam", "ui.settings.cam_follow"},
                      {"cam_hint", "ui.settings.cam_follow_hint"},
                      {"bug_title", "ui.menu.bug.title"},
                      {"bug_hint", "ui.menu.bug.hint"},
                      {"bug_send", sends_letter ? "ui.menu.bug.sending" : "ui.menu.bug.send"},
                      {"bug_ph", "ui.menu.bug.placeholder"},
                      {"open_discord", "ui.menu.open_discord"},
                      {"close", "ui.page.close"}});
}

}  // namespace

// --- what there is to see ---

Json GameMenu::settings_snapshot() {
    const auto* device = tree()->service<DisplaySettings>();
    const auto* locale = tree()->service<GameLocale>();
    auto* touch = tree()->service<TouchInput>();
    const DisplayRecord usual;
    // Without DisplaySettings a fresh record stands in, so each slider and switch still gets a
    // value. The cast gives both branches one type, so now refers to the live record and isn't a
    // copy.
    const DisplayRecord& now = device ? static_cast<const DisplayRecord&>(*device) : usual;
    Json json = Json::object();
    // The reverse of set_amount(): a mic gain of 1.5 is 1.5 / 2 * 100 = 75. Values over high are
    // shown as high, and rounding hides the inexact float, so 0.2 for the mouse reads 20.
    for (const Amount& amount : AMOUNTS)
        json.set(amount.key, std::lround(std::min(amount.high, static_cast<double>(now.*amount.value)) / amount.whole * 100));
    for (const Switch& one : SWITCHES) json.set(one.key, now.*one.value);
    json.set("fps_cap", now.fps_limit);
    Json caps = Json::list(), devices = Json::list();
    for (const int cap : DisplaySettings::FPS_LIMITS) caps.add(cap);
    json.set("fps_caps", std::move(caps));
    json.set("fps_labels", device ? texts(device->get_fps_limit_labels()) : Json::list());
    json.set("lang", locale ? locale->current() : "es");
    json.set("res_title", device ? device->section_title().str() : "");
    json.set("res_idx", device ? device->preset_index_for(device->current_size) : 1);
    json.set("res_labels", device ? texts(device->get_preset_labels()) : Json::list());
    json.set("res_hint", device ? device->resolution_hint().str() : "");
    json.set("mic_dev", now.mic_device);
    if (device)
        for (const std::string& name : device->get_mic_device_list()) devices.add(name);
    // The page gets at least one microphone to list, also when there is no device or it names
    // none.
    if (devices.size() == 0) devices.add("Default");
    json.set("mic_devs", std::move(devices));
    json.set("touch", touch && touch->device_wants_touch());
    json.set("sprint", touch ? sprint_mode_text(touch->sprint_mode()) : "auto");
    const auto* thumbs = tree()->first<ArrangesThumbs>(id("touch_controls"));
    json.set("thumbs", thumbs != nullptr);
    json.set("layout", thumbs ? thumbs->preset_id() : "right");
    // _sound is null until the settings page has been made. mic_test() would make that page, so a
    // mere snapshot leaves both entries out until then.
    if (_sound) {
        json.set("mic_said", mic_test().said().str());
        json.set("mic_level", std::lround(std::min(1.0f, mic_test().level()) * 100));
        // Each snapshot taken during a recording asks for a refresh 0.2 seconds later, sooner than
        // the clock's one second. Once the recording is over no more are asked for here.
        if (mic_test().recording()) after(0.2f, [this] { refresh_soon(); });
    }
    return json;
}

Json GameMenu::page_snapshot() {
    const GameNet* net = game_net_if_any(this);
    // A net that isn't online is treated as none, so name, count, neighbours, avatar and event
    // fall back together.
    if (net && !net->is_online()) net = nullptr;
    const auto* touch = tree()->service<TouchInput>();
    const bool by_touch = touch && touch->device_wants_touch();
    const auto* hud = tree()->scene() ? tree()->scene()->child<SessionHUD>("SessionHUD") : nullptr;
    // Looked up without report(), which would add the window. Until it exists nothing waits and
    // "bug_arrived" is 0.
    const auto* letter = child<ReportWindow>("ReportWindow");

    Json page = Json::object();
    page.set("user", net ? clean_utf8(net->username()) : Text("ui.menu.no_session").str());
    page.set("online", (net ? Text("ui.menu.online_count", {net->connection.online_count}) : Text("ui.menu.no_session")).str());
    page.set("neighbours", net ? MenuGamePage::neighbours(*net) : "");
    page.set("avatar", page_picture(IconCatalog::hud_png_path(MenuGamePage::avatar(net))));
    page.set("hints", trimmed(hud ? hud->get_hints_text() : ""));
    page.set("event", event_card(net));
    page.set("binds", by_touch ? Json::list() : key_list(tree()->scene()));
    page.set("settings", settings_snapshot());
    page.set("community", address_given(TILLBROOK_BUG_REPORT_PAGE));
    page.set("bug_waits", letter && letter->waiting());
    page.set("bug_arrived", letter ? letter->arrived() : 0);
    page.set("copy", page_words(letter && letter->waiting()));
    return page;
}

// --- what is asked for ---

void GameMenu::page_deed(const PageDeed& deed) {
    auto* device = tree()->service<DisplaySettings>();
    auto* touch = tree()->service<TouchInput>();
    const std::string rest(deed.rest);
    // The chain below takes the first match. Commands up to "sprint" do without DisplaySettings;
    // those after the !device branch don't run without it. An unknown command matches nothing and
    // has no effect.
    const auto asks = [&](const char* command) { return deed.command == command; };
    std::string_view key, value;
    if (asks("order")) {
        // The menu may stand on another tab and the game page may not exist yet; this makes it,
        // unseen, so that _game isn't null.
        page(Page::game);
        _game->order();
    } else if (asks("bug")) {
        // An empty deed opens the letter window, while a text goes straight to send().
        if (rest.empty()) report_bug();
        else report().send(rest);
    } else if (asks("discord")) {
        UIT::open_external_url(TILLBROOK_BUG_REPORT_PAGE);
    } else if (asks("lobby")) {
        leave_for_lobby();
    } else if (asks("quit")) {
        UIT::exit_game(*tree());
    } else if (asks("lang")) {
        if (auto* locale = tree()->service<GameLocale>(); locale && !rest.empty()) locale->set_locale(rest);
    } else if (asks("layout") || asks("layout_edit")) {
        auto* thumbs = tree()->first<ArrangesThumbs>(id("touch_controls"));
        if (!thumbs) return;
        if (asks("layout")) return thumbs->apply_preset(rest, true);
        // Closed first, as the layout is edited on the touch controls themselves, not in this
        // window.
        close();
        thumbs->start_layout_edit();
    } else if (asks("sprint") && touch) {
        touch->set_sprint_mode(sprint_mode_of(rest));
    } else if (!device) {
        return;
    } else if (asks("vol") && deed.split(key, value)) {
        double percent = 0;
        // A value that isn't a number changes nothing.
        if (parse_number(value, percent)) set_amount(key, percent);
    } else if (asks("tog") && deed.split(key, value)) {
        // Anything but "1" or "true" switches off, and a key that no row has changes nothing.
        for (const Switch& one : SWITCHES)
            if (key == one.key) (device->*one.set)(value == "1" || value == "true", true);
    } else if (asks("res")) {
        device->apply_preset_index(static_cast<int>(deed.number()));
    } else if (asks("fpscap")) {
        device->set_fps_limit(static_cast<int>(deed.number()));
    } else if (asks("fs")) {
        device->toggle_fullscreen();
    } else if (asks("audio")) {
        device->force_enable_audio();
    } else if (asks("sfx")) {
        device->play_sfx_test();
    } else if (asks("micdev")) {
        device->set_mic_device(rest);
    } else if (asks("mic")) {
        mic_test().start_test();
    }
}

MicTest& GameMenu::mic_test() {
    // Makes the settings page if need be, and with it _sound. page() leaves it hidden unless it is
    // the current one, so a test can be asked for from any tab. build() must have run before,
    // since page() adds to _pages.
    page(Page::settings);
    return *_sound->find<MicTest>();
}

// Heard at once, written to disk when the slider rests.
void GameMenu::set_amount(std::string_view key, double percent) {
    auto* device = tree()->service<DisplaySettings>();
    // The percent is scaled by whole, then held within the bounds: 75 for "mic" sets 1.5, while 10
    // for "mouse" would be 0.1 and becomes 0.2. An unknown key matches no row and starts no save.
    for (const Amount& amount : AMOUNTS) {
        if (key != amount.key) continue;
        (device->*amount.set)(static_cast<float>(std::clamp(percent / 100 * amount.whole, amount.low, amount.high)), false);
        // Set before the wait, so that closing the menu can write at once through save_amounts().
        _unsaved = true;
        // The menu is a parameter and not a capture: a coroutine keeps its parameters in its own
        // frame, but captures stay in the lambda object, which is gone at the end of this
        // statement, before the wait is over.
        start(id("save"), [](GameMenu* menu) -> Task {
            co_await seconds(SAVE_AFTER_S);
            menu->save_amounts();
        }(this));
    }
}

void GameMenu::save_amounts() {
    auto* device = tree()->service<DisplaySettings>();
    // The exchange reads and clears the flag in one step, so when on_close() and the waiting task
    // both come here, the second writes nothing. The device is tested first; without one the flag
    // stays set.
    if (device && std::exchange(_unsaved, false)) device->set_master_volume(device->master_volume);  // this writes them all
}
