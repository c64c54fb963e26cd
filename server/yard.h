// Farm animals, and what a plot keeps in its warehouse and silo.
#pragma once

#include "server/requests.h"

bool is_farm_animal(Id animal);
void put_animal(Plot& plot, Id animal, Cell cell, int64_t now);

// Puts as much as fits into the silo or the warehouse, whichever keeps it, and tells in `qty` how much that was.
Refused store(Plot& plot, Id item, int64_t& qty);
void take_stored(Plot& plot, Id item, int64_t qty);  // which lies there
