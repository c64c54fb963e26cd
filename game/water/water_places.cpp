/*
 * Registers a maker for each kind of place, which builds the node from a row's settings and falls
 * back on a usual value for those that are not given.
 */
#include "game/water/water_places.h"

#include "game/common/ladder_zone.h"
#include "game/water/fountain_water_fx.h"
#include "game/water/world_waterfall.h"

static float setting(const PlaceRow& row, const char* name, float usual) { return static_cast<float>(row.settings[name].number(usual)); }

void add_water(PlaceMakers& makers) {
    makers.add("fountain_water", [](const PlaceRow& row, bool) { return std::make_unique<FountainWaterFx>(FountainWater{}, row.name); });
    makers.add("waterfall", [](const PlaceRow& row, bool) {
        WorldWaterfall how;
        how.width = setting(row, "width", how.width);
        how.outward = setting(row, "outward", how.outward);
        return std::make_unique<WorldWaterfallFx>(how, row.name);
    });
    makers.add("ladder", [](const PlaceRow& row, bool) {
        // The height is read first because it also serves as the top: a row with height 4 and no
        // top gets 4 for both.
        const float height = setting(row, "height", 3);
        return std::make_unique<LadderZone>(Vec3(setting(row, "width", 1), height, 1), setting(row, "top", height));
    });
}
