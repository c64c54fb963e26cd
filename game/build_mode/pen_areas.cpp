/*
 * Lays a green square on each valid cell of the standing pens that accept the given animal. Since
 * show runs in every frame, the pens' rectangles are folded into a sum, and the squares are
 * rebuilt only when it differs from _shown.
 */
#include "game/build_mode/pen_areas.h"

#include "engine/render/model_instance.h"
#include "rules/building_place.h"

constexpr Color PEN{0.25f, 0.9f, 0.4f, 0.38f};

PenAreas::PenAreas() : Node3D("PenArea") {
    set_independent(true);
    set_visible(false);
}

void PenAreas::show(const Property& plot, Id animal, const Vec3& origin) {
    uint32_t sum = 0;
    std::vector<CellRect> areas;
    if (animal)
        for (const Building& building : plot.buildings) {
            if (building.durability <= 0 || !BuildingCatalog::accepts_animal(building.building_id, animal)) continue;
            areas.push_back(BuildingCatalog::pen_cells(building));
            const CellRect& area = areas.back();
            for (const int part : {area.x, area.y, area.w, area.h}) sum = (sum ^ static_cast<uint32_t>(part + 1)) * 16777619u + 1;
        }
    set_visible(!areas.empty());
    // Done before the early return, so that the place follows origin even while the squares stay
    // as they are.
    set_position(origin + Vec3(0, PBC::PLOT_SURFACE_Y + 0.02f, 0));
    if (sum == _shown) return;
    _shown = sum;
    // Also reached when no pen is left: the sum is 0 then, and the old squares go.
    free_children();
    Material look;
    look.color = PEN;
    look.unlit = look.both_sides = true;
    look.blend = Blend::blended;
    for (const CellRect& area : areas)
        for (const Cell cell : area)
            if (PBC::is_valid_cell(cell))
                add<MeshInstance>(plane_mesh(PBC::CELL_SIZE * 0.92f, PBC::CELL_SIZE * 0.92f), look)->set_position(PBC::cell_to_local(cell));
}
