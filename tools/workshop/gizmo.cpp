/*
 * Shows handles for moving, turning and scaling a thing, finds the one under the pointer and works
 * out where a drag takes the thing. The constructor builds the parts at unit size; place then puts
 * them at the thing, scales them to the view and shows those that are allowed. part_at tests
 * against the position, size and permissions that place stored, so place has to come first.
 * dragged uses none of these and works from its arguments alone.
 */
#include "tools/workshop/gizmo.h"

namespace {

// NEAR_PX is in pixels of the picture; ARROW and RING are in the gizmo's own units, which place
// scales by _size.
constexpr float NEAR_PX = 9, ARROW = 1, RING = 0.78f, SHARE_OF_PICTURE = 0.16f;
const Color COLORS[] = {{0.95f, 0.3f, 0.3f}, {0.45f, 0.9f, 0.4f}, {0.35f, 0.6f, 1.0f}};
const Vec3 AXES[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};

// Both helpers rely on the x, y and z parts of a kind following one another in the enum.
int axis_of(Gizmo::Part part, Gizmo::Part first) { return static_cast<int>(part) - static_cast<int>(first); }
bool is_one_of(Gizmo::Part part, Gizmo::Part first) { return part >= first && axis_of(part, first) < 3; }

// Upright is y; these lay it along an axis.
Quat along(int axis) {
    // A quarter turn about z takes y to x, one about x takes y to z, and the last case is no turn
    // at all.
    return axis == 0 ? glm::angleAxis(-PI / 2, Vec3(0, 0, 1)) : axis == 2 ? glm::angleAxis(PI / 2, Vec3(1, 0, 0)) : Quat(1, 0, 0, 0);
}

MeshData arrow_mesh() {
    MeshData arrow = cylinder_mesh(0.012f, 0.012f, ARROW, 8);
    for (Vec3& p : arrow.positions) p.y += ARROW / 2;
    MeshData tip = cylinder_mesh(0, 0.045f, 0.14f, 12);
    // Taken before the tip's points are added, since the tip's indices have to be shifted by the
    // number of shaft points.
    const auto first = static_cast<uint32_t>(arrow.positions.size());
    for (Vec3& p : tip.positions) arrow.positions.push_back(p + Vec3(0, ARROW, 0));
    arrow.normals.insert(arrow.normals.end(), tip.normals.begin(), tip.normals.end());
    // The tip's uvs are not appended, so the shaft's alone would no longer match the positions in
    // number.
    arrow.uvs.clear();
    for (const uint32_t index : tip.indices) arrow.indices.push_back(first + index);
    arrow.surfaces = {{0, static_cast<uint32_t>(arrow.indices.size())}};
    arrow.finish();
    return arrow;
}

MeshData ring_mesh() {
    constexpr int SIDES = 48;
    MeshData ring;
    for (int i = 0; i < SIDES; ++i) {
        const float angle = TAU * static_cast<float>(i) / SIDES;
        for (const float radius : {RING - 0.012f, RING + 0.012f})
            ring.positions.push_back({std::cos(angle) * radius, 0, std::sin(angle) * radius});
        // Each step adds an inner and an outer point, and two triangles join them to the next
        // pair. The remainder closes the ring: step 47 goes from points 94 and 95 back to 0 and 1.
        const uint32_t a = static_cast<uint32_t>(i) * 2, b = static_cast<uint32_t>((i + 1) % SIDES) * 2;
        for (const uint32_t corner : {a, a + 1, b + 1, a, b + 1, b}) ring.indices.push_back(corner);
    }
    ring.surfaces = {{0, static_cast<uint32_t>(ring.indices.size())}};
    ring.finish();
    return ring;
}

}  // namespace

Gizmo::Gizmo() : Node3D("Gizmo") {
    for (int axis = 0; axis < 3; ++axis) {
        add_part(static_cast<Part>(static_cast<int>(Part::move_x) + axis), arrow_mesh(), COLORS[axis])->set_rotation(along(axis));
        add_part(static_cast<Part>(static_cast<int>(Part::turn_x) + axis), ring_mesh(), COLORS[axis])->set_rotation(along(axis));
    }
    add_part(Part::middle, sphere_mesh(0.05f, 12, 8), {1, 0.85f, 0.2f});
    add_part(Part::size, box_mesh(Vec3(0.09f)), {1, 1, 1})->set_position(knob());
}

Vec3 Gizmo::knob() const { return Vec3(0.62f); }

MeshInstance* Gizmo::add_part(Part part, MeshData mesh, const Color& color) {
    auto* shown = add<MeshInstance>(std::make_shared<MeshData>(std::move(mesh)));
    _parts.push_back({part, shown, color});
    shown->set_settings({.layers = LAYER, .casts_shadow = false, .receives_shadow = false});
    // Gives the new part its material; the others merely get theirs again.
    light_up(Part::none);
    return shown;
}

void Gizmo::light_up(Part part) {
    _lit = part;
    for (const Shown& shown : _parts) {
        Material look;
        look.color = shown.part == part ? Color(1, 1, 0.6f) : shown.color;
        look.unlit = look.both_sides = true;
        // Keeps the handles visible when the thing itself stands in front of them.
        look.depth_test = look.fog = false;
        look.blend = Blend::blended;
        look.priority = 100;
        shown.mesh->set_material(look);
    }
}

