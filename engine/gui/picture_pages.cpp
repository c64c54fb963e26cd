/*
 * Packs letters, box shapes and pictures into shared textures and remembers where each one went. A
 * request first looks among what is kept; on a miss the picture is drawn or scaled and handed to
 * put(), which frames it, finds room on the last page and uploads it. When the pages are used up,
 * put() throws them all away and raises the revision, so its callers must enter the new place in
 * their records after put(), not before. Large pictures get a texture of their own, which
 * forget_unused() destroys once nobody else holds them.
 */
#include "engine/gui/picture_pages.h"

#include "engine/models/scale_image.h"
#include "engine/resources/pixels.h"

#include <algorithm>

namespace {

constexpr int WIDTH = 1024, HEIGHT = 1024, MOST_PAGES = 16;  // larger ones would be felt when they are begun
constexpr int LARGEST_ON_PAGE = 512 * 256;                  // pixels; larger pictures have a texture of their own, which goes with them
constexpr int GAP = 1;
constexpr int PIXELS_STAY = 30;  // looks for what is unused: some seconds, for a window shows its pictures in several sizes

}  // namespace

PicturePages::~PicturePages() {
    for (const Page& page : _pages) _textures.destroy(page.texture);
    for (auto& [key, kept] : _images)
        if (kept.own_texture) _textures.destroy(kept.place.texture);
}

// All pages are full: only what is shown now will be asked for again.
void PicturePages::begin_anew() {
    for (const Page& page : _pages) _textures.destroy(page.texture);
    _pages.clear();
    _letters.clear();
    _shapes.clear();
    // These places lay in the textures just destroyed. Pictures with a texture of their own are
    // still good and stay.
    std::erase_if(_images, [](const auto& entry) { return !entry.second.own_texture; });
    // Were a texture id given out again, the old spot would otherwise pass in white() for one on
    // the new page.
    _white = {};
    ++_revision;
}

void PicturePages::forget_unused() {
    // Tested for equality, so an entry lets its pixels go at the thirtieth look and not again at
    // each later one.
    for (auto& [key, kept] : _images)
        if (++kept.looks == PIXELS_STAY) let_pixels_go(kept.image);
    // A count of 1 means that this entry alone still holds the picture. What lies on a page stays,
    // for its room cannot be given back singly.
    std::erase_if(_images, [this](const auto& entry) {
        if (!entry.second.own_texture || entry.second.image.use_count() > 1) return false;
        _textures.destroy(entry.second.place.texture);
        return true;
    });
}

// As low as it can lie on what is there.
bool PicturePages::Page::place(int w, int h) {
    // The edge is a row of steps that covers the whole width. The piece is tried at the left end
    // of each step, resting on the highest step beneath it; the lowest rest wins, the leftmost
    // among equals. With steps {0, 40, 100} and {100, 0, 924}, a piece of 50 by 20 goes to x 100,
    // y 0.
    size_t at = 0;
    y = HEIGHT;
    for (size_t i = 0; i < edge.size() && edge[i].x + w <= WIDTH; ++i) {
        int top = 0;
        for (size_t j = i; j < edge.size() && edge[j].x < edge[i].x + w; ++j) top = std::max(top, edge[j].y);
        if (top < y) y = top, at = i;
    }
    // Where no step leaves enough width, y is still HEIGHT and this refuses as well. The edge is
    // untouched so far, so a refusal does not spoil it.
    if (y + h > HEIGHT || w > WIDTH) return false;
    x = edge[at].x;
    while (at < edge.size() && edge[at].x + edge[at].width <= x + w) edge.erase(edge.begin() + static_cast<std::ptrdiff_t>(at));
    // A step covered in part loses its left end: in the example {100, 0, 924} becomes {150, 0,
    // 874}, and {100, 20, 50} is put before it.
    if (at < edge.size()) {
        edge[at].width -= x + w - edge[at].x;
        edge[at].x = x + w;
    }
    edge.insert(edge.begin() + static_cast<std::ptrdiff_t>(at), {x, y + h, w});
    return true;
}

PicturePages::Place PicturePages::put(int width, int height, const uint8_t* rgba) {
    // Its edge pixels are repeated around it, so that scaling never mixes in a neighbour.
    const int w = width + 2 * GAP, h = height + 2 * GAP;
    std::vector<uint8_t> framed(size_t(w) * h * 4);
    for (int y = 0; y < h; ++y) {
        for (int x = 0; x < w; ++x) {
            const int u = clamp(x - GAP, 0, width - 1), v = clamp(y - GAP, 0, height - 1);
            std::copy_n(rgba + (size_t(v) * width + u) * 4, 4, &framed[(size_t(y) * w + x) * 4]);
        }
    }
    // Room left on earlier pages is given up; only the last one is tried.
    if (_pages.empty() || !_pages.back().place(w, h)) {
        if (_pages.size() == MOST_PAGES) begin_anew();
        _pages.push_back({_textures.create(WIDTH, HEIGHT, false), {{0, 0, WIDTH}}});
        _pages.back().place(w, h);
    }
    const Page& page = _pages.back();
    _textures.write(page.texture, page.x, page.y, w, h, framed.data());
    Place place;
    place.texture = page.texture;
    // Without the frame: a picture 64 wide whose frame begins at x 0 gets x 1/1024 and width
    // 64/1024.
    place.uv = {float(page.x + GAP) / WIDTH, float(page.y + GAP) / HEIGHT, float(width) / WIDTH, float(height) / HEIGHT};
    place.width = static_cast<int16_t>(width);
    place.height = static_cast<int16_t>(height);
    return place;
}

