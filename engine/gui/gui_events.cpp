/*
 * Decides for each key, press, finger and wheel turn which control hears of it and whether the
 * game still may; true from take_event means the controls kept it. A press is matched by
 * control_at, offered from the innermost control upward and remembered in _held, so that later
 * moves and the release go to the same control wherever the pointer is. Keys start at _focused and
 * climb likewise. Handlers may delete controls or change focus and holds, so state is updated
 * before they are called, and weak pointers are checked after many of these calls.
 */
#include "engine/gui/containers.h"
#include "engine/gui/gui.h"

#include "base/time.h"
#include "engine/scene/scene_tree.h"

#include <algorithm>

namespace {

constexpr float DRAG_FROM_PX = 16;       // a finger that moved so far scrolls and presses nothing any more

// From a control up to the last one above it that the pointer can meet.
template <class Work>
void upward(Control* from, Work work) {
    for (Control* c = from; c; c = c->parent_control())
        if (c->pointer_mode() != PointerMode::ignore && !work(c)) return;
}

// Tells whether the game is kept from the pointer: one taking control on the way up is enough,
// even if the innermost merely passes it on.
bool blocks(Control* hit) {
    bool taken = false;
    upward(hit, [&](Control* c) { return !(taken = c->pointer_mode() == PointerMode::take); });
    return taken;
}

}  // namespace

// --- where things are ---

Vec2 Gui::to_control(const Control& control, Vec2 point) const {
    // The recursion runs up to the root first, so the screen point is converted from the outermost
    // control inward.
    return control.from_parent(control._parent_control ? to_control(*control._parent_control, point) : point);
}

Control* Gui::topmost(Control& c, Vec2 outer) const {
    if (!c._shown) return nullptr;
    const Vec2 point = c.from_parent(outer);
    const bool inside = Rect{0, 0, c._size.x, c._size.y}.contains(point);
    // Children of these cannot be met outside their parent, so the whole branch is skipped. A free
    // area goes on, as its children may stand beyond its edge.
    if (!inside && (c._clipping || c.is_container())) return nullptr;
    const auto among = [&](const std::vector<Control*>& children) {
        Control* hit = nullptr;
        // Last to first, the reverse of drawing: what was painted on top is met first. Children
        // come before the control itself, and one that ignores the pointer can still have children
        // that are hit.
        for (size_t i = children.size(); i-- > 0 && !hit;) hit = topmost(*children[i], point);
        return hit;
    };
    if (Control* hit = c._children_ordered ? among(c.drawn_order()) : among(c._controls)) return hit;
    return inside && c._pointer_mode != PointerMode::ignore ? &c : nullptr;
}

Control* Gui::control_at(Vec2 point) const {
    // A stale layout would match the point against old places.
    const_cast<Gui*>(this)->lay_out();
    for (size_t i = _layers.size(); i-- > 0;) {
        if (!_layers[i]->_shown) continue;
        const auto& roots = _layers[i]->_roots;
        for (size_t k = roots.size(); k-- > 0;) if (Control* hit = topmost(*roots[k], point)) return hit;
    }
    return nullptr;
}

bool Gui::send(Control& control, PointerEvent event, Vec2 point) const {
    event.at = to_control(control, point);
    event.inside = Rect{0, 0, control._size.x, control._size.y}.contains(event.at);
    return control.on_pointer(event);
}

// --- what comes in ---

