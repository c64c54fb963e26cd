/*
 * Turns drawing calls in a control's own units into vertices, indices and batches of a CanvasList,
 * in pixels. A call converts its geometry with the scale and offset in _now, tints its colours,
 * and asks begin() for a batch that fits its texture, look and clip. Only when begin() agrees may
 * it add quads or strips, since these count their indices onto the last batch of the list.
 * Pictures, letters and box shapes come from PicturePages, which also gives the white spot that
 * plain colours are drawn with. Later geometry lies over earlier, so the order of calls is the
 * order on screen.
 */
#include "engine/gui/painter.h"

#include "engine/gui/picture_pages.h"

#include <algorithm>
#include <cmath>

namespace {

// Red goes into the lowest byte, alpha into the highest. Adding 0.5 rounds to the nearest step:
// 0.5 becomes 128. Whatever lies above 1 is lost here, which is why pictures get a second pass
// with beyond_one().
uint32_t packed(const Color& c) {
    const auto byte = [](float v) { return static_cast<uint32_t>(clamp(v, 0.0f, 1.0f) * 255 + 0.5f); };
    return byte(c.r) | byte(c.g) << 8 | byte(c.b) << 16 | byte(c.a) << 24;
}

bool inside(const Rect& inner, const Rect& outer) {
    return inner.x >= outer.x && inner.y >= outer.y && inner.x + inner.w <= outer.x + outer.w && inner.y + inner.h <= outer.y + outer.h;
}

// The part is given in fractions of the picture. A negative size runs backwards: x 1 with w -1
// starts at the right edge of uv and ends at its left, a mirror image.
Rect part_of(const Rect& uv, const Rect& part) { return {uv.x + uv.w * part.x, uv.y + uv.h * part.y, uv.w * part.w, uv.h * part.h}; }

// So large that it pays to draw it without any texture, in a batch of its own: software drawing is slow at those.
bool is_ground(const Rect& pixels) { return pixels.w * pixels.h >= 200 * 200; }

// What a colour above 1 adds to a picture after it was drawn with 1.
Color beyond_one(const Color& c) { return {std::max(0.0f, c.r - 1), std::max(0.0f, c.g - 1), std::max(0.0f, c.b - 1), c.a}; }

}  // namespace

Painter::Painter(PicturePages& pages, CanvasList& list, const Rect& screen, float scale)
    : _pages(pages), _list(list), _screen(screen), _pixel_scale(scale) {
    _now.scale = Vec2(scale);
    _now.clip = screen;
}

// Rounds the two corners, not the size, so rectangles that touch in units also touch in pixels. At
// scale 1.25, one from 1 to 3 covers pixels 1 to 4, and its neighbour from 3 starts at 4.
Rect Painter::to_pixels(const Rect& r) const {
    const Vec2 from = glm::round(to_pixels(Vec2(r.x, r.y))), to = glm::round(to_pixels(Vec2(r.x + r.w, r.y + r.h)));
    return {from.x, from.y, to.x - from.x, to.y - from.y};
}

// Saves the whole state, not the clip alone, and intersects with the clip that holds now, so a
// nested clip can only narrow it.
void Painter::clip(const Rect& rect) {
    _stack.push_back(_now);
    _now.clip = _now.clip.intersection(to_pixels(rect));
}
// Needs a clip() before it, as the stack may not be empty here. Scale, offset and tint go back as
// well, to what they were at that clip().
void Painter::unclip() {
    _now = _stack.back();
    _stack.pop_back();
}
bool Painter::sees(const Rect& rect) const { return !_now.clip.intersection(to_pixels(rect)).empty(); }

// What lies wholly within the clip needs none, so windows with many small clips still are one batch.
bool Painter::begin(TextureId texture, const Rect& bounds, CanvasLook look, const Vec4& parameters, bool additive) {
    if (_now.clip.intersection(bounds).empty()) return false;
    const bool whole = inside(bounds, _now.clip);
    if (!_list.batches.empty()) {
        CanvasBatch& last = _list.batches.back();
        // Only the last batch can be joined: adding to an earlier one would put this geometry
        // beneath what was drawn since. Clips may differ when the new bounds lie wholly within
        // both, for then neither cuts anything off.
        if (last.texture == texture && last.look == look && last.additive == additive && last.parameters == parameters &&
            (last.clip == _now.clip || (whole && inside(bounds, last.clip))))
            return true;
    }
    CanvasBatch batch;
    batch.texture = texture;
    batch.look = look;
    batch.additive = additive;
    // A batch opened by something that needs no clip gets the whole screen, so that later geometry
    // from other clips can join it as long as it is not cut either.
    batch.clip = whole ? _screen : _now.clip;
    // The count stays with the batch and grows as quad(), strip() and polygon() add indices, so a
    // batch is one unbroken run that starts here.
    batch.first = static_cast<uint32_t>(_list.indices.size());
    batch.parameters = parameters;
    _list.batches.push_back(batch);
    return true;
}

