// Which of several things in reach the interact key means: the one that is looked at.
#pragma once

#include "engine/render/camera3d.h"

// How much the view is toward a point, on the ground: 1 straight ahead, -1 behind.
inline float looked_at(SceneTree& tree, const Vec3& from, const Vec3& to) {
    const Camera3D* camera = Camera3D::current_of(tree);
    const Vec3 view = camera ? camera->forward() * Vec3(1, 0, 1) : Vec3(0), way = (to - from) * Vec3(1, 0, 1);
    if (glm::length(view) < 0.01f) return 0;
    return glm::length(way) < 0.01f ? 1 : glm::dot(glm::normalize(view), glm::normalize(way));
}
