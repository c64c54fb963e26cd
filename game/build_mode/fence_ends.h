// A fence grows piece by piece: the next one begins where one of those that stand ends, straight on or round a corner.
#pragma once

#include "game/build_mode/before_walls.h"

#include <array>

// Of a fence piece that is not turned, in metres from its middle; twice 0: it is none.
std::array<Vec2, 2> fence_ends(Id piece);
// Where its middle goes; where the builder wants it, if no end is near.
Vec2 joined_to_fence(Id piece, const FreePlace& wanted, std::span<const Building> buildings);
