// The rows behind the nodes, and the tree of boxes that finds them.
#pragma once

#include "engine/physics/shape_inside.h"
#include "engine/physics/static_body.h"

#include <BulletCollision/BroadphaseCollision/btDbvt.h>

#include <deque>

class Surroundings;

// For log lines: a node without a name is told by the nearest one above it that has one.
std::string name_of(const Node& node);

struct BodyRow {
    Node3D* node = nullptr;
    BodyStore* store = nullptr;  // whose row `index` it is; nullptr: the node itself
    ShapePtr shape;
    BodyLook look;
    int index = -1;

    Mat4 place{1}, to_local{1};
    Mat3 axes{1};  // turned, without scale
    Vec3 scale{1};
    std::shared_ptr<btConvexShape> convex;
    Box3 bounds;
    btDbvtNode* leaf = nullptr;  // none: nowhere to be found
    bool changed = false;
};

// Of what a body is made at a place.
Surface surface_at(const BodyRow& row, const Vec3& world_point);

struct PhysicsWorld::Inside {
    Inside();
    ~Inside();

    BodyRow* add(BodyStore* store, ShapePtr shape, const BodyLook& look, int index);
    BodyRow* add(Node3D* node, ShapePtr shape, const BodyLook& look);
    void remove(BodyRow* row);
    void change(BodyRow* row);  // its place or shape is another now
    void settle();              // brings the tree up to date; every question begins with it

    static bool counts(const BodyRow& row, const BodyFilter& filter);
    template <class Take> void each_in(const Box3& region, const BodyFilter& filter, Take take) const {
        const btDbvtNode* stack[128];
        int depth = 0;
        if (tree.m_root) stack[depth++] = tree.m_root;
        while (depth) {
            const btDbvtNode* node = stack[--depth];
            const btVector3 &low = node->volume.Mins(), &high = node->volume.Maxs();
            if (low.x() > region.high.x || low.y() > region.high.y || low.z() > region.high.z || high.x() < region.low.x ||
                high.y() < region.low.y || high.z() < region.low.z)
                continue;
            if (node->isleaf()) {
                const BodyRow& row = *static_cast<const BodyRow*>(node->data);
                if (counts(row, filter)) take(row);
            } else if (depth < 126) {
                stack[depth++] = node->childs[0];
                stack[depth++] = node->childs[1];
            }
        }
    }
    BodyHit ray(const Vec3& from, const Vec3& to, const BodyFilter& filter) const;

    btDbvt tree;
    std::vector<BodyRow*> changed;
    std::deque<BodyRow> rows;
    std::vector<BodyRow*> free_rows;
    int count = 0;
    std::unique_ptr<Surroundings> near;  // kept for its memory

private:
    void place(BodyRow& row);
};
