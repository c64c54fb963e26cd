// Shapes of style boxes as small grey pictures: the corners of fills, borders and soft shadows, cut like nine-patches.
// A box of any size is then nine smooth-edged rectangles instead of some hundred triangles.
#pragma once

#include "engine/gui/style.h"

#include <cstdint>
#include <vector>

struct BoxShape {
    enum class Kind : uint8_t { fill, border, shadow } kind = Kind::fill;
    float radius = 0;  // all in pixels
    Sides border;
    float soft = 0;  // shadow: width of the edge
    Vec2 offset{0};  // shadow: where the box lies above it is left out, so glass stays clear
    bool operator==(const BoxShape&) const = default;

    float reach() const;  // how far it stands out of the box
    int corner() const;   // pixels of the picture that belong to a corner
};

struct BoxShapePicture {
    int side = 0;  // 2 x corner + 2; the middle may be stretched
    std::vector<uint8_t> alpha;
};
BoxShapePicture draw_shape(const BoxShape& shape);
