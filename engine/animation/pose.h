// Pose: how the bones of one figure stand now.
#pragma once

#include "engine/models/model.h"

#include <string_view>
#include <vector>

// One after the other, for matrices without perspective.
Mat4 chain(const Mat4& a, const Mat4& b);
// The turn in a matrix that scales too.
Quat turn_of(const Mat4& m);

class Pose {
public:
    explicit Pose(const Skeleton& skeleton);  // the skeleton must outlive it

    const Skeleton& skeleton() const { return *_skeleton; }
    int bone_count() const { return static_cast<int>(_locals.size()); }
    int find(std::string_view bone) const { return _skeleton->find(bone); }  // -1; look it up once, not each frame

    const Transform& rest(int bone) const { return _skeleton->bones[bone].rest; }
    Mat4 rest_global(int bone) const;
    const Transform& local(int bone) const { return _locals[bone]; }
    void set_local_rotation(int bone, const Quat& r);
    void set_local_position(int bone, const Vec3& p);
    void reset();  // to the rest pose

    // In the space of the figure.
    const Mat4& global(int bone) const;
    Vec3 global_position(int bone) const { return Vec3(global(bone)[3]); }
    Quat global_rotation(int bone) const;
    void set_global_rotation(int bone, const Quat& r);  // its children turn with it

    // All at once, for those who write many bones: call changed() afterwards.
    Transform* locals() { return _locals.data(); }
    void changed() { _good = 0; }

private:
    const Skeleton* _skeleton;
    std::vector<Transform> _locals;
    mutable std::vector<Mat4> _globals;
    mutable int _good = 0;  // globals before this one are up to date
};
