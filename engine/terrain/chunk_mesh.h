// The mesh of one square of the ground, as coarse as it may be: level grass becomes two triangles, a path keeps
// its edge, a hill its shape.
#pragma once

#include "engine/models/model.h"
#include "engine/terrain/terrain.h"

// Squares have 32 x 32 cells of 4 m.
struct ChunkGrid {
    static constexpr int CELLS = 32, SIDE = CELLS + 1;
    std::array<float, SIDE * SIDE> heights;
    std::array<uint32_t, SIDE * SIDE> controls;
    std::array<float, size_t(SIDE) * SIDE> drifts{};  // of grass, see drifts.h
    std::array<Vec3, SIDE * SIDE> normals;
    Vec3 origin{0};     // of its first corner
    bool whole = true;  // every height is known
};
ChunkGrid chunk_grid(const Terrain& terrain, IVec2 chunk);  // 0..31 each; outside the ground goes on as at its edge

// Finest first, relative to the grid's origin. Surface 0 shows one layer, surface 1 mixes up to three; corners name them
// in `joints` and their shares in `weights`.
std::vector<MeshPtr> chunk_levels(const ChunkGrid& grid, const Material& one_layer, const Material& mixed);
