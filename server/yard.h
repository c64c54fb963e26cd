// Farm animals, and what a plot keeps in its warehouse and silo.
#pragma once

#include "server/town.h"

bool is_farm_animal(Id animal);
void put_animal(Plot& plot, Id animal, Cell cell, int64_t now);
