// TouchButton: a round button over the world. It acts when the finger comes down and ends when it is lifted or slides
// off; one finger holds one button.
#pragma once

#include "engine/gui/control.h"
#include "engine/models/model.h"

class TouchButton : public Control {
public:
    TouchButton(std::string name, const Color& ground);

    void set_icon(const char* file_name);  // of ICONS; one that is missing leaves what there was
    bool down() const { return _down; }
    int finger() const { return _finger; }  // of the last press; -1: the mouse

    Signal<bool> pressed;  // down or let go

    static constexpr const char* ICONS = "assets/ui/icons/touch/";

private:
    bool on_pointer(const PointerEvent& event) override;
    bool is_pressed() const override { return true; }
    bool keeps_drag(Vec2) const override { return true; }
    void draw(Painter& painter) override;
    void set_down(bool down);

    Color _ground;
    std::string _icon_path;
    ImagePtr _icon;
    int _finger = -1;
    bool _down = false;
};
