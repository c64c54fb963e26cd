// Bodies that do not move by themselves: ground, houses, fences, soil beds. They follow their nodes wherever
// those are put, with the scale of all parents.
//
//   house->add<StaticBody>(BodyLook{LAYER_TILE, Surface::hard, thing}, mesh_shape(*walls));
//
// A thing that exists by the hundred is a row of a BodyStore, as its picture is a row of an InstanceStore.
#pragma once

#include "engine/physics/physics_world.h"
#include "engine/physics/shape.h"

// What others learn of a body.
struct BodyLook {
    uint32_t layer = LAYER_GROUND;
    Surface surface = Surface::hard;
    ThingRef thing;
    bool being = false;  // a person or an animal: blocks the way, is never ground
};

struct BodyRow;  // of the physics world

// Many bodies under one node.
class BodyStore : public Node3D {
public:
    explicit BodyStore(std::string name = {}) : Node3D(std::move(name)) {}
    ~BodyStore() override;

    // The number stays the body's own until it is removed; then it may be given to another.
    int add_body(ShapePtr shape, const Transform& place, const BodyLook& look = {});
    void remove_body(int row);
    void clear_bodies();
    void set_place(int row, const Transform& place);
    void set_look(int row, const BodyLook& look);
    void set_layer(int row, uint32_t layer);  // 0: no question finds it
    const BodyLook& look(int row) const { return _bodies[row].look; }
    const Transform& place(int row) const;
    int body_count() const { return _count; }

    // Off: out of the physics world, for farms far away. Costs nothing then and loses nothing.
    void set_solid(bool on);
    bool solid() const { return _solid; }

protected:
    void entering() override;
    void left() override;
    void moved() override;

private:
    friend class PhysicsWorld;
    struct Body {
        ShapePtr shape;
        Transform place;
        BodyLook look;
        BodyRow* row = nullptr;  // none: not in the physics world now
        bool used = true;
    };
    void put_in(int index);
    void take_out_of_world(int index);

    std::vector<Body> _bodies;
    std::vector<int> _free;
    int _count = 0;
    bool _solid = true;
};

// One thing, of one shape or several.
class StaticBody : public BodyStore {
public:
    explicit StaticBody(const BodyLook& look = {}, ShapePtr shape = nullptr, const Transform& offset = {}, std::string name = {});

    void add_shape(ShapePtr shape, const Transform& offset = {}) { add_body(std::move(shape), offset, _look); }
    const BodyLook& look() const { return _look; }
    void set_look(const BodyLook& look);
    void set_layer(uint32_t layer);

private:
    BodyLook _look;
};

// A box that hits nothing and is hit by nothing: ladders, door sills, plots to be picked.
class Zone : public Node3D {
public:
    explicit Zone(const Vec3& size, std::string name = {}) : Node3D(std::move(name)), _size(size) {}

    const Vec3& size() const { return _size; }
    void set_size(const Vec3& size) { _size = size; }
    bool contains(const Vec3& world_point, float widened_by = 0) const;
    bool touches(const class WalkingBody& body) const;

private:
    Vec3 _size;
};
