// The player's own order of the bag: which item lies in which slot. It belongs to this device, not to the account; an
// item that is used up keeps its place and comes back to it.
#pragma once

#include "records/plot.h"

#include <span>
#include <vector>

namespace InvLocalOrder {

std::vector<Id> load_ids();  // empty when there is none, or it cannot be read
void save_ids(std::span<const Id> ids);
// The order followed by what it lacks of `have`.
std::vector<Id> absorb(std::span<const Id> order, std::span<const Id> have);
// By the order, then what it does not know by its text.
std::vector<ItemLine> sort_entries(std::span<const ItemLine> entries, std::span<const Id> order);
std::vector<Id> swap_ids(std::span<const Id> order, Id a, Id b);

}  // namespace InvLocalOrder
