#include "engine/models/model.h"

#include <meshoptimizer.h>

#include <algorithm>
#include <unordered_map>
#include <utility>

namespace {

// Corners that differ only in their normals become one: hard edges would keep every triangle alive.
// What is left has new normals of its own.
std::shared_ptr<MeshData> without_hard_edges(const MeshData& mesh) {
    struct Corner {
        Vec3 position;
        Vec2 uv;
        uint32_t color, joints;
        bool operator==(const Corner&) const = default;
    };
    struct Hash {
        size_t operator()(const Corner& c) const {
            size_t h = c.color * 31u + c.joints;
            for (float v : {c.position.x, c.position.y, c.position.z, c.uv.x, c.uv.y}) h = h * 1000003u ^ std::hash<float>()(v);
            return h;
        }
    };
    auto out = std::make_shared<MeshData>();
    out->materials = mesh.materials;
    std::unordered_map<Corner, uint32_t, Hash> known;
    std::vector<uint32_t> place(mesh.positions.size());
    for (size_t i = 0; i < mesh.positions.size(); ++i) {
        const Corner corner{mesh.positions[i], mesh.uvs.empty() ? Vec2(0) : mesh.uvs[i], mesh.colors.empty() ? 0 : mesh.colors[i],
                            mesh.joints.empty() ? 0 : mesh.joints[i]};
        const auto [it, fresh] = known.try_emplace(corner, static_cast<uint32_t>(out->positions.size()));
        place[i] = it->second;
        if (!fresh) continue;
        out->positions.push_back(mesh.positions[i]);
        if (!mesh.uvs.empty()) out->uvs.push_back(mesh.uvs[i]);
        if (!mesh.colors.empty()) out->colors.push_back(mesh.colors[i]);
        if (!mesh.joints.empty()) out->joints.push_back(mesh.joints[i]);
        if (!mesh.weights.empty()) out->weights.push_back(mesh.weights[i]);
    }
    for (uint32_t i : mesh.indices) out->indices.push_back(place[i]);
    return out;
}

// A level has few of the corners that it was made from: only these are kept, and sent to the GPU.
void drop_unused_corners(MeshData& mesh) {
    constexpr uint32_t UNUSED = ~0u;
    std::vector<uint32_t> place(mesh.positions.size(), UNUSED), kept;
    for (uint32_t& i : mesh.indices) {
        if (place[i] == UNUSED) place[i] = static_cast<uint32_t>(kept.size()), kept.push_back(i);
        i = place[i];
    }
    const auto keep = [&](auto& array) {
        if (array.empty()) return;
        std::decay_t<decltype(array)> few;
        few.reserve(kept.size());
        for (const uint32_t i : kept) few.push_back(array[i]);
        array = std::move(few);
    };
    keep(mesh.positions);
    keep(mesh.uvs);
    keep(mesh.colors);
    keep(mesh.joints);
    keep(mesh.weights);
}

// A surface below the least stays as it is: the simplifier ends the program when asked for more than there is.
size_t wanted_indices(const Surface3D& surface, float share, size_t least) {
    return std::min<size_t>(surface.index_count,
                            std::max(static_cast<size_t>(static_cast<float>(surface.index_count) * share) / 3 * 3, least));
}

}  // namespace

std::vector<MeshPtr> coarser_levels(const MeshData& mesh) {
    std::vector<MeshPtr> levels;
    if (mesh.triangles() <= 300) return levels;
    const auto whole = without_hard_edges(mesh);
    for (const float share : {0.3f, 0.08f}) {
        if (share < 0.1f && !mesh.joints.empty()) break;  // a figure would lose its face and its hands
        auto level = std::make_shared<MeshData>(*whole);
        level->indices.clear();
        for (const Surface3D& surface : mesh.surfaces) {
            const auto* from = whole->indices.data() + surface.first_index;
            const size_t target = wanted_indices(surface, share, 36);
            std::vector<uint32_t> kept(surface.index_count);
            size_t count = meshopt_simplify(kept.data(), from, surface.index_count, &whole->positions[0].x, whole->positions.size(),
                                            sizeof(Vec3), target, mesh.joints.empty() ? (share > 0.2f ? 0.02f : 0.08f) : 0.05f);
            if (count > target * 2 && mesh.joints.empty()) {
                // Many loose pieces: a rougher way that does not keep them apart.
                const size_t rough = meshopt_simplifySloppy(kept.data(), from, surface.index_count, &whole->positions[0].x,
                                                            whole->positions.size(), sizeof(Vec3), target, 1e3f);
                if (rough > 0) count = rough;
            }
            level->surfaces.push_back({static_cast<uint32_t>(level->indices.size()), static_cast<uint32_t>(count), surface.material});
            level->indices.insert(level->indices.end(), kept.begin(), kept.begin() + static_cast<std::ptrdiff_t>(count));
        }
        if (level->indices.empty() || level->triangles() > mesh.triangles() * 3 / 4) break;
        drop_unused_corners(*level);
        level->finish();
        levels.push_back(level);
    }
    return levels;
}
