// Canvas: what the interface wants drawn, as a flat list of triangles. The GUI fills it, the renderer draws it
// over the picture. Positions are pixels of the window, y down. Neither knows the other.
#pragma once

#include "base/color.h"
#include "engine/models/model.h"

#include <memory>
#include <vector>

// A picture on the GPU that the renderer owns and the interface only names. 0: none, plain white.
using TextureId = uint32_t;

enum class CanvasLook : uint8_t {
    picture,  // texture x colour
    glyph,    // the texture's alpha x colour: text
    bubble,   // the loading screen's round glass: parameters are fill 0..1 and seconds
    map       // part of a map picture, turned with the heading
};

struct CanvasVertex {
    float x, y;
    float u, v;
    uint32_t color;  // 0xAABBGGRR, straight alpha
};

struct CanvasBatch {
    TextureId texture = 0;
    CanvasLook look = CanvasLook::picture;
    bool additive = false;
    Rect clip;                      // in pixels; an empty one draws nothing
    uint32_t first = 0, count = 0;  // of the indices
    Vec4 parameters{0};
};

struct CanvasList {
    std::vector<CanvasVertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<CanvasBatch> batches;
    uint64_t revision = 0;  // unchanged since the last picture: the renderer uploads nothing
    void clear() {
        vertices.clear();
        indices.clear();
        batches.clear();
    }
};

// What the interface asks of the renderer. Implemented by engine/render; tests use an empty one.
class CanvasTextures {
public:
    virtual ~CanvasTextures() = default;
    virtual TextureId create(int width, int height, bool alpha_only, bool smooth = true) = 0;
    // Rewrites a part; rows lie close together, one byte a pixel for alpha_only, else four.
    virtual void write(TextureId texture, int x, int y, int width, int height, const void* pixels) = 0;
    virtual void destroy(TextureId texture) = 0;
};
