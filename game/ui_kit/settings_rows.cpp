/*
 * Builds the rows for one group of settings and ties each to a field of DisplayRecord and a setter
 * of DisplaySettings. The constructor makes only the controls; ready() connects them to the
 * services, which are found through the tree. From then on changes go out through the setters, and
 * refresh() brings the values back into the controls. It writes sliders and switches silently, so
 * that showing a value does not set it again.
 */
#include "game/ui_kit/settings_rows.h"

#include "engine/scene/scene_tree.h"
#include "game/program_services/game_locale.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/mic_test.h"
#include "game/ui_kit/outside.h"

// Only one group is built. ready() and refresh() tell by the lists for languages and window sizes
// which one it is.
SettingsRows::SettingsRows(Group group) : ColumnBox(UIT::px(10)) {
    if (group == Group::picture) build_picture();
    else build_sound();
}

Label* SettingsRows::add_section(Text title) {
    Label* label = add_label(*this, std::move(title), TEXT, UIT::C_LOBBY_GOLD);
    label->set_face(FontFace::bold);
    return label;
}

// Comes without choices: ready() fills in the languages, refresh() the window sizes and frame
// rates.
DropDown* SettingsRows::add_list(const char* name) {
    auto* list = UIT::apply_option(add<DropDown>(name));
    list->set_font_size(static_cast<float>(UIT::pxi(TEXT)));
    list->set_min_height(UIT::px(ROW));
    return list;
}

void SettingsRows::build_picture() {
    add_section("ui.settings.language");
    _languages = add_list("Languages");
    _size_title = add_section("ui.settings.resolution");
    _sizes = add_list("WindowSizes");
    _size_hint = add_paragraph(*this, {}, HINT, UIT::C_LOBBY_MUTED);
    // On the web the button appears only where the browser can fill the screen; elsewhere it is
    // there in any case.
    if (!outside::WEB || outside::page_can_fill_screen()) add_action(*this, "ui.settings.fullscreen", &DisplaySettings::toggle_fullscreen);
    add_section("ui.settings.fps_limit");
    _frame_rates = add_list("FrameRates");
    add_paragraph(*this, "ui.settings.fps_hint", HINT, UIT::C_LOBBY_MUTED);
    add_switch("ui.settings.perf_mode", "ui.settings.perf_hint", &DisplayRecord::performance_mode, &DisplaySettings::set_performance_mode);
    add_switch("ui.settings.show_fps", nullptr, &DisplayRecord::show_fps, &DisplaySettings::set_show_fps);
    add_section("ui.settings.mouse");
    add_amount("ui.settings.vol.mouse", 0.2f, 2.5f, &DisplayRecord::mouse_sensitivity, &DisplaySettings::set_mouse_sensitivity);
    add_switch("ui.settings.cam_follow", "ui.settings.cam_follow_hint", &DisplayRecord::camera_auto_follow,
               &DisplaySettings::set_camera_auto_follow);
}

void SettingsRows::build_sound() {
    add_section("ui.settings.audio");
    add_amount("ui.settings.vol.master", 0, 1, &DisplayRecord::master_volume, &DisplaySettings::set_master_volume);
    add_amount("ui.settings.vol.sfx", 0, 1, &DisplayRecord::sfx_volume, &DisplaySettings::set_sfx_volume);
    add_amount("ui.settings.vol.voice", 0, 1, &DisplayRecord::voice_volume, &DisplaySettings::set_voice_volume);
    auto* row = add<RowBox>(UIT::px(10));
    add_action(*row, "ui.settings.enable_audio", &DisplaySettings::force_enable_audio)->set_grow(1);
    add_action(*row, "ui.settings.test_sfx", &DisplaySettings::play_sfx_test)->set_grow(1);
    add_section("ui.settings.mic_device");
    // The slider runs to 2 and the last argument makes 2 the whole, so a gain of 1 reads as 50%.
    add_amount("ui.settings.vol.mic", 0, 2, &DisplayRecord::mic_gain, &DisplaySettings::set_mic_gain, 2);
    add<MicTest>();
}

// Heard while it is moved, written to disk when it is let go.
void SettingsRows::add_amount(const char* title, float low, float high, float DisplayRecord::*value,
                              void (DisplaySettings::*set)(float, bool), float whole) {
    auto* row = add<RowBox>(UIT::px(8));
    Label* name = add_label(*row, title, TEXT, UIT::C_TEXT);
    name->set_grow(1);
    name->set_ellipsis(true);
    Label* percent = add_label(*row, {}, TEXT, UIT::C_GOLD);
    percent->set_min_width(UIT::px(52));
    percent->set_text_align(TextAlign::end);
    auto* slider = add<Slider>(static_cast<double>(low), static_cast<double>(high), 0.05, title);
    slider->set_look({.fill = UIT::black(0.5f), .radius = 999}, {.fill = UIT::C_LOBBY_TAN, .radius = 999}, UIT::C_LOBBY_CREAM, UIT::px(8));
    // Shared by both signals, which differ only in whether the value is saved. The settings are
    // looked up at each call, and without them the slider just returns to what refresh() finds.
    // The setter may change the value, so the percentage is taken from the record and not from v.
    const auto take = [this, set](double v, bool save) {
        if (settings()) (settings()->*set)(static_cast<float>(v), save);
        refresh();
    };
    // Every step of a drag is applied without being saved.
    slider->changed.connect(this, [take](double v) { take(v, false); });
    slider->released.connect(this, [take](double v) { take(v, true); });
    // refresh() walks this list, so a slider left out of it would never show the stored value.
    _amounts.push_back({value, whole, slider, percent});
}

