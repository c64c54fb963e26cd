// Crops and trees as time and weather make them.
#pragma once

#include "server/town.h"

// Seconds of growing since then: rain makes them count for more, a drought for less.
double grown_s(const TownRecord& town, double since, double now);

// Brings the crops and trees of a plot up to date, and tells everybody what changed.
void grow(Town& town, Plot& plot);
TileChange change_of(const Plot& plot, const Tile& tile);
