// Drifts of lighter and darker grass, as colours of vertices: they cost no pixel anything.
#pragma once

#include "base/color.h"

// Of all ground that has drifts; so far above 1 that the lightest grass stays a colour.
constexpr float DRIFT_BRIGHTENS = 1.08f;

// At a place of the world, -1 (deep green) to 1 (dry and light).
float drift_at(float x, float z);
uint32_t drift_color(float drift);  // 0: the ground as it is
