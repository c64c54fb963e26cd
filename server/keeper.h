// What those who look after the town may do: clock, weather, gifts, and sending somebody out.
#pragma once

#include "server/town.h"

// Gives the right to these accounts, "ana,ben", and takes it from all others. A sentence when one is missing: the first
// stranger to register that name would get the town.
std::string set_keepers(Town& town, std::string_view names);
bool is_banned(const Town& town, const Account& who);
