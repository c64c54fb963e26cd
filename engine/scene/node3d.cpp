/*
 * Gives nodes a place and a visibility that depend on the nodes above. mark_moved() pushes a stale
 * mark downward, and world_matrix() works the result out when asked, so many changes cost one
 * calculation. For places only a direct Node3D parent counts: below a plain node, a transform is
 * already in world coordinates.
 */
#include "engine/scene/node3d.h"

#include "base/log.h"

void Node3D::entering() {
    _above = as_3d(parent());
    _world = dynamic_cast<World3D*>(this);
    // A world inside another is one of its own.
    if (!_world) _world = _above ? _above->_world : above<World3D>();
    _stale = true;
    _shown = _visible && (!_above || _above->_shown);
}

void Node3D::left() { _world = nullptr; }

void Node3D::mark_moved() {
    // What depends on a stale node is stale too, since working out a child's matrix renews its
    // parent's first. Stopping here is therefore enough, and moved() is not repeated.
    if (_stale) return;
    _stale = true;
    moved();
    for (Node* c : children())
        if (Node3D* below = as_3d(c); below && !below->_independent) below->mark_moved();
}

const Mat4& Node3D::world_matrix() const {
    if (_stale) {
        const Node3D* above = inside() ? _above : as_3d(parent());
        _matrix = above && !_independent ? above->world_matrix() * _local.matrix() : _local.matrix();
        // Outside the tree nobody says when a parent moves, so nothing is kept.
        _stale = !inside();
    }
    return _matrix;
}

void Node3D::set_transform(const Transform& t) {
    // One infinity or NaN in the rotation spoils the sum, so a single test covers its four parts.
    if (!finite(t.position) || !finite(t.scale) || !finite(t.rotation.x + t.rotation.y + t.rotation.z + t.rotation.w)) {
        log_warning("[scene] %s was given a place that is no number; it stays where it is", name().c_str());
        return;
    }
    if (t == _local) return;
    _local = t;
    mark_moved();
}

void Node3D::set_position(const Vec3& p) { set_transform({p, _local.rotation, _local.scale}); }
void Node3D::set_rotation(const Quat& r) { set_transform({_local.position, r, _local.scale}); }
void Node3D::set_scale(const Vec3& s) { set_transform({_local.position, _local.rotation, s}); }

void Node3D::set_world_position(const Vec3& p) {
    const Node3D* above = as_3d(parent());
    set_position(above && !_independent ? above->to_local(p) : p);
}

void Node3D::look_at(const Vec3& point) {
    const Vec3 way = point - world_position();
    const float flat = std::sqrt(way.x * way.x + way.z * way.z);
    if (flat < 1e-6f && std::fabs(way.y) < 1e-6f) return;
    // Pitch is negated because a positive turn about x lowers +z. For way (1, 0, 0) yaw is
    // atan2(1, 0), 90 degrees, and pitch is 0.
    Quat turn = from_angles(Vec3(-std::atan2(way.y, flat), std::atan2(way.x, way.z), 0));
    if (const Node3D* above = as_3d(parent()); above && !_independent) {
        const Mat3 m(above->world_matrix());
        // Normalising strips the parent's scale and leaves a rotation; its inverse makes the world
        // turn relative to the parent.
        turn = glm::inverse(glm::quat_cast(Mat3(glm::normalize(m[0]), glm::normalize(m[1]), glm::normalize(m[2])))) * turn;
    }
    set_rotation(turn);
}

void Node3D::set_independent(bool on) {
    if (on == _independent) return;
    _independent = on;
    mark_moved();
}

void Node3D::set_visible(bool on) {
    if (on == _visible) return;
    _visible = on;
    refresh_shown(!_above || _above->_shown);
}

void Node3D::refresh_shown(bool above) {
    const bool shown = _visible && above;
    if (shown == _shown) return;
    _shown = shown;
    shown_changed();
    for (Node* c : children())
        if (Node3D* below = as_3d(c)) below->refresh_shown(_shown);
}

World3D::~World3D() {
    // Everything in the world goes before its parts do.
    while (Node* c = first_child()) c->take_out();
    // Last made goes first: a part whose constructor asked for another is listed after it, and so
    // is destroyed while that one still exists.
    for (size_t i = _parts.size(); i-- > 0;) _parts[i].destroy(_parts[i].object);
}
