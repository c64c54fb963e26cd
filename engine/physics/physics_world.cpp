/*
 * Keeps the bodies of a world as rows in a Bullet bounding volume tree and answers rays, sweeps
 * and touches about them. Adding or moving a body only queues its row. settle() later works out
 * its matrices and puts it in the tree, so a ray settles first and then searches. The ray walks
 * the tree's boxes, is carried into the space of each body it may meet, and is tested there
 * against the exact shape. Sweeps and touches use one shared Surroundings, filled afresh for each
 * question, whose pieces stand relative to its own origin.
 */
#include "engine/physics/physics_world.h"

#include "base/log.h"
#include "engine/physics/surroundings.h"

#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include <algorithm>

namespace {

btVector3 bt(const Vec3& v) { return {v.x, v.y, v.z}; }

// A share of infinity means a miss. The normal is in the body's space and need not have length 1:
// Inside::ray() normalises it after the change to world space.
struct LocalHit {
    float share = INFINITY;
    Vec3 normal{0, 1, 0};
};

// Cuts the way down plane by plane: planes it runs into raise enter, planes it runs out of lower
// leave, and what remains lies inside the hull. For the plane x <= 1, a start at x = 3 and a way
// of -4, away is 2, approach is -4 and enter becomes 0.5. A start inside raises nothing, so it is
// a hit at 0 with the normal against the ray.
LocalHit ray_to_hull(const Vec3& from, const Vec3& way, const std::vector<Vec4>& planes) {
    float enter = 0, leave = INFINITY;
    Vec3 normal = -way;
    for (const Vec4& plane : planes) {
        const float away = glm::dot(Vec3(plane), from) - plane.w, approach = glm::dot(Vec3(plane), way);
        if (approach == 0) {
            if (away > 0) return {};
        } else if (const float share = -away / approach; approach > 0) {
            leave = std::min(leave, share);
        } else if (share > enter) {
            enter = share;
            normal = Vec3(plane);
        }
        // Also ends a ray that starts beyond a plane and moves further off: its share is negative,
        // so leave falls below 0.
        if (enter > leave) return {};
    }
    return {enter, normal};
}

// Between its caps, which the bounds have cut off already.
LocalHit ray_to_cylinder(const Vec3& from, const Vec3& way, float radius, float half_height) {
    const Vec3 o(from.x, 0, from.z), d(way.x, 0, way.z);
    const float a = glm::dot(d, d), b = glm::dot(o, d), c = glm::dot(o, o) - radius * radius, root = b * b - a * c;
    // The start was moved to where the ray enters the bounds. Within the circle it is therefore
    // either on a cap, which gives an upright normal, or inside the body. The factor 0.999 allows
    // for rounding.
    if (c <= 0) return {0, std::fabs(from.y) > half_height * 0.999f ? Vec3(0, from.y, 0) : -way};
    if (a < 1e-12f || root < 0 || b > 0) return {};
    // The nearer root, with b as half the usual middle term. For radius 1, a start at x = 3 and a
    // way of -4: a = 16, b = -12, c = 8, root = 16, so the share is (12 - 4) / 16 = 0.5, at x = 1.
    const float share = (-b - std::sqrt(root)) / a;
    return {share, o + d * share};
}

// Tries the round side and the balls at both ends and keeps the smallest share. The caller has
// shifted the ray so that the capsule's centre is the origin.
LocalHit ray_to_capsule(const Vec3& from, const Vec3& way, float radius, float core) {
    LocalHit hit;
    auto try_round = [&](const Vec3& o, const Vec3& d, float center_y, bool side) {
        const float a = glm::dot(d, d), b = glm::dot(o, d), c = glm::dot(o, o) - radius * radius, root = b * b - a * c;
        if (a < 1e-12f || root < 0) return;
        const float share = c <= 0 ? 0 : (-b - std::sqrt(root)) / a;
        if (share < 0 || share >= hit.share) return;
        const Vec3 p = from + way * share;
        // The side is solved as an endless tube. A point above or below the core line belongs to
        // the end balls, which are tried separately.
        if (side && std::fabs(p.y) > core) return;
        hit = {share, p - Vec3(0, side ? p.y : center_y, 0)};
    };
    // With a core of 0 the capsule is a ball, and the single try below covers it.
    if (core > 0) try_round({from.x, 0, from.z}, {way.x, 0, way.z}, 0, true);
    try_round(from - Vec3(0, core, 0), way, core, false);
    if (core > 0) try_round(from + Vec3(0, core, 0), way, -core, false);
    return hit;
}

// Bullet takes the returned share as its new limit, so a later triangle reports only when it is
// nearer, and the last report is the one to keep.
struct MeshRay : btTriangleRaycastCallback {
    MeshRay(const Vec3& from, const Vec3& to) : btTriangleRaycastCallback(bt(from), bt(to)) { m_hitFraction = 1; }
    btScalar reportHit(const btVector3& normal, btScalar share, int, int) override {
        hit = {static_cast<float>(share), {normal.x(), normal.y(), normal.z()}};
        return share;
    }
    LocalHit hit;
};

// Shares of a way are the same in the body's own space, whatever its scale.
LocalHit ray_to_row(const BodyRow& row, const Vec3& from, const Vec3& way) {
    const Shape& shape = *row.shape;
    float enter = 0, leave = 1;
    int axis = -1;
    if (!clip_to_box(from, way, shape.bounds, enter, leave, &axis)) return {};
    if (shape.kind == Shape::Kind::box) {
        Vec3 normal = -way;
        // The axis names the pair of faces the ray came in through. A way along +x enters by the
        // low x face, whose normal is -x.
        if (axis >= 0) {
            normal = Vec3(0);
            normal[axis] = way[axis] > 0 ? -1.0f : 1.0f;
        }
        return {enter, normal};
    }
    // The rest is more exact on a short way. A flat ground or mesh lies in its bounds: a little further there.
    const bool may_be_flat = shape.kind == Shape::Kind::mesh || shape.kind == Shape::Kind::heights;
    // A length of 0.01 turned into a share of the way: for a way 10 long it is 0.001. This can
    // push leave past 1, and the last line of the function refuses hits found out there.
    const float pad = may_be_flat ? 0.01f / std::max(glm::length(way), 1e-6f) : 0;
    enter = std::max(0.0f, enter - pad);
    leave += pad;
    const Vec3 start = from + way * enter, rest = way * (leave - enter);
    LocalHit hit;
    if (shape.kind == Shape::Kind::capsule) {
        hit = ray_to_capsule(start - shape.bounds.center(), rest, shape.radius, shape.core);
    } else if (shape.kind == Shape::Kind::convex) {
        hit = shape.planes.empty() ? ray_to_cylinder(start, rest, shape.radius, shape.bounds.high.y)
                                   : ray_to_hull(start, rest, shape.planes);
    } else if (shape.kind == Shape::Kind::mesh) {
        MeshRay mesh_ray(start, start + rest);
        shape.mesh->tree->performRaycast(&mesh_ray, mesh_ray.m_from, mesh_ray.m_to);
        hit = mesh_ray.hit;
    } else {
        // In pieces of a few cells, so that a long flat ray does not look at a whole square of them.
        const float flat = std::max(std::fabs(rest.x), std::fabs(rest.z));
        // With a spacing of 1 and a flat length of 9 this makes 4 + 1 = 5 pieces. Pieces only
        // choose the cells to look at. Each triangle is tested against the whole of rest, so the
        // shares need no conversion. The loop ends after the first piece with a hit.
        const int parts = static_cast<int>(clamp(flat / (2 * shape.heights.spacing), 0.0f, 4000.0f)) + 1;
        for (int i = 0; i < parts && hit.share > 1; ++i) {
            const float a = static_cast<float>(i) / static_cast<float>(parts), b = static_cast<float>(i + 1) / static_cast<float>(parts);
            Box3 box;
            box.add(start + rest * a);
            box.add(start + rest * b);
            shape.height_triangles(box, [&](const Vec3& t0, const Vec3& t1, const Vec3& t2) {
                const float share = ray_to_triangle(start, rest, t0, t1, t2);
                if (share < hit.share) hit = {share, glm::cross(t1 - t0, t2 - t0)};
            });
        }
    }
    // From a share of rest back to a share of the whole way: enter 0.2, leave 0.6 and a hit at 0.5
    // give 0.4. A miss stays infinite, or becomes NaN when rest has no length, and the comparison
    // refuses both.
    hit.share = enter + hit.share * (leave - enter);
    return hit.share <= 1 ? hit : LocalHit{};
}

}  // namespace

