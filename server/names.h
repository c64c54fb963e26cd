// Which names players may take, and which are the same.
#pragma once

#include <string>
#include <string_view>

// The letters of the game's three languages, digits and a few signs: nobody can look like another by a letter that
// cannot be seen or told apart.
bool has_odd_letter(std::string_view name);
// The same for names that differ in accents and capital letters only.
std::string plain_name(std::string_view name);
