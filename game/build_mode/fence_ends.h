// A fence grows piece by piece: the next one begins where one of those that stand ends, straight on or round a corner.
#pragma once

#include "game/build_mode/before_walls.h"

// Where the piece's middle goes; where the builder wants it, if no end is near.
Vec2 joined_to_fence(Id piece, const FreePlace& wanted, std::span<const Building> buildings);
