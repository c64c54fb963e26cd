/*
 * Looks things up in a loaded model and completes the geometry of a mesh. The lookups go through
 * the lists from the front, so the first of equal names wins, and -1 or nullptr means none.
 * MeshData::finish must run once the arrays are filled: bounds() relies on the box it stores in
 * each mesh.
 */
#include "engine/models/model.h"

#include <atomic>

int Skeleton::find(std::string_view name) const {
    for (size_t i = 0; i < bones.size(); ++i)
        if (bones[i].name == name) return static_cast<int>(i);
    return -1;
}

int Model::find(std::string_view part_name) const {
    for (size_t i = 0; i < parts.size(); ++i)
        if (parts[i].name == part_name) return static_cast<int>(i);
    return -1;
}

Box3 Model::bounds() const {
    Box3 all;
    for (const ModelPart& part : parts) {
        if (!part.mesh) continue;
        Mat4 m = part.transform.matrix();
        // Parents are multiplied on from the left, nearest first, so the root's transform is
        // applied last.
        for (int p = part.parent; p >= 0; p = parts[p].parent) m = parts[p].transform.matrix() * m;
        all.add(transform_box(m, part.mesh->bounds));
    }
    return all;
}

const ModelPart* Model::largest_part() const {
    const ModelPart* largest = nullptr;
    for (const ModelPart& part : parts)
        if (part.mesh && (!largest || part.mesh->positions.size() > largest->mesh->positions.size())) largest = &part;
    return largest;
}

void MeshData::finish() {
    static std::atomic<uint64_t> last_key{0};
    if (normals.size() != positions.size()) {
        normals.assign(positions.size(), Vec3(0));
        for (size_t i = 0; i + 2 < indices.size(); i += 3) {
            const uint32_t a = indices[i], b = indices[i + 1], c = indices[i + 2];
            // Left unnormalized: its length grows with the triangle's area, so large triangles
            // weigh more in a shared corner.
            const Vec3 n = glm::cross(positions[b] - positions[a], positions[c] - positions[a]);
            normals[a] += n;
            normals[b] += n;
            normals[c] += n;
        }
        for (Vec3& n : normals) n = glm::dot(n, n) > 1e-20f ? glm::normalize(n) : Vec3(0, 1, 0);
    }
    // What grew corner by corner has room for up to twice as many.
    const auto fit = [](auto&... arrays) { (arrays.shrink_to_fit(), ...); };
    fit(positions, normals, uvs, colors, joints, weights, indices);
    if (surfaces.empty()) surfaces.push_back({0, static_cast<uint32_t>(indices.size()), materials.empty() ? -1 : 0});
    bounds = {};
    for (const Vec3& p : positions) bounds.add(p);
    // The counter is atomic, so meshes finished on several threads still get different keys.
    key = ++last_key;
}
