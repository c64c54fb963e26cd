/*
 * Turns marked text into paragraphs, lays them out, draws them and lets the pointer select in
 * them. read() splits the text once into paragraphs of runs, each run naming its style by index;
 * laid_out() breaks them into lines for one width and keeps the result until another width is
 * asked for. Measuring, drawing and finding the place under the pointer all go through laid_out(),
 * while spoken() and selected() need only read(). text_changed() throws all of this away, the
 * selection included, because its places are bytes in the old paragraphs.
 */
#include "engine/gui/rich_text.h"

#include "engine/gui/default_look.h"
#include "engine/gui/gui.h"
#include "engine/gui/painter.h"
#include "engine/gui/room.h"

#include <algorithm>

namespace {

struct Mark {
    enum Kind : uint8_t { none, bold, bold_end, color, color_end, back, back_end, center, center_end, bracket } kind = none;
    size_t length = 1;
    Color value;
};

// The mark that the text begins with. Anything that is none is ordinary text.
Mark read_mark(std::string_view text) {
    if (text[0] != '[') return {};
    static constexpr std::pair<std::string_view, Mark::Kind> PLAIN[] = {
        {"[b]", Mark::bold},        {"[/b]", Mark::bold_end},        {"[/color]", Mark::color_end}, {"[/back]", Mark::back_end},
        {"[center]", Mark::center}, {"[/center]", Mark::center_end}, {"[lb]", Mark::bracket}};
    for (const auto& [sign, kind] : PLAIN)
        if (text.substr(0, sign.size()) == sign) return {kind, sign.size(), {}};
    static constexpr std::pair<std::string_view, Mark::Kind> COLORS[] = {{"[color=#", Mark::color}, {"[back=#", Mark::back}};
    for (const auto& [sign, kind] : COLORS) {
        // Six digits and the closing bracket have to follow the sign. "[color=#ff8000]" is 8 + 7 =
        // 15 characters long and gives 0xff8000; with a wrong digit the whole of it is shown as it
        // was written.
        if (text.substr(0, sign.size()) != sign || text.size() < sign.size() + 7 || text[sign.size() + 6] != ']') continue;
        uint32_t rgb = 0;
        for (const char c : text.substr(sign.size(), 6)) {
            const int digit = c >= '0' && c <= '9' ? c - '0'
                : c >= 'a' && c <= 'f'             ? c - 'a' + 10
                : c >= 'A' && c <= 'F'             ? c - 'A' + 10
                                                   : -1;
            if (digit < 0) return {};
            rgb = rgb * 16 + static_cast<uint32_t>(digit);
        }
        return {kind, sign.size() + 7, Color::hex(rgb)};
    }
    return {};
}

}  // namespace

// --- from marks to paragraphs ---

// What stands before the first word of a list's line: the words below begin where that does.
static std::string_view before_words(std::string_view text) {
    // For "  • bread" this gives the two spaces, the bullet and the space after it. A line of
    // nothing but spaces is returned whole.
    size_t at = std::min(text.find_first_not_of(' '), text.size());
    for (const std::string_view sign : {"• ", "> "})
        if (text.substr(at).starts_with(sign)) at += sign.size();
    return text.substr(0, at);
}

void RichText::read() const {
    // Reading leaves at least one paragraph, even for an empty text, so an empty list can stand
    // for "not read yet" and callers may use back().
    if (!_paragraphs.empty()) return;
    const std::string marked = _text.str();
    std::vector<Color> colors, backs;  // opened and not closed yet
    Style now;
    std::optional<TextAlign> align;
    // Style 0 is the plain one. laid_out() counts on it for paragraphs without runs.
    _styles.assign(1, {});
    _paragraphs.emplace_back();
    const auto begin_paragraph = [&] {
        // A paragraph that is still empty and has no alignment is used again, so a [center] at the
        // start of a line does not leave an empty line above it.
        if (!_paragraphs.back().runs.empty() || _paragraphs.back().align) _paragraphs.emplace_back();
        _paragraphs.back().align = align;
    };
    const auto add = [&](char c) {
        // Equal styles share one index, so a colour that comes back later does not add another. A
        // run grows until the style changes.
        auto found = std::find(_styles.begin(), _styles.end(), now);
        if (found == _styles.end()) found = _styles.insert(found, now);
        const auto style = static_cast<uint32_t>(found - _styles.begin());
        Paragraph& paragraph = _paragraphs.back();
        if (paragraph.runs.empty() || paragraph.runs.back().style != style) paragraph.runs.push_back({{}, style});
        paragraph.runs.back().text += c;
        paragraph.text += c;
    };
    const auto last = [](const std::vector<Color>& opened) { return opened.empty() ? std::optional<Color>() : opened.back(); };
    const auto close = [](std::vector<Color>& opened) {
        if (!opened.empty()) opened.pop_back();
    };
    for (size_t at = 0; at < marked.size();) {
        const Mark mark = read_mark(std::string_view(marked).substr(at));
        switch (mark.kind) {
        case Mark::none:
            if (marked[at] != '\n') {
                add(marked[at]);
            } else {
                _paragraphs.emplace_back();
                _paragraphs.back().align = align;
            }
            break;
        case Mark::bracket: add('['); break;
        // Bold is a mere switch: one [/b] ends it, however often it was opened. Colours are
        // stacked instead, and closing one brings back the one around it.
        case Mark::bold: now.bold = true; break;
        case Mark::bold_end: now.bold = false; break;
        case Mark::color: colors.push_back(mark.value); break;
        case Mark::color_end: close(colors); break;
        case Mark::back: backs.push_back(mark.value); break;
        case Mark::back_end: close(backs); break;
        case Mark::center:
            align = TextAlign::center;
            begin_paragraph();
            break;
        case Mark::center_end:
            align.reset();
            // In "[center]Title[/center]" followed by a line break, that break begins the next
            // paragraph. Beginning one here as well would put an empty line between them.
            if (at + mark.length < marked.size() && marked[at + mark.length] != '\n') begin_paragraph();
            break;
        }
        // Taken after each mark, so the next character added already has the innermost open
        // colours.
        now.color = last(colors);
        now.back = last(backs);
        at += mark.length;
    }
}

