// What players have, and what their deeds earn them.
#pragma once

#include "server/town.h"

int64_t room_in_bag(const Account& who);
void give(Account& who, Id item, int64_t qty);
bool take_away(Account& who, Id item, int64_t qty);  // false, and nothing taken, when there is less

// May raise the level, which pays gold and is told at once.
void earn_xp(Visitor& who, int64_t xp);
