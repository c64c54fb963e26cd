// What the sources behind json.h share: numbers cut to what a field holds, the place of a field in its record.
#pragma once

#include "base/json.h"

#include <algorithm>
#include <cstddef>
#include <limits>

namespace json_inside {

inline int64_t cut(double v) {
    if (!(v > -9.2e18)) return std::numeric_limits<int64_t>::min();
    if (!(v < 9.2e18)) return std::numeric_limits<int64_t>::max();
    return static_cast<int64_t>(v);
}
inline int32_t cut32(int64_t v) { return static_cast<int32_t>(std::clamp<int64_t>(v, INT32_MIN, INT32_MAX)); }
inline uint32_t cut_u32(int64_t v) { return static_cast<uint32_t>(std::clamp<int64_t>(v, 0, UINT32_MAX)); }

inline void* inside(void* p, size_t offset) { return static_cast<std::byte*>(p) + offset; }
inline const void* inside(const void* p, size_t offset) { return static_cast<const std::byte*>(p) + offset; }

// Indented by so many tabs, its members by one more; below 0 all stands in one line.
void write_tree(std::string& out, const Json& json, int indent);

}  // namespace json_inside
