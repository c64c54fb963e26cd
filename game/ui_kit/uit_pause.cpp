// Boxes of windows: the warm set in wood and gold, and the plain green one.
#include "game/ui_kit/uit.h"

namespace UIT {

// --- wood and gold ---

StyleBox pause_glass(float radius, float margin) {
    // Drawn wholly from colors, without a picture, which is why pause_menu_panel can fall back on
    // it.
    return {.fill = {0.08f, 0.07f, 0.05f, 0.92f},
            .border = {0.72f, 0.52f, 0.28f, 0.95f},
            .border_width = 3,
            .radius = radius,
            .shadow = black(0.65f),
            .shadow_size = 28,
            .shadow_offset = {0, 12},
            .margin = margin};
}
// Returns a usable box whether or not the picture was packed. The two outcomes differ in margin,
// {28, 24} with the picture and 12 without, so content should not count on an exact inset.
StyleBox pause_menu_panel() {
    std::optional<StyleBox> box = chrome_style("pause_panel_9.png", 48, {28, 24});
    if (!box) return pause_glass(20, 12);
    // Repeats the grain of the picture instead of stretching it on large windows. chrome_style
    // does not set this, so each textured box has to ask for it.
    box->tile_x = box->tile_y = true;
    return *box;
}
// Unlike pause_menu_panel it has no drawn substitute: without the picture the result is empty, and
// the caller must test it before use.
std::optional<StyleBox> pause_inset(const Color& modulate) {
    std::optional<StyleBox> box = chrome_style("pause_inset_9.png", 22, {14, 12});
    if (!box) return {};
    box->tile_x = box->tile_y = true;
    // Colors the picture itself, so one file can serve insets of several shades.
    box->tint = modulate;
    return box;
}
StyleBox pause_tab_shell() { return StyleBox::none(); }

// Carries no shadow, as it is meant to lie within another panel, and lets the caller match the
// radius.
StyleBox pause_inner_panel(float radius) {
    return {.fill = {0.04f, 0.05f, 0.04f, 0.72f},
            .border = {0.85f, 0.72f, 0.42f, 0.28f},
            .border_width = 1,
            .radius = radius,
            .margin = {14, 12}};
}
StyleBox pause_event_card(bool good) {
    // The flag changes only the border: gold for good, orange red otherwise. The colors are
    // spelled as Color(...) because a braced list cannot stand in a conditional expression.
    return {.fill = {0.12f, 0.08f, 0.05f, 0.94f},
            .border = good ? Color(0.78f, 0.62f, 0.32f, 0.7f) : Color(0.95f, 0.45f, 0.28f, 0.7f),
            .border_width = 1,
            .radius = 12,
            .shadow = black(0.35f),
            .shadow_size = 4,
            .shadow_offset = {0, 2},
            .margin = {12, 10}};
}
// Keeps the shadow, radius 12 and margins of the event card. Fill and border are both replaced, so
// the flag passed to that card leaves no trace here.
StyleBox pause_wood_card(float) {
    StyleBox box = pause_event_card(true);
    box.fill = {0.14f, 0.09f, 0.05f, 0.94f};
    box.border = {0.82f, 0.62f, 0.34f, 0.65f};
    return box;
}

StyleBox pause_resume_btn() {
    return {.fill = {0.58f, 0.4f, 0.18f, 0.96f},
            .border = {0.9f, 0.74f, 0.4f, 0.9f},
            .border_width = 2,
            .radius = 12,
            .shadow = black(0.35f),
            .shadow_size = 4,
            .shadow_offset = {0, 2},
            .margin = {16, 10}};
}
// Changes colors alone; border width 2 and the margins stay those of the resting button, so the
// label does not jump under the pointer. The other hover boxes here follow the same rule.
StyleBox pause_resume_btn_hover() {
    StyleBox box = pause_resume_btn();
    box.fill = {0.7f, 0.5f, 0.24f};
    box.border = {0.96f, 0.84f, 0.5f};
    return box;
}
StyleBox pause_secondary_btn() {
    return {.fill = {0.14f, 0.1f, 0.07f, 0.92f},
            .border = {0.78f, 0.58f, 0.3f, 0.5f},
            .border_width = 1,
            .radius = 12,
            .shadow = black(0.28f),
            .shadow_size = 4,
            .shadow_offset = {0, 2},
            .margin = {14, 10}};
}
// Besides being lighter it is more solid, with the fill going from 0.92 to 0.98 and the border
// from 0.5 to 0.75.
StyleBox pause_secondary_btn_hover() {
    StyleBox box = pause_secondary_btn();
    box.fill = {0.2f, 0.14f, 0.08f, 0.98f};
    box.border = {0.9f, 0.74f, 0.4f, 0.75f};
    return box;
}
// The shadow is a dark red instead of black, so the button seems to glow faintly in its own color.
StyleBox pause_quit_btn() {
    return {.fill = {0.28f, 0.1f, 0.12f, 0.92f},
            .border = {0.95f, 0.4f, 0.42f, 0.45f},
            .border_width = 1,
            .radius = 14,
            .shadow = {0.2f, 0.02f, 0.04f, 0.35f},
            .shadow_size = 5,
            .shadow_offset = {0, 2},
            .margin = {14, 11}};
}
StyleBox pause_quit_btn_hover() {
    StyleBox box = pause_quit_btn();
    box.fill = {0.4f, 0.14f, 0.16f, 0.98f};
    box.border = {1, 0.5f, 0.52f, 0.7f};
    return box;
}

// Also the base of friends_empty_box, which takes its radius, border width and margins from here.
StyleBox pause_hints_box() {
    return {
        .fill = {0.03f, 0.04f, 0.03f, 0.55f}, .border = {0.85f, 0.7f, 0.35f, 0.22f}, .border_width = 1, .radius = 12, .margin = {14, 10}};
}
StyleBox pause_card_header() {
    return {
        .fill = {0.38f, 0.24f, 0.1f, 0.96f}, .border = {0.88f, 0.68f, 0.32f, 0.85f}, .border_width = 1, .radius = 10, .margin = {10, 8}};
}
StyleBox pause_parchment() {
    return {
        .fill = {0.2f, 0.14f, 0.08f, 0.82f}, .border = {0.72f, 0.54f, 0.28f, 0.4f}, .border_width = 1, .radius = 10, .margin = {12, 10}};
}
StyleBox pause_gold_chip() {
    return {.fill = {0.42f, 0.28f, 0.1f, 0.95f}, .border = {0.92f, 0.74f, 0.36f, 0.9f}, .border_width = 1, .radius = 8, .margin = {10, 4}};
}
StyleBox pause_key_badge() {
    return {.fill = {0.2f, 0.13f, 0.07f, 0.95f}, .border = {0.82f, 0.62f, 0.32f, 0.85f}, .border_width = 1, .radius = 8, .margin = {10, 5}};
}
// Base of pause_ctrl_row_hover and friends_row_card; a change of radius or margin here moves the
// rows of both lists.
StyleBox pause_ctrl_row() {
    return {
        .fill = {0.05f, 0.06f, 0.05f, 0.45f}, .border = {0.75f, 0.58f, 0.3f, 0.18f}, .border_width = 1, .radius = 10, .margin = {10, 7}};
}
StyleBox pause_ctrl_row_hover() {
    StyleBox box = pause_ctrl_row();
    box.fill = {0.08f, 0.1f, 0.07f, 0.65f};
    // The border turns from gold to the HUD accent, so the hovered row stands out by hue as well
    // as by brightness.
    box.border = C_HUD_ACCENT.with_alpha(0.35f);
    return box;
}

// The shadow offset is negative, against the positive ones of the other windows, so the shadow
// falls on the opposite side. The second border side is the thicker one, 2 against 1.
StyleBox build_glass_bar(float radius, float margin) {
    return {.fill = {0.04f, 0.09f, 0.07f, 0.82f},
            .border = C_HUD_GOLD.with_alpha(0.28f),
            .border_width = {1, 2, 1, 1},
            .radius = radius,
            .shadow = black(0.55f),
            .shadow_size = 28,
            .shadow_offset = {0, -8},
            .margin = margin};
}
// Radius and margin are the same in both states. The active tab is told by its colors and by a
// first border side of 3 instead of 1.
StyleBox build_tab_btn(bool active) {
    if (active)
        return {.fill = C_HUD_ACCENT.with_alpha(0.22f),
                .border = C_HUD_GOLD.with_alpha(0.75f),
                .border_width = {3, 1, 1, 1},
                .radius = 12,
                .margin = {10, 8}};
    return {.fill = white(0.04f), .border = white(0.08f), .border_width = 1, .radius = 12, .margin = {10, 8}};
}
// Selection is tested before ownership, so a selected slot looks the same whether it is owned or
// not. All three looks share radius 14 and margin 6, which keeps the catalog grid even.
StyleBox build_catalog_slot(bool selected, bool owned) {
    if (selected)
        return {.fill = {0.14f, 0.28f, 0.18f, 0.95f},
                .border = C_HUD_GOLD,
                .border_width = 2,
                .radius = 14,
                .shadow = C_HUD_GOLD.with_alpha(0.35f),
                .shadow_size = 8,
                .margin = 6};
    if (owned)
        return {.fill = {0.1f, 0.16f, 0.13f, 0.9f}, .border = C_HUD_ACCENT.with_alpha(0.35f), .border_width = 1, .radius = 14, .margin = 6};
    // Neither selected nor owned: a thinner fill of 0.75 and a colorless border make the slot
    // recede beside an owned one at 0.9.
    return {.fill = {0.08f, 0.1f, 0.09f, 0.75f}, .border = white(0.1f), .border_width = 1, .radius = 14, .margin = 6};
}

StyleBox friends_badge(bool accent) {
    // Without the accent, fill and border are the same white at 0.1, so the edge barely shows.
    return {.fill = accent ? C_HUD_ACCENT.with_alpha(0.2f) : white(0.1f),
            .border = accent ? C_HUD_ACCENT.with_alpha(0.3f) : white(0.1f),
            .border_width = 1,
            .radius = 999,
            .margin = {8, 2}};
}
StyleBox friends_empty_box() {
    StyleBox box = pause_hints_box();
    box.fill = black(0.2f);
    box.border = white(0.08f);
    return box;
}
// Only the fill is replaced; the faint gold border of pause_ctrl_row remains.
StyleBox friends_row_card() {
    StyleBox box = pause_ctrl_row();
    box.fill = black(0.3f);
    return box;
}
StyleBox friends_icon_btn(bool, bool danger) {
    // Fill and border come from this one color at 0.2 and 0.3, so a new kind of button needs only
    // another base color.
    const Color color = danger ? Color(0.9f, 0.3f, 0.35f) : C_HUD_ACCENT;
    return {.fill = color.with_alpha(0.2f), .border = color.with_alpha(0.3f), .border_width = 1, .radius = 8, .margin = 4};
}
// add_close_button starts from this box too, but sets the margin to 0 for its small square.
StyleBox friends_close_btn() { return {.fill = black(0.3f), .border = white(0.05f), .border_width = 1, .radius = 10, .margin = 6}; }

StyleBox loading_card() {
    return {.fill = {0.03f, 0.06f, 0.04f, 0.88f},
            .border = C_LOBBY_GOLD.with_alpha(0.28f),
            .border_width = 1,
            .radius = 28,
            .shadow = black(0.55f),
            .shadow_size = 28,
            .shadow_offset = {0, 14},
            .margin = {36, 30}};
}
// Fill and border are the same gold at low strength, and 999 makes a square box round.
StyleBox loading_logo_glow() {
    return {.fill = C_LOBBY_GOLD.with_alpha(0.14f), .border = C_LOBBY_GOLD.with_alpha(0.22f), .border_width = 1, .radius = 999};
}
// Used as a pair with loading_bar_fill by TimedBar. Both have radius 999, so the ends of the
// moving part match those of the track.
StyleBox loading_bar_track() { return {.fill = black(0.35f), .border = white(0.06f), .border_width = 1, .radius = 999}; }
StyleBox loading_bar_fill() {
    return {.fill = {0.55f, 0.88f, 0.42f}, .border = C_LOBBY_GOLD.with_alpha(0.45f), .border_width = 1, .radius = 999};
}

// --- green ---

StyleBox card(float radius, float margin) {
    // A margin of 0 or less is passed on as -1, so it never reaches StyleBox as 0: card(12, 0) and
    // card(12, -5) give the same box.
    return {.fill = C_CARD,
            .border = C_BORDER,
            .border_width = 1,
            .radius = radius,
            .shadow = black(0.32f),
            .shadow_size = 12,
            .shadow_offset = {0, 6},
            .margin = margin > 0 ? margin : -1};
}
// Names no radius or shadow and leaves both at their defaults; the fourth border side is 2 wide,
// the others 1.
StyleBox hud_bar() { return {.fill = C_HUD, .border = C_HUD_BORDER, .border_width = {1, 1, 1, 2}}; }
StyleBox hint_bar() {
    return {
        .fill = {0.05f, 0.08f, 0.06f, 0.78f}, .border = {0.25f, 0.48f, 0.32f, 0.4f}, .border_width = 1, .radius = 12, .margin = {16, 8}};
}
StyleBox badge() {
    return {
        .fill = {0.12f, 0.16f, 0.14f, 0.92f}, .border = {0.25f, 0.45f, 0.32f, 0.5f}, .border_width = 1, .radius = 999, .margin = {10, 4}};
}
// Selection widens the border from 1 to 2, while margin 6 and radius 12 stay the same in both
// states.
StyleBox slot_btn(bool selected) {
    if (selected) return {.fill = {0.18f, 0.32f, 0.22f}, .border = C_ACCENT, .border_width = 2, .radius = 12, .margin = 6};
    return {.fill = {0.14f, 0.19f, 0.16f}, .border = C_FIELD_BORDER, .border_width = 1, .radius = 12, .margin = 6};
}

StyleBox btn_secondary() {
    return {.fill = {0.14f, 0.2f, 0.17f}, .border = C_FIELD_BORDER, .border_width = 1, .radius = 10, .margin = {14, 10}};
}
StyleBox btn_secondary_hover() {
    StyleBox box = btn_secondary();
    box.fill = {0.18f, 0.26f, 0.21f};
    return box;
}
// The shadow is green and has no offset named here, so it reads as a glow around the accent fill
// rather than as depth.
StyleBox btn_primary() {
    return {.fill = C_ACCENT,
            .border = {0.28f, 0.72f, 0.45f},
            .border_width = 1,
            .radius = 10,
            .shadow = {0.1f, 0.4f, 0.2f, 0.3f},
            .shadow_size = 6,
            .margin = {16, 10}};
}
StyleBox btn_primary_hover() {
    StyleBox box = btn_primary();
    box.fill = C_ACCENT_HOVER;
    return box;
}
// Half transparent, so it takes on the tone of the panel under it.
StyleBox btn_ghost() {
    return {.fill = {0.1f, 0.14f, 0.12f, 0.5f}, .border = {0.3f, 0.5f, 0.36f, 0.35f}, .border_width = 1, .radius = 10, .margin = {12, 8}};
}

// The same scheme as slot_btn with a tighter radius of 8; margin 6 is common to both states.
StyleBox inv_slot(bool selected) {
    if (selected) return {.fill = {0.14f, 0.24f, 0.16f}, .border = C_ACCENT, .border_width = 2, .radius = 8, .margin = 6};
    return {.fill = {0.09f, 0.12f, 0.1f}, .border = {0.22f, 0.34f, 0.26f, 0.55f}, .border_width = 1, .radius = 8, .margin = 6};
}
// Begins with a plain box, recolors it if the rarity has a row, and applies selection last. An
// empty or unknown rarity keeps the plain look, which ItemSlot relies on when it starts with "".
StyleBox inv_rarity_slot(std::string_view rarity, bool selected) {
    struct Rarity {
        const char* name;
        Color color;
        // Alphas laid over the row's color, not widths.
        float fill, border;
    };
    // Strength grows with rarity: the fill goes 0.1, 0.12, 0.15 and the border 0.4, 0.5, 0.6.
    static constexpr Rarity RARITIES[] = {
        {"uncommon", C_HUD_ACCENT, 0.1f, 0.4f}, {"rare", {0.38f, 0.65f, 0.98f}, 0.12f, 0.5f}, {"epic", {0.75f, 0.52f, 0.98f}, 0.15f, 0.6f}};
    StyleBox box{.fill = {0.04f, 0.06f, 0.05f, 0.65f}, .border = white(0.1f), .border_width = 1, .radius = 12, .margin = 4};
    for (const Rarity& row : RARITIES)
        if (rarity == row.name) {
            box.fill = row.color.with_alpha(row.fill);
            box.border = row.color.with_alpha(row.border);
        }
    // Has to follow the loop, or the rarity would paint over the white border. The fill is left
    // alone, so a selected "rare" slot keeps its blue at 0.12 inside a white edge 2 wide.
    if (selected) {
        box.border = white();
        box.border_width = 2;
    }
    return box;
}
// TabRow uses this for the resting look and again as the start of its hover look.
StyleBox inv_filter_tab(bool active) {
    return {.fill = active ? C_HUD_ACCENT.with_alpha(0.2f) : black(0.2f),
            .border = active ? C_HUD_ACCENT.with_alpha(0.5f) : white(0.05f),
            .border_width = 1,
            .radius = 10,
            .margin = {10, 5}};
}
// Only the first side has a border, which draws a dividing line instead of a frame.
StyleBox inv_inspector_panel() { return {.fill = {0.05f, 0.07f, 0.06f, 0.96f}, .border = white(0.06f), .border_width = {1, 0, 0, 0}}; }
StyleBox inv_row() {
    return {.fill = {0.11f, 0.15f, 0.13f}, .border = {0.22f, 0.36f, 0.26f, 0.45f}, .border_width = 1, .radius = 8, .margin = {12, 8}};
}
// Almost opaque at 0.95, so text on it does not mix with what lies behind.
StyleBox dock_panel() {
    return {.fill = {0.08f, 0.11f, 0.09f, 0.95f}, .border = C_BORDER, .border_width = 1, .radius = 10, .margin = {12, 10}};
}

}  // namespace UIT
