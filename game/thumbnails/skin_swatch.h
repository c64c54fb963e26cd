// The colours of skin and cloth as one sees them on a figure, for whoever lets a player choose them.
#pragma once

#include "rules/appearance.h"
#include "rules/clothes.h"

inline constexpr Color BARE_SKIN{0.93f, 0.73f, 0.57f};  // the figure's own texture, which the tones are multiplied with

inline Color skin_swatch(Id skin) { return BARE_SKIN * AppearanceCatalog::skin_color(skin); }

// Of a shirt or trousers; without a dye that of the garment, or of what everybody has.
inline Color cloth_swatch(Id tint, Id garment, Gender gender, bool shirt) {
    if (tint != id("none")) return AppearanceCatalog::cloth_tint(tint);
    if (const auto* worn = ClothingCatalog::get_def(garment)) return worn->color;
    if (gender == Gender::female) return shirt ? Color{0.97f, 0.95f, 0.87f} : Color{0.72f, 0.36f, 0.24f};
    return shirt ? Color{0.64f, 0.24f, 0.2f} : Color{0.21f, 0.35f, 0.45f};
}
