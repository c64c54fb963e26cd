/*
 * Takes raw window events, brings them to listeners in three stages and keeps the tables that
 * other nodes poll. push() queues an event, and share() sends it through note_physical(), the
 * early and control listeners, note_left(), the late listeners and at last act_as_mouse(), which
 * may share a second, mouse-like event. The _down_ sets record what is physically held, while
 * _keys and _buttons hold only presses that no early or control listener took. step() turns the
 * presses gathered since the last step into what pressed() reports. While _sharing is true the
 * listener list keeps its shape, so additions and endings wait for tidy_listeners().
 */
#include "engine/input/input.h"

#include "base/time.h"
#include "engine/scene/scene_tree.h"

#include <algorithm>

namespace {

constexpr int64_t DOUBLE_CLICK_MS = 400;
// In the units of the event's position; a press at exactly this distance, or after exactly 400 ms,
// still counts.
constexpr float DOUBLE_CLICK_REACH = 6;

size_t number(Key key) { return static_cast<size_t>(key); }
size_t number(MouseButton button) { return static_cast<size_t>(button); }
// Relies on the wheel values standing last in MouseButton.
bool is_wheel(MouseButton button) { return button >= MouseButton::wheel_up; }

}  // namespace

Input::Input() : Node("Input") {
    set_mode(NodeMode::always);
    run_steps(true, INT16_MIN);  // before anybody asks in this step
}

void Input::entering() {
    Node::entering();
    // Empties the pressed sets again, so that a press is not reported outside the steps. The
    // callback may outlive this node, hence the weak pointer.
    tree()->on_phase(Phase::after_steps, [me = Weak<Input>(this)](float) {
        if (!me) return;
        me->_pressed_keys.reset();
        me->_pressed_buttons.reset();
    });
}

void Input::set_host(InputHost* host) {
    _host = host ? host : &_memory_host;
    // The new host has not heard the mode yet, and set_mouse_mode() would return early for an
    // unchanged one.
    _host->set_mouse_mode(_mouse_mode);
}

void Input::step(float) {
    // A press waits in the _new_ sets until a step comes. With two steps in a row the first
    // reports it and the second does not; a key pressed and let go between steps is still reported
    // once.
    _pressed_keys = _new_keys;
    _pressed_buttons = _new_buttons;
    _new_keys.reset();
    _new_buttons.reset();
}

void Input::push(RawEvent event) {
    InputEvent whole;
    static_cast<RawEvent&>(whole) = std::move(event);
    _waiting.push_back(std::move(whole));
    // A listener is pushing: the loop further up the stack will reach this event, after the one
    // under way.
    if (_sharing) return;
    _sharing = true;
    // Goes by index and reads the size anew each time, because listeners may append to _waiting
    // and move its storage.
    for (size_t i = 0; i < _waiting.size(); ++i) {
        share(std::move(_waiting[i]));
        tidy_listeners();
    }
    _waiting.clear();
    _sharing = false;
}

void Input::share(InputEvent event) {
    switch (event.kind) {
    case RawEvent::Kind::window_size:
        // Keeps the last real size, so nothing divides by or lays out for an empty window.
        if (event.position.x < 1 || event.position.y < 1) return;  // minimised
        _window_size = event.position;
        _window_scale = event.scale > 0 ? event.scale : 1;
        window_resized(_window_size);
        return;
    case RawEvent::Kind::window_focus:
        _focused = event.pressed;
        if (!_focused) release_all();
        return;
    case RawEvent::Kind::quit: quit_asked(); return;
    default: break;
    }
    if (!note_physical(event)) return;
    const bool taken = offer(InputStage::early, event) || offer(InputStage::controls, event);
    if (!taken) {
        // Noted before the late stage, so a late listener that polls held() already finds this key
        // there, and taking the event does not hide it from polling.
        note_left(event);
        if (!offer(InputStage::late, event)) act_as_mouse(event);
    } else if (event.kind >= RawEvent::Kind::touch && event.kind <= RawEvent::Kind::touch_cancel && event.finger == _mouse_finger) {
        act_as_mouse(event);  // its release must not be lost
    }
}

