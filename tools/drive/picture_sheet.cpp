/*
 * Shrinks each picture twice, to a tile for viewing and to a tiny copy for comparing. The tiny
 * copies are checked against PNG files in a folder or written there, while the tiles are joined
 * into one JPEG. Pictures have to be added before comparing, accepting or saving, which work on
 * the places gathered so far.
 */
#include "tools/drive/picture_sheet.h"

#include "base/files.h"
#include "base/text.h"
#include "engine/models/scale_image.h"

#include <algorithm>
#include <cmath>

constexpr int SMALL_WIDTH = 64, SMALL_HEIGHT = 36, TILE_WIDTH = 384, TILE_HEIGHT = 216, COLUMNS = 5;
constexpr int AREA = 6;  // pixels of a small copy

static std::string kept_file(const std::string& folder, const std::string& name) { return folder + "/" + name + ".png"; }
// A file that cannot be read becomes empty data, and the reason is dropped: callers just ask
// whether a picture came back.
static std::shared_ptr<Image> kept_copy(const std::string& folder, const std::string& name) {
    std::string error;
    return read_image(read_file(kept_file(folder, name)).value_or(""), error);
}

void PictureSheet::add(const std::string& name, const Image& picture) {
    _places.push_back({name, scaled_down(picture, TILE_WIDTH, TILE_HEIGHT), scaled_down(picture, SMALL_WIDTH, SMALL_HEIGHT)});
}

PictureSheet::Difference PictureSheet::difference(const Image& a, const Image& b) {
    // Different sizes count as the greatest difference, placed in the middle, so they cannot pass.
    if (a.width != b.width || a.height != b.height) return {1, {0.5f, 0.5f}};
    Difference worst;
    // The square moves by one pixel at a time, so areas overlap and a change is not split by a
    // fixed grid.
    for (int y = 0; y + AREA <= a.height; ++y)
        for (int x = 0; x + AREA <= a.width; ++x)
            for (int part = 0; part < 3; ++part) {
                int sum = 0;
                for (int i = 0; i < AREA * AREA; ++i) {
                    const size_t at = (size_t(y + i / AREA) * size_t(a.width) + size_t(x + i % AREA)) * 4 + size_t(part);
                    // Signed differences are summed before the absolute value is taken, so lighter
                    // and darker pixels cancel out within an area. Details that shift a little
                    // hardly count, an evenly changed patch does.
                    sum += a.rgba[at] - b.rgba[at];
                }
                // Scales to 0..1 per colour channel: 20 steps of 255 throughout an area give 0.078
                // and pass, 21 give 0.082 and do not.
                const float apart = std::fabs(static_cast<float>(sum)) / (255.0f * AREA * AREA);
                if (apart <= worst.most) continue;
                // The area's centre: with x at 10 in a copy 64 wide, (10 + 3) / 64 is about 0.20
                // across.
                worst = {apart, (Vec2(x, y) + AREA / 2.0f) / Vec2(a.width, a.height)};
            }
    return worst;
}

std::string PictureSheet::compare(const std::string& folder) const {
    std::string wrong;
    for (const Place& place : _places) {
        const auto kept = kept_copy(folder, place.name);
        if (!kept) {
            wrong += place.name + " has no kept copy yet\n";
            continue;
        }
        const Difference d = difference(*kept, place.small);
        if (d.most > MOST_APART)
            wrong += format_text("%s looks otherwise, most of all %.0f %% across and %.0f %% down: %.2f, and at most %.2f pass\n",
                                 {place.name, d.at.x * 100.0, d.at.y * 100.0, double(d.most), double(MOST_APART)});
    }
    return wrong;
}

std::string PictureSheet::accept(const std::string& folder) const {
    for (const Place& place : _places) {
        // What looks the same keeps its file.
        const auto kept = kept_copy(folder, place.name);
        // Stricter than `compare`: an average shift of 6 steps (0.024) keeps the file, 7 (0.027)
        // replaces it. The first failed write ends the loop, with earlier files already replaced.
        if (kept && difference(*kept, place.small).most <= MOST_APART / 3) continue;
        if (const FileResult written = write_file(kept_file(folder, place.name), png_bytes(place.small)); !written) return written.error;
    }
    return "";
}

std::string PictureSheet::save(const std::string& path) const {
    // Rounds up: 11 places need (11 + 4) / 5 = 3 rows.
    const int rows = (static_cast<int>(_places.size()) + COLUMNS - 1) / COLUMNS;
    Image sheet{COLUMNS * TILE_WIDTH, rows * TILE_HEIGHT, {}};
    sheet.rgba.resize(size_t(sheet.width) * size_t(sheet.height) * 4);
    for (size_t i = 0; i < _places.size(); ++i)
        for (int y = 0; y < TILE_HEIGHT; ++y) {
            // Place 7 lands in row 1, column 2, so its tile begins 216 pixels down and 768 across.
            const size_t row = i / COLUMNS * TILE_HEIGHT + size_t(y), column = i % COLUMNS * TILE_WIDTH;
            const uint8_t* from = &_places[i].tile.rgba[size_t(y) * TILE_WIDTH * 4];
            std::copy(from, from + TILE_WIDTH * 4, &sheet.rgba[(row * size_t(sheet.width) + column) * 4]);
        }
    return write_file(path, jpg_bytes(sheet, 85)).error;
}
