/*
 * Turns one report of speed and steering into dust at all wheels, or stops it. set_wheels() keeps
 * the hub positions; set_motion() decides first whether there is dust at all, then which kind,
 * then how much. The emitters are made at the first motion that raises dust and are reused until
 * the wheels are set anew.
 */
#include "game/effects/wheel_dust.h"

#include "game/common/farm_water_query.h"
#include "game/common/town_hour.h"
#include "game/effects/ground_dust.h"

namespace {

constexpr float MIN_SPEED = 1.35f, MIN_SPEED_PAVED = 1;
constexpr float ON_EARTH = 1.45f, ON_PAVING = 2.65f * GroundDustFx::PAVED_INTENSITY;
constexpr Color PAVING{0.74f, 0.74f, 0.78f, 0.2f}, EARTH{0.86f, 0.76f, 0.6f, 0.5f};

ParticleStyle cloud(bool paved) {
    ParticleStyle style = GroundDustFx::puff(paved ? PAVING : EARTH);
    style.life_s = {0.7f, 1.3f};
    style.extent = Vec3(0.14f);
    style.spread = radians(128);
    style.speed = {0.25f, 0.95f};
    style.size = paved ? Range{0.14f, 0.42f} : Range{0.12f, 0.34f};
    // It swells and hangs in the air: seen from the seat, heavier grains would be gone under the wheels.
    style.sizes = {1, 3.2f, 4.6f};
    style.gravity = {0, -0.25f, 0};
    style.damping = {0.8f, 1.4f};
    style.far_m = 60;
    return style;
}

}  // namespace

// The old emitters are freed, not moved. The next set_motion() that raises dust makes one for each
// new hub.
void WheelDust::set_wheels(const std::vector<Vec3>& hubs) {
    for (Particles* puff : _puffs) puff->free();
    _puffs.clear();
    _hubs = hubs;
}

void WheelDust::set_motion(float speed, float steer, float max_speed) {
    const auto stop = [this] {
        for (Particles* puff : _puffs)
            if (puff->emitting()) puff->set_emitting(false);
    };
    // Below 1 m/s no ground gives dust, so neither weather nor ground is asked. Earth needs 1.35
    // m/s, which can be tested only once the ground is known.
    if (speed < MIN_SPEED_PAVED || _hubs.empty() || !world()) return stop();
    const Vec3 ground = world_position();
    // In the rain wheels throw up spray, everywhere as on wet paving.
    const bool paved = town_hour(this).event == id("rain") || GroundDustFx::paved_at(*this, ground),
               changed = paved != std::exchange(_paved, paved);
    if (speed < (paved ? MIN_SPEED_PAVED : MIN_SPEED) || farm_water_query::query_at(this, ground).in_water) return stop();
    if (_puffs.empty())
        for (const Vec3& hub : _hubs) {
            _puffs.push_back(add<Particles>(cloud(paved)));
            _puffs.back()->set_position(hub);
        }
    const float haste = clamp(speed / std::max(max_speed, 1.0f) + 0.32f * std::fabs(steer), 0.0f, 1.0f);
    // At 6 of 12 m/s with half steering, haste is 0.5 + 0.16 = 0.66; on earth that gives 29.12 *
    // 1.45, cut to 42.
    const int count = static_cast<int>(paved ? lerp(14.0f, 48.0f, haste) * ON_PAVING : lerp(8.0f, 40.0f, haste) * ON_EARTH);
    for (Particles* puff : _puffs) {
        if (changed) puff->set_style(cloud(paved));
        puff->set_count(count);
        puff->set_emitting(true);
    }
}
