// How running tires, in points of a hundred a second: the server counts it, the client shows it in between.
#pragma once

namespace VitalRules {

inline constexpr float SPRINT_TIRES = 100.0f / 60, REST_GIVES = 100.0f / 20;

}  // namespace VitalRules