// Adds no index. The caller uses the returned position to build its own triangles.
uint32_t Painter::vertex(Vec2 pixel, Vec2 uv, uint32_t color) {
    _list.vertices.push_back({pixel.x, pixel.y, uv.x, uv.y, color});
    return static_cast<uint32_t>(_list.vertices.size() - 1);
}

// Corners go round from the upper left to upper right, lower right and lower left; gradient()
// relies on this order to recolour them. Indices count from the start of the whole vertex list,
// not of the batch.
void Painter::quad(const Rect& p, const Rect& uv, uint32_t color) {
    const auto first = static_cast<uint32_t>(_list.vertices.size());
    const CanvasVertex corners[] = {{p.x, p.y, uv.x, uv.y, color},
                                    {p.x + p.w, p.y, uv.x + uv.w, uv.y, color},
                                    {p.x + p.w, p.y + p.h, uv.x + uv.w, uv.y + uv.h, color},
                                    {p.x, p.y + p.h, uv.x, uv.y + uv.h, color}};
    _list.vertices.insert(_list.vertices.end(), std::begin(corners), std::end(corners));
    const uint32_t indices[] = {first, first + 1, first + 2, first, first + 2, first + 3};
    _list.indices.insert(_list.indices.end(), std::begin(indices), std::end(indices));
    _list.batches.back().count += 6;
}

// --- boxes ---

void Painter::plain(const Rect& pixels, const Color& color) {
    if (color.a <= 0 || pixels.empty()) return;
    // Large means 40000 pixels or more, so 400 by 100 counts too. Texture 0 stands for none, and
    // uv does not matter then.
    if (is_ground(pixels)) {
        if (begin(0, pixels)) quad(pixels, {}, packed(color));
        return;
    }
    const auto white = _pages.white();
    if (begin(white.texture, pixels)) quad(pixels, white.uv, packed(color));
}

void Painter::rect(const Rect& r, const Color& color) { plain(to_pixels(r), tinted(color)); }

void Painter::gradient(const Rect& r, const Color& from, const Color& to, bool down) {
    const Rect pixels = to_pixels(r);
    const auto white = _pages.white();
    if (pixels.empty() || !begin(white.texture, pixels)) return;
    quad(pixels, white.uv, packed(tinted(from)));
    // Recolours the four vertices quad() has just added, so nothing may be added in between. The
    // lower right corner has the end colour either way; the lower left shares it when the gradient
    // runs down, the upper right when it runs across.
    CanvasVertex* corners = &_list.vertices[_list.vertices.size() - 4];
    const uint32_t end = packed(tinted(to));
    corners[2].color = end;
    corners[down ? 3 : 1].color = end;
}

void Painter::patch(const Patch& p, const Rect& to, const Color& color, bool additive) {
    if (color.a <= 0 || to.empty() || !begin(p.texture, to, CanvasLook::picture, Vec4(0), additive)) return;
    // Cuts along each axis, on screen and in the texture. Tiles are whole ones, a little stretched to fit.
    struct Cut {
        float at, size, uv, uv_size;
    };
    const auto cuts =
        [](float at, float room, float first, float last, float uv, float uv_room, float pixels, float first_px, float last_px, bool tile) {
        std::vector<Cut> out;
        // `unit` is the step in uv for one pixel of the texture. Sizes on screen and in the
        // texture are kept apart, so a corner can be drawn smaller than it is in the picture.
        const float unit = uv_room / pixels, middle = room - first - last, middle_px = pixels - first_px - last_px;
        if (first > 0) out.push_back({at, first, uv, first_px * unit});
        // The count is rounded to whole tiles and the tiles share the room evenly. With 104 pixels
        // of room, ends of 10 and a middle of 10 in the texture, 84 / 10 gives 8 tiles of 10.5
        // pixels. Without tiling one piece stretches over it all.
        const int count = tile && middle_px > 0 ? std::max(1, static_cast<int>(std::lround(middle / middle_px))) : 1;
        for (int i = 0; i < count && middle > 0; ++i)
            out.push_back({at + first + middle * i / count, middle / count, uv + first_px * unit, middle_px * unit});
        if (last > 0) out.push_back({at + room - last, last, uv + uv_room - last_px * unit, last_px * unit});
        return out;
    };
    const auto across = cuts(to.x, to.w, p.corners.left, p.corners.right, p.uv.x, p.uv.w, p.size.x, p.slices.left, p.slices.right,
                             p.tile_x);
    const auto down = cuts(to.y, to.h, p.corners.top, p.corners.bottom, p.uv.y, p.uv.h, p.size.y, p.slices.top, p.slices.bottom, p.tile_y);
    const uint32_t c = packed(color);
    for (size_t y = 0; y < down.size(); ++y) {
        for (size_t x = 0; x < across.size(); ++x) {
            // Hollow patches skip the cells that touch no outer edge; with three cuts each way
            // that is just the middle one.
            if (p.hollow && x > 0 && y > 0 && x + 1 < across.size() && y + 1 < down.size()) continue;
            quad({across[x].at, down[y].at, across[x].size, down[y].size}, {across[x].uv, down[y].uv, across[x].uv_size, down[y].uv_size},
                 c);
        }
    }
}