bool Gui::take_event(const InputEvent& event) {
    using Kind = RawEvent::Kind;
    switch (event.kind) {
    case Kind::key: case Kind::text: case Kind::composing: return key(event);
    case Kind::touch: return event.pressed ? press(event, event.finger) : let_go(event, event.finger, false);
    case Kind::touch_move: return move(event, event.finger);
    case Kind::touch_cancel: return let_go(event, event.finger, true);
    default: break;
    }
    // A captured mouse belongs to the game, so nothing of it is offered here. Keys and fingers
    // were dealt with above and are not affected.
    if (event.from_touch || _input->mouse_captured()) return false;   // a finger was offered as such before
    switch (event.kind) {
    case Kind::mouse_move: return move(event, -1);
    case Kind::mouse_button:
        if (event.button >= MouseButton::wheel_up) return wheel(event);
        return event.pressed ? press(event, -1) : let_go(event, -1, false);
    case Kind::pointer_left:
        // With -1 here run_layout stops looking for something to hover.
        _pointer = Vec2(-1);
        hover(nullptr);
        return false;
    default: return false;
    }
}

bool Gui::press(const InputEvent& event, int finger) {
    const Vec2 point = event.position / _scale;
    const MouseButton button = finger < 0 ? event.button : MouseButton::left;
    Control* hit = control_at(point);
    if (finger < 0) {
        _pointer = point;
        hover(hit);
    }
    Hold hold{finger, button, nullptr};
    hold.start = hold.last = point;
    PointerEvent press{.kind = PointerEvent::Kind::press, .button = button, .clicks = event.clicks, .finger = finger, .shift = event.shift, .ctrl = event.ctrl};
    Weak<Control> wants_keyboard;
    bool handled = false, taken = false;
    upward(hit, [&](Control* c) {
        const Weak<Control> alive = c;
        // A disabled control swallows the press: neither its parents nor the game get it.
        if (c->_disabled) return !(taken = true);
        if (!wants_keyboard && c->_focusable && c->focus_on_press()) wants_keyboard = c;
        handled = send(*c, press, point);
        if (!alive) return !(taken = true);
        // The first control that handles the press, takes it or has click listeners will hear the
        // rest. One that merely passes the pointer can thus be clicked while the press climbs on;
        // if nobody above takes it, hold.taken stays false and the game hears of it as well.
        if (!hold.control && (handled || c->_pointer_mode == PointerMode::take || c->clicked.has_listeners())) hold.control = c;
        taken = handled || c->_pointer_mode == PointerMode::take;
        return !taken;
    });
    hold.taken = taken;
    // Focus moves after the press was sent. It comes by pointer, so no frame is shown, except
    // around a text field.
    if (wants_keyboard) set_focus(wants_keyboard.get(), false);
    else if (typing() && !handled) set_focus(nullptr);               // beside the field; a button next to it leaves it alone
    if (hold.control) _held.push_back(std::move(hold));
    return taken;
}

bool Gui::move(const InputEvent& event, int finger) {
    const Vec2 point = event.position / _scale;
    PointerEvent move{.kind = PointerEvent::Kind::move, .motion = event.motion / _scale, .finger = finger, .shift = event.shift, .ctrl = event.ctrl};
    if (finger < 0) _pointer = point;
    bool held = false, taken = false;
    // By index, and with the size read anew each time, because a handler may add or remove holds.
    // Several mouse buttons can be held at once, and each one's control hears of the move.
    for (size_t i = 0; i < _held.size(); ++i) {
        if (_held[i].finger != finger) continue;
        held = true;
        taken |= _held[i].taken;
        if (finger >= 0 && scroll_by_finger(_held[i], point)) continue;
        if (Control* control = _held[i].control.get()) send(*control, move, point);
    }
    if (held || finger >= 0) return taken;
    Control* hit = control_at(point);
    hover(hit);
    if (hit && !hit->_disabled) send(*hit, move, point);
    return blocks(hit);
}

