/*
 * Makes the mesh and the material of falling water. fall_ribbon() smooths the given points into a
 * curve, walks it in equal shares of its length and sets two vertices at each stop, once for
 * either layer.
 */
#include "game/water/fall_mesh.h"

#include <algorithm>

namespace {

// Even steps along a smooth line through the points.
class Line {
public:
    // Each stretch is a cubic curve. Two that meet use the same slope() at their shared point, so
    // there is no kink. At least two points are needed, which fall_ribbon() checks. With steps of
    // 0.08, a stretch of 0.5 is cut in 6 and one of 0.2 in 4, the least.
    Line(std::span<const Vec3> p, float step_m) {
        const size_t last = p.size() - 1;
        const auto slope = [&](size_t i) {
            return i == 0 ? (p[1] - p[0]) * 0.35f : i == last ? (p[last] - p[last - 1]) * 0.35f : (p[i + 1] - p[i - 1]) * 0.25f;
        };
        _points.push_back(p[0]);
        for (size_t i = 0; i < last; ++i) {
            const Vec3 a = p[i], b = a + slope(i), d = p[i + 1], c = d - slope(i + 1);
            const int steps = std::max(static_cast<int>(glm::distance(a, d) / step_m), 4);
            for (int s = 1; s <= steps; ++s) {
                const float t = static_cast<float>(s) / static_cast<float>(steps), r = 1 - t;
                _points.push_back(a * (r * r * r) + b * (3 * r * r * t) + c * (3 * r * t * t) + d * (t * t * t));
            }
        }
        _lengths.push_back(0);
        for (size_t i = 1; i < _points.size(); ++i) _lengths.push_back(_lengths.back() + glm::distance(_points[i - 1], _points[i]));
    }
    float length() const { return std::max(_lengths.back(), 0.01f); }
    Vec3 at(float along) const {
        // i is never 0, so i - 1 is valid, and a distance past the end falls to the last piece,
        // where the clamp holds it at the last point.
        const auto next = std::lower_bound(_lengths.begin() + 1, _lengths.end() - 1, along);
        const auto i = static_cast<size_t>(next - _lengths.begin());
        const float gap = _lengths[i] - _lengths[i - 1];
        return lerp(_points[i - 1], _points[i], gap > 0 ? clamp((along - _lengths[i - 1]) / gap, 0.0f, 1.0f) : 1);
    }

private:
    std::vector<Vec3> _points;
    std::vector<float> _lengths;
};

Vec3 across(const Vec3& way) {
    // way must have length 1. If it runs almost along x, too little of that axis is left to
    // normalise, and the z axis takes its place.
    Vec3 side = Vec3(1, 0, 0) - way * way.x;
    if (glm::dot(side, side) < 0.05f) side = Vec3(0, 0, -1) + way * way.z;
    return glm::normalize(side);
}

}  // namespace

MeshData fall_ribbon(std::span<const Vec3> points, const FallRibbon& ribbon) {
    MeshData mesh;
    if (points.size() < 2) return mesh;
    const Line line(points, ribbon.step_m);
    for (const float side : {1.0f, -1.0f})
        for (int s = 0; s <= ribbon.samples; ++s) {
            const float share = static_cast<float>(s) / static_cast<float>(ribbon.samples), along = share * line.length();
            const Vec3 at = line.at(along), on = line.at(std::min(along + ribbon.ahead_m, line.length())) - at;
            // At the foot nothing lies ahead, so on is zero and can't be normalised.
            const Vec3 way = glm::normalize(glm::dot(on, on) < 0.0001f ? ribbon.last_way : on);
            const Vec3 right = across(way), face = glm::normalize(glm::cross(right, way)) * side;
            for (const float edge : {-0.5f, 0.5f}) {
                mesh.positions.push_back(at + face * (ribbon.thickness / 2) + right * (edge * ribbon.width));
                mesh.normals.push_back(face);
                mesh.uvs.push_back({edge + 0.5f, share});
            }
        }
    // With 8 samples a layer has 9 rows of 2, so the second begins at 18. Its triangles turn the
    // other way round, as it faces the opposite side.
    const auto back = static_cast<uint32_t>(2 * (ribbon.samples + 1));
    for (uint32_t i = 0; i + 2 < back; i += 2) {
        mesh.indices.insert(mesh.indices.end(), {i, i + 2, i + 1, i + 1, i + 2, i + 3});
        const uint32_t b = back + i;
        mesh.indices.insert(mesh.indices.end(), {b, b + 1, b + 2, b + 1, b + 3, b + 2});
    }
    mesh.finish();
    return mesh;
}

Material water_look(Id shader, std::vector<std::pair<Id, Vec4>> parameters) {
    Material m;
    m.name = "water";
    m.texture = "assets/terrain/water.png";
    m.shader = shader;
    m.parameters = std::move(parameters);
    m.unlit = m.both_sides = true;
    m.blend = Blend::blended;
    return m;
}