void Painter::shape(const BoxShape& shape, const Rect& box, const Color& color) {
    if (color.a <= 0) return;
    const auto place = _pages.shape(shape);
    // The picture reaches beyond the box on all sides, as a shadow needs, so the target grows by
    // the same amount.
    const float reach = shape.reach(), corner = static_cast<float>(shape.corner());
    const Rect to{box.x - reach, box.y - reach, box.w + 2 * reach, box.h + 2 * reach};
    // In a small box the corners stop at half its size. They serve as slices and as drawn size
    // alike, so they are cut off rather than squeezed: a corner of 12 in a target 16 wide shows
    // its outer 8 pixels.
    const float x = std::min(corner, to.w / 2), y = std::min(corner, to.h / 2);
    const Sides corners(x, y);
    const Rect middle{to.x + x, to.y + y, to.w - 2 * x, to.h - 2 * y};
    // A fill with a large middle is drawn in two parts, the rim from the picture and the middle by
    // plain(), which needs no texture for it. Borders and shadows leave the middle out altogether.
    const bool apart = shape.kind == BoxShape::Kind::fill && is_ground(middle);
    patch({place.texture, place.uv, Vec2(place.width, place.height), corners, corners, false, false,
           apart || shape.kind != BoxShape::Kind::fill},
          to, color);
    if (apart) plain(middle, color);
}

void Painter::box(const StyleBox& box, const Rect& rect, float opacity) {
    if (box.kind == StyleBox::Kind::flat) flat_box(box, rect, opacity);
    else if (box.kind == StyleBox::Kind::picture) picture_box(box, rect, opacity);
}

void Painter::flat_box(const StyleBox& box, const Rect& rect, float opacity) {
    const Rect pixels = to_pixels(rect);
    if (pixels.empty()) return;
    const float scale = std::min(_now.scale.x, _now.scale.y);
    const auto faded = [&](const Color& color) { return tinted(color.with_alpha(color.a * opacity)); };
    const auto half = [](float v) { return std::round(v * 2) / 2; };  // few different pictures
    // Held to half the shorter side: a radius of 10 at scale 1.3 is 13, but a box of 20 by 60
    // pixels gets 10.
    const float radius = half(std::min(box.radius * scale, std::min(pixels.w, pixels.h) / 2));
    // A border of one unit stays one pixel wide on a small screen.
    const auto width = [&](float v) { return v > 0 ? std::max(1.0f, std::round(v * scale)) : 0; };
    const Sides& b = box.border_width;
    const Sides border(width(b.left), width(b.top), width(b.right), width(b.bottom));

    // Shadow, fill, border, in this order, as each lies over the one before. An offset alone is
    // enough for a shadow, which then gets a softness of at least one pixel.
    if (box.shadow_size > 0 || box.shadow_offset != Vec2(0))
        shape({BoxShape::Kind::shadow, radius, {}, half(std::max(1.0f, box.shadow_size * scale)), glm::round(box.shadow_offset * scale)},
              pixels, faded(box.shadow));
    if (radius <= 0) plain(pixels, faded(box.fill));
    else shape({BoxShape::Kind::fill, radius, {}, 0, {0, 0}}, pixels, faded(box.fill));
    if (border != Sides()) shape({BoxShape::Kind::border, radius, border, 0, {0, 0}}, pixels, faded(box.border));
}

