/*
 * Turns one square chunk of terrain into meshes of falling detail. chunk_grid() copies heights,
 * layer controls, drifts and normals out of the terrain, and from there on only that copy is used.
 * chunk_levels() has one Splitter measure the errors once, then walks its triangles with a growing
 * tolerance and feeds them to a fresh Builder for each level. The Builder shares vertices, sorts
 * triangles by whether they need one layer or several, and hangs skirts at the border.
 */
#include "engine/terrain/chunk_mesh.h"

#include "engine/terrain/drifts.h"

#include <algorithm>
#include <unordered_map>

constexpr int SIDE = ChunkGrid::SIDE, CELLS = ChunkGrid::CELLS, GRASS_LAYERS = 3;  // the first ones

static size_t place(IVec2 p) { return static_cast<size_t>(p.y * SIDE + p.x); }

static float share(uint32_t control, int layer) {
    const float over = Terrain::blend(control);
    return (Terrain::base_layer(control) == layer ? 1 - over : 0) + (Terrain::overlay_layer(control) == layer ? over : 0);
}

ChunkGrid chunk_grid(const Terrain& terrain, IVec2 chunk) {
    ChunkGrid grid;
    grid.origin = {static_cast<float>(chunk.x * CELLS) * Terrain::SPACING - Terrain::HALF, 0,
                   static_cast<float>(chunk.y * CELLS) * Terrain::SPACING - Terrain::HALF};
    for (int z = 0; z < SIDE; ++z)
        for (int x = 0; x < SIDE; ++x) {
            // Beyond the terrain's edge the last sample repeats, so the grid is filled even where
            // the chunk sticks out.
            const int ix = std::clamp(chunk.x * CELLS + x, 0, Terrain::SAMPLES - 1),
                      iz = std::clamp(chunk.y * CELLS + z, 0, Terrain::SAMPLES - 1);
            const float h = terrain.sample(ix, iz);
            if (std::isnan(h)) grid.whole = false;
            auto near = [&](int dx, int dz) {
                // A missing neighbour takes the height of the point itself, which keeps NaN out of
                // the normal at the cost of a flatter slope there.
                const float n = terrain.sample(ix + dx, iz + dz);
                return std::isnan(n) ? h : n;
            };
            const size_t at = place({x, z});
            grid.heights[at] = std::isnan(h) ? 6 : h;  // level ground stands in for a damaged region
            const uint32_t control = grid.controls[at] = terrain.control(ix, iz);
            float grass = 0;
            for (int layer = 0; layer < GRASS_LAYERS; ++layer) grass += share(control, layer);
            // Drifts lie on grass only and fade with its share. They are looked up by world
            // position, so that chunks agree along a common border.
            if (grass > 0)
                grid.drifts[at] = grass *
                    drift_at(grid.origin.x + static_cast<float>(x) * Terrain::SPACING,
                             grid.origin.z + static_cast<float>(z) * Terrain::SPACING);
            grid.normals[at] = std::isnan(h)
                ? Vec3(0, 1, 0)
                : glm::normalize(Vec3(near(-1, 0) - near(1, 0), 2 * Terrain::SPACING, near(0, -1) - near(0, 1)));
        }
    return grid;
}

namespace {

// Right triangles that halve along their long side. One splits where the middle of that side is off by more than
// the allowed error; errors gather upward from the smallest, so that a split never leaves a gap beside it.
class Splitter {
public:
    explicit Splitter(const ChunkGrid& grid) : _grid(grid) {
        // Smallest triangles first, one depth at a time over both halves: a larger one reads
        // errors to which the triangles on both sides of a long side have already added theirs.
        // Two halvings cut a side in half, so depth 10 reaches single cells for up to 32 cells a
        // side; a larger CELLS needs more passes. CELLS must be a power of two, or midpoints miss
        // the samples.
        for (int depth = 10; depth >= 0; --depth) {
            gather({0, 0}, {CELLS, CELLS}, {CELLS, 0}, depth);
            gather({CELLS, CELLS}, {0, 0}, {0, CELLS}, depth);
        }
    }
    template <class Out> void triangles(float most, Out&& out) const {
        split({0, 0}, {CELLS, CELLS}, {CELLS, 0}, most, out);
        split({CELLS, CELLS}, {0, 0}, {0, CELLS}, most, out);
    }

private:
    static bool smallest(IVec2 a, IVec2 c) { return std::abs(a.x - c.x) + std::abs(a.y - c.y) <= 1; }

