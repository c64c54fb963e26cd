// Legs for animals whose models are one stiff piece: the points of each leg are found by where the feet stand, and hang
// on a joint of their own. Without matrices they look as before.
#pragma once

#include "engine/models/model.h"

#include <array>

struct Legged {
    ModelPtr model;            // the same one, to be bent by its skin 0: the body, then the legs
    std::vector<Vec3> joints;  // left front, right front, left hind, right hind, or left and right; in the model's units
    float length = 0;          // of a leg
};
// Made once for each model. Without joints when no feet can be told apart.
const Legged& with_legs(const ModelPtr& model);

// One matrix for each bone: the legs swing by that angle, those across from each other together.
std::array<Mat4, 5> swung(const Legged& animal, float angle);
