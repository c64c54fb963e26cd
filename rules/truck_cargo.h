// What a vehicle can carry: how much, of what, and where the town buys it from the truck.
#pragma once

#include <span>
#include <utility>
#include <vector>

#include "base/id.h"
#include "base/text.h"
#include "records/plot.h"

namespace TruckCargo {

inline constexpr float LOAD_DURATION_SEC = 30.0f;  // loading a truck, or selling its cargo
inline constexpr int UNIT_WEIGHT = 1;              // kg, whatever the item

inline constexpr IdName SELL_SITE_SAWMILL = "sawmill";
inline constexpr IdName SELL_SITE_GRAIN = "grain_elevator";
inline constexpr IdName SELL_SITE_SUPERMARKET = "supermarket";
inline constexpr IdName SELL_SITE_CONSTRUCTION = "construction";

inline constexpr IdName LOAD_SOURCE_WAREHOUSE = "warehouse";
inline constexpr IdName LOAD_SOURCE_SILO = "silo";
inline constexpr IdName LOAD_SOURCE_INVENTORY = "inventory";

using Items = std::span<const Id>;
using CargoLines = std::span<const ItemLine>;

int capacity_kg(Id vehicle_id, int cargo_upgrade_pct = 0);
int64_t pack_weight(Id item_id, int64_t packs);
int64_t cargo_weight_kg(CargoLines cargo);
int64_t max_packs_for_item(Id item_id, int64_t capacity_left);

Items silo_items();
bool is_silo_item(Id item_id);
Items loadable_items();
Items warehouse_items();
bool has_any(CargoLines bag, Items wanted);
Items load_items_for(Id source, Id vehicle_id = {});
Items sell_items_for(Id site);

// `individual`: a sale piece by piece instead of the whole cargo.
Text sell_site_title(Id site, bool individual = false);
Text load_source_title(Id source);
// "Wood ×2 · Corn ×20": whole packs where there are any, else units.
std::string cargo_summary_line(CargoLines cargo, int max_items = 3);

// Items and packs of each, in the order in which the player sees them.
using Selection = std::vector<std::pair<Id, int64_t>>;
// What to take out of a selection that is too heavy; empty when it fits.
Text overflow_hint(const Selection& selection, int64_t capacity_left);

}  // namespace TruckCargo
