// The texture layers of a world's ground. Corners of ground meshes name two of them and how they mix.
#pragma once

#include "base/color.h"

#include <array>
#include <memory>
#include <string>

struct TerrainLayer {
    std::string texture, normal_map;  // paths; without a texture the ground shows `color`
    Color color{0.36f, 0.58f, 0.26f};
    float scale_m = 4;  // metres of one repeat
    float roughness = 0.9f, normal_depth = 1;
    bool operator==(const TerrainLayer&) const = default;
};

struct FarLand;

struct GroundLayers {
    static constexpr int MOST = 32;
    std::array<TerrainLayer, MOST> layers;
    int count = 1;
    uint32_t revision = 1;               // grows with every change
    std::shared_ptr<const FarLand> far;  // mountains beyond the end of the picture
    mutable bool shown = false;          // told by the renderer: their pictures are there
};
