#include "game/plots/plot_overlays.h"

#include "engine/render/instance_store.h"
#include "engine/render/signs.h"
#include "game/ui_kit/icon_catalog.h"

namespace {

constexpr float LINE_WIDTH = 0.022f, LINE_Y = PBC::PLOT_SURFACE_Y + 0.04f, LOCKED_Y = 0.143f;
constexpr int MAX_SIGNS = 8;
constexpr float CAPTION_FAR_M = 14;  // farther away the lock says enough, and nobody can read

Material glow(const Color& color) {
    Material look;
    look.color = color;
    look.emission = color.with_alpha(1);
    look.emission_energy = 0.85f;
    look.unlit = true;
    look.blend = Blend::blended;
    look.priority = 20;
    return look;
}

// Flat pieces of one metre, to be stretched.
InstanceStore* add_flats(Node3D& under, const Material& look, const char* name) {
    static const MeshPtr FLAT = std::make_shared<MeshData>(plane_mesh(1, 1));
    auto* flats = under.add<InstanceStore>(FLAT, std::vector<MeshPtr>{}, name);
    flats->set_material(look);
    flats->set_settings({.casts_shadow = false, .receives_shadow = false});
    return flats;
}

}  // namespace

PlotGridOverlay::PlotGridOverlay() : Node3D("PlotGridOverlay") {
    set_visible(false);
    draw();
}

void PlotGridOverlay::show_grid(bool on, bool with_edge) {
    set_visible(on);
    if (with_edge == _with_edge) return;
    _with_edge = with_edge;
    free_children();
    draw();
}

void PlotGridOverlay::draw() {
    InstanceStore* lines = add_flats(*this, glow({1, 0.92f, 0.42f, 0.88f}), "Lines");
    const auto line = [&](const Vec3& middle, float length, bool along_x) {
        lines->add_place({middle, Quat(1, 0, 0, 0), {along_x ? length : LINE_WIDTH, 1, along_x ? LINE_WIDTH : length}});
    };
    const float half = PBC::GRID_CELLS * PBC::CELL_SIZE / 2;
    for (int i = 0; i <= PBC::GRID_CELLS; ++i) {
        const float at = PBC::CELL_SIZE * static_cast<float>(i) - half;
        line({0, LINE_Y, at}, half * 2, true);
        line({at, LINE_Y, 0}, half * 2, false);
    }
    if (!_with_edge) return;
    for (const int column : PBC::ENTRANCE_GATE_XS) {
        const Vec3 cell = PBC::cell_to_local(column, PBC::GRID_CELLS);
        for (const float side : {-0.5f, 0.5f}) {
            line({cell.x, LINE_Y, cell.z + side * PBC::CELL_SIZE}, PBC::CELL_SIZE, true);
            line({cell.x + side * PBC::CELL_SIZE, LINE_Y, cell.z}, PBC::CELL_SIZE, false);
        }
    }
}

PlotLockedOverlay::PlotLockedOverlay() : Node3D("PlotLockedOverlay") { set_visible(false); }

void PlotLockedOverlay::sync(const Property& plot, bool on) {
    on = on && plot.state == SlotState::owned_active;
    set_visible(on);
    if (!on) return;
    const PlotExpansion::CellSet unlocked = PlotExpansion::unlocked_set(plot);
    if (_drawn && unlocked == _unlocked) return;
    _unlocked = unlocked;
    _drawn = true;
    free_children();
    draw();
}

void PlotLockedOverlay::draw() {
    std::vector<Cell> locked, frontier;
    for (const Cell cell : CellRect{0, 0, PBC::GRID_CELLS, PBC::GRID_CELLS}) {
        const int x = cell.cell_x, y = cell.cell_y;
        if (_unlocked.has(x, y)) continue;
        locked.push_back(cell);
        if (_unlocked.has(x, y + 1) || _unlocked.has(x, y - 1) || _unlocked.has(x + 1, y) || _unlocked.has(x - 1, y))
            frontier.push_back(cell);
    }
    if (locked.empty()) return;
    Material shade;
    shade.color = {0.12f, 0.15f, 0.11f, 0.26f};
    shade.blend = Blend::blended;
    shade.unlit = true;
    InstanceStore* tiles = add_flats(*this, shade, "LockedCells");
    const auto above = [](const Cell& cell, float height) { return PBC::cell_to_local(cell) + Vec3(0, height, 0); };
    for (const Cell& cell : locked) tiles->add_place({above(cell, LOCKED_Y), Quat(1, 0, 0, 0), {PBC::CELL_SIZE, 1, PBC::CELL_SIZE}});

    if (frontier.empty()) frontier.push_back(locked[0]);
    const size_t step = std::max<size_t>(1, (frontier.size() + MAX_SIGNS - 1) / MAX_SIGNS);
    for (size_t i = 0; i < frontier.size(); i += step) add_sign(above(frontier[i], 0.42f));
}

void PlotLockedOverlay::add_sign(const Vec3& at) {
    auto* sign = add<Node3D>("LockSign");
    sign->set_position(at);
    if (ImagePtr lock = IconCatalog::world_texture("lock")) {
        auto* icon = sign->add<Sprite3D>("", 0.0065f, "Icon");
        icon->set_image(std::move(lock));
        icon->set_color({0.98f, 0.82f, 0.28f});
        icon->set_position({0, 0.55f, 0});
    }
    auto* caption = sign->add<Label3D>(Text("ui.plot.unlock"),
                                       LabelStyle{.size = 32, .outline = 10, .outline_color = {0.02f, 0.04f, 0.06f, 0.95f}}, "Caption");
    caption->set_position({0, 0.15f, 0});
    DrawSettings near = caption->settings();
    near.far_m = CAPTION_FAR_M;
    near.fade_m = 2;
    caption->set_settings(near);
}
