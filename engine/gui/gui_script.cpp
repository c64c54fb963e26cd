/*
 * Works the gui the way a user does: it finds controls by name or by what they say, presses,
 * types, scrolls and drags, and reads the screen as text. Most actions look for their control with
 * find, which also scrolls it into view, then take the middle of its rectangle and push raw events
 * into the gui's input through send. Points are in gui units until send scales them to pixels. An
 * action that can't be done calls fail or returns false, and the searches pass over hidden
 * controls with all that is in them.
 */
#include "engine/gui/gui_script.h"

#include "engine/gui/choices.h"
#include "engine/gui/containers.h"
#include "engine/gui/text_field.h"
#include "engine/scene/scene_tree.h"

#include <algorithm>

namespace {

bool named(const Control& control, std::string_view wanted) {
    const Node* node = &control;
    for (size_t end = wanted.size(); node;) {
        // Parts are matched from the last to the first while going up the tree. For "Login/user",
        // end is 10 and the slash at 5, so "user" must be the control's own name; then end is 5
        // and "Login" may be any node above.
        const size_t slash = wanted.rfind('/', end ? end - 1 : 0);
        const size_t begin = slash == std::string_view::npos || slash >= end ? 0 : slash + 1;
        const std::string_view part = wanted.substr(begin, end - begin);
        // An empty part matches nothing, so an empty path finds no control by name.
        if (part.empty() || node->name() != part) {
            // Names between two parts may be left out: "Login/user" finds Login/Rows/user.
            if (node == &control) return false;
            node = node->parent();
            continue;
        }
        if (begin == 0) return true;
        end = begin - 1;
        node = node->parent();
    }
    return false;
}

template <class Work> void each_shown(const std::vector<Node*>& roots, Work work) {
    const auto walk = [&](auto&& self, Control* c) -> void {
        if (!c->shown()) return;
        work(c);
        for (Control* child : c->controls()) self(self, child);
    };
    // Every node passed in must be a Control, as the cast doesn't check it. Roots are asked for
    // shown_on_screen because something above them may be hidden; further down, shown is enough.
    for (Node* root : roots)
        if (auto* control = static_cast<Control*>(root); control->shown_on_screen()) walk(walk, control);
}

Vec2 middle(const Rect& r) { return {r.x + r.w / 2, r.y + r.h / 2}; }

}  // namespace

std::vector<Control*> GuiScript::find_all(std::string_view wanted) {
    _gui.lay_out();
    std::vector<Control*> by_name, by_text;
    each_shown(_gui.tree()->group(id("gui_roots")), [&](Control* c) {
        if (named(*c, wanted)) by_name.push_back(c);
        else if (const std::string text = c->spoken(); !text.empty() && text == wanted) by_text.push_back(c);
    });
    // What controls say counts only when no name fits, and it must be equal as a whole.
    return by_name.empty() ? by_text : by_name;
}

// The last one lies on top of the others; but whoever presses "Jeans" means the button, not the heading that says so, too.
Control* GuiScript::find(std::string_view wanted) {
    const std::vector<Control*> all = find_all(wanted);
    if (all.empty()) {
        fail("nothing on the screen is called or says \"" + std::string(wanted) + "\"");
        return nullptr;
    }
    Control* found = all.back();
    for (Control* c : all) {
        bring_into_view(c);
        // With a button "Jeans" before a heading "Jeans", found starts as the heading, the button
        // replaces it because it answers, and the heading can't win it back. Among equals the
        // later one wins.
        if (reachable(c) && (answers(c) || !answers(found))) found = c;
    }
    // Showing the later candidates may have scrolled the chosen one away again.
    bring_into_view(found);
    return found;
}

void GuiScript::bring_into_view(Control* control) {
    for (Control* c = control->parent_control(); c; c = c->parent_control())
        if (auto* scroll = dynamic_cast<ScrollBox*>(c)) scroll->bring_into_view(control);
}

bool GuiScript::on_screen(const Control* control) const {
    return !control->screen_rect().intersection({0, 0, _gui.size().x, _gui.size().y}).empty();
}

bool GuiScript::reachable(Control* control) {
    Control* hit = _gui.control_at(middle(control->screen_rect()));
    // The middle may meet a child, such as a picture in a button, or a parent if the control
    // itself lets the pointer through. Both count.
    return hit && (hit == control || hit->is_below(control) || control->is_below(hit));
}

