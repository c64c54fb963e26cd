// What one makes at a cooking pot and at a sewing table, and the fire that the pot needs.
#pragma once

#include "records/plot.h"
#include "rules/building_def.h"

#include <span>

namespace Crafting {

inline constexpr int WOOD_FOR_FIRE = 5;
inline constexpr int64_t FIRE_S = 600, LOGS_S = 88;  // logs for so long, then embers
inline constexpr int64_t FLOUR_EVERY_S = 120;        // of a mill, whose craft_started_at tells since when it grinds

struct Need {
    Id item;
    int qty = 0;
};
struct Recipe {
    IdName id;
    Id product;
    int least, most;  // pieces that come of it
    int seconds;
    Need needs[3];  // the first without a quantity ends them
    std::span<const Need> ingredients() const;
};
std::span<const Recipe> recipes(CraftStation station);  // in the order in which they are shown
const Recipe* recipe(CraftStation station, Id id);      // nullptr: unknown

int64_t fire_left_s(const Building& pot, int64_t now);  // 0: cold
inline bool works(const Building& station) { return station.craft_out_id && station.craft_ready_at > 0; }

}  // namespace Crafting
