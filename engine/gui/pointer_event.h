// What a control hears of the pointer, and what can be dragged from one control to another.
#pragma once

#include "base/id.h"
#include "engine/gui/style.h"
#include "engine/input/raw_event.h"

// clang-format off
enum class PointerMode : uint8_t {
    take,        // the pointer's events end here
    pass,        // seen here, then by what lies behind
    ignore,      // as if it were air; its children are not
};
// clang-format on

// Where a held finger is on its way. A swipe that began on a control may be meant for the page around it.
// clang-format off
enum class Swipe : uint8_t {
    none,    // it has hardly moved: it presses
    own,     // for this control, see Control::keeps_drag; so is whatever the mouse does
    other,
};
// clang-format on

struct PointerEvent {
    enum class Kind : uint8_t { press, release, move, wheel, cancel } kind;  // cancel: let go without effect
    MouseButton button = MouseButton::none;
    Vec2 at{0};  // in this control
    Vec2 motion{0};
    Vec2 steps{0};  // of the wheel, down and right positive
    int clicks = 1;
    int finger = -1;  // -1: the mouse
    Swipe swipe = Swipe::own;
    bool shift = false, ctrl = false;
    bool inside = true;  // for moves and releases of a control that is held
};

// A record on its way from control to control: the slot of an inventory, a row of a list.
struct DragItem {
    Id kind;  // of the window's choice; an empty one drags nothing
    std::string id;
    int64_t number = 0;
    ImagePtr picture;  // follows the pointer
};
