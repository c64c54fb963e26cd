// What a shop says about a building.
#pragma once

#include "game/items/item_inspect.h"
#include "rules/building_def.h"

struct BuildingWords {
    Text about;
    StatRows stats;
};
BuildingWords building_words(const BuildingDef& def);
