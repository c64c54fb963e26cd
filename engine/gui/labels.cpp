#include "engine/gui/default_look.h"
#include "engine/gui/painter.h"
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
    if (free.size.x <= width + 0.01f || (fit.wrap == TextWrap::none && !fit.ellipsis)) return free;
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
    if (_look.size == size) return;
    _look.size = std::max(1.0f, size);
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

namespace {

// What a wrapping text needs at least: its longest word, unless that is no word of any language.
float longest_word(const std::string& text, const TextLook& look) {
    const float most = look.size * 10;
    float longest = 0;
    for (size_t at = 0; at < text.size() && longest < most;) {
        const size_t end = std::min(text.find_first_of(" \n", at), text.size());
        longest = std::max(longest, text_width(std::string_view(text).substr(at, end - at), look));
        at = end + 1;
    }
    return std::min(longest, most);
}

float start_in(Align align, float room, float used) {
    return align == Align::center ? (room - used) / 2 : align == Align::end ? room - used : 0;
}
float start_in(TextAlign align, float room, float used) {
    return align == TextAlign::center ? (room - used) / 2 : align == TextAlign::end ? room - used : 0;
}

}  // namespace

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
    painter.text(block, Vec2(inner.left + start_in(_fit.align, room.x, block.size.x), inner.top + start_in(_text_align_y, room.y, block.size.y)), look_now());
}

// --- RichText ---

std::string escape_marks(std::string_view text) {
    std::string safe;
    for (const char c : text) {
        if (c == '[') safe += "[lb]";
        else safe += c;
    }
    return safe;
}

namespace {

// Reads one mark at `at`; anything that is none is ordinary text.
struct Mark { enum Kind { none, bold, bold_end, color, color_end, center, center_end, bracket } kind = none; size_t length = 0; Color value; };

Mark read_mark(std::string_view text) {
    static constexpr std::pair<std::string_view, Mark::Kind> PLAIN[] = {
        {"[b]", Mark::bold}, {"[/b]", Mark::bold_end}, {"[/color]", Mark::color_end},
        {"[center]", Mark::center}, {"[/center]", Mark::center_end}, {"[lb]", Mark::bracket}};
    for (const auto& [sign, kind] : PLAIN) if (text.substr(0, sign.size()) == sign) return {kind, sign.size(), {}};
    constexpr std::string_view COLOR = "[color=#";
    if (text.size() < COLOR.size() + 7 || text.substr(0, COLOR.size()) != COLOR || text[COLOR.size() + 6] != ']') return {};
    uint32_t rgb = 0;
    for (const char c : text.substr(COLOR.size(), 6)) {
        const int digit = c >= '0' && c <= '9' ? c - '0' : c >= 'a' && c <= 'f' ? c - 'a' + 10 : c >= 'A' && c <= 'F' ? c - 'A' + 10 : -1;
        if (digit < 0) return {};
        rgb = rgb * 16 + static_cast<uint32_t>(digit);
    }
    return {Mark::color, COLOR.size() + 7, Color::hex(rgb)};
}

}  // namespace

void RichText::set_marked(Text text) {
    if (_text == text) return;
    _text = std::move(text);
    text_changed();
}

void RichText::text_changed() {
    _width = -1;
    TextControl::text_changed();
}

std::string RichText::spoken() const {
    const std::string marked = _text.str();
    std::string plain;
    for (size_t at = 0; at < marked.size();) {
        const Mark mark = marked[at] == '[' ? read_mark(std::string_view(marked).substr(at)) : Mark{};
        if (mark.kind == Mark::none || mark.kind == Mark::bracket) plain += marked[at];
        at += std::max<size_t>(1, mark.length);
    }
    return plain;
}

const std::vector<RichText::Part>& RichText::parts(float width) const {
    if (_width == width) return _parts;
    _width = width;
    _parts.clear();
    _colors_used.assign(1, text_color(ControlState::normal));

    const std::string marked = _text.str();
    std::vector<std::string> texts;               // the runs point into these
    struct Style { bool bold; uint32_t color; };
    std::vector<Style> styles;
    std::vector<uint32_t> colors{0};
    bool bold = false;
    TextAlign align = TextAlign::start;
    float top = 0;
    const auto add = [&](char c) {
        const Style now{bold, colors.back()};
        if (texts.empty() || styles.back().bold != now.bold || styles.back().color != now.color) {
            texts.emplace_back();
            styles.push_back(now);
        }
        texts.back() += c;
    };
    const auto end_paragraph = [&] {
        std::vector<TextRun> runs;
        for (size_t i = 0; i < texts.size(); ++i) runs.push_back({texts[i], styles[i].bold ? FontFace::bold : _look.face, styles[i].color});
        if (runs.empty()) runs.push_back({"", _look.face, 0});
        TextFit fit{.width = width, .wrap = TextWrap::words, .align = align};
        _parts.push_back({lay_out(runs, _look.size, fit), align, top});
        top += _parts.back().block.size.y;
        texts.clear();
        styles.clear();
    };
    for (size_t at = 0; at < marked.size();) {
        const Mark mark = marked[at] == '[' ? read_mark(std::string_view(marked).substr(at)) : Mark{};
        switch (mark.kind) {
        case Mark::none:
            if (marked[at] == '\n') end_paragraph();
            else add(marked[at]);
            break;
        case Mark::bracket: add('['); break;
        case Mark::bold: bold = true; break;
        case Mark::bold_end: bold = false; break;
        case Mark::color:
            _colors_used.push_back(mark.value);
            colors.push_back(static_cast<uint32_t>(_colors_used.size() - 1));
            break;
        case Mark::color_end: if (colors.size() > 1) colors.pop_back(); break;
        case Mark::center: case Mark::center_end:
            if (!texts.empty()) end_paragraph();
            align = mark.kind == Mark::center ? TextAlign::center : TextAlign::start;
            break;
        }
        at += std::max<size_t>(1, mark.length);
    }
    if (!texts.empty() || _parts.empty()) end_paragraph();
    return _parts;
}

float RichText::content_width() const { return std::ceil(longest_word(spoken(), _look)); }

float RichText::content_height(float width) const {
    const Part& last = parts(width).back();
    return last.top + last.block.size.y;
}

void RichText::draw(Painter& painter) {
    const Sides inner = box().inner();
    const float room = own_size().x - inner.x();
    const TextLook look = look_now();
    for (const Part& part : parts(room)) {
        _colors_used[0] = look.color;
        painter.text(part.block, {inner.left + start_in(part.align, room, part.block.size.x), inner.top + part.top}, look, _colors_used);
    }
}
