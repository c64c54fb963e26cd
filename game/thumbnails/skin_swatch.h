// The colour of a skin as one sees it on a figure, for whoever lets a player choose it.
#pragma once

#include "rules/appearance.h"

inline constexpr Color BARE_SKIN{0.93f, 0.73f, 0.57f};  // the figure's own texture, which the tones are multiplied with

inline Color skin_swatch(Id skin) { return BARE_SKIN * AppearanceCatalog::skin_color(skin); }
