// What one walks on where a soil bed lies: a flat lid a little below the earth one sees, with slopes down to the grass,
// so that feet and wheels ride up onto it instead of bumping into a step. Toward another bed there is no slope: their
// lids meet. Metres from the middle of the cell.
#pragma once

#include "base/math.h"

#include <array>

namespace SoilWalkRim {

// On which sides another bed lies; several can be joined.
enum Beside : uint8_t { PLUS_X = 1, MINUS_X = 2, PLUS_Z = 4, MINUS_Z = 8, ALL_SIDES = 15 };

// The corners of the top, then those of the base.
std::array<Vec3, 8> hull_points(float lid_y, uint8_t beside);

}  // namespace SoilWalkRim
