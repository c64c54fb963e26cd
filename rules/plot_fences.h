// The styles a plot's owner can give its fence.
#pragma once

#include <span>
#include <string_view>

#include "base/id.h"
#include "base/text.h"

namespace PlotFenceCatalog {

struct Style {
    IdName id;
    int price = 0;
    std::string_view model;  // packaged path of one segment; "" for the classic fence, built from plain boxes
    float target_h = 1.35f;
    float target_span = 0.0f;
    std::string_view preview_id;    // the decor building that previews the style
    std::string_view corner_model;  // "" when the style has no corner piece
};

inline constexpr Id STYLE_DEFAULT = id("default");

std::span<const Style> all_styles();
// The style of that id, also under its old name; null for others. A plot without a style has STYLE_DEFAULT.
const Style* def(Id style_id);
int price(Id style_id);
Text label(const Style& style);

}  // namespace PlotFenceCatalog
