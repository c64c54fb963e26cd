// Whoever points at a wall means the place before it, on his own side: a cupboard goes against the wall of the room that
// he stands in, a bench against the house.
#pragma once

#include "game/build_mode/spots.h"

// Where the middle of a free thing stands when the ray would carry it to `ends`, or on for ever, through such a wall.
std::optional<Vec2> before_walls(const BuildingDef& thing, float yaw, const BuildRay& ray, const std::optional<Vec3>& ends,
                                 const BuildPlace& place);