// For log lines: a node without a name is described by its nearest named ancestor.
std::string name_of(const Node& node) {
    const Node* named = &node;
    while (named->name().empty() && named->parent()) named = named->parent();
    return named == &node ? node.name() : "something in " + named->name();
}

// --- the tree ---

PhysicsWorld::Inside::Inside() : near(std::make_unique<Surroundings>()) {}
PhysicsWorld::Inside::~Inside() { tree.clear(); }

// Store and index may be filled in after the row is queued, because change() computes nothing.
// They must be there before the next settle(), which reads them to place the row.
BodyRow* PhysicsWorld::Inside::add(BodyStore* store, ShapePtr shape, const BodyLook& look, int index) {
    BodyRow* row = add(static_cast<Node3D*>(store), std::move(shape), look);
    if (!row) return nullptr;
    row->store = store;
    row->index = index;
    return row;
}

// Rows are handed out as pointers that the tree and the body stores keep, so a row must not change
// its address when others are added. A null shape gets no row.
BodyRow* PhysicsWorld::Inside::add(Node3D* node, ShapePtr shape, const BodyLook& look) {
    if (!shape) return nullptr;
    BodyRow* row;
    if (free_rows.empty()) {
        row = &rows.emplace_back();
    } else {
        row = free_rows.back();
        free_rows.pop_back();
    }
    row->node = node;
    row->shape = std::move(shape);
    row->look = look;
    ++count;
    change(row);
    return row;
}

