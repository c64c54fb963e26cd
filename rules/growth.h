// How long a crop needs. Weather changes its speed (WorldTimeCatalog::grow_speed_mult), a greenhouse its way.
#pragma once

#include "records/past_event.h"
#include "records/plot.h"
#include "rules/crops.h"
#include "rules/world_time.h"

#include <algorithm>
#include <span>

namespace GrowthRules {

constexpr double GREENHOUSE_SHARE = 0.75;  // of the time; nothing spoils there either

inline bool has_working_greenhouse(std::span<const Building> buildings) {
    return std::any_of(buildings.begin(), buildings.end(),
                       [](const Building& b) { return b.building_id == id("building_greenhouse_l1") && b.durability > 0; });
}
// Seconds of plain weather from sowing until ready.
inline double crop_needs_s(Id seed, bool greenhouse) {
    return std::max(1.0, CropCatalog::grow_sec_for_crop_type(seed) * (greenhouse ? GREENHOUSE_SHARE : 1.0));
}

// Seconds of growing since then: rain makes them count for more, a drought for less.
inline double grown_s(std::span<const PastEvent> events, double since, double now) {
    double grown = std::max(0.0, now - since);
    for (const PastEvent& event : events)
        grown += std::max(0.0, std::min(now, event.until) - std::max(since, event.from)) *
            (WorldTimeCatalog::grow_speed_mult(event.event) - 1);
    return grown;
}

}  // namespace GrowthRules
