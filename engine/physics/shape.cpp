/*
 * Builds the shapes that bodies share, and refuses with nullptr what cannot be a body. Each maker
 * checks its input, fills the fields its kind needs and sets the bounds, which ray tests clip
 * against first. Meshes with a key are looked up in a table that does not own them, so a shape
 * lives as long as its users. Shape::convex() later makes the Bullet body of a convex shape for
 * each scale and remembers it in the same way.
 */
#include "engine/physics/shape_inside.h"

#include "base/log.h"
#include "engine/models/model.h"

#include <BulletCollision/CollisionShapes/btConvexHullShape.h>
#include <BulletCollision/CollisionShapes/btCylinderShape.h>

#include <LinearMath/btConvexHullComputer.h>

#include <mutex>
#include <unordered_map>

namespace {

// Zero, negative and non-finite sizes all fail. Some callers pass a size known to fail, just to
// get the log line.
bool usable(const Vec3& size, const char* what) {
    if (finite(size) && size.x > 0 && size.y > 0 && size.z > 0) return true;
    log_warning("[physics] a %s of %g x %g x %g m is no body", what, size.x, size.y, size.z);
    return false;
}

ShapePtr upright(Shape::Kind kind, float radius, float height, const char* what, const Vec3& center = Vec3(0)) {
    if (!usable({radius, height, radius}, what)) return nullptr;
    auto shape = std::make_shared<Shape>();
    shape->kind = kind;
    shape->radius = radius;
    // Radius 0.3 and height 1.8 give a core of 0.6 and a half height of 0.9. A capsule lower than
    // twice its radius becomes a ball: height 0.4 gives core 0 and a half height of 0.3.
    shape->core = std::max(0.0f, height / 2 - radius);
    const float half = kind == Shape::Kind::capsule ? shape->core + radius : height / 2;
    shape->bounds = {center - Vec3(radius, half, radius), center + Vec3(radius, half, radius)};
    return shape;
}

}  // namespace

ShapePtr box_shape(const Vec3& size) {
    if (!usable(size, "box")) return nullptr;
    auto shape = std::make_shared<Shape>();
    shape->bounds = {-size / 2.0f, size / 2.0f};
    return shape;
}

ShapePtr sphere_shape(float radius) { return upright(Shape::Kind::capsule, radius, 2 * radius, "ball"); }
// The centre is kept in the bounds alone, and ray tests take it from there.
ShapePtr capsule_shape(float radius, float height, const Vec3& center) {
    return upright(Shape::Kind::capsule, radius, height, "capsule", center);
}
// Convex without points or planes: that absence is how the ray test and convex() recognise a
// cylinder.
ShapePtr cylinder_shape(float radius, float height) { return upright(Shape::Kind::convex, radius, height, "cylinder"); }

ShapePtr hull_shape(std::span<const Vec3> points) {
    auto shape = std::make_shared<Shape>();
    shape->kind = Shape::Kind::convex;
    shape->points.assign(points.begin(), points.end());
    for (const Vec3& p : points) {
        if (!finite(p)) return usable(p, "hull"), nullptr;
        shape->bounds.add(p);
    }
    // Points that all lie in a plane along two axes have no size on the third and end here.
    if (!usable(shape->bounds.size(), "hull")) return nullptr;
    btConvexHullComputer hull;
    hull.compute(&shape->points[0].x, sizeof(Vec3), static_cast<int>(shape->points.size()), 0, 0);
    for (int i = 0; i < hull.faces.size(); ++i) {
        const btConvexHullComputer::Edge* edge = &hull.edges[hull.faces[i]];
        auto corner = [&](int vertex) {
            const btVector3& v = hull.vertices[vertex];
            return Vec3(v.x(), v.y(), v.z());
        };
        const Vec3 a = corner(edge->getSourceVertex()), b = corner(edge->getTargetVertex());
        const Vec3 c = corner(edge->getNextEdgeOfFace()->getTargetVertex());
        Vec3 n = glm::cross(b - a, c - a);
        if (glm::dot(n, n) < 1e-16f) continue;
        n = glm::normalize(n);
        if (glm::dot(n, a - shape->bounds.center()) < 0) n = -n;
        shape->planes.push_back(Vec4(n, glm::dot(n, a)));
    }
    // Fewer than four planes cannot enclose a volume. Points in a slanted plane pass the size test
    // above, but not this one.
    if (shape->planes.size() < 4) return usable(Vec3(0), "hull"), nullptr;
    return shape;
}

