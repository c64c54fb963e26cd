/*
 * Shows at most two units and rounds down: 3725 seconds give "1h 02m", and negative ones count as
 * 0.
 */
#include "base/duration.h"

#include <algorithm>
#include <cstdio>

std::string duration_text(int64_t seconds) {
    const auto r = static_cast<long long>(std::max<int64_t>(0, seconds));
    char text[48];
    if (r < 60) std::snprintf(text, sizeof text, "%llds", r);
    else if (r < 3600) std::snprintf(text, sizeof text, "%lldm %02llds", r / 60, r % 60);
    else std::snprintf(text, sizeof text, "%lldh %02lldm", r / 3600, r / 60 % 60);
    return text;
}
