/*
 * Builds the triangles of one water in one tile. A Tile first fills a grid of levels, raises them
 * where other waters touch, then derives depths from the ground and shore distances from the
 * depths; each step reads the one before, so the order matters. mesh() then goes block by block:
 * deep open water becomes a fan of large triangles, the rest single cells. Both share corners
 * through one table and end up in a deep and a shallow part with a material each.
 */
#include "game/water/water_mesh.h"

#include <algorithm>
#include <array>

namespace {

constexpr float STEP = Terrain::SPACING, DEEP = 1.2f, FAR_FROM_SHORE = 8;
constexpr int BLOCK = 4, CELLS = static_cast<int>(WATER_TILE_M / STEP);
// More on each side than the tile needs, so that neighbours agree on what is deep and how far the shore is.
constexpr int MORE = 2 * BLOCK, SIDE = CELLS + 1 + 2 * MORE;

class Tile {
public:
    Tile(const Terrain& ground, std::span<const WaterShape> waters, size_t own, IVec2 tile)
        : _waters(waters), _own(own), _corner(Vec2(tile) * WATER_TILE_M) {
        // Levels go on beyond the water's own edge, so each corner has a number and the triangles
        // at the rim have heights to use.
        for (int z = 0; z < SIDE; ++z)
            for (int x = 0; x < SIDE; ++x) _level[index(x, z)] = waters[own].level_near(place(x, z));
        for (size_t i = 0; i < waters.size(); ++i)
            if (i != own) meet(waters[i]);
        for (int z = 0; z < SIDE; ++z)
            for (int x = 0; x < SIDE; ++x) {
                const Vec2 at = place(x, z);
                const float height = ground.height(at.x, at.y);
                // Where the ground has no height the corner counts as land, 1 m above the water,
                // and no water is drawn over a gap.
                _depth[index(x, z)] = std::isnan(height) ? -1 : _level[index(x, z)] - height;
            }
        for (int z = 0; z < SIDE; ++z)
            for (int x = 0; x < SIDE; ++x) _shore[index(x, z)] = shore_distance(x, z);
    }

    // To be called once for a Tile, since the finished mesh is moved out of it.
    MeshPtr mesh(const Material& deep, const Material& shallow) {
        for (int z = MORE; z < MORE + CELLS; z += BLOCK)
            for (int x = MORE; x < MORE + CELLS; x += BLOCK) {
                if (is_deep(x, z)) add_fan(x, z);
                else
                    for (int cell = 0; cell < BLOCK * BLOCK; ++cell) add_cell(x + cell % BLOCK, z + cell / BLOCK);
            }
        if (_deep.empty() && _shallow.empty()) return nullptr;
        // Normals wait until here because corners are added while the blocks are walked.
        _mesh.normals.assign(_mesh.positions.size(), Vec3(0, 1, 0));
        _mesh.materials = {deep, shallow};
        uint32_t first = 0;
        for (int i : {0, 1}) {
            const std::vector<uint32_t>& part = i ? _shallow : _deep;
            if (part.empty()) continue;
            _mesh.indices.insert(_mesh.indices.end(), part.begin(), part.end());
            // An empty part gets no surface, so the material number, not the place in the list,
            // tells deep from shallow: 0 is deep, 1 is shallow.
            _mesh.surfaces.push_back({first, static_cast<uint32_t>(part.size()), i});
            first += static_cast<uint32_t>(part.size());
        }
        _mesh.finish();
        return std::make_shared<MeshData>(std::move(_mesh));
    }

private:
    static size_t index(int x, int z) { return static_cast<size_t>(z * SIDE + x); }
    Vec2 place(int x, int z) const { return _corner + Vec2(x - MORE, z - MORE) * STEP; }

