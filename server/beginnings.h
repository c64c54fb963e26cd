// What new accounts begin with beside a newcomer's own things, so that every feature can be tried at once:
// ./serve --with gold=500,land,things; ServerOptions::with for towns in memory. A feature that needs more adds a row
// to the table in beginnings.cpp.
#pragma once

#include "server/town.h"

#include <string>
#include <string_view>

std::string trouble_with(std::string_view with);  // "" when every word of such a list is understood
void begin_with(Town& town, Account& newcomer);
std::string beginnings_help();
