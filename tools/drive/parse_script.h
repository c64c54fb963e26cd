// A script as its commands, one a line.
#pragma once

#include <string>
#include <string_view>
#include <vector>

struct Command {
    int line = 0;
    std::string whole;
    std::vector<std::string> words;  // without quotes
    std::vector<bool> quoted;
    bool open_quote = false;  // one that nothing closes
};
std::vector<Command> parse_script(std::string_view text);
