// Looks in the colour of the open shop: each shop of the town is told apart at a glance.
#pragma once

#include "game/ui_kit/uit.h"

namespace ShopUiStyle {

inline constexpr float HELD = 0.4f;  // how much one sees of what does not answer until the guide's thing is bought
StyleBox item_card(const Color& accent, bool selected);
StyleBox accent_badge(const Color& accent);  // behind the shop's sign, and behind what one looks at
void apply_filter_tab(Button* tab, const Color& accent, bool active);
void apply_accent_btn(Button* button, const Color& accent);  // what the window is there for

}  // namespace ShopUiStyle
