// Food and energy, in points of a hundred: the server counts them, the client shows them in between.
#pragma once

namespace VitalRules {

inline constexpr float SPRINT_TIRES = 100.0f / 60, REST_GIVES = 100.0f / 20;  // a second

// Most of a meal would be lost on him.
constexpr bool is_sated(float hunger, float stamina) { return hunger >= 95 && stamina >= 95; }

}  // namespace VitalRules
