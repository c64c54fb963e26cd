/*
 * Collects where the pointer goes during a stroke and asks the session to paint or erase there.
 * begin fixes the plot and the paint, stroke gathers cells or spray points, and send hands them
 * over whenever a portion is full and once more at the end. Sprayed paint is also put on the local
 * plot at once, while cells wait for send and are only marked by the preview. show draws that
 * preview and, between strokes, also sets the plot and paint that the other methods read.
 */
#include "game/build_mode/brush.h"

#include "engine/render/model_instance.h"
#include "game/common/session_service.h"
#include "rules/plot_queries.h"
#include "session/plots.h"

#include <algorithm>
#include <utility>

using PaintCatalog::Tool;

namespace {

// Thresholds, not exact sizes: with 24 cells waiting, one step of the 3 by 3 brush can add nine,
// so a portion may hold 33.
constexpr size_t CELLS_AT_ONCE = 25, POINTS_AT_ONCE = 48;
constexpr float HEIGHT = PBC::PLOT_SURFACE_Y + 0.03f, CELL_SHARE = 0.96f;

Material see_through(const Color& color) {
    Material look;
    look.color = color;
    look.unlit = true;
    look.blend = Blend::blended;
    look.both_sides = true;
    look.priority = 10;
    return look;
}

}  // namespace

Brush::Brush() : Node3D("Brush") { set_independent(true); }

void Brush::enter() {
    GameNet* net = game_net_if_any(this);
    // A node can enter the tree again, and a second connection would run the handler twice.
    if (!net || net->refused.connected(this)) return;
    // What waits unsent is dropped, and with _painting off both stroke and end do nothing until
    // the next begin.
    net->refused.connect(this, [this](const std::string&) {
        _painting = false;
        _cells.clear();
        _points.clear();
    });
}

// --- the stroke ---

void Brush::begin(int slot_id, Id paint, bool erase) {
    // A stroke still running must send its rest before the slot and paint it belongs to are
    // overwritten.
    end();
    _slot = slot_id;
    _paint = paint;
    _erase = erase;
    _painting = true;
    _sprayed = 0;
    // Only within one stroke is a cell left alone after it was sent; a new stroke may ask for it
    // again.
    _sent.clear();
}

// One cell, or up to nine with the wide brush. Cells that may not be painted are left out, so the
// list can be empty.
std::vector<Cell> Brush::cells_around(Vec2 local) const {
    const Cell middle = PBC::local_to_cell({local.x, 0, local.y});
    const int reach = settings.tool == Tool::cell3 ? 1 : 0;
    std::vector<Cell> cells;
    for (int y = -reach; y <= reach; ++y)
        for (int x = -reach; x <= reach; ++x)
            if (const Cell cell{middle.cell_x + x, middle.cell_y + y}; PaintStrokes::is_paint_cell(cell)) cells.push_back(cell);
    return cells;
}

// Bare ground without a tile takes paint, and so does a tile on which no crop grows.
bool Brush::can_paint(Cell cell) const {
    const Tile* ground = game_net(this).plots.get_tile(_slot, cell.cell_x, cell.cell_y);
    return !ground || !ground->crop_type;
}

// A sprayed stamp counts for the cell that its middle lies in, not for neighbours that its edge
// reaches into.
bool Brush::carries_paint(Cell cell) const {
    const Property& plot = game_net(this).property(_slot);
    return std::any_of(
               plot.paints.begin(), plot.paints.end(),
               [cell](const Paint& p) {
        return Cell{p.cell_x, p.cell_y} == cell;
               }) ||
        std::any_of(plot.paint_stamps.begin(), plot.paint_stamps.end(), [cell](const PaintStamp& s) {
            return PBC::local_to_cell({s.x, 0, s.z}) == cell;
        });
}

void Brush::stroke(Vec2 local) {
    if (!_painting) return;
    if (settings.tool == Tool::spray) {
        if (!PaintStrokes::is_paint_point(local)) return;
        // The distance is taken from the last unsent point; after a send there is none, so the
        // next point is taken wherever it is.
        const bool moved = _points.empty() ||
            glm::distance(Vec2(_points.back().x, _points.back().z), local) >= PaintCatalog::SPRAY_SAMPLE_MIN;
        if (moved) _points.push_back({local.x, local.y});
        // Must come before send, which empties the points that the stamps are made from.
        show_sprayed();
        if (_points.size() >= POINTS_AT_ONCE) send();
        return;
    }
    for (const Cell cell : cells_around(local)) {
        const auto known = [cell](const std::vector<Cell>& cells) { return std::find(cells.begin(), cells.end(), cell) != cells.end(); };
        if (!known(_cells) && !known(_sent) && (_erase ? carries_paint(cell) : can_paint(cell))) _cells.push_back(cell);
    }
    if (_cells.size() >= CELLS_AT_ONCE) send();
}

