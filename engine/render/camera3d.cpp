/*
 * Picks one camera of a scene tree by the order in which they asked, and turns it into matrices,
 * pixels and sight rays. Lights and environments add themselves to the world's DrawWorld on
 * entering and take themselves out on leaving. The functions at the end tell whether a box is in
 * the way of a line of sight: is_looked_past combines the distance that radii_off_sight measures
 * with the exception that rim_before makes for large boxes.
 */
#include "engine/render/camera3d.h"

#include "engine/render/draw_world.h"
#include "engine/render/environment.h"
#include "engine/render/lights.h"
#include "engine/scene/scene_tree.h"

#include <algorithm>

constexpr Id CURRENT = id("current_camera");

// Members of the group are the cameras that ever asked; the latest counts, whatever its place in the tree.
static uint32_t g_last_turn = 0;

// Asking again gives a camera a higher turn, so it comes first once more. When it is no longer in
// the group, current_of falls back to the next highest turn.
void Camera3D::make_current() {
    _turn = ++g_last_turn;
    join(CURRENT);
}

bool Camera3D::current() const { return inside() && current_of(*tree()) == this; }

Camera3D* Camera3D::current_of(SceneTree& tree) {
    Camera3D* latest = nullptr;
    for (Node* node : tree.group(CURRENT))
        if (auto* camera = dynamic_cast<Camera3D*>(node); camera && (!latest || camera->_turn > latest->_turn)) latest = camera;
    return latest;
}

// The inverse of the camera's placement, built from unit side and top axes so that the node's
// scale stays out of them. Sight runs along -z: from (0, 0, 5) looking towards the origin, the
// last column's z is -5.
Mat4 Camera3D::view_matrix() const {
    const Mat4& m = world_matrix();
    const Vec3 at(m[3]), front = forward();
    Vec3 top = glm::normalize(Vec3(m[1]));
    const Vec3 side = glm::normalize(glm::cross(front, top));
    top = glm::cross(side, front);
    return Mat4(Vec4(side.x, top.x, -front.x, 0), Vec4(side.y, top.y, -front.y, 0), Vec4(side.z, top.z, -front.z, 0),
                Vec4(-glm::dot(side, at), -glm::dot(top, at), glm::dot(front, at), 1));
}

Mat4 Camera3D::projection_matrix(float width_by_height) const {
    // A height above zero chooses a parallel view: 10 m at a ratio of 1.6 reaches 8 m to each side
    // and 5 m up and down.
    if (height_m > 0) {
        const float h = height_m / 2, w = h * width_by_height;
        return glm::ortho(-w, w, -h, h, near_m, far_m);
    }
    return glm::perspective(angle, width_by_height, near_m, far_m);
}

bool Camera3D::behind(const Vec3& point) const { return glm::dot(point - world_position(), forward()) < near_m; }

// A point behind a perspective camera still gets a pixel, since its w is merely negative; behind()
// tells such points apart.
Vec2 Camera3D::to_screen(const Vec3& point, Vec2 size) const {
    const Vec4 p = projection_matrix(size.x / size.y) * view_matrix() * Vec4(point, 1);
    const float w = std::fabs(p.w) < 1e-6f ? 1e-6f : p.w;
    return {(p.x / w * 0.5f + 0.5f) * size.x, (0.5f - p.y / w * 0.5f) * size.y};
}

Camera3D::Ray Camera3D::ray(Vec2 pixel, Vec2 size) const {
    const Vec2 at(pixel.x / size.x * 2 - 1, 1 - pixel.y / size.y * 2);
    // In a parallel view the pixel moves the start and the direction stays; in perspective it is
    // the other way round.
    if (height_m > 0)
        return {world_position() + right() * (at.x * height_m / 2 * size.x / size.y) + up() * (at.y * height_m / 2), forward()};
    const float h = std::tan(angle / 2);
    return {world_position(), glm::normalize(forward() + right() * (at.x * h * size.x / size.y) + up() * (at.y * h))};
}

// --- lights and environment only say that they are there ---

Light3D::~Light3D() {
    // Still set only if left() has not run, so a light destroyed while listed leaves no dangling
    // pointer.
    if (_draw) std::erase(_draw->lights, this);
}
void Light3D::entering() {
    Node3D::entering();
    if (!world()) return;
    _draw = &world()->part<DrawWorld>();
    _draw->lights.push_back(this);
}
void Light3D::left() {
    if (_draw) std::erase(_draw->lights, this);
    _draw = nullptr;
    Node3D::left();
}

