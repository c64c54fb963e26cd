// All plots of the town as the server last told them (session/held_plot.h).
#pragma once

#include "records/messages/news.h"
#include "rules/map.h"
#include "session/held_plot.h"

#include <array>
#include <memory>
#include <vector>

// The number of a plot's field, as a FieldSet counts them.
template <class M> size_t property_field(M Property::*member) {
    return record_type<Property>().index_of_offset(Patch<Property>::offset_of(member));
}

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
