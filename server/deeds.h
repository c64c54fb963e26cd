// What players have done so far. It earns badges, moves the day's tasks on, and pays for the first time of some things.
#pragma once

#include "server/town.h"

// Call it after the deed was answered. The stat is the counter's name in the catalog of achievements.
void count_deed(Town& town, Visitor& who, std::string_view stat, int64_t qty = 1);
// For counters that stand at a value, such as the level.
void reach(Town& town, Visitor& who, std::string_view stat, int64_t value);

void begin_day(Town& town);                                  // everybody who is here gets the new day's tasks at midnight
void add_deeds(Town& town, Account& me, AnswerPatch& news);  // badges, title and tasks of a profile