// The row must leave both the tree and the changed list before it is blanked, or settle() would
// place a row without a node. The caller has to drop its pointer, since the next add() may reuse
// the row.
void PhysicsWorld::Inside::remove(BodyRow* row) {
    if (!row) return;
    if (row->leaf) tree.remove(row->leaf);
    if (row->changed) std::erase(changed, row);
    *row = {};
    free_rows.push_back(row);
    --count;
}

// The flag keeps a row in the list once, so a body moved ten times between two questions is placed
// once.
void PhysicsWorld::Inside::change(BodyRow* row) {
    if (!row || row->changed) return;
    row->changed = true;
    changed.push_back(row);
}

void PhysicsWorld::Inside::settle() {
    for (BodyRow* row : changed) {
        row->changed = false;
        place(*row);
    }
    changed.clear();
}

// Brings the row's matrices, bounds, Bullet shape and leaf up to date. A body scaled to almost
// nothing, or with numbers that are not finite, leaves the tree but keeps its row, and returns
// when a later change gives it a usable place.
void PhysicsWorld::Inside::place(BodyRow& row) {
    const Mat4& node = row.node->world_matrix();
    row.place = row.store ? node * row.store->place(row.index).matrix() : node;
    Mat3 m(row.place);
    const float volume = glm::determinant(m);
    const Box3 bounds = transform_box(row.place, row.shape->bounds);
    if (!finite(volume) || std::fabs(volume) < 1e-12f || !finite(bounds.low) || !finite(bounds.high)) {
        const bool flat = finite(volume) && finite(bounds.low) && finite(bounds.high);
        // A thing that grows out of nothing is no fault.
        if (!flat) log_warning("[physics] %s stands at a place that is no number: it has no body there", name_of(*row.node).c_str());
        if (row.leaf) tree.remove(row.leaf);
        row.leaf = nullptr;
        return;
    }
    row.to_local = glm::inverse(row.place);
    row.scale = {glm::length(m[0]), glm::length(m[1]), glm::length(m[2])};
    row.axes = {m[0] / row.scale.x, m[1] / row.scale.y, m[2] / row.scale.z};
    // A mirrored body would have left-handed axes. Turning both the x axis and its scale keeps
    // their product: a column of (-2, 0, 0) becomes scale -2 on axis (1, 0, 0), and axes is a
    // plain rotation.
    if (volume < 0) {
        row.scale.x = -row.scale.x;
        row.axes[0] = -row.axes[0];
    }
    row.bounds = bounds;
    row.convex = row.shape->kind == Shape::Kind::convex ? row.shape->convex(row.scale) : nullptr;
    btDbvtVolume volume_box = btDbvtVolume::FromMM(bt(bounds.low), bt(bounds.high));
    if (row.leaf) tree.update(row.leaf, volume_box);
    else row.leaf = tree.insert(volume_box, &row);
}

