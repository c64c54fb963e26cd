/*
 * Turns mouse and finger events into presses, clicks, scrolling, carried items and hovering.
 * take_event sorts the events; control_at finds the topmost control below a point, and a press or
 * a turn of the wheel goes from there up through the parents until one takes it. A press that
 * finds a control stores a Hold, and later moves and the release of the same finger go to that
 * control, wherever the pointer is by then. Handlers may destroy or hide controls at any of these
 * steps, so pointers are tested again after such calls. Events come in pixels and are divided by
 * _scale before they are compared with controls.
 */
#include "engine/gui/containers.h"
#include "engine/gui/gui.h"
#include "engine/gui/shapes.h"

#include "base/time.h"
#include "engine/scene/scene_tree.h"

#include <algorithm>

namespace {

constexpr float DRAG_FROM_PX = 16;  // a finger that moved so far scrolls and presses nothing any more
constexpr float ITEM_FROM_PX = 8, CARRIED = 44;

// From a control up to the last one above it that the pointer can meet.
template <class Work> void upward(Control* from, Work work) {
    // The work returns true to go on and false to stop. It must return false once it has destroyed
    // c, as the loop reads the parent from it.
    for (Control* c = from; c; c = c->parent_control())
        if (c->pointer_mode() != PointerMode::ignore && !work(c)) return;
}

// A hit whose parents all let the pointer through blocks nothing, and neither does null.
bool blocks(Control* hit) {
    bool taken = false;
    upward(hit, [&](Control* c) { return !(taken = c->pointer_mode() == PointerMode::take); });
    return taken;
}

}  // namespace

// --- where things are ---

Vec2 Gui::to_control(const Control& control, Vec2 point) const {
    // The recursion reaches the root first, because each from_parent needs a point in the
    // coordinates of its parent.
    return control.from_parent(control._parent_control ? to_control(*control._parent_control, point) : point);
}

Control* Gui::topmost(Control& c, Vec2 outer) const {
    if (!c._shown) return nullptr;
    const Vec2 point = c.from_parent(outer);
    const bool inside = Rect{0, 0, c._size.x, c._size.y}.contains(point);
    // Children may stick out of a control that neither clips nor is a container, so a point
    // outside of it can still meet one of them.
    if (!inside && (c._clipping || c.is_container())) return nullptr;
    const auto among = [&](const std::vector<Control*>& children) {
        Control* hit = nullptr;
        // Backwards, since the last child lies on top; the children are asked before the control
        // itself for the same reason.
        for (size_t i = children.size(); i-- > 0 && !hit;) hit = topmost(*children[i], point);
        return hit;
    };
    if (Control* hit = c._children_ordered ? among(c.drawn_order()) : among(c._controls)) return hit;
    return inside && c._pointer_mode != PointerMode::ignore ? &c : nullptr;
}

Control* Gui::control_at(Vec2 point) const {
    const_cast<Gui*>(this)->lay_out();
    for (size_t i = _layers.size(); i-- > 0;) {
        if (!_layers[i]->_shown) continue;
        const auto& roots = _layers[i]->_roots;
        for (size_t k = roots.size(); k-- > 0;)
            if (Control* hit = topmost(*roots[k], point)) return hit;
    }
    return nullptr;
}

InputHost::TypingPlace Gui::typing_place(Vec2 pixel) const {
    const Control* hit = control_at(pixel / _scale);
    if (!hit || hit->_disabled || hit->keyboard() == KeyboardKind::none) return {};
    const Rect at = hit->screen_rect();
    return {hit->keyboard(), {at.x * _scale, at.y * _scale, at.w * _scale, at.h * _scale}};
}

bool Gui::pointer_taken() const { return blocks(_hovered.get()); }

bool Gui::send(Control& control, PointerEvent event, Vec2 point) const {
    event.at = to_control(control, point);
    event.inside = Rect{0, 0, control._size.x, control._size.y}.contains(event.at);
    // The handler in _hands comes before the control's own on_pointer. If it destroyed the
    // control, the event counts as handled and on_pointer is not called.
    if (control._hands && control._hands->handler) {
        const Weak<Control> alive = &control;
        if (control._hands->handler(event) || !alive) return true;
    }
    return control.on_pointer(event);
}

// --- what comes in ---

