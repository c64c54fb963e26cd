#include "game/buildings/building_part.h"
#include "game/water/decor_waterfall.h"

// It takes the model's size and turn, and no part in its bounds or wear.
void add_waterfall(FarmBuilding& building) {
    if (const DecorWaterfall* how = decor_waterfall_preset(building.def().id)) building.visual()->add<DecorWaterfallFx>(*how);
}
