/*
 * Holds the fixed table of fence styles and answers lookups by id. Price goes through def, so an
 * old id resolves the same way for both, while label works from a style already found. The table
 * lives as long as the program, so spans and pointers into it stay valid.
 */
#include "rules/plot_fences.h"

#include <string>

namespace PlotFenceCatalog {
namespace {

// clang-format off
constexpr Style STYLES[] = {
    {"default", 0, "", 1.35f, 0.0f, "", ""},
    {"wood_01", 20000, "assets/models/farm/Props/Fence_01.glb", 1.35f, 2.4f, "building_decor_fence_01", ""},
    {"wood_02", 25000, "assets/models/farm/Props/Fence_02.glb", 1.35f, 2.4f, "building_decor_fence_02", ""},
    {"wood_white_01", 28000, "assets/models/farm/Props/Fence_white_01.glb", 1.35f, 2.4f, "building_decor_fence_white_01", ""},
    {"wood_white_02", 32000, "assets/models/farm/Props/Fence_white_02.glb", 1.35f, 2.4f, "building_decor_fence_white_02", ""},
    {"white_01", 35000, "assets/models/farm/Props/city/Fence_01.glb", 1.25f, 3.0f, "building_decor_cc_fence_01", ""},
    {"brown_01", 40000, "assets/models/farm/Props/city/Fence_03.glb", 1.25f, 3.0f, "building_decor_cc_fence_03", ""},
    {"plank_01", 45000, "assets/models/farm/Props/megapolis/Fence_01.glb", 1.45f, 2.5f, "building_decor_mp_fence_01", ""},
    {"plank_white_01", 50000, "assets/models/farm/Props/megapolis/Fence_04.glb", 1.45f, 2.5f, "building_decor_mp_fence_04", ""},
    {"plank_white_02", 55000, "assets/models/farm/Props/megapolis/Fence_05.glb", 1.45f, 2.5f, "building_decor_mp_fence_05", ""},
    {"plank_white_03", 60000, "assets/models/farm/Props/megapolis/Fence_06.glb", 1.45f, 2.5f, "building_decor_mp_fence_06", ""},
    {"stone_01", 55000, "assets/models/farm/Props/medieval/Fence_06.glb", 1.5f, 2.0f, "building_decor_md_fence_06", ""},
    {"pickets_01", 65000, "assets/models/farm/Props/tropical_city/Fence_straight.glb", 1.4f, 2.0f, "building_decor_tc_fence_05", "assets/models/farm/Props/tropical_city/Fence_corner.glb"},
    {"pickets_02", 62000, "assets/models/farm/Props/tropical_city/Fence_straight_02.glb", 1.4f, 2.0f, "building_decor_tc_fence_03", "assets/models/farm/Props/tropical_city/Fence_corner_02.glb"},
};
// clang-format on

const RegisterIds names(STYLES, &Style::id);

}  // namespace

std::span<const Style> all_styles() { return STYLES; }

// An old id is swapped before the search, so asking for wood_03 returns the style whose id is
// wood_02. Compare the returned style's id, not the one passed in, when matching against the
// table.
const Style* def(Id style_id) {
    if (style_id == id("wood_03")) style_id = id("wood_02");
    for (const Style& style : STYLES) {
        if (style.id == style_id) return &style;
    }
    return nullptr;
}

// An unknown id costs 0, just as the default style does; use def to tell the two apart.
int price(Id style_id) {
    const Style* style = def(style_id);
    return style ? style->price : 0;
}

// The key is built from the id, as in item.fence.stone_01.name, so a new style needs a text under
// that pattern.
Text label(const Style& style) { return Text(std::string("item.fence.").append(style.id.text).append(".name")); }

}  // namespace PlotFenceCatalog
