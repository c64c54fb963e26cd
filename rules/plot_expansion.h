// Which cells of a plot its owner may build on: a few at first, the rest with five packs bought in order.
// The server's own list of cells, where a plot record carries one, overrides what the packs would open.
#pragma once

#include <array>
#include <bitset>
#include <string_view>

#include "base/id.h"
#include "base/text.h"
#include "records/plot.h"
#include "rules/plot_grid.h"

struct OwnPlayer;

namespace PlotExpansion {

inline constexpr int TOTAL_CELLS = PBC::GRID_CELLS * PBC::GRID_CELLS;

struct Pack {
    IdName id;
    int cells;
    int gold;
    int min_level;
    std::string_view label_key;
};

inline constexpr std::array<Pack, 5> PACKS{{
    {"pack_1", 36, 1500, 2, "ui.fac.pack_1"},
    {"pack_2", 74, 4000, 4, "ui.fac.pack_2"},
    {"pack_3", 120, 10000, 6, "ui.fac.pack_3"},
    {"pack_4", 200, 22000, 8, "ui.fac.pack_4"},
    {"pack_5", 344, 45000, 10, "ui.fac.pack_5_fixed"},
}};

// A set of cells of one plot. Cells off the grid are never in it.
class CellSet {
public:
    bool has(int cell_x, int cell_y) const { return PBC::is_valid_cell(cell_x, cell_y) && _cells[index(cell_x, cell_y)]; }
    void add(int cell_x, int cell_y) {
        if (PBC::is_valid_cell(cell_x, cell_y)) _cells.set(index(cell_x, cell_y));
    }
    int count() const { return static_cast<int>(_cells.count()); }
    bool operator==(const CellSet&) const = default;

private:
    static size_t index(int x, int y) { return static_cast<size_t>(y * PBC::GRID_CELLS + x); }
    std::bitset<TOTAL_CELLS> _cells;
};

std::array<Cell, 10> starter_cells();
bool is_pack_purchased(const Property& prop, Id pack_id);
const Pack* next_available_pack(const Property& prop);              // null when all are bought
bool may_buy_land(const Property& prop, const OwnPlayer& owner);    // at his level; or the guide has come to it
int land_from_level(const Property& prop, const OwnPlayer& owner);  // from which on he may; 0: now, or there is no more
CellSet unlocked_set(const Property& prop);
bool is_closed(const CellSet& open, Cell cell);           // not beyond the grid
bool beside_closed_land(const CellSet& open, Cell here);  // or on it: there one asks for more land
bool is_cell_unlocked(const Property& prop, int cell_x, int cell_y);
int unlocked_count(const Property& prop);
Text pack_label_for_prop(const Pack& pack, const Property& prop);
bool footprint_unlocked(const Property& prop, Id building_id, int anchor_x, int anchor_y, int rotation_steps = 0);

}  // namespace PlotExpansion
