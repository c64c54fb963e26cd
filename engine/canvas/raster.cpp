/*
 * Draws lists of triangles into an Image on the processor, using textures kept in its own memory.
 * Textures are created and written first; draw looks them up by id when it runs, so it sees their
 * content of that moment. It fills the ground, then gives three indices at a time to triangle,
 * which mixes the corners, samples the texture and blends. Lists, batches and triangles are drawn
 * in the given order, so later ones lie on top.
 */
#include "engine/canvas/raster.h"

#include "base/files.h"

#include <algorithm>
#include <cstring>

TextureId CanvasRaster::create(int width, int height, bool alpha_only, bool smooth) {
    // Ids start at 1, because 0 means no texture, and a destroyed one is not handed out again. New
    // pixels are zero, thus transparent.
    _textures[++_last] = {width, height, alpha_only, smooth, std::vector<uint8_t>(size_t(width) * height * (alpha_only ? 1 : 4))};
    return _last;
}

void CanvasRaster::write(TextureId id, int x, int y, int width, int height, const void* pixels) {
    const auto found = _textures.find(id);
    if (found == _textures.end()) return;
    Texture& t = found->second;
    const size_t bytes = t.alpha_only ? 1 : 4;
    // Source rows are packed, the texture's are t.width apart, hence a copy per row. The caller
    // must keep the rectangle inside the texture.
    for (int row = 0; row < height; ++row)
        std::memcpy(&t.pixels[(size_t(y + row) * t.width + x) * bytes], static_cast<const uint8_t*>(pixels) + size_t(row) * width * bytes,
                    width * bytes);
}

Color CanvasRaster::sample(const Texture& t, float u, float v) {
    const auto at = [&](int x, int y) -> Color {
        // Beyond the border the outermost texels repeat, so a smooth read at u = 0 or 1 stays
        // inside the array.
        const size_t i = size_t(clamp(y, 0, t.height - 1)) * t.width + clamp(x, 0, t.width - 1);
        if (t.alpha_only) return {1, 1, 1, t.pixels[i] / 255.0f};
        const uint8_t* p = &t.pixels[i * 4];
        return {p[0] / 255.0f, p[1] / 255.0f, p[2] / 255.0f, p[3] / 255.0f};
    };
    // Texel centres lie at halves: with a width of 4, u = 0.125 gives x = 0, exactly texel 0, and
    // u = 0.5 gives 1.5, midway between texels 1 and 2.
    const float x = u * t.width - 0.5f, y = v * t.height - 0.5f;
    if (!t.smooth) return at(static_cast<int>(std::lround(x)), static_cast<int>(std::lround(y)));
    const int ix = static_cast<int>(std::floor(x)), iy = static_cast<int>(std::floor(y));
    return at(ix, iy).lerp(at(ix + 1, iy), x - ix).lerp(at(ix, iy + 1).lerp(at(ix + 1, iy + 1), x - ix), y - iy);
}

// The round glass, without its waves: enough to see where it is and how full.
static Color bubble(float u, float v, float fill) {
    if (std::hypot(u - 0.5f, v - 0.5f) > 0.5f) return {0, 0, 0, 0};
    // v grows downward, so a fill of 0.25 colours the part with v above 0.75: the bottom quarter.
    return v > 1 - fill ? Color(0.35f, 0.75f, 0.58f) : Color(0.07f, 0.19f, 0.16f);
}