void Gizmo::place(const Camera3D& eye, const Transform& at, const Can& can) {
    _at = at;
    _can = can;
    // Grows with the distance, so the gizmo looks equally large from near and far. With an angle
    // of 40 degrees and 10 units away: 10 * 0.364 * 2 * 0.16 = 1.16. The lower limit keeps it from
    // shrinking to nothing at the eye.
    _size = std::max(glm::distance(eye.world_position(), at.position) * std::tan(eye.angle / 2) * 2 * SHARE_OF_PICTURE, 0.02f);
    // Leaves out the thing's own scale, which would stretch the handles.
    set_transform({at.position, at.rotation, Vec3(_size)});
    for (const Shown& shown : _parts)
        shown.mesh->set_visible(shown.part == Part::size ? can.scale : is_one_of(shown.part, Part::turn_x) ? can.turn : can.move);
}

// Along each part there are points; the nearest to the pointer wins. What is grabbed in the middle comes first.
Gizmo::Part Gizmo::part_at(const Camera3D& eye, Vec2 picture, Vec2 pointer) const {
    Part best = Part::none;
    float nearest = NEAR_PX;
    // `sooner` is a head start in pixels: with 4, a handle 12 away counts as 8 and still beats
    // NEAR_PX, or an arrow point at 8.5.
    const auto meet = [&](Part part, const Vec3& local, float sooner = 0) {
        const Vec3 point = _at.position + _at.rotation * (local * _size);
        if (eye.behind(point)) return;
        const float away = glm::distance(eye.to_screen(point, picture), pointer) - sooner;
        if (away < nearest) nearest = away, best = part;
    };
    if (_can.move) meet(Part::middle, Vec3(0), 4);
    if (_can.scale) meet(Part::size, knob(), 4);
    for (int axis = 0; axis < 3; ++axis) {
        // Starts at 2, a little way out, to leave the center to the middle handle.
        for (int i = 2; _can.move && i <= 24; ++i)
            meet(static_cast<Part>(static_cast<int>(Part::move_x) + axis), AXES[axis] * (1.1f * static_cast<float>(i) / 24));
        // 72 points lie 5 degrees apart on the ring.
        for (int i = 0; _can.turn && i < 72; ++i) {
            const float angle = TAU * static_cast<float>(i) / 72;
            meet(static_cast<Part>(static_cast<int>(Part::turn_x) + axis),
                 along(axis) * Vec3(std::cos(angle) * RING, 0, std::sin(angle) * RING));
        }
    }
    return best;
}

// Reckons from the start and the whole way between the two pointer places, so results do not build
// on one another. Part::none gives the start back unchanged.
Transform Gizmo::dragged(const Camera3D& eye, Vec2 picture, const Transform& start, Part part, Vec2 from, Vec2 to) {
    Transform now = start;
    const Camera3D::Ray before = eye.ray(from, picture), after = eye.ray(to, picture);
    if (part == Part::middle) {
        const Vec3 ahead = eye.forward();
        const auto on_plane = [&](const Camera3D::Ray& ray) {
            // Meets the plane that faces the eye and goes through the start. Taking the difference
            // of two such points keeps the grabbed spot under the pointer instead of making the
            // thing jump to it.
            return ray.from + ray.way * (glm::dot(start.position - ray.from, ahead) / glm::dot(ray.way, ahead));
        };
        now.position += on_plane(after) - on_plane(before);
    } else if (is_one_of(part, Part::move_x)) {
        const Vec3 axis = start.rotation * AXES[axis_of(part, Part::move_x)];
        // Where on the axis the ray comes nearest.
        const auto along_axis = [&](const Camera3D::Ray& ray) {
            const Vec3 between = start.position - ray.from;
            const float slant = glm::dot(axis, ray.way), flat = 1 - slant * slant;
            // For directions of length 1, `flat` is the squared sine of the angle between ray and
            // axis. Below about 0.6 degrees the division would send the thing far off, so the
            // place on the axis counts as 0.
            return flat < 1e-4f ? 0 : (slant * glm::dot(ray.way, between) - glm::dot(axis, between)) / flat;
        };
        now.position += axis * (along_axis(after) - along_axis(before));
    } else if (is_one_of(part, Part::turn_x)) {
        const Vec3 axis = start.rotation * AXES[axis_of(part, Part::turn_x)];
        const Vec2 middle = eye.to_screen(start.position, picture);
        const auto angle = [&](Vec2 point) { return std::atan2(point.y - middle.y, point.x - middle.x); };
        // On the screen y goes down, and an axis that looks away turns the other way.
        const float toward = glm::dot(axis, eye.world_position() - start.position) > 0 ? -1.0f : 1.0f;
        // The axis is given in world space, so the new turn multiplies from the left. If it points
        // at the eye, dragging from the right of the middle to above it changes the screen angle
        // by -90 degrees, and toward = -1 makes that +90 about the axis.
        now.rotation = glm::angleAxis(toward * (angle(to) - angle(from)), axis) * start.rotation;
    } else if (part == Part::size) {
        const Vec2 middle = eye.to_screen(start.position, picture);
        // Scales by the ratio of the distances to the middle: from 50 to 100 pixels doubles the
        // size. At least 1 pixel is assumed, which rules out dividing by zero and a scale factor
        // of 0.
        now.scale = start.scale * (std::max(glm::distance(to, middle), 1.0f) / std::max(glm::distance(from, middle), 1.0f));
    }
    return now;
}
