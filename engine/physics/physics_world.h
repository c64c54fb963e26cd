// PhysicsWorld: what stands in a World3D for whoever aims, walks or looks; and the questions about it.
// It answers in the frame and in the fixed step alike, with or without a window. A world without bodies, and
// a node outside every world, gets the answer "nothing".
//
//   const BodyHit hit = PhysicsWorld::of(*this).ray(eye, eye + look * 120.0f, {PICK_MASK});
//   if (hit && hit.surface == Surface::soil) dig(hit.thing);
//
// Who changes a body need not tell anybody: the next question sees the change.
#pragma once

#include "engine/physics/layers.h"
#include "engine/scene/node3d.h"

#include <array>
#include <memory>
#include <vector>

// What a question considers. People and animals ("beings") are left out unless asked for.
struct BodyFilter {
    uint32_t mask = ~0u;
    std::array<const Node*, 3> except{};  // bodies of these nodes do not count
    bool beings = false;
};

struct BodyHit {
    Node3D* node = nullptr;  // the StaticBody, BodyStore or WalkingBody; nullptr: nothing was hit
    int row = -1;            // in a BodyStore
    ThingRef thing;
    Surface surface = Surface::hard;
    bool being = false;
    Vec3 point{0}, normal{0, 1, 0};
    float share = 1;  // of the way that was free
    explicit operator bool() const { return node != nullptr; }
};

class PhysicsWorld {
public:
    explicit PhysicsWorld(World3D& world);
    ~PhysicsWorld();
    PhysicsWorld(const PhysicsWorld&) = delete;

    static PhysicsWorld& of(const Node3D& node);

    // The nearest thing between two points. Starting inside a solid body finds that body at once, with the
    // normal against the ray; meshes and grounds have no inside.
    BodyHit ray(const Vec3& from, const Vec3& to, const BodyFilter& filter = {}) const;
    // The first thing that a ball meets on its way, kept `margin` away from everything. `share` is the safe part.
    BodyHit sweep(const Vec3& from, const Vec3& to, float radius, const BodyFilter& filter = {}, float margin = 0) const;
    // What a ball touches, nearest first, at most `most`.
    std::vector<BodyHit> touching(const Vec3& center, float radius, const BodyFilter& filter = {}, int most = 4) const;
    bool touches(const Vec3& center, float radius, const BodyFilter& filter = {}) const;
    // The things of one kind, people and animals too, whose bodies lie within the radius: nearest first, each once.
    std::vector<ThingRef> things_near(const Vec3& center, float radius, uint16_t kind, uint32_t mask = ~0u) const;

    int body_count() const;

    struct Inside;  // for the bodies' own sources
    Inside& inside() const { return *_inside; }

private:
    std::unique_ptr<Inside> _inside;
};
