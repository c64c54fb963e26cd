// What stands where on a plot. Pointers point into the record and are null where there is nothing.
#pragma once

#include "records/plot.h"
#include "rules/building_def.h"

namespace PlotQueries {

const Tile* get_tile_layer(const Property& plot, int cell_x, int cell_y, TileLayer layer);
const Tree* get_tree_at(const Property& plot, int cell_x, int cell_y);
const Animal* get_animal_at(const Property& plot, int cell_x, int cell_y);
int count_animals_at_cell(const Property& plot, int cell_x, int cell_y);
int64_t gives_at(const Animal& animal);                            // when its next product is due
int free_stack_idx(const Property& plot, int cell_x, int cell_y);  // for one more animal there

const Building* building_by_uid(const Property& plot, int64_t place_uid);
// In the pen or its yard. Where several yards meet, each animal lives in the first pen that takes its kind.
const Building* pen_at_cell(const Property& plot, int cell_x, int cell_y, Id animal_id = {});
int count_animals_in_pen_building(const Property& plot, const Building& pen);
int pen_capacity(const Property& plot, const Building& pen);  // grows with the plot's barn level

bool has_building(const Property& plot, BuildingRole role);
// Of several buildings stacked on a cell the one a player means: a roof before what stands on a floor, the floor last.
const Building* building_at_cell(const Property& plot, int cell_x, int cell_y);

}  // namespace PlotQueries
