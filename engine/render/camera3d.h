// Camera3D: where a picture is taken from. Like everything else it looks along its own +z, so that
// look_at(point) aims it; right() is the picture's right.
#pragma once

#include "engine/render/lamp_places.h"
#include "engine/scene/node3d.h"

#include <optional>

class Environment;

class Camera3D : public Node3D {
public:
    explicit Camera3D(std::string name = {}) : Node3D(std::move(name)) {}

    float angle = radians(75);  // vertical, in radians
    float near_m = 0.1f, far_m = 400;
    uint32_t layers = 0xFFFFFFFF;   // what it draws, see DrawSettings::layers
    float open_m = 0;               // so far ahead what gives way is left out, see DrawSettings::gives_way; -INFINITY: nothing
    std::optional<Vec3> sight;      // of length 1, where what it looks at is not in the picture's middle
    std::optional<Vec3> aims_at;    // what stands there is looked at itself, and gives way to nothing
    uint32_t solid_layers = 0;      // what is in one of them never gives way
    float height_m = 0;             // above 0: a parallel picture of that height, for maps
    int left_out = 0;               // draw calls that its last picture went without: their shaders are still made
    bool was_whole = false;         // once at least; until then meshes, too, may come some frames late
    Weak<Environment> environment;  // instead of the world's own
    LampPlaces lamps;               // those that light its picture

    // The camera through which the window shows its world. The last one to ask wins; when it leaves the tree,
    // the one before it follows.
    void make_current();
    bool current() const;
    static Camera3D* current_of(SceneTree& tree);

    Vec3 forward() const { return glm::normalize(Vec3(world_matrix()[2])); }
    Vec3 right() const { return -glm::normalize(Vec3(world_matrix()[0])); }
    Vec3 up() const { return glm::normalize(Vec3(world_matrix()[1])); }
    Vec3 open_way() const { return sight.value_or(forward()) * open_m; }  // from the eye

    Mat4 view_matrix() const;  // from the world to the eye, which looks along -z there
    Mat4 projection_matrix(float width_by_height) const;

    // Pixels of a picture of that size, y down, and back. Behind the camera no pixel is right: ask first.
    bool behind(const Vec3& world_point) const;
    Vec2 to_screen(const Vec3& world_point, Vec2 picture_size) const;
    struct Ray {
        Vec3 from, way;
    };  // `way` has length 1
    Ray ray(Vec2 pixel, Vec2 picture_size) const;

private:
    uint32_t _turn = 0;  // when it last became current
};

// What gives way before what a camera looks at, see `open_m`, is taken for the ball that fills its box, whatever its
// proportions, and `room_m` more. How far it is from that line of sight, in its own radii: below 1 it stands before it.
constexpr float OPEN_ROOM_M = 0.35f;
float radii_off_sight(const Vec3& eye, const Vec3& way, const Mat4& place, const Vec3& center, const Vec3& half,
                      float room_m = OPEN_ROOM_M);
constexpr float AT_EYE_M = 1.7f;  // what is so close to the eye would fill the picture: nothing of it is shown
// Whoever steps up to a large thing stands within the room around it, often on its rim, and yet before it. 1: no more than a
// fifth of it, as the view passes through, lies before him; 0: much of it does, or it is small.
float rim_before(const Vec3& eye, const Vec3& way, const Mat4& place, const Vec3& center, const Vec3& half);
// Whether one looks past it; `way` is the camera's open way.
bool is_looked_past(const Vec3& eye, const Vec3& way, const Mat4& place, const Vec3& center, const Vec3& half);