bool Gui::take_event(const InputEvent& event) {
    using Kind = RawEvent::Kind;
    switch (event.kind) {
    case Kind::key:
    case Kind::text:
    case Kind::composing: return key(event);
    case Kind::touch: return event.pressed ? press(event, event.finger) : let_go(event, event.finger, false);
    case Kind::touch_move: return move(event, event.finger);
    case Kind::touch_cancel: return let_go(event, event.finger, true);
    default: break;
    }
    if (event.from_touch || _input->mouse_captured()) return false;  // a finger was offered as such before
    switch (event.kind) {
    case Kind::mouse_move: return move(event, -1);
    case Kind::mouse_button:
        // The wheel's directions come as buttons and must stay the last values of MouseButton:
        // whatever follows wheel_up is treated as a turn and never becomes a Hold.
        if (event.button >= MouseButton::wheel_up) return wheel(event);
        return event.pressed ? press(event, -1) : let_go(event, -1, false);
    case Kind::pointer_left:
        _pointer = Vec2(-1);
        hover(nullptr);
        return false;
    default: return false;
    }
}

// The second of two quick clicks or taps, where the first has closed its window: it was not meant for what lies there now.
bool Gui::is_late(Vec2 point, bool by_finger) {
    constexpr int64_t DOUBLE_MS = 400;
    const float reach = by_finger ? 24 : 6;
    // Each press uses up the record, so one press can swallow no more than the next.
    const Pressed before = std::exchange(_pressed, {});
    if (time_ms() - before.ms > DOUBLE_MS || glm::distance(point, before.at) > reach) return false;
    // note_press stores either a layer or a control, so what is no layer can be cast to Control.
    // Null means that it has been destroyed, which makes the press late as well.
    if (const auto* layer = dynamic_cast<const GuiLayer*>(before.in.get())) return !layer->_gui || !layer->_shown;
    const auto* list = static_cast<const Control*>(before.in.get());
    return !list || !list->shown_on_screen();
}

void Gui::note_press(Control* hit, Vec2 point) {
    while (hit->_parent_control) hit = hit->_parent_control;
    // Of the popups, the single root is remembered and not their layer: the layer may stay shown
    // when one popup closes, and the second click would not be seen as late.
    auto* layer = hit->above<GuiLayer>();
    _pressed = {layer && layer != _popups ? static_cast<Node*>(layer) : hit, point, time_ms()};
}

bool Gui::press(const InputEvent& event, int finger) {
    const Vec2 point = event.position / _scale;
    const MouseButton button = finger < 0 ? event.button : MouseButton::left;
    if (is_late(point, finger >= 0)) {
        _held.push_back({.finger = finger, .button = button});  // its release goes nowhere, too
        return true;
    }
    Control* hit = control_at(point);
    if (blocks(hit)) note_press(hit, point);
    // The control keeps the focus but no longer shows it, which also stops the arrow keys from
    // moving it.
    if (_focused && std::exchange(_focus_shown, false)) _focused->redraw();
    if (finger < 0) {
        _pointer = point;
        hover(hit);
    }
    Hold hold{finger, button, nullptr};
    hold.start = hold.last = point;
    hold.hit = hit;
    // A finger begins undecided; scroll_by_finger settles whether its way belongs to the control
    // or to something else.
    if (finger >= 0) hold.swipe = Swipe::none;
    end_tooltip();
    PointerEvent press{.kind = PointerEvent::Kind::press,
                       .button = button,
                       .clicks = event.clicks,
                       .finger = finger,
                       .swipe = hold.swipe,
                       .shift = event.shift,
                       .ctrl = event.ctrl};
    Weak<Control> wants_keyboard;
    bool handled = false, taken = false;
    upward(hit, [&](Control* c) {
        const Weak<Control> alive = c;
        // A disabled control swallows the press, so nothing around or behind it reacts instead.
        if (c->_disabled) return !(taken = true);
        if (!wants_keyboard && c->_focusable && c->focus_on_press()) wants_keyboard = c;
        handled = send(*c, press, point);
        if (!alive) return !(taken = true);
        // The innermost control that handles the press, takes the pointer or has click listeners
        // gets the moves and the release. Listeners alone don't end the way up, so a parent can
        // still handle the press or mark it as taken.
        if (!hold.control && (handled || c->_pointer_mode == PointerMode::take || c->clicked.has_listeners())) hold.control = c;
        taken = handled || c->_pointer_mode == PointerMode::take;
        return !taken;
    });
    hold.taken = taken;
    // A finger may be about to scroll, so its focus waits for the release; the mouse sets it at
    // once.
    if (wants_keyboard && finger >= 0 && hold.control) hold.wants_keyboard = wants_keyboard;
    else if (wants_keyboard) set_focus(wants_keyboard.get(), false);
    else if (typing() && !handled) set_focus(nullptr);  // beside the field; a button next to it leaves it alone
    if (hold.control) _held.push_back(std::move(hold));
    return taken;
}

