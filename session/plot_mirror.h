// All plots of the town as the server last told them, indexed and with a revision for every row.
//
// A view keeps the revisions it was built from and rebuilds what has another one now; rows that look the same keep
// theirs. Whoever works on a plot over several frames holds its PlotPtr: that version does not change any more.
#pragma once

#include "records/messages/news.h"
#include "rules/map.h"

#include <array>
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

class PlotMirror {
public:
    // Never null: a slot that is not held answers an empty record.
    const PlotPtr& plot(int slot_id) const;
    bool holds(int slot_id) const { return valid(slot_id) && _plots[slot_id]; }
    const std::vector<int>& slots() const { return _order; }  // those held, in the server's order

    // The lists of what comes move into the mirror.
    void replace_all(std::vector<Patch<Property>>& records);
    void merge(Patch<Property>& record);
    void clear();

    // Each says whether the plot is to be announced.
    bool change_tile(const TileChange& change);
    struct Batch {
        bool announce = false, missing = false;
    };  // missing: a cell that the mirror doesn't know
    Batch change_tiles(int slot_id, const std::vector<TileChange>& changes);
    bool change_tree(const Patch<TreeChange>& change);
    bool grow_trees(int slot_id, double now);  // unix seconds
    void add_stamps(int slot_id, const std::vector<PaintStamp>& stamps);
    bool drop_unconfirmed_stamps(int slot_id);

    static constexpr bool valid(int slot_id) { return slot_id >= 0 && slot_id < MC::SLOT_COUNT; }

private:
    HeldPlot& writable(int slot_id);  // a copy when somebody holds the present version
    uint32_t next() { return ++_last_revision; }
    void touch(HeldPlot& plot, RowMarks& marks, size_t row);
    template <class Row> void replace(HeldPlot& plot, RowMarks HeldPlot::*marks, std::vector<Row> Property::*list, std::vector<Row>&& now);
    template <class Row> RowMarks compare(const std::vector<Row>& was, const RowMarks& marks, const std::vector<Row>& now);
    void put_tile(HeldPlot& plot, const TileChange& change, int row);

    std::array<PlotPtr, MC::SLOT_COUNT> _plots;
    std::vector<int> _order;
    uint32_t _last_revision = 0;
};
