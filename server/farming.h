// Fields and trees.
#pragma once

#include "server/town.h"

int64_t harvest_qty(Id world_event);  // of one cell
// What others see of a field that somebody worked, and the plot's own time.
void tell_field(Town& town, Plot& plot, const Visitor& me, const std::vector<TileChange>& changes);
