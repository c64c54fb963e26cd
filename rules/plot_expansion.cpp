/*
 * Works out which cells of a plot are open for building and what land its owner can buy next.
 * Everything derives from the plot record at the moment of the call: unlocked_set builds a
 * CellSet, and the cell, count, label and footprint questions are answered from that set. Packs
 * contribute only their number of cells; which cells those are follows from one fixed order,
 * computed once and shared by all plots.
 */
#include "rules/plot_expansion.h"

#include <algorithm>
#include <vector>

#include "rules/building_place.h"
#include "rules/own_player.h"

namespace PlotExpansion {
namespace {

const RegisterIds names(PACKS, &Pack::id);

constexpr int STARTER_LEFT = 11, STARTER_TOP = 24, STARTER_W = 5, STARTER_H = 2;

// Half-open on both axes: columns 11 to 15 and rows 24 to 25 are starters, while column 16 and row
// 26 are not.
constexpr bool is_starter(int x, int y) {
    return x >= STARTER_LEFT && x < STARTER_LEFT + STARTER_W && y >= STARTER_TOP && y < STARTER_TOP + STARTER_H;
}

// Every cell but the starters, nearest to them first. Whole numbers, and cells at equal distance stay in the
// order of the grid, so that client and server open the same ones.
std::vector<Cell> make_order() {
    std::vector<Cell> order;
    for (int y = 0; y < PBC::GRID_CELLS; ++y) {
        for (int x = 0; x < PBC::GRID_CELLS; ++x) {
            if (!is_starter(x, y)) order.push_back({x, y});
        }
    }
    // Squared distance from the point (12.5, 24), with both axes doubled so that the half cell
    // stays a whole number. Cells (12, 23) and (13, 23) both give 1 + 4 = 5; the stable sort keeps
    // the lower column first.
    const auto distance = [](Cell cell) {
        const int dx = 2 * cell.cell_x - 25;
        const int dy = 2 * cell.cell_y - 48;
        return dx * dx + dy * dy;
    };
    std::stable_sort(order.begin(), order.end(), [&](Cell a, Cell b) { return distance(a) < distance(b); });
    return order;
}

const std::vector<Cell>& expansion_order() {
    static const std::vector<Cell> order = make_order();
    return order;
}

}  // namespace

std::array<Cell, 10> starter_cells() {
    std::array<Cell, 10> cells;
    // Row by row: i = 7 gives column 11 + 2 and row 24 + 1, the cell (13, 25).
    for (int i = 0; i < 10; ++i) cells[i] = {STARTER_LEFT + i % STARTER_W, STARTER_TOP + i / STARTER_W};
    return cells;
}

// A null id never counts as bought, even if the record's list holds one.
bool is_pack_purchased(const Property& prop, Id pack_id) {
    return pack_id && std::find(prop.expansion_packs.begin(), prop.expansion_packs.end(), pack_id) != prop.expansion_packs.end();
}

// Takes the first gap in the order of PACKS, not the one after the last purchase: a record with
// only pack_2 is offered pack_1.
const Pack* next_available_pack(const Property& prop) {
    const auto next = std::find_if(PACKS.begin(), PACKS.end(), [&](const Pack& pack) { return !is_pack_purchased(prop, pack.id); });
    return next == PACKS.end() ? nullptr : &*next;
}

CellSet unlocked_set(const Property& prop) {
    CellSet open;
    // A list in the record is taken as it stands: neither starters nor packs are added to it.
    if (!prop.unlocked_cells.empty()) {
        for (const Cell cell : prop.unlocked_cells) open.add(cell.cell_x, cell.cell_y);
        return open;
    }
    for (const Cell cell : starter_cells()) open.add(cell.cell_x, cell.cell_y);
    int bought = 0;
    // Walks PACKS rather than the record, so a pack recorded twice counts once and an unknown id
    // adds nothing. With pack_1 and pack_2 this is 36 + 74 = 110.
    for (const Pack& pack : PACKS) bought += is_pack_purchased(prop, pack.id) ? pack.cells : 0;
    const std::vector<Cell>& order = expansion_order();
    // The order is indexed directly, so the packs together must not hold more cells than the grid
    // has besides its starters.
    for (int i = 0; i < bought; ++i) open.add(order[i].cell_x, order[i].cell_y);
    return open;
}

bool may_buy_land(const Property& prop, const OwnPlayer& owner) {
    const Pack* next = next_available_pack(prop);
    return next && (owner.level >= next->min_level || owner.active_quest.trigger == "plot_expand");
}

int land_from_level(const Property& prop, const OwnPlayer& owner) {
    const Pack* next = next_available_pack(prop);
    // With pack_1 bought, an owner at level 3 gets 4, the level of pack_2; at level 4, or while
    // his quest waits for the expansion, he gets 0.
    return next && !may_buy_land(prop, owner) ? next->min_level : 0;
}

bool is_closed(const CellSet& open, Cell cell) { return PBC::is_valid_cell(cell) && !open.has(cell.cell_x, cell.cell_y); }

bool beside_closed_land(const CellSet& open, Cell here) {
    // The block of nine includes the diagonals and the cell itself.
    for (const Cell cell : CellRect{here.cell_x - 1, here.cell_y - 1, 3, 3})
        if (is_closed(open, cell)) return true;
    return false;
}

// Builds the whole set for a single answer; to test many cells, take unlocked_set once and ask
// that.
bool is_cell_unlocked(const Property& prop, int cell_x, int cell_y) { return unlocked_set(prop).has(cell_x, cell_y); }

int unlocked_count(const Property& prop) { return unlocked_set(prop).count(); }

Text pack_label_for_prop(const Pack& pack, const Property& prop) {
    if (pack.id == PACKS.back().id) {
        // A record's own list may leave fewer cells than the last pack names. With 100 left the
        // label says 100 instead of the fixed 344.
        const int left = TOTAL_CELLS - unlocked_count(prop);
        if (left > 0 && left < pack.cells) return Text("ui.fac.pack_5", {left});
    }
    return Text(pack.label_key);
}

bool footprint_unlocked(const Property& prop, Id building_id, int anchor_x, int anchor_y, int rotation_steps) {
    const CellSet open = unlocked_set(prop);
    // One cell that is closed or off the grid refuses the whole footprint.
    for (const Cell cell : BuildingCatalog::footprint_cells(building_id, anchor_x, anchor_y, rotation_steps)) {
        if (!open.has(cell.cell_x, cell.cell_y)) return false;
    }
    return true;
}

}  // namespace PlotExpansion
