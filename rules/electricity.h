// Electricity of a plot: one station carries its lamps, and each night that they shine is paid for. Prices in gold.
#pragma once

#include "records/plot.h"

namespace Electricity {

inline constexpr int TOP_LEVEL = 8, UNITS_A_LEVEL = 10;
inline constexpr int MORNINGS_UNTIL_CUT = 3;  // with a debt
inline constexpr int64_t NIGHT_PRICE = 1;     // a unit

inline constexpr int64_t upgrade_price(int level) { return level * INT64_C(3000); }  // to the next one

int units_of(Id lamp);
int units_shining(const Property& plot);
// Why a lamp that is off cannot shine, as a sentence of the server; "" when it can.
const char* trouble(const Property& plot, Id lamp);

// Brings the plot's lamps and figures up to date: those shine that are switched on, and at night those that light
// themselves, the oldest first, as far as the station carries. Says whether a lamp went on or off.
bool light_up(Property& plot, bool night);

}  // namespace Electricity
