// Who comes in: passwords, and lines on which nobody says who he is.
#pragma once

#include "server/town.h"

void finish_thinking(Town& town);     // lets in those whose password was worked out meanwhile
void turn_out_strangers(Town& town);  // call it once a second
