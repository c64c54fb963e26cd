// A picture planned: which rows of a DrawWorld are seen, at which detail, in which calls. Pure arithmetic on flat
// arrays, no GPU; a plan that is used again allocates nothing once it has seen a busy picture.
//
// Detail: every level is chosen so that a mesh has about the same number of triangles for the pixels it covers.
// When a picture would need more triangles than its budget, that density falls: for what is near only a little, since
// a mirror or a number plate that comes and goes there is seen.
#pragma once

#include "engine/render/draw_world.h"

#include <optional>

class Camera3D;

struct PlanView {
    Mat4 view{1}, projection{1};
    Vec3 eye{0};
    float pixels_at_1m = 500;  // how many pixels high a thing of 1 m is at a distance of 1 m
    float near_m = 0.1f, far_m = 400, open_m = 0;
    uint32_t layers = 0xFFFFFFFF, solid_layers = 0;
    bool parallel = false;
    Vec3 forward{0, 0, -1}, open_way{0};
    float width_by_height = 1;
    std::optional<Vec3> aims_at;
};
PlanView view_of(const Camera3D& camera, Vec2 picture_size);

struct PlanShadow {  // one cascade
    Mat4 matrix{1};  // world to its -1..1 cube
    Vec3 center{0};
    float radius = 30;   // around the centre
    float far_m = 60;    // from the camera, where the next one begins
    bool apart = false;  // drawn now and then: it has a budget of its own, or all else would lose its detail for one picture
};

struct PlanSettings {
    int triangle_budget = 200000;
    float density = 0.05f;  // triangles for each pixel covered, when the budget allows
    // The ground's pixels cost the most, and behind all else there are the fewest of them. But where other cores
    // compute them, these want work early: then only what stands nearer than this goes before.
    float ground_behind_m = INFINITY;
    int apart_budget = 10000;  // triangles, see PlanShadow
};

struct DrawCall {
    uint32_t kind, first, count;
    float shown = 1;           // below 1 it stands before what the camera looks at, and the rest shines through
    float water_y = INFINITY;  // only what of it lies lower, before the water covers that; the rest is another call
};

struct Plan {
    std::vector<InstanceData> instances;
    std::vector<Vec4> skins;  // three a matrix
    std::vector<DrawCall> opaque, see_through;
    std::vector<DrawCall> shadows[4];
    int objects = 0, triangles = 0, shadow_triangles = 0;
    float density = 0;        // what the budget left
    float room = INFINITY;    // the least that the last pictures with room for more had
    int roomy = 0;            // so many of them in a row
    Vec3 eye{0}, forward{0};  // the last picture's
    int draw_calls() const;

    // Kept from picture to picture.
    struct Seen {
        uint32_t row;
        float share;
        uint8_t pass, level, away, levels;
        bool shrinks;
        float scale, shown;
        float kept = 1;  // so much less than others it suffers from a small budget
    };                   // away: 0 near .. 63 far; levels: so many to choose from
    std::vector<Seen> seen;
    struct Behind {
        uint64_t order;
        uint32_t kind, seen;
        float water_y = INFINITY;  // see DrawCall
    };
    std::vector<Behind> behind;
    std::vector<uint32_t> counts, starts, by_distance, waters;  // waters: rows
    std::vector<uint8_t> nearest;
    std::vector<int> skin_places;
};

void plan_picture(DrawWorld& world, const PlanView& view, std::span<const PlanShadow> shadows, const PlanSettings& settings, Plan& plan);
