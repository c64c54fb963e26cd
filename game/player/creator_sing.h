// The creator's dance: a figure dances, and its song is heard around it.
#pragma once

#include "base/function.h"
#include "engine/scene/node3d.h"

#include <string_view>

namespace CreatorSingFx {

constexpr float MAX_DIST = 28;  // metres; the song is not heard farther away

// "play" begins or goes on, "pause" holds both, anything else ends them. `body` carries the PlayerVisual.
// `on_finished` is called once, when the song comes to its end.
void apply(Node3D* body, std::string_view state, Callback<void()> on_finished = {});

}  // namespace CreatorSingFx
