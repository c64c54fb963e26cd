/*
 * Keeps a node's bodies in a list and mirrors them as rows in the PhysicsWorld while the node is
 * in a world and solid. The list is the lasting record: leaving the world or turning solidity off
 * drops only the rows, and put_in() makes them again from it. Changes of place are queued for the
 * next question, changes of look are written straight into the row. Zones have no rows and are
 * tested directly by geometry.
 */
#include "engine/physics/static_body.h"

#include "engine/physics/gap.h"
#include "engine/physics/walking_body.h"
#include "engine/physics/world_inside.h"

BodyStore::~BodyStore() = default;

// The index stays valid until the body is removed, and is then given to a later one. Outside a
// world the body is just recorded, and entering() puts it in.
int BodyStore::add_body(ShapePtr shape, const Transform& place, const BodyLook& look) {
    int index;
    if (_free.empty()) {
        index = static_cast<int>(_bodies.size());
        _bodies.emplace_back();
    } else {
        index = _free.back();
        _free.pop_back();
    }
    _bodies[index] = Body{std::move(shape), place, look};
    ++_count;
    put_in(index);
    return index;
}

void BodyStore::remove_body(int row) {
    // A second removal must stop here, or the index would be free twice and two bodies would share
    // it.
    if (row < 0 || row >= static_cast<int>(_bodies.size()) || !_bodies[row].used) return;
    // Before the reset, which would lose the pointer to the row.
    take_out_of_world(row);
    _bodies[row] = {};
    _bodies[row].used = false;
    _free.push_back(row);
    --_count;
}

void BodyStore::clear_bodies() {
    for (size_t i = 0; i < _bodies.size(); ++i) take_out_of_world(static_cast<int>(i));
    _bodies.clear();
    _free.clear();
    _count = 0;
}

void BodyStore::set_place(int row, const Transform& place) {
    if (_bodies[row].place == place) return;
    _bodies[row].place = place;
    if (_bodies[row].row) PhysicsWorld::of(*this).inside().change(_bodies[row].row);
}

void BodyStore::set_look(int row, const BodyLook& look) {
    _bodies[row].look = look;
    // The tree knows only bounds, so a new look needs no change().
    if (_bodies[row].row) _bodies[row].row->look = look;
}

void BodyStore::set_layer(int row, uint32_t layer) {
    BodyLook look = _bodies[row].look;
    look.layer = layer;
    set_look(row, look);
}

void BodyStore::set_solid(bool on) {
    if (on == _solid) return;
    _solid = on;
    for (size_t i = 0; i < _bodies.size(); ++i) {
        if (on) put_in(static_cast<int>(i));
        else take_out_of_world(static_cast<int>(i));
    }
}

void BodyStore::put_in(int index) {
    Body& body = _bodies[index];
    // These tests let entering(), set_solid() and add_body() call this freely: a body that already
    // has a row does not get a second.
    if (!_solid || !world() || !body.used || body.row) return;
    body.row = PhysicsWorld::of(*this).inside().add(this, body.shape, body.look, index);
}

void BodyStore::take_out_of_world(int index) {
    Body& body = _bodies[index];
    if (body.row) PhysicsWorld::of(*this).inside().remove(body.row);
    body.row = nullptr;
}

const Transform& BodyStore::place(int row) const { return _bodies[row].place; }

void BodyStore::entering() {
    Node3D::entering();
    for (size_t i = 0; i < _bodies.size(); ++i) put_in(static_cast<int>(i));
}

void BodyStore::left() {
    // of() must still find the world the rows were added to, so they go before the base class is
    // told.
    for (size_t i = 0; i < _bodies.size(); ++i) take_out_of_world(static_cast<int>(i));
    Node3D::left();
}

void BodyStore::moved() {
    for (const Body& body : _bodies)
        if (body.row) PhysicsWorld::of(*this).inside().change(body.row);
}

StaticBody::StaticBody(const BodyLook& look, ShapePtr shape, const Transform& offset, std::string name)
    : BodyStore(std::move(name)), _look(look) {
    if (shape) add_shape(std::move(shape), offset);
}

void StaticBody::set_look(const BodyLook& look) {
    _look = look;
    for (int i = 0; i < body_count(); ++i) BodyStore::set_look(i, look);
}

void StaticBody::set_layer(uint32_t layer) {
    BodyLook look = _look;
    look.layer = layer;
    set_look(look);
}

bool Zone::contains(const Vec3& point, float widened_by) const {
    // Distance beyond the faces on each axis, negative inside. With size 2 and scale 3, a local
    // 1.2 is 0.2 outside, which is 0.6 m in the world: widening by 0.5 does not reach it.
    const Vec3 away = glm::abs(to_local(point)) - _size / 2.0f;
    // Widened in metres of the world, however the zone is scaled.
    const Mat4& m = world_matrix();
    for (int i = 0; i < 3; ++i)
        if (away[i] * glm::length(Vec3(m[i])) > widened_by) return false;
    return true;
}

// Treats the walker as an upright capsule and measures from its middle line to the box, relative
// to the zone's origin. A zone with a scale of zero touches nothing.
bool Zone::touches(const WalkingBody& body) const {
    const Mat4& m = world_matrix();
    const Vec3 scale(glm::length(Vec3(m[0])), glm::length(Vec3(m[1])), glm::length(Vec3(m[2])));
    if (!(scale.x * scale.y * scale.z > 0)) return false;
    const Vec3 feet = body.world_position() - Vec3(m[3]);
    // Radius 0.3 and height 1.8 give a line from 0.3 to 1.5 above the feet. A body lower than
    // twice its radius shrinks to a ball.
    const Line line{feet + Vec3(0, body.radius(), 0), feet + Vec3(0, std::max(body.height() - body.radius(), body.radius()), 0)};
    const Mat3 axes(Vec3(m[0]) / scale.x, Vec3(m[1]) / scale.y, Vec3(m[2]) / scale.z);
    return gap_to_box(line, Vec3(0), axes, _size * scale / 2.0f).distance <= body.radius();
}
