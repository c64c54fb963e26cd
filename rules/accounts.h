// What names, passwords and addresses must be like, and which terms players accept.
#pragma once

#include <cstddef>
#include <string_view>

namespace AccountRules {

constexpr size_t SHORTEST_NAME = 3, LONGEST_NAME = 20;  // letters
constexpr size_t SHORTEST_PASSWORD = 4, LONGEST_PASSWORD = 256, LONGEST_EMAIL = 120;
constexpr const char* TERMS_VERSION = "2026-07-16";

// "x@y.z": a sign before the at, one between it and the last point, one behind that, no blank and nothing unseen.
bool looks_like_email(std::string_view email);

}  // namespace AccountRules
