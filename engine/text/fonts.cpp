/*
 * Finds a glyph for each code point, tells its measures and draws it as a picture with FreeType.
 * The constructor opens the font files, measures their glyphs once and fills a table for the
 * common code points; after that, glyph gives an id of file and index, which advance and draw
 * take. Measures are in parts of the font size, pictures in pixels. The faces, their current size
 * and the lookups are shared state without a lock, so calls must not overlap.
 */
#include "engine/text/fonts.h"

#include "base/log.h"
#include "engine/models/scale_image.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "engine/resources/pixels.h"

#include <array>
#include <cmath>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H

namespace {

// clang-format off
constexpr const char* FILES[] = {
    "assets/fonts/ui_regular.ttf", "assets/fonts/ui_bold.ttf", "assets/fonts/headline_italic.ttf", "assets/fonts/fallback.ttf"};
constexpr int FILE_COUNT = 4;
// SIGNS is one past the last font file: an id with this file number points into PICTURE_SIGNS
// instead.
constexpr uint8_t FALLBACK = 3, SIGNS = 4;

// Signs that are pictures. Their advance is that of a letter as wide as high.
struct Sign { uint32_t code_point; const char* path; };
constexpr Sign PICTURE_SIGNS[] = {{0x1F332, "assets/fonts/tree.png"}};
constexpr float SIGN_HEIGHT = 1.1f, SIGN_BELOW = 0.16f, SIGN_ADVANCE = 1.15f;   // x font size

constexpr uint32_t QUICK = 0x250;   // code points looked up without hashing: all of Latin

// At 20 px a sign is 22 px wide and high, and its top lies 19 px above the baseline, so it reaches
// a little below it.
GlyphPicture scaled_sign(const Image& image, float size_px) {
    GlyphPicture picture;
    if (image.width <= 0 || image.height <= 0) return picture;
    picture.width = picture.height = std::max(1, static_cast<int>(std::lround(size_px * SIGN_HEIGHT)));
    picture.top = static_cast<int>(std::lround(size_px * (SIGN_HEIGHT - SIGN_BELOW)));
    picture.image = std::make_shared<Image>(scaled_down(image, picture.width, picture.height));
    return picture;
}

// Rows are copied one by one because a bitmap's rows may be further apart than they are wide.
void take_bitmap(GlyphPicture& picture, const FT_Bitmap& bitmap, int left, int top) {
    picture.width = static_cast<int>(bitmap.width);
    picture.height = static_cast<int>(bitmap.rows);
    picture.left = left;
    picture.top = top;
    picture.alpha.resize(size_t(picture.width) * picture.height);
    for (int y = 0; y < picture.height; ++y)
        std::copy_n(bitmap.buffer + ptrdiff_t(y) * bitmap.pitch, picture.width, picture.alpha.data() + size_t(y) * picture.width);
}

}  // namespace

struct Fonts::Books {
    struct File {
        std::string bytes;           // FreeType reads from here as long as the face lives
        FT_Face face = nullptr;
        float ascent = 0.95f, descent = 0.25f, unit = 0;
        // The size last given to the face, so that drawing many glyphs of one size sets it once.
        float set_size = 0;
        std::vector<float> advances; // by glyph number
    };
    struct SignPicture { std::shared_ptr<const Image> image; };

    FT_Library library = nullptr;
    std::array<File, FILE_COUNT> files;
    std::array<SignPicture, std::size(PICTURE_SIGNS)> signs;
    std::array<std::array<GlyphId, QUICK>, 3> quick;
    std::unordered_map<uint32_t, GlyphId> others[3];

    void open(int number) {
        File& file = files[number];
        auto bytes = packaged().read(FILES[number]);
        // The bytes must be in their final place before the face is opened, since the face keeps
        // pointing at them.
        if (bytes) file.bytes = std::move(*bytes);
        if (!bytes || FT_New_Memory_Face(library, reinterpret_cast<const FT_Byte*>(file.bytes.data()),
                                         static_cast<FT_Long>(file.bytes.size()), 0, &file.face)) {
            file.face = nullptr;
            log_error("[gui] font %s cannot be read", FILES[number]);
            return;
        }
        // Font units become parts of the font size: with 2048 units to the em, an advance of 1024
        // is 0.5.
        file.unit = 1.0f / file.face->units_per_EM;
        file.ascent = file.face->ascender * file.unit;
        // FreeType gives the descender as a negative number below the baseline; here it is a
        // positive depth.
        file.descent = -file.face->descender * file.unit;
        file.advances.resize(file.face->num_glyphs);
        for (FT_Long i = 0; i < file.face->num_glyphs; ++i) {
            FT_Load_Glyph(file.face, static_cast<FT_UInt>(i), FT_LOAD_NO_SCALE);
            file.advances[i] = file.face->glyph->metrics.horiAdvance * file.unit;
        }
    }

    // Tries the face itself, then the fallback, then the pictures. Index 0 is FreeType's answer
    // for a missing character, and as the last resort it is returned on purpose, to show the
    // fallback's sign for that.
    GlyphId search(int face, uint32_t code_point) const {
        for (int file : {face, int(FALLBACK)}) {
            if (!files[file].face) continue;
            if (const FT_UInt index = FT_Get_Char_Index(files[file].face, code_point)) return {uint8_t(file), uint16_t(index)};
        }
        for (size_t i = 0; i < std::size(PICTURE_SIGNS); ++i)
            if (PICTURE_SIGNS[i].code_point == code_point && signs[i].image) return {SIGNS, uint16_t(i)};
        return {FALLBACK, 0};
    }
};
// clang-format on

