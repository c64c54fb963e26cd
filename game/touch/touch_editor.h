// TouchEditor: while it is there, the touch controls are dragged and resized instead of pressed. Its bar lies across the
// upper edge; what it pushes down goes back unless the player moves it. TouchControls makes and frees it.
#pragma once

#include "engine/gui/choices.h"
#include "engine/gui/containers.h"
#include "game/touch/touch_plan.h"

class TouchControls;

class TouchEditor : public Control {
public:
    explicit TouchEditor(TouchControls& controls);

private:
    struct Drag {
        int finger;
        Thumb thumb;
        bool resizing;
        Vec2 grip;   // where the finger took hold, from the upper left corner
        float side;  // at the beginning
    };

    void ready() override;
    void leave_tree() override;
    void build_bar();
    void take_over(Thumb thumb);
    void show_all();
    bool drag(Thumb thumb, const PointerEvent& event);
    void put(Thumb thumb, const ThumbPlace& place);
    void restore();

    TouchControls& _controls;
    Panel* _bar = nullptr;
    DropDown* _preset = nullptr;
    std::vector<Drag> _drags;
};