bool GuiScript::answers(const Control* control) const {
    // Asks whatever takes the pointer there, so a text that lets it through to its button answers,
    // too.
    const Control* hit = _gui.control_at(middle(control->screen_rect()));
    return hit && (dynamic_cast<const Button*>(hit) || hit->clicked.has_listeners());
}

void GuiScript::send(RawEvent event) {
    event.position *= _gui.scale();
    event.motion *= _gui.scale();
    _gui.input()->push(std::move(event));
    // The event may have moved things, and the next step reads their rectangles.
    _gui.lay_out();
}

void GuiScript::move_to(Vec2 point) { send({.kind = RawEvent::Kind::mouse_move, .position = point}); }

void GuiScript::press_at(Vec2 point, MouseButton button) {
    if (_by_finger) {
        send({.kind = RawEvent::Kind::touch, .pressed = true, .finger = 1, .position = point});
        // A finger has no hovering before it and no choice of button: the gui treats a touch as
        // the left one.
        return send({.kind = RawEvent::Kind::touch, .finger = 1, .position = point});
    }
    move_to(point);
    send({.kind = RawEvent::Kind::mouse_button, .pressed = true, .button = button, .position = point});
    send({.kind = RawEvent::Kind::mouse_button, .button = button, .position = point});
}

bool GuiScript::press(Control* control, MouseButton button) {
    if (!control) return false;
    const std::string what = "\"" + (control->name().empty() ? control->spoken() : control->name()) + "\"";
    if (control->disabled()) return fail(what + " is disabled");
    // find also returns controls that are covered, and a press there would land on whatever lies
    // on top.
    if (!reachable(control)) {
        Control* hit = _gui.control_at(middle(control->screen_rect()));
        return fail(what + (hit ? " is covered by \"" + hit->name() + "\"" : " does not take the pointer or lies off the screen"));
    }
    press_at(middle(control->screen_rect()), button);
    return true;
}

bool GuiScript::press(std::string_view wanted, MouseButton button) { return press(find(wanted), button); }

bool GuiScript::tap(std::string_view wanted) {
    Control* control = find(wanted);
    if (!control) return false;
    if (!reachable(control)) return fail("\"" + std::string(wanted) + "\" is covered or off the screen");
    // Put back afterwards, so a script that already works by finger goes on doing so.
    const bool before = std::exchange(_by_finger, true);
    press_at(middle(control->screen_rect()));
    _by_finger = before;
    return true;
}

bool GuiScript::type_into(std::string_view wanted, std::string_view text) {
    auto* field = dynamic_cast<TextField*>(find(wanted));
    if (!field) return fail("\"" + std::string(wanted) + "\" is no text field on the screen");
    if (!press(field)) return false;
    // With everything selected, the typed text replaces the old. An empty text types nothing, so
    // the erase key has to remove the selection.
    field->select_all();
    if (text.empty()) key(Key::erase);
    type(text);
    return true;
}

bool GuiScript::choose(std::string_view wanted, std::string_view row) {
    Control* control = find(wanted);
    auto* list = dynamic_cast<ListBox*>(control);
    if (auto* drop_down = dynamic_cast<DropDown*>(control)) {
        // An open drop-down is not pressed again. Its list is looked for among the popups, not
        // below the drop-down itself.
        if (!drop_down->is_open() && !press(drop_down)) return false;
        list = _gui.popups().find<ListBox>();
    }
    if (!list) return fail("\"" + std::string(wanted) + "\" offers no choices");
    for (int i = 0; i < list->count(); ++i) {
        if (list->choice(i)->text.str() != row) continue;
        list->show_row(i);
        // Read after show_row, which may scroll. The row's rectangle is relative to the list: with
        // the list at (100, 50) and a row at (0, 40) of 200 by 20, the press goes to (200, 100).
        const Rect own = list->screen_rect(), at = list->row_rect(i);
        press_at({own.x + at.x + at.w / 2, own.y + at.y + at.h / 2});
        return true;
    }
    return fail("\"" + std::string(wanted) + "\" has no row \"" + std::string(row) + "\"");
}