    // a-b is the long side, c the right corner.
    void gather(IVec2 a, IVec2 b, IVec2 c, int depth) {
        if (smallest(a, c)) return;
        const IVec2 m = (a + b) / 2;
        if (depth > 0) {
            gather(c, a, m, depth - 1);
            gather(b, c, m, depth - 1);
            return;
        }
        float error = own_error(a, b, m);
        // These two points are the middles of the children's long sides. Taking their errors in
        // makes a parent split whenever a child has to. Children with legs of one cell never split
        // and have no error to pass on.
        if (!smallest(c, m)) error = std::max({error, _errors[place((a + c) / 2)], _errors[place((b + c) / 2)]});
        // The triangle across the long side has the same middle. One shared value, the larger of
        // the two, makes both split or neither.
        float& kept = _errors[place(m)];
        kept = std::max(kept, error);
    }

    // In metres; a wrong mix of layers counts like a wrong height.
    float own_error(IVec2 a, IVec2 b, IVec2 m) const {
        // Drift is compared at the middle like height. Differences under 0.25 are ignored; one of
        // 0.5 counts as 0.15 m, enough to split at a tolerance of 0.03 but not at 0.3.
        const float drift = std::fabs((_grid.drifts[place(a)] + _grid.drifts[place(b)]) / 2 - _grid.drifts[place(m)]);
        const float height = std::max(std::fabs((_grid.heights[place(a)] + _grid.heights[place(b)]) / 2 - _grid.heights[place(m)]),
                                      drift < 0.25f ? 0 : drift * 0.3f);
        const uint32_t ca = _grid.controls[place(a)], cb = _grid.controls[place(b)], cm = _grid.controls[place(m)];
        if (ca == cm && cb == cm) return height;
        float mix = 0;
        // The middle's own two layers are enough: their shares add up to 1 there, so a foreign
        // layer at the ends shows as a lack in one of them.
        for (const int layer : {Terrain::base_layer(cm), Terrain::overlay_layer(cm)})
            mix = std::max(mix, std::fabs((share(ca, layer) + share(cb, layer)) / 2 - share(cm, layer)));
        // Ends with shares 1 and 0 around a middle of 0.9 are off by 0.4, which counts as 0.8 m.
        return std::max(height, mix < 0.04f ? 0 : mix * 2);
    }

    template <class Out> void split(IVec2 a, IVec2 b, IVec2 c, float most, Out&& out) const {
        const IVec2 m = (a + b) / 2;
        if (!smallest(a, c) && _errors[place(m)] > most) {
            split(c, a, m, most, out);
            split(b, c, m, most, out);
        } else out(a, b, c);
    }

    const ChunkGrid& _grid;
    std::array<float, size_t(SIDE) * SIDE> _errors{};
};

// Collects the triangles of one level. Vertices go straight into the mesh, while indices wait in
// two lists until the caller joins them.
class Builder {
public:
    Builder(const ChunkGrid& grid, MeshData& mesh) : _grid(grid), _mesh(mesh) {}

    void triangle(IVec2 a, IVec2 b, IVec2 c, float skirt) {
        // The three layers that matter most to the whole triangle; its corners must agree on them.
        const IVec2 corners[] = {a, c, b};
        // Three corners with two layers each give at most six different ones.
        int layers[6], count = 0;
        float shares[6];
        for (const IVec2& p : corners) {
            const uint32_t control = _grid.controls[place(p)];
            const std::pair<int, float> both[] = {{Terrain::base_layer(control), 1 - Terrain::blend(control)},
                                                  {Terrain::overlay_layer(control), Terrain::blend(control)}};
            for (const auto& [layer, s] : both) {
                int i = 0;
                while (i < count && layers[i] != layer) ++i;
                if (i == count) layers[count] = layer, shares[count++] = 0;
                shares[i] += s;
            }
        }
        int order[6] = {0, 1, 2, 3, 4, 5};
        std::sort(order, order + count, [&](int a, int b) { return shares[a] > shares[b]; });
        // Unused places repeat the strongest layer, which corner() recognises and gives no weight.
        // The shares are sums over three corners, so a layer with 0.02 or less in total is
        // dropped.
        int chosen[3] = {layers[order[0]], layers[order[0]], layers[order[0]]}, many = 1;
        while (many < std::min(count, 3) && shares[order[many]] > 0.02f) chosen[many] = layers[order[many]], ++many;
        auto& indices = many == 1 ? plain : mixed;

        uint32_t at[3];
        for (int i = 0; i < 3; ++i) at[i] = corner(corners[i], chosen, 0);
        // Counter-clockwise seen from above.
        const bool turned = (corners[1].x - corners[0].x) * (corners[2].y - corners[0].y) -
                (corners[1].y - corners[0].y) * (corners[2].x - corners[0].x) >
            0;
        // A positive cross product in x and z means clockwise from above: a (0,0), c (1,0), b
        // (1,1) gives 1, so the last two are swapped.
        if (turned) indices.insert(indices.end(), {at[0], at[2], at[1]});
        else indices.insert(indices.end(), {at[0], at[1], at[2]});
        if (skirt <= 0) return;
        // Along the chunk's border a strip hangs down, behind which a neighbour of another level may end.
        for (int i = 0; i < 3; ++i) {
            const IVec2 p = corners[i], q = corners[(i + 1) % 3];
            const bool border = (p.x == q.x && (p.x == 0 || p.x == CELLS)) || (p.y == q.y && (p.y == 0 || p.y == CELLS));
            if (!border) continue;
            const uint32_t u = at[i], v = at[(i + 1) % 3], ud = corner(p, chosen, skirt), vd = corner(q, chosen, skirt);
            // The strip winds with the same flag as its triangle, so that it faces out of the
            // chunk.
            if (turned) indices.insert(indices.end(), {u, v, vd, u, vd, ud});
            else indices.insert(indices.end(), {u, vd, v, u, ud, vd});
        }
    }