const std::vector<RichText::Paragraph>& RichText::laid_out(float width) const {
    read();
    if (_width == width) return _paragraphs;
    _width = width;
    float top = 0;
    std::vector<TextRun> runs;
    for (Paragraph& paragraph : _paragraphs) {
        runs.clear();
        for (const Run& run : paragraph.runs) runs.push_back({run.text, _styles[run.style].bold ? FontFace::bold : _look.face, run.style});
        // An empty paragraph is laid out with an empty run, so that it has a block like the
        // others.
        if (runs.empty()) runs.push_back({"", _look.face, 0});
        const TextAlign align = paragraph.align.value_or(_align);
        const auto lay_within = [&](float room) {
            paragraph.block = lay_out(runs, _look.size,
                                      {.width = _wrap ? room : INFINITY, .wrap = _wrap ? TextWrap::words : TextWrap::none, .align = align});
        };
        lay_within(width);
        // Lines after the first are to begin under the first word, not under the bullet. This is
        // measured only for text aligned to the start.
        const float hang = align == TextAlign::start ? text_width(before_words(paragraph.text), _look) : 0;
        if (TextBlock& block = paragraph.block; hang > 0 && block.lines.size() > 1) {
            // Laid out again in less width, then all lines but the first are moved right. With 300
            // of room and a hang of 20, lines break at 280; the later ones stand from 20 to at
            // most 300, the first one from 0.
            lay_within(width - hang);
            for (size_t i = 1; i < block.lines.size(); ++i) block.lines[i].x = hang;
            block.size.x += hang;
        }
        paragraph.top = top;
        top += paragraph.block.size.y;
    }
    return _paragraphs;
}

void RichText::text_changed() {
    _paragraphs.clear();
    _width = -1;
    // Heights measured for the old text would otherwise still be found under their widths.
    _height = _height_before = {};
    _from = _to = {};
    TextControl::text_changed();
}

void RichText::set_marked(Text text) {
    if (_text == text) return;
    _text = std::move(text);
    text_changed();
}
void RichText::set_wrap(bool on) {
    _wrap = on;
    text_changed();
}
void RichText::set_text_align(TextAlign align) {
    _align = align;
    text_changed();
}

std::string RichText::spoken() const {
    read();
    std::string all;
    for (const Paragraph& paragraph : _paragraphs) all += (&paragraph == &_paragraphs.front() ? "" : "\n") + paragraph.text;
    return all;
}

// --- size and picture ---

float RichText::content_width() const {
    // A wrapping text can be made as narrow as its longest word; its lines are then broken to the
    // width it gets.
    if (_wrap) return std::ceil(longest_word(spoken(), _look));
    float width = 0;
    for (const Paragraph& paragraph : laid_out(INFINITY)) width = std::max(width, paragraph.block.size.x);
    return std::ceil(width);
}

float RichText::content_height(float width) const {
    // Two widths are remembered. Asked in turn for 300 and 288, each is measured once, and from
    // then on the swap brings the right one forward. A third width replaces the older of the two.
    if (_height.width != width) std::swap(_height, _height_before);
    if (_height.width != width) {
        const Paragraph& last = laid_out(width).back();
        _height = {width, last.top + last.block.size.y};
    }
    return _height.height;
}

float RichText::room() const { return own_size().x - box().inner().x(); }

// Reads the block's size and top, so the paragraph must have been laid out for the present room
// before.
Vec2 RichText::start_of(const Paragraph& paragraph) const {
    const Sides inner = box().inner();
    return {inner.left + start_in(paragraph.align.value_or(_align), room(), paragraph.block.size.x), inner.top + paragraph.top};
}

