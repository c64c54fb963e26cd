#include "game/plots/ground_paint.h"

#include "engine/render/model_instance.h"
#include "engine/resources/packaged.h"
#include "rules/plot_grid.h"
#include "rules/plot_paints.h"

namespace {

constexpr float PAINT_Y = PBC::PLOT_SURFACE_Y + 0.02f, RIM_M = 1.5f;
constexpr float REPEATS_PER_M = 1 / PBC::CELL_SIZE;

bool is_ground_paint(Id texture) {
    const PaintCatalog::Paint* paint = PaintCatalog::def(texture);
    return paint && !paint->clear;
}

Material paint_material(Id texture) {
    const PaintCatalog::Paint& paint = *PaintCatalog::def(texture);
    Material look;
    if (packaged().exists(paint.albedo())) look.texture = paint.albedo();
    if (packaged().exists(paint.normal())) look.normal_map = paint.normal();
    switch (texture.hash) {
        case PaintCatalog::TEX_SILO_METAL.hash: look.roughness = 0.35f; look.metallic = 0.75f; break;
        case PaintCatalog::TEX_WAREHOUSE.hash: look.roughness = 0.78f; look.metallic = 0.05f; break;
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

}  // namespace

bool PaintedCells::can_show(const Paint& paint) const {
    const auto on_plot = [](int cell) { return cell >= -1 && cell <= PBC::GRID_CELLS; };  // the rim is painted too
    return on_plot(paint.cell_x) && on_plot(paint.cell_y) && is_ground_paint(paint.texture_id);
}

void PaintedCells::stand(const HeldPlot&, const Paint& paint, uint64_t key) {
    Copies::Group* group = _copies.find(paint.texture_id.hash);
    if (!group) {
        const Material look = paint_material(paint.texture_id);
        group = &_copies.add(paint.texture_id.hash, unit_plane(), &look, false);
    }
    Vec3 at = PBC::cell_to_local(paint.cell_x, paint.cell_y);
    at.y = PAINT_Y;
    Copy& copy = _standing[key];
    _copies.take(copy);
    copy = _copies.put(*group, {at, Quat(1, 0, 0, 0), {PBC::CELL_SIZE, 1, PBC::CELL_SIZE}});
}

void PaintedCells::take_away(uint64_t key) {
    _copies.take(_standing[key]);
    _standing.erase(key);
}

bool PaintStamps::can_show(const PaintStamp& stamp) const {
    return is_ground_paint(stamp.texture_id) && finite(Vec3(stamp.x, stamp.z, stamp.radius)) && finite(stamp.strength);
}

// What the server has not confirmed has no id yet: its place in the list tells it apart.
uint64_t PaintStamps::key_of(const PaintStamp& stamp, size_t place) const { return stamp.id ? row_key(stamp) : 1ull << 63 | place; }

void PaintStamps::stand(const HeldPlot&, const PaintStamp& stamp, uint64_t key) {
    const bool round = stamp.shape == StampShape::circle;
    const float strength = clamp(stamp.strength, PaintCatalog::SPRAY_STRENGTH_MIN, PaintCatalog::SPRAY_STRENGTH_MAX);
    const int twentieths = static_cast<int>(round_half_away(strength * 20));  // so that few looks serve many stamps
    const uint64_t look_key = stamp.texture_id.hash | static_cast<uint64_t>(round ? 1 : 2) << 32 | static_cast<uint64_t>(twentieths) << 40;
    Copies::Group* group = _copies.find(look_key);
    if (!group) {
        Material look = paint_material(stamp.texture_id);
        look.blend = Blend::blended;
        look.shader = round ? id("paint_stamp_round") : id("paint_stamp_square");
        look.parameters = {{id("strength"), Vec4(static_cast<float>(twentieths) / 20)}, {id("uv_scale"), Vec4(REPEATS_PER_M)}};
        group = &_copies.add(look_key, unit_plane(), &look, false);
    }
    const float radius = stamp.radius < 0.2f ? PaintCatalog::SPRAY_RADIUS_DEFAULT : std::min(stamp.radius, PaintCatalog::SPRAY_RADIUS_MAX);
    constexpr float REACH = PBC::plot_half() + RIM_M;
    const float x = clamp(stamp.x, -REACH, REACH), z = clamp(stamp.z, -REACH, REACH);
    // Overlapping stamps lie at slightly different heights, so that they don't flicker.
    const float lift = std::fmod(std::fabs(7 * x + 13 * z), 3.0f) * 0.001f;
    Copy& copy = _standing[key];
    _copies.take(copy);
    copy = _copies.put(*group, {{x, PAINT_Y + lift, z}, Quat(1, 0, 0, 0), {radius * 2, 1, radius * 2}});
}

void PaintStamps::take_away(uint64_t key) {
    _copies.take(_standing[key]);
    _standing.erase(key);
}