bool Gui::move(const InputEvent& event, int finger) {
    const Vec2 point = event.position / _scale;
    PointerEvent move{
        .kind = PointerEvent::Kind::move, .motion = event.motion / _scale, .finger = finger, .shift = event.shift, .ctrl = event.ctrl};
    if (finger < 0) _pointer = point;
    bool held = false, taken = false;
    // Counted by index with the size read anew, as a handler may change _held. The mouse can have
    // several entries, one for each button held.
    for (size_t i = 0; i < _held.size(); ++i) {
        if (_held[i].finger != finger) continue;
        held = true;
        taken |= _held[i].taken;
        if (finger >= 0 && scroll_by_finger(_held[i], point)) continue;
        if (drag_item(_held[i], point)) continue;
        move.swipe = _held[i].swipe;
        if (Control* control = _held[i].control.get()) send(*control, move, point);
    }
    // Only the mouse hovers; a finger that holds nothing has no more to do here.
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
    // Taken out before anything is called, as handlers may change _held. control_left no longer
    // finds this Hold, hence the tests of its control after set_focus and after send.
    Hold hold = std::move(*found);
    _held.erase(found);
    if (hold.scroll) {
        // Only moves update the speed, so a finger that stopped for more than 120 ms would
        // otherwise fling with the speed it had before.
        const bool resting = time_us() - hold.moved_us > 120'000;
        hold.scroll->fling(resting ? Vec2(0) : -hold.speed);
        return hold.taken;
    }
    if (hold.item.kind) {
        if (_carried) _carried->free();
        if (!cancelled) drop_item(hold.item, point);
        return true;
    }
    if (!hold.control) return hold.taken;
    if (cancelled) {
        cancel(hold);
        return hold.taken;
    }
    // Measured before set_focus and the release are sent, since both may move or destroy the
    // control.
    const bool inside = Rect{0, 0, hold.control->_size.x, hold.control->_size.y}.contains(to_control(*hold.control, point));
    if (hold.wants_keyboard && hold.swipe != Swipe::other) set_focus(hold.wants_keyboard.get(), false);
    if (!hold.control) return hold.taken;
    send(*hold.control,
         {.kind = PointerEvent::Kind::release,
          .button = button,
          .finger = finger,
          .swipe = hold.swipe,
          .shift = event.shift,
          .ctrl = event.ctrl},
         point);
    // The release comes before the click, and its handler can still prevent the click by disabling
    // or destroying the control.
    if (hold.control && inside && button == MouseButton::left && !hold.control->_disabled) hold.control->clicked();
    // The click may have opened or closed something below a mouse that has not moved.
    if (finger < 0) hover(control_at(point));
    return hold.taken;
}

void Gui::cancel(Hold& hold) {
    // Cleared before the control is told, so a nested call for the same Hold can't tell it twice.
    Control* control = std::exchange(hold.control, nullptr).get();
    if (control) control->on_pointer({.kind = PointerEvent::Kind::cancel, .button = hold.button, .finger = hold.finger});
}

bool Gui::scroll_by_finger(Hold& hold, Vec2 point) {
    if (!hold.scroll) {
        const Vec2 way = point - hold.start;
        // The way is in gui units and the limit in pixels: at a scale of 2, a way of 8 units
        // reaches the 16.
        if (hold.swipe == Swipe::own || glm::length(way) * _scale < DRAG_FROM_PX) return false;
        hold.swipe = Swipe::other;
        // From the inside out, the first control that keeps the drag or can scroll this way
        // decides. Own is final; if nobody is found, the next move asks again.
        for (Control* c = hold.hit.get(); c; c = c->_parent_control) {
            if (c->keeps_drag(way)) {
                hold.swipe = Swipe::own;
                return false;
            }
            auto* scroll = dynamic_cast<ScrollBox*>(c);
            if (!scroll || !scroll->can_scroll(-way)) continue;
            cancel(hold);
            hold.scroll = scroll;
            // Scrolling starts from here, so the content doesn't jump by the way it took to tell a
            // drag from a tap.
            hold.last = point;
            hold.moved_us = time_us();
            return true;
        }
        return false;
    }
    const int64_t now = time_us();
    const Vec2 by = point - hold.last;
    hold.scroll->scroll_by(-by);
    // Smoothed units per second: with 10 units every 10 ms the speed goes from 0 to 400, then 640,
    // towards 1000. Counting at least 4 ms avoids a division by zero when two moves come at once.
    hold.speed = glm::mix(hold.speed, by / std::max(0.004f, (now - hold.moved_us) / 1e6f), 0.4f);
    hold.moved_us = now;
    hold.last = point;
    return true;
}

