// What light in the air or on the ground is made of: a soft white picture that is added to what lies behind it.
#pragma once

#include "engine/models/model.h"

// `light` tells how strong it is at each place, both axes from 0 to 1.
template <class Light> Material light_look(IVec2 size, Light&& light) {
    auto image = std::make_shared<Image>(Image{size.x, size.y, {}});
    for (int y = 0; y < size.y; ++y)
        for (int x = 0; x < size.x; ++x) {
            const float strength = light((Vec2(x, y) + 0.5f) / Vec2(size));
            image->rgba.insert(image->rgba.end(), {255, 255, 255, static_cast<uint8_t>(clamp(strength, 0.0f, 1.0f) * 255)});
        }
    Material m;
    m.image = image;
    m.blend = Blend::additive;
    m.unlit = true;
    m.depth_write = false;
    return m;
}
