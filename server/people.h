// Simulated players: they walk, look after their farms and chat. Others cannot tell them from people who play.
#pragma once

#include "server/town.h"

void wake_people(Town& town, int count);
void walk_people(Town& town, double seconds);