bool Input::note_physical(InputEvent& event) {
    switch (event.kind) {
    case RawEvent::Kind::key: {
        // The place counts, the letter only when the place is unknown. note_left() must choose the
        // same way, or a release would clear another bit than the press had set.
        const size_t key = number(event.place != Key::none ? event.place : event.letter);
        if (!event.pressed) {
            // Let go while another window had the keyboard: its release was told then.
            if (!_down_keys[key]) return false;
            // Cleared before any listener is asked: held() ends even if someone takes the release.
            _keys.reset(key);
        }
        _down_keys.set(key, event.pressed);
        return true;
    }
    case RawEvent::Kind::mouse_button:
        _pointer = event.position;
        // Wheel steps have no release, so they never enter _down_buttons, where they would stay
        // for good.
        if (is_wheel(event.button)) return event.pressed;
        if (!event.pressed) {
            if (!_down_buttons[number(event.button)]) return false;
            _buttons.reset(number(event.button));
        }
        _down_buttons.set(number(event.button), event.pressed);
        if (event.pressed) note_click(event);
        return true;
    case RawEvent::Kind::mouse_move: _pointer = event.position; return true;
    case RawEvent::Kind::touch:
    case RawEvent::Kind::touch_move:
    case RawEvent::Kind::touch_cancel: return note_finger(event);
    default: return true;
    }
}

// A finger whose lifting was lost lets go before it comes down again.
bool Input::note_finger(const InputEvent& event) {
    const bool down = finger_down(event.finger), comes = event.kind == RawEvent::Kind::touch && event.pressed;
    _touch_seen = true;
    // Sends a whole touch_cancel through share() first, which clears the bit that is set again
    // below.
    if (comes && down) lift(event.finger);
    if (!comes && !down) return false;
    // Finger numbers wrap at 32, so finger 33 shares its bit with finger 1.
    if (event.kind != RawEvent::Kind::touch_move) _down_fingers.set(static_cast<size_t>(event.finger) % _down_fingers.size(), comes);
    return true;
}

void Input::lift(int finger) {
    InputEvent event;
    event.kind = RawEvent::Kind::touch_cancel;
    event.finger = finger;
    // Positions of single fingers are not kept; the last pointer position stands in.
    event.position = _pointer;
    share(std::move(event));
}

void Input::note_left(const InputEvent& event) {
    if (event.kind == RawEvent::Kind::key && event.pressed && !event.repeated) {
        const size_t key = number(event.place != Key::none ? event.place : event.letter);
        _keys.set(key);
        _new_keys.set(key);
    } else if (event.kind == RawEvent::Kind::mouse_button && event.pressed) {
        // A wheel step can be pressed() but never held().
        if (!is_wheel(event.button)) _buttons.set(number(event.button));
        _new_buttons.set(number(event.button));
    }
}

void Input::note_click(InputEvent& event) {
    const int64_t now = time_ms();
    // Measured from the previous press, not the first: presses at 0, 300 and 600 ms count 1, 2, 3,
    // and one at 1100 ms starts again at 1.
    const bool again = _last_click.button == event.button && now - _last_click.time_ms <= DOUBLE_CLICK_MS &&
        glm::distance(_last_click.at, event.position) <= DOUBLE_CLICK_REACH;
    _last_click = {event.button, event.position, now, again ? _last_click.count + 1 : 1};
    event.clicks = _last_click.count;
}

// A finger that no control wanted moves and presses as the mouse would.
void Input::act_as_mouse(const RawEvent& touch) {
    InputEvent mouse;
    mouse.from_touch = true;
    mouse.position = touch.position;
    mouse.motion = touch.motion;
    switch (touch.kind) {
    case RawEvent::Kind::touch:
        // Only one finger is the mouse at a time: a second one coming down is ignored, and so is
        // the lifting of any other.
        if (touch.pressed ? _mouse_finger >= 0 : _mouse_finger != touch.finger) return;
        _mouse_finger = touch.pressed ? touch.finger : -1;
        mouse.kind = RawEvent::Kind::mouse_button;
        mouse.button = MouseButton::left;
        mouse.pressed = touch.pressed;
        break;
    case RawEvent::Kind::touch_move:
        if (_mouse_finger != touch.finger) return;
        mouse.kind = RawEvent::Kind::mouse_move;
        break;
    case RawEvent::Kind::touch_cancel:
        if (_mouse_finger != touch.finger) return;
        _mouse_finger = -1;
        mouse.kind = RawEvent::Kind::mouse_button;
        mouse.button = MouseButton::left;
        break;
    default: return;
    }
    share(std::move(mouse));
}