// The exception is by node, so naming a BodyStore leaves out every row it holds.
bool PhysicsWorld::Inside::counts(const BodyRow& row, const BodyFilter& filter) {
    if (!(row.look.layer & filter.mask) || (row.look.being && !filter.beings)) return false;
    for (const Node* node : filter.except)
        if (node && node == row.node) return false;
    return true;
}

BodyHit PhysicsWorld::Inside::ray(const Vec3& from, const Vec3& to, const BodyFilter& filter) const {
    const Vec3 way = to - from;
    BodyHit best;
    const btDbvtNode* stack[128];
    int depth = 0;
    if (tree.m_root) stack[depth++] = tree.m_root;
    while (depth) {
        const btDbvtNode* node = stack[--depth];
        const btVector3 &low = node->volume.Mins(), &high = node->volume.Maxs();
        // The best share so far limits the search: boxes that begin behind the nearest hit are
        // passed over with all they contain.
        float enter = 0, leave = best.share;
        if (!clip_to_box(from, way, {{low.x(), low.y(), low.z()}, {high.x(), high.y(), high.z()}}, enter, leave)) continue;
        if (!node->isleaf()) {
            // Both children must fit into the 128 places, so at most 126 may be taken.
            if (depth > 126) continue;
            stack[depth++] = node->childs[0];
            stack[depth++] = node->childs[1];
            continue;
        }
        const BodyRow& row = *static_cast<const BodyRow*>(node->data);
        if (!counts(row, filter)) continue;
        const Vec3 local_from = transform_point(row.to_local, from), local_way = transform_direction(row.to_local, way);
        const LocalHit hit = ray_to_row(row, local_from, local_way);
        // On a tie the first body found stays. While nothing is found, a hit at exactly 1, the end
        // of the way, still counts.
        if (hit.share > best.share || (hit.share == best.share && best)) continue;
        // Multiplying from the left applies the transposed inverse, which keeps normals upright to
        // their surface under uneven scale. With scale (2, 1, 1) a local (1, 1, 0) points along
        // (0.5, 1, 0).
        Vec3 normal = glm::normalize(hit.normal * Mat3(row.to_local));
        if (glm::dot(normal, way) > 0) normal = -normal;
        const Vec3 point = from + way * hit.share;
        best = {row.node, row.index, row.look.thing, surface_at(row, point), row.look.being, point, normal, hit.share};
    }
    return best;
}

Surface surface_at(const BodyRow& row, const Vec3& world_point) {
    const HeightGrid& g = row.shape->heights;
    if (g.hard.empty()) return row.look.surface;
    // Adding 0.5 before the cut to int picks the nearest height: 2.6 cells from the corner gives
    // 3.
    const Vec3 at = (transform_point(row.to_local, world_point) - g.corner) / g.spacing + 0.5f;
    const int x = clamp(static_cast<int>(at.x), 0, g.size - 1), z = clamp(static_cast<int>(at.z), 0, g.size - 1);
    return g.hard[static_cast<size_t>(z) * g.size + x] ? Surface::hard : row.look.surface;
}

// --- the questions ---

