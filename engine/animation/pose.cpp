/*
 * Holds a local transform for each bone and works out figure-space matrices from them only when
 * asked. A write lowers _good to the bone it touched, and the next read rebuilds from there up to
 * the bone wanted. That works because parents have smaller indices than their children.
 */
#include "engine/animation/pose.h"

#include <algorithm>

Mat4 chain(const Mat4& a, const Mat4& b) {
    Mat4 m;
    for (int c = 0; c < 4; ++c) m[c] = a[0] * b[c].x + a[1] * b[c].y + a[2] * b[c].z;
    m[3] += a[3];
    return m;
}

Quat turn_of(const Mat4& m) {
    // The columns are divided by their lengths because quat_cast expects a pure rotation; no axis
    // may be scaled to zero.
    return glm::quat_cast(Mat3(glm::normalize(Vec3(m[0])), glm::normalize(Vec3(m[1])), glm::normalize(Vec3(m[2]))));
}

Pose::Pose(const Skeleton& skeleton) : _skeleton(&skeleton), _locals(skeleton.bones.size()), _globals(skeleton.bones.size()) { reset(); }

void Pose::reset() {
    for (size_t i = 0; i < _locals.size(); ++i) _locals[i] = _skeleton->bones[i].rest;
    _good = 0;
}

Mat4 Pose::rest_global(int bone) const {
    Mat4 m = rest(bone).matrix();
    for (int b = _skeleton->bones[bone].parent; b >= 0; b = _skeleton->bones[b].parent) m = rest(b).matrix() * m;
    return m;
}

void Pose::set_local_rotation(int bone, const Quat& r) {
    _locals[bone].rotation = r;
    // With _good at 7, writing bone 3 lowers it to 3, while writing bone 9 leaves it at 7.
    _good = std::min(_good, bone);
}

void Pose::set_local_position(int bone, const Vec3& p) {
    _locals[bone].position = p;
    _good = std::min(_good, bone);
}

const Mat4& Pose::global(int bone) const {
    // Parents stand before their children.
    for (; _good <= bone; ++_good) {
        const int parent = _skeleton->bones[_good].parent;
        const Mat4 local = _locals[_good].matrix();
        _globals[_good] = parent < 0 ? local : chain(_globals[parent], local);
    }
    return _globals[bone];
}

Quat Pose::global_rotation(int bone) const { return turn_of(global(bone)); }

void Pose::set_global_rotation(int bone, const Quat& r) {
    const int parent = _skeleton->bones[bone].parent;
    // A global turn is the parent's times the local one, so the parent's is taken off from the
    // left.
    set_local_rotation(bone, parent < 0 ? r : glm::inverse(global_rotation(parent)) * r);
}