    // Where two waters meet, both end at the higher one's level, or one would look between them.
    void meet(const WaterShape& other) {
        std::vector<char> has(_level.size());
        for (int z = 0; z < SIDE; ++z)
            for (int x = 0; x < SIDE; ++x) has[index(x, z)] = !std::isnan(other.surface_y(place(x, z)));
        // The outermost ring is left out because its corners lack neighbours on one side. A corner
        // counts as touched if the other water covers it or one of the 8 around it, so the raised
        // level reaches one corner past the shared edge.
        for (int z = 1; z < SIDE - 1; ++z)
            for (int x = 1; x < SIDE - 1; ++x) {
                bool beside = false;
                for (int j = z - 1; j <= z + 1; ++j)
                    for (int i = x - 1; i <= x + 1; ++i) beside |= has[index(i, j)] != 0;
                if (beside) _level[index(x, z)] = std::max(_level[index(x, z)], other.level_near(place(x, z)));
            }
    }

    // Whether this water, not another one, is seen there.
    bool owns(Vec2 at) const {
        const float level = _waters[_own].surface_y(at);
        // The highest water wins, and of equals the one earlier in the list, so two tiles of
        // different waters do not draw the same spot. Comparisons with a missing level are false,
        // which lets waters that are absent here drop out.
        for (size_t i = 0; i < _waters.size(); ++i)
            if (const float other = _waters[i].surface_y(at); i != _own && (other > level || (other == level && i < _own))) return false;
        return !std::isnan(level);
    }

    // From a corner of the grid to where the ground comes out of the water nearby; negative on land.
    float shore_distance(int x, int z) const {
        // Starts at 12 m, beyond FAR_FROM_SHORE, so a corner with no shore within its window of 3
        // corners each way passes as far out.
        float nearest = FAR_FROM_SHORE * 1.5f;
        for (int j = std::max(z - 3, 0); j <= std::min(z + 3, SIDE - 1); ++j)
            for (int i = std::max(x - 3, 0); i <= std::min(x + 3, SIDE - 1); ++i)
                for (const IVec2 on : {IVec2(1, 0), IVec2(0, 1)}) {
                    if (i + on.x >= SIDE || j + on.y >= SIDE) continue;
                    const float a = _depth[index(i, j)], b = _depth[index(i + on.x, j + on.y)];
                    if ((a > 0) == (b > 0)) continue;
                    // The shore lies where the depth reaches zero between two corners: with 0.5 m
                    // on one and -1.5 m on the other it is 0.5 / 2, a quarter of the way. The
                    // signs differ here, so the divisor is not zero.
                    const Vec2 crossing = Vec2(i, j) + Vec2(on) * (a / (a - b));
                    nearest = std::min(nearest, glm::distance(crossing, Vec2(x, z)) * STEP);
                }
        return _depth[index(x, z)] > 0 ? nearest : -nearest;
    }

    // A whole block of it, without any foam.
    bool is_deep(int x, int z) const {
        // Includes the corners on the far rim, 5 by 5 for a block of 4, because neighbouring
        // blocks share them and must judge them alike.
        for (int j = z; j <= z + BLOCK; ++j)
            for (int i = x; i <= x + BLOCK; ++i)
                if (_depth[index(i, j)] < DEEP || _shore[index(i, j)] < FAR_FROM_SHORE || !owns(place(i, j))) return false;
        return true;
    }

    uint32_t corner(int x, int z) {
        // Zero means not added yet, which is why the table holds the place plus one: the first
        // corner is stored as 1 and returned as 0.
        auto [known, fresh] = std::pair(&_corners[index(x, z)], _corners[index(x, z)] == 0);
        if (fresh) {
            // x and z count from the tile's corner, without the extra margin, while the height is
            // that of the world.
            _mesh.positions.push_back({static_cast<float>(x - MORE) * STEP, _level[index(x, z)], static_cast<float>(z - MORE) * STEP});
            _mesh.uvs.push_back({_depth[index(x, z)], _shore[index(x, z)]});
            *known = static_cast<uint32_t>(_mesh.positions.size());
        }
        return *known - 1;
    }

