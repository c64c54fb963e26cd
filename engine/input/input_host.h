// InputHost: what the input and the controls ask of the window that holds them. engine/window derives from it;
// as it stands it keeps everything in memory, which is all that tests and driven clients need.
#pragma once

#include "base/function.h"
#include "base/math.h"

#include <string>

// clang-format off
enum class MouseMode : uint8_t {
    visible,     // an ordinary pointer
    captured,    // hidden and held; only its motion counts, the aim is the middle of the window
};
// clang-format on

enum class PointerShape : uint8_t { arrow, hand, text, cross, move, wait, forbidden, size_x, size_y };

enum class KeyboardKind : uint8_t { none, text, email, number, password };  // what a phone should open

class InputHost {
public:
    virtual ~InputHost() = default;
    virtual void set_mouse_mode(MouseMode mode) {}
    virtual void set_pointer_shape(PointerShape shape) {}
    // What a finger that is lifted there would type into. Some phones open their keyboard only from within the finger's
    // own event, so a page cannot wait for begin_typing().
    struct TypingPlace {
        KeyboardKind kind = KeyboardKind::none;
        Rect field;
    };
    Callback<TypingPlace(Vec2)> typing_at;

    // A text field has the keyboard: composed characters appear beside `caret`, a phone opens its keyboard.
    virtual void begin_typing(KeyboardKind kind, const Rect& caret) {}
    virtual void end_typing() {}
    virtual std::string clipboard() { return _clipboard; }
    virtual void set_clipboard(const std::string& text) { _clipboard = text; }
    virtual bool has_touch_screen() { return false; }

private:
    std::string _clipboard;
};
