/*
 * Builds a much coarser copy of a mesh, or returns null when the mesh is too small or too little
 * would be saved. Corners are first joined by position, so that the simplifier can collapse edges
 * across colour and normal seams. For meshes without joints, each surface is then split into posts
 * and the rest, which are simplified with different limits. The triangles that remain get real
 * corners of the source mesh back, chosen by the direction they face.
 */
#include "engine/models/model.h"

#include <meshoptimizer.h>

#include <algorithm>
#include <map>
#include <span>
#include <unordered_map>

namespace {

constexpr int LEAST_WORTH_IT = 72, LEAST_OF_FIGURES = 48;  // triangles

// The places of a mesh's corners, each once, however many colours and normals meet there: only so may edges give way.
struct Places {
    // at and corners run side by side: corners[p] lists the mesh corners that lie at at[p], and
    // there is at least one.
    std::vector<Vec3> at;
    std::vector<std::vector<uint32_t>> corners;
    // As long as the mesh's own indices and in the same order, so the ranges of its surfaces fit
    // here too.
    std::vector<uint32_t> indices;  // the mesh's triangles, by place

    explicit Places(const MeshData& mesh) {
        struct Hash {
            size_t operator()(const Vec3& p) const {
                size_t h = 0;
                for (int i = 0; i < 3; ++i) h = h * 1000003u ^ std::hash<float>()(p[i]);
                return h;
            }
        };
        std::unordered_map<Vec3, uint32_t, Hash> known;
        std::vector<uint32_t> place_of;
        // Only exactly equal positions are joined. A cube with 24 corners, three normals at each
        // tip, becomes 8 places with 3 corners each.
        for (uint32_t i = 0; i < mesh.positions.size(); ++i) {
            const auto [it, fresh] = known.try_emplace(mesh.positions[i], static_cast<uint32_t>(at.size()));
            if (fresh) at.push_back(mesh.positions[i]), corners.emplace_back();
            place_of.push_back(it->second);
            corners[it->second].push_back(i);
        }
        for (const uint32_t i : mesh.indices) indices.push_back(place_of[i]);
    }

    // The corner there that faces most nearly that way: a wall keeps its colour where it meets the roof.
    uint32_t corner(const MeshData& mesh, uint32_t place, const Vec3& way) const {
        // Only compares, so the direction need not have unit length.
        return *std::max_element(corners[place].begin(), corners[place].end(),
                                 [&](uint32_t a, uint32_t b) { return glm::dot(mesh.normals[a], way) < glm::dot(mesh.normals[b], way); });
    }
};

struct Posts {
    std::vector<uint32_t> indices, rest;
};

// Trunks, posts and legs: tall, thin, and apart from all else. They would be the first to give way, and roofs would float.
Posts find_posts(const std::vector<Vec3>& at, std::span<const uint32_t> indices) {
    // Shares of a diagonal, not lengths. A closed post of 0.2 by 3 by 0.2 has a diagonal of about
    // 3.01 and a surface of 2.48, far below 0.8 * 9.08, and passes if the whole diagonal is under
    // about 12. A two-sided wall of 3 by 3 fails: its surface is 18, the limit 0.8 * 18 = 14.4.
    constexpr float TALL = 0.25f, UPRIGHT = 0.7f, THIN = 0.8f;
    std::vector<uint32_t> next(at.size());
    for (uint32_t i = 0; i < next.size(); ++i) next[i] = i;
    // Follows the links to the place that stands for the whole connected piece, shortening the
    // path on the way.
    const auto piece_of = [&](uint32_t i) {
        while (next[i] != i) i = next[i] = next[next[i]];
        return i;
    };
    // Joins the three places of each triangle. All joins must be done before pieces are measured
    // below, as the representative may change until then.
    for (size_t i = 0; i + 2 < indices.size(); i += 3)
        for (const size_t k : {i + 1, i + 2}) next[piece_of(indices[k])] = piece_of(indices[i]);
    struct Piece {
        Box3 box;
        float surface = 0;
    };
    std::map<uint32_t, Piece> pieces;
    Box3 whole;
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        const Vec3 &a = at[indices[i]], &b = at[indices[i + 1]], &c = at[indices[i + 2]];
        Piece& piece = pieces[piece_of(indices[i])];
        // Half the length of the cross product is the triangle's area.
        piece.surface += glm::length(glm::cross(b - a, c - a)) / 2;
        for (const Vec3& corner : {a, b, c}) piece.box.add(corner), whole.add(corner);
    }
    Posts out;
    // The corners of a triangle belong to one piece, so triangles move whole and in order into one
    // list or the other.
    for (const uint32_t i : indices) {
        const Piece& piece = pieces[piece_of(i)];
        const float length = glm::length(piece.box.size());
        const bool post = length > TALL * glm::length(whole.size()) && piece.box.size().y > UPRIGHT * length &&
            piece.surface < THIN * length * length;
        (post ? out.indices : out.rest).push_back(i);
    }
    return out;
}

