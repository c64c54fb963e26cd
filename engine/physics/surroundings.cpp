/*
 * Turns the bodies around a region into one list of convex pieces, then measures distances to them
 * and sweeps a capsule or ball past them. gather() has to run first: it refills the list and sets
 * the origin that pieces, round things and gaps are relative to. meet() finds its answer by asking
 * gap() again and again, and hit() turns a gap back into world coordinates. A Meeting points into
 * the list, so it is good only until the next gather().
 */
#include "engine/physics/surroundings.h"

#include <algorithm>

namespace {

// Strict comparisons: boxes that just touch are not apart, so a triangle on the region's border is
// kept.
bool apart(const Box3& a, const Box3& b) {
    return a.low.x > b.high.x || a.low.y > b.high.y || a.low.z > b.high.z || a.high.x < b.low.x || a.high.y < b.low.y || a.high.z < b.low.z;
}

// A body that can be walked round but not stood on: as if it had neither top nor bottom.
Gap gap_to_being(const Piece& being, const Round& round) {
    const Box3 other = round.bounds();
    if (other.low.y >= being.bounds.high.y || other.high.y <= being.bounds.low.y) return {};
    // From the middle of the being's line to the middle of the other's, laid flat. With middles 1
    // m apart and radii of 0.3 and 0.3 the gap is 0.4, and its normal has no upward part to stand
    // on.
    Vec3 way = (round.line.a + round.line.b - being.a - being.b) * 0.5f;
    way.y = 0;
    const float distance = glm::length(way);
    // Two middles on one upright line give no direction; x is as good as any and avoids a division
    // by zero.
    const Vec3 normal = distance > 1e-4f ? way / distance : Vec3(1, 0, 0);
    return {distance - being.radius - round.radius, normal, (being.a + being.b) * 0.5f + normal * being.radius};
}

}  // namespace

void Surroundings::gather(const PhysicsWorld::Inside& world, const Box3& region, const BodyFilter& filter) {
    // Settled before any row is read; the cast is needed because settle() changes a world that is
    // const here.
    const_cast<PhysicsWorld::Inside&>(world).settle();
    _pieces.clear();
    // Set before the rows are visited, since add() subtracts it from every place.
    _origin = region.center();
    world.each_in(region, filter, [&](const BodyRow& row) { add(row, region); });
}

void Surroundings::add(const BodyRow& row, const Box3& region) {
    const Shape& shape = *row.shape;
    const Vec3 center = Vec3(row.place * Vec4(shape.bounds.center(), 1)) - _origin;
    const Box3 bounds{row.bounds.low - _origin, row.bounds.high - _origin};
    // A mirrored body has a negative scale, which would turn sizes negative.
    const Vec3 scale = glm::abs(row.scale);
    switch (shape.kind) {
    case Shape::Kind::box: {
        // The upper corner serves as half size, which takes a box centred on its own zero point.
        Piece& p = _pieces.emplace_back(Piece{Piece::Kind::box, &row, center, shape.bounds.high * scale});
        p.axes = row.axes;
        p.bounds = bounds;
        break;
    }
    case Shape::Kind::capsule: {
        const Vec3 half = row.axes[1] * (shape.core * scale.y);
        Piece& p = _pieces.emplace_back(Piece{row.look.being ? Piece::Kind::being : Piece::Kind::line, &row, center - half, center + half});
        // A piece has one radius, so uneven scales take the wider: 0.3 scaled by 1 and 2 becomes
        // 0.6.
        p.radius = shape.radius * std::max(scale.x, scale.z);
        p.bounds = bounds;
        break;
    }
    case Shape::Kind::convex: {
        Piece& p = _pieces.emplace_back(Piece{Piece::Kind::convex, &row, Vec3(row.place[3]) - _origin});
        p.axes = row.axes;
        p.convex = row.convex;
        p.bounds = bounds;
        break;
    }
    case Shape::Kind::mesh:
    case Shape::Kind::heights: {
        const Box3 wanted{region.low - _origin, region.high - _origin};
        // The box around a turned region is larger than the region, so triangles found with it are
        // tested again in `take`.
        const Box3 local = transform_box(row.to_local, region);
        auto take = [&](const Vec3& t0, const Vec3& t1, const Vec3& t2) {
            Piece p{Piece::Kind::triangle, &row, transform_point(row.place, t0) - _origin, transform_point(row.place, t1) - _origin,
                    transform_point(row.place, t2) - _origin};
            for (const Vec3& v : {p.a, p.b, p.c}) p.bounds.add(v);
            if (!apart(p.bounds, wanted)) _pieces.push_back(std::move(p));
        };
        if (shape.kind == Shape::Kind::heights) {
            shape.height_triangles(local, take);
            break;
        }
        // Bullet hands out triangles through a virtual call; this passes them to the same `take`
        // that serves height fields.
        struct Each : btTriangleCallback {
            decltype(take)& call;
            explicit Each(decltype(take)& c) : call(c) {}
            void processTriangle(btVector3* t, int, int) override {
                call({t[0].x(), t[0].y(), t[0].z()}, {t[1].x(), t[1].y(), t[1].z()}, {t[2].x(), t[2].y(), t[2].z()});
            }
        } each(take);
        shape.mesh->tree->processAllTriangles(&each, {local.low.x, local.low.y, local.low.z}, {local.high.x, local.high.y, local.high.z});
        break;
    }
    }
}

