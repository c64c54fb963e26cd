// What shapes are made of, for the sources of this folder.
#pragma once

#include "engine/physics/shape.h"

#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btConvexShape.h>
#include <BulletCollision/CollisionShapes/btTriangleIndexVertexArray.h>

class Shape {
public:
    enum class Kind : uint8_t { box, capsule, convex, mesh, heights };

    struct Mesh {
        std::vector<Vec3> positions;
        std::vector<int> indices;
        btTriangleIndexVertexArray arrays;
        std::unique_ptr<btBvhTriangleMeshShape> tree;
    };

    Kind kind = Kind::box;
    Box3 bounds;
    float radius = 0;          // capsule, cylinder
    float core = 0;            // capsule: half the length of the line inside it
    std::vector<Vec3> points;  // hull; none: a cylinder
    std::vector<Vec4> planes;  // of the hull, outward: dot(xyz, p) <= w inside
    std::unique_ptr<Mesh> mesh;
    HeightGrid heights;

    // The convex body in one of its sizes. Made once for each scale in use.
    std::shared_ptr<btConvexShape> convex(const Vec3& scale) const;

    // Heights' triangles that may touch the box, or lie on the ray; take(t0, t1, t2).
    template <class Take> void height_triangles(const Box3& box, Take take) const {
        const HeightGrid& g = heights;
        const std::vector<float>& high = *g.heights;
        auto cell = [&](float v) { return static_cast<int>(clamp(std::floor(v / g.spacing), 0.0f, static_cast<float>(g.size - 2))); };
        const int x0 = cell(box.low.x - g.corner.x), x1 = cell(box.high.x - g.corner.x);
        const int z0 = cell(box.low.z - g.corner.z), z1 = cell(box.high.z - g.corner.z);
        auto at = [&](int x, int z) {
            return g.corner +
                Vec3(static_cast<float>(x) * g.spacing, high[static_cast<size_t>(z) * g.size + x], static_cast<float>(z) * g.spacing);
        };
        for (int z = z0; z <= z1; ++z) {
            for (int x = x0; x <= x1; ++x) {
                const Vec3 a = at(x, z), b = at(x + 1, z), c = at(x, z + 1), d = at(x + 1, z + 1);
                if (!finite(a.y + b.y + c.y + d.y)) continue;
                if (std::min(std::min(a.y, b.y), std::min(c.y, d.y)) > box.high.y) continue;
                if (std::max(std::max(a.y, b.y), std::max(c.y, d.y)) < box.low.y) continue;
                take(a, d, b);
                take(a, c, d);
            }
        }
    }

private:
    mutable std::vector<std::pair<Vec3, std::weak_ptr<btConvexShape>>> _sizes;
};
