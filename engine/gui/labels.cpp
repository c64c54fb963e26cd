/*
 * Measures and draws the text of controls. FittedText keeps a layout of free width and one for the
 * last narrow width it had to lay out, and Label's measuring and drawing both read them. Setters
 * that can change the layout end in text_changed(), which forgets these and reports the change;
 * those for colours, outline and shadow only ask for a redraw.
 */
#include "engine/gui/default_look.h"
#include "engine/gui/painter.h"
#include "engine/gui/room.h"
#include "engine/gui/text_controls.h"

#include <algorithm>

// --- letters in a room ---

const TextBlock& FittedText::whole(const Text& text, const TextLook& look, const TextFit& fit) const {
    if (!_known) {
        TextFit free = fit;
        free.width = INFINITY;
        _whole = lay_out(text.str(), look, free);
        _known = true;
    }
    return _whole;
}

const TextBlock& FittedText::within(float width, const Text& text, const TextLook& look, const TextFit& fit) const {
    const TextBlock& free = whole(text, look, fit);
    // Text that fits shares the free layout, with a hundredth of a unit allowed for rounding. Text
    // that may neither wrap nor be shortened gets it too, however narrow the room.
    if (free.size.x <= width + 0.01f || (fit.wrap == TextWrap::none && !fit.ellipsis)) return free;
    // One narrow layout is kept, so a caller that alternates between two widths lays the text out
    // each time.
    if (_width != width) {
        TextFit narrow = fit;
        narrow.width = width;
        _narrow = lay_out(text.str(), look, narrow);
        _width = width;
    }
    return _narrow;
}

void TextControl::text_changed() {
    _fitted.forget();
    layout_changed();
}

void TextControl::set_font_size(float size) {
    // Raised to the least size before it is compared, so asking again for one below it changes
    // nothing.
    size = std::max(least_sizes().letters, size);
    if (_look.size == size) return;
    _look.size = size;
    text_changed();
}

void TextControl::set_face(FontFace face) {
    if (_look.face == face) return;
    _look.face = face;
    text_changed();
}

void TextControl::set_text_color(ControlState state, const Color& color) {
    auto& own = _colors[static_cast<size_t>(state)];
    if (own == color) return;
    own = color;
    redraw();
}

void TextControl::set_outline(const Color& color, float width) {
    _look.outline_color = color;
    _look.outline = width;
    redraw();
}

void TextControl::set_text_shadow(const Color& color, Vec2 offset) {
    _look.shadow_color = color;
    _look.shadow_offset = offset;
    redraw();
}

Color TextControl::text_color(ControlState state) const {
    if (const auto& own = _colors[static_cast<size_t>(state)]) return *own;
    if (state == ControlState::hover_pressed) return text_color(ControlState::pressed);
    if (const auto& normal = _colors[0]) return state == ControlState::disabled ? normal->with_alpha(normal->a * 0.5f) : *normal;
    return state == ControlState::disabled ? default_look().text_disabled : default_look().text;
}

TextLook TextControl::look_now() const {
    TextLook look = _look;
    look.color = text_color(state());
    return look;
}

// --- Label ---

Label::Label(Text text, std::string name) : TextControl(std::move(name)), _text(std::move(text)) {}

void Label::set_text(Text text) {
    if (_text == text) return;
    _text = std::move(text);
    text_changed();
}

void Label::set_wrap(bool on) {
    _fit.wrap = on ? TextWrap::words : TextWrap::none;
    text_changed();
}
void Label::set_ellipsis(bool on) {
    _fit.ellipsis = on;
    text_changed();
}
void Label::set_cut(bool on) {
    _cut = on;
    set_clipping(on);
    text_changed();
}
void Label::set_max_lines(int lines) {
    _fit.max_lines = lines;
    text_changed();
}
void Label::set_text_align(TextAlign x, Align y) {
    _fit.align = x;
    _text_align_y = y;
    text_changed();
}

// Nothing where the text may be cut or shortened on its line, the longest word where it wraps,
// else the whole width. Rounded up, 41.2 to 42, so the room is not a fraction too small.
float Label::content_width() const {
    if (_cut || (_fit.ellipsis && _fit.wrap == TextWrap::none)) return 0;
    if (_fit.wrap == TextWrap::words) return std::ceil(longest_word(_text.str(), _look));
    return std::ceil(_fitted.whole(_text, _look, _fit).size.x);
}

float Label::content_height(float width) const { return _fitted.within(width, _text, _look, _fit).size.y; }

void Label::draw(Painter& painter) {
    if (_text.empty()) return;
    const Sides inner = box().inner();
    const Vec2 room = own_size() - Vec2(inner.x(), inner.y());
    const TextBlock& block = _fitted.within(room.x, _text, _look, _fit);
    painter.text(block,
                 Vec2(inner.left + start_in(_fit.align, room.x, block.size.x), inner.top + start_in(_text_align_y, room.y, block.size.y)),
                 look_now());
}
