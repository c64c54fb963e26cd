/*
 * Turns rows of ground paint into copies of flat planes, grouped by look so that many share one
 * model and material. For whole cells a grid remembers what is painted where, because a cell's
 * look also depends on its four neighbours: a change draws the cell again and, where an edge opens
 * or closes, the painted ones beside it. Stamps don't depend on each other and are blended over
 * the ground. Both kinds keep the handle of their copy and give it back with take() before putting
 * a new one.
 */
#include "game/plots/ground_paint.h"

#include "engine/render/model_instance.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "game/plots/bare_earth.h"
#include "rules/plot_grid.h"
#include "rules/plot_paints.h"

#include <unordered_set>

namespace {

constexpr float PAINT_Y = PBC::PLOT_SURFACE_Y + 0.02f, RIM_M = 1.5f;
constexpr float REPEATS_PER_M = 1 / PBC::CELL_SIZE;

bool is_ground_paint(Id texture) {
    // texture_loaded() and paint_material() use the result of def() without a check, so they may
    // only be given a texture that passed here.
    const PaintCatalog::Paint* paint = PaintCatalog::def(texture);
    return paint && !paint->clear;
}

// It may be flat at first, but not white. Once it was there, the renderer has it.
bool texture_loaded(Id texture) {
    static std::unordered_set<Id> shown;
    if (shown.count(texture)) return true;
    const std::string path = PaintCatalog::def(texture)->albedo();
    // A file that is not in the package counts as there, since waiting for it would never end;
    // paint_material() then leaves the texture out.
    const bool there = !packaged().exists(path) || loaded<Image>(path);
    if (there) shown.insert(texture);
    return there;
}

Material paint_material(Id texture) {
    const PaintCatalog::Paint& paint = *PaintCatalog::def(texture);
    Material look;
    if (packaged().exists(paint.albedo())) look.texture = paint.albedo();
    if (packaged().exists(paint.normal())) look.normal_map = paint.normal();
    switch (texture.hash) {
    case PaintCatalog::TEX_SILO_METAL.hash:
        look.roughness = 0.35f;
        look.metallic = 0.75f;
        break;
    case PaintCatalog::TEX_WAREHOUSE.hash:
        look.roughness = 0.78f;
        look.metallic = 0.05f;
        break;
    case PaintCatalog::TEX_BARN_WOOD.hash: look.roughness = 0.88f; break;
    case PaintCatalog::TEX_STONES.hash:
    case PaintCatalog::TEX_STONES_FLAT.hash:
    case PaintCatalog::TEX_PEBBLES.hash: look.roughness = 0.72f; break;
    case PaintCatalog::TEX_PATH.hash: look.roughness = 0.8f; break;
    default: look.roughness = 0.9f;
    }
    return look;
}

const ModelPtr& unit_plane() {
    static const ModelPtr PLANE = model_of(std::make_shared<MeshData>(plane_mesh(1, 1)));
    return PLANE;
}

// The sides of a cell on which nothing is painted.
struct Edges {
    bool low_x, high_x, low_z, high_z;
    // One bit for each side, 0 to 15 together: open at low x and high z gives 1 + 8 = 9.
    int number() const { return low_x + high_x * 2 + low_z * 4 + high_z * 8; }
};

// Its texture coordinates say how many cells away the nearest open edge is, along x and along z.
ModelPtr cell_plane(const Edges& edges) {
    static std::array<ModelPtr, 16> planes;
    // The model depends on the open sides alone, so each of the 16 is built once, at first use,
    // and serves all textures.
    ModelPtr& plane = planes[edges.number()];
    if (plane) return plane;
    MeshData mesh = plane_mesh(1, 1, 2, 2);
    const auto away = [](float at, bool low, bool high) {
        // Open at the low side and closed at the high one gives 0, 0.5 and 1 across the cell. Open
        // at both gives 0, 0.5 and 0, which only vertices in the middle can express.
        return at < -0.25f ? (low ? 0.0f : 1.0f) : at > 0.25f ? (high ? 0.0f : 1.0f) : 0.5f;
    };
    for (size_t i = 0; i < mesh.positions.size(); ++i)
        mesh.uvs[i] = {away(mesh.positions[i].x, edges.low_x, edges.high_x), away(mesh.positions[i].z, edges.low_z, edges.high_z)};
    mesh.finish();
    return plane = model_of(std::make_shared<MeshData>(std::move(mesh)));
}

}  // namespace

bool PaintedCells::can_show(const Paint& paint) const {
    const auto on_plot = [](int cell) { return cell >= -1 && cell <= PBC::GRID_CELLS; };  // the rim is painted too
    return on_plot(paint.cell_x) && on_plot(paint.cell_y) && is_ground_paint(paint.texture_id);
}

bool PaintedCells::has_files(const Paint& paint) { return texture_loaded(paint.texture_id); }

void PaintedCells::stand(const HeldPlot&, const Paint& paint, uint64_t key) {
    // Build cells with their rim run from -1 to GRID_CELLS, the grid from 0 to SIDE - 1; hence the
    // + 1 here and the - 1 in draw().
    _standing[key] = {paint.cell_x + 1, paint.cell_y + 1};
    change(paint.cell_x + 1, paint.cell_y + 1, paint.texture_id);
}

void PaintedCells::take_away(uint64_t key) {
    // Only the key is given, so the cell comes from what stand() noted, already counted with the
    // rim.
    const Cell cell = _standing[key];
    _standing.erase(key);
    change(cell.cell_x, cell.cell_y, {});
}