PhysicsWorld::PhysicsWorld(World3D&) : _inside(std::make_unique<Inside>()) {}
PhysicsWorld::~PhysicsWorld() = default;

// Returns a reference in either case, so callers need no test for a missing world.
PhysicsWorld& PhysicsWorld::of(const Node3D& node) {
    if (World3D* world = node.world()) return world->part<PhysicsWorld>();
    static World3D nowhere;
    return nowhere.part<PhysicsWorld>();
}

// Counts rows, including those that place() keeps out of the tree.
int PhysicsWorld::body_count() const { return _inside->count; }

// Although const, this rewrites rows and tree through settle(), so two threads must not put
// questions to one world at the same time.
BodyHit PhysicsWorld::ray(const Vec3& from, const Vec3& to, const BodyFilter& filter) const {
    if (!finite(from) || !finite(to)) {
        log_warning("[physics] a ray was sent to a place that is no number");
        return {};
    }
    _inside->settle();
    return _inside->ray(from, to, filter);
}

BodyHit PhysicsWorld::sweep(const Vec3& from, const Vec3& to, float radius, const BodyFilter& filter, float margin) const {
    if (!finite(from) || !finite(to) || !(radius >= 0) || !finite(radius + margin)) {
        log_warning("[physics] a ball was sent to a place that is no number");
        return {};
    }
    Box3 region;
    region.add(from);
    region.add(to);
    region.low -= radius + margin;
    region.high += radius + margin;
    Surroundings& near = *_inside->near;
    near.gather(*_inside, region, filter);
    // A line whose ends coincide, with a radius, is a ball. The start is shifted to the gathered
    // origin. The way is a difference and needs no shift.
    const Vec3 start = from - near.origin();
    const Meeting met = near.meet({{start, start}, radius}, to - from, margin);
    return met ? near.hit(*met.piece, met.gap, met.share) : BodyHit{};
}

std::vector<BodyHit> PhysicsWorld::touching(const Vec3& center, float radius, const BodyFilter& filter, int most) const {
    std::vector<BodyHit> found;
    if (!finite(center) || !(radius >= 0) || !finite(radius)) return found;
    Surroundings& near = *_inside->near;
    near.gather(*_inside, {center - radius, center + radius}, filter);
    const Vec3 at = center - near.origin();
    std::vector<std::pair<float, BodyHit>> hits;
    for (const Piece& piece : near.pieces()) {
        const Gap gap = Surroundings::gap(piece, {{at, at}, radius});
        if (gap.distance > 0) continue;
        BodyHit hit = near.hit(piece, gap, 0);
        // One body may consist of several pieces. It is listed once, with the piece that has the
        // smallest distance.
        const auto same = std::find_if(hits.begin(), hits.end(),
                                       [&](const auto& h) { return h.second.node == hit.node && h.second.row == hit.row; });
        if (same == hits.end()) hits.emplace_back(gap.distance, hit);
        else if (gap.distance < same->first) *same = {gap.distance, hit};
    }
    // Distances here are 0 or less, so the deepest contact comes first. The limit is applied after
    // sorting, so it drops the shallowest.
    std::sort(hits.begin(), hits.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    for (const auto& [distance, hit] : hits)
        if (static_cast<int>(found.size()) < most) found.push_back(hit);
    return found;
}

bool PhysicsWorld::touches(const Vec3& center, float radius, const BodyFilter& filter) const {
    return !touching(center, radius, filter, 1).empty();
}

std::vector<ThingRef> PhysicsWorld::things_near(const Vec3& center, float radius, uint16_t kind, uint32_t mask) const {
    std::vector<ThingRef> things;
    // Asks for beings and for practically unlimited hits, since hits of other kinds would
    // otherwise use up the places. A thing with several bodies is kept at its nearest.
    for (const BodyHit& hit : touching(center, radius, {mask, {}, true}, 1 << 30))
        if (hit.thing.kind == kind && std::find(things.begin(), things.end(), hit.thing) == things.end()) things.push_back(hit.thing);
    return things;
}
