#include "game/lobby/settings_page.h"

#include "engine/scene/scene_tree.h"
#include "game/program_services/game_locale.h"
#include "game/ui_kit/display_settings.h"

namespace {

constexpr float ROW = 46, TEXT = 17;

Label* add_section(Node& rows, Text title) {
    Label* label = add_label(rows, std::move(title), TEXT, UIT::C_LOBBY_GOLD);
    label->set_face(FontFace::bold);
    return label;
}

DropDown* add_list(Node& rows, const char* name) {
    auto* list = UIT::apply_option(rows.add<DropDown>(name));
    list->set_font_size(static_cast<float>(UIT::pxi(TEXT)));
    list->set_min_height(UIT::px(ROW));
    return list;
}

}  // namespace

SettingsPage::SettingsPage() : Panel("SettingsPage") {
    StyleBox glass = UIT::lobby_glass(22);
    glass.fill = {0.03f, 0.055f, 0.042f, 0.8f};
    glass.margin = UIT::px(24);
    set_box(glass);
    auto* rows = UIT::apply_v_scroll(add<ScrollBox>(), UIT::C_LOBBY_TAN)->add<ColumnBox>(UIT::px(12));
    add_label(*rows, "ui.settings.title", 34, UIT::C_LOBBY_TAN)->set_face(FontFace::headline);
    add_section(*rows, "ui.settings.language");
    _languages = add_list(*rows, "Languages");
    build_window(*rows);
    build_sound(*rows);
}

void SettingsPage::build_window(Node& rows) {
    _size_title = add_section(rows, "ui.settings.resolution");
    _sizes = add_list(rows, "WindowSizes");
    _size_hint = add_paragraph(rows, {}, 15, UIT::C_LOBBY_MUTED);
    add_action(rows, "ui.settings.fullscreen", &DisplaySettings::toggle_fullscreen);
}

void SettingsPage::build_sound(Node& rows) {
    add_section(rows, "ui.settings.audio");
    add_volume(rows, "ui.settings.vol.master", &DisplaySettings::master_volume, &DisplaySettings::set_master_volume);
    add_volume(rows, "ui.settings.vol.sfx", &DisplaySettings::sfx_volume, &DisplaySettings::set_sfx_volume);
    add_volume(rows, "ui.settings.vol.voice", &DisplaySettings::voice_volume, &DisplaySettings::set_voice_volume);
    auto* row = rows.add<RowBox>(UIT::px(10));
    add_action(*row, "ui.settings.enable_audio", &DisplaySettings::force_enable_audio)->set_grow(1);
    add_action(*row, "ui.settings.test_sfx", &DisplaySettings::play_sfx_test)->set_grow(1);
}

void SettingsPage::add_volume(Node& rows, const char* title, float DisplaySettings::*value, void (DisplaySettings::*set)(float, bool)) {
    auto* row = rows.add<RowBox>(UIT::px(8));
    add_label(*row, title, TEXT, UIT::C_TEXT)->set_grow(1);
    Label* percent = add_label(*row, {}, TEXT, UIT::C_GOLD);
    percent->set_min_width(UIT::px(48));
    percent->set_text_align(TextAlign::end);
    auto* slider = rows.add<Slider>(0, 1, 0.05, title);
    slider->set_look({.fill = UIT::black(0.5f), .radius = 999}, {.fill = UIT::C_LOBBY_TAN, .radius = 999}, UIT::C_LOBBY_CREAM, UIT::px(8));
    slider->changed.connect(this, [this, set](double v) {
        if (settings()) (settings()->*set)(static_cast<float>(v), true);
        refresh();
    });
    _volumes.push_back({value, slider, percent});
}

Button* SettingsPage::add_action(Node& rows, const char* text, void (DisplaySettings::*deed)()) {
    auto* button = add_button(rows, text, ButtonLook::secondary, nullptr);
    button->set_font_size(static_cast<float>(UIT::pxi(TEXT)));
    button->set_min_height(UIT::px(ROW));
    button->pressed.connect(this, [this, deed] {
        if (settings()) (settings()->*deed)();
        refresh();
    });
    return button;
}

DisplaySettings* SettingsPage::settings() const { return tree() ? tree()->service<DisplaySettings>() : nullptr; }

void SettingsPage::ready() {
    auto* locale = tree()->service<GameLocale>();
    if (locale) {
        for (const char* code : GameLocale::SUPPORTED) _languages->add_choice(locale->label_for(code), -1, code);
        _languages->chosen.connect(this, [this, locale](int) { locale->set_locale(_languages->selected_value()); });
    }
    _sizes->chosen.connect(this, [this](int index) {
        if (settings()) settings()->apply_preset_index(index);
        refresh();
    });
    shown_changed.connect(this, [this](bool) { refresh(); });
    refresh();
}

void SettingsPage::refresh() {
    if (const auto* locale = tree()->service<GameLocale>())
        for (int i = 0; i < _languages->count(); ++i)
            if (_languages->choice(i)->value == locale->current()) _languages->select(i);
    const DisplaySettings* device = settings();
    if (!device) return;
    _size_title->set_text(device->section_title());
    _size_hint->set_text(device->resolution_hint());
    _sizes->clear_choices();
    for (const Text& size : device->get_preset_labels()) _sizes->add_choice(size);
    _sizes->select(device->preset_index_for(device->current_size));
    for (const Volume& volume : _volumes) {
        const float now = device->*volume.value;
        volume.slider->set_value_silently(static_cast<double>(now));
        volume.percent->set_text(Text::plain(std::to_string(std::lround(100 * now)) + "%"));
    }
}
