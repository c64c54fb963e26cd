// BuildPointer: where in the picture the player points while he builds, by mouse or by finger. The right and the middle
// button turn the view, and so does a second finger; meanwhile the pointer means the place where it was.
// A finger that moves only aims: what it carried stays there to be looked at and turned, until a tap builds.
#pragma once

#include "base/signal.h"
#include "engine/input/input.h"
#include "engine/scene/node.h"

#include <optional>

class Gui;

class BuildPointer : public Node {
public:
    BuildPointer() : Node("BuildPointer") {}

    void use(bool on);  // while he builds
    void follow();      // takes over where it is now
    Vec2 pixel() const { return _pixel; }
    bool hovers() const;  // over the world and no control; with fingers, while one is down or has aimed
    // By something that takes the pointer, whether or not a mouse hovers there.
    static bool is_covered(const Gui* gui, Vec2 pixel);
    void aim(bool on) { _aimed = on; }  // whether what a finger left stays there
    void turn_view(MouseButton by);

    Signal<> tapped;
    Signal<> second_finger;  // came down: the view turns
    Signal<> right_clicked;  // without turning the view

private:
    void enter() override;
    void leave_tree() override;
    void watch(const InputEvent& event);
    void watch_fingers(const InputEvent& event);
    void touch(const InputEvent& event);
    void lift(const InputEvent& event);

    Vec2 _pixel{0};
    std::optional<MouseButton> _turning;  // the view, while it is held
    int _finger = -1, _second = -1;       // the first one aims
    bool _moved = false, _aimed = false;  // more than a tap does; and what it left lies at the pointer
    bool _holds = false;                  // it carries something there, as one that only rests while another turns the view does not
    Vec2 _touched{0}, _grip{0};           // where it came down, and from there to the pointer
    float _turned_px = 0;
    bool _used = false;
};
