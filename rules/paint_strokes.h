// How a stroke of the spray becomes stamps on the ground, and what it costs: the same on both sides.
#pragma once

#include "records/messages/requests.h"
#include "rules/plot_grid.h"
#include "rules/plot_paints.h"

#include <span>
#include <vector>

namespace PaintStrokes {

// One rim of cells around the plot's own can be painted, too.
constexpr bool is_paint_cell(Cell cell) {
    return cell.cell_x >= -1 && cell.cell_y >= -1 && cell.cell_x <= PBC::GRID_CELLS && cell.cell_y <= PBC::GRID_CELLS;
}
bool is_paint_point(Vec2 local);  // and as far with the spray

using Points = std::span<const PaintPoint>;
float length(Points points);
int64_t price(Id texture, Points points);  // by the metre, and one at least
// The first stamp lies on the first point, the others follow on the way, evenly. All are like the one given.
std::vector<PaintStamp> stamps_along(Points points, const PaintStamp& like);
float distance(Points points, Vec2 local);  // from the way through them

// Nothing of the lower one is seen any more.
bool hides(const PaintStamp& upper, const PaintStamp& lower);

}  // namespace PaintStrokes
