// What is drawn without light still takes that of the hour: rain, mist, dust and clouds are dark by night.
#pragma once

#include "engine/render/draw_world.h"
#include "engine/render/environment.h"

// `own` is what remains of the colour in the darkest night.
inline Color by_hour(const Node3D& at, const Color& by_day, float own = 0.3f) {
    const DrawWorld* draw = at.world() ? at.world()->part_if_any<DrawWorld>() : nullptr;
    if (!draw || draw->environments.empty()) return by_day;
    const Color sky = draw->environments.back()->ambient_color;
    return {by_day.r * lerp(own, 1.0f, sky.r), by_day.g * lerp(own, 1.0f, sky.g), by_day.b * lerp(own, 1.0f, sky.b), by_day.a};
}
