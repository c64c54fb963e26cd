// The mines as everybody finds them: what was dug out of the hills stays so, and broken boulders come back after a minute.
#pragma once

#include "server/requests.h"

void tell_caves(const Town& town, Visitor& who);  // to whoever signs in
void bring_boulders_back(Town& town);             // those whose time has come
