// What an account bought at the town's market. Whoever empties a shelf drives its price up; so the town buys nothing
// back for a day, in whose bag or store it may lie by then.
#pragma once

#include "server/town.h"

void remember_bought(Town& town, Account& who, Id item, int64_t qty);
int64_t sellable_qty(Town& town, const Account& who, Id item);  // of what is in the bag
int64_t sellable_qty(Town& town, const Account& who, Id item, int64_t at_hand);  // in a truck, say
// For gifts and trade: the goods change hands, and the memory goes along.
bool hand_on(Account& from, Account& to, Id item, int64_t qty);  // false, and nothing moved, when there is less
// What was eaten or used up needs no remembering. Called for every account before it is stored.
void forget_used_up(Town& town, Account& who);
