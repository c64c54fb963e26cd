// How far an upright or lying line is from a solid piece. A capsule is such a line with a radius, a ball one
// without length: since the line itself stays outside of things, these answers are exact and never jitter.
#pragma once

#include "base/math.h"

#include <algorithm>

class btConvexShape;
class btTransform;

struct Line {
    Vec3 a, b;
};

// Distance below 0: the line is inside, and `normal` is the shortest way out.
struct Gap {
    float distance = INFINITY;
    Vec3 normal{0, 1, 0};  // from the piece to the line
    Vec3 point{0};         // on the piece
};

Gap gap_to_box(const Line& line, const Vec3& center, const Mat3& axes, const Vec3& half);
Gap gap_to_triangle(const Line& line, const Vec3& t0, const Vec3& t1, const Vec3& t2);
Gap gap_to_line(const Line& line, const Line& other);
Gap gap_to_convex(const Line& line, const btConvexShape& shape, const btTransform& place);

// The share of the way at which a ray goes through the triangle, from either side; above 1: it does not.
float ray_to_triangle(const Vec3& from, const Vec3& way, const Vec3& t0, const Vec3& t1, const Vec3& t2);

// The part of a way that lies within a box; false when it misses.
inline bool clip_to_box(const Vec3& from, const Vec3& way, const Box3& box, float& enter, float& leave, int* axis = nullptr) {
    for (int i = 0; i < 3; ++i) {
        if (std::fabs(way[i]) < 1e-12f) {
            if (from[i] < box.low[i] || from[i] > box.high[i]) return false;
            continue;
        }
        float near = (box.low[i] - from[i]) / way[i], far = (box.high[i] - from[i]) / way[i];
        if (near > far) std::swap(near, far);
        if (near > enter) {
            enter = near;
            if (axis) *axis = i;
        }
        leave = std::min(leave, far);
        if (enter > leave) return false;
    }
    return true;
}