void Painter::picture_box(const StyleBox& box, const Rect& rect, float opacity) {
    const Rect pixels = to_pixels(rect);
    if (!box.picture || pixels.empty()) return;
    // Asked for at the picture's own size, because the slices are measured in its pixels.
    const auto place = _pages.image(box.picture, Vec2(box.picture->width, box.picture->height));
    if (!place.texture) return;
    Sides corners(box.slices.left * _now.scale.x, box.slices.top * _now.scale.y, box.slices.right * _now.scale.x,
                  box.slices.bottom * _now.scale.y);
    // One factor for both axes keeps the corners' proportions. Left and right corners of 30 each
    // in a box 40 wide give 40 / 60, so each is drawn 20 wide, and the top and bottom shrink
    // alike. The 1 in max() keeps a box without slices from dividing by zero.
    const float fit = std::min({1.0f, pixels.w / std::max(1.0f, corners.x()), pixels.h / std::max(1.0f, corners.y())});
    corners = {corners.left * fit, corners.top * fit, corners.right * fit, corners.bottom * fit};
    const Patch p{place.texture, place.uv, Vec2(place.width, place.height), box.slices, corners, box.tile_x, box.tile_y};
    const Color color = tinted(box.tint.with_alpha(box.tint.a * opacity)), more = beyond_one(color);
    patch(p, pixels, color);
    // Vertex colours end at 1, so a brighter tint adds the rest in a second, additive pass: a red
    // of 1.5 is drawn as 1, then 0.5 is added.
    if (more.r + more.g + more.b > 0) patch(p, pixels, more, true);
}

// --- pictures ---

void Painter::image(const ImagePtr& image, const Rect& rect, const Color& tint, const Rect& part) {
    const Rect pixels = to_pixels(rect);
    if (!image || pixels.empty() || !sees(rect)) return;
    // The size asked for is that of the whole picture, not of the part: half a picture shown 100
    // pixels wide asks for 200. Mirrored parts count by their absolute size, and 0.01 guards
    // against a part of no size.
    const auto place = _pages.image(image,
                                    Vec2(pixels.w / std::max(0.01f, std::fabs(part.w)), pixels.h / std::max(0.01f, std::fabs(part.h))));
    if (!place.texture) return;
    const Color color = tinted(tint), more = beyond_one(color);
    const Rect uv = part_of(place.uv, part);
    if (begin(place.texture, pixels)) quad(pixels, uv, packed(color));
    if (more.r + more.g + more.b > 0 && begin(place.texture, pixels, CanvasLook::picture, Vec4(0), true)) quad(pixels, uv, packed(more));
}

void Painter::texture(TextureId texture, const Rect& rect, const Color& tint, const Rect& part, CanvasLook look, Vec4 parameters) {
    const Rect pixels = to_pixels(rect);
    if (!pixels.empty() && begin(texture, pixels, look, parameters)) quad(pixels, part, packed(tinted(tint)));
}

// --- text ---

void Painter::letters(const TextBlock& block, Vec2 at, float rim, const uint32_t* colors, size_t color_count) {
    const Vec2 pen = to_pixels(at);
    // Letters are drawn at the size they have on screen. While a control is being scaled, their pictures are.
    const Vec2 stretch = _now.scale / _pixel_scale;
    // At the usual scale letters are snapped to pixels; while the control is stretched they keep
    // their fractions.
    const bool exact = std::fabs(stretch.x - 1) < 0.001f && std::fabs(stretch.y - 1) < 0.001f;
    const float size = block.font_size * _pixel_scale, edge = rim * _pixel_scale;
    for (const auto& line : block.lines) {
        const float top = pen.y + line.top * _now.scale.y, height = block.line_height * _now.scale.y;
        // Skips lines wholly above or below the clip before their letters are looked up. The rim
        // is added so that an outline reaching into view still shows.
        if (top + height + rim < _now.clip.y || top - rim > _now.clip.y + _now.clip.h) continue;
        const float base = top + block.ascent * _now.scale.y;
        for (uint32_t i = line.first; i < line.first + line.count; ++i) {
            const auto& letter = block.letters[i];
            float x = pen.x + (line.x + letter.x) * _now.scale.x, y = base;
            int shift = 0;
            if (exact) {
                // Splits x into a whole pixel and the nearest quarter, which picks one of four
                // pictures of the letter. 10.4 gives pixel 10 and shift 2; 10.9 is nearer to 11
                // and gives pixel 11 and shift 0.
                const float whole = std::floor(x + 0.125f);
                shift = clamp(static_cast<int>((x + 0.125f - whole) * 4), 0, 3);
                x = whole;
                y = std::round(y);
            }
            const auto place = _pages.letter(letter.glyph, size, shift, edge);
            if (!place.texture) continue;
            const Rect to{x + place.left * stretch.x, y - place.top * stretch.y, place.width * stretch.x, place.height * stretch.y};
            // Styles beyond the last colour take the last one, so a single colour serves all
            // letters. There must be at least one.
            if (begin(place.texture, to)) quad(to, place.uv, colors[std::min<size_t>(letter.style, color_count - 1)]);
        }
    }
}

