// A town's options as people write them, for ./serve and ./drive: --seed N, --farms N, --players N, --settled, --with LIST.
#pragma once

#include "server/world.h"

// Takes one option and, where it has one, its value, and moves `at` behind them. "" or what is wrong.
std::string read_town_option(int count, const char* const* arguments, int& at, ServerOptions& to);

// The text as a whole number within these bounds; nullptr is none.
bool read_whole(const char* text, int64_t low, int64_t high, int64_t& to);
