/*
 * Shrinks a picture by mapping each new pixel back to a block of source pixels and averaging that
 * block.
 */
#include "engine/models/scale_image.h"

#include <algorithm>

Image scaled_down(const Image& image, int width, int height) {
    Image small{width, height, std::vector<uint8_t>(size_t(width) * height * 4)};
    for (int y = 0; y < height; ++y) {
        // Blocks meet without gap or overlap: 5 rows into 2 give rows 0-1 and 2-4. The max keeps a
        // block at least one row high.
        const int y0 = y * image.height / height, y1 = std::max(y0 + 1, (y + 1) * image.height / height);
        for (int x = 0; x < width; ++x) {
            const int x0 = x * image.width / width, x1 = std::max(x0 + 1, (x + 1) * image.width / width);
            uint32_t sum[4] = {0, 0, 0, 0};
            for (int v = y0; v < y1; ++v) {
                for (int u = x0; u < x1; ++u) {
                    const uint8_t* from = &image.rgba[(size_t(v) * image.width + u) * 4];
                    for (int c = 0; c < 3; ++c) sum[c] += uint32_t(from[c]) * from[3];
                    sum[3] += from[3];
                }
            }
            uint8_t* to = &small.rgba[(size_t(y) * width + x) * 4];
            // A wholly transparent block has an alpha sum of 0 and becomes black instead of
            // dividing by it.
            for (int c = 0; c < 3; ++c) to[c] = sum[3] ? static_cast<uint8_t>(sum[c] / sum[3]) : 0;
            to[3] = static_cast<uint8_t>(sum[3] / static_cast<uint32_t>((y1 - y0) * (x1 - x0)));
        }
    }
    return small;
}