void Painter::text(const TextBlock& block, Vec2 at, const TextLook& look, const std::vector<Color>& style_colors) {
    if (block.letters.empty()) return;
    // Each layer goes over the whole block before the next, so no letter's shadow or rim covers
    // its neighbour's face. The shadow is as wide as the outlined letter.
    if (look.shadow_color.a > 0) {
        const uint32_t shadow = packed(tinted(look.shadow_color));
        letters(block, at + look.shadow_offset, look.outline, &shadow, 1);
    }
    if (look.outline > 0 && look.outline_color.a > 0) {
        const uint32_t rim = packed(tinted(look.outline_color));
        letters(block, at, look.outline, &rim, 1);
    }
    if (style_colors.empty()) {
        const uint32_t plain = packed(tinted(look.color));
        return letters(block, at, 0, &plain, 1);
    }
    std::vector<uint32_t> colors;
    for (const Color& color : style_colors) colors.push_back(packed(tinted(color)));
    letters(block, at, 0, colors.data(), colors.size());
}

void Painter::text(const TextBlock& block, Vec2 at, const TextLook& look) {
    static const std::vector<Color> NONE;
    text(block, at, look, NONE);
}
void Painter::text(std::string_view line, Vec2 at, const TextLook& look) { text(lay_out(line, look), at, look); }

// --- free drawing: one pixel of fading edge around everything ---

// Triangles between two lines that run along `points` at the distances `from` and `to`.
void Painter::strip(const std::vector<Vec2>& points, const std::vector<Vec2>& sides, float from, float to, uint32_t from_color,
                    uint32_t to_color, bool closed) {
    // Needs a batch begun with the white texture. Each point gives two vertices, one at each
    // distance, and all of them use the same white spot.
    const Vec2 uv(_pages.white().uv.x, _pages.white().uv.y);
    const auto first = static_cast<uint32_t>(_list.vertices.size());
    const auto count = static_cast<uint32_t>(points.size());
    for (uint32_t i = 0; i < count; ++i) {
        vertex(points[i] + sides[i] * from, uv, from_color);
        vertex(points[i] + sides[i] * to, uv, to_color);
    }
    // An open strip has one segment fewer than points; a closed one joins the last point to the
    // first. Adding 1 to i instead of taking it from count keeps the unsigned sum right for an
    // empty list.
    for (uint32_t i = 0; i + (closed ? 0 : 1) < count; ++i) {
        const uint32_t a = first + 2 * i, b = first + 2 * ((i + 1) % count);
        for (uint32_t index : {a, a + 1, b + 1, a, b + 1, b}) _list.indices.push_back(index);
        _list.batches.back().count += 6;
    }
}

namespace {

// At each point the direction to the left of the way, longer in corners so that the width stays the same.
std::vector<Vec2> sides_of(const std::vector<Vec2>& points, bool closed) {
    const size_t n = points.size();
    const auto left = [&](size_t from, size_t to) {
        const Vec2 way = points[to] - points[from];
        const float length = glm::length(way);
        return length > 1e-5f ? Vec2(-way.y, way.x) / length : Vec2(0);
    };
    std::vector<Vec2> sides(n);
    for (size_t i = 0; i < n; ++i) {
        // The ends of an open line have one neighbour and use the direction of that one segment.
        // Needs at least two points.
        const Vec2 before = i > 0 || closed ? left((i + n - 1) % n, i) : left(0, 1);
        const Vec2 after = i + 1 < n || closed ? left(i, (i + 1) % n) : before;
        const Vec2 sum = before + after;
        const float square = glm::dot(sum, sum);
        // Scaling the sum by 2 / square keeps the width through a bend: at a right angle square is
        // 2 and the side 1.41 long. In sharp turns it would shoot far out, so below 0.3 the next
        // segment's own direction is taken.
        sides[i] = square > 0.3f ? sum * (2 / square) : after;
    }
    return sides;
}

// Needs at least one point, as the first one starts both limits.
Rect bounds_of(const std::vector<Vec2>& points, float more) {
    Vec2 low = points[0], high = points[0];
    for (Vec2 p : points) low = glm::min(low, p), high = glm::max(high, p);
    return {low.x - more, low.y - more, high.x - low.x + 2 * more, high.y - low.y + 2 * more};
}

}  // namespace

