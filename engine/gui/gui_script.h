// GuiScript: a hand and an eye for scripts and tests. It does what a player does, through the same events, and
// reads what stands on the screen.
//
//   GuiScript hand(*tree.service<Gui>());
//   hand.press("Sign in") && hand.type_into("user", "anna");
//
// A control is named by its node name, by the path of names that ends with it ("Login/user"), or by the text it
// shows. Hidden ones, and those covered or off the screen, are not found; `find` brings them into view where a
// scroll area can.
#pragma once

#include "engine/gui/gui.h"

class GuiScript {
public:
    explicit GuiScript(Gui& gui) : _gui(gui) {}
    void set_by_finger(bool on) { _by_finger = on; }  // presses are taps, and letters come from a phone's keyboard

    Control* find(std::string_view name_or_text);
    std::vector<Control*> find_all(std::string_view name_or_text);

    // False when there is no such control or it cannot be reached; why() says what went wrong.
    bool press(std::string_view name_or_text, MouseButton button = MouseButton::left);
    bool press(Control* control, MouseButton button = MouseButton::left);
    bool tap(std::string_view name_or_text);                               // with a finger
    bool type_into(std::string_view name_or_text, std::string_view text);  // replaces what stands there
    bool choose(std::string_view drop_down, std::string_view row_text);
    bool scroll(std::string_view name_or_text, float steps);
    bool drag(Vec2 from, Vec2 to, int steps = 8);
    bool drag(std::string_view what, std::string_view onto);
    void type(std::string_view text);  // wherever the keyboard goes
    void key(Key key, bool ctrl = false, bool shift = false);
    void press_at(Vec2 point, MouseButton button = MouseButton::left);
    void move_to(Vec2 point);

    // One line for each control that says something, top to bottom, left to right within a line:
    //   [user] anna    Sign in (disabled)
    std::string screen_text();
    bool shows(std::string_view text);  // one control on the screen says it, maybe among other words
    const std::string& why() const { return _why; }

private:
    void send(RawEvent event);  // positions in units of the interface
    void bring_into_view(Control* control);
    bool on_screen(const Control* control) const;
    bool reachable(Control* control);
    bool answers(const Control* control) const;  // a press there does something
    bool fail(std::string why) {
        _why = std::move(why);
        return false;
    }
    Gui& _gui;
    bool _by_finger = false;
    std::string _why;
};
