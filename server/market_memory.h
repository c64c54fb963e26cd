// What the town's market remembers.
//
// What an account bought there. Whoever empties a shelf drives its price up; so the town buys nothing back for a day, in
// whose bag or store it may lie by then.
#pragma once

#include "server/town.h"

void remember_bought(Town& town, Account& who, Id item, int64_t qty);
int64_t sellable_qty(Town& town, const Account& who, Id item);                   // of what is in the bag
int64_t sellable_qty(Town& town, const Account& who, Id item, int64_t at_hand);  // in a truck, say
void tell_bought(Town& town, Visitor& visitor);
// For gifts and trade: the goods change hands, and the memory goes along.
bool hand_on(Account& from, Account& to, Id item, int64_t qty);  // false, and nothing moved, when there is less
// What was eaten or used up needs no remembering. Called for every account before it is stored.
void forget_used_up(Town& town, Account& who);

// What it held in the last minute, and so what it paid: to unload a truck takes half of that, and the price that was
// agreed holds. Called every second.
void remember_market(Town& town);
MarketStock market_stock(const Town& town);
int64_t load_gold(std::span<const ItemLine> load, const Market& market);
bool paid_of_late(const Town& town, std::span<const ItemLine> load, int64_t gold);
