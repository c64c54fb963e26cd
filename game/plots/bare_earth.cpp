/*
 * Lays flat, soft-edged patches of soil as copies of one unit plane. Mesh and image are made once
 * and shared, while each Copies gets its own group under LOOK on the first call.
 */
#include "game/plots/bare_earth.h"

#include "base/random.h"
#include "engine/render/model_instance.h"
#include "rules/plot_grid.h"

constexpr float EARTH_Y = PBC::PLOT_SURFACE_Y + 0.012f;  // below paint
constexpr uint64_t LOOK = 1ull << 61 | 1;

// Trodden soil with grass growing into it from all sides.
static std::shared_ptr<const Image> earth_image() {
    constexpr int SIDE = 128;
    auto image = std::make_shared<Image>(Image{SIDE, SIDE, {}});
    for (int y = 0; y < SIDE; ++y)
        for (int x = 0; x < SIDE; ++x) {
            const Vec2 at = Vec2(x, y) / static_cast<float>(SIDE);
            const float rim = std::min({at.x, at.y, 1 - at.x, 1 - at.y}) * 2;
            const float grain = smooth_noise(5, at.x * 50, at.y * 50), patch = smooth_noise(6, at.x * 13, at.y * 13);
            const Vec3 color = Vec3(143, 106, 68) * (1 + 0.10f * grain + 0.08f * patch);
            for (int i = 0; i < 3; ++i) image->rgba.push_back(static_cast<uint8_t>(clamp(color[i], 0.0f, 255.0f)));
            // rim is 0 at the edge and 1 in the middle, so opacity rises inwards and stops at 225.
            // Without noise, a rim of 0.2 gives about 0.55 of that, 123.
            image->rgba.push_back(static_cast<uint8_t>(225 * smoothstep(0.04f, 0.34f, rim + 0.10f * patch + 0.05f * grain)));
        }
    return image;
}

Copy lay_bare_earth(Copies& copies, const Vec3& middle, Vec2 size, float yaw) {
    Copies::Group* group = copies.find(LOOK);
    if (!group) {
        static const ModelPtr PLANE = model_of(std::make_shared<MeshData>(plane_mesh(1, 1)));
        static const auto EARTH = earth_image();
        Material look;
        look.image = EARTH;
        look.blend = Blend::blended;
        look.priority = EARTH_ORDER;
        group = &copies.add(LOOK, PLANE, &look, false);
    }
    // The plane is scaled to `size` in metres; the height of `middle` is not used.
    return copies.put(*group, {{middle.x, EARTH_Y, middle.z}, from_yaw(yaw), {size.x, 1, size.y}});
}
