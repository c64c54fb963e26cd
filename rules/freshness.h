// Which goods spoil, and how well a warehouse keeps them cold.
#pragma once

#include "records/plot.h"
#include "rules/building_def.h"

namespace Freshness {

int hours(Id item);  // that it keeps in the warm; 0: for ever
inline bool spoils(Id item) { return hours(item) > 0; }

// The best fridge that stands inside a warehouse of the plot.
FridgeTier cold_of(const std::vector<Building>& buildings);
constexpr int times_as_long(FridgeTier cold) { return cold == FridgeTier::days ? 40 : cold == FridgeTier::hours ? 6 : 1; }

}  // namespace Freshness
