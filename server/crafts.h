// Fires under cooking pots burn down to embers, and out; mills begin to grind.
#pragma once

#include "server/town.h"

void tend_crafts(Town& town);