    std::vector<uint32_t> plain, mixed;

private:
    uint32_t corner(IVec2 p, const int (&layers)[3], float down) {
        // One point becomes several vertices when its triangles chose other layers or another
        // order, or when it is a skirt's lower end. Each layer takes 5 bits, so layer numbers must
        // stay below 32.
        uint64_t key = place(p) << 1 | (down > 0);
        for (const int layer : layers) key = key << 5 | static_cast<uint64_t>(layer);
        const auto [known, fresh] = _corners.try_emplace(key, static_cast<uint32_t>(_mesh.positions.size()));
        if (!fresh) return known->second;
        const size_t at = place(p);
        _mesh.positions.push_back(
            {static_cast<float>(p.x) * Terrain::SPACING, _grid.heights[at] - down, static_cast<float>(p.y) * Terrain::SPACING});
        // A skirt's lower vertex keeps the normal, drift and layers of the point above it, so the
        // strip is shaded like the ground it hangs from.
        _mesh.normals.push_back(_grid.normals[at]);
        _mesh.colors.push_back(drift_color(_grid.drifts[at]));
        _mesh.joints.push_back(static_cast<uint32_t>(layers[0] | layers[1] << 8 | layers[2] << 16));
        Vec4 shares(share(_grid.controls[at], layers[0]), 0, 0, 0);
        // A repeat of the first layer would otherwise count its share twice.
        if (layers[1] != layers[0]) shares.y = share(_grid.controls[at], layers[1]);
        if (layers[2] != layers[0]) shares.z = share(_grid.controls[at], layers[2]);
        const float sum = shares.x + shares.y + shares.z;
        // Dropped layers leave a sum below 1: 0.5 and 0.3 become 0.625 and 0.375. A corner with
        // next to nothing of the chosen layers takes the first one whole, which also avoids
        // dividing by zero.
        _mesh.weights.push_back(sum > 0.01f ? shares / sum : Vec4(1, 0, 0, 0));
        return known->second;
    }

    const ChunkGrid& _grid;
    MeshData& _mesh;
    std::unordered_map<uint64_t, uint32_t> _corners;
};

}  // namespace

std::vector<MeshPtr> chunk_levels(const ChunkGrid& grid, const Material& one_layer, const Material& mixed_layers) {
    const Splitter splitter(grid);
    const auto [low, high] = std::minmax_element(grid.heights.begin(), grid.heights.end());
    // With less than 5 cm between lowest and highest point the chunk goes without skirts.
    const bool level = *high - *low < 0.05f;
    std::vector<MeshPtr> levels;
    for (const float error : {0.03f, 0.3f, 1.2f, 5.0f}) {
        auto mesh = std::make_shared<MeshData>();
        Builder builder(grid, *mesh);
        // Coarser levels can be further off at the border, so their skirts hang deeper: 1.09 m at
        // an error of 0.03, 16 m at 5.
        splitter.triangles(error, [&](IVec2 a, IVec2 b, IVec2 c) { builder.triangle(a, b, c, level ? 0 : 1 + error * 3); });
        // Counted before the move below empties the list. The plain indices come first, and their
        // number is where the mixed surface starts.
        const auto plain = static_cast<uint32_t>(builder.plain.size()), mixed = static_cast<uint32_t>(builder.mixed.size());
        mesh->indices = std::move(builder.plain);
        mesh->indices.insert(mesh->indices.end(), builder.mixed.begin(), builder.mixed.end());
        mesh->materials = {one_layer, mixed_layers};
        mesh->surfaces = {{0, plain, 0}, {plain, mixed, 1}};
        mesh->finish();
        // A level must save at least a fifth against the last one kept: after 1000 triangles, 800
        // stays and 801 is skipped. The finest is kept in any case, so the result holds one to
        // four levels, finest first.
        if (!levels.empty() && mesh->triangles() > levels.back()->triangles() * 4 / 5) continue;
        levels.push_back(std::move(mesh));
    }
    return levels;
}