void RichText::draw_backs(Painter& painter, const Paragraph& paragraph, Vec2 from) const {
    const TextBlock& block = paragraph.block;
    for (const auto& line : block.lines) {
        // One box for each stretch of letters of the same style. The inner loop takes at least the
        // letter it starts at, so i moves on each time.
        for (uint32_t i = line.first, end = i; i < line.first + line.count; i = end) {
            const uint16_t style = block.letters[i].style;
            while (end < line.first + line.count && block.letters[end].style == style) ++end;
            if (!_styles[style].back) continue;
            // A stretch reaches to where the next letter begins, or to the end of the line.
            const float x = block.letters[i].x, to = end < line.first + line.count ? block.letters[end].x : line.width;
            painter.box({.fill = *_styles[style].back, .radius = 4},
                        {from.x + line.x + x, from.y + line.top + 1, to - x, block.line_height - 2});
        }
    }
}

void RichText::draw_selection(Painter& painter, size_t index, Vec2 from) const {
    // The ends are put in order here, because a selection pulled upwards has _to before _from.
    const auto [first, last] = std::minmax(_from, _to);
    if (first == last || index < first.paragraph || index > last.paragraph) return;
    const Paragraph& paragraph = _paragraphs[index];
    // Paragraphs between the first and the last are covered from their first byte to their last.
    const size_t begin = index == first.paragraph ? first.byte : 0, end = index == last.paragraph ? last.byte : paragraph.text.size();
    for (const Rect& r : paragraph.block.covered(begin, end))
        painter.rect({from.x + r.x, from.y + r.y, std::max(2.0f, r.w), r.h}, default_look().selection);
}

void RichText::draw(Painter& painter) {
    const TextLook look = look_now();
    std::vector<Color> colors;
    // This has to come before the colours are gathered: it reads the text if need be, and that is
    // what fills _styles.
    const auto& paragraphs = laid_out(room());
    for (const Style& style : _styles) colors.push_back(style.color.value_or(look.color));
    for (size_t i = 0; i < paragraphs.size(); ++i) {
        const Vec2 from = start_of(paragraphs[i]);
        if (!painter.sees({0, from.y, own_size().x, paragraphs[i].block.size.y})) continue;
        // Backs first, the selection over them, the letters on top.
        draw_backs(painter, paragraphs[i], from);
        draw_selection(painter, i, from);
        painter.text(paragraphs[i].block, from, look, colors);
    }
}

// --- selecting ---

void RichText::set_selectable(bool on) {
    _selectable = on;
    set_pointer_mode(on ? PointerMode::pass : PointerMode::ignore);
    set_pointer_shape(on ? PointerShape::text : PointerShape::arrow);
    set_focusable(on);
}

RichText::Place RichText::place_at(Vec2 point) const {
    const auto& paragraphs = laid_out(room());
    size_t i = 0;
    while (i + 1 < paragraphs.size() && point.y >= start_of(paragraphs[i + 1]).y) ++i;
    return {i, paragraphs[i].block.byte_near(point - start_of(paragraphs[i]))};
}

std::string RichText::selected() const {
    read();
    const auto [first, last] = std::minmax(_from, _to);
    std::string text;
    for (size_t i = first.paragraph; i <= last.paragraph && i < _paragraphs.size(); ++i) {
        const std::string& all = _paragraphs[i].text;
        // The beginning is held within the text, since substr() throws for a start beyond the end.
        // From byte 3 of "Hello" to byte 2 of "World" in the next paragraph, the result is "lo", a
        // line break and "Wo".
        const size_t begin = i == first.paragraph ? std::min(first.byte, all.size()) : 0;
        if (i > first.paragraph) text += '\n';
        text += all.substr(begin, (i == last.paragraph ? last.byte : all.size()) - begin);
    }
    return text;
}

bool RichText::on_pointer(const PointerEvent& event) {
    if (!_selectable || event.finger >= 0) return false;
    switch (event.kind) {
    case PointerEvent::Kind::press:
        if (event.button != MouseButton::left) return false;
        // Both ends fall together, so a press drops the old selection, and a plain click selects
        // nothing.
        _from = _to = place_at(event.at);
        _selecting = true;
        redraw();
        return true;
    case PointerEvent::Kind::move:
        if (!_selecting) return false;
        _to = place_at(event.at);
        redraw();
        return true;
    case PointerEvent::Kind::wheel: return false;
    // Release and cancel end the pulling; what was selected stays. The event counts as handled
    // only if a selection was being made.
    default: return std::exchange(_selecting, false);
    }
}

bool RichText::on_key(const InputEvent& event) {
    // With nothing selected the key is not taken, and the clipboard keeps what it had.
    if (!focused() || !(event.ctrl || event.meta) || !event.is_press(Key::c) || _from == _to || !gui()->input()) return false;
    gui()->input()->host().set_clipboard(selected());
    return true;
}
