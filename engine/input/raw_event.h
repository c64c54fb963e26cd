// RawEvent: what the window (or a script) reports of keyboard, mouse, fingers and the window itself.
// Plain data without any platform's header. Whoever has one calls `input->push(event)` (engine/input/input.h),
// in Phase::before of the frame; the controls and the game see it from there.
//
// A window reports fingers as `touch` only: the mouse events that belong to a finger are made by Input, marked.
#pragma once

#include "base/math.h"

#include <string>
#include <string_view>

// Keys carry the numbers of the USB keyboard table, so a place on the keyboard is mostly a plain cast.
// clang-format off
enum class Key : uint8_t {
    none = 0,
    a = 4, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s, t, u, v, w, x, y, z,
    digit_1 = 30, digit_2, digit_3, digit_4, digit_5, digit_6, digit_7, digit_8, digit_9, digit_0,
    enter = 40, escape, backspace, tab, space, minus, equals, left_bracket, right_bracket, backslash,
    semicolon = 51, apostrophe, grave, comma, period, slash, caps_lock,
    f1 = 58, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12,
    print_screen = 70, scroll_lock, pause, insert, home, page_up, erase, end, page_down, right, left, down, up,
    num_lock = 83, pad_divide, pad_multiply, pad_minus, pad_plus, pad_enter,
    pad_1 = 89, pad_2, pad_3, pad_4, pad_5, pad_6, pad_7, pad_8, pad_9, pad_0, pad_period,
    menu = 101,
    left_ctrl = 224, left_shift, left_alt, left_meta, right_ctrl, right_shift, right_alt, right_meta,
};
// clang-format on

// The key that bears this sign on the keyboard in use ('x', '7', ' '), Key::none for signs without a key of ours.
Key key_of_sign(uint32_t code_point);
// "X", "F11", "Space"; "" for numbers without a name.
const char* key_name(Key key);
Key key_of_name(std::string_view name);  // for scripts; upper and lower case alike

enum class MouseButton : uint8_t { none, left, right, middle, wheel_up, wheel_down, wheel_left, wheel_right };

struct RawEvent {
    // clang-format off
    enum class Kind : uint8_t {
        key,            // letter, place, pressed, repeated, the four modifiers
        text,           // text that was typed, composed characters included
        composing,      // text still being composed, shown at the caret; empty: given up or finished
        mouse_move,     // position, motion
        mouse_button,   // button, pressed, position; a wheel step is a press of wheel_up ..., without release
        touch,          // finger, pressed, position
        touch_move,     // finger, position, motion
        touch_cancel,   // the system took the finger away: it lets go without pressing anything
        window_focus,   // pressed: gained, else lost
        window_size,    // position: width and height in pixels; scale
        pointer_left,   // the mouse left the window
        quit,           // the window was asked to close
    };
    // clang-format on

    Kind kind = Kind::key;
    Key letter = Key::none;  // by what is printed on it in the player's layout; none when unknown
    Key place = Key::none;   // by where it lies, named as on a US keyboard
    bool pressed = false;
    bool repeated = false;   // made by a key held down
    bool on_screen = false;  // of a keyboard that a phone draws
    bool shift = false, ctrl = false, alt = false, meta = false;
    MouseButton button = MouseButton::none;
    float steps = 1;   // of the wheel; fine wheels send fractions
    int finger = 0;    // told apart while several are down
    Vec2 position{0};  // pixels of the window
    Vec2 motion{0};    // since the last event of this kind; all that counts while the mouse is captured
    float scale = 1;   // window_size: pixels of the picture for each unit of the interface
    std::string text;  // UTF-8
};
