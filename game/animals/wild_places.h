// Where the herds of the countryside live. The same seed gives the same herds on every machine: one generator, drawn in
// a fixed order, and no function whose last digit depends on the platform.
#pragma once

#include "base/function.h"
#include "base/id.h"
#include "base/math.h"

#include <vector>

struct WildPlace {
    Id species;
    Vec3 home;  // the middle of its herd
    Vec3 at;
};

// The ground's height there; not a number where there is none.
using GroundHeight = Callback<float(float x, float z)>;

namespace WildPlaces {

constexpr int PACKS = 10, PER_PACK = 4;  // of each species, at most

std::vector<WildPlace> draw(int64_t seed, GroundHeight& height);
// Neither town, farm, water nor mountain, for whoever walks there.
bool allowed(const Vec3& place, GroundHeight& height);
float same_sine(float radians);  // bit for bit, everywhere; within a millionth of the real one

}  // namespace WildPlaces
