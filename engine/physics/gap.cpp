/*
 * Measures the gap between a line with two ends and a triangle, a box, another line or a Bullet
 * convex shape. Where they are apart, the exact methods look for the closest pair of points; a
 * line that goes through a triangle or into a box gets a negative distance and a way out instead.
 * The triangle test builds on the line and ray tests. Nothing is kept between calls.
 */
#include "engine/physics/gap.h"

#include <BulletCollision/CollisionShapes/btCapsuleShape.h>
#include <BulletCollision/CollisionShapes/btConvexShape.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpaPenetrationDepthSolver.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkPairDetector.h>
#include <BulletCollision/NarrowPhaseCollision/btPointCollector.h>
#include <BulletCollision/NarrowPhaseCollision/btVoronoiSimplexSolver.h>

#include <algorithm>

namespace {

constexpr float TOUCHING = 1e-5f;  // nearer than this counts as inside

btVector3 bt(const Vec3& v) { return {v.x, v.y, v.z}; }
Vec3 ours(const btVector3& v) { return {v.x(), v.y(), v.z()}; }

// Points that coincide give no direction, so up stands in for it.
Gap between(const Vec3& on_line, const Vec3& on_piece) {
    const Vec3 way = on_line - on_piece;
    const float distance = glm::length(way);
    return {distance, distance > 0 ? way / distance : Vec3(0, 1, 0), on_piece};
}

// Tests in turn whether p is nearest to a corner, an edge or the face. The d values are p's
// offsets from the three corners measured along ab and ac; va, vb and vc are the unscaled weights
// of the corners, and one that is not positive means p lies beyond the opposite edge.
Vec3 closest_on_triangle(const Vec3& p, const Vec3& a, const Vec3& b, const Vec3& c) {
    const Vec3 ab = b - a, ac = c - a, ap = p - a;
    const float d1 = glm::dot(ab, ap), d2 = glm::dot(ac, ap);
    if (d1 <= 0 && d2 <= 0) return a;
    const Vec3 bp = p - b;
    const float d3 = glm::dot(ab, bp), d4 = glm::dot(ac, bp);
    if (d3 >= 0 && d4 <= d3) return b;
    const float vc = d1 * d4 - d3 * d2;
    // For a = (0, 0, 0), b = (1, 0, 0), c = (0, 1, 0) and p = (0.5, -1, 0), d1 is 0.5 and d3 is
    // -0.5, so the answer is halfway along ab.
    if (vc <= 0 && d1 >= 0 && d3 <= 0) return a + ab * (d1 / (d1 - d3));
    const Vec3 cp = p - c;
    const float d5 = glm::dot(ab, cp), d6 = glm::dot(ac, cp);
    if (d6 >= 0 && d5 <= d6) return c;
    const float vb = d5 * d2 - d1 * d6;
    if (vb <= 0 && d2 >= 0 && d6 <= 0) return a + ac * (d2 / (d2 - d6));
    const float va = d3 * d6 - d5 * d4;
    if (va <= 0 && d4 - d3 >= 0 && d5 - d6 >= 0) return b + (c - b) * ((d4 - d3) / ((d4 - d3) + (d5 - d6)));
    const float scale = 1 / (va + vb + vc);
    return a + ab * (vb * scale) + ac * (vc * scale);
}

}  // namespace

