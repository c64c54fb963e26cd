// Light on the farms: at dusk the lamps go on, in the morning the night is paid for.
#pragma once

#include "server/profile.h"

void light_up(Town& town, Plot& plot);         // what stands there has changed
void turn_lights(Town& town, double seconds);  // what dusk and morning of the last seconds bring

// As answer_change, for whatever may give or take light.
void answer_lights(Town& town, Visitor& visitor, Plot& plot, const Op<Answer>& op);
