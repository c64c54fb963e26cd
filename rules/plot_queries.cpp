/*
 * Answers questions about what stands on a plot by scanning the lists in its record. Nothing is
 * cached or changed, so each answer reflects the record as it is at the call. Pointers lead into
 * the record's own vectors and hold only until those are changed. Pens need the most care, since
 * several may cover one cell: pen_at_cell decides which one an animal belongs to, and the head
 * count relies on that choice.
 */
#include "rules/plot_queries.h"

#include "rules/animals.h"
#include "rules/building_place.h"

#include <algorithm>
#include <limits>

namespace PlotQueries {
namespace {

// Where several share a cell, as stacked animals do, the earliest in the list wins.
template <class Thing> const Thing* first_at(const std::vector<Thing>& things, int cell_x, int cell_y) {
    for (const Thing& thing : things) {
        if (thing.cell_x == cell_x && thing.cell_y == cell_y) return &thing;
    }
    return nullptr;
}

}  // namespace

// Ground and wall tiles can share a cell, so the layer is part of the search.
const Tile* get_tile_layer(const Property& plot, int cell_x, int cell_y, TileLayer layer) {
    for (const Tile& tile : plot.tiles) {
        if (tile.cell_x == cell_x && tile.cell_y == cell_y && tile.layer == layer) return &tile;
    }
    return nullptr;
}

const Tree* get_tree_at(const Property& plot, int cell_x, int cell_y) { return first_at(plot.trees, cell_x, cell_y); }

const Animal* get_animal_at(const Property& plot, int cell_x, int cell_y) { return first_at(plot.animals, cell_x, cell_y); }

int count_animals_at_cell(const Property& plot, int cell_x, int cell_y) {
    return static_cast<int>(std::count_if(plot.animals.begin(), plot.animals.end(),
                                          [&](const Animal& animal) { return animal.cell_x == cell_x && animal.cell_y == cell_y; }));
}

// The time from which the animal gives again: last collected at 1000 with a cooldown of 600 makes
// 1600. An unknown animal gets the largest value, so it never comes due.
int64_t gives_at(const Animal& animal) {
    const AnimalCatalog::AnimalDef* def = AnimalCatalog::def(animal.animal_id);
    return def ? animal.last_collect_at + def->cooldown_sec : std::numeric_limits<int64_t>::max();
}

int free_stack_idx(const Property& plot, int cell_x, int cell_y) {
    int idx = 0;
    // Finds the lowest free index, filling gaps first: with 0 and 2 taken it returns 1. It sets no
    // upper limit.
    while (std::any_of(plot.animals.begin(), plot.animals.end(),
                       [&](const Animal& a) { return a.cell_x == cell_x && a.cell_y == cell_y && a.stack_idx == idx; }))
        ++idx;
    return idx;
}

const Building* pen_at_cell(const Property& plot, int cell_x, int cell_y, Id animal_id) {
    const Building* first = nullptr;
    for (const Building& building : plot.buildings) {
        const bool is_pen = BuildingCatalog::def(building.building_id).role == BuildingRole::animal_pen;
        if (!is_pen || !BuildingCatalog::pen_cells(building).has(cell_x, cell_y)) continue;
        // A pen that accepts the animal wins over an earlier one that doesn't; without an animal
        // id the first pen will do.
        if (!animal_id || BuildingCatalog::accepts_animal(building.building_id, animal_id)) return &building;
        if (!first) first = &building;
    }
    // May be a pen that doesn't accept the animal, so a result other than null is no permission to
    // place it.
    return first;
}

int count_animals_in_pen_building(const Property& plot, const Building& pen) {
    const CellRect cells = BuildingCatalog::pen_cells(pen);
    return static_cast<int>(std::count_if(plot.animals.begin(), plot.animals.end(), [&](const Animal& animal) {
        if (!cells.has(animal.cell_x, animal.cell_y)) return false;
        // Where pens overlap, being inside the cells is not enough: the animal counts only for the
        // pen that pen_at_cell assigns to it. Pens are compared by anchor cell, so a copy of the
        // record works too.
        const Building* home = pen_at_cell(plot, animal.cell_x, animal.cell_y, animal.animal_id);
        return home && home->cell_x == pen.cell_x && home->cell_y == pen.cell_y;
    }));
}

int pen_capacity(const Property& plot, const Building& pen) {
    // Each barn level above the first adds two places to every pen: 4 slots at level 3 make 8.
    // Levels below 1 count as 1.
    return BuildingCatalog::def(pen.building_id).animal_slots + 2 * (std::max(plot.barn_level, 1) - 1);
}

// A uid of 0 finds nothing, even if buildings carry 0 themselves.
const Building* building_by_uid(const Property& plot, int64_t place_uid) {
    for (const Building& building : plot.buildings)
        if (place_uid && building.place_uid == place_uid) return &building;
    return nullptr;
}

bool has_building(const Property& plot, BuildingRole role) {
    return std::any_of(plot.buildings.begin(), plot.buildings.end(),
                       [&](const Building& building) { return BuildingCatalog::def(building.building_id).role == role; });
}

const Building* building_at_cell(const Property& plot, int cell_x, int cell_y) {
    const Building* picked = nullptr;
    int highest = 0;
    for (const Building& building : plot.buildings) {
        if (!BuildingCatalog::cell_in_building(building, cell_x, cell_y)) continue;
        const int priority = BuildingCatalog::stack_pick_priority(building.building_id);
        // Strictly greater, so on a tie the earlier building stays, and one with priority 0 or
        // less is never picked.
        if (priority > highest) {
            highest = priority;
            picked = &building;
        }
    }
    return picked;
}

}  // namespace PlotQueries
