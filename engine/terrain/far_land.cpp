#include "engine/terrain/far_land.h"

#include "engine/render/ground.h"

#include <algorithm>

std::shared_ptr<FarLand> make_far_land(const Terrain& terrain, const GroundLayers& layers) {
    constexpr int STEP = 16, SIDE = Terrain::SAMPLES / STEP;  // of the terrain's own samples
    constexpr float RISES = 14;
    auto land = std::make_shared<FarLand>();
    auto at = [](int i) { return std::min(i * STEP, Terrain::SAMPLES - 1); };
    auto height = [&](int x, int z) {
        const float h = terrain.sample(at(std::clamp(x, 0, SIDE)), at(std::clamp(z, 0, SIDE)));
        return std::isfinite(h) ? h : 0;
    };
    for (int z = 0; z <= SIDE; ++z)
        for (int x = 0; x <= SIDE; ++x) {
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
            if (std::any_of(cell.begin(), cell.end(), [&](uint32_t i) { return land->corners[i].position.y > RISES; }))
                land->cells.push_back(cell);
        }
    return land;
}