// Here s and t are the shares along `line` and `other`. A line shorter than about 1e-6 counts as a
// point and keeps its share at 0, which avoids dividing by its length.
Gap gap_to_line(const Line& line, const Line& other) {
    const Vec3 d1 = line.b - line.a, d2 = other.b - other.a, r = line.a - other.a;
    const float a = glm::dot(d1, d1), e = glm::dot(d2, d2), f = glm::dot(d2, r);
    float s = 0, t = 0;
    if (a > 1e-12f && e > 1e-12f) {
        const float b = glm::dot(d1, d2), c = glm::dot(d1, r), parallel = a * e - b * b;
        // Nearly parallel lines have no single closest pair, so s stays 0 and t is found from
        // there.
        if (parallel > 1e-9f * a * e) s = clamp((b * f - c * e) / parallel, 0.0f, 1.0f);
        t = (b * s + f) / e;
        // The nearest point fell beyond an end of `other`: t is held at that end and s must be
        // found anew for it.
        if (t < 0 || t > 1) {
            t = clamp(t, 0.0f, 1.0f);
            s = clamp((b * t - c) / a, 0.0f, 1.0f);
        }
    } else if (a > 1e-12f) {
        s = clamp(-glm::dot(d1, r) / a, 0.0f, 1.0f);
    } else if (e > 1e-12f) {
        t = clamp(f / e, 0.0f, 1.0f);
    }
    return between(line.a + d1 * s, other.a + d2 * t);
}

Gap gap_to_triangle(const Line& line, const Vec3& t0, const Vec3& t1, const Vec3& t2) {
    const Vec3 way = line.b - line.a;
    // A line without length never counts as going through, since its ray test gives INFINITY.
    if (const float share = ray_to_triangle(line.a, way, t0, t1, t2); share <= 1) {
        // The line goes through: out on the side where less of it sticks.
        Vec3 n = glm::normalize(glm::cross(t1 - t0, t2 - t0));
        const float a = glm::dot(line.a - t0, n), b = glm::dot(line.b - t0, n);
        // Ends at heights 0.3 and -0.1 keep n and give a distance of -0.1; heights 0.1 and -0.3
        // turn n around.
        if (std::max(a, b) < -std::min(a, b)) n = -n;
        return {-std::min(std::fabs(a), std::fabs(b)), n, line.a + way * share};
    }
    // When the line does not go through, the closest pair includes an end of the line or an edge
    // of the triangle, so these five tests are enough.
    Gap best = between(line.a, closest_on_triangle(line.a, t0, t1, t2));
    auto better = [&best](const Gap& gap) {
        if (gap.distance < best.distance) best = gap;
    };
    if (glm::dot(way, way) > 1e-12f) {
        better(between(line.b, closest_on_triangle(line.b, t0, t1, t2)));
        better(gap_to_line(line, {t0, t1}));
        better(gap_to_line(line, {t1, t2}));
        better(gap_to_line(line, {t2, t0}));
    }
    return best;
}

Gap gap_to_box(const Line& line, const Vec3& center, const Mat3& axes, const Vec3& half) {
    // A vector on the left of the matrix is turned into the box's frame, `axes * v` turns it back.
    // This needs axes of unit length at right angles.
    const Vec3 a = (line.a - center) * axes, b = (line.b - center) * axes, d = b - a;
    // Half the slope of the squared distance at t. It never falls as t grows, so the first place
    // where it reaches 0 is the nearest one.
    auto slope = [&](float t) {
        float sum = 0;
        for (int i = 0; i < 3; ++i) {
            const float p = a[i] + d[i] * t;
            sum += (p - clamp(p, -half[i], half[i])) * d[i];
        }
        return sum;
    };
    // The squared distance along the line is a bowl made of pieces that change where the line crosses a face's plane.
    float t = 0;
    if (slope(0) < 0) {
        // At most six face crossings and the end of the line are stored.
        float marks[8], low = 0, low_slope = slope(0);
        int count = 0;
        for (int i = 0; i < 3; ++i) {
            if (std::fabs(d[i]) < 1e-9f) continue;
            for (const float face : {-half[i], half[i]}) {
                const float mark = (face - a[i]) / d[i];
                if (mark > 0 && mark < 1) marks[count++] = mark;
            }
        }
        marks[count++] = 1;
        std::sort(marks, marks + count);
        t = 1;
        for (int i = 0; i < count; ++i) {
            const float high_slope = slope(marks[i]);
            if (high_slope >= 0) {
                // Between two marks the slope is straight, so its zero can be interpolated. With
                // half sizes of 1 and a line from (0, 3, 0) to (4, -1, 0), the slope is -4 at 0.25
                // and 4 at 0.5: t becomes 0.375, the point (1.5, 1.5, 0) off the box's edge.
                t = high_slope > low_slope ? low + (marks[i] - low) * (-low_slope / (high_slope - low_slope)) : low;
                break;
            }
            low = marks[i];
            low_slope = high_slope;
        }
    }
    const Vec3 on_line = a + d * t, on_box = glm::clamp(on_line, -half, half), way = on_line - on_box;
    const float distance = glm::length(way);
    if (distance > TOUCHING) return {distance, axes * (way / distance), center + axes * on_box};

    int axis = 0;
    float out = INFINITY, side = 1;
    for (int i = 0; i < 3; ++i) {
        // How far the whole line must move to leave by either face. With half size 1 and ends at
        // 0.2 and 0.6 that is 0.8 upwards or 1.6 downwards; the least over all axes wins.
        const float up = half[i] - std::min(a[i], b[i]), down = half[i] + std::max(a[i], b[i]);
        if (up < out) {
            out = up;
            axis = i;
            side = 1;
        }
        if (down < out) {
            out = down;
            axis = i;
            side = -1;
        }
    }
    return {-out, axes[axis] * side, center + axes * on_box};
}