void SunLight::set_direction(float elevation, float compass) {
    // Its +z points the way the light flies: down, and away from where the sun stands.
    set_rotation(from_angles({elevation, compass + PI, 0}));
}

Environment::~Environment() {
    if (_draw) std::erase(_draw->environments, this);
}
const Environment* Environment::of(const Node3D& thing) {
    const DrawWorld* draw = thing.world() ? thing.world()->part_if_any<DrawWorld>() : nullptr;
    // The last to enter counts; when it leaves, the one before it is in force again.
    return draw && !draw->environments.empty() ? draw->environments.back() : nullptr;
}
void Environment::entering() {
    Node3D::entering();
    if (!world()) return;
    _draw = &world()->part<DrawWorld>();
    _draw->environments.push_back(this);
}
void Environment::left() {
    if (_draw) std::erase(_draw->environments, this);
    _draw = nullptr;
    Node3D::left();
}

// Distance from the box's centre to the nearest point of the sight segment, measured in a space
// where the box's half sizes are 1. Below 1 the segment enters the ellipsoid within the box. Since
// local units are scaled, room_m is divided by each axis's length: half 2 at scale 2 with 1 m of
// room gives 2.5, which is 5 m in the world. A flattened placement has no inverse and counts as
// infinitely far off.
float radii_off_sight(const Vec3& eye, const Vec3& way, const Mat4& place, const Vec3& center, const Vec3& half, float room_m) {
    const Mat3 turn(place);
    if (std::fabs(glm::determinant(turn)) < 1e-9f) return INFINITY;
    const Mat3 back = glm::inverse(turn);
    const Vec3 size = half + room_m / Vec3(glm::length(turn[0]), glm::length(turn[1]), glm::length(turn[2]));
    const Vec3 from = (back * (eye - Vec3(place[3])) - center) / size, along = back * way / size;
    return glm::length(from + along * clamp(-glm::dot(from, along) / std::max(glm::dot(along, along), 1e-9f), 0.0f, 1.0f));
}

float rim_before(const Vec3& eye, const Vec3& way, const Mat4& place, const Vec3& center, const Vec3& half) {
    constexpr float LARGE_M = 1.5f, RIM = 0.2f, WITHIN = 0.35f;
    const float open_m = glm::length(way);
    if (open_m <= 0) return 0;
    const Mat3 back = glm::inverse(Mat3(place));
    // The way has unit length in the world before it is turned back, so enters and leaves are
    // metres along the sight whatever the box's scale.
    const Vec3 from = back * (eye - Vec3(place[3])) - center, ahead = back * (way / open_m);
    float enters = -INFINITY, leaves = INFINITY;
    for (int i = 0; i < 3; i += 2) {  // seen from above: one looks over a pool, not past it
        if (std::fabs(ahead[i]) < 1e-5f) continue;
        const float a = (-half[i] - from[i]) / ahead[i], b = (half[i] - from[i]) / ahead[i];
        enters = std::max(enters, std::min(a, b));
        leaves = std::min(leaves, std::max(a, b));
    }
    if (leaves - enters < LARGE_M || enters <= 0) return 0;
    // Entering at 10 m and leaving at 20 m, a sight that ends at 12 m or sooner gives 1, one that
    // ends at 13.5 m or later gives 0.
    return 1 - smoothstep(RIM, WITHIN, (open_m - enters) / (leaves - enters));
}

bool is_looked_past(const Vec3& eye, const Vec3& way, const Mat4& place, const Vec3& center, const Vec3& half) {
    if (radii_off_sight(eye, way, place, center, half) < 1 && rim_before(eye, way, place, center, half) < 0.5f) return true;
    const float open_m = std::max(glm::length(way), 1e-3f);
    const Vec3 ahead = way / open_m;
    // Depth at which the ellipsoid begins along the sight. A box beyond the sight's end is left
    // out even if the eye is within its enlarged ellipsoid; the zero way below reduces the segment
    // to the eye itself.
    const float nearest = glm::dot(transform_point(place, center) - eye, ahead) - glm::length(glm::transpose(Mat3(place)) * ahead * half);
    return nearest <= open_m && radii_off_sight(eye, Vec3(0), place, center, half, AT_EYE_M) < 1;
}
