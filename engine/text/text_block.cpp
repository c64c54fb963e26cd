#include "engine/text/text_block.h"

#include "base/text.h"

#include <algorithm>

namespace {

constexpr float CLOSE = 0.02f;  // widths that differ by less are the same
constexpr uint32_t ELLIPSIS = 0x2026;

// Signs that turn the writing around, join or vanish: names use them to play tricks, and none has a width.
bool unseen(uint32_t c) {
    return (c < 32 && c != '\n' && c != '\t') || c == 127 || (c >= 0x200B && c <= 0x200F) || (c >= 0x202A && c <= 0x202E) ||
        (c >= 0x2060 && c <= 0x206F) || (c >= 0xFE00 && c <= 0xFE0F) || c == 0xFEFF;
}

// The narrow space between a number and its unit, and the tabulator, are made of the ordinary space.
float advance_of(Fonts& fonts, FontFace face, uint32_t c, GlyphId& glyph) {
    glyph = fonts.glyph(face, c == '\t' || c == 0x202F ? ' ' : c);
    return fonts.advance(glyph) * (c == '\t' ? 4.0f : c == 0x202F ? 0.6f : 1.0f);
}

enum class Break : uint8_t { no, after, space, line };

struct Sign {
    GlyphId glyph;
    uint16_t style;
    Break brk;
    float advance;
    uint32_t at, next;  // bytes
};

struct Flow {
    const TextFit& fit;
    float size;
    FontFace face;  // of the first run: the ellipsis is written in it
    TextBlock block;
    std::vector<Sign> signs;

    void read(const std::vector<TextRun>& runs) {
        Fonts& fonts = Fonts::book();
        uint32_t offset = 0;
        size_t bytes = 0;
        for (const TextRun& run : runs) bytes += run.text.size();
        signs.reserve(bytes);
        for (const TextRun& run : runs) {
            for (size_t at = 0; at < run.text.size();) {
                const uint32_t begin = offset + static_cast<uint32_t>(at);
                const uint32_t c = next_code_point(run.text, at);
                if (unseen(c)) continue;
                const uint32_t next = offset + static_cast<uint32_t>(at);
                const auto style = static_cast<uint16_t>(run.style);
                if (c == '\n') {
                    signs.push_back({{}, style, Break::line, 0, begin, next});
                    continue;
                }
                GlyphId glyph;
                const float advance = advance_of(fonts, run.face, c, glyph) * size;
                const Break brk = c == ' ' || c == '\t' ? Break::space : c == '-' || c == 0x2014 || c == 0x2013 ? Break::after : Break::no;
                signs.push_back({glyph, style, brk, advance, begin, next});
            }
            offset += static_cast<uint32_t>(run.text.size());
        }
        block.letters.reserve(signs.size() + 1);
    }

    // The signs [from, to) as one line. With `cut`, it ends in "…" and leaves out what does not fit.
    void add_line(size_t from, size_t to, bool cut) {
        TextBlock::Line line;
        line.first = static_cast<uint32_t>(block.letters.size());
        const uint32_t text_end = signs.empty() ? 0 : signs.back().next;
        line.begin = from < signs.size() ? signs[from].at : text_end;
        float width = 0, room = fit.width;
        GlyphId dots;
        float dots_width = 0;
        if (cut) {
            dots = Fonts::book().glyph(face, ELLIPSIS);
            dots_width = Fonts::book().advance(dots) * size;
            room -= dots_width;
        }
        float inked = 0;  // without the spaces at the end
        size_t i = from;
        for (; i < to; ++i) {
            const Sign& s = signs[i];
            if (cut && width + s.advance > room + CLOSE) break;
            block.letters.push_back({s.glyph, s.style, width, s.at});
            width += s.advance;
            if (s.brk != Break::space) inked = width;
        }
        line.end = i > from ? signs[i - 1].next : line.begin;
        if (cut) {
            const uint16_t style = block.letters.size() > line.first ? block.letters.back().style : 0;
            while (block.letters.size() > line.first && width > inked) {  // no space before the dots
                width = block.letters.back().x;
                block.letters.pop_back();
            }
            block.letters.push_back({dots, style, width, line.end});
            inked = width + dots_width;
            block.shortened = true;
        }
        line.count = static_cast<uint32_t>(block.letters.size()) - line.first;
        line.width = fit.wrap == TextWrap::words || cut ? inked : width;
        line.top = block.lines.size() * block.line_height;
        block.lines.push_back(line);
    }

