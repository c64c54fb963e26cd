// What one walks on is what one sees: every floor, stair and foundation, at each point where a foot can stand.
#include "engine/physics/physics_world.h"
#include "engine/render/model_instance.h"
#include "engine/scene/scene_tree.h"
#include "game/buildings/farm_building.h"

#include <gtest/gtest.h>

namespace {

// MOST_M is the tolerated gap between seen and walked height, EVERY_M the spacing of the tested
// points, and FOOT_M both the margin kept from the sides of the box and the distance at which
// neighbouring heights are probed.
constexpr float MOST_M = 0.025f, EVERY_M = 0.11f, FOOT_M = 0.08f;

struct Seen {
    // Any triangle beats this start value, and a place without one keeps slope 0, which the test
    // later takes as no footing.
    float height = -INFINITY;
    float slope = 0;  // the normal's y
};

// The uppermost triangle at a place, of all that a building shows.
Seen top_of(const Node& node, float x, float z) {
    Seen best;
    if (const auto* model = dynamic_cast<const ModelInstance*>(&node))
        for (int part = 0; part < model->part_count(); ++part) {
            const MeshPtr& mesh = model->model()->parts[static_cast<size_t>(part)].mesh;
            if (!mesh || !model->part_shown(part)) continue;
            const Mat4 place = model->world_matrix() * model->part_matrix(part);
            for (size_t i = 0; i + 2 < mesh->indices.size(); i += 3) {
                Vec3 p[3];
                for (int c = 0; c < 3; ++c) p[c] = transform_point(place, mesh->positions[mesh->indices[i + static_cast<size_t>(c)]]);
                // Height is dropped: the triangle and the place are compared in plan, relative to
                // corner a, so that q = u * b + v * c.
                const Vec2 a(p[0].x, p[0].z), b = Vec2(p[1].x, p[1].z) - a, c = Vec2(p[2].x, p[2].z) - a, q = Vec2(x, z) - a;
                const float area = b.x * c.y - b.y * c.x;
                // An upright triangle has no area in plan; it carries nobody, and the division
                // below would fail.
                if (std::fabs(area) < 1e-9f) continue;
                // With b = (2, 0), c = (0, 4) and q = (1, 1) the area is 8, u = 0.5 and v = 0.25;
                // their sum is below 1, so the place is inside.
                const float u = (q.x * c.y - q.y * c.x) / area, v = (b.x * q.y - b.y * q.x) / area;
                if (u < 0 || v < 0 || u + v > 1) continue;
                const float height = p[0].y + u * (p[1].y - p[0].y) + v * (p[2].y - p[0].y);
                if (height <= best.height) continue;
                // The absolute value makes the order of the corners irrelevant: 1 is level, 0 is
                // upright.
                best = {height, std::fabs(glm::normalize(glm::cross(p[1] - p[0], p[2] - p[0])).y)};
            }
        }
    for (const Node* child : node.children())
        if (const Seen below = top_of(*child, x, z); below.height > best.height) best = below;
    return best;
}

}  // namespace

TEST(Surfaces, whatOneWalksOnIsWhatOneSees) {
    int pieces = 0, points = 0;
    for (const Id building : BuildingCatalog::all_ids()) {
        const KitPiece piece = BuildingCatalog::def(building).kit_piece;
        if (piece != KitPiece::floor && piece != KitPiece::stairs && piece != KitPiece::foundation) continue;
        ++pieces;
        SceneTree tree;
        auto* world = tree.root().add<World3D>();
        const auto* stands = world->add<FarmBuilding>(0, Building{.building_id = building}, Standing{});
        ASSERT_TRUE(stands->visual()) << building.text();
        const Box3 box = transform_box(stands->visual()->world_matrix(), stands->model_bounds());
        int wrong = 0;
        float worst = 0;
        Vec3 where{0};
        for (float x = box.low.x + FOOT_M; x < box.high.x - FOOT_M; x += EVERY_M)
            for (float z = box.low.z + FOOT_M; z < box.high.z - FOOT_M; z += EVERY_M) {
                const Seen seen = top_of(*stands->visual(), x, z);
                // 0.55 lets surfaces up to about 56 degrees from level through.
                if (seen.slope < 0.55f) continue;  // nothing to stand on
                // Where an edge lies under the foot, either height is right.
                bool edge = false;
                // A neighbour that meets no triangle has height -INFINITY and so counts as an edge
                // too. A plain slope rising more than 6 cm over these 8 cm is skipped likewise.
                for (const Vec2 beside : {Vec2(FOOT_M, 0), Vec2(-FOOT_M, 0), Vec2(0, FOOT_M), Vec2(0, -FOOT_M)})
                    edge |= std::fabs(top_of(*stands->visual(), x + beside.x, z + beside.y).height - seen.height) > 0.06f;
                if (edge) continue;
                ++points;
                // The ray starts a metre above the box and ends a metre below it, so the first hit
                // is the uppermost body of this mask. No hit counts as infinitely far off.
                const BodyHit hit = PhysicsWorld::of(*world).ray({x, box.high.y + 1, z}, {x, box.low.y - 1, z}, {PLAYER_MASK});
                const float off = hit ? std::fabs(hit.point.y - seen.height) : INFINITY;
                if (off <= MOST_M) continue;
                ++wrong;
                if (off > worst) worst = off, where = {x, seen.height, z};
            }
        EXPECT_EQ(wrong, 0) << building.text() << ": up to " << worst << " m beside what one sees, at " << where.x << ", " << where.y
                            << ", " << where.z;
    }
    // Without these two lower bounds, an empty catalog or a filter that skips everything would
    // pass.
    EXPECT_GT(pieces, 10);
    EXPECT_GT(points, 2000);
}
