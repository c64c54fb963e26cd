// The plain look of whatever a window does not style: calm greys, legible, nothing of the game's own.
#pragma once

#include "engine/gui/style.h"

struct DefaultLook {
    StyleBox nothing = StyleBox::none();
    StyleBox panel{.fill = Color(0.13f, 0.15f, 0.14f, 0.96f), .border = {1, 1, 1, 0.12f}, .border_width = 1, .radius = 8, .margin = 8};
    StyleBox button[CONTROL_STATES];
    StyleBox check_box[CONTROL_STATES];
    StyleBox field[CONTROL_STATES];
    StyleBox focus{.border = {0.75f, 0.9f, 0.82f, 0.85f}, .border_width = 2};  // drawn around the control, its corners follow
    StyleBox track{.fill = Color(0, 0, 0, 0.4f), .radius = 999};
    StyleBox bar{.fill = Color(0.62f, 0.72f, 0.66f), .radius = 999};
    StyleBox tip{.fill = Color(0.07f, 0.09f, 0.08f, 0.96f),
                 .border = {1, 1, 1, 0.15f},
                 .border_width = 1,
                 .radius = 6,
                 .shadow = {0, 0, 0, 0.4f},
                 .shadow_size = 6,
                 .shadow_offset = {0, 2},
                 .margin = {8, 4}};
    Color text{0.92f, 0.94f, 0.93f}, muted{0.62f, 0.68f, 0.65f}, text_disabled{0.92f, 0.94f, 0.93f, 0.4f};
    Color chosen{0.4f, 0.55f, 0.47f, 0.55f}, pointed{1, 1, 1, 0.07f}, selection{0.35f, 0.55f, 0.75f, 0.5f};

    DefaultLook();
};
const DefaultLook& default_look();

// What small screens and fingers ask of every control, in units of the interface. The process's, as the scale is.
struct LeastSizes {
    float letters = 1, pressed = 0;  // pressed: both sides of what one presses
};
LeastSizes& least_sizes();
