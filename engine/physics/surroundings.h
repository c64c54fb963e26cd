// Surroundings: the convex pieces near a moving thing, gathered once and then asked many times: how far away
// they are, and what a capsule or ball meets on its way. Coordinates are relative to `origin`, so that far
// from the world's middle nothing is lost.
#pragma once

#include "engine/physics/gap.h"
#include "engine/physics/world_inside.h"

struct Piece {
    enum class Kind : uint8_t { box, line, triangle, convex, being };
    Kind kind;
    const BodyRow* row;
    Vec3 a, b, c;  // box: centre, half size; line: its ends; triangle
    float radius = 0;
    Mat3 axes{1};
    std::shared_ptr<btConvexShape> convex;
    Box3 bounds;
};

struct Round {  // a capsule or a ball
    Line line;
    float radius;
    Round moved(const Vec3& way) const { return {{line.a + way, line.b + way}, radius}; }
    Box3 bounds() const { return {glm::min(line.a, line.b) - radius, glm::max(line.a, line.b) + radius}; }
};

struct Meeting {
    const Piece* piece = nullptr;
    float share = 1;
    Gap gap;  // at that moment, from the round thing's surface
    explicit operator bool() const { return piece != nullptr; }
};

class Surroundings {
public:
    void gather(const PhysicsWorld::Inside& world, const Box3& region, const BodyFilter& filter);
    const std::vector<Piece>& pieces() const { return _pieces; }
    const Vec3& origin() const { return _origin; }

    static Gap gap(const Piece& piece, const Round& round);
    // Whether the gap ends at an edge or corner, not on a face.
    static bool on_edge(const Piece& piece, const Gap& gap);
    // The first piece that comes nearer than `keep` on the way. What is that near already counts only when
    // approached.
    Meeting meet(const Round& round, const Vec3& way, float keep) const;

    BodyHit hit(const Piece& piece, const Gap& gap, float share) const;

private:
    void add(const BodyRow& row, const Box3& region);

    Vec3 _origin{0};
    std::vector<Piece> _pieces;
};
