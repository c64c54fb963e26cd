// One plot as the server last told it, with a revision for every row.
//
// A view keeps the revisions it was built from and rebuilds what has another one now; rows that look the same keep
// theirs. Whoever works on a plot over several frames holds its PlotPtr: that version does not change any more.
#pragma once

#include "records/plot.h"

#include <memory>
#include <vector>

// Revisions of one list of a plot. They grow over the whole run and are never used twice.
struct RowMarks {
    uint32_t list = 0;           // changes with any row, added, changed or gone
    std::vector<uint32_t> rows;  // beside the rows of the list
};

// What makes a row the same thing as before, whatever else about it has changed.
uint64_t row_key(const Tile& tile);
uint64_t row_key(const Building& building);
uint64_t row_key(const Tree& tree);
uint64_t row_key(const Animal& animal);
uint64_t row_key(const Implement& implement);
uint64_t row_key(const Paint& paint);
uint64_t row_key(const PaintStamp& stamp);  // 0 for each that the server has not confirmed

struct HeldPlot {
    Property record;
    bool stored_known = false;  // the record says what lies in warehouse and silo
    uint32_t revision = 0;      // changes with anything at all
    uint32_t rest = 0;          // with what has no marks of its own: name, fence, levels, power ...
    RowMarks tiles, buildings, trees, animals, implements, paints, paint_stamps;

    // nullptr: no tile there.
    const Tile* tile_at(int cell_x, int cell_y, TileLayer layer = TileLayer::ground) const;
    int tile_index(int cell_x, int cell_y, TileLayer layer) const;  // -1: none

    std::vector<int16_t> tile_places;  // the row of each cell and layer; empty for a plot without tiles
};
using PlotPtr = std::shared_ptr<const HeldPlot>;