// A record leaves its control once the pointer has moved a little; the control's own press is over then.
bool Gui::drag_item(Hold& hold, Vec2 point) {
    if (!hold.item.kind) {
        if (hold.button != MouseButton::left || glm::distance(point, hold.start) * _scale < ITEM_FROM_PX) return false;
        // The control that offers the item may lie above the pressed one.
        Control* from = hold.control.get();
        while (from && !(from->_hands && from->_hands->drag)) from = from->_parent_control;
        if (!from) return false;
        hold.item = from->_hands->drag();
        // Without a kind there is nothing to carry: the press goes on, and the next move asks
        // again.
        if (!hold.item.kind) return false;
        cancel(hold);
        if (hold.item.picture) {
            auto* picture = _popups->add<Picture>(hold.item.picture);
            picture->set_opacity(0.8f);
            _carried = picture;
        }
    }
    if (_carried) _carried->place({point.x - CARRIED / 2, point.y - CARRIED / 2, CARRIED, CARRIED});
    return true;
}

void Gui::drop_item(const DragItem& item, Vec2 point) {
    upward(control_at(point), [&](Control* c) {
        // Whoever refuses the item leaves it to those above. If none accepts it, nothing is
        // called.
        if (c->_disabled || !c->_hands || !c->_hands->accepts || !c->_hands->accepts(item)) return true;
        if (c->_hands->dropped) c->_hands->dropped(item);
        return false;
    });
}

bool Gui::wheel(const InputEvent& event) {
    const Vec2 point = event.position / _scale;
    PointerEvent turn{.kind = PointerEvent::Kind::wheel, .button = event.button, .shift = event.shift, .ctrl = event.ctrl};
    switch (event.button) {
    // The button carries the direction and steps the amount, so up and left get the minus sign.
    case MouseButton::wheel_up: turn.steps.y = -event.steps; break;
    case MouseButton::wheel_down: turn.steps.y = event.steps; break;
    case MouseButton::wheel_left: turn.steps.x = -event.steps; break;
    default: turn.steps.x = event.steps; break;
    }
    // What lies below the pointer may do without it: then it is for whatever scrolls around it, but never for the world behind.
    bool taken = false, covered = false;
    upward(control_at(point), [&](Control* c) {
        covered = covered || c->_pointer_mode == PointerMode::take;
        taken = !c->_disabled && send(*c, turn, point);
        return !taken;
    });
    return taken || covered;
}

// --- hovering ---

void Gui::hover(Control* control) {
    Control* before = _hovered.get();
    if (control == before) return;
    _hovered = control;
    // Collected first and told afterwards, since hover_changed may destroy controls. Parents that
    // old and new share stay hovered: between two buttons in one box only the buttons change.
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

void Gui::set_open_shape(PointerShape shape) {
    _open_shape = shape;
    update_pointer_shape();
}

void Gui::update_pointer_shape() {
    PointerShape shape = pointer_taken() ? PointerShape::arrow : _open_shape;
    // The first shape other than the arrow wins, from the inside out. Where nothing takes the
    // pointer, _open_shape goes before the shapes of the controls.
    for (Control* c = _hovered.get(); c && shape == PointerShape::arrow; c = c->_parent_control)
        shape = c->_disabled ? PointerShape::arrow : c->_pointer_shape;
    if (shape == _shape || !_input) return;
    _shape = shape;
    _input->host().set_pointer_shape(shape);
}

// --- those that go ---

void Gui::control_left(Control* control) {
    if (_focused == control) set_focus(nullptr);
    // The parents are still marked as hovered; starting from the parent, the next hover can clear
    // them.
    if (_hovered == control) _hovered = control->_parent_control;
    for (size_t i = 0; i < _held.size(); ++i)
        if (_held[i].control == control) cancel(_held[i]);
}

void Gui::forget_hidden() {
    if (_focused && (_focused->_disabled || !_focused->shown_on_screen())) set_focus(nullptr);
    for (size_t i = 0; i < _held.size(); ++i) {
        Control* control = _held[i].control.get();
        // The Hold stays without its control, so the release makes no click but still returns what
        // the press did.
        if (control && (control->_disabled || !control->shown_on_screen())) cancel(_held[i]);
    }
}
