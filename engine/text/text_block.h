// TextBlock: a text broken into lines, every letter in its place. It knows no screen: the GUI draws it, the
// renderer makes labels of the world from it, and both agree on every width.
//
//   TextBlock block = lay_out("Good morning", {.size = 14});
//   block.size                                    // what it takes
#pragma once

#include "base/color.h"
#include "engine/text/fonts.h"

#include <string_view>
#include <vector>

enum class TextAlign : uint8_t { start, center, end };
enum class TextWrap : uint8_t { none, words };  // a word wider than the line is broken anywhere

// How letters look.
struct TextLook {
    FontFace face = FontFace::ui;
    float size = 14;
    Color color{0.92f, 0.96f, 0.93f};
    Color outline_color{0, 0, 0, 0};
    float outline = 0;  // width of the rim
    Color shadow_color{0, 0, 0, 0};
    Vec2 shadow_offset{1, 1};
    bool operator==(const TextLook&) const = default;
};

struct TextFit {
    float width = INFINITY;  // room for a line
    TextWrap wrap = TextWrap::none;
    bool ellipsis = false;               // "…" where something had to be left out
    int max_lines = 0;                   // 0: as many as it takes
    TextAlign align = TextAlign::start;  // of the lines among themselves
    bool operator==(const TextFit&) const = default;
};

// A stretch of text with one look; a text of several colours has several.
struct TextRun {
    std::string_view text;
    FontFace face = FontFace::ui;
    uint32_t style = 0;  // handed through to the letters
};

struct TextBlock {
    struct Letter {
        GlyphId glyph;
        uint16_t style = 0;
        float x = 0;      // pen, from the block's left edge
        uint32_t at = 0;  // first byte in the text
    };
    struct Line {
        uint32_t first = 0, count = 0;  // of the letters
        uint32_t begin = 0, end = 0;    // bytes of the text, without the break
        float x = 0, width = 0, top = 0;
    };
    std::vector<Letter> letters;
    std::vector<Line> lines;
    float font_size = 0, ascent = 0, line_height = 0;
    Vec2 size{0};
    bool shortened = false;

    // For carets and selections: where byte `at` stands, and the byte nearest to a point.
    Vec2 position_of(size_t at) const;
    size_t byte_near(Vec2 point) const;
    size_t line_of(size_t at) const;
    std::vector<Rect> covered(size_t begin, size_t end) const;  // one for each line that has some of these bytes
};

TextBlock lay_out(const std::vector<TextRun>& runs, float size, const TextFit& fit = {});
TextBlock lay_out(std::string_view text, const TextLook& look, const TextFit& fit = {});
float text_width(std::string_view text, const TextLook& look);  // of one line

// The whole block as a picture of its own, for signs and labels in the 3D world.
Image draw_text(const TextBlock& block, const TextLook& look);
