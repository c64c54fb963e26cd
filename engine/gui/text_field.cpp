/*
 * Edits UTF-8 text with caret, selection, input-method composition and an optional secret display.
 * _caret and _anchor are byte offsets into _text, while layout works on shown_text(), which may
 * hold dots and the composition; to_shown() and from_shown() translate between them. Typing,
 * pasting and erasing change _text through insert() or erase_selection(), and both end in
 * edited(), which collapses the selection and tells `changed`. block() caches the layout by width
 * alone, so code that changes what is shown must first set _block_width to -1. draw() scrolls to
 * the caret before it paints.
 */
#include "engine/gui/text_field.h"

#include "engine/gui/default_look.h"
#include "engine/gui/gui.h"
#include "engine/gui/painter.h"

#include <algorithm>

namespace {

constexpr std::string_view DOT = "\xE2\x80\xA2";
constexpr float BLINK_S = 0.53f;

size_t next_sign(std::string_view text, size_t at) {
    if (at >= text.size()) return text.size();
    next_code_point(text, at);
    return at;
}
size_t previous_sign(std::string_view text, size_t at) {
    if (at == 0) return 0;
    // Steps back over UTF-8 continuation bytes, those of the form 10xxxxxx, to the first byte of
    // the sign. In the bytes 61 C3 A9, offset 3 goes past A9 and stops at 1.
    do --at;
    while (at > 0 && (static_cast<uint8_t>(text[at]) & 0xC0) == 0x80);
    return at;
}
bool is_space(char c) { return c == ' ' || c == '\n'; }

// What may stand in a field: no control characters, and a line break only where there are lines.
std::string fit_for_field(std::string_view typed, bool several_lines) {
    std::string out;
    for (const char c : clean_utf8(typed)) {
        // A tab becomes a space. A carriage return falls to the test below, so "a\r\nb" gives
        // "a\nb" with several lines and "a b" with one. That test needs the unsigned cast: where
        // char is signed, bytes of longer signs are negative and would be dropped.
        if (c == '\n' || c == '\t') out += several_lines && c == '\n' ? '\n' : ' ';
        else if (static_cast<uint8_t>(c) >= 32 && c != 127) out += c;
    }
    return out;
}

}  // namespace

TextField::TextField(Text placeholder, std::string name) : TextControl(std::move(name)), _placeholder(std::move(placeholder)) {
    set_pointer_mode(PointerMode::take);
    set_pointer_shape(PointerShape::text);
    set_focusable(true);
}

void TextField::set_placeholder(Text text) {
    _placeholder = std::move(text);
    redraw();
}
void TextField::set_placeholder_color(const Color& color) {
    _placeholder_color = color;
    redraw();
}

void TextField::set_text(std::string_view text) {
    _text = fit_for_field(text, _several_lines);
    // text_start() gives a view of the first signs, so copy it before _text is overwritten.
    if (_greatest_length > 0) _text = std::string(text_start(_text, _greatest_length));
    // The old offsets may lie beyond the new text or inside a sign, so both go to the end.
    // `changed` is not told from here.
    _caret = _anchor = _text.size();
    _composing.clear();
    text_changed();
}

void TextField::set_secret(bool on) {
    _secret = on;
    text_changed();
}
void TextField::set_greatest_length(int signs) {
    _greatest_length = signs;
    // The limit counts signs, not bytes, and 0 or less means none. Shortening goes through
    // set_text(), so it also moves the caret to the end.
    if (signs > 0 && text_length(_text) > static_cast<size_t>(signs)) set_text(std::string(_text));
}
void TextField::set_several_lines(bool on) {
    _several_lines = on;
    text_changed();
}

void TextField::set_clear_button(bool on) {
    _clear_button = on;
    redraw();
}

void TextField::text_changed() {
    // room() is at least 1 wide, so -1 matches no width and block() lays the text out anew.
    _block_width = -1;
    redraw();  // a field's size does not follow its text, but its font
    // _block still holds the font size of the last layout, which shows whether the field's height
    // may differ.
    if (_look.size != _block.font_size) layout_changed();
}

