// The guide who leads newcomers from the square to their first sale: one step after the other, each from the table in
// guide.cpp. Nothing but the step is kept. What it asks for is read anew from what the player has and has done, so that
// he may do it in any order, and whoever has lost what he needs is sent back to where it comes from.
#pragma once

#include "server/town.h"

void meet_guide(Town& town, Account& newcomer);
void leave_guide(Town& town, Account& who);  // he knows it all already
Quest guide_quest(Town& town, const Account& who);  // as his client shows it; completed for whoever needs no guide
// After each request. Tells what is next when that has changed, and helps out whose purse is too light for it.
void guide_on(Town& town, Visitor& who);
