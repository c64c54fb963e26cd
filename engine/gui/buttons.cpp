/*
 * Turns pointer and key events into presses and on/off changes, and measures and draws an optional
 * icon beside a text. A release inside the button or an accepting key ends in press(), which
 * switches a toggle through set_on() and then calls pressed(). Buttons of one group share its list
 * of plain pointers, and both destructors keep that list and `_group` in step. Handlers may
 * destroy the button, so a Weak to it is checked before it is used again. The check box adds its
 * mark and the measures that go with it.
 */
#include "base/time.h"
#include "engine/gui/default_look.h"
#include "engine/gui/painter.h"
#include "engine/gui/room.h"
#include "engine/gui/text_controls.h"

#include <algorithm>

namespace {

constexpr float ICON_GAP = 6;
constexpr TextFit SHORTENED{.ellipsis = true};

// A picture is only ever shrunk, with its proportions kept: 64 x 32 at width 16 gives 16 x 8, and
// at width 100 it stays 64 x 32. A width of 0 or less means the picture's own. No picture gives
// size 0, so callers need no check.
Vec2 size_at_width(const ImagePtr& image, float width) {
    if (!image || image->width <= 0) return Vec2(0);
    const float wide = width > 0 ? std::min(width, float(image->width)) : image->width;
    return {wide, wide * image->height / image->width};
}

}  // namespace

Button::Button(Text text, std::string name) : TextControl(std::move(name)), _text(std::move(text)) {
    set_pointer_mode(PointerMode::take);
    set_pointer_shape(PointerShape::hand);
    set_focusable(true);
}

// Leaves the group, whose list would otherwise keep a pointer to a dead button.
Button::~Button() { set_group(nullptr); }

void Button::set_text(Text text) {
    if (_text == text) return;
    _text = std::move(text);
    text_changed();
}

void Button::set_icon(ImagePtr icon, float greatest_width) {
    if (_icon == icon && _icon_width == greatest_width) return;
    _icon = std::move(icon);
    _icon_width = greatest_width;
    layout_changed();
}

Vec2 Button::icon_size() const { return size_at_width(_icon, _icon_width); }

// --- on and off ---

void Button::set_on_silently(bool on) {
    if (_on == on) return;
    _on = on;
    // The others are passed `false`, which skips this loop, so the calls go one level deep.
    if (on && _group)
        for (Button* other : _group->_buttons)
            if (other != this) other->set_on_silently(false);
    redraw();
}

void Button::set_on(bool on) {
    if (_on == on) return;
    // The others of the group tell that they went off, before this one tells that it came on.
    std::vector<Weak<Button>> others;
    // Gathered before the change, since afterwards nothing tells which one was on. Weak, because a
    // handler called for one may destroy the next.
    if (on && _group)
        for (Button* other : _group->_buttons)
            if (other != this && other->_on) others.push_back(other);
    // All states change first, so the first toggled() already finds the group settled.
    set_on_silently(on);
    const Weak<Button> alive = this;
    for (auto& other : others)
        if (other) other->toggled(false);
    if (alive) toggled(on);
}

void Button::set_group(ButtonGroup* group) {
    // Leaving the old group first keeps a button in one list at most, and there only once. A null
    // group leaves `_toggle` as it was.
    if (_group) std::erase(_group->_buttons, this);
    _group = group;
    if (!group) return;
    _toggle = true;
    group->_buttons.push_back(this);
}

// If several are on, the one that joined first is returned.
Button* ButtonGroup::chosen() const {
    for (Button* button : _buttons)
        if (button->on()) return button;
    return nullptr;
}
ButtonGroup::~ButtonGroup() {
    // Cleared directly, because set_group() would erase from the list while this loop walks it.
    for (Button* button : _buttons) button->_group = nullptr;
}

void Button::press() {
    if (disabled()) return;
    const Weak<Button> alive = this;
    // In a group a press can only switch on: pressing the button that is already on tells no
    // toggled(), but still reaches pressed().
    if (_toggle) set_on(_group ? true : !_on);
    if (alive) pressed();
}

// --- by hand ---

void Button::note_again() {
    constexpr int64_t DOUBLE_MS = 400;
    const int64_t now = time_ms();
    // Of presses at 1000, 1100 and 1200 ms the second counts as `_again`; the third does not,
    // since a finished pair is not continued.
    _again = !_again && now - std::exchange(_last_press_ms, now) <= DOUBLE_MS;
}

bool Button::on_pointer(const PointerEvent& event) {
    if (event.kind == PointerEvent::Kind::wheel || (event.button != MouseButton::left && event.kind != PointerEvent::Kind::move))
        return false;
    switch (event.kind) {
    case PointerEvent::Kind::press:
        _down = _inside = true;
        note_again();
        redraw();
        held_down();
        return true;
    case PointerEvent::Kind::move:
        if (!_down) return false;
        // Only crossing the edge changes the look, so other moves need no redraw.
        if (_inside != event.inside) redraw();
        _inside = event.inside;
        return true;
    default: {
        // A release whose press did not begin here is left to others.
        if (!std::exchange(_down, false)) return false;
        redraw();
        const Weak<Button> alive = this;
        let_go();
        // A cancel or a release outside ends the hold without a press.
        if (alive && event.kind == PointerEvent::Kind::release && event.inside) press();
        return true;
    }
    }
}

bool Button::on_key(const InputEvent& event) {
    if (!focused() || event.kind != RawEvent::Kind::key) return false;
    if (event.place != Key::enter && event.place != Key::space && event.place != Key::pad_enter) return false;
    _again = false;
    // Repeats and releases still count as handled, but a held key presses once.
    if (event.pressed && !event.repeated) press();
    return true;
}

