// Lines of items: what a bag, a store, a vehicle or an order holds, each item once.
#pragma once

#include "records/plot.h"

#include <span>

int64_t item_qty(std::span<const ItemLine> lines, Id item);
// Below 0 it takes away. A line that is used up goes.
void add_items(std::vector<ItemLine>& lines, Id item, int64_t qty);
