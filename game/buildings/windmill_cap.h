// The sails of the windmill, a model of their own: where they sit on its tower, as a developer fitted them by eye.
#pragma once

#include "base/math.h"

#include <string_view>

namespace WindmillCap {

constexpr const char* PATH = "resources/buildings/windmill_cap_overrides.json";  // in the packaged data; may be absent
constexpr float SPIN_RAD_S = 1.6f;                                               // about their own -z

bool is_cap_path(std::string_view model_path);
Transform place();  // in the tower's model

}  // namespace WindmillCap