void PaintedCells::change(int x, int y, Id texture) {
    Painted& cell = *at(x, y);
    // True only when the cell turns from bare to painted or back. Another texture on a painted
    // cell leaves the neighbours' edges as they were.
    const bool edges_change = !cell.texture != !texture;
    cell.texture = texture;
    draw(x, y);
    if (!edges_change) return;
    for (const auto& [dx, dy] : {std::pair(-1, 0), std::pair(1, 0), std::pair(0, -1), std::pair(0, 1)})
        if (const Painted* beside = at(x + dx, y + dy); beside && beside->texture) draw(x + dx, y + dy);
}

void PaintedCells::draw(int x, int y) {
    Painted& cell = *at(x, y);
    // Given back before the test for bare ground, or the old paint would stay visible on a cell
    // that lost it.
    _copies.take(cell.copy);
    if (!cell.texture) return;
    const auto open = [&](int beside_x, int beside_y) {
        const Painted* beside = at(beside_x, beside_y);
        // Beyond the grid counts as bare, so paint on the outermost cells ends in an open edge.
        return !beside || !beside->texture;
    };
    const Edges edges{open(x - 1, y), open(x + 1, y), open(x, y - 1), open(x, y + 1)};
    // The edges are part of the model, so one texture with other edges is another look. Edge
    // number 9 puts 10 above the 32 bits of the hash.
    const uint64_t look = cell.texture.hash | static_cast<uint64_t>(edges.number() + 1) << 32;
    Copies::Group* group = _copies.find(look);
    if (!group) {
        Material material = paint_material(cell.texture);
        material.shader = id("paint_cell");
        // The plane's texture coordinates already carry the edge distances, so the texture's scale
        // goes to the shader separately.
        material.parameters = {{id("uv_scale"), Vec4(REPEATS_PER_M)}};
        group = &_copies.add(look, cell_plane(edges), &material, false);
    }
    Vec3 middle = PBC::cell_to_local(x - 1, y - 1);
    middle.y = PAINT_Y;
    cell.copy = _copies.put(*group, {middle, Quat(1, 0, 0, 0), {PBC::CELL_SIZE, 1, PBC::CELL_SIZE}});
}

bool PaintStamps::can_show(const PaintStamp& stamp) const {
    // A NaN radius would slip through the comparison and std::min in stand(), and a NaN strength
    // cannot become an int.
    return is_ground_paint(stamp.texture_id) && finite(Vec3(stamp.x, stamp.z, stamp.radius)) && finite(stamp.strength);
}

bool PaintStamps::has_files(const PaintStamp& stamp) { return texture_loaded(stamp.texture_id); }

// What the server has not confirmed has no id yet: its place in the list tells it apart.
uint64_t PaintStamps::key_of(const PaintStamp& stamp, size_t place) const { return stamp.id ? row_key(stamp) : 1ull << 63 | place; }

void PaintStamps::stand(const HeldPlot&, const PaintStamp& stamp, uint64_t key) {
    const bool round = stamp.shape == StampShape::circle;
    const float strength = clamp(stamp.strength, PaintCatalog::SPRAY_STRENGTH_MIN, PaintCatalog::SPRAY_STRENGTH_MAX);
    // A strength of 0.52, if within the limits, gives 10.4 and so 10, drawn as 0.5. Key and
    // material use the same rounded number, so it doesn't matter which stamp creates the group.
    const int twentieths = static_cast<int>(round_half_away(strength * 20));  // so that few looks serve many stamps
    const uint64_t look_key = stamp.texture_id.hash | static_cast<uint64_t>(round ? 1 : 2) << 32 | static_cast<uint64_t>(twentieths) << 40;
    Copies::Group* group = _copies.find(look_key);
    if (!group) {
        Material look = paint_material(stamp.texture_id);
        look.blend = Blend::blended;
        look.priority = STAMP_ORDER;
        look.shader = round ? id("paint_stamp_round") : id("paint_stamp_square");
        look.parameters = {{id("strength"), Vec4(static_cast<float>(twentieths) / 20)}, {id("uv_scale"), Vec4(REPEATS_PER_M)}};
        group = &_copies.add(look_key, unit_plane(), &look, false);
    }
    // A radius below 0.2, also 0 or less, is replaced by the default, not raised to 0.2.
    const float radius = stamp.radius < 0.2f ? PaintCatalog::SPRAY_RADIUS_DEFAULT : std::min(stamp.radius, PaintCatalog::SPRAY_RADIUS_MAX);
    constexpr float REACH = PBC::plot_half() + RIM_M;
    const float x = clamp(stamp.x, -REACH, REACH), z = clamp(stamp.z, -REACH, REACH);
    // Overlapping stamps lie at slightly different heights, so that they don't flicker.
    const float lift = std::fmod(std::fabs(7 * x + 13 * z), 3.0f) * 0.001f;
    Copy& copy = _standing[key];
    _copies.take(copy);
    // The plane is 1 m wide, hence twice the radius as scale. The lift stays below 3 mm and
    // follows from the place alone: x 0.5 and z 1 give 16.5, the remainder 1.5 and so 1.5 mm.
    copy = _copies.put(*group, {{x, PAINT_Y + lift, z}, Quat(1, 0, 0, 0), {radius * 2, 1, radius * 2}});
}

void PaintStamps::take_away(uint64_t key) {
    _copies.take(_standing[key]);
    _standing.erase(key);
}
