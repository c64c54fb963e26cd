// How high the ground lies in the scene that runs. Whoever includes this links engine_terrain.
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
inline float ground_height_raw(const TerrainView* terrain, float x, float z) {
    const float height = terrain ? terrain->height(x, z) : NAN;
    return std::isfinite(height) ? height : NAN;
}
// Always a height: that of the plains where there is no ground.
inline float ground_height(const TerrainView* terrain, float x, float z) {
    const float height = ground_height_raw(terrain, x, z);
    return std::isnan(height) ? MC::H_PLAINS : height;
}
