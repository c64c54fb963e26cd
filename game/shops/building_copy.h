// What a shop says about a building.
#pragma once

#include "game/items/item_inspect.h"
#include "rules/building_def.h"

struct BuildingCopy {
    Text about;
    StatRows stats;
};
BuildingCopy building_copy(const BuildingDef& def);
