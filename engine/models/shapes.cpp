/*
 * Builds meshes for boxes, planes, quads, spheres, cylinders and capsules, centred on the origin.
 * Each builder fills an empty mesh with vertices and triangle indices and calls finish last, once
 * both are complete. Flat pieces go through corner and four; round ones describe their outline as
 * rings, which turn sweeps around the y axis.
 */
#include "engine/models/model.h"

namespace {

// Grows the three arrays together, so that the returned index is good for all of them.
uint32_t corner(MeshData& m, const Vec3& position, const Vec3& normal, Vec2 uv) {
    m.positions.push_back(position);
    m.normals.push_back(normal);
    m.uvs.push_back(uv);
    return static_cast<uint32_t>(m.positions.size() - 1);
}

// Corners counter-clockwise seen from outside.
void four(MeshData& m, uint32_t a, uint32_t b, uint32_t c, uint32_t d) { m.indices.insert(m.indices.end(), {a, b, c, a, c, d}); }

// A radius of 0 makes the ring a single point. The normal may have any length above 0, since turn
// normalizes it.
struct Ring {
    float radius, y;
    Vec2 normal;
    float v;
};  // normal: outward, up

// A body of revolution: rings from the lowest to the highest.
void turn(MeshData& m, const std::vector<Ring>& rings, int segments) {
    segments = std::max(segments, 3);
    // The mesh may already hold vertices, as when a cylinder's caps follow its side, so indices
    // count from here.
    const auto first = static_cast<uint32_t>(m.positions.size());
    for (const Ring& ring : rings)
        for (int s = 0; s <= segments; ++s) {
            // The last column lies on the first but has u = 1 instead of 0; sharing them would
            // squeeze the whole texture backwards into the last segment.
            const float a = TAU * static_cast<float>(s) / static_cast<float>(segments), x = std::sin(a), z = std::cos(a);
            corner(m, {x * ring.radius, ring.y, z * ring.radius}, glm::normalize(Vec3(x * ring.normal.x, ring.normal.y, z * ring.normal.x)),
                   {static_cast<float>(s) / static_cast<float>(segments), ring.v});
        }
    const auto row = static_cast<uint32_t>(segments + 1);
    for (uint32_t r = 0; r + 1 < rings.size(); ++r)
        for (uint32_t s = 0; s < row - 1; ++s) {
            const uint32_t a = first + r * row + s;
            // Where a ring is a point, one triangle of each pair would have no area and is left
            // out.
            if (rings[r].radius > 0) m.indices.insert(m.indices.end(), {a, a + 1, a + row + 1});
            if (rings[r + 1].radius > 0) m.indices.insert(m.indices.end(), {a, a + row + 1, a + row});
        }
}

}  // namespace

MeshData box_mesh(const Vec3& size) {
    MeshData m;
    for (int axis = 0; axis < 3; ++axis)
        for (const float side : {1.0f, -1.0f}) {
            Vec3 n(0), u(0), v(0);
            n[axis] = side;
            v[axis == 1 ? 2 : 1] = axis == 1 ? -side : 1;
            // Makes u point right and v up as seen from outside: for the +z face they are +x and
            // +y. Thus the four corners run counter-clockwise on all six sides.
            u = glm::cross(v, n);
            const Vec3 half = size * 0.5f;
            uint32_t c[4];
            const Vec2 at[4] = {{0, 1}, {1, 1}, {1, 0}, {0, 0}};
            for (int i = 0; i < 4; ++i) c[i] = corner(m, (n + u * (at[i].x * 2 - 1) + v * (1 - at[i].y * 2)) * half, n, at[i]);
            four(m, c[0], c[1], c[2], c[3]);
        }
    m.finish();
    return m;
}

