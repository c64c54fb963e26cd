// What a packaged file must satisfy beyond being there. Sizes are those in the world, in metres: the file's own
// times the scale that the catalogs give it.
#pragma once

#include "base/math.h"

#include <span>
#include <string>

// clang-format off
enum class Fit : uint8_t {
    any,      // no size asked for
    exact,    // each side that is not 0, within 4 %
    at_most,  // no side longer, 0 being free
};
// clang-format on

struct WantedModel {
    std::string path;
    const char* family;
    Vec3 size{0}, scale{1};
    Fit fit = Fit::exact;
    int triangles = 0;       // at the finest; 0: the family's own limit
    const char* parts = "";  // names it must have, divided by spaces
    bool one_mesh = false;   // drawn by the hundred: one mesh with one material
    bool sold = false;       // has its picture for shops and catalogs beside it
    Box3 room;               // must be clear of everything; from the middle of the model's foot
};

struct WantedPicture {
    std::string path;
    const char* family;
    IVec2 size{0};  // 0: any
};

std::span<const WantedModel> wanted_models();
std::span<const WantedPicture> wanted_pictures();
std::span<const std::string> wanted_sounds();
std::span<const std::string> wanted_places();  // of the town, by the names that code looks for