void Painter::line(const std::vector<Vec2>& points, float width, const Color& color, bool closed) {
    if (points.size() < 2) return;
    std::vector<Vec2> way(points);
    for (Vec2& p : way) p = to_pixels(p);
    const float half = std::max(0.5f, width * std::min(_now.scale.x, _now.scale.y) / 2);
    if (!begin(_pages.white().texture, bounds_of(way, half * 2 + 2))) return;
    const std::vector<Vec2> sides = sides_of(way, closed);
    const Color full = tinted(color);
    const uint32_t inner = packed(full), outer = packed(full.with_alpha(0));
    // Two fading strips, one pixel wide, lie around a solid one. At a width of 4 pixels the middle
    // is solid to 1.5 on each side and fades out at 2.5, so half the colour is left at the true
    // edge, 2.
    strip(way, sides, -half - 0.5f, -half + 0.5f, outer, inner, closed);
    strip(way, sides, -half + 0.5f, half - 0.5f, inner, inner, closed);
    strip(way, sides, half - 0.5f, half + 0.5f, inner, outer, closed);
}

void Painter::polygon(const std::vector<Vec2>& points, const Color& color) {
    if (points.size() < 3) return;
    std::vector<Vec2> way(points);
    Vec2 middle(0);
    float area = 0;
    for (Vec2& p : way) p = to_pixels(p), middle += p;
    middle /= static_cast<float>(way.size());
    for (size_t i = 0; i < way.size(); ++i) {
        const Vec2 a = way[i] - middle, b = way[(i + 1) % way.size()] - middle;
        // The sign of the area tells which way round the points run. When it is positive the sides
        // from sides_of() point inward and are turned, so either order of points works.
        area += a.x * b.y - a.y * b.x;
    }
    const auto white = _pages.white();
    if (!begin(white.texture, bounds_of(way, 1))) return;
    std::vector<Vec2> outward = sides_of(way, true);
    if (area > 0)
        for (Vec2& side : outward) side = -side;
    const Color full = tinted(color);
    const uint32_t inner = packed(full);
    const Vec2 uv(white.uv.x, white.uv.y);
    const uint32_t center = vertex(middle, uv, inner);
    const auto count = static_cast<uint32_t>(way.size());
    // Corners are drawn in by half a pixel, and the strip below fades from there to half a pixel
    // outside, which centres the soft edge on the true one. They directly follow the center
    // vertex, so corner i is center + 1 + i.
    for (uint32_t i = 0; i < count; ++i) vertex(way[i] - outward[i] * 0.5f, uv, inner);
    for (uint32_t i = 0; i < count; ++i) {
        for (uint32_t index : {center, center + 1 + i, center + 1 + (i + 1) % count}) _list.indices.push_back(index);
        _list.batches.back().count += 3;
    }
    strip(way, outward, -0.5f, 0.5f, inner, packed(full.with_alpha(0)), true);
}

void Painter::disc(Vec2 center, float radius, const Color& color) {
    StyleBox round{.fill = color, .radius = radius};
    // As a flat box its square is rounded to whole pixels, and the radius can be no more than half
    // of that.
    flat_box(round, {center.x - radius, center.y - radius, radius * 2, radius * 2}, 1);
}

void Painter::arc(Vec2 center, float radius, float from, float to, float width, const Color& color) {
    const float pixels = std::fabs(to - from) * radius * std::min(_now.scale.x, _now.scale.y);
    // About one step for four pixels of arc, between 6 and 128. A quarter turn of radius 100 at
    // scale 1 is 157 pixels long and gets 39 steps. `to` may be less than `from`; the length is
    // taken without its sign.
    const int steps = clamp(static_cast<int>(pixels / 4), 6, 128);
    std::vector<Vec2> points(steps + 1);
    for (int i = 0; i <= steps; ++i) {
        const float angle = from + (to - from) * i / steps;
        points[i] = center + radius * Vec2(std::cos(angle), std::sin(angle));
    }
    line(points, width, color);
}
