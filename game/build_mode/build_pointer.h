// BuildPointer: where in the picture the player points while he builds, by mouse or by finger. The right and the middle
// button turn the view, and so does a second finger; meanwhile the pointer means the place where it was.
#pragma once

#include "base/signal.h"
#include "engine/input/input.h"
#include "engine/scene/node.h"

#include <optional>

class BuildPointer : public Node {
public:
    BuildPointer() : Node("BuildPointer") {}

    void use(bool on);  // while he builds
    void follow();      // takes over where it is now
    Vec2 pixel() const { return _pixel; }
    bool hovers() const;  // over the world: over no control, and with a finger only while that is down
    void turn_view(MouseButton by);

    Signal<> lifted;         // the finger that carried something
    Signal<> right_clicked;  // without turning the view

private:
    void enter() override;
    void leave_tree() override;
    void watch(const InputEvent& event);
    void watch_fingers(const InputEvent& event);

    Vec2 _pixel{0};
    std::optional<MouseButton> _turning;  // the view, while it is held
    int _finger = -1;                     // carries what is chosen; lifting it builds
    float _turned_px = 0;
    bool _used = false;
};
