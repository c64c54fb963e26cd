/*
 * Keeps track of the control that has the keyboard's focus, hands it keys and text, and moves the
 * focus by Tab and the arrow keys. A key goes to the focused control and then up through its
 * parents; only when none of them takes it may it move the focus. Both kinds of movement choose
 * from the same list of focusable controls and end in set_focus. Listeners called on the way may
 * move the focus again or destroy controls, so pointers are checked after such calls.
 */
#include "engine/gui/containers.h"
#include "engine/gui/gui.h"

#include <algorithm>

bool Gui::typing() const { return _focused && _focused->types(); }

void Gui::set_focus(Control* control, bool by_key) {
    // A refused control leaves the present focus where it is; null passes and clears it.
    if (control && (control->_disabled || !control->shown_on_screen())) return;
    Control* before = _focused.get();
    if (_focus_shown != by_key && control) control->redraw();
    _focus_shown = by_key;
    if (before == control) return;
    _focused = control;
    // The callbacks of the old control may destroy the new one, so this is checked before the raw
    // pointer is used again.
    const Weak<Control> now = control;
    if (before) {
        before->_focused = false;
        before->redraw();
        before->on_focus(false);
        before->focus_changed(false);
    }
    if (!now || _focused != control) return focus_moved(_focused.get());  // a listener chose another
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
    for (Control* c = focused; c;) {
        const Weak<Control> alive = c;
        // A control destroyed by its own on_key counts as having used the key, since its parent
        // can't be read any more.
        if (c->on_key(event) || !alive) return true;
        c = c->_parent_control;
    }
    if (!event.pressed) return false;
    if (focus_key(event)) return true;
    // Whatever else is pressed while typing is no command, but for the keys that no text needs.
    const Key key = event.place;
    if (typing() && key == Key::escape) set_focus(nullptr);  // the way out of a field; dialogs hear it, too
    // If no control took them, W and Ctrl+W in a field are still reported as used, while F5 and
    // Alt+W are not.
    return typing() && key != Key::escape && !(key >= Key::f1 && key <= Key::f12) && !event.alt && !event.meta;
}

bool Gui::focus_key(const InputEvent& event) {
    if (event.ctrl || event.alt || event.meta) return false;
    if (event.place == Key::tab) return move_focus(event.shift ? -1 : 1);
    if (!_focused || !_focus_shown || typing()) return false;
    switch (event.place) {
    case Key::left: return move_focus_toward({-1, 0});
    case Key::right: return move_focus_toward({1, 0});
    case Key::up: return move_focus_toward({0, -1});
    case Key::down: return move_focus_toward({0, 1});
    default: return false;
    }
}

// In the order of the screen, bottom first. What fills the screen and takes the pointer hides all below it, and so does a
// layer that keeps the focus.
std::vector<Control*> Gui::focusable_controls() const {
    std::vector<Control*> found;
    const auto look = [&](auto&& self, Control& c) -> void {
        if (!c._shown) return;
        if (c._pointer_mode == PointerMode::take && c._size.x >= _size.x && c._size.y >= _size.y) found.clear();
        if (c._focusable && !c._disabled) found.push_back(&c);
        for (Control* child : c._controls) self(self, *child);
    };
    for (GuiLayer* layer : _layers) {
        if (!layer->_shown) continue;
        if (layer->_keeps_focus) found.clear();
        for (Control* root : layer->_roots) look(look, *root);
    }
    return found;
}

bool Gui::move_focus(int direction) {
    lay_out();
    const std::vector<Control*> all = focusable_controls();
    if (all.empty()) return false;
    const auto at = std::find(all.begin(), all.end(), _focused.get());
    const auto count = static_cast<int64_t>(all.size());
    // Without a focus in the list, forward begins at the first and backward at the last. Otherwise
    // it wraps: one back from index 0 of 5 gives index 4.
    const int64_t next = at == all.end() ? (direction > 0 ? 0 : count - 1) : positive_mod(at - all.begin() + direction, count);
    focus_and_show(all[next]);
    return true;
}

bool Gui::move_focus_toward(Vec2 direction) {
    const auto middle = [](const Control* c) {
        const Rect r = c->screen_rect();
        return Vec2(r.x + r.w / 2, r.y + r.h / 2);
    };
    // focus_key has made sure that something is focused; null would be read through here.
    const Vec2 from = middle(_focused.get());
    Control* best = nullptr;
    float best_way = INFINITY;
    for (Control* c : focusable_controls()) {
        const Vec2 way = middle(c) - from;
        // Going right, a control 100 ahead and 40 aside has the length 180 and loses to one
        // straight ahead at 150. One 10 ahead and 40 aside is out, as 40 > 30.
        const float along = glm::dot(way, direction), aside = std::fabs(way.x * direction.y - way.y * direction.x);
        if (c == _focused.get() || along <= 1 || aside > along * 3) continue;
        if (const float length = along + 2 * aside; length < best_way) best_way = length, best = c;
    }
    if (best) focus_and_show(best);
    return best != nullptr;
}

void Gui::focus_and_show(Control* control) {
    set_focus(control);
    bring_into_view(control);
}

void Gui::bring_into_view(const Control* control) {
    for (Control* c = control->_parent_control; c; c = c->_parent_control)
        if (auto* scroll = dynamic_cast<ScrollBox*>(c)) scroll->bring_into_view(control, 8);
}
