/*
 * Finds the nearest point at which a ray meets the shown triangles of a model. The ray is carried
 * into each shown part's own space and tested there, so no vertex has to be transformed; the
 * smallest distance along the ray over those parts gives the point in the world.
 */
#include "tools/workshop/surface.h"

#include "engine/render/model_instance.h"

std::optional<Vec3> surface_at(const ModelInstance& model, const Camera3D::Ray& ray) {
    float nearest = INFINITY;
    const auto& parts = model.model()->parts;
    for (int i = 0; i < static_cast<int>(parts.size()); ++i) {
        const MeshPtr& mesh = parts[static_cast<size_t>(i)].mesh;
        if (!mesh || !model.part_shown(i)) continue;
        const Mat4 to_world = model.world_matrix() * model.part_matrix(i), to_part = glm::inverse(to_world);
        const Vec3 from = transform_point(to_part, ray.from), way = Mat3(to_part) * ray.way;  // as long as in the world
        for (size_t k = 0; k + 2 < mesh->indices.size(); k += 3) {
            const Vec3 &a = mesh->positions[mesh->indices[k]], &b = mesh->positions[mesh->indices[k + 1]],
                       &c = mesh->positions[mesh->indices[k + 2]];
            const Vec3 across = glm::cross(way, c - a);
            const float size = glm::dot(b - a, across);
            // Near zero when the ray runs parallel to the triangle or the triangle has no area.
            // The sign is not tested, so both faces can be hit.
            if (std::fabs(size) < 1e-12f) continue;
            const Vec3 to = from - a, aside = glm::cross(to, b - a);
            const float u = glm::dot(to, across) / size, v = glm::dot(way, aside) / size, away = glm::dot(c - a, aside) / size;
            if (u >= 0 && v >= 0 && u + v <= 1 && away > 0 && away < nearest) nearest = away;
        }
    }
    if (nearest == INFINITY) return std::nullopt;
    return ray.from + ray.way * nearest;
}
