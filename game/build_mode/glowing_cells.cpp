/*
 * Lays a flat, unlit, see-through plane on each given cell, as children of one node, so that
 * moving the node moves them all.
 */
#include "game/build_mode/glowing_cells.h"

#include "engine/render/model_instance.h"

constexpr Color GLOW{0.25f, 0.9f, 0.4f, 0.38f};

GlowingCells::GlowingCells() : Node3D("GlowingCells") {
    set_independent(true);
    set_visible(false);
}

void GlowingCells::show(const std::vector<Cell>& cells, const Vec3& origin) {
    set_visible(!cells.empty());
    set_position(origin + Vec3(0, 0.02f, 0));
    // Height and visibility are already set, as they may change while the cells stay; the planes
    // are built anew only for a list that differs, be it just in order.
    if (cells == _shown) return;
    _shown = cells;
    free_children();
    Material look;
    look.color = GLOW;
    look.unlit = look.both_sides = true;
    look.blend = Blend::blended;
    for (const Cell cell : cells)
        add<MeshInstance>(plane_mesh(PBC::CELL_SIZE * 0.92f, PBC::CELL_SIZE * 0.92f), look)->set_position(PBC::cell_to_local(cell));
}
