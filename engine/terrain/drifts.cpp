/*
 * Sums two scales of noise into a drift and turns a drift into a packed vertex colour.
 */
#include "engine/terrain/drifts.h"

#include "base/random.h"

float drift_at(float x, float z) {
    return clamp(smooth_noise(311, x / 34, z / 34) * 0.9f + smooth_noise(313, x / 11, z / 11) * 0.45f, -1.0f, 1.0f);
}

uint32_t drift_color(float drift) {
    const Vec3 toward = drift > 0 ? Vec3(1.08f, 1.04f, 0.86f) : Vec3(0.84f, 0.89f, 0.94f);
    // A drift of 1 gives red 1.08 * 255 / 1.08 = 255, the most a byte holds; a drift of 0 gives
    // 236.
    const Vec3 color = glm::mix(Vec3(1), toward, std::fabs(drift)) * (255 / DRIFT_BRIGHTENS);
    const auto byte = [](float v) { return static_cast<uint32_t>(clamp(v + 0.5f, 0.0f, 255.0f)); };
    return byte(color.x) | byte(color.y) << 8 | byte(color.z) << 16 | 255u << 24;
}