const PicturePages::Place& PicturePages::white() {
    if (!_pages.empty() && _white.texture == _pages.back().texture) return _white;
    const std::vector<uint8_t> spot(4 * 4 * 4, 255);
    Place place = put(4, 4, spot.data());
    // The middle of the spot with no extent: every corner reads the same point, with white on all
    // sides of it.
    place.uv = {place.uv.x + 2.0f / WIDTH, place.uv.y + 2.0f / HEIGHT, 0, 0};
    _white = place;
    return _white;
}

const PicturePages::Place& PicturePages::letter(GlyphId glyph, float size_px, int shift, float rim) {
    // Sizes count in eighths of a pixel, and the glyph is drawn at the rounded size, so one key
    // stands for one picture: 13.3 becomes 106, drawn at 13.25.
    const uint64_t size = static_cast<uint64_t>(std::lround(size_px * 8)) & 0xFFFF,
                   edge = static_cast<uint64_t>(std::lround(rim * 8)) & 0xFF;
    // The parts stay apart only while the index fits 16 bits, the file 8 and the shift 4.
    const uint64_t key = uint64_t(glyph.index) | uint64_t(glyph.file) << 16 | size << 24 | uint64_t(shift) << 40 | edge << 44;
    auto found = _letters.find(key);
    if (found != _letters.end()) return found->second;

    const GlyphPicture picture = Fonts::book().draw(glyph, size / 8.0f, shift, edge / 8.0f);
    Place place;
    if (picture.width > 0 && picture.height > 0 && picture.width < WIDTH / 2 && picture.height < HEIGHT / 2) {
        if (picture.image) {
            place = put(picture.width, picture.height, picture.image->rgba.data());
        } else {
            std::vector<uint8_t> rgba(picture.alpha.size() * 4, 255);
            for (size_t i = 0; i < picture.alpha.size(); ++i) rgba[i * 4 + 3] = picture.alpha[i];
            place = put(picture.width, picture.height, rgba.data());
        }
        place.left = static_cast<int16_t>(picture.left);
        place.top = static_cast<int16_t>(picture.top);
    }
    // A glyph without a picture is kept too, with an empty place, so it is not drawn again at each
    // request.
    return _letters.emplace(key, place).first->second;
}

const PicturePages::Place& PicturePages::shape(const BoxShape& shape) {
    for (size_t i = _shapes.size(); i-- > 0;)
        if (_shapes[i].first == shape) return _shapes[i].second;
    const BoxShapePicture picture = draw_shape(shape);
    std::vector<uint8_t> rgba(picture.alpha.size() * 4, 255);
    for (size_t i = 0; i < picture.alpha.size(); ++i) rgba[i * 4 + 3] = picture.alpha[i];
    const Place place = put(picture.side, picture.side, rgba.data());
    _shapes.emplace_back(shape, place);
    return _shapes.back().second;
}

const PicturePages::Place& PicturePages::image(const ImagePtr& image, Vec2 wanted) {
    static const Place NONE;
    if (!image || image->width <= 0 || image->height <= 0) return NONE;
    // Halved while the next half still covers what is wanted: 256 by 256 for 60 by 60 stops at
    // level 2, which is 64 by 64.
    int level = 0;
    while (level < 6 && (image->width >> (level + 1)) >= wanted.x && (image->height >> (level + 1)) >= wanted.y) ++level;
    const ImageKey key{image.get(), level};
    auto found = _images.find(key);
    if (found != _images.end()) return found->second.place;

    bring_pixels_back(image);
    // Nothing is kept in this case, so a later request tries again.
    if (image->rgba.size() < size_t(image->width) * image->height * 4) return NONE;
    int width = image->width, height = image->height;
    Image smaller;
    if (level) {
        width = std::max(1, width >> level);
        height = std::max(1, height >> level);
        smaller = scaled_down(*image, width, height);
    }
    const uint8_t* pixels = level ? smaller.rgba.data() : image->rgba.data();
    // Holding the picture also keeps its address from being taken by another one, and the key is
    // that address.
    KeptImage kept{{}, image, width > WIDTH / 2 || height > HEIGHT / 2 || width * height > LARGEST_ON_PAGE};
    if (kept.own_texture) {
        kept.place.texture = _textures.create(width, height, false);
        _textures.write(kept.place.texture, 0, 0, width, height, pixels);
        kept.place.uv = {0, 0, 1, 1};
        kept.place.width = static_cast<int16_t>(width);
        kept.place.height = static_cast<int16_t>(height);
    } else {
        kept.place = put(width, height, pixels);
    }
    return _images.emplace(key, std::move(kept)).first->second.place;
}
