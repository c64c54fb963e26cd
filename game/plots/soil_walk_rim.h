// What one walks on where a soil bed lies: a flat lid a little below the earth, with sloping sides down to the grass,
// so that feet and wheels ride up onto it instead of bumping into a step. Metres from the middle of the cell.
#pragma once

#include "base/math.h"

#include <array>

namespace SoilWalkRim {

struct Measures {
    float center_span = 0;  // side of the flat top
    float rim_width = 0;    // of each slope, seen from above
    float lid_y = 0, outer_y = 0;
};

Measures measures(float visual_span, float lid_y);
// The corners of the top, then those of the base.
std::array<Vec3, 8> hull_points(const Measures& measures);

}  // namespace SoilWalkRim
