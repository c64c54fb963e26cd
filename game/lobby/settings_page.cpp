#include "game/lobby/settings_page.h"

#include "game/ui_kit/settings_rows.h"

SettingsPage::SettingsPage() : Panel("SettingsPage") {
    StyleBox glass = UIT::lobby_glass(22);
    glass.fill = {0.03f, 0.055f, 0.042f, 0.8f};
    glass.margin = UIT::px(24);
    set_box(glass);
    auto* rows = UIT::apply_v_scroll(add<ScrollBox>(), UIT::C_LOBBY_TAN)->add<ColumnBox>(UIT::px(12));
    add_label(*rows, "ui.settings.title", 34, UIT::C_LOBBY_TAN)->set_face(FontFace::headline);
    _picture = rows->add<SettingsRows>(SettingsRows::Group::picture);
    _sound = rows->add<SettingsRows>(SettingsRows::Group::sound);
    shown_changed.connect(this, [this](bool on) {
        if (!on) return;
        _picture->refresh();
        _sound->refresh();
    });
}
