/*
 * Gives each control state its fallback box and keeps two objects for the whole process. Both are
 * built on the first call; the look is handed out const, the least sizes for anyone to change.
 */
#include "engine/gui/default_look.h"

#include "engine/gui/control.h"

DefaultLook::DefaultLook() {
    const auto at = [](ControlState state) { return static_cast<size_t>(state); };

    StyleBox plain{.fill = Color(0.24f, 0.28f, 0.26f), .border = {1, 1, 1, 0.1f}, .border_width = 1, .radius = 6, .margin = {12, 6}};
    // Every state gets the plain box first, so one without a line of its own below still has a
    // look.
    for (StyleBox& box : button) box = plain;
    button[at(ControlState::hover)].fill = Color(0.3f, 0.35f, 0.32f);
    button[at(ControlState::pressed)].fill = button[at(ControlState::hover_pressed)].fill = Color(0.18f, 0.21f, 0.19f);
    button[at(ControlState::disabled)].fill = Color(0.2f, 0.22f, 0.21f, 0.5f);

    for (StyleBox& box : check_box) box = StyleBox::none({2, 2});

    const StyleBox well{.fill = Color(0.07f, 0.09f, 0.08f), .border = {1, 1, 1, 0.14f}, .border_width = 1, .radius = 6, .margin = {8, 6}};
    for (StyleBox& box : field) box = well;
    field[at(ControlState::disabled)].fill.a = 0.5f;
}

LeastSizes& least_sizes() {
    static LeastSizes sizes;
    return sizes;
}

const DefaultLook& default_look() {
    static const DefaultLook look;
    return look;
}