void add_simplified(const std::vector<Vec3>& at, const std::vector<uint32_t>& indices, size_t target, float error,
                    std::vector<uint32_t>& out) {
    if (indices.empty()) return;
    // The simplifier needs room for as many indices as it is given; the result is then cut to what
    // it wrote. That can be more than the target when the error limit stops it first.
    std::vector<uint32_t> kept(indices.size());
    // The simplifier ends the program when asked for more than there is.
    kept.resize(meshopt_simplify(kept.data(), indices.data(), indices.size(), &at[0].x, at.size(), sizeof(Vec3),
                                 std::min(indices.size(), target), error));
    out.insert(out.end(), kept.begin(), kept.end());
}

void add_corner(const MeshData& from, uint32_t i, MeshData& to) {
    to.positions.push_back(from.positions[i]);
    to.normals.push_back(from.normals[i]);
    // Optional arrays are filled only if the source has them, so each is either empty or as long
    // as the positions.
    if (!from.uvs.empty()) to.uvs.push_back(from.uvs[i]);
    if (!from.colors.empty()) to.colors.push_back(from.colors[i]);
    if (!from.joints.empty()) to.joints.push_back(from.joints[i]);
    if (!from.weights.empty()) to.weights.push_back(from.weights[i]);
}

}  // namespace

MeshPtr far_form(const MeshData& mesh, float up_to_px) {
    const bool figure = !mesh.joints.empty();
    // Every corner needs a normal, because Places::corner() looks them up by corner number.
    if (mesh.triangles() < (figure ? LEAST_OF_FIGURES : LEAST_WORTH_IT) || mesh.normals.size() != mesh.positions.size()) return nullptr;
    const Places places(mesh);
    MeshData far;
    far.materials = mesh.materials;
    // From a corner of the source to its copy; shared by all surfaces, so a corner is copied once.
    std::unordered_map<uint32_t, uint32_t> known;
    for (const Surface3D& surface : mesh.surfaces) {
        const auto all = std::span(places.indices).subspan(surface.first_index, surface.index_count);
        // Cloth hangs on bones, whatever becomes of it; a house must stay one.
        const Posts posts = figure ? Posts{{}, {all.begin(), all.end()}} : find_posts(places.at, all);
        std::vector<uint32_t> kept;
        // A third, rounded down to whole triangles: 300 indices give 300 / 9 * 3 = 99, that is 33
        // triangles. The tight error limit keeps posts close to their shape.
        add_simplified(places.at, posts.indices, posts.indices.size() / 9 * 3, 0.015f, kept);
        // The target comes from the whole surface, posts included, and is at least 8 triangles;
        // add_simplified() lowers it to what is there.
        add_simplified(places.at, posts.rest, std::max<size_t>(surface.index_count / 9 * 3, 24), figure ? 0.2f : 0.1f, kept);
        const auto first = static_cast<uint32_t>(far.indices.size());
        for (size_t i = 0; i + 2 < kept.size(); i += 3) {
            const Vec3& a = places.at[kept[i]];
            // The normal of the new triangle, from its winding; its length does not matter to
            // corner().
            const Vec3 way = glm::cross(places.at[kept[i + 1]] - a, places.at[kept[i + 2]] - a);
            for (size_t k = i; k < i + 3; ++k) {
                const uint32_t corner = places.corner(mesh, kept[k], way);
                const auto [it, fresh] = known.try_emplace(corner, static_cast<uint32_t>(far.positions.size()));
                if (fresh) add_corner(mesh, corner, far);
                far.indices.push_back(it->second);
            }
        }
        far.surfaces.push_back({first, static_cast<uint32_t>(far.indices.size()) - first, surface.material});
    }
    // Of 90 triangles, 60 left are still worth a mesh of their own, 61 are not.
    if (far.indices.empty() || far.triangles() > mesh.triangles() * 2 / 3) return nullptr;
    far.up_to_px = up_to_px;
    far.finish();
    return std::make_shared<MeshData>(std::move(far));
}
