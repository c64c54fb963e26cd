// Fonts: the letters of the packaged fonts, their widths and their pictures. One book for the whole program.
// Widths are in parts of the font size and scale with it. A sign that a face lacks comes from the fallback font;
// one that no font has shows as an empty frame, so a layout never breaks.
#pragma once

#include "engine/models/model.h"

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>

enum class FontFace : uint8_t { ui, bold, headline };

struct GlyphId {
    uint8_t file = 0;    // which of the loaded fonts
    uint16_t index = 0;  // its number there
    bool operator==(const GlyphId&) const = default;
};

// A letter's picture at one size. `alpha` for ordinary letters, `image` for coloured signs.
struct GlyphPicture {
    int width = 0, height = 0;
    int left = 0, top = 0;  // from the pen on the base line to the upper left corner; y up
    std::vector<uint8_t> alpha;
    std::shared_ptr<const Image> image;
};

class Fonts {
public:
    static Fonts& book();
    ~Fonts();

    GlyphId glyph(FontFace face, uint32_t code_point);
    float advance(GlyphId glyph) const;  // x font size
    float ascent(FontFace face) const;   // above the base line
    float descent(FontFace face) const;  // below it, positive
    float line_height(FontFace face) const { return ascent(face) + descent(face); }

    // `shift`: quarters of a pixel by which the letter stands to the right of whole pixels.
    // `outline`: width of a rim around the letter, in pixels; 0 for the letter itself.
    GlyphPicture draw(GlyphId glyph, float size_px, int shift = 0, float outline_px = 0) const;

private:
    Fonts();
    struct Books;
    std::unique_ptr<Books> _books;
};
