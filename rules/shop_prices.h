// What things cost in the town's shops: windows show these prices, and the server takes them. Clothes, looks and
// vehicles have theirs in their own catalogs.
#pragma once

#include "rules/economy.h"

namespace ShopPrices {

constexpr int FUEL_LITRE = 14;

double event_mult(Id world_event);                  // on seeds, meals and the town's own goods
int64_t unit_price(Id item, const Market& market);  // gold for one; 0: no shop sells it
int unlock_level(Id item);                          // below it the shops do not sell it
bool is_delivered(Id item);                         // to one's plot, for shipping
constexpr int64_t ship_unit_cost(int64_t unit_price) { return unit_price > 0 ? (unit_price * 3 + 9) / 10 : 0; }

}  // namespace ShopPrices
