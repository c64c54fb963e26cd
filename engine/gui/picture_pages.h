// PicturePages: letters and small pictures, packed side by side on a few large textures, so that a whole window is
// drawn with one or two of them. Letters are white there and take their colour from the vertices. Owned by the Gui.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/gui/box_shapes.h"
#include "engine/gui/style.h"

#include <unordered_map>

class PicturePages {
public:
    struct Place {
        TextureId texture = 0;
        Rect uv;                        // fractions of the texture
        int16_t left = 0, top = 0;      // letters: from the pen to the upper left corner, y up
        int16_t width = 0, height = 0;  // pixels
    };

    explicit PicturePages(CanvasTextures& textures) : _textures(textures) {}
    ~PicturePages();

    const Place& letter(GlyphId glyph, float size_px, int shift, float rim);
    // `wanted` is the size on screen in pixels: a much larger picture is kept smaller, so it does not flicker.
    const Place& image(const ImagePtr& image, Vec2 wanted);
    const Place& shape(const BoxShape& shape);
    const Place& white();  // a plain white spot, on the page in use

    // Lets go of large pictures that nobody shows any more, and of the pixels of those that are here by now.
    void forget_unused();

    // Places named before a change of the revision are gone: pictures made of them are drawn anew.
    uint32_t revision() const { return _revision; }

private:
    struct Page {
        struct Step {
            int x, y, width;
        };
        TextureId texture;
        std::vector<Step> edge;  // of what is there, from left to right
        int x = 0, y = 0;        // what was placed last

        bool place(int w, int h);  // false: no room
    };
    struct ImageKey {
        const Image* image;
        int level;  // halved so often
        bool operator==(const ImageKey&) const = default;
    };
    struct Hash {
        size_t operator()(const ImageKey& k) const { return std::hash<const void*>()(k.image) * 31 + k.level; }
    };
    struct KeptImage {
        Place place;
        ImagePtr image;
        bool own_texture;
        int looks = 0;  // for what is unused, since it came
    };

    Place put(int width, int height, const uint8_t* rgba);
    void begin_anew();

    CanvasTextures& _textures;
    std::vector<Page> _pages;
    std::unordered_map<uint64_t, Place> _letters;
    std::unordered_map<ImageKey, KeptImage, Hash> _images;
    std::vector<std::pair<BoxShape, Place>> _shapes;  // a window has a dozen; the last used are near the end
    Place _white;
    uint32_t _revision = 1;
};