void CanvasRaster::triangle(Image& to, const CanvasVertex* const c[3], const CanvasBatch& batch, const Texture* texture) const {
    const auto edge = [](const CanvasVertex& a, const CanvasVertex& b, float x, float y) {
        return (b.x - a.x) * (y - a.y) - (b.y - a.y) * (x - a.x);
    };
    const float area = edge(*c[0], *c[1], c[2]->x, c[2]->y);
    // A triangle without area covers nothing, and the weights below are divided by the area.
    if (std::fabs(area) < 1e-6f) return;
    const Rect clip = batch.clip.intersection({0, 0, float(to.width), float(to.height)});
    const auto [low_x, high_x] = std::minmax({c[0]->x, c[1]->x, c[2]->x});
    const auto [low_y, high_y] = std::minmax({c[0]->y, c[1]->y, c[2]->y});
    // Takes pixels whose centres lie in the range: from 2.5 to 5.5 gives x0 = 2 and x1 = 5, so 2,
    // 3 and 4 are drawn.
    const int x0 = static_cast<int>(std::ceil(std::max(low_x, clip.x) - 0.5f)),
              x1 = static_cast<int>(std::ceil(std::min(high_x, clip.x + clip.w) - 0.5f));
    const int y0 = static_cast<int>(std::ceil(std::max(low_y, clip.y) - 0.5f)),
              y1 = static_cast<int>(std::ceil(std::min(high_y, clip.y + clip.h) - 0.5f));
    // A pixel on an edge that two triangles share belongs to one of them only.
    const auto covers = [&](const CanvasVertex& a, const CanvasVertex& b, float weight) {
        // Zero means that the centre lies exactly on the edge. Neighbours run along a shared edge
        // in opposite directions, so one accepts it and the other refuses; otherwise translucent
        // shapes would show a seam.
        if (weight != 0) return weight > 0;
        const float dx = (b.x - a.x) * (area > 0 ? 1 : -1), dy = (b.y - a.y) * (area > 0 ? 1 : -1);
        return dy < 0 || (dy == 0 && dx > 0);
    };
    const auto byte = [](uint32_t color, int shift) { return ((color >> shift) & 255) / 255.0f; };
    for (int y = y0; y < y1; ++y) {
        for (int x = x0; x < x1; ++x) {
            const float px = x + 0.5f, py = y + 0.5f;
            // Each weight is its corner's share, and the three add up to 1. Dividing by the signed
            // area makes them positive inside for either winding.
            const float w0 = edge(*c[1], *c[2], px, py) / area, w1 = edge(*c[2], *c[0], px, py) / area,
                        w2 = edge(*c[0], *c[1], px, py) / area;
            if (!covers(*c[1], *c[2], w0) || !covers(*c[2], *c[0], w1) || !covers(*c[0], *c[1], w2)) continue;
            const auto mix = [&](int shift) {
                return byte(c[0]->color, shift) * w0 + byte(c[1]->color, shift) * w1 + byte(c[2]->color, shift) * w2;
            };
            Color color(mix(0), mix(8), mix(16), mix(24));
            if (texture) {
                const Color sampled = sample(*texture, c[0]->u * w0 + c[1]->u * w1 + c[2]->u * w2,
                                             c[0]->v * w0 + c[1]->v * w1 + c[2]->v * w2);
                color = batch.look == CanvasLook::glyph ? color.with_alpha(color.a * sampled.a) : color * sampled;
            }
            if (batch.look == CanvasLook::bubble)
                color = color *
                    bubble(c[0]->u * w0 + c[1]->u * w1 + c[2]->u * w2, c[0]->v * w0 + c[1]->v * w1 + c[2]->v * w2, batch.parameters.x);
            uint8_t* p = &to.rgba[(size_t(y) * to.width + x) * 4];
            // Half opaque white over black gives 127.5 + 0.5 = 128. Additive keeps all that is
            // below, so the sum needs the limit of 255. The picture's own alpha stays 255.
            const float below = batch.additive ? 1 : 1 - color.a, own[3] = {color.r, color.g, color.b};
            for (int i = 0; i < 3; ++i) p[i] = static_cast<uint8_t>(std::min(255.0f, own[i] * color.a * 255 + p[i] * below + 0.5f));
        }
    }
}

Image CanvasRaster::draw(const std::vector<const CanvasList*>& lists, int width, int height, const Color& ground) const {
    Image image{width, height, std::vector<uint8_t>(size_t(width) * height * 4, 255)};
    const auto byte = [](float v) { return static_cast<uint8_t>(clamp(v, 0.0f, 1.0f) * 255 + 0.5f); };
    for (size_t i = 0; i < image.rgba.size(); i += 4) {
        image.rgba[i] = byte(ground.r);
        image.rgba[i + 1] = byte(ground.g);
        image.rgba[i + 2] = byte(ground.b);
    }
    for (const CanvasList* list : lists) {
        for (const CanvasBatch& batch : list->batches) {
            const auto found = _textures.find(batch.texture);
            // An incomplete triple at the end is dropped: a count of 7 draws two triangles.
            for (uint32_t i = batch.first; i + 2 < batch.first + batch.count; i += 3) {
                const CanvasVertex* corners[3];
                for (int k = 0; k < 3; ++k) corners[k] = &list->vertices[list->indices[i + k]];
                // An unknown id, 0 included, draws with the corner colours alone.
                triangle(image, corners, batch, found == _textures.end() ? nullptr : &found->second);
            }
        }
    }
    return image;
}

bool write_png(const Image& image, const std::string& path) { return bool(write_file(path, png_bytes(image))); }