// --- what is shown ---

std::string TextField::shown_text() const {
    std::string shown;
    if (_secret)
        for (size_t i = text_length(_text); i-- > 0;) shown += DOT;
    else shown = _text;
    // The composition is shown at the caret as it is, even among dots, but is not part of _text
    // until on_text() brings it.
    if (!_composing.empty())
        shown.insert(_secret ? text_length(std::string_view(_text).substr(0, _caret)) * DOT.size() : _caret, _composing);
    return shown;
}

size_t TextField::to_shown(size_t at) const {
    // One dot stands for one sign, whatever its length in bytes, so offsets are counted in signs
    // and then multiplied by the dot's size.
    const size_t shown = _secret ? text_length(std::string_view(_text).substr(0, at)) * DOT.size() : at;
    // The caret itself maps to behind the composition. With "abcd", caret 2 and composition "xy",
    // 1 stays 1, 2 becomes 4 and 3 becomes 5.
    return at >= _caret ? shown + _composing.size() : shown;
}

size_t TextField::from_shown(size_t at) const {
    const size_t caret = _secret ? text_length(std::string_view(_text).substr(0, _caret)) * DOT.size() : _caret;
    // Offsets inside the composition all lead to the caret. In the example of to_shown(), 3 gives
    // max(2, 3 - 2) = 2 and 5 gives 3.
    if (at > caret) at = std::max(caret, at - std::min(at, _composing.size()));
    return _secret ? text_start(_text, at / DOT.size()).size() : std::min(at, _text.size());
}

Vec2 TextField::room() const {
    const Sides inner = box().inner();
    // The strip for the clear button is kept free even while cross() is empty, so the text does
    // not change its width when the first sign is typed.
    return glm::max(Vec2(1), own_size() - Vec2(inner.x() + (_clear_button ? _look.size * 1.2f : 0), inner.y()));
}

Rect TextField::cross() const {
    if (!_clear_button || _text.empty()) return {};
    const float side = _look.size * 1.2f;
    return {own_size().x - box().inner().right - side, (own_size().y - side) / 2, side, side};
}

const TextBlock& TextField::block() const {
    const float width = room().x;
    if (_block_width != width) {
        // A single line is laid out without a limit and scrolled sideways; several lines wrap at
        // the room's width.
        _block = lay_out(shown_text(), _look,
                         {.width = _several_lines ? width : INFINITY, .wrap = _several_lines ? TextWrap::words : TextWrap::none});
        _block_width = width;
    }
    return _block;
}

std::string TextField::spoken() const {
    TextField* self = const_cast<TextField*>(this);
    // Takes the composition out for a moment, so only entered text is spoken, and a secret only as
    // dots. The cached block is not touched and stays valid.
    const std::string composing = std::exchange(self->_composing, {});
    std::string text = shown_text();
    self->_composing = composing;
    return text;
}

float TextField::content_height(float) const {
    return std::ceil(Fonts::book().line_height(_look.face) * _look.size) * (_several_lines ? 3 : 1);
}

const StyleBox& TextField::default_box(ControlState state) const { return default_look().field[static_cast<size_t>(state)]; }

void TextField::follow_caret() {
    const Vec2 space = room(), at = block().position_of(to_shown(_caret));
    // Reads _block directly, which is current only because block() was called just before.
    const float line = _block.line_height;
    // Moves no further than needed to keep the caret in view with 2 to spare. In a space of 100
    // with the caret at 150, a scroll of 0 becomes 52, and the caret stands at 98.
    _scroll.x = clamp(_scroll.x, at.x + 2 - space.x, std::max(0.0f, at.x - 2));
    _scroll.y = clamp(_scroll.y, at.y + line - space.y, at.y);
    // After text was removed, this pulls the scroll back so that no needless gap stays behind the
    // end.
    _scroll = glm::clamp(_scroll, Vec2(0), glm::max(Vec2(0), _block.size + Vec2(2, 0) - space));
}

