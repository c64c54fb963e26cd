// A whole number as people type it, its thousands apart or not, in whichever language: "1500", "1.500", "1,500", "1 500".
// One too large becomes the largest there is.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

std::optional<int64_t> typed_number(std::string_view text);