// --- look ---

ControlState Button::state() const {
    if (disabled()) return ControlState::disabled;
    // A held button that the pointer has left looks raised again, as letting go there would not
    // press it.
    const bool in = _on || (_down && _inside);
    return in ? (hovered() ? ControlState::hover_pressed : ControlState::pressed) : hovered() ? ControlState::hover : ControlState::normal;
}

const StyleBox& Button::default_box(ControlState state) const { return default_look().button[static_cast<size_t>(state)]; }

float Button::content_width() const {
    float width = icon_size().x;
    // With `_cut` set the text claims no width; draw() shortens it to what is left.
    if (!_text.empty() && !_cut) width += std::ceil(_fitted.whole(_text, _look, SHORTENED).size.x) + (_icon ? ICON_GAP : 0);
    // Children lie over each other in arrange(), so the widest counts, not the sum.
    for (const Control* c : controls())
        if (c->shown()) width = std::max(width, least_width(c));
    return width;
}

float Button::content_height(float width) const {
    float height = icon_size().y;
    // A button with no text, icon or children still gets the height of one line.
    if (!_text.empty() || (!_icon && controls().empty())) height = std::max(height, _fitted.whole(_text, _look, SHORTENED).line_height);
    for (const Control* c : controls())
        if (c->shown()) height = std::max(height, least_height(c, aligned(c, {0, 0, width, 0}).w));
    return height;
}

void Button::arrange(const Rect& room) {
    for (Control* c : controls())
        if (c->shown()) put(c, aligned(c, room));
}

void Button::draw(Painter& painter) {
    const Sides inner = box().inner();
    const Vec2 room = own_size() - Vec2(inner.x(), inner.y()), icon = icon_size();
    const TextLook look = look_now();
    const float taken = _icon ? icon.x + (_text.empty() ? 0 : ICON_GAP) : 0;
    // With 100 of room, an icon 16 wide and the gap of 6, the text may take 78. Icon and text are
    // then aligned as one piece by their joint width.
    const TextBlock& block = _fitted.within(std::max(0.0f, room.x - taken), _text, look, SHORTENED);
    const float used = taken + (_text.empty() ? 0 : block.size.x);
    float x = inner.left + start_in(_text_align, room.x, used);
    if (_icon) {
        const Color tint = disabled() ? _icon_tint.with_alpha(_icon_tint.a * 0.5f) : _icon_tint;
        painter.image(_icon, {x, inner.top + (room.y - icon.y) / 2, icon.x, icon.y}, tint);
        x += taken;
    }
    if (!_text.empty()) painter.text(block, {x, inner.top + (room.y - block.size.y) / 2}, look);
}

// --- CheckBox ---

CheckBox::CheckBox(Text text, std::string name) : Button(std::move(text), std::move(name)) { set_toggle(true); }

void CheckBox::set_marks(ImagePtr off, ImagePtr on, float width) {
    _off_mark = std::move(off);
    _on_mark = std::move(on);
    _mark_width = width;
    layout_changed();
}

const StyleBox& CheckBox::default_box(ControlState state) const { return default_look().check_box[static_cast<size_t>(state)]; }

// Without a picture the mark follows the font: size 20 gives 23. Only `_on_mark` decides, so the
// text does not shift when the state changes.
float CheckBox::mark_width() const { return _on_mark ? size_at_width(_on_mark, _mark_width).x : std::round(_look.size * 1.15f); }
float CheckBox::content_width() const { return mark_width() + (text().empty() ? 0 : ICON_GAP + Button::content_width()); }
float CheckBox::content_height(float width) const {
    const float mark = _on_mark ? size_at_width(_on_mark, _mark_width).y : mark_width();
    return std::max(mark, text().empty() ? 0 : Button::content_height(width));
}

void CheckBox::draw(Painter& painter) {
    const Sides inner = box().inner();
    const float height = own_size().y - inner.y(), width = mark_width();
    const TextLook look = look_now();
    // A state without a picture of its own falls back to the drawn square.
    if (const ImagePtr& mark = on() ? _on_mark : _off_mark) {
        const Vec2 size = size_at_width(mark, _mark_width);
        painter.image(mark, {inner.left, inner.top + (height - size.y) / 2, size.x, size.y}, Color(1, 1, 1, disabled() ? 0.5f : 1));
    } else {
        const Rect square{inner.left, inner.top + (height - width) / 2, width, width};
        const DefaultLook& plain = default_look();
        StyleBox frame = plain.field[0];
        frame.radius = width * 0.25f;  // a field's own would make it round: one of several
        frame.border = look.color.with_alpha(0.55f);
        frame.border_width = std::max(1.0f, width * 0.08f);
        painter.box(frame, square, disabled() ? 0.5f : 1);
        if (hovered() && !disabled()) painter.box({.fill = plain.pointed, .radius = 6}, square);
        // The corners of the tick are fractions of the square: at width 20 they lie at (4.8,
        // 10.4), (8.6, 14.2) and (15.4, 6).
        if (on())
            painter.line({{square.x + width * 0.24f, square.y + width * 0.52f},
                          {square.x + width * 0.43f, square.y + width * 0.71f},
                          {square.x + width * 0.77f, square.y + width * 0.3f}},
                         std::max(1.5f, width * 0.13f), look.color);
    }
    const float x = inner.left + width + ICON_GAP;
    const TextBlock& block = _fitted.within(std::max(0.0f, own_size().x - inner.right - x), text(), _look, SHORTENED);
    painter.text(block, {x, inner.top + (height - block.size.y) / 2}, look);
}
