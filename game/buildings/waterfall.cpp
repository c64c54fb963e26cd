#include "engine/render/model_instance.h"
#include "game/buildings/building_part.h"
#include "game/water/decor_waterfall.h"

// It takes the model's size and turn, and no part in its bounds or wear.
void add_waterfall(FarmBuilding& building) {
    const DecorWaterfall* how = decor_waterfall_preset(building.def().id);
    if (!how) return;
    auto* water = building.visual()->add<DecorWaterfallFx>(*how);
    const Box3 whole = building.model_bounds();
    for (Node* child : building.visual()->children()) {
        auto* rocks = dynamic_cast<ModelInstance*>(child);
        if (!rocks || !rocks->settings().gives_way) continue;
        rocks->give_way_with(*building.visual(), whole);
        water->give_way_with(*building.visual(), whole);
    }
}