bool Gui::let_go(const InputEvent& event, int finger, bool cancelled) {
    const Vec2 point = event.position / _scale;
    const MouseButton button = finger < 0 ? event.button : MouseButton::left;
    const auto found = std::find_if(_held.begin(), _held.end(), [&](const Hold& h) { return h.finger == finger && h.button == button; });
    if (found == _held.end()) return false;
    Hold hold = std::move(*found);
    // Taken out of the list before anybody is told, so that a handler which cancels or presses
    // something does not meet this hold again.
    _held.erase(found);
    if (hold.scroll) {
        // A finger that rested for more than 80 ms before lifting leaves the content where it is.
        // Otherwise it glides on, against the sign of the finger's speed, as scrolling does.
        const bool resting = time_us() - hold.moved_us > 80'000;
        hold.scroll->fling(resting ? Vec2(0) : -hold.speed);
        return hold.taken;
    }
    if (!hold.control) return hold.taken;
    if (cancelled) {
        cancel(hold);
        return hold.taken;
    }
    const bool inside = Rect{0, 0, hold.control->_size.x, hold.control->_size.y}.contains(to_control(*hold.control, point));
    send(*hold.control, {.kind = PointerEvent::Kind::release, .button = button, .finger = finger, .shift = event.shift, .ctrl = event.ctrl}, point);
    // The release is sent even outside the control, but a click needs the pointer inside: pressing
    // a button and sliding off it does nothing. The weak pointer is tested again since the release
    // may have deleted the control.
    if (hold.control && inside && button == MouseButton::left && !hold.control->_disabled) hold.control->clicked();
    if (finger < 0) hover(control_at(point));
    return hold.taken;
}

void Gui::cancel(Hold& hold) {
    // The control is taken out of the hold before it hears of this, so a second cancel from within
    // its handler does nothing. The hold stays listed without it, and the rest of the gesture is
    // still kept from the game if the press was.
    if (Control* control = std::exchange(hold.control, nullptr).get()) control->on_pointer({.kind = PointerEvent::Kind::cancel, .button = hold.button, .finger = hold.finger});
}

bool Gui::scroll_by_finger(Hold& hold, Vec2 point) {
    if (!hold.scroll) {
        const Vec2 way = point - hold.start;
        // The way is in units, the limit in pixels: at a scale of 2 a finger must travel 8 units
        // before it scrolls.
        if (glm::length(way) * _scale < DRAG_FROM_PX) return false;
        for (Control* c = hold.control.get(); c; c = c->_parent_control) {
            if (c->keeps_drag(way)) return false;
            auto* scroll = dynamic_cast<ScrollBox*>(c);
            // The innermost box that can still move this way wins; a list at its end leaves the
            // finger to a box around it.
            if (!scroll || !scroll->can_scroll(-way)) continue;
            cancel(hold);
            hold.scroll = scroll;
            // Starting from here, not from the press, spares the content a jump by the way already
            // made.
            hold.last = point;
            hold.moved_us = time_us();
            return true;
        }
        return false;
    }
    const int64_t now = time_us();
    const Vec2 by = point - hold.last;
    hold.scroll->scroll_by(-by);
    // Each move counts for 0.4 of the speed, which smooths out uneven events. From rest, 10 units
    // in 10 ms are 1000 units a second and give 400; the same again gives 640. The floor of 4 ms
    // keeps two events at nearly the same time from dividing by almost nothing.
    hold.speed = glm::mix(hold.speed, by / std::max(0.004f, (now - hold.moved_us) / 1e6f), 0.4f);
    hold.moved_us = now;
    hold.last = point;
    return true;
}

bool Gui::wheel(const InputEvent& event) {
    const Vec2 point = event.position / _scale;
    PointerEvent turn{.kind = PointerEvent::Kind::wheel, .button = event.button, .shift = event.shift, .ctrl = event.ctrl};
    switch (event.button) {
    case MouseButton::wheel_up: turn.steps.y = -event.steps; break;
    case MouseButton::wheel_down: turn.steps.y = event.steps; break;
    case MouseButton::wheel_left: turn.steps.x = -event.steps; break;
    default: turn.steps.x = event.steps; break;
    }
    bool taken = false;
    upward(control_at(point), [&](Control* c) {
        const PointerMode mode = c->_pointer_mode;
        // A turn that a control does not use climbs to the next, so a scroll box further out may
        // get it. A taking control ends the climb even when disabled or when it did nothing.
        taken = (!c->_disabled && send(*c, turn, point)) || mode == PointerMode::take;
        return !taken;
    });
    return taken;
}

