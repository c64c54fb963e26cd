/*
 * Corrects a finished pose: TwoBoneIk bends limbs so that their ends reach a target, and FootAlign
 * tilts feet to the ground. Targets, poles and normals are given in the world, while the pose is
 * in the figure's space, so each modify() converts through the rig's world matrix. Both set global
 * rotations only and leave the lengths of the bones alone.
 */
#include "engine/animation/limb_modifiers.h"

#include <algorithm>

namespace {

// The shortest turn between two directions of length 1.
Quat turn(const Vec3& from, const Vec3& to) {
    const Vec3 axis = glm::cross(from, to);
    // For unit vectors the cross product's length is the sine; near 0 it gives no axis, and the
    // cosine then tells "same way" from "opposite".
    const float sine = glm::length(axis), cosine = glm::dot(from, to);
    if (sine >= 1e-6f) return glm::angleAxis(std::atan2(sine, cosine), axis / sine);
    if (cosine > 0) return {1, 0, 0, 0};
    const Vec3 aside = std::fabs(from.x) < 0.9f ? Vec3(1, 0, 0) : Vec3(0, 1, 0);  // right round, about any axis across
    return glm::angleAxis(PI, glm::normalize(glm::cross(from, aside)));
}

}  // namespace

int TwoBoneIk::add_limb(std::string_view root, std::string_view middle, std::string_view end) {
    const Skeleton& bones = _rig->skeleton();
    const Limb limb{bones.find(root), bones.find(middle), bones.find(end)};
    if (limb.root < 0 || limb.middle < 0 || limb.end < 0) return -1;
    _limbs.push_back(limb);
    return static_cast<int>(_limbs.size()) - 1;
}

void TwoBoneIk::modify(Pose& pose, float) {
    if (influence <= 0) return;
    const Mat4 to_figure = glm::inverse(_rig->world_matrix());
    for (const Limb& limb : _limbs) {
        const Vec3 root = pose.global_position(limb.root), middle = pose.global_position(limb.middle), end = pose.global_position(limb.end);
        // Influence moves the target, not the result: at 0.5 the end aims halfway between where
        // the clip put it and the goal.
        const Vec3 target = lerp(end, transform_point(to_figure, limb.target), std::min(influence, 1.0f));
        const float upper = glm::distance(root, middle), lower = glm::distance(middle, end), wanted = glm::distance(root, target);
        // Each of these lengths is divided by further down.
        if (!finite(target) || upper < 1e-5f || lower < 1e-5f || wanted < 1e-5f) continue;
        const Vec3 axis = (target - root) / wanted;
        // Never quite straight: a straight knee has no side to bend to, and snaps.
        const float reach = clamp(wanted, std::fabs(upper - lower) + 1e-4f, (upper + lower) * 0.9999f);

        Vec3 side = (limb.has_pole ? transform_point(to_figure, limb.pole) : middle) - root;
        // Without a pole the limb keeps the bend it has, swung along with the line from root to
        // end.
        if (!limb.has_pole) side = turn(glm::normalize(end - root), axis) * side;
        // Only the part across the axis says where the knee goes; if none is left, the limb has no
        // side to bend to and stays as it is.
        side -= axis * glm::dot(side, axis);
        if (glm::dot(side, side) < 1e-10f) continue;
        // The law of cosines gives the knee's place along the axis: with both bones 0.5 and a
        // reach of 0.8 it lies 0.4 along and 0.3 aside.
        const float along = (upper * upper + reach * reach - lower * lower) / (2 * reach);
        const Vec3 knee = root + axis * along + glm::normalize(side) * std::sqrt(std::max(0.0f, upper * upper - along * along));

        // The end keeps its own direction: a foot stays as it was set down.
        const Quat end_turn = pose.global_rotation(limb.end);
        pose.set_global_rotation(limb.root, turn((middle - root) / upper, glm::normalize(knee - root)) * pose.global_rotation(limb.root));
        // Read again, because turning the root has carried the middle and the end with it.
        const Vec3 new_middle = pose.global_position(limb.middle), lower_way = pose.global_position(limb.end) - new_middle;
        pose.set_global_rotation(
            limb.middle,
            turn(glm::normalize(lower_way), glm::normalize(root + axis * reach - new_middle)) * pose.global_rotation(limb.middle));
        pose.set_global_rotation(limb.end, end_turn);
    }
}

FootAlign::FootAlign(const Rig& rig, std::vector<int> bones) : _rig(&rig) {
    // Missing bones keep their place, so that foot numbers match the caller's list; modify()
    // passes over them.
    for (const int bone : bones) _feet.push_back({bone});
}

void FootAlign::set_normal(int foot, const Vec3& normal) {
    if (foot >= 0 && foot < static_cast<int>(_feet.size()) && finite(normal)) _feet[foot].normal = normal;
}

void FootAlign::set_flatten(int foot, float share) {
    if (foot >= 0 && foot < static_cast<int>(_feet.size()) && finite(share)) _feet[foot].flatten = clamp(share, 0.0f, 1.0f);
}

void FootAlign::modify(Pose& pose, float) {
    const Quat figure = turn_of(_rig->world_matrix());
    for (const Foot& foot : _feet) {
        if (foot.bone < 0 || glm::length(foot.normal) < 0.01f) continue;
        const Vec3 normal = glm::normalize(foot.normal);
        const bool flatten = foot.flatten > 0.001f;
        const Quat now = pose.global_rotation(foot.bone);
        // Flattening turns the foot's own z axis toward the normal, undoing the clip's tilt by its
        // share: 30 degrees off at 0.5 leaves 15. Otherwise the foot gets the ground's whole tilt
        // away from upright on top of its pose.
        const Vec3 up = flatten ? figure * now * Vec3(0, 0, 1) : Vec3(0, 1, 0), axis = glm::cross(up, normal);
        const float sine = glm::length(axis);
        if (sine < 0.001f) continue;
        const float angle = std::atan2(sine, glm::dot(up, normal)) * (flatten ? foot.flatten : 1);
        // The turn is worked out in the world; the figure's rotation on one side and its inverse
        // on the other bring it back into the pose's space.
        pose.set_global_rotation(foot.bone, glm::inverse(figure) * glm::angleAxis(angle, axis / sine) * figure * now);
    }
}
