// How high the ground lies in the scene that runs.
#pragma once

#include "engine/scene/scene_tree.h"
#include "engine/terrain/terrain_view.h"
#include "rules/map.h"

// The ground of the current scene; nullptr in the lobby, in previews and outside the tree.
inline TerrainView* find_terrain(const Node* from) {
    Node* scene = from && from->tree() ? from->tree()->scene() : nullptr;
    if (auto* terrain = dynamic_cast<TerrainView*>(scene)) return terrain;
    return scene ? scene->child<TerrainView>("Terrain") : nullptr;
}
// Not a number where there is no ground.
inline float height_at_raw(const TerrainView* terrain, float x, float z) {
    const float height = terrain ? terrain->height(x, z) : NAN;
    return std::isfinite(height) ? height : NAN;
}
// Always a height: that of the plains where there is no ground.
inline float height_at(const TerrainView* terrain, float x, float z) {
    const float height = height_at_raw(terrain, x, z);
    return std::isnan(height) ? MC::H_PLAINS : height;
}
// Where a plot's middle stands: the mean of the ground below it, so that no edge hangs in the air for the others' sake.
inline float plot_height_at(const TerrainView* terrain, float x, float z) {
    constexpr float SIDE = MC::PLOT_SIZE * 0.45f;
    float sum = 0;
    int count = 0;
    for (const float dx : {-SIDE, 0.0f, SIDE})
        for (const float dz : {-SIDE, 0.0f, SIDE}) {
            const float height = height_at_raw(terrain, x + dx, z + dz);
            if (std::isnan(height)) continue;
            sum += height;
            ++count;
        }
    return count ? sum / static_cast<float>(count) : MC::H_PLAINS;
}