void TextField::draw(Painter& painter) {
    follow_caret();
    const Sides inner = box().inner();
    const Vec2 space = room();
    const TextBlock& text = block();
    // Negative when the line is higher than the room. The clip below then grows to the line's
    // height, so letters keep their tops and bottoms.
    const float down = _several_lines ? 0 : (space.y - text.line_height) / 2;
    const Vec2 from = Vec2(inner.left, inner.top + down) - _scroll;
    painter.clip({inner.left - 1, inner.top + std::min(0.0f, down), space.x + 2, std::max(space.y, text.line_height)});
    if (_text.empty() && _composing.empty()) {
        TextLook look = _look;
        look.color = _placeholder_color.value_or(default_look().muted);
        painter.text(lay_out(_placeholder.str(), look,
                             {.width = space.x, .wrap = _several_lines ? TextWrap::words : TextWrap::none, .ellipsis = true}),
                     from, look);
    }
    const auto [first, last] = selection();
    const auto mark = [&](size_t begin, size_t end, float top, float height, const Color& color) {
        for (const Rect& r : text.covered(begin, end)) painter.rect({from.x + r.x, from.y + r.y + top, std::max(2.0f, r.w), height}, color);
    };
    if (focused()) mark(to_shown(first), to_shown(last), 0, text.line_height, default_look().selection);
    painter.text(text, from, look_now());
    if (focused() && _editable) {
        const size_t shown = to_shown(_caret);
        // to_shown() puts the caret behind the composition, so its underline covers the bytes just
        // before.
        if (!_composing.empty()) mark(shown - _composing.size(), shown, text.line_height - 2, 1, text_color(ControlState::normal));
        const Vec2 at = text.position_of(shown);
        if (_caret_lit)
            painter.rect({from.x + at.x - 0.5f, from.y + at.y + 1, 1.5f, text.line_height - 2}, text_color(ControlState::normal));
    }
    painter.unclip();
    if (const Rect c = cross(); !c.empty()) {
        const float in = c.w * 0.3f;
        const Color color = default_look().muted;
        painter.line({c.x + in, c.y + in}, {c.x + c.w - in, c.y + c.h - in}, 1.5f, color);
        painter.line({c.x + c.w - in, c.y + in}, {c.x + in, c.y + c.h - in}, 1.5f, color);
    }
}

void TextField::frame(float delta_s) {
    if ((_blink_s += delta_s) < BLINK_S) return;
    _blink_s = 0;
    _caret_lit = !_caret_lit;
    redraw();
}

// --- keyboard and caret ---

void TextField::on_focus(bool has_it) {
    run_frames(has_it);
    _composing.clear();
    // A composition left unfinished is dropped without entering _text, so the cached layout may
    // still show it.
    _block_width = -1;
    _caret_lit = true;
    // select_all() also tells the host through move_caret(), which passes tell_host() only while
    // the field is focused.
    if (has_it && gui()->focus_shown() && !_several_lines) select_all();
    if (has_it) tell_host();
    else if (Input* input = gui() ? gui()->input() : nullptr) input->host().end_typing();
}

void TextField::tell_host() {
    Input* input = gui() ? gui()->input() : nullptr;
    if (!input || !focused() || keyboard() == KeyboardKind::none) return;
    const Rect field = screen_rect();
    const Vec2 at = block().position_of(to_shown(_caret)) - _scroll;
    const float scale = gui()->scale();
    // The host gets scaled coordinates: a field at x 40 with the caret at 25 and scale 2 gives
    // 130. The rectangle marks the caret's x but spans the whole height of the field.
    input->host().begin_typing(keyboard(), {(field.x + at.x) * scale, field.y * scale, scale, field.h * scale});
}

