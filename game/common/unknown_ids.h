// What other players send may name things that this game does not know. One line in the log for each such name,
// however often it comes, cut short and without control characters.
#pragma once

#include <string_view>

void warn_unknown(const char* what, std::string_view name);  // "[PlayerVisual] unknown tool: tool_shovel"
