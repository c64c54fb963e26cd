// The way that somebody takes up indoor stairs, from the floor before the first step to the one beside the last, and what
// stands in it: judged alike however they are turned, and whichever is built first.
#pragma once

#include "rules/building_diy.h"

// Nobody gets onto a staircase that begins at a wall.
bool begins_at_wall(const Building& stairs, BuildingCatalog::Buildings buildings);
// Nor off one that ends at a wall of the next story, or above a place without foundations, where no upper floor can be.
bool leads_nowhere(const Building& stairs, BuildingCatalog::Buildings buildings);
// Nor up one that is covered by a floor or a ceiling from its third step on.
bool closed_above(const Building& stairs, BuildingCatalog::Buildings buildings);
// Nor up one in a house whose ceiling covers it so: no place or turn helps there.
bool ends_at_ceiling(const Building& stairs, BuildingCatalog::Buildings buildings);
// This floor, ceiling or wall would do that to one that is there already.
bool closes_stairs(const Building& piece, BuildingCatalog::Buildings buildings);
