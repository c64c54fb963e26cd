// Crops and trees as time and weather make them.
#pragma once

#include "server/town.h"

// Brings the crops and trees of a plot up to date, and tells everybody what changed.
void grow(Town& town, Plot& plot);
TileChange change_of(const Plot& plot, const Tile& tile);
