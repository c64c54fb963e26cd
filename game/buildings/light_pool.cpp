/*
 * Makes the soft disc of light below lamps and fires, and tells how strongly it should show. All
 * pools share one mesh and one image; colour and radius are set on each instance.
 */
#include "game/buildings/light_pool.h"

#include "engine/render/camera3d.h"
#include "engine/render/lights.h"

MeshInstance& add_light_pool(Node3D& under, const Color& color, float radius) {
    static const MeshPtr FLAT = std::make_shared<MeshData>(plane_mesh(2, 2));
    static const auto SOFT = [] {
        constexpr int SIZE = 64;
        auto image = std::make_shared<Image>(Image{SIZE, SIZE, {}});
        for (int y = 0; y < SIZE; ++y)
            for (int x = 0; x < SIZE; ++x) {
                // away is 0 at the middle of the image and 1 at its rim; the corners lie beyond
                // and are held at near 0.
                const float away = glm::length(Vec2(x + 0.5f, y + 0.5f) / (SIZE / 2.0f) - 1.0f), near = std::max(0.0f, 1 - away);
                // A smooth step without a hard edge: halfway out near is 0.5, so the share is 0.25
                // * 2 = 0.5 and the alpha 127.
                const auto share = static_cast<uint8_t>(255 * near * near * (3 - 2 * near));
                image->rgba.insert(image->rgba.end(), {255, 255, 255, share});
            }
        return image;
    }();
    Material look;
    look.color = {color.r, color.g * 0.84f, color.b * 0.56f, 0.36f};
    look.image = SOFT;
    look.shader = id("light_pool");
    look.unlit = true;
    look.blend = Blend::additive;
    look.depth_write = false;
    look.priority = 3;
    auto* pool = under.add<MeshInstance>(FLAT, "Pool");
    pool->set_material(look);
    pool->set_settings({.casts_shadow = false, .receives_shadow = false, .far_m = 110, .fade_m = 20});
    // Slightly above the ground, which would otherwise flicker through the disc.
    pool->set_position({0, 0.05f, 0});
    pool->set_scale({radius, 1, radius});
    return *pool;
}

float pool_share(const Lamp& lamp) {
    constexpr float TOO_MUCH = 0.7f;
    const Camera3D* eye = lamp.tree() ? Camera3D::current_of(*lamp.tree()) : nullptr;
    // A lamp with a full share leaves the pool at 0.3, one with none at 1; without a camera it is
    // seen whole.
    return eye ? 1 - TOO_MUCH * eye->lamps.share_of(lamp) : 1;
}
