// Input: the service that brings every press, move and touch to whoever is concerned, in three stages:
//
//   early     any node may take the event before the controls see it
//   controls  windows and HUD, topmost first (engine/gui listens here)
//   late      what is left: the game's own keys, the camera, X to close a window
//
// An event that is taken goes no further, so one press does one thing.
//
//   auto* input = tree()->service<Input>();
//   input->listen(InputStage::late, this, [this](const InputEvent& e) {       // ends with this node
//       if (!e.is_press(Key::e)) return false;
//       interact();
//       return true;                                                          // taken
//   });
//   void Player::step(float) { if (input->pressed(Key::space)) jump();        // true in exactly one fixed step
//                              if (input->held(Key::w)) ... }
//
// Listeners are asked by priority, then the one that listened last first: a window that listens when it opens and
// stops when it closes makes its close key close the topmost one. A listener outside the tree is passed over.
#pragma once

#include "base/signal.h"
#include "engine/input/input_host.h"
#include "engine/input/raw_event.h"
#include "engine/scene/node.h"

#include <bitset>
#include <vector>

struct InputEvent : RawEvent {
    bool from_touch = false;  // a mouse event made of a finger
    int clicks = 1;           // 2 for the second press of a double click

    // A fresh press of this key, by its sign or by its place.
    bool is_press(Key key) const { return kind == Kind::key && pressed && !repeated && is(key); }
    bool is_press(MouseButton b) const { return kind == Kind::mouse_button && pressed && button == b; }
    bool is_release(Key key) const { return kind == Kind::key && !pressed && is(key); }
    bool is_release(MouseButton b) const { return kind == Kind::mouse_button && !pressed && button == b; }
    bool is(Key key) const { return letter == key || place == key; }
};

enum class InputStage : uint8_t { early, controls, late };

class Input : public Node {
public:
    Input();

    void set_host(InputHost* host);  // lives longer than this node; nullptr: in memory
    InputHost& host() const { return *_host; }

    void push(RawEvent event);  // shared out at once; from within a listener, after the event under way

    using Listener = Callback<bool(const InputEvent&)>;
    ConnectionId listen(InputStage stage, Node* owner, Listener listener, int priority = 0);
    void stop_listening(ConnectionId id);
    void stop_listening(const Node* owner);

    // --- polled, by place on the keyboard; what a control or an early listener took is not seen here ---
    bool held(Key place) const { return _keys[static_cast<size_t>(place)]; }
    bool held(MouseButton button) const { return _buttons[static_cast<size_t>(button)]; }
    bool held_shift() const { return held(Key::left_shift) || held(Key::right_shift); }
    bool held_ctrl() const { return held(Key::left_ctrl) || held(Key::right_ctrl); }
    // Pressed since the step before; for step() only.
    bool pressed(Key place) const { return _pressed_keys[static_cast<size_t>(place)]; }
    bool pressed(MouseButton button) const { return _pressed_buttons[static_cast<size_t>(button)]; }
    void release_all();  // tells every listener the release of what is held; also when the focus goes
    bool finger_down(int finger) const { return finger >= 0 && _down_fingers[static_cast<size_t>(finger) % _down_fingers.size()]; }

    // --- the mouse ---
    void set_mouse_mode(MouseMode mode);
    MouseMode mouse_mode() const { return _mouse_mode; }
    bool mouse_captured() const { return _mouse_mode == MouseMode::captured; }
    Vec2 pointer() const;  // the middle of the window while captured
    Vec2 window_size() const { return _window_size; }
    float window_scale() const { return _window_scale; }
    bool window_focused() const { return _focused; }
    bool touch_seen() const { return _touch_seen; }

    Signal<MouseMode> mouse_mode_changed;
    Signal<Vec2> window_resized;
    Signal<> quit_asked;

protected:
    void entering() override;

private:
    struct Slot {
        ConnectionId id;  // 0: ended
        int priority;
        Weak<Node> owner;
        InputStage stage;
        Listener call;
    };

    void step(float delta_s) override;
    void share(InputEvent event);
    bool offer(InputStage stage, const InputEvent& event);
    bool note_physical(InputEvent& event);  // false: nothing new, to be dropped
    bool note_finger(const InputEvent& event);
    void lift(int finger);
    void note_left(const InputEvent& event);
    void note_click(InputEvent& event);
    void act_as_mouse(const RawEvent& touch);
    void tidy_listeners();

    InputHost _memory_host;
    InputHost* _host = &_memory_host;
    std::vector<std::unique_ptr<Slot>> _listeners, _new_listeners;
    std::vector<InputEvent> _waiting;
    ConnectionId _last_id = 0;
    bool _sharing = false, _listeners_ended = false;

    std::bitset<256> _down_keys;  // under the player's fingers, whoever took the press
    std::bitset<256> _keys, _new_keys, _pressed_keys;
    std::bitset<16> _down_buttons, _buttons, _new_buttons, _pressed_buttons;
    std::bitset<32> _down_fingers;
    int _mouse_finger = -1;  // the finger that acts as the mouse

    MouseMode _mouse_mode = MouseMode::visible;
    Vec2 _pointer{0}, _window_size{1280, 720};
    float _window_scale = 1;
    bool _focused = true, _touch_seen = false;
    struct {
        MouseButton button;
        Vec2 at;
        int64_t time_ms;
        int count;
    } _last_click{};
};