void TextField::move_caret(size_t to, bool keep_selection) {
    // Callers pass the start of a sign or the end of the text; only the upper bound is checked
    // here.
    _caret = std::min(to, _text.size());
    if (!keep_selection) _anchor = _caret;
    _caret_lit = true;
    _blink_s = 0;
    redraw();
    tell_host();
}

void TextField::select(size_t from, size_t to) {
    _anchor = std::min(from, _text.size());
    move_caret(to, true);
}
void TextField::select_all() { select(0, _text.size()); }
std::string TextField::selected() const {
    const auto [first, last] = selection();
    return _text.substr(first, last - first);
}

void TextField::edited() {
    // Must come before move_caret(), which reaches block() through tell_host() and would measure
    // the old text.
    _block_width = -1;
    move_caret(_caret, false);
    const std::string now = _text;  // a listener may set another
    changed(now);
}

void TextField::insert(std::string_view typed) {
    std::string fitting = fit_for_field(typed, _several_lines);
    const auto [first, last] = selection();
    if (_greatest_length > 0) {
        // The selection is replaced, so its signs do not count. With a limit of 5 and "ell" marked
        // in "hello", 2 others remain and 3 signs fit: "abcd" gives "habco". The min() below keeps
        // the unsigned difference from wrapping when the text is already too long.
        const size_t others = text_length(_text) - text_length(std::string_view(_text).substr(first, last - first));
        fitting = std::string(text_start(fitting, _greatest_length - std::min<size_t>(others, _greatest_length)));
    }
    // Empty input still removes a selection; with neither there is no edit and `changed` stays
    // silent.
    if (fitting.empty() && first == last) return;
    _text.replace(first, last - first, fitting);
    _caret = first + fitting.size();
    edited();
}

void TextField::erase_selection() {
    const auto [first, last] = selection();
    if (first == last) return;
    _text.erase(first, last - first);
    _caret = first;
    edited();
}

void TextField::on_text(const std::string& text) {
    _composing.clear();
    _block_width = -1;
    insert(text);
}

void TextField::on_composing(const std::string& text) {
    // The composition takes the place of the selection, as typed text would. An empty one only
    // ends composing and leaves the selection alone.
    if (!text.empty()) erase_selection();
    _composing = fit_for_field(text, false);
    _block_width = -1;
    redraw();
}

size_t TextField::word_edge(size_t at, int direction) const {
    // Both directions stop at the start of a word: in "one two", 0 goes right to 4 and 7 goes left
    // to 4. Going by bytes works because the bytes of longer UTF-8 signs never equal a space or
    // line break.
    if (direction > 0) {
        while (at < _text.size() && !is_space(_text[at])) ++at;
        while (at < _text.size() && is_space(_text[at])) ++at;
    } else {
        while (at > 0 && is_space(_text[at - 1])) --at;
        while (at > 0 && !is_space(_text[at - 1])) --at;
    }
    return at;
}

bool TextField::move_key(const InputEvent& event) {
    const auto [first, last] = selection();
    // Without shift, left and right first collapse a selection to that side instead of moving on
    // by a sign.
    const bool marked = first != last && !event.shift;
    const TextBlock& text = block();
    const Vec2 at = text.position_of(to_shown(_caret));
    const auto line_away = [&](float lines) {
        const float y = at.y + (lines + 0.5f) * text.line_height;
        return y < 0 ? 0 : y > text.size.y ? _text.size() : from_shown(text.byte_near({at.x, y}));
    };
    const auto& line = text.lines[text.line_of(to_shown(_caret))];
    size_t to = _caret;
    switch (event.place) {
    case Key::left: to = event.ctrl ? word_edge(_caret, -1) : marked ? first : previous_sign(_text, _caret); break;
    case Key::right: to = event.ctrl ? word_edge(_caret, 1) : marked ? last : next_sign(_text, _caret); break;
    case Key::home: to = event.ctrl ? 0 : from_shown(line.begin); break;
    case Key::end: to = event.ctrl ? _text.size() : from_shown(line.end); break;
    case Key::up:
        if (!_several_lines) return false;
        to = line_away(-1);
        break;
    case Key::down:
        if (!_several_lines) return false;
        to = line_away(1);
        break;
    default: return false;
    }
    move_caret(to, event.shift);
    return true;
}

