/*
 * Boils the terrain down to a coarse grid of corners with normals and colours, keeps the cells
 * that reach above the plains, and lays a flat floor around and beneath them. make_far_land fills
 * the grid's corners first and names cells by their indices; add_floor then appends its own
 * corners to the same list, so indices already handed out stay valid.
 */
#include "engine/terrain/far_land.h"

#include "engine/render/ground.h"

#include <algorithm>

// Flat as far as there is haze: around the terrain, whose picture it shows, in larger steps.
static void add_floor(FarLand& land) {
    constexpr float STEP_M = 128, LEVEL_M = 6;
    // This makes 39 lines each way: 33 from -2048 to 2048, 128 m apart, and three far ones on
    // either side.
    std::vector<float> lines{-9000, -5000, -3000};
    for (float at = -Terrain::HALF; at <= Terrain::HALF; at += STEP_M) lines.push_back(at);
    lines.insert(lines.end(), {3000, 5000, 9000});
    const auto first = static_cast<uint32_t>(land.corners.size()), side = static_cast<uint32_t>(lines.size());
    for (const float z : lines)
        for (const float x : lines) land.corners.push_back({{x, LEVEL_M, z}, {0, 1, 0}, VALLEY_GREEN});
    for (uint32_t z = 0; z + 1 < side; ++z)
        for (uint32_t x = 0; x + 1 < side; ++x) {
            const uint32_t at = first + z * side + x;
            land.floor.push_back({at, at + side, at + side + 1, at + 1});
        }
    land.picture_m = 2 * Terrain::HALF;
}

std::shared_ptr<FarLand> make_far_land(const Terrain& terrain, const GroundLayers& layers) {
    constexpr int STEP = 16, SIDE = Terrain::SAMPLES / STEP;  // of the terrain's own samples
    constexpr float RISES = 14;
    auto land = std::make_shared<FarLand>();
    // Step 64 would be sample 1024, one past the last, so the outermost corner takes sample 1023
    // and lies at 2044 m.
    auto at = [](int i) { return std::min(i * STEP, Terrain::SAMPLES - 1); };
    auto height = [&](int x, int z) {
        const float h = terrain.sample(at(std::clamp(x, 0, SIDE)), at(std::clamp(z, 0, SIDE)));
        return std::isfinite(h) ? h : 0;
    };
    for (int z = 0; z <= SIDE; ++z)
        for (int x = 0; x <= SIDE; ++x) {
            // 128 m, the distance between the two neighbours whose heights are compared.
            const float wide = 2 * STEP * Terrain::SPACING;
            const Vec3 normal = glm::normalize(Vec3(height(x - 1, z) - height(x + 1, z), wide, height(x, z - 1) - height(x, z + 1)));
            const uint32_t control = terrain.control(at(x), at(z));
            const int layer = Terrain::blend(control) > 0.45f ? Terrain::overlay_layer(control) : Terrain::base_layer(control);
            const Vec3 color = layers.layers[static_cast<size_t>(layer)].color.rgb();
            land->corners.push_back({{static_cast<float>(at(x)) * Terrain::SPACING - Terrain::HALF, height(x, z),
                                      static_cast<float>(at(z)) * Terrain::SPACING - Terrain::HALF},
                                     normal,
                                     color * color});
        }
    for (int z = 0; z < SIDE; ++z)
        for (int x = 0; x < SIDE; ++x) {
            const auto first = static_cast<uint32_t>(z * (SIDE + 1) + x);
            const std::array<uint32_t, 4> cell{first, first + SIDE + 1, first + SIDE + 2, first + 1};
            // One corner above 14 m keeps the whole cell, so a hill's foot still runs down towards
            // the floor at 6 m.
            if (std::any_of(cell.begin(), cell.end(), [&](uint32_t i) { return land->corners[i].position.y > RISES; }))
                land->cells.push_back(cell);
        }
    land->side = SIDE + 1;
    add_floor(*land);
    return land;
}
