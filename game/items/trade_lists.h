// The lists of a barter. Their rows stay as long as their items do, so that a button can be held while its number changes.
#pragma once

#include "engine/gui/containers.h"
#include "records/plot.h"

class TradeUI;

// What a side puts down. The own one has buttons that take things back in that window.
void show_offer(ColumnBox& list, const std::vector<ItemLine>& items, TradeUI* own = nullptr);
// What is left in the bag beside the offer, to be added to it.
void show_bag(ColumnBox& list, const std::vector<ItemLine>& bag, const std::vector<ItemLine>& offered, TradeUI& window);
