// Looks of whole controls.
#include "game/ui_kit/uit.h"

#include "engine/gui/gui.h"

namespace UIT {
namespace {

constexpr Color INK{0.12f, 0.08f, 0.05f};  // on the lobby's light wood

// No box for the keyboard's focus: the frame that every control gets shows it best.
struct ButtonStyle {
    StyleBox normal, hover, pressed;
    // Left empty, apply() does not touch the box the button already has for this state.
    std::optional<StyleBox> disabled;
    Color text, text_hover, text_pressed;
    float font_size;
    bool main = false;  // what the window is there for: in bold letters
};

// The common end of all button looks here. Hovering and pressing at once counts as pressed, in box
// and in text colour. Everything but the disabled box is overwritten, so a button can be styled
// again later, as a tab is when it becomes active.
Button* apply(Button* button, const ButtonStyle& style) {
    if (!button) return nullptr;
    button->set_box(ControlState::normal, style.normal);
    button->set_box(ControlState::hover, style.hover);
    button->set_box(ControlState::pressed, style.pressed);
    button->set_box(ControlState::hover_pressed, style.pressed);
    if (style.disabled) button->set_box(ControlState::disabled, *style.disabled);
    button->set_text_color(ControlState::normal, style.text);
    button->set_text_color(ControlState::hover, style.text_hover);
    button->set_text_color(ControlState::pressed, style.text_pressed);
    button->set_text_color(ControlState::hover_pressed, style.text_pressed);
    // The size is scaled here and not in the style: styles carry design pixels, and passing one
    // that went through pxi() already would scale it twice.
    button->set_font_size(static_cast<float>(pxi(style.font_size)));
    button->set_face(style.main ? FontFace::bold : FontFace::ui);
    return button;
}

// Pressed looks like hover, and neither a disabled box nor bold letters are set; callers that want
// them change the returned style before apply().
ButtonStyle plain(const StyleBox& normal, const StyleBox& hover, const Color& text, float font_size) {
    return {
        .normal = normal, .hover = hover, .pressed = hover, .text = text, .text_hover = text, .text_pressed = text, .font_size = font_size};
}

// A button of the pause menu's kind: a pill picture in three lights, or flat boxes where the picture is missing.
Button* apply_pill(Button* button, const char* picture, const Color& hover_tint, const Color& pressed_tint, ButtonStyle flat) {
    // Tested here although apply() does it too, because alignment and shadow are set on the button
    // before that call.
    if (!button) return nullptr;
    flat.disabled = btn_ghost();
    // With the picture, all four boxes of `flat` are replaced, the ghost box for disabled
    // included; its text colours and font size stay in force. Without it the flat boxes are used
    // as they came.
    if (const std::optional<StyleBox> pill = pause_pill_fill(picture)) {
        flat.normal = flat.hover = flat.pressed = *pill;
        // The same pill serves each state and only the tint differs: gold has 1.12 in red under
        // the pointer and 0.82 when pressed, so it lightens and then darkens.
        flat.hover.tint = hover_tint;
        flat.pressed.tint = pressed_tint;
        flat.disabled = *pill;
        flat.disabled->tint = {0.5f, 0.5f, 0.5f, 0.6f};
    }
    button->set_text_align(TextAlign::center);
    flat.main = true;
    button->set_text_shadow(black(0.45f), {0, 1});  // white letters on gold
    return apply(button, flat);
}

// Pressed keeps the hover box, so on flat buttons only the text shows the press, by default
// dimming from white to 0.88.
ButtonStyle pause_style(const StyleBox& normal, const StyleBox& hover, float font_size, const Color& pressed_text = {0.88f, 0.88f, 0.88f}) {
    return {.normal = normal,
            .hover = hover,
            .pressed = hover,
            .text = white(),
            .text_hover = white(),
            .text_pressed = pressed_text,
            .font_size = font_size};
}

}  // namespace

Button* apply_btn(Button* button, bool primary) {
    ButtonStyle style = primary ? plain(btn_primary(), btn_primary_hover(), {0.04f, 0.12f, 0.07f}, 14)
                                : plain(btn_secondary(), btn_secondary_hover(), C_TEXT, 14);
    // Set for both kinds, since plain() leaves it empty; only the primary one gets bold letters.
    style.disabled = btn_ghost();
    style.main = primary;
    return apply(button, style);
}

Button* apply_pause_resume(Button* button) {
    return apply_pill(button, "pause_fill_gold.png", {1.12f, 1.14f, 1.08f}, {0.82f, 0.82f, 0.82f},
                      pause_style(pause_resume_btn(), pause_resume_btn_hover(), 15));
}
Button* apply_pause_secondary(Button* button) {
    return apply_pill(button, "pause_fill_dark.png", {1.14f, 1.1f, 1.04f}, {0.82f, 0.8f, 0.76f},
                      pause_style(pause_secondary_btn(), pause_secondary_btn_hover(), 14));
}
Button* apply_pause_quit(Button* button) {
    return apply_pill(button, "pause_fill_quit.png", {1.12f, 1.1f, 1.08f}, {0.82f, 0.8f, 0.8f},
                      pause_style(pause_quit_btn(), pause_quit_btn_hover(), 14, {1, 0.82f, 0.82f}));
}
// Tabs go straight to apply() and not through apply_pill(): they have flat boxes even where the
// pill pictures exist, normal letters and no disabled box of their own. To switch tabs, call this
// again on both buttons with the new `active`.
Button* apply_pause_tab(Button* button, bool active) {
    if (!button) return nullptr;
    button->set_text_align(TextAlign::center);
    button->set_min_height(static_cast<float>(pxi(44)));
    return apply(button,
                 active ? pause_style(pause_resume_btn(), pause_resume_btn_hover(), 14)
                        : pause_style(pause_secondary_btn(), pause_secondary_btn_hover(), 14));
}

Button* apply_lobby_play_btn(Button* button) {
    ButtonStyle style = plain(lobby_play_btn(), lobby_play_btn_hover(), INK, 22);
    style.main = true;
    style.disabled = btn_ghost();
    return apply(button, style);
}
Button* apply_lobby_primary(Button* button) {
    ButtonStyle style = plain(lobby_primary_btn(), lobby_primary_btn_hover(), INK, 15);
    style.main = true;
    style.disabled = btn_ghost();
    return apply(button, style);
}
Button* apply_lobby_discord(Button* button) {
    ButtonStyle style = plain(lobby_discord_btn(), lobby_discord_btn_hover(), white(), 14);
    // Has to follow plain(), which put the hover box here. This look sets no disabled box.
    style.pressed = lobby_discord_btn_pressed();
    return apply(button, style);
}
Button* apply_lobby_nav(Button* button, bool active) {
    // The active entry has the same box for normal and hover, so pointing at it changes nothing;
    // only idle ones react.
    return apply(button,
                 active ? plain(lobby_nav_active(), lobby_nav_active(), {0.1f, 0.07f, 0.05f}, 22)
                        : plain(lobby_nav_idle(), lobby_nav_hover(), C_LOBBY_TAN, 22));
}
Panel* apply_lobby_nav_panel(Panel* panel, bool active) {
    if (panel) panel->set_box(active ? lobby_nav_active() : lobby_nav_idle());
    return panel;
}
Panel* apply_lobby_nav_icon_badge(Panel* badge, bool active) {
    if (badge) badge->set_box(active ? lobby_nav_icon_active() : lobby_nav_icon_idle());
    return badge;
}

TextField* apply_field(TextField* field) {
    if (!field) return nullptr;
    // Focus starts as a copy of the normal box and changes just the border, so a change to
    // inv_row() reaches both states.
    StyleBox focus = inv_row();
    focus.border = C_ACCENT;
    focus.border_width = 2;
    field->set_box(inv_row());
    field->set_box(ControlState::focus, focus);
    field->set_text_color(C_TEXT);
    field->set_placeholder_color(C_MUTED);
    field->set_font_size(static_cast<float>(pxi(13)));
    return field;
}
TextField* apply_hud_field(TextField* field) {
    // apply_field() sets the window size of 13 first, so the HUD size must come after it. With a
    // hud_size() of 1.2, 13 becomes 15.6 design pixels before the interface scale. A null field
    // comes back as null from the first call and is skipped.
    if (apply_field(field)) field->set_font_size(static_cast<float>(hud_pxi(13)));
    return field;
}

DropDown* apply_option(DropDown* list) {
    if (!list) return nullptr;
    // One box for all three states: the list does not change its box under the pointer or when
    // pressed.
    for (const ControlState state : {ControlState::normal, ControlState::hover, ControlState::pressed}) list->set_box(state, inv_row());
    list->set_text_color(C_TEXT);
    list->set_font_size(static_cast<float>(pxi(13)));
    return list;
}
ListBox* apply_list(ListBox* list) {
    if (!list) return nullptr;
    list->set_box(dock_panel());
    list->set_text_color(C_TEXT);
    list->set_text_color(ControlState::hover, C_ACCENT_HOVER);
    list->set_font_size(static_cast<float>(pxi(13)));
    return list;
}

namespace {

// Wide enough for a finger where one may come.
bool touched(const Control& control) {
#ifdef __ANDROID__
    return true;
#else
    // A control that has no Gui yet counts as untouched. The answer is used once, when the bar is
    // styled, so away from Android an area should be in the tree before it is styled, or it gets
    // the thin bar on a touch screen too.
    return control.gui() && control.gui()->input() && control.gui()->input()->host().has_touch_screen();
#endif
}

// `fat` counts only where the screen is not small. For a vertical bar, in design pixels: 18 thick
// with a gap of 10 on a large touch screen, 6 with 10 for a mouse, 6 with 5 on a small screen.
ScrollBarLook scroll_bar(float thin, bool fat, const Color& accent) {
    return {.track = {.fill = black(0.45f), .radius = 999, .margin = {1, 2}},
            .grabber = {.fill = accent.with_alpha(0.55f), .radius = 999},
            .grabber_hover = {.fill = accent.with_alpha(0.85f), .radius = 999},
            .thickness = static_cast<float>(pxi(fat && !small_screen() ? 18 : thin)),
            .gap = static_cast<float>(pxi(small_screen() ? 5 : 10)),
            .opacity = 0.9f};
}

}  // namespace

ScrollBox* apply_v_scroll(ScrollBox* area, const Color& accent) {
    // The default accent has alpha 0, which stands for "none given" and selects the tan. Otherwise
    // only its red, green and blue matter, as scroll_bar() puts in its own alpha.
    if (area) area->set_bar(scroll_bar(6, touched(*area), accent.a > 0.01f ? accent : Color(0.78f, 0.62f, 0.38f)));
    return area;
}
ScrollBox* apply_h_scroll(ScrollBox* area) {
    if (area) area->set_bar(scroll_bar(7, touched(*area), C_HUD_ACCENT));
    return area;
}

// The caller owns the label until it hands it to a parent.
std::unique_ptr<Label> section_label(Text text) {
    auto label = std::make_unique<Label>(std::move(text));
    apply_label(label.get(), true, 11);
    return label;
}

ColorRect* add_backdrop(GuiLayer& layer) {
    auto dim = std::make_unique<ColorRect>(Color(0.02f, 0.05f, 0.04f, 0.62f), "Backdrop");
    dim->fill_parent();
    dim->set_pointer_mode(PointerMode::take);
    // Put before the children the layer has already, so that it lies behind the window and takes
    // only the clicks that miss it. The layer owns it; the returned pointer is just for further
    // changes.
    return static_cast<ColorRect*>(layer.insert(std::move(dim), layer.first_child()));
}

}  // namespace UIT