    bool last_allowed() const { return fit.max_lines > 0 && static_cast<int>(block.lines.size()) + 1 >= fit.max_lines; }

    // Where the line that begins at `from` ends, and where the next one begins.
    std::pair<size_t, size_t> line_end(size_t from) const {
        float width = 0;
        size_t good_end = from, good_next = from;
        for (size_t i = from; i < signs.size(); ++i) {
            const Sign& s = signs[i];
            if (s.brk == Break::line) return {i, i + 1};
            if (fit.wrap == TextWrap::words && s.brk != Break::space && i > from && width + s.advance > fit.width + CLOSE)
                return good_next > from ? std::pair(good_end, good_next) : std::pair(i, i);
            width += s.advance;
            if (s.brk == Break::space || s.brk == Break::after) {
                good_end = i + 1;
                good_next = i + 1;
            }
        }
        return {signs.size(), signs.size() + 1};
    }

    void break_lines() {
        size_t at = 0;
        while (at <= signs.size()) {
            auto [end, next] = line_end(at);
            const bool more = next <= signs.size();
            if (more && last_allowed()) {
                // What follows is left out; the dots say so.
                add_line(at, end, fit.ellipsis);
                block.shortened = true;
                return;
            }
            float width = 0;
            for (size_t i = at; i < end; ++i) width += signs[i].advance;
            add_line(at, end, fit.ellipsis && fit.wrap == TextWrap::none && width > fit.width + CLOSE);
            at = next;
        }
    }
};

}  // namespace

TextBlock lay_out(const std::vector<TextRun>& runs, float size, const TextFit& fit) {
    const FontFace face = runs.empty() ? FontFace::ui : runs.front().face;
    Flow flow{fit, size, face, {}, {}};
    TextBlock& block = flow.block;
    block.font_size = size;
    block.ascent = Fonts::book().ascent(face) * size;
    block.line_height = std::ceil(Fonts::book().line_height(face) * size);
    flow.read(runs);
    flow.break_lines();

    for (const auto& line : block.lines) block.size.x = std::max(block.size.x, line.width);
    block.size.y = block.lines.size() * block.line_height;
    if (fit.align != TextAlign::start) {
        const float part = fit.align == TextAlign::center ? 0.5f : 1.0f;
        for (auto& line : block.lines) line.x = (block.size.x - line.width) * part;
    }
    return std::move(flow.block);
}

TextBlock lay_out(std::string_view text, const TextLook& look, const TextFit& fit) {
    return lay_out({TextRun{text, look.face, 0}}, look.size, fit);
}

float text_width(std::string_view text, const TextLook& look) {
    Fonts& fonts = Fonts::book();
    float width = 0;
    for (size_t at = 0; at < text.size();) {
        const uint32_t c = next_code_point(text, at);
        GlyphId glyph;
        if (!unseen(c)) width += advance_of(fonts, look.face, c, glyph);
    }
    return width * look.size;
}

size_t TextBlock::line_of(size_t at) const {
    size_t line = 0;
    while (line + 1 < lines.size() && lines[line + 1].begin <= at) ++line;
    return line;
}