    void add_cell(int x, int z) {
        const float wettest = std::max(
            {_depth[index(x, z)], _depth[index(x + 1, z)], _depth[index(x, z + 1)], _depth[index(x + 1, z + 1)]});
        // With all four corners at or above the surface the ground hides the cell. One wet corner
        // is enough to keep it, and the ground then cuts the shoreline.
        if (wettest <= 0) return;
        const Vec2 middle = place(x, z) + STEP / 2;
        bool mine = owns(middle);
        // At its edge a cell whose middle lies beyond still carries the last of the water, unless another has it.
        if (!mine && std::none_of(_waters.begin(), _waters.end(), [&](const WaterShape& w) { return !std::isnan(w.surface_y(middle)); }))
            mine = owns(place(x, z)) || owns(place(x + 1, z)) || owns(place(x, z + 1)) || owns(place(x + 1, z + 1));
        if (!mine) return;
        const uint32_t a = corner(x, z), b = corner(x, z + 1), c = corner(x + 1, z + 1), d = corner(x + 1, z);
        const float shallowest = std::min(
            {_depth[index(x, z)], _depth[index(x + 1, z)], _depth[index(x, z + 1)], _depth[index(x + 1, z + 1)]});
        // Opaque only if the shallowest corner is deep enough, or the ground would vanish abruptly
        // near the shore.
        std::vector<uint32_t>& part = shallowest > DEEP ? _deep : _shallow;
        // Wound so that both triangles face up; the fans below go round the same way.
        part.insert(part.end(), {a, b, c, a, c, d});
    }

    // A whole block around its middle, with every corner of the finer cells beside it.
    void add_fan(int x, int z) {
        std::vector<uint32_t> rim;
        const struct {
            IVec2 from, way, beside;
        } sides[] = {{{x, z}, {0, 1}, {-1, 0}},
                     {{x, z + BLOCK}, {1, 0}, {0, 1}},
                     {{x + BLOCK, z + BLOCK}, {0, -1}, {1, 0}},
                     {{x + BLOCK, z}, {-1, 0}, {0, -1}}};
        for (const auto& side : sides) {
            // A side towards another deep block needs just its first corner; towards finer cells
            // it takes every one, or gaps would open along the edge. With four deep neighbours the
            // fan has 4 triangles, with none 16. The question may reach a block outside the tile:
            // 4 corners out, 3 more for its shore and 1 for the far end of an edge, which uses up
            // the 8 extra ones.
            const int step = is_deep(x + side.beside.x * BLOCK, z + side.beside.y * BLOCK) ? BLOCK : 1;
            for (int i = 0; i < BLOCK; i += step) rim.push_back(corner(side.from.x + side.way.x * i, side.from.y + side.way.y * i));
        }
        const uint32_t middle = corner(x + BLOCK / 2, z + BLOCK / 2);
        for (size_t i = 0; i < rim.size(); ++i) _deep.insert(_deep.end(), {middle, rim[i], rim[(i + 1) % rim.size()]});
    }

    // Borrowed: the shapes must outlive the Tile's work.
    std::span<const WaterShape> _waters;
    size_t _own;
    Vec2 _corner;
    std::array<float, size_t(SIDE) * SIDE> _level, _depth, _shore;
    std::array<uint32_t, size_t(SIDE) * SIDE> _corners{};  // place in the mesh, from 1
    std::vector<uint32_t> _deep, _shallow;
    MeshData _mesh;
};

// A look every 16 m misses nothing: the river is wider.
bool reaches(const WaterShape& water, IVec2 tile) {
    constexpr int LOOKS = 9;
    // Both edges are included: 9 looks make 8 steps over 128 m, and look 40 is column 4 of row 4,
    // the middle of the tile.
    for (int i = 0; i < LOOKS * LOOKS; ++i)
        if (!std::isnan(water.surface_y((Vec2(tile) + Vec2(i % LOOKS, i / LOOKS) / (LOOKS - 1.0f)) * WATER_TILE_M))) return true;
    return false;
}

}  // namespace

MeshPtr water_tile(const Terrain& ground, std::span<const WaterShape> waters, size_t own, IVec2 tile, const Material& deep,
                   const Material& shallow) {
    // The cheap look comes first and spares the whole grid for tiles inside the reach but beside
    // the water.
    return reaches(waters[own], tile) ? Tile(ground, waters, own, tile).mesh(deep, shallow) : nullptr;
}