bool TextField::edit_key(const InputEvent& event) {
    const auto erase = [&](size_t to) {
        // Without a selection, the stretch up to `to` becomes one. At the edge of the text it is
        // empty and nothing is erased, but the key still counts as used.
        if (_caret == _anchor) _anchor = to;
        erase_selection();
        return true;
    };
    switch (event.place) {
    case Key::backspace: return erase(event.ctrl ? word_edge(_caret, -1) : previous_sign(_text, _caret));
    case Key::erase: return erase(event.ctrl ? word_edge(_caret, 1) : next_sign(_text, _caret));
    // A held key adds further lines, but tells `entered` only once.
    case Key::enter:
    case Key::pad_enter:
        if (_several_lines) insert("\n");
        else if (!event.repeated) entered(std::string(_text));
        return true;
    default: break;
    }
    Input* input = gui()->input();
    // Ctrl with alt is left alone, since AltGr can arrive that way while typing a sign.
    if (!(event.ctrl || event.meta) || event.alt || !input) return false;
    // The letter goes before the place, so shortcuts follow the keyboard's layout.
    const Key key = event.letter != Key::none ? event.letter : event.place;
    switch (key) {
    case Key::a: select_all(); return true;
    case Key::c:
    case Key::x:
        // A secret is not put on the clipboard, yet the key is used up.
        if (!_secret && _caret != _anchor) {
            input->host().set_clipboard(selected());
            if (key == Key::x) erase_selection();
        }
        return true;
    case Key::v: insert(input->host().clipboard()); return true;
    default: return false;
    }
}

bool TextField::on_key(const InputEvent& event) {
    if (!focused() || !event.pressed) return false;
    // Backspace, for one, would otherwise erase from _text while the user means the composition.
    if (!_composing.empty()) return true;  // these keys belong to the composing window
    return move_key(event) || (_editable && edit_key(event));
}

// --- pointer ---

bool TextField::on_pointer(const PointerEvent& event) {
    // Undoes the offset of draw(): the same margins, the same centring of a single line, and the
    // scroll added back.
    const auto byte_at = [&](Vec2 point) {
        const Sides inner = box().inner();
        const float down = _several_lines ? 0 : (room().y - block().line_height) / 2;
        return from_shown(block().byte_near(point - Vec2(inner.left, inner.top + down) + _scroll));
    };
    switch (event.kind) {
    case PointerEvent::Kind::press:
        if (event.button != MouseButton::left) return false;
        // Pressing the cross only arms it; the text is cleared when the pointer is let go over it
        // again.
        if (cross().contains(event.at) && _editable) {
            _clears = true;
            return true;
        }
        // The second click marks the word around it: in "one two", offset 5 gives 4 to 7. In a
        // secret it marks everything, so the selection does not show where the words end.
        if (event.clicks == 2 && !_secret) {
            const size_t at = byte_at(event.at);
            size_t from = at, to = at;
            while (from > 0 && !is_space(_text[from - 1])) --from;
            while (to < _text.size() && !is_space(_text[to])) ++to;
            select(from, to);
        } else if (event.clicks >= 2) {
            select_all();
        } else {
            move_caret(byte_at(event.at), event.shift);
            _selecting = true;
        }
        return true;
    case PointerEvent::Kind::move:
        if (_selecting) move_caret(byte_at(event.at), true);
        return _selecting;
    case PointerEvent::Kind::wheel: return false;
    default:
        _selecting = false;
        // std::exchange comes first, so whatever ends the press also disarms the cross.
        if (std::exchange(_clears, false) && event.kind == PointerEvent::Kind::release && cross().contains(event.at)) {
            // Clearing goes the way of an edit, so `changed` is told.
            select_all();
            erase_selection();
        }
        return true;
    }
}
