// What the pieces of the HUD share. They lie over any picture of the world, so their texts carry a dark rim, and
// they let the pointer through, except while one builds. Sizes are design pixels.
#pragma once

#include "game/ui_kit/uit.h"

namespace hud {

inline constexpr Color LIGHT{0.98f, 0.98f, 0.96f}, CREAM{0.96f, 0.9f, 0.72f}, STATUS{0.96f, 0.9f, 0.78f, 0.95f};

Label* add_text(Node& parent, float size, const Color& color = LIGHT, Text text = {});
Picture* add_icon(Node& parent, float size, ImagePtr image = {});
// A picture of the interface's chrome under all that the parent holds. False when there is none.
bool add_frame(Control& parent, const char* file_name);

}  // namespace hud