Gap gap_to_convex(const Line& line, const btConvexShape& shape, const btTransform& place) {
    // Bullet's capsule lies along y: turned so that it lies along the line.
    const Vec3 way = line.b - line.a;
    const float length = glm::length(way);
    constexpr float THICK = 0.05f;  // keeps Bullet's exact method in use until the line itself touches
    btCapsuleShape capsule(THICK, length);
    btTransform at(btQuaternion::getIdentity(), bt((line.a + line.b) * 0.5f));
    // A line without length has no direction, and one along y, up or down, already fits the
    // capsule.
    if (length > 1e-6f && std::fabs(way.y) < length * 0.99999f) at.setRotation(shortestArcQuat(btVector3(0, 1, 0), bt(way / length)));

    btVoronoiSimplexSolver simplex;
    btGjkEpaPenetrationDepthSolver inside;
    // The shape comes second, so the normal and point Bullet reports on B are on the piece, with
    // the normal towards the line, as Gap wants them.
    btGjkPairDetector detector(&capsule, &shape, &simplex, &inside);
    btGjkPairDetector::ClosestPointInput input;
    input.m_transformA = at;
    input.m_transformB = place;
    btPointCollector found;
    detector.getClosestPoints(input, found, nullptr);
    // The default Gap is infinitely far away.
    if (!found.m_hasResult) return {};
    // Bullet measures from the capsule's skin, so its radius is added back: 0.15 reported means
    // 0.2 from the line.
    return {static_cast<float>(found.m_distance) + THICK, ours(found.m_normalOnBInWorld), ours(found.m_pointInWorld)};
}

// Solves for the weights u and v of t1 and t2 and for the share of `way` together. The share
// counts in lengths of `way`: from (0.2, 0.2, 2) along (0, 0, -4), a triangle at z = 0 is met at
// 0.5. Hits behind the start give INFINITY.
float ray_to_triangle(const Vec3& from, const Vec3& way, const Vec3& t0, const Vec3& t1, const Vec3& t2) {
    constexpr float EDGE = 1e-5f;  // neighbours overlap by this, so that nothing slips through a seam
    const Vec3 e1 = t1 - t0, e2 = t2 - t0, p = glm::cross(way, e2);
    const float det = glm::dot(e1, p);
    // The way runs along the triangle's plane, or one of the two has no extent.
    if (std::fabs(det) < 1e-12f) return INFINITY;
    const Vec3 s = from - t0, q = glm::cross(s, e1);
    const float u = glm::dot(s, p) / det, v = glm::dot(way, q) / det, share = glm::dot(e2, q) / det;
    return u >= -EDGE && v >= -EDGE && u + v <= 1 + EDGE && share >= 0 ? share : INFINITY;
}
