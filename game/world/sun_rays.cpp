/*
 * Lays up to nine soft quads along the sun's direction around the viewer. show() has to be called
 * again as the eye moves: it goes through the 8 m cells nearby, lets a hash of each cell decide on
 * a beam, fills the places of _beams from 0 up and hides the rest.
 */
#include "game/world/sun_rays.h"

#include "base/flat.h"
#include "engine/render/camera3d.h"
#include "game/effects/light_look.h"

#include <algorithm>

constexpr int MOST = 9;
constexpr float CELL_M = 8, NEAR_M = 4, FAR_M = 27, LONG_M = 44;

// Soft to both sides and both ends.
static Material beam_look() {
    Material beam = light_look({16, 32}, [](Vec2 at) {
        const Vec2 p = glm::abs(at * 2.0f - 1.0f);
        const float side = 1 - smoothstep(0, 1, p.x);
        return side * side * (1 - smoothstep(0.1f, 1, p.y));
    });
    beam.both_sides = true;
    beam.fog = false;
    return beam;
}

SunRays::SunRays() : Node3D("GodRays") {
    // Places are set in world coordinates, so the parent's movement must not carry them along.
    set_independent(true);
    _beams = add<InstanceStore>(metre_quad());
    _beams->set_material(beam_look());
    _beams->set_settings({.casts_shadow = false, .receives_shadow = false, .detail = 20});
    _beams->set_count(MOST);
    _beams->set_visible(false);
}

void SunRays::show(const Camera3D& eye, const Vec3& to_sun, const Color& color, float strength) {
    _beams->set_visible(strength > 0);
    if (strength <= 0) return;
    const Vec3 from = eye.world_position();
    int count = 0;
    const int reach = static_cast<int>(FAR_M / CELL_M) + 1, at_x = static_cast<int>(std::floor(from.x / CELL_M)),
              at_z = static_cast<int>(std::floor(from.z / CELL_M));
    for (int x = at_x - reach; x <= at_x + reach; ++x)
        for (int z = at_z - reach; z <= at_z + reach && count < MOST; ++z) {
            // The same place has the same beam, or none, whenever one comes by.
            const uint32_t luck = (static_cast<uint32_t>(x) * 73856093u ^ static_cast<uint32_t>(z) * 19349663u) * 2654435761u >> 8;
            // About a quarter of the cells pass. The bits above these two give share, which sets
            // the offset along x and a width from 2 to 5 m.
            if (luck % 4) continue;
            const float share = static_cast<float>(luck >> 2 & 255) / 255;
            const Vec3 middle((static_cast<float>(x) + share) * CELL_M, from.y + 9, (static_cast<float>(z) + 0.5f) * CELL_M);
            const Vec3 way = middle - from;
            const float away = flat_length(way);
            // Nothing up to 4 m, full from 8 to 16.2 m, nothing again from 27 m; at 6 m the near
            // side gives 0.5.
            const float seen = smoothstep(NEAR_M, NEAR_M * 2, away) * (1 - smoothstep(FAR_M * 0.6f, FAR_M, away));
            if (seen <= 0.01f || glm::dot(way, eye.forward()) < 0) continue;
            // Square to both the sun and the line of sight, so the quad faces the viewer while its
            // long axis keeps to the sun. to_sun has to be a unit vector, as it becomes a column
            // of the rotation.
            const Vec3 side = glm::normalize(glm::cross(to_sun, way));
            const float wide = 2 + 3 * share;
            _beams->set_place(count, {middle, glm::quat_cast(Mat3(side, to_sun, glm::cross(side, to_sun))), {wide, LONG_M, 1}});
            _beams->set_tint(count, color.with_alpha(seen * strength * 0.6f));
            _beams->show(count++, true);
        }
    while (count < MOST) _beams->show(count++, false);
}
