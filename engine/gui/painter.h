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

class Painter {
public:
    Painter(PicturePages& pages, CanvasList& list, const Rect& screen, float scale);

    void rect(const Rect& rect, const Color& color);
    void gradient(const Rect& rect, const Color& from, const Color& to, bool down = true);
    void box(const StyleBox& box, const Rect& rect);
    void image(const ImagePtr& image, const Rect& rect, const Color& tint = {}, const Rect& part = {0, 0, 1, 1});
    void texture(TextureId texture, const Rect& rect, const Color& tint = {}, const Rect& part = {0, 0, 1, 1},
                 CanvasLook look = CanvasLook::picture, Vec4 parameters = Vec4(0));

    void text(const TextBlock& block, Vec2 at, const TextLook& look);
    void text(const TextBlock& block, Vec2 at, const TextLook& look, const std::vector<Color>& style_colors);
    void text(std::string_view text, Vec2 at, const TextLook& look);   // one line, upper left corner

    void line(const std::vector<Vec2>& points, float width, const Color& color, bool closed = false);
    void line(Vec2 from, Vec2 to, float width, const Color& color) { line(std::vector<Vec2>{from, to}, width, color); }
    void polygon(const std::vector<Vec2>& points, const Color& color);      // convex, or a star around its middle
    void disc(Vec2 center, float radius, const Color& color);
    void arc(Vec2 center, float radius, float from_rad, float to_rad, float width, const Color& color);

    // Nothing outside shows until the matching unclip().
    void clip(const Rect& rect);
    void unclip();
    bool sees(const Rect& rect) const;            // some of it lies within the clip

private:
    friend class Gui;
    friend class GuiLayer;
    struct State {
        Vec2 scale{1}, offset{0};                 // own units to pixels
        Color tint;
        Rect clip;                                // pixels
    };
    struct Shape;

    Rect to_pixels(const Rect& rect) const;
    uint32_t packed(const Color& color) const;
    void begin(TextureId texture, CanvasLook look, const Rect& bounds, const Vec4& parameters = Vec4(0));
    uint32_t vertex(Vec2 pixel, Vec2 uv, uint32_t color);
    void quad(const Rect& pixels, const Rect& uv, uint32_t color);
    void fan(const std::vector<Vec2>& outline, uint32_t color, bool smooth);
    void ring(const std::vector<Vec2>& outer, const std::vector<Vec2>& inner, uint32_t outer_color, uint32_t inner_color);
    void flat_box(const StyleBox& box, const Rect& rect);
    void patch_box(const StyleBox& box, const Rect& rect);
    void letters(const TextBlock& block, Vec2 at, float rim, const std::vector<uint32_t>& colors);

    PicturePages& _pages;
    CanvasList& _list;
    State _now;
    std::vector<State> _stack;
    float _pixel_scale;
};
