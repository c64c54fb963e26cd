/*
 * Holds one plot as a grid of blocked cells and searches it for ways. `follow` must run first: it
 * marks what stands there, then reads the owned land, then finds the middle, which needs both.
 * `way` asks only whether cells are blocked, not whether they are owned.
 */
#include "game/animals/yard_map.h"

#include "rules/building_catalog.h"
#include "rules/building_place.h"

#include <algorithm>
#include <cmath>

void YardMap::block(const CellRect& cells) {
    // Cells beyond the grid are passed over, so callers may hand in rectangles that stick out.
    for (const Cell cell : cells)
        if (PBC::is_valid_cell(cell)) _blocked.set(index(cell));
}

void YardMap::block(const Building& building) {
    const BuildingDef& def = BuildingCatalog::def(building.building_id);
    if (def.role == BuildingRole::light) return;
    if (BuildingCatalog::has_free_position(building)) {
        constexpr float WIDER = 1.15f;
        Vec2 half = BuildingCatalog::free_place_half_xz(building.building_id, building.rot_y);
        if (half.x <= 0.45f && half.y <= 0.45f) {
            const Cell size = BuildingCatalog::footprint_wh(building.building_id, static_cast<int>(std::lround(building.rot_y / 90)));
            // The claimed room is too small to go by, so the footprint counts, turned to the
            // nearest quarter. With WIDER, 0.45 of it becomes 0.5175, a little over half.
            half = glm::max(Vec2(size.cell_x, size.cell_y) * PBC::CELL_SIZE * 0.45f, Vec2(0.8f));
        }
        half *= WIDER;
        const Cell low = PBC::local_to_cell({building.pos_x - half.x, 0, building.pos_z - half.y});
        const Cell high = PBC::local_to_cell({building.pos_x + half.x, 0, building.pos_z + half.y});
        // Both corner cells belong to it: from 3 to 5 are 3 cells, hence the 1.
        block(CellRect{low.cell_x, low.cell_y, high.cell_x - low.cell_x + 1, high.cell_y - low.cell_y + 1});
        return;
    }
    CellRect cells = BuildingCatalog::footprint_cells(building);
    if (BuildingCatalog::is_interior_host(def)) cells = {cells.x - 1, cells.y - 1, cells.w + 2, cells.h + 2};
    block(cells);
}

void YardMap::follow(const HeldPlot& plot) {
    if (_revision == plot.revision) return;
    _revision = plot.revision;
    // Emptied first, or what has been removed from the plot would go on blocking.
    _blocked.reset();
    for (const Building& building : plot.record.buildings) block(building);
    for (const Tree& tree : plot.record.trees) block(CellRect{tree.cell_x, tree.cell_y, 1, 1});
    for (const Tile& tile : plot.record.tiles)
        if (tile.tile_id == PBC::TILE_WALL) block(CellRect{tile.cell_x, tile.cell_y, 1, 1});

    _owned = PlotExpansion::unlocked_set(plot.record);
    Vec2 sum{0, 0};
    float count = 0;
    for (const Cell cell : CellRect{0, 0, PBC::GRID_CELLS, PBC::GRID_CELLS}) {
        if (!_owned.has(cell.cell_x, cell.cell_y)) continue;
        sum += Vec2(cell.cell_x, cell.cell_y);
        ++count;
    }
    const Vec2 mean = count > 0 ? sum / count : Vec2(PBC::GRID_CELLS / 2.0f);
    _middle = nearest_free({static_cast<int>(mean.x), static_cast<int>(mean.y)});
}

Cell YardMap::nearest_free(Cell from) const {
    constexpr int FARTHEST = 7;
    if (PBC::is_valid_cell(from) && !blocked(from)) return from;
    // Each square also covers the smaller ones, but their cells were already refused, so a find
    // lies on the new rim. If there is none, `from` comes back although it is blocked or outside.
    for (int r = 1; r <= FARTHEST; ++r)
        for (const Cell cell : CellRect{from.cell_x - r, from.cell_y - r, 2 * r + 1, 2 * r + 1})
            if (open(cell)) return cell;
    return from;
}

std::vector<Cell> YardMap::way(Cell from, Cell to) const {
    if (!PBC::is_valid_cell(from) || !PBC::is_valid_cell(to)) return {};
    constexpr Cell STEPS[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {1, 1}, {1, -1}, {-1, 1}, {-1, -1}};
    // Holds the cell from which each was reached, and -1 where none was. An int16_t can number a
    // grid of at most 181 by 181 cells.
    std::vector<int16_t> came(_blocked.size(), -1);
    std::vector<Cell> queue{from};
    came[index(from)] = static_cast<int16_t>(index(from));
    // Breadth first, so the first arrival has the fewest steps, a diagonal counting as one.
    for (size_t i = 0; i < queue.size() && came[index(to)] < 0; ++i) {
        const Cell at = queue[i];
        for (const Cell step : STEPS) {
            const Cell next{at.cell_x + step.cell_x, at.cell_y + step.cell_y};
            // The goal itself may be blocked, so a way can lead right up to a thing.
            if (!PBC::is_valid_cell(next) || came[index(next)] >= 0 || (blocked(next) && !(next == to))) continue;
            const bool diagonal = step.cell_x && step.cell_y;
            // From (2, 2) to (3, 3) both (3, 2) and (2, 3) must be free.
            if (diagonal && (blocked({next.cell_x, at.cell_y}) || blocked({at.cell_x, next.cell_y}))) continue;
            came[index(next)] = static_cast<int16_t>(index(at));
            queue.push_back(next);
        }
    }
    if (came[index(to)] < 0) return {};
    std::vector<Cell> way{to};
    // The start points to itself and ends the walk back. If both ends are the same, the way is
    // that one cell.
    while (!(way.back() == from)) {
        const int before = came[index(way.back())];
        way.push_back({before % PBC::GRID_CELLS, before / PBC::GRID_CELLS});
    }
    std::reverse(way.begin(), way.end());
    return way;
}
