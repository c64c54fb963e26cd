// Where short messages stand so that they hide nothing that is read now: what hangs over the world, a window's prices and
// buttons, and on phones the buttons of both thumbs all claim their part of the screen.
#pragma once

#include "engine/gui/control.h"

class GameWindow;
class GuiLayer;

struct ToastSpot {
    Vec2 anchor, offset;
    Align side;
    GameWindow* over = nullptr;  // whose title is below it
    bool in_title_row = false;
    bool for_one = false;  // there the newest stands alone
};

// `height`: of the toasts that are shown; `whole`: with those that are hidden now; `tip`: the one under the compass, if any.
ToastSpot free_toast_spot(const GuiLayer& toasts, float height, Vec2 whole, const Control* tip);

// On a phone held upright a window leaves them a row above itself, as wide as the screen.
bool toasts_above_window(SceneTree& tree);

// How wide its words may be: beside the tasks; on a phone beside the buttons, or between them.
float toast_text_width(SceneTree& tree);

// Where that control of the HUD ends; on a phone what is on the way hangs below it.
float hud_end_below(const Control& above);

// On an upright phone: what the HUD leaves free beside one's needs while one builds. Lower lies the ground that he builds on.
Rect room_beside_needs(SceneTree& tree);

// On an upright phone: below the HUD, what the newcomers' guide says and the rear camera, with the buttons at the other side.
// False elsewhere.
bool stand_below_hud(Control& control);