Fonts& Fonts::book() {
    static Fonts fonts;
    return fonts;
}

Fonts::Fonts() : _books(std::make_unique<Books>()) {
    if (FT_Init_FreeType(&_books->library)) {
        log_error("[gui] FreeType does not start: no text will show");
        // No face is open then: letters draw as empty pictures, and open is never reached.
        return;
    }
    for (int i = 0; i < FILE_COUNT; ++i) _books->open(i);
    for (size_t i = 0; i < std::size(PICTURE_SIGNS); ++i)
        if (packaged().exists(PICTURE_SIGNS[i].path)) _books->signs[i].image = load<Image>(PICTURE_SIGNS[i].path);
    // Comes after the files and signs are loaded, because search only finds what is already there.
    for (int face = 0; face < 3; ++face)
        for (uint32_t c = 0; c < QUICK; ++c) _books->quick[face][c] = _books->search(face, c);
}

Fonts::~Fonts() {
    // Faces go first: FT_Done_FreeType destroys those that are left, and closing one afterwards
    // would touch freed memory.
    for (auto& file : _books->files)
        if (file.face) FT_Done_Face(file.face);
    if (_books->library) FT_Done_FreeType(_books->library);
}

GlyphId Fonts::glyph(FontFace face, uint32_t code_point) {
    const int f = static_cast<int>(face);
    if (code_point < QUICK) return _books->quick[f][code_point];
    // A failed search is kept as well, so a character that no font has is looked up once per face.
    auto [at, is_new] = _books->others[f].try_emplace(code_point);
    if (is_new) at->second = _books->search(f, code_point);
    return at->second;
}

float Fonts::advance(GlyphId glyph) const {
    if (glyph.file == SIGNS) return SIGN_ADVANCE;
    const auto& advances = _books->files[glyph.file].advances;
    return glyph.index < advances.size() ? advances[glyph.index] : 0.6f;
}

float Fonts::ascent(FontFace face) const { return _books->files[static_cast<int>(face)].ascent; }
float Fonts::descent(FontFace face) const { return _books->files[static_cast<int>(face)].descent; }

GlyphPicture Fonts::draw(GlyphId glyph, float size_px, int shift, float outline_px) const {
    GlyphPicture picture;
    if (glyph.file == SIGNS) {
        // Pictures have no outline, so the caller gets an empty picture for that pass.
        if (outline_px > 0) return picture;
        const auto& sign = _books->signs[glyph.index].image;
        bring_pixels_back(sign);
        return scaled_sign(*sign, size_px);
    }
    auto& file = _books->files[glyph.file];
    if (!file.face) return picture;
    if (file.set_size != size_px) {
        // Sizes are in 1/64 of a point, and at 72 dots per inch a point is a pixel: 12.5 px
        // becomes 800. The face is held to 1..512 px, whatever was asked.
        FT_Set_Char_Size(file.face, 0, static_cast<FT_F26Dot6>(std::lround(clamp(size_px, 1.0f, 512.0f) * 64)), 72, 72);
        file.set_size = size_px;
    }
    // Unhinted: hinting presses the tilde of a small "ã" flat, and Portuguese is full of them.
    if (FT_Load_Glyph(file.face, glyph.index, FT_LOAD_NO_BITMAP | FT_LOAD_NO_HINTING)) return picture;
    FT_GlyphSlot slot = file.face->glyph;
    if (slot->format != FT_GLYPH_FORMAT_OUTLINE) return picture;
    // Outline coordinates are in 1/64 px, so a shift counts quarters of a pixel: 2 moves the glyph
    // by half a pixel to the right. It must happen before rendering to change the edge's shades.
    FT_Outline_Translate(&slot->outline, shift * 16, 0);
    if (outline_px <= 0) {
        // FreeType functions return 0 on success, hence the negations here and below.
        if (!FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL)) take_bitmap(picture, slot->bitmap, slot->bitmap_left, slot->bitmap_top);
        return picture;
    }
    FT_Stroker stroker;
    if (FT_Stroker_New(_books->library, &stroker)) return picture;
    FT_Stroker_Set(stroker, static_cast<FT_Fixed>(outline_px * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph shape;
    if (!FT_Get_Glyph(slot, &shape)) {
        // Takes the outer border only, so the result is the whole letter grown by outline_px, and
        // not a hollow ring. The old glyph is destroyed and `shape` points to the new one.
        FT_Glyph_StrokeBorder(&shape, stroker, false, true);
        if (!FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, nullptr, true)) {
            const auto* bitmap = reinterpret_cast<FT_BitmapGlyph>(shape);
            take_bitmap(picture, bitmap->bitmap, bitmap->left, bitmap->top);
        }
        // On success `shape` is the bitmap by now, on failure still the outline; either way one
        // call frees it, after the pixels were copied.
        FT_Done_Glyph(shape);
    }
    FT_Stroker_Done(stroker);
    return picture;
}
