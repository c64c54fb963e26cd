// What names and passwords must be like, and which terms players accept.
#pragma once

#include <cstddef>

namespace AccountRules {

constexpr size_t SHORTEST_NAME = 3, LONGEST_NAME = 20;  // letters
constexpr size_t SHORTEST_PASSWORD = 4, LONGEST_PASSWORD = 256, LONGEST_EMAIL = 120;
constexpr const char* TERMS_VERSION = "2026-07-16";

}  // namespace AccountRules