// --- hovering ---

void Gui::hover(Control* control) {
    Control* before = _hovered.get();
    if (control == before) return;
    _hovered = control;
    // Gathered in full before anybody is told, since hover_changed may delete controls or alter
    // the tree. Going from one button to another in the same panel lists the first as left and the
    // second as entered; the panel stays hovered and hears nothing.
    std::vector<std::pair<Weak<Control>, bool>> changed;
    for (Control* c = before; c; c = c->_parent_control)
        if (c->_hovered && !(control && (control == c || control->is_below(c)))) changed.emplace_back(c, false);
    upward(control, [&](Control* c) {
        if (!c->_hovered) changed.emplace_back(c, true);
        return true;
    });
    for (auto& [c, on] : changed) {
        if (!c) continue;
        const ControlState looked = c->state();
        c->_hovered = on;
        if (c->state() != looked) c->redraw();
        c->hover_changed(on);
    }
    update_pointer_shape();
}

void Gui::update_pointer_shape() {
    PointerShape shape = PointerShape::arrow;
    // The innermost control with a shape other than the arrow decides. A disabled one counts as an
    // arrow, so its parents are asked next.
    for (Control* c = _hovered.get(); c && shape == PointerShape::arrow; c = c->_parent_control) shape = c->_disabled ? PointerShape::arrow : c->_pointer_shape;
    if (shape == _shape || !_input) return;
    _shape = shape;
    _input->host().set_pointer_shape(shape);
}

// --- those that go ---

void Gui::control_left(Control* control) {
    if (_focused == control) set_focus(nullptr);
    if (_hovered == control) _hovered = control->_parent_control;
    for (size_t i = 0; i < _held.size(); ++i) if (_held[i].control == control) cancel(_held[i]);
}

void Gui::forget_hidden() {
    if (_focused && (_focused->_disabled || !_focused->shown_on_screen())) set_focus(nullptr);
    for (size_t i = 0; i < _held.size(); ++i) {
        Control* control = _held[i].control.get();
        if (control && (control->_disabled || !control->shown_on_screen())) cancel(_held[i]);
    }
}

// --- keyboard ---

bool Gui::typing() const { return _focused && _focused->types(); }

void Gui::set_focus(Control* control, bool by_key) {
    // A control that is disabled or out of sight is refused, and the focus stays where it was.
    if (control && (control->_disabled || !control->shown_on_screen())) return;
    Control* before = _focused.get();
    // Needed when the control already has the focus: after a press by pointer and then Tab only
    // the frame changes, and the return below would skip the redraw.
    if (_focus_shown != by_key && control) control->redraw();
    _focus_shown = by_key;
    if (before == control) return;
    _focused = control;
    const Weak<Control> now = control;
    if (before) {
        before->_focused = false;
        before->redraw();
        before->on_focus(false);
        before->focus_changed(false);
    }
    if (!now || _focused != control) return focus_moved(_focused.get());   // a listener chose another
    control->_focused = true;
    control->redraw();
    control->on_focus(true);
    control->focus_changed(true);
    focus_moved(_focused.get());
}

bool Gui::key(const InputEvent& event) {
    Control* focused = _focused.get();
    if (event.kind != RawEvent::Kind::key) {
        if (!typing()) return false;
        if (event.kind == RawEvent::Kind::text) focused->on_text(event.text);
        else focused->on_composing(event.text);
        return true;
    }
    if (_input->mouse_captured() && !typing()) return false;
    // Asked before the handlers run, because one of them may end the typing with this very key.
    const bool was_typing = typing();
    for (Control* c = focused; c;) {
        const Weak<Control> alive = c;
        if (c->on_key(event) || !alive) return true;
        c = c->_parent_control;
    }
    if (!event.pressed) return false;
    if (focus_key(event)) return true;
    // Whatever else is pressed while typing is no command, but for the keys that no text needs.
    const Key key = event.place;
    // A letter that the field's on_key did not use is still kept from the game, as its text
    // follows in an event of its own. Escape, F1 to F12 and whatever is pressed with Alt or Meta
    // go on.
    return was_typing && key != Key::escape && !(key >= Key::f1 && key <= Key::f12) && !event.alt && !event.meta;
}

