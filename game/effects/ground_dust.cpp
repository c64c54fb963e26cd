/*
 * Keeps two emitters, one for each foot, and adjusts them to how the feet move. Slow, airborne or
 * wading feet switch them off; otherwise speed, sprint and paving set how many grains there are.
 * The colour follows the ground and is changed only when the ground does.
 */
#include "game/effects/ground_dust.h"

#include "engine/physics/physics_world.h"
#include "game/common/farm_water_query.h"

namespace {

constexpr float MIN_SPEED = 1.15f, RUN_REF_SPEED = 5;
constexpr Color PAVING{0.74f, 0.74f, 0.76f, 0.16f};  // paler than what it rises from, or nobody would see it

}  // namespace

// Leaves the grain count unset; set_foot_motion gives it. The last colour is transparent, so a
// puff fades while it swells.
ParticleStyle GroundDustFx::puff(const Color& ground) {
    return {.life_s = {0.82f, 0.82f},
            .birth = ParticleStyle::Birth::sphere,
            .extent = Vec3(0.16f),
            .spread = radians(118),
            .speed = {0.18f, 0.72f},
            .size = {0.1f, 0.2f},
            .gravity = {0, -0.3f, 0},
            .colors = {ground, ground, ground.with_alpha(0)},
            .sizes = {1, 1.9f, 2.6f},  // it swells and hangs in the air; heavier grains would be in the ground at once
            .lit = true,
            .softness = 2.1f,
            .far_m = 30};
}

bool GroundDustFx::paved_at(const Node3D& from, const Vec3& point) {
    const BodyHit hit = PhysicsWorld::of(from).ray(point + Vec3(0, 0.45f, 0), point - Vec3(0, 0.65f, 0), {VEHICLE_GROUND_MASK});
    return hit && hit.surface == Surface::hard;
}

void GroundDustFx::set_foot_motion(const Vec3& feet, float speed, bool on_ground, bool sprinting) {
    const bool rises = on_ground && speed >= MIN_SPEED && !farm_water_query::query_at(this, feet).in_water;
    if (!rises) {
        // The emitters are kept for the next run; before the first one the pointers are still
        // null.
        for (Particles* foot : _puffs)
            if (foot && foot->emitting()) foot->set_emitting(false);
        return;
    }
    if (!_puffs[0]) {
        // Both start with the colour of earth, which matches `_paved` being false at first. If the
        // first ground is paved, `changed` is true and the style is replaced below.
        _puffs = {add<Particles>(puff(EARTH), "DustL"), add<Particles>(puff(EARTH), "DustR")};
        for (const int side : {0, 1}) _puffs[side]->set_position({side ? 0.14f : -0.14f, 0.05f, 0.02f});
    }
    // 0 at 1.15 m/s, 1 from 5 m/s on. A speed of 3 gives 0.48, and in a sprint 0.48 * 1.3 + 0.15 =
    // 0.77.
    float haste = clamp((speed - MIN_SPEED) / (RUN_REF_SPEED - MIN_SPEED), 0.0f, 1.0f);
    if (sprinting) haste = std::min(haste * 1.3f + 0.15f, 1.0f);
    const bool paved = paved_at(*this, feet), changed = paved != std::exchange(_paved, paved);
    // At a haste of 0.48 this is 14 grains on earth and 5 on paving; the product is cut down to a
    // whole number.
    const int count = std::max(static_cast<int>((5 + 19 * haste) * (paved ? PAVED_INTENSITY : 1)), 2);
    for (Particles* foot : _puffs) {
        if (changed) foot->set_style(puff(paved ? PAVING : EARTH));
        foot->set_count(count);
        foot->set_emitting(true);
    }
}