Gap Surroundings::gap(const Piece& piece, const Round& round) {
    Gap gap;
    switch (piece.kind) {
    case Piece::Kind::box: gap = gap_to_box(round.line, piece.a, piece.axes, piece.b); break;
    case Piece::Kind::triangle: gap = gap_to_triangle(round.line, piece.a, piece.b, piece.c); break;
    case Piece::Kind::line:
        gap = gap_to_line(round.line, {piece.a, piece.b});
        gap.distance -= piece.radius;
        gap.point += gap.normal * piece.radius;
        break;
    case Piece::Kind::convex: {
        const Mat3& m = piece.axes;
        // Bullet takes the matrix row by row while glm stores columns, hence the crossed indices.
        const btTransform place(btMatrix3x3(m[0].x, m[1].x, m[2].x, m[0].y, m[1].y, m[2].y, m[0].z, m[1].z, m[2].z),
                                btVector3(piece.a.x, piece.a.y, piece.a.z));
        gap = gap_to_convex(round.line, *piece.convex, place);
        break;
    }
    // Returns at once, as the round thing's radius is already taken off there.
    case Piece::Kind::being: return gap_to_being(piece, round);
    }
    gap.distance -= round.radius;
    return gap;
}

bool Surroundings::on_edge(const Piece& piece, const Gap& gap) {
    constexpr float SAME = 0.999f;
    switch (piece.kind) {
    case Piece::Kind::box: {
        // The normal along each box axis: on a face one part is 1, on an edge midway between two
        // faces the largest is about 0.71.
        const Vec3 local = glm::abs(gap.normal * piece.axes);
        return std::max(local.x, std::max(local.y, local.z)) < SAME;
    }
    case Piece::Kind::triangle:
        // Either side of the triangle counts as its face.
        return std::fabs(glm::dot(gap.normal, glm::normalize(glm::cross(piece.b - piece.a, piece.c - piece.a)))) < SAME;
    case Piece::Kind::convex:
        // Multiplying by the inverse matrix from the right keeps plane normals square to their
        // faces under uneven scale.
        for (const Vec4& plane : piece.row->shape->planes)
            if (glm::dot(gap.normal, glm::normalize(Vec3(plane) * Mat3(piece.row->to_local))) > SAME) return false;
        // A normal that matches no plane still passes for a face when it points almost straight
        // up.
        return gap.normal.y < SAME;
    default: return false;
    }
}

Meeting Surroundings::meet(const Round& round, const Vec3& way, float keep) const {
    constexpr float CLOSE = 1e-4f;  // metres: near enough to call it met
    constexpr float ALONG = 1e-4f;  // a way this flat to a face does not approach it
    Meeting first;
    const float length = glm::length(way);
    if (length < 1e-7f) return first;
    const Vec3 direction = way / length;
    // Boxes grown by this much let the round thing be swept as a single point.
    const Vec3 middle = round.bounds().center(), reach = round.bounds().size() * 0.5f + keep + CLOSE;
    for (const Piece& piece : _pieces) {
        // Most of what lies around a slanting way is far from it, or behind what was met already.
        float enter = 0, leave = first.share;
        // `leave` starts at the best share so far, so a piece reached only after that is skipped.
        if (!clip_to_box(middle, way, {piece.bounds.low - reach, piece.bounds.high + reach}, enter, leave)) continue;
        // The face met at `normal` keeps the two apart until the way has used up the gap: never too far a step.
        float at = 0;
        for (int i = 0; i < 32; ++i) {
            const Gap gap = Surroundings::gap(piece, round.moved(direction * at));
            // With 0.996 of room and a way 60 degrees off the normal, approach is 0.5 and the next
            // step 1.992.
            const float approach = -glm::dot(direction, gap.normal), room = gap.distance - keep;
            // Tested before the room, so a body already too near may still move away or along.
            if (approach < ALONG || gap.distance == INFINITY) break;
            if (room <= CLOSE) {
                first = {&piece, at / length, gap};
                break;
            }
            at += room / approach;
            // Stops at the nearest meeting so far, or at the end of the way while there is none.
            if (at >= first.share * length) break;
        }
    }
    return first;
}

BodyHit Surroundings::hit(const Piece& piece, const Gap& gap, float share) const {
    const BodyRow& row = *piece.row;
    // Needs the origin of the gather() that the gap was measured in.
    const Vec3 point = gap.point + _origin;
    return {row.node, row.index, row.look.thing, surface_at(row, point), row.look.being, point, gap.normal, share};
}
