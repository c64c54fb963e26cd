// What a plot costs, and how its owner may name it.
#pragma once

#include "base/text.h"
#include "records/plot.h"

#include <algorithm>

namespace LandRules {

constexpr int PRICE = 100;           // of a first plot
constexpr size_t LONGEST_NAME = 24;  // letters
constexpr int64_t RENAME_DAYS = 30, DAY_S = 24 * 3600;

constexpr int64_t rename_wait_s(int64_t name_changed_at, int64_t now) {
    return name_changed_at <= 0 ? 0 : std::max<int64_t>(0, name_changed_at + RENAME_DAYS * DAY_S - now);
}
constexpr int64_t whole_days(int64_t seconds) { return (seconds + DAY_S - 1) / DAY_S; }  // as players are told

// What a plot is called on signs, maps and in sentences.
inline Text label(const Property& plot, int slot_id) {
    const std::string name(trimmed(plot.display_name));
    return name.empty() ? Text("ui.plot.unnamed", {slot_id}) : Text::plain(name);
}

}  // namespace LandRules