void Brush::show_sprayed() {
    if (erases()) return;
    Plots& plots = game_net(this).plots;
    // The answer to what was sent before has taken their place.
    if (const auto& seen = plots.get_paint_stamps(_slot); seen.empty() || seen.back().id) _sprayed = 0;
    // Stamps are worked out anew along all waiting points, then those already seen are cut off the
    // front: with 5 seen and 8 made, only the last 3 are added.
    std::vector<PaintStamp> stamps = PaintStrokes::stamps_along(
        _points, {.radius = settings.radius, .strength = settings.strength, .shape = settings.shape, .texture_id = _paint});
    const size_t all = stamps.size();
    stamps.erase(stamps.begin(), stamps.begin() + static_cast<ptrdiff_t>(std::min(_sprayed, all)));
    plots.apply_paint_stamps_local(_slot, stamps);
    _sprayed = all;
}

void Brush::end() {
    if (!_painting) return;
    send();
    _painting = false;
}

void Brush::send() {
    Plots& plots = game_net(this).plots;
    if (!_cells.empty()) {
        if (erases()) plots.erase_paint(_slot, _cells);
        else plots.paint_ground(_slot, _paint, _cells);
        // Remembered so that stroke does not ask for the same cells again while the button is
        // held.
        _sent.insert(_sent.end(), _cells.begin(), _cells.end());
        _cells.clear();
    }
    if (_points.empty()) return;
    const std::vector<PaintPoint> points = std::exchange(_points, {});
    // The count went along the points just taken out, so it starts over with them.
    _sprayed = 0;
    if (erases()) return plots.erase_paint_spray(_slot, points, settings.radius);
    plots.paint_spray(_slot, _paint, points, settings.radius, settings.shape, settings.strength);
}

// --- what it would paint ---

void Brush::show(std::optional<Vec2> local, int slot_id, Id paint, bool erase) {
    // Set before any way out, so that a hidden brush also answers no to would_paint.
    _fits = false;
    if (!local || slot_id < 0 || settings.tool == Tool::foundation ||
        (settings.tool == Tool::spray && !PaintStrokes::is_paint_point(*local)))
        return set_visible(false);
    // During a stroke the values from begin stay, or the waiting cells would go to whatever plot
    // or paint is pointed at now.
    if (!_painting) {
        _slot = slot_id;
        _paint = paint;
        _erase = erase;
    }
    const std::vector<Cell> cells = settings.tool == Tool::spray ? std::vector<Cell>() : cells_around(*local);
    // One fitting cell is enough, since stroke passes over the others.
    _fits = settings.tool == Tool::spray ||
        std::any_of(cells.begin(), cells.end(), [&](Cell cell) { return erase ? carries_paint(cell) : can_paint(cell); });
    const Vec3 origin = game_net(this).plot_origin(slot_id) + Vec3(0, HEIGHT, 0);
    const Vec3 middle = settings.tool == Tool::spray ? Vec3(local->x, 0, local->y)
                                                     : PBC::cell_to_local(PBC::local_to_cell({local->x, 0, local->y}));
    set_position(origin + Vec3(middle.x, 0, middle.z));
    set_visible(settings.tool == Tool::spray || !cells.empty());

    // Holds what the meshes depend on. The position is not among it, so a brush that merely moves
    // keeps its meshes.
    Shown shown{settings, _fits, erase, cells.size()};
    for (const Cell cell : _cells)
        if (std::find(cells.begin(), cells.end(), cell) == cells.end()) {
            // Kept relative to the brush, whose children these marks are: cell 7,4 seen from 5,4
            // is 2,0. When the brush moves on, the difference changes and the marks are made
            // again.
            const Cell at = PBC::local_to_cell(middle);
            shown.waiting.push_back({cell.cell_x - at.cell_x, cell.cell_y - at.cell_y});
        }
    if (_shown == shown) return;
    _shown = shown;
    free_children();
    Color color = erase ? (_fits ? Color(0.95f, 0.45f, 0.25f, 0.5f) : Color(0.5f, 0.5f, 0.5f, 0.35f))
                        : (_fits ? Color(0.35f, 0.9f, 0.45f, 0.45f) : Color(0.9f, 0.3f, 0.3f, 0.4f));
    if (settings.tool == Tool::spray) {
        color.a *= settings.strength;
        const float side = settings.radius * 2;
        add<MeshInstance>(
            settings.shape == StampShape::square ? plane_mesh(side, side) : cylinder_mesh(settings.radius, settings.radius, 0.02f, 28),
            see_through(color));
        return;
    }
    // The gap is taken off once for the whole square, so the wide brush measures 2.96 cells and
    // the single one 0.96.
    const float side = PBC::CELL_SIZE * (settings.tool == Tool::cell3 ? 3 : 1) - PBC::CELL_SIZE * (1 - CELL_SHARE);
    add<MeshInstance>(plane_mesh(side, side), see_through(color));
    // Taking away the place of cell 0,0 leaves the bare distance between the cells.
    for (const Cell away : shown.waiting)
        add<MeshInstance>(plane_mesh(PBC::CELL_SIZE * CELL_SHARE, PBC::CELL_SIZE * CELL_SHARE), see_through(color))
            ->set_position(PBC::cell_to_local(away) - PBC::cell_to_local(0, 0));
}
