// Painter: what a control draws with, in its own units from its own upper left corner.
//
//   void Dial::draw(Painter& p) {
//       p.disc({20, 20}, 18, Color::hex(0x1c2a22));
//       p.arc({20, 20}, 16, -PI / 2, -PI / 2 + TAU * _fraction, 3, MINT);
//       p.text("12", {13, 12}, _look);
//   }
//   dial->redraw() asks for a new picture; until then the old one stands and costs nothing.
//
// Edges are smooth. Colours are multiplied by the control's opacity and tint.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/gui/style.h"

class PicturePages;
struct BoxShape;

class Painter {
public:
    Painter(PicturePages& pages, CanvasList& list, const Rect& screen, float scale);

    void rect(const Rect& rect, const Color& color);
    void gradient(const Rect& rect, const Color& from, const Color& to, bool down = true);
    void box(const StyleBox& box, const Rect& rect, float opacity = 1);
    // A part of negative size is drawn as in a mirror.
    void image(const ImagePtr& image, const Rect& rect, const Color& tint = {}, const Rect& part = {0, 0, 1, 1});
    void texture(TextureId texture, const Rect& rect, const Color& tint = {}, const Rect& part = {0, 0, 1, 1},
                 CanvasLook look = CanvasLook::picture, Vec4 parameters = Vec4(0));

    void text(const TextBlock& block, Vec2 at, const TextLook& look);
    void text(const TextBlock& block, Vec2 at, const TextLook& look, const std::vector<Color>& style_colors);
    void text(std::string_view text, Vec2 at, const TextLook& look);  // one line, upper left corner

    void line(const std::vector<Vec2>& points, float width, const Color& color, bool closed = false);
    void line(Vec2 from, Vec2 to, float width, const Color& color) { line(std::vector<Vec2>{from, to}, width, color); }
    void polygon(const std::vector<Vec2>& points, const Color& color);  // convex, or seen whole from its middle
    void disc(Vec2 center, float radius, const Color& color);
    void arc(Vec2 center, float radius, float from_rad, float to_rad, float width, const Color& color);

    // Nothing outside shows until the matching unclip().
    void clip(const Rect& rect);
    void unclip();
    bool sees(const Rect& rect) const;  // some of it lies within the clip

private:
    friend class Gui;
    struct State {
        Vec2 scale{1}, offset{0};  // own units to pixels
        Color tint;
        Rect clip;  // pixels
    };
    struct Patch {  // a part of a texture whose corners keep their size
        TextureId texture;
        Rect uv;
        Vec2 size;      // pixels of the texture
        Sides slices;   // pixels of the texture
        Sides corners;  // as large as they are drawn
        bool tile_x = false, tile_y = false, hollow = false;
    };

    Rect to_pixels(const Rect& rect) const;  // on whole pixels
    Vec2 to_pixels(Vec2 point) const { return _now.offset + point * _now.scale; }
    Color tinted(const Color& color) const { return color * _now.tint; }
    bool begin(TextureId texture, const Rect& bounds, CanvasLook look = CanvasLook::picture, const Vec4& parameters = Vec4(0),
               bool additive = false);  // false: nothing of it would be seen
    uint32_t vertex(Vec2 pixel, Vec2 uv, uint32_t color);
    void quad(const Rect& pixels, const Rect& uv, uint32_t color);
    void plain(const Rect& pixels, const Color& color);
    void patch(const Patch& patch, const Rect& pixels, const Color& color, bool additive = false);
    void shape(const BoxShape& shape, const Rect& pixels, const Color& color);
    void strip(const std::vector<Vec2>& points, const std::vector<Vec2>& sides, float from, float to, uint32_t from_color,
               uint32_t to_color, bool closed);
    void flat_box(const StyleBox& box, const Rect& rect, float opacity);
    void picture_box(const StyleBox& box, const Rect& rect, float opacity);
    void letters(const TextBlock& block, Vec2 at, float rim, const uint32_t* colors, size_t color_count);

    PicturePages& _pages;
    CanvasList& _list;
    Rect _screen;  // pixels
    State _now;
    std::vector<State> _stack;
    float _pixel_scale;
};
