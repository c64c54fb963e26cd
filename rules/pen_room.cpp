/*
 * Scores each cell of one pen by its distance to the wanted point and returns the lowest, or
 * nothing if no cell belongs to this pen.
 */
#include "rules/pen_room.h"

#include "rules/building_place.h"
#include "rules/map.h"
#include "rules/plot_queries.h"

std::optional<Cell> Placement::pen_cell_for(const Property& plot, const PlayerView& player, const Building& pen, Id animal_id,
                                            Vec2 local_xz) {
    std::optional<Cell> best;
    float best_m = 0;
    for (const Cell cell : BuildingCatalog::pen_cells(pen)) {
        const Building* owner = PlotQueries::pen_at_cell(plot, cell.cell_x, cell.cell_y, animal_id);
        if (!owner || owner->cell_x != pen.cell_x || owner->cell_y != pen.cell_y) continue;  // the yards of two may meet
        const Vec3 middle = PBC::cell_to_local(cell);
        const bool fits = bool(can_place_animal_at(plot, player, cell.cell_x, cell.cell_y, animal_id));
        // A refused cell counts PLOT_SIZE farther away instead of dropping out, so a full pen
        // still yields a cell to show.
        const float away_m = glm::distance(Vec2(middle.x, middle.z), local_xz) + (fits ? 0.0f : MC::PLOT_SIZE);
        if (best && away_m >= best_m) continue;
        best = cell;
        best_m = away_m;
    }
    return best;
}
