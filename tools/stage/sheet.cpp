/*
 * Copies equally large RGBA pictures into one grid, filled row by row from the top left, and
 * halves a picture by way of scaled_down.
 */
#include "tools/stage/sheet.h"

#include "engine/models/scale_image.h"

#include <algorithm>

Image sheet_of(const std::vector<Image>& pictures, int columns) {
    // The first picture sets the cell size, so the list must not be empty, and columns must be
    // above 0. Rows round up: 7 pictures in 3 columns give (7 + 2) / 3 = 3.
    const int w = pictures[0].width, h = pictures[0].height, rows = (static_cast<int>(pictures.size()) + columns - 1) / columns;
    Image sheet{w * columns, h * rows, {}};
    // Cells that get no picture stay opaque white.
    sheet.rgba.assign(static_cast<size_t>(sheet.width) * static_cast<size_t>(sheet.height) * 4, 255);
    for (size_t i = 0; i < pictures.size(); ++i) {
        const size_t left = i % static_cast<size_t>(columns) * static_cast<size_t>(w),
                     top = i / static_cast<size_t>(columns) * static_cast<size_t>(h);
        for (size_t y = 0; y < static_cast<size_t>(h); ++y)
            std::copy_n(&pictures[i].rgba[y * static_cast<size_t>(w) * 4], w * 4,
                        &sheet.rgba[((top + y) * static_cast<size_t>(sheet.width) + left) * 4]);
    }
    return sheet;
}

Image half_as_large(const Image& picture) { return scaled_down(picture, picture.width / 2, picture.height / 2); }