bool Gui::focus_key(const InputEvent& event) {
    if (event.ctrl || event.alt || event.meta) return false;
    if (event.place == Key::tab) return move_focus(event.shift ? -1 : 1);
    // Arrows move the focus only while its frame is shown, so after a press by the pointer they
    // are left to others. Tab works without any focus.
    if (!_focused || !_focus_shown || typing()) return false;
    switch (event.place) {
    case Key::left: return move_focus_toward({-1, 0});
    case Key::right: return move_focus_toward({1, 0});
    case Key::up: return move_focus_toward({0, -1});
    case Key::down: return move_focus_toward({0, 1});
    default: return false;
    }
}

// In the order of the screen, bottom first. What fills the screen and takes the pointer hides all below it.
std::vector<Control*> Gui::focusable_controls() const {
    std::vector<Control*> found;
    const auto look = [&](auto&& self, Control& c) -> void {
        if (!c._shown) return;
        // Cleared before the control itself is looked at, so a window that fills the screen can
        // take focus, and so can its children.
        if (c._pointer_mode == PointerMode::take && c._size.x >= _size.x && c._size.y >= _size.y) found.clear();
        if (c._focusable && !c._disabled) found.push_back(&c);
        for (Control* child : c._controls) self(self, *child);
    };
    for (GuiLayer* layer : _layers)
        if (layer->_shown) for (Control* root : layer->_roots) look(look, *root);
    return found;
}

bool Gui::move_focus(int direction) {
    lay_out();
    const std::vector<Control*> all = focusable_controls();
    if (all.empty()) return false;
    const auto at = std::find(all.begin(), all.end(), _focused.get());
    const auto count = static_cast<int64_t>(all.size());
    // Wraps at both ends: from the first of three, going back gives -1, which becomes 2, the last.
    // If the focused control is not in the list, forward starts at the first and backward at the
    // last.
    const int64_t next = at == all.end() ? (direction > 0 ? 0 : count - 1) : positive_mod(at - all.begin() + direction, count);
    focus_and_show(all[next]);
    return true;
}

bool Gui::move_focus_toward(Vec2 direction) {
    const auto middle = [](const Control* c) { const Rect r = c->screen_rect(); return Vec2(r.x + r.w / 2, r.y + r.h / 2); };
    const Vec2 from = middle(_focused.get());
    Control* best = nullptr;
    float best_way = INFINITY;
    for (Control* c : focusable_controls()) {
        const Vec2 way = middle(c) - from;
        const float along = glm::dot(way, direction), aside = std::fabs(way.x * direction.y - way.y * direction.x);
        if (c == _focused.get() || along <= 1 || aside > along * 3) continue;
        // Being aside costs double. Going right, a control 100 along and 20 aside counts 140 and
        // loses to one 130 straight ahead. Those behind, level, or more than three times as far
        // aside as along were dropped above. The caller makes sure that something is focused.
        if (const float length = along + 2 * aside; length < best_way) best_way = length, best = c;
    }
    if (best) focus_and_show(best);
    return best != nullptr;
}

void Gui::focus_and_show(Control* control) {
    set_focus(control);
    // Goes through all boxes from the inside out, as a box that shows the control may itself be
    // scrolled out of sight in another.
    for (Control* c = control->_parent_control; c; c = c->_parent_control)
        if (auto* scroll = dynamic_cast<ScrollBox*>(c)) scroll->bring_into_view(control, 8);
}
