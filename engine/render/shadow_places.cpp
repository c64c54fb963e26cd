#include "engine/render/shadow_places.h"

#include <algorithm>
#include <cmath>

void place_around(const Vec3& center, const Vec3& light_way, float radius, int size, PlanShadow& out) {
    const Vec3 helper = std::fabs(light_way.y) > 0.99f ? Vec3(0, 0, 1) : Vec3(0, 1, 0);
    const Vec3 side = glm::normalize(glm::cross(light_way, helper)), top = glm::cross(side, light_way);
    // In steps of whole texels, so that edges stand still while the eye moves.
    const float texel = 2 * radius / static_cast<float>(size);
    const float x = std::floor(glm::dot(center, side) / texel) * texel, y = std::floor(glm::dot(center, top) / texel) * texel;
    const float z = glm::dot(center, light_way), depth = radius + SHADOW_REACH_M;
    out.center = center;
    out.radius = radius;
    out.apart = false;
    // Rows: across, up, along the light; -1 nearest to the sun.
    out.matrix = Mat4(1);
    for (int c = 0; c < 3; ++c) {
        out.matrix[c][0] = side[c] / radius;
        out.matrix[c][1] = top[c] / radius;
        out.matrix[c][2] = light_way[c] / depth;
    }
    out.matrix[3] = Vec4(-x / radius, -y / radius, -z / depth, 1);
}

void place_shadows(const PlanView& view, const Vec3& light_way, float distance, const float splits[3], int size,
                   std::span<PlanShadow> out) {
    const float half_height = 1 / view.projection[1][1], half_width = half_height * view.width_by_height;
    const float spread = half_height * half_height + half_width * half_width;  // squared, of a corner at 1 m
    float from = view.near_m;
    for (size_t i = 0; i < out.size(); ++i) {
        const float to = i + 1 == out.size() ? distance : distance * splits[std::min<size_t>(i, 2)];
        // The smallest sphere around this stretch of the view. A single one keeps to what lies before the eye:
        // sharp shadows there are worth more than some at the picture's edges.
        float middle = (from + to) * 0.5f * (1 + spread);
        if (middle > to) middle = to;
        float radius = std::ceil(std::sqrt((to - middle) * (to - middle) + spread * to * to));
        if (out.size() == 1) radius = std::min(radius, 34.0f), middle = radius * 0.7f;
        const Vec3 center = view.eye + view.forward * middle;
        place_around(center, light_way, radius, size, out[i]);
        out[i].far_m = to;
        from = to;
    }
}
