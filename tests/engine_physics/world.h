// A small world to walk in.
#pragma once

#include "engine/physics/walking_body.h"
#include "engine/scene/scene_tree.h"

struct SmallWorld {
    // Must stay declared before world: members are built in this order, and world's initializer
    // already calls tree.root().
    SceneTree tree;
    World3D* world = tree.root().add<World3D>("world");

    StaticBody* box(const Vec3& center, const Vec3& size, const BodyLook& look = {}, const Vec3& degrees = Vec3(0)) {
        StaticBody* body = world->add<StaticBody>(look, box_shape(size));
        // The angles come in degrees: 90 * PI / 180 is about 1.57 radians.
        body->set_transform({center, from_angles(degrees * (PI / 180)), Vec3(1)});
        return body;
    }
    PhysicsWorld& physics() { return PhysicsWorld::of(*world); }
};
