// Farms that look lived in: fields in beds, a house, a barn with animals, trees in a row, paths and fences.
#pragma once

#include "server/town.h"

// Until so many plots have one. Their owners are simulated players.
void build_homes(Town& town, int count);