Vec2 TextBlock::position_of(size_t at) const {
    if (lines.empty()) return {0, 0};
    const Line& line = lines[line_of(at)];
    for (uint32_t i = line.first; i < line.first + line.count; ++i)
        if (letters[i].at >= at) return {line.x + letters[i].x, line.top};
    if (line.count == 0) return {line.x, line.top};
    const Letter& last = letters[line.first + line.count - 1];
    return {line.x + last.x + Fonts::book().advance(last.glyph) * font_size, line.top};
}

std::vector<Rect> TextBlock::covered(size_t begin, size_t end) const {
    std::vector<Rect> found;
    for (const Line& line : lines) {
        const size_t from = std::max<size_t>(begin, line.begin), to = std::min<size_t>(end, line.end);
        if (from >= to) continue;
        const float x = position_of(from).x, last = to >= line.end ? line.x + line.width : position_of(to).x;
        found.push_back({x, line.top, last - x, line_height});
    }
    return found;
}

size_t TextBlock::byte_near(Vec2 point) const {
    if (lines.empty()) return 0;
    const auto row = static_cast<size_t>(clamp(std::floor(point.y / line_height), 0.0f, float(lines.size() - 1)));
    const Line& line = lines[row];
    for (uint32_t i = line.first; i < line.first + line.count; ++i) {
        const float advance = Fonts::book().advance(letters[i].glyph) * font_size;
        if (point.x < line.x + letters[i].x + advance / 2) return letters[i].at;
    }
    return line.end;
}

namespace {

void lay_on(Image& image, const GlyphPicture& glyph, int x, int y, const Color& color) {
    for (int v = 0; v < glyph.height; ++v) {
        for (int u = 0; u < glyph.width; ++u) {
            const int tx = x + u, ty = y + v;
            if (tx < 0 || ty < 0 || tx >= image.width || ty >= image.height) continue;
            const size_t from = size_t(v) * glyph.width + u;
            const uint8_t* source = glyph.image ? &glyph.image->rgba[from * 4] : nullptr;
            const float alpha = color.a * (source ? source[3] : glyph.alpha[from]) / 255.0f;
            if (alpha <= 0) continue;
            uint8_t* to = &image.rgba[(size_t(ty) * image.width + tx) * 4];
            const float below = to[3] / 255.0f, sum = alpha + below * (1 - alpha);
            const float rgb[3] = {source ? source[0] / 255.0f : color.r, source ? source[1] / 255.0f : color.g,
                                  source ? source[2] / 255.0f : color.b};
            for (int c = 0; c < 3; ++c)
                to[c] = static_cast<uint8_t>(
                    std::lround(clamp((rgb[c] * alpha + to[c] / 255.0f * below * (1 - alpha)) / sum, 0.0f, 1.0f) * 255));
            to[3] = static_cast<uint8_t>(std::lround(sum * 255));
        }
    }
}

}  // namespace

Image draw_text(const TextBlock& block, const TextLook& look) {
    const int rim = static_cast<int>(std::ceil(look.outline)) + 2;
    Image image;
    image.width = static_cast<int>(std::ceil(block.size.x)) + 2 * rim;
    image.height = static_cast<int>(std::ceil(block.size.y)) + 2 * rim;
    image.rgba.resize(size_t(image.width) * image.height * 4);
    for (const bool outline : {true, false}) {
        if (outline && (look.outline <= 0 || look.outline_color.a <= 0)) continue;
        for (const auto& line : block.lines) {
            for (uint32_t i = line.first; i < line.first + line.count; ++i) {
                const auto& letter = block.letters[i];
                const float x = line.x + letter.x + rim;
                const int whole = static_cast<int>(std::floor(x));
                const GlyphPicture glyph = Fonts::book().draw(letter.glyph, block.font_size, static_cast<int>((x - whole) * 4),
                                                              outline ? look.outline : 0);
                const int base = rim + static_cast<int>(std::lround(line.top + block.ascent));
                lay_on(image, glyph, whole + glyph.left, base - glyph.top, outline ? look.outline_color : look.color);
            }
        }
    }
    return image;
}
