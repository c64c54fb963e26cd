// PlotThings: one sort of thing on a plot: which rows of the record show something, how each is built, changed and
// taken away. The plot's interior (plot_interior.h) decides when.
//
// Records come from other players: a row is wanted only when the catalogs know what it names and its place is on
// the plot.
#pragma once

#include "game/plots/difference.h"
#include "session/held_plot.h"

#include <vector>

class PlotThings {
public:
    virtual ~PlotThings() = default;

    virtual uint32_t revision(const HeldPlot& plot) const = 0;  // of its list
    virtual void list(const HeldPlot& plot, std::vector<WantedRow>& rows) const = 0;
    // False while that row still waits: for its files, which asking loads, or for what happens around it.
    virtual bool ready(const HeldPlot& plot, int row) { return true; }
    // Anew, or in another form than it stands there.
    virtual void build(const HeldPlot& plot, int row, uint64_t key) = 0;
    virtual void take_away(uint64_t key) = 0;
};

// Those of one list.
template <class Row> class ThingsOf : public PlotThings {
public:
    uint32_t revision(const HeldPlot& plot) const final { return (plot.*_marks).list; }
    void list(const HeldPlot& plot, std::vector<WantedRow>& rows) const final {
        const std::vector<Row>& all = plot.record.*_rows;
        for (size_t i = 0; i < all.size(); ++i)
            if (can_show(all[i])) rows.push_back({key_of(all[i], i), (plot.*_marks).rows[i], static_cast<int>(i)});
    }
    bool ready(const HeldPlot& plot, int row) final {
        const Row& asked = (plot.record.*_rows)[row];
        return has_files(asked) && !waits(asked);
    }
    void build(const HeldPlot& plot, int row, uint64_t key) final { stand(plot, (plot.record.*_rows)[row], key); }

protected:
    ThingsOf(std::vector<Row> Property::*rows, RowMarks HeldPlot::*marks) : _rows(rows), _marks(marks) {}
    virtual bool can_show(const Row& row) const = 0;
    virtual uint64_t key_of(const Row& row, size_t place) const { return row_key(row); }
    virtual bool has_files(const Row& row) { return true; }
    virtual bool waits(const Row& row) const { return false; }
    virtual void stand(const HeldPlot& plot, const Row& row, uint64_t key) = 0;

private:
    std::vector<Row> Property::*_rows;
    RowMarks HeldPlot::*_marks;
};
