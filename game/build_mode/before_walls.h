// Whoever points at a wall means the place before it, on his own side, with its back to the wall: a cupboard stands in the
// room that he is in, a bench against the house, front steps and ladders lead up to it. Nothing stands half in a wall, and
// indoor stairs end where a floor of the next story can begin.
#pragma once

#include "game/build_mode/spots.h"

struct FreePlace {
    Vec2 middle{0};
    float yaw = 0;  // degrees
};
// Of a free thing whose ray ends there, or nowhere. What stands against no wall keeps the builder's own yaw.
std::optional<FreePlace> before_walls(const BuildChoice& choice, const BuildRay& ray, const std::optional<Vec3>& ends,
                                      const BuildPlace& place);
