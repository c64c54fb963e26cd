// Bare earth where feet tread every day: along the walls of buildings and inside the gate.
#pragma once

#include "game/plots/copies.h"

// Covers `size` metres, and fades out over the last one on each side.
Copy lay_bare_earth(Copies& copies, const Vec3& middle, Vec2 size, float yaw = 0);
