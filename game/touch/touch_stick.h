// TouchStick: a round stick for one thumb. It turns the finger's way from its middle into a vector with a dead zone;
// x to the right, y down the screen, 0 to 1 long.
#pragma once

#include "engine/gui/control.h"

class TouchStick : public Control {
public:
    explicit TouchStick(std::string name);

    Vec2 get_value() const { return _value; }
    bool held() const { return _held; }
    void let_go();
    // The ring at which one begins to run; lit while one runs.
    void show_sprint_ring(bool lit);
    // The stick was moved away from under its finger: from there on the finger goes as it did.
    void keep_hold() { _lost_touch = _held; }

    Signal<Vec2> value_changed;

    static constexpr float DEADZONE = 0.15f;
    static Vec2 value_of(Vec2 offset, float radius);

private:
    bool on_pointer(const PointerEvent& event) override;
    bool is_pressed() const override { return true; }
    bool keeps_drag(Vec2) const override { return true; }
    void draw(Painter& painter) override;
    void set_value(Vec2 value, Vec2 knob);
    float radius() const { return std::min(own_size().x, own_size().y) / 2 - 4; }

    int _finger = -1;  // of the pointer event; -1 is the mouse's
    bool _held = false, _ring = false, _ring_lit = false, _lost_touch = false;
    Vec2 _value{0}, _knob{0}, _grip{0};  // the knob from the middle; where the middle lies for this finger
};
