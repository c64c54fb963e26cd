// Where newcomers begin, and which plots are taken.
#pragma once

#include "server/town.h"

// Plots in the order in which people settle them: the nearest to the town first.
const std::vector<int>& slots_by_distance();
void block_water(Town& town);  // plots that lie in water belong to nobody
// Gives the first gold, and whatever else new accounts of this town begin with.
void welcome_newcomer(Town& town, Account& account);
// The nearest free plot becomes his, with some soil and trees, and he stands at its gate. nullptr: none is free.
Plot* settle_on_plot(Town& town, Account& account);
void take_land(Town& town, Account& account, Plot& plot);
void free_land(Town& town, Plot& plot);  // with all that stands on it
// A plot on which nothing was ever done is free again after a week. Whoever comes back to a settled town gets another.
void free_idle_land(Town& town);
void resettle(Town& town, Account& account);
// The world's position of a plot-local one, on its grass.
Vec3 on_plot(int slot, float x, float z);
