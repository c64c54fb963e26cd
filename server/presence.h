// Where everybody is and what they do, as others see it.
#pragma once

#include "server/town.h"

void enter_world(Town& town, Visitor& visitor);
void leave_world(Town& town, Visitor& visitor);                   // others see the figure go; where it stood is kept
void tell_figure(Town& town, const Visitor& of, bool with_look);  // to all others
void tell_missed(Town& town);                                     // once a second: what was too much when it happened
void remember_place(Town& town, const Visitor& visitor);
