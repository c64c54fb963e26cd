/*
 * A column of buttons that switches between the lobby's pages and leaves the game. A press on a
 * page only emits picked; the entry is marked by show_tab(), which whoever owns the column has to
 * call. The shape, fixed at construction, decides whether there is a logo, whether the entries lie
 * in a row, and whether the community button is there.
 */
#include "game/lobby/side_nav.h"

#include "engine/resources/load.h"
#include "engine/scene/scene_tree.h"
#include "game/ui_kit/addresses.h"
#include "game/ui_kit/widgets.h"
#include "rules/lobby_content.h"

constexpr float LOGO = 200, ENTRY = 60, ICON = 34;
constexpr const char* NAMES[] = {"ui.lobby.nav.play", "ui.lobby.nav.collection", "ui.lobby.nav.settings", "ui.lobby.nav.quit"};

SideNav::SideNav(Shape shape) : ColumnBox(UIT::px(shape == Shape::whole ? 10 : 6), "SideNav"), _shape(shape) {
    if (shape == Shape::whole) {
        auto* logo = add<Picture>(load<Image>("assets/branding/tillbrook_logo.png"));
        logo->set_min_size(Vec2(UIT::px(LOGO)));
        auto* version = add_label(*this, {"ui.lobby.early_access", {LobbyContent::game_version()}}, 14, UIT::C_LOBBY_MUTED);
        version->set_text_align(TextAlign::center);
        add<Control>()->set_min_height(UIT::px(8));
    }
    // The entries hang either in a row of their own or in this column itself; the cast gives both
    // branches one type.
    Node& entries = shape == Shape::row ? *static_cast<Node*>(add<RowBox>(UIT::px(8))) : *this;

    const char* const icons[] = {"play", "wardrobe", "settings", "quit"};
    for (size_t i = 0; i < _entries.size(); ++i) _entries[i] = add_entry(entries, icons[i], NAMES[i]);
    // A tab's value is its index: play 0, collection 1, settings 2. MenuTab, NAMES and icons must
    // therefore keep one order, with the way out last, since back() is wired apart from the pages.
    for (const MenuTab tab : {MenuTab::play, MenuTab::collection, MenuTab::settings})
        _entries[static_cast<size_t>(tab)]->pressed.connect(this, [this, tab] { picked(tab); });
    _entries.back()->pressed.connect(this, [this] { UIT::exit_game(*tree()); });
    show_tab(MenuTab::play);

    if (shape != Shape::whole || !address_given(TILLBROOK_COMMUNITY_PAGE)) return;
    // An empty control that takes the spare height and so pushes the community button to the lower
    // end.
    add<Control>()->set_grow(0, 1);
    auto* community = UIT::apply_lobby_discord(add<Button>("ui.lobby.discord", "Community"));
    community->set_text_align(TextAlign::start);
    community->set_font_size(static_cast<float>(UIT::pxi(16)));
    community->pressed.connect(this, [] { UIT::open_external_url(TILLBROOK_COMMUNITY_PAGE); });
}

Button* SideNav::add_entry(Node& entries, const char* icon, const char* text) {
    auto* button = entries.add<Button>(Text(text), text);
    button->set_min_height(UIT::px(_shape == Shape::whole ? ENTRY : 0));
    button->set_text_align(TextAlign::start);
    button->set_icon(UIT::hud_icon_texture(icon), UIT::px(ICON));
    return button;
}

void SideNav::show_tab(MenuTab tab) {
    for (size_t i = 0; i < _entries.size(); ++i) {
        const bool chosen = i == static_cast<size_t>(tab);
        // All entries are styled anew, so the one chosen before loses its mark.
        UIT::apply_lobby_nav(_entries[i], chosen);
        // In a row with settings chosen, entries 0, 1 and 3 show their icon alone. No tab has the
        // value 3, so the way out stays without a name there.
        if (_shape == Shape::row) _entries[i]->set_text(chosen ? Text(NAMES[i]) : Text());
    }
}
