// What happens in town without being asked for.
#pragma once

#include "server/town.h"

void found_town(Town& town);                   // a new town gets its market
void wake_town(Town& town);                    // at each start: lived-in farms, and whoever plays by himself
void live_moment(Town& town, double seconds);  // figures that walk
void live_second(Town& town, double seconds);  // all slower things; after a pause, many seconds at once

void add_world(const Town& town, AnswerPatch& news);  // clock, hour, event
void tell_world(Town& town);
void begin_event(Town& town, Id event);  // in place of what goes on; none ends that
void change_market(Town& town, Id item, int64_t by);  // the town has so much more or less of a good
