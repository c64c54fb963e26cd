// PictureSheet: places of the running game, as one sheet to look at and as small copies that are compared with kept ones.
// Both judge areas as large as a person: weather, a driver's rounding or a new flower pot change little there, a missing
// sky or wall much.
#pragma once

#include "engine/models/model.h"

#include <string>
#include <vector>

class PictureSheet {
public:
    void add(const std::string& name, const Image& picture);
    bool empty() const { return _places.empty(); }

    // "" or one line for each place that looks otherwise than its kept copy, or has none.
    std::string compare(const std::string& kept_folder) const;
    std::string accept(const std::string& kept_folder) const;  // "" or what could not be written
    std::string save(const std::string& path) const;           // as a .jpg

    static constexpr float MOST_APART = 0.08f;  // that counts as the same place
    // How far apart two small copies are in the worst area, 0..1, and where that is.
    struct Difference {
        float most = 0;
        Vec2 at{0};  // 0..1 across and down
    };
    static Difference difference(const Image& a, const Image& b);

private:
    struct Place {
        std::string name;
        Image tile, small;
    };
    std::vector<Place> _places;
};
