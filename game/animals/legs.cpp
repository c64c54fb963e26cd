/*
 * Gives a stiff one-piece model legs that can swing. make looks for the feet among the points
 * close to the ground, ties the points around each foot to a bone of its own and notes the joint
 * at belly height; with_legs keeps the result for each model path. swung then returns matrices in
 * the same order of bones, body first.
 */
#include "game/animals/legs.h"

#include "game/common/placing.h"

#include <algorithm>
#include <unordered_map>

namespace {

constexpr float BELLY = 0.34f, SOLE = 0.05f;  // shares of the height

struct Feet {
    std::array<Vec3, 4> middle{};
    std::array<int, 4> points{};
    float apart = 0;  // from the left to the right ones
};

// Bit 0 is the side, bit 1 the end: x below 0 and behind the middle gives 3. swung counts on this
// order.
int corner(const Vec3& p, float front_from) { return (p.x < 0) + 2 * (p.z < front_from); }
constexpr float TWO_LEGGED = -1e9f;  // nothing is behind that

Feet find_feet(const MeshData& mesh, float sole) {
    float low = 1e9f, high = -1e9f;
    for (const Vec3& p : mesh.positions)
        if (p.y < sole) {
            low = std::min(low, p.z);
            high = std::max(high, p.z);
        }
    float wide = 0;
    for (const Vec3& p : mesh.positions)
        if (p.y < sole) wide = std::max(wide, std::abs(p.x));
    // Feet spread over 0.6 lengthwise with 0.2 as the widest x exceed 0.5, so there are hind legs,
    // parted halfway; at 0.4 there are two legs.
    const float front_from = high - low > 2.5f * wide ? (low + high) / 2 : TWO_LEGGED;
    Feet feet;
    for (const Vec3& p : mesh.positions) {
        if (p.y >= sole) continue;
        const int foot = corner(p, front_from);
        feet.middle[foot] += p;
        ++feet.points[foot];
    }
    for (int i = 0; i < 4; ++i) feet.middle[i] /= std::max(feet.points[i], 1);
    feet.apart = std::abs(feet.middle[0].x - feet.middle[1].x);
    return feet;
}

MeshPtr bendable(const MeshData& from, const Feet& feet, float belly) {
    auto mesh = std::make_shared<MeshData>(from);
    mesh->joints.assign(mesh->positions.size(), 0);
    mesh->weights.assign(mesh->positions.size(), Vec4(1, 0, 0, 0));
    for (size_t i = 0; i < mesh->positions.size(); ++i) {
        const Vec3& p = mesh->positions[i];
        if (p.y >= belly) continue;
        for (uint32_t foot = 0; foot < 4; ++foot) {
            const Vec2 away(p.x - feet.middle[foot].x, p.z - feet.middle[foot].z);
            // Just under half the distance between the feet, so a point cannot belong to both the
            // left and the right one.
            if (!feet.points[foot] || glm::length(away) > feet.apart * 0.48f) continue;
            const float share = smoothstep(belly, belly * 0.7f, p.y);
            mesh->joints[i] = (foot + 1) << 8;  // the body's share first
            mesh->weights[i] = {1 - share, share, 0, 0};
            break;
        }
    }
    mesh->finish();
    return mesh;
}

Legged make(const ModelPtr& from) {
    Legged made{from, {}, 0};
    const ModelPart* body = from->largest_part();
    if (!body || !body->mesh || !from->skeleton.bones.empty() || from->parts.size() != 1) return made;
    const Box3& box = body->mesh->bounds;
    const float belly = box.low.y + box.size().y * BELLY;
    const Feet feet = find_feet(*body->mesh, box.low.y + box.size().y * SOLE);
    if (!feet.points[0] || !feet.points[1] || feet.apart <= 0) return made;

    auto model = std::make_shared<Model>(*from);
    ModelPart& part = model->parts[0];
    part.mesh = bendable(*body->mesh, feet, belly);
    // Coarser levels get the feet of the finest, so a change of level does not move the joints.
    for (MeshPtr& level : part.coarser) level = bendable(*level, feet, belly);
    part.skin = 0;
    Skin skin;
    for (int i = 0; i < 5; ++i) {
        model->skeleton.bones.push_back({"Leg" + std::to_string(i), i ? 0 : -1, {}});
        skin.bones.push_back(i);
        skin.to_bone.push_back(Mat4(1));
    }
    model->skins = {skin};
    // Always four: for a two-legged animal the last two hang on no points and bend nothing.
    for (const Vec3& foot : feet.middle) made.joints.push_back({foot.x, belly, foot.z});
    made.length = belly - box.low.y;
    made.model = model;
    return made;
}

}  // namespace

// Failures are kept too, so a model without feet is searched once. The reference stays good, as an
// unordered_map does not move its elements when it grows.
const Legged& with_legs(const ModelPtr& model) {
    static std::unordered_map<std::string, Legged> all;
    const auto found = all.find(model->path);
    return found != all.end() ? found->second : all.emplace(model->path, make(model)).first->second;
}

std::array<Mat4, 5> swung(const Legged& animal, float angle) {
    std::array<Mat4, 5> bones;
    bones.fill(Mat4(1));
    for (size_t i = 0; i < animal.joints.size(); ++i) {
        const float own = i == 0 || i == 3 ? angle : -angle;
        bones[i + 1] = glm::translate(Mat4(1), animal.joints[i]) * glm::rotate(Mat4(1), own, Vec3(1, 0, 0)) *
            glm::translate(Mat4(1), -animal.joints[i]);
    }
    return bones;
}
