// Spotlight: a golden frame around what is to be pressed in a window. All around the window the screen is dark and takes
// no press, so that nobody closes it by mistake; in it one may do as one likes.
#pragma once

#include "engine/gui/gui_layer.h"

#include <array>

class ColorRect;
class Panel;

class Spotlight : public GuiLayer {
public:
    explicit Spotlight(int layer);
    // In every frame; nullptr: off.
    void shine_on(Control* control, const Rect& window);

private:
    bool scroll(const struct PointerEvent& event);
    std::array<ColorRect*, 4> _dark;
    Control* _corners;
    Panel* _frame;
    Weak<Control> _control;
    Rect _place, _window;
};
