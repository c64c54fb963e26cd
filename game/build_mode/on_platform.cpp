/*
 * Chooses the cell for a piece that needs a floor from the platform that the pointer means, not
 * from the cell under the pointer. The platform is sought along the ray first; only stairs may
 * fall back on one near the cell that the ray met. Stairs are then set against an outer edge of
 * it, other pieces at the corner of its footprint.
 */
#include "game/build_mode/spots_inside.h"

using namespace BuildingCatalog;

namespace {

// The platform that the ray meets, or what stands on it.
const Building* platform_ahead(const BuildRay& ray, Buildings buildings) {
    constexpr float ROOF_M = 1;
    const Building* platform = nullptr;
    walk_cells(ray, [&](Cell cell, float from, float to) -> std::optional<float> {
        for (const Building& b : buildings) {
            const BuildingDef& floor = def(b.building_id);
            if (floor.role != BuildingRole::house_floor || !cell_in_building(b, cell.cell_x, cell.cell_y)) continue;
            // The lower end of the ray's stretch over this cell decides: with the top at 4.5, a
            // stretch from 6 down to 5 passes over it, one from 5 down to 4 counts.
            const float top = b.pos_y + floor.interior_floor_y + floor.interior_max_y + ROOF_M;
            if (std::min(ray.at(from).y, ray.at(to).y) > top) continue;
            platform = &b;
            return from;
        }
        return {};
    });
    return platform;
}

const Building* platform_near(Cell cell, Buildings buildings) {
    constexpr int NEAR = 2;
    // The first in the list wins, not the nearest.
    const auto found = std::find_if(buildings.begin(), buildings.end(), [cell](const Building& b) {
        const CellRect on = footprint_cells(b);
        return def(b.building_id).role == BuildingRole::house_floor &&
            CellRect{on.x - NEAR, on.y - NEAR, on.w + 2 * NEAR, on.h + 2 * NEAR}.has(cell.cell_x, cell.cell_y);
    });
    return found == buildings.end() ? nullptr : &*found;
}

}  // namespace

std::optional<Cell> cell_of_platform(const BuildChoice& choice, const BuildRay& ray, const std::optional<RayEnd>& met,
                                     Buildings buildings) {
    const BuildingDef& piece = def(choice.item);
    if (!piece.requires_floor) return {};
    const bool stairs = piece.role == BuildingRole::stairs;
    const Building* platform = platform_ahead(ray, buildings);
    if (!platform && stairs && met) platform = platform_near(met->cell, buildings);
    if (!platform) return {};
    const CellRect on = footprint_cells(*platform);
    const Cell size = footprint_wh(choice.item, choice.rotation);
    Cell first{on.x, on.y};
    if (stairs) {
        const float top = platform->pos_y + def(platform->building_id).interior_floor_y;
        // The division needs a ray that clearly falls; for any other, the cell where it starts is
        // used.
        const Cell pointed = PBC::local_to_cell(ray.way.y < -1e-4f ? ray.at((top - ray.from.y) / ray.way.y) : ray.from);
        first = {clamp(pointed.cell_x, on.x, on.x + on.w - 1), clamp(pointed.cell_y, on.y, on.y + on.h - 1)};
        // The rotation picks the edge. In cases 2 and 3 the stairs' own size is taken off, so that
        // they end where the platform begins: x 10 and size 2 give 8, which covers 8 and 9.
        switch (choice.rotation & 3) {
        case 0: first.cell_y = on.y + on.h; break;
        case 1: first.cell_x = on.x + on.w; break;
        case 2: first.cell_y = on.y - size.cell_y; break;
        default: first.cell_x = on.x - size.cell_x;
        }
    }
    // From the lowest corner to the middle cell, rounded down: sizes 3 and 4 both add 1.
    return Cell{first.cell_x + (size.cell_x - 1) / 2, first.cell_y + (size.cell_y - 1) / 2};
}
