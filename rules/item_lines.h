// Lines of items: what a bag, a store, a vehicle or an order holds, each item once.
#pragma once

#include "base/text.h"
#include "records/plot.h"

#include <span>

int64_t item_qty(std::span<const ItemLine> lines, Id item);
// Below 0 it takes away. A line that is used up goes.
void add_items(std::vector<ItemLine>& lines, Id item, int64_t qty);
// "Apples ×2, Corn ×1 +3": so many are named, and how many more there are.
Text goods_text(std::span<const ItemLine> lines, size_t most_named = SIZE_MAX);