void Input::release_all() {
    // Keeps the listener list fixed while events are shared here. The old value is restored
    // because share() itself calls this when the focus goes.
    const bool was_sharing = std::exchange(_sharing, true);
    for (size_t key = 0; key < _down_keys.size(); ++key) {
        if (!_down_keys[key]) continue;
        InputEvent event;
        // Only the recorded number is known, so it serves as both letter and place; kind and
        // pressed keep their defaults, a key release.
        event.place = event.letter = static_cast<Key>(key);
        share(std::move(event));
    }
    // Fingers go before buttons: lifting the mouse finger normally releases the left button too,
    // and the loop below then finds it up.
    for (size_t finger = 0; finger < _down_fingers.size(); ++finger)
        if (_down_fingers[finger]) lift(static_cast<int>(finger));
    for (size_t button = 0; button < _down_buttons.size(); ++button) {
        if (!_down_buttons[button]) continue;
        InputEvent event;
        event.kind = RawEvent::Kind::mouse_button;
        event.button = static_cast<MouseButton>(button);
        event.position = _pointer;
        share(std::move(event));
    }
    _new_keys.reset();
    _new_buttons.reset();
    _mouse_finger = -1;
    _sharing = was_sharing;
    if (!_sharing) tidy_listeners();
}

// --- listeners: those with a higher priority first, then the one that came last ---

ConnectionId Input::listen(InputStage stage, Node* owner, Listener listener, int priority) {
    // Counts up before use, so no listener gets 0, the mark of an ended one.
    const ConnectionId id = ++_last_id;
    _new_listeners.push_back(std::unique_ptr<Slot>(new Slot{id, priority, owner, stage, std::move(listener)}));
    if (!_sharing) tidy_listeners();
    return id;
}

void Input::stop_listening(ConnectionId id) {
    // Only marks the slot, since the listener may be ending itself from within its own call. One
    // that is still waiting to be added is found as well.
    for (auto* list : {&_listeners, &_new_listeners})
        for (auto& slot : *list)
            if (slot->id == id) slot->id = 0;
    _listeners_ended = true;
}

void Input::stop_listening(const Node* owner) {
    for (auto* list : {&_listeners, &_new_listeners})
        for (auto& slot : *list)
            if (slot->owner == owner) slot->id = 0;
    _listeners_ended = true;
}

bool Input::offer(InputStage stage, const InputEvent& event) {
    for (size_t i = 0; i < _listeners.size(); ++i) {
        Slot& slot = *_listeners[i];
        if (slot.stage != stage || !slot.id) continue;
        // The owner is gone. One that exists but is not running is passed over and keeps its slot.
        if (!slot.owner) {
            slot.id = 0;
            _listeners_ended = true;
        } else if (slot.owner->running() && slot.call(event)) {
            return true;
        }
    }
    return false;
}

void Input::tidy_listeners() {
    if (_listeners_ended) {
        std::erase_if(_listeners, [](const auto& slot) { return slot->id == 0; });
        _listeners_ended = false;
    }
    for (auto& slot : _new_listeners) {
        if (!slot->id) continue;
        // Goes in before the first slot of equal or lower priority. With priorities 5, 0, 0 in the
        // list, a new 0 lands right after the 5 and is asked before the older zeros.
        auto at = std::find_if(_listeners.begin(), _listeners.end(), [&](const auto& other) { return other->priority <= slot->priority; });
        _listeners.insert(at, std::move(slot));
    }
    _new_listeners.clear();
}

// --- the mouse ---

void Input::set_mouse_mode(MouseMode mode) {
    if (mode == _mouse_mode) return;
    // Stored before the host and the signal are told, so whoever reacts reads the new mode.
    _mouse_mode = mode;
    _host->set_mouse_mode(mode);
    mouse_mode_changed(mode);
}

Vec2 Input::pointer() const { return mouse_captured() ? _window_size * 0.5f : _pointer; }
