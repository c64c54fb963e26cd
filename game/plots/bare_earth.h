// Bare earth where feet tread every day: along the walls of buildings and inside the gate.
#pragma once

#include "game/plots/copies.h"

// What lies flat on the ground and lets it show is drawn before all else that one sees through, the lowest first: however
// near its middle is, it never covers what stands on it.
enum GroundOrder : int { EARTH_ORDER = -5, STAMP_ORDER, SHADE_ORDER };

// Covers `size` metres, and fades out over the last one on each side.
Copy lay_bare_earth(Copies& copies, const Vec3& middle, Vec2 size, float yaw = 0);
