// What falling water is made of: a ribbon of two layers along a curve, soft spots for its mist, and the light of the hour
// for all of it.
#pragma once

#include "engine/models/model.h"

#include <span>
#include <vector>

struct FallRibbon {
    float width = 0.32f, thickness = 0.14f;
    int samples = 8;
    // How finely the curve is followed, how far ahead it looks for its direction, and which one it has at its end.
    float step_m = 0.08f, ahead_m = 0.05f;
    Vec3 last_way{0, -1, 0.15f};
};
// Points from the lip down. Texture coordinates go across and from the lip (0) to the foot (1).
MeshData fall_ribbon(std::span<const Vec3> points, const FallRibbon& ribbon);

// Of a named look that shows the water's texture and makes its own light.
Material water_look(Id shader, std::vector<std::pair<Id, Vec4>> parameters);
constexpr Vec4 only(float value) { return {value, 0, 0, 0}; }
