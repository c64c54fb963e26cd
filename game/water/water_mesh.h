// The surface of a water as triangles: fine along its shores, coarse in the middle, and none where the ground hides it.
#pragma once

#include "engine/models/model.h"
#include "engine/terrain/terrain.h"
#include "game/water/water_shape.h"

#include <span>

constexpr float WATER_TILE_M = 128;

// One square of it, as wide as WATER_TILE_M, relative to its corner (x, z); nullptr where no water is seen. Where several
// waters lie one above the other the highest is drawn. Surface 0 is so deep that no ground shows: it is drawn first and saves the
// ground below it. Surface 1 is not.
// Texture coordinates are the depth and how far the shore is, in metres.
MeshPtr water_tile(const Terrain& ground, std::span<const WaterShape> waters, size_t own, IVec2 tile, const Material& deep,
                   const Material& shallow);