bool GuiScript::scroll(std::string_view wanted, float steps) {
    Control* control = find(wanted);
    if (!control) return false;
    // The sign picks the button and Gui::wheel restores it: -3 is sent as wheel_up with 3 steps
    // and becomes y = -3. A turn needs no release.
    send({.kind = RawEvent::Kind::mouse_button,
          .pressed = true,
          .button = steps > 0 ? MouseButton::wheel_down : MouseButton::wheel_up,
          .steps = std::fabs(steps),
          .position = middle(control->screen_rect())});
    return true;
}

bool GuiScript::drag(Vec2 from, Vec2 to, int steps) {
    move_to(from);
    send({.kind = RawEvent::Kind::mouse_button, .pressed = true, .button = MouseButton::left, .position = from});
    // From 0 to 100 in 4 steps the moves go to 25, 50, 75 and 100, each with a motion of 25. Items
    // are picked up only during moves, so 0 steps would carry nothing.
    for (int i = 1; i <= steps; ++i)
        send({.kind = RawEvent::Kind::mouse_move,
              .position = from + (to - from) * (float(i) / steps),
              .motion = (to - from) / float(steps)});
    send({.kind = RawEvent::Kind::mouse_button, .button = MouseButton::left, .position = to});
    return true;
}

bool GuiScript::drag(std::string_view what, std::string_view onto) {
    Control* from = find(what);
    Control* to = from ? find(onto) : nullptr;
    // Both rectangles are read only now, because finding the second control may have scrolled the
    // first.
    return to && drag(middle(from->screen_rect()), middle(to->screen_rect()));
}

void GuiScript::type(std::string_view text) {
    for (size_t at = 0; at < text.size();) {
        const size_t begin = at;
        // next_code_point moves at past one sign, so begin to at are its bytes. A sign without a
        // key is sent as text alone.
        const Key sign = key_of_sign(next_code_point(text, at));
        RawEvent press{.kind = RawEvent::Kind::key, .letter = sign, .place = sign, .pressed = true, .on_screen = _by_finger};
        if (sign != Key::none) send(press);
        send({.kind = RawEvent::Kind::text, .text = std::string(text.substr(begin, at - begin))});
        press.pressed = false;
        if (sign != Key::none) send(press);
    }
}

void GuiScript::key(Key key, bool ctrl, bool shift) {
    RawEvent event{
        .kind = RawEvent::Kind::key, .letter = key, .place = key, .pressed = true, .on_screen = _by_finger, .shift = shift, .ctrl = ctrl};
    send(event);
    event.pressed = false;
    send(event);
}

bool GuiScript::shows(std::string_view text) {
    _gui.lay_out();
    bool found = false;
    each_shown(_gui.tree()->group(id("gui_roots")),
               [&](Control* c) { found |= on_screen(c) && c->spoken().find(text) != std::string::npos; });
    return found;
}

std::string GuiScript::screen_text() {
    _gui.lay_out();
    struct Said {
        Rect at;
        std::string text;
    };
    std::vector<Said> all;
    each_shown(_gui.tree()->group(id("gui_roots")), [&](Control* c) {
        std::string text = c->spoken();
        const Rect at = c->screen_rect();
        const bool field = dynamic_cast<TextField*>(c) != nullptr;
        // A text field is listed even when empty, so its name in brackets still appears.
        if ((text.empty() && !field) || !on_screen(c)) return;
        if (field) text = "[" + c->name() + "] " + text;
        if (c->disabled()) text += " (disabled)";
        all.push_back({at, std::move(text)});
    });
    const auto line_of = [](const Said& s) { return s.at.y + s.at.h / 2; };
    std::stable_sort(all.begin(), all.end(), [&](const Said& a, const Said& b) { return line_of(a) < line_of(b); });
    std::string out;
    for (size_t i = 0; i < all.size();) {
        // A line takes in whatever has its middle less than 6 below that of its first entry:
        // middles at 100, 104 and 107 give one line with two entries and another with one.
        size_t end = i + 1;
        while (end < all.size() && line_of(all[end]) - line_of(all[i]) < 6) ++end;
        std::stable_sort(all.begin() + i, all.begin() + end, [](const Said& a, const Said& b) { return a.at.x < b.at.x; });
        for (; i < end; ++i) out += all[i].text + (i + 1 < end ? "    " : "\n");
    }
    return out;
}