void SettingsRows::add_switch(const char* title, const char* hint, bool DisplayRecord::*value, void (DisplaySettings::*set)(bool, bool)) {
    auto* box = add<CheckBox>(title, title);
    box->set_font_size(static_cast<float>(UIT::pxi(TEXT)));
    box->set_text_color(UIT::C_TEXT);
    box->set_min_height(UIT::px(ROW * 0.75f));
    box->set_align(Align::start, Align::center);
    // A switch has no in-between values, so each click is passed on with true at once, as when a
    // slider is let go.
    box->toggled.connect(this, [this, set](bool on) {
        if (settings()) (settings()->*set)(on, true);
    });
    _switches.push_back({value, box});
    // A null hint leaves the paragraph out.
    if (hint) add_paragraph(*this, hint, HINT, UIT::C_LOBBY_MUTED);
}

// The deed runs first and the refresh after it, because it may change values shown in other rows.
// The button is handed back so that the caller can still stretch it within its row.
Button* SettingsRows::add_action(Node& row, const char* text, void (DisplaySettings::*deed)()) {
    auto* button = add_button(row, text, ButtonLook::secondary, nullptr);
    button->set_font_size(static_cast<float>(UIT::pxi(TEXT)));
    button->set_min_height(UIT::px(ROW));
    button->pressed.connect(this, [this, deed] {
        if (settings()) (settings()->*deed)();
        refresh();
    });
    return button;
}

// Null outside the tree or where the service is not offered; whoever calls it has to check.
DisplaySettings* SettingsRows::settings() const { return tree() ? tree()->service<DisplaySettings>() : nullptr; }

// The connections wait until here because the constructor has no tree to ask for services.
void SettingsRows::ready() {
    auto* locale = tree()->service<GameLocale>();
    if (locale && _languages) {
        // Each choice carries the language code as its value, and that is what is handed to
        // set_locale(), so the order of the list does not matter.
        for (const char* code : GameLocale::SUPPORTED) _languages->add_choice(locale->label_for(code), -1, code);
        _languages->chosen.connect(this, [this, locale](int) { locale->set_locale(_languages->selected_value()); });
        // The language may also be changed elsewhere, and the texts set by refresh() have to
        // follow.
        locale->locale_changed.connect(this, [this](const std::string&) { refresh(); });
    }
    DisplaySettings* device = settings();
    // Without display settings the language list still works; the other controls stay unconnected
    // to any values.
    if (!device) return;
    // The lists for sizes and frame rates are built together, so one test covers both.
    if (_sizes) {
        // The refresh shows what was really applied, which may differ from what was chosen.
        _sizes->chosen.connect(this, [this, device](int index) {
            device->apply_preset_index(index);
            refresh();
        });
        _frame_rates->chosen.connect(this, [device](int index) { device->apply_fps_limit_index(index); });
    }
    device->audio_changed.connect(this, [this] { refresh(); });  // also by its key
    // A change of the window's size from outside moves the chosen entry and the hint along.
    device->resolution_changed.connect(this, [this](IVec2) { refresh(); });
    refresh();
}

void SettingsRows::refresh() {
    const DisplaySettings* device = settings();
    if (!device) return;
    for (const Amount& amount : _amounts) {
        // A pointer to a field of DisplayRecord can be used on DisplaySettings because the one is
        // a base of the other.
        const float now = device->*amount.value;
        amount.slider->set_value_silently(static_cast<double>(now));
        // A share of the whole, rounded: a mic gain of 1.5 with a whole of 2 gives 75%.
        amount.percent->set_text(Text::plain(std::to_string(std::lround(100 * now / amount.whole)) + "%"));
    }
    for (const Switch& row : _switches) row.box->set_on_silently(device->*row.value);
    // The sound group ends here; all that follows belongs to the picture group.
    if (!_sizes) return;
    // Found by its code, not by its place in the list; a language that is not offered leaves the
    // choice as it was.
    if (const auto* locale = tree()->service<GameLocale>())
        for (int i = 0; i < _languages->count(); ++i)
            if (_languages->choice(i)->value == locale->current()) _languages->select(i);
    // Filled anew each time, since the labels may have changed with the language or the screen.
    // Clearing loses the choice, so it is set again at the end.
    const auto fill = [](DropDown& list, const std::vector<Text>& labels, int chosen) {
        if (list.is_open()) return;  // the game's news come every few moments, and would close it
        list.clear_choices();
        for (const Text& label : labels) list.add_choice(label);
        list.select(chosen);
    };
    _size_title->set_text(device->section_title());
    _size_hint->set_text(device->resolution_hint());
    // The entry is worked out from the current size, so it is right even when the size was not
    // picked from this list.
    fill(*_sizes, device->get_preset_labels(), device->preset_index_for(device->current_size));
    fill(*_frame_rates, device->get_fps_limit_labels(), device->fps_limit_index());
}
