/*
 * Makes boxes and button looks that carry the open shop's accent colour. Two functions return a
 * StyleBox for the caller to use; the other two dress a button directly. Those start from the
 * general UIT look and lay the accent over it, so the UIT call has to come first.
 */
#include "game/shops/shop_style.h"

#include "engine/gui/default_look.h"

namespace ShopUiStyle {

StyleBox item_card(const Color& accent, bool selected) {
    return {.fill = {0.05f, 0.08f, 0.07f, 0.82f},
            .border = selected ? accent : UIT::white(0.08f),
            .border_width = selected ? 2.0f : 1.0f,
            .radius = 12,
            .margin = {UIT::px(8), UIT::px(6)}};
}

StyleBox accent_badge(const Color& accent) {
    return {.fill = accent.with_alpha(0.14f), .border = accent.with_alpha(0.55f), .border_width = 1, .radius = 12};
}

void apply_filter_tab(Button* tab, const Color& accent, bool active) {
    constexpr ControlState LIT[] = {ControlState::hover, ControlState::pressed, ControlState::hover_pressed};
    // An inactive tab keeps just this look; the accent is laid on for the active one alone.
    UIT::apply_pause_tab(tab, active);
    if (active) {
        StyleBox box = UIT::pause_resume_btn();
        box.border = accent;
        box.margin = UIT::pause_secondary_btn().margin;  // as much room for its words as before
        box.fill = accent.with_alpha(0.26f);
        tab->set_box(ControlState::normal, box);
        box.fill = accent.with_alpha(0.36f);
        for (const ControlState state : LIT) tab->set_box(state, box);
    }
    if (!UIT::small_screen()) return;
    // Three stand beside each other on a phone held upright: their words need the edges' room.
    const auto narrow = [tab](ControlState state) {
        // Reads back the box that the state has by now and changes its sides alone, so the fill
        // and border set above survive. This has to run after them, for active and inactive tabs
        // alike.
        StyleBox box = tab->box(state);
        box.margin.left = box.margin.right = UIT::px(4);
        tab->set_box(state, box);
    };
    narrow(ControlState::normal);
    for (const ControlState state : LIT) narrow(state);
}

// Normal shows the plain accent, hover and pressed a lighter one. No box is set for the disabled
// state, which stays as UIT::apply_btn leaves it.
void apply_accent_btn(Button* button, const Color& accent) {
    UIT::apply_btn(button, true);
    StyleBox box = UIT::btn_primary();
    box.border = accent.lightened(0.35f);
    box.shadow = UIT::black(0.35f);
    box.fill = accent;
    button->set_box(ControlState::normal, box);
    box.fill = accent.lightened(0.18f);
    for (const ControlState state : {ControlState::hover, ControlState::pressed, ControlState::hover_pressed}) button->set_box(state, box);
    for (const ControlState state : {ControlState::normal, ControlState::hover, ControlState::pressed, ControlState::hover_pressed})
        button->set_text_color(state, {0.07f, 0.06f, 0.05f});
    // The dark letters above are meant for the accent fill, which a disabled button does not get
    // from here; it has the usual text colour, paler.
    button->set_text_color(ControlState::disabled, UIT::C_TEXT.with_alpha(0.7f));
    button->set_font_size(static_cast<float>(UIT::pxi(15)));
}

}  // namespace ShopUiStyle
