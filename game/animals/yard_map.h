// YardMap: which cells of a plot a dog can walk on, and the way from one to another around what stands there. Made from
// the plot's record, and anew when that has changed.
#pragma once

#include "rules/plot_expansion.h"
#include "rules/plot_grid.h"
#include "session/held_plot.h"

#include <bitset>
#include <vector>

class YardMap {
public:
    void follow(const HeldPlot& plot);

    bool blocked(Cell cell) const { return PBC::is_valid_cell(cell) && _blocked[index(cell)]; }
    bool open(Cell cell) const { return PBC::is_valid_cell(cell) && _owned.has(cell.cell_x, cell.cell_y) && !_blocked[index(cell)]; }
    // The middle of the land that the owner has opened: where life is.
    Cell middle() const { return _middle; }
    Cell nearest_free(Cell from) const;
    // With the fewest steps, both ends included; empty: there is none. Corners are never cut.
    std::vector<Cell> way(Cell from, Cell to) const;

private:
    static size_t index(Cell cell) { return static_cast<size_t>(cell.cell_y * PBC::GRID_CELLS + cell.cell_x); }
    void block(const CellRect& cells);
    void block(const Building& building);

    std::bitset<PBC::GRID_CELLS * PBC::GRID_CELLS> _blocked;
    PlotExpansion::CellSet _owned;
    Cell _middle{PBC::GRID_CELLS / 2, PBC::GRID_CELLS / 2};
    uint32_t _revision = 0;
};