// The lock covers only the table, not the building, so a slow mesh does not hold up other threads.
// Two threads may then build the same key at once: both shapes work, and the later one stays in
// the table. A key of 0 is never looked up or stored.
ShapePtr mesh_shape(const MeshData& mesh) {
    static std::unordered_map<uint64_t, std::weak_ptr<const Shape>> known;
    static std::mutex lock;
    if (mesh.key) {
        std::lock_guard guard(lock);
        if (ShapePtr shape = known[mesh.key].lock()) return shape;
    }
    if (mesh.indices.size() < 3) {
        log_warning("[physics] a mesh without triangles is no body");
        return nullptr;
    }
    auto shape = std::make_shared<Shape>();
    shape->kind = Shape::Kind::mesh;
    shape->mesh = std::make_unique<Shape::Mesh>();
    Shape::Mesh& made = *shape->mesh;
    // A copy of its own, because Bullet's arrays only point at positions and indices. Neither may
    // be resized or freed while the tree is in use.
    made.positions = mesh.positions;
    made.indices.reserve(mesh.indices.size());
    for (size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
        const uint32_t* t = &mesh.indices[i];
        const size_t count = made.positions.size();
        if (t[0] >= count || t[1] >= count || t[2] >= count) continue;
        const Vec3 a = made.positions[t[0]], b = made.positions[t[1]], c = made.positions[t[2]];
        const float area = glm::length(glm::cross(b - a, c - a));
        // The cross product's length is twice the triangle's area. Corners that are no numbers are
        // dropped here too.
        if (!finite(area) || area < 1e-10f) continue;  // a needle stops nobody and has no normal
        for (int k = 0; k < 3; ++k) made.indices.push_back(static_cast<int>(t[k]));
        // Only triangles that are kept widen the bounds, so stray vertices do not.
        for (const Vec3& p : {a, b, c}) shape->bounds.add(p);
    }
    if (made.indices.empty()) {
        log_warning("[physics] a mesh of needles is no body");
        return nullptr;
    }
    btIndexedMesh part;
    part.m_numTriangles = static_cast<int>(made.indices.size() / 3);
    part.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(made.indices.data());
    part.m_triangleIndexStride = 3 * sizeof(int);
    part.m_numVertices = static_cast<int>(made.positions.size());
    part.m_vertexBase = reinterpret_cast<const unsigned char*>(made.positions.data());
    part.m_vertexStride = sizeof(Vec3);
    made.arrays.addIndexedMesh(part, PHY_INTEGER);
    made.tree = std::make_unique<btBvhTriangleMeshShape>(&made.arrays, true);
    if (mesh.key) {
        std::lock_guard guard(lock);
        // Ground that is dug or made anew is another geometry each time: what nobody uses any more is forgotten.
        std::erase_if(known, [](const auto& entry) { return entry.second.expired(); });
        // Stored only once the tree is complete, so another thread never finds a half-built shape.
        known[mesh.key] = shape;
    }
    return shape;
}

ShapePtr height_shape(HeightGrid grid) {
    if (grid.size < 2 || !grid.heights || grid.heights->size() != static_cast<size_t>(grid.size) * grid.size ||
        (!grid.hard.empty() && grid.hard.size() != grid.heights->size()) || !(grid.spacing > 0) || !finite(grid.spacing) ||
        !finite(grid.corner)) {
        log_warning("[physics] a ground of %d x %d heights is no body", grid.size, grid.size);
        return nullptr;
    }
    auto shape = std::make_shared<Shape>();
    shape->kind = Shape::Kind::heights;
    const float side = grid.spacing * static_cast<float>(grid.size - 1);
    // Every height is added at the corner's x and z, and the high end is then moved out by the
    // side: 5 heights 2 m apart give 8 m. Holes are skipped, and a ground of nothing but holes is
    // no body.
    for (const float h : *grid.heights)
        if (finite(h)) shape->bounds.add(grid.corner + Vec3(0, h, 0));
    if (shape->bounds.empty()) return nullptr;
    shape->bounds.high += Vec3(side, 0, side);
    shape->heights = std::move(grid);
    return shape;
}

// Scales are compared exactly. The list holds weak pointers, so a size lives while some row keeps
// it. It changes under const and has no lock: call this from one thread at a time.
std::shared_ptr<btConvexShape> Shape::convex(const Vec3& scale) const {
    for (const auto& [known, made] : _sizes)
        if (known == scale)
            if (auto shape = made.lock()) return shape;
    std::erase_if(_sizes, [](const auto& size) { return size.second.expired(); });
    std::shared_ptr<btConvexShape> made;
    if (points.empty()) {
        // Bullet's cylinder is round, so uneven scale takes the wider side: radius 0.5 with x 1
        // and z 2 becomes 1.
        const float r = radius * std::max(std::fabs(scale.x), std::fabs(scale.z));
        made = std::make_shared<btCylinderShape>(btVector3(r, bounds.high.y * std::fabs(scale.y), r));
    } else {
        auto hull = std::make_shared<btConvexHullShape>();
        // The signed scale mirrors the points as well. The bounds are computed once at the end,
        // not after each point.
        for (const Vec3& p : points) hull->addPoint({p.x * scale.x, p.y * scale.y, p.z * scale.z}, false);
        hull->recalcLocalAabb();
        made = hull;
    }
    // Otherwise Bullet's default margin would count as part of the form.
    made->setMargin(0);
    _sizes.emplace_back(scale, made);
    return made;
}
