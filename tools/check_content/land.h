// The land: regions that meet, and plants that stand on dry, free ground.
#pragma once

#include <functional>
#include <string>

using TellFault = std::function<void(const std::string& where, const std::string& what)>;
// With `count` it also says how many plants of each model grow.
void check_land(bool count, const TellFault& fault);