MeshData plane_mesh(float width_x, float depth_z, int steps_x, int steps_z) {
    MeshData m;
    steps_x = std::max(steps_x, 1);
    steps_z = std::max(steps_z, 1);
    for (int z = 0; z <= steps_z; ++z)
        for (int x = 0; x <= steps_x; ++x) {
            const Vec2 uv(float(x) / float(steps_x), float(z) / float(steps_z));
            corner(m, {(uv.x - 0.5f) * width_x, 0, (uv.y - 0.5f) * depth_z}, {0, 1, 0}, uv);
        }
    const auto row = static_cast<uint32_t>(steps_x + 1);
    for (uint32_t z = 0; z < static_cast<uint32_t>(steps_z); ++z)
        for (uint32_t x = 0; x + 1 < row; ++x) {
            const uint32_t a = z * row + x;
            // Going along +z before +x turns the face upwards.
            four(m, a, a + row, a + row + 1, a + 1);
        }
    m.finish();
    return m;
}

MeshData quad_mesh(float width, float height) {
    MeshData m;
    const Vec2 at[4] = {{0, 1}, {1, 1}, {1, 0}, {0, 0}};
    for (const Vec2& uv : at) corner(m, {(uv.x - 0.5f) * width, (0.5f - uv.y) * height, 0}, {0, 0, 1}, uv);
    four(m, 0, 1, 2, 3);
    m.finish();
    return m;
}

// Built on the first call; later calls return the same mesh.
const MeshPtr& metre_quad() {
    static const MeshPtr one = std::make_shared<MeshData>(quad_mesh(1, 1));
    return one;
}

MeshData sphere_mesh(float radius, int segments, int rings) {
    std::vector<Ring> rows;
    rings = std::max(rings, 2);
    for (int i = 0; i <= rings; ++i) {
        const float a = PI * (float(i) / float(rings) - 0.5f);
        // The poles are set to exactly 0, because the cosine of a rounded PI / 2 is not, and turn
        // would then keep the triangles without area.
        const float out = i == 0 || i == rings ? 0 : std::cos(a);
        rows.push_back({out * radius, std::sin(a) * radius, {out, std::sin(a)}, 1 - float(i) / float(rings)});
    }
    MeshData m;
    turn(m, rows, segments);
    m.finish();
    return m;
}

MeshData cylinder_mesh(float bottom_radius, float top_radius, float height, int segments) {
    MeshData m;
    const float low = -height / 2, high = height / 2;
    // At right angles to the slope of the side: radii 1 and 0 with height 2 give (2, 1), while the
    // side runs along (-1, 2).
    const Vec2 side(height, bottom_radius - top_radius);
    turn(m, {{bottom_radius, low, side, 1}, {top_radius, high, side, 0}}, segments);
    // The caps have vertices of their own, so the rim stays sharp. This one runs from centre to
    // rim and the upper one from rim to centre, which turns both outwards.
    if (bottom_radius > 0) turn(m, {{0, low, {0, -1}, 1}, {bottom_radius, low, {0, -1}, 0}}, segments);
    if (top_radius > 0) turn(m, {{top_radius, high, {0, 1}, 1}, {0, high, {0, 1}, 0}}, segments);
    m.finish();
    return m;
}

MeshData capsule_mesh(float radius, float height, int segments, int rings) {
    std::vector<Ring> rows;
    rings = std::max(rings, 1);
    // The height includes both round ends: height 2 with radius 0.5 leaves 0.5 on either side of
    // the middle. Below twice the radius nothing straight remains.
    const float straight = std::max(height / 2 - radius, 0.0f);
    for (int half = 0; half < 2; ++half)
        for (int i = 0; i <= rings; ++i) {
            // Each half has its own ring at angle 0; the wall is the band between those two.
            const float a = PI / 2 * (half ? float(i) / float(rings) : float(i) / float(rings) - 1);
            const float out = (half ? i == rings : i == 0) ? 0 : std::cos(a), y = std::sin(a) * radius + (half ? straight : -straight);
            rows.push_back({out * radius, y, {out, std::sin(a)}, 0.5f - y / std::max(height, 1e-6f)});
        }
    MeshData m;
    turn(m, rows, segments);
    m.finish();
    return m;
}
