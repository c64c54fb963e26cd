// Boxes of the HUD in the world, of toasts and of the lobby. One row a look; what is derived changes fields of another.
#include "game/ui_kit/uit.h"

namespace UIT {

// --- HUD ---

StyleBox hud_glass(float radius) {
    // At alpha 0.65 about a third of the world behind the box still shows through.
    return {.fill = {0.06f, 0.1f, 0.08f, 0.65f},
            .border = white(0.08f),
            .border_width = 1,
            .radius = radius,
            .shadow = black(0.4f),
            .shadow_size = 10,
            .shadow_offset = {0, 4},
            .margin = {10, 6}};
}
// Denser than hud_glass: alpha 0.85 lets only 15 percent through. No shadow offset is named, so
// the default of StyleBox applies.
StyleBox hud_glass_dark(float radius) {
    return {.fill = {0.04f, 0.06f, 0.05f, 0.85f},
            .border = C_HUD_ACCENT.with_alpha(0.15f),
            .border_width = 1,
            .radius = radius,
            .shadow = black(0.45f),
            .shadow_size = 12,
            .margin = {8, 5}};
}
// hud_pill and hud_hotbar_dock are this same box with a fixed radius, so a change of color, border
// or margin here reaches them too.
StyleBox hud_farm_panel(float radius) {
    return {.fill = {0.05f, 0.07f, 0.06f, 0.82f},
            .border = {0.92f, 0.78f, 0.42f, 0.55f},
            .border_width = 2,
            .radius = radius,
            .shadow = black(0.5f),
            .shadow_size = 14,
            .shadow_offset = {0, 4},
            .margin = {12, 8}};
}
// A radius of 999 is far beyond half the height of a chip and asks for fully round ends; the other
// pill shapes use the number in the same way.
StyleBox hud_farm_chip() {
    return {
        .fill = {0.04f, 0.06f, 0.05f, 0.75f}, .border = {0.85f, 0.7f, 0.35f, 0.4f}, .border_width = 1, .radius = 999, .margin = {10, 4}};
}
StyleBox hud_farm_wood_tray() {
    return {.fill = {0.22f, 0.14f, 0.07f, 0.94f},
            .border = {0.82f, 0.62f, 0.32f, 0.9f},
            .border_width = 2,
            .radius = 999,
            .shadow = black(0.35f),
            .shadow_size = 8,
            .shadow_offset = {0, 3},
            .margin = {12, 5}};
}
// The margin equals the border width of 3, so that the picture inside begins where the ring ends.
// Change the two together.
StyleBox hud_avatar_ring() {
    return {.fill = {0.08f, 0.06f, 0.04f}, .border = {0.88f, 0.68f, 0.28f}, .border_width = 3, .radius = 999, .margin = 3};
}
// All four margins are written out because the first and third differ, 8 against 14, which the
// two-value form cannot express.
StyleBox hud_farm_player_badge() {
    return {.fill = {0.04f, 0.05f, 0.05f, 0.92f},
            .border = {0.82f, 0.62f, 0.32f, 0.95f},
            .border_width = 3,
            .radius = 999,
            .shadow = black(0.5f),
            .shadow_size = 12,
            .shadow_offset = {0, 4},
            .margin = {8, 6, 14, 6}};
}
StyleBox hud_xp_bar_bg() { return {.fill = {0.02f, 0.03f, 0.03f, 0.9f}, .border = white(0.08f), .border_width = 1, .radius = 8}; }
// Its radius of 6 is a little less than the 8 of the background, as suits a bar lying inside it.
StyleBox hud_xp_bar_fill() { return {.fill = {0.98f, 0.78f, 0.28f}, .radius = 6}; }
StyleBox hud_pill() { return hud_farm_panel(999); }
StyleBox hud_hotbar_dock() { return hud_farm_panel(18); }

// The accent colors only the border, which has width on one side alone, so the toast carries a
// single stripe and no frame.
StyleBox toast_chip(const Color& accent) {
    return {.fill = {0.05f, 0.08f, 0.07f, 0.55f},
            .border = accent.with_alpha(0.5f),
            .border_width = {2, 0, 0, 0},
            .radius = 8,
            .shadow = black(0.16f),
            .shadow_size = 3,
            .shadow_offset = {0, 1},
            .margin = {10, 4, 12, 4}};
}
// Nearly opaque at 0.94 against 0.55 for toast_chip, framed on all four sides, and with each
// margin 4 larger.
StyleBox toast_chip_lobby(const Color& accent) {
    return {.fill = {0.04f, 0.07f, 0.06f, 0.94f},
            .border = accent.with_alpha(0.9f),
            .border_width = {3, 1, 1, 1},
            .radius = 10,
            .shadow = black(0.55f),
            .shadow_size = 12,
            .shadow_offset = {0, 3},
            .margin = {14, 8, 16, 8}};
}

// Both states share border width 2, radius 12 and margin 4, so moving the selection does not shift
// the icon. Keep them equal when changing either; the difference lies in the colors and in the
// gold shadow that acts as a glow.
StyleBox hud_hotbar_slot(bool selected) {
    if (selected)
        return {.fill = {0.08f, 0.12f, 0.09f, 0.9f},
                .border = {0.98f, 0.82f, 0.35f, 0.95f},
                .border_width = 2,
                .radius = 12,
                .shadow = {0.98f, 0.78f, 0.28f, 0.3f},
                .shadow_size = 8,
                .margin = 4};
    return {.fill = {0.02f, 0.04f, 0.03f, 0.72f}, .border = white(0.1f), .border_width = 2, .radius = 12, .margin = 4};
}
StyleBox hud_kbd() { return {.fill = white(0.1f), .radius = 4, .margin = {5, 2}}; }

// --- lobby ---

StyleBox lobby_glass(float radius) {
    return {.fill = black(0.42f),
            .border = white(0.1f),
            .border_width = 1,
            .radius = radius,
            .shadow = black(0.45f),
            .shadow_size = 16,
            .shadow_offset = {0, 8}};
}

// The margins follow the scale but the radius does not: at 0.88 they become 12 and 7 while the
// radius stays 16. The scale is read on each call, so a box made earlier has to be made again
// after a change.
StyleBox lobby_nav_active() {
    return {.fill = {0.86f, 0.69f, 0.54f, 0.95f},
            .border = {0.55f, 0.42f, 0.33f, 0.6f},
            .border_width = 1,
            .radius = 16,
            .shadow = {0.86f, 0.69f, 0.33f, 0.25f},
            .shadow_size = 12,
            .margin = {float(pxi(14)), float(pxi(8))}};
}
StyleBox lobby_nav_idle() {
    // Shared by the second and fourth sides; the first and third differ, 12 against 14 before
    // scaling.
    const float edge = float(pxi(8));
    return {.fill = {0.04f, 0.08f, 0.06f, 0.55f},
            .border = C_LOBBY_TAN.with_alpha(0.22f),
            .border_width = 1,
            .radius = 14,
            .margin = {float(pxi(12)), edge, float(pxi(14)), edge}};
}
// Starts from the idle box and replaces only its colors, so an entry keeps its size under the
// pointer.
StyleBox lobby_nav_hover() {
    StyleBox box = lobby_nav_idle();
    box.fill = {0.06f, 0.12f, 0.09f, 0.72f};
    box.border = C_LOBBY_TAN.with_alpha(0.45f);
    return box;
}
// Radius, border width and margin match lobby_nav_icon_idle, so an icon stays in place when its
// entry becomes active.
StyleBox lobby_nav_icon_active() {
    return {.fill = {0.08f, 0.06f, 0.04f, 0.35f},
            .border = C_LOBBY_BROWN.with_alpha(0.35f),
            .border_width = 1,
            .radius = float(pxi(10)),
            .margin = float(pxi(2))};
}
StyleBox lobby_nav_icon_idle() {
    return {.fill = black(0.45f),
            .border = C_LOBBY_TAN.with_alpha(0.28f),
            .border_width = 1,
            .radius = float(pxi(10)),
            .margin = float(pxi(2))};
}

// The border is 2 wide here and in lobby_server_idle, with the same margin, so choosing a server
// does not resize its row.
StyleBox lobby_server_selected() {
    return {.fill = {0.12f, 0.09f, 0.07f, 0.82f}, .border = C_LOBBY_TAN, .border_width = 2, .radius = 14, .margin = {14, 12}};
}
StyleBox lobby_server_idle() { return {.fill = black(0.28f), .border = white(0.06f), .border_width = 2, .radius = 14, .margin = {14, 12}}; }
// The border stays 1 at every scale the setter allows, since even 0.68 rounds up to 1; the margins
// do shrink.
StyleBox lobby_user_pill() {
    return {.fill = black(0.42f),
            .border = white(0.1f),
            .border_width = float(pxi(1)),
            .radius = 999,
            .margin = {float(pxi(14)), float(pxi(8))}};
}

// The hover box and lobby_primary_btn are copied from this one. Its border width and shadow pass
// on to both, while the primary button sets its own radius and margin.
StyleBox lobby_play_btn() {
    return {.fill = {0.82f, 0.64f, 0.46f},
            .border = {0.55f, 0.4f, 0.28f},
            .border_width = 1,
            .radius = 16,
            .shadow = {0.55f, 0.38f, 0.22f, 0.35f},
            .shadow_size = 10,
            .margin = {20, 16}};
}
StyleBox lobby_play_btn_hover() {
    StyleBox box = lobby_play_btn();
    box.fill = {0.92f, 0.74f, 0.52f};
    box.border = {0.65f, 0.48f, 0.32f};
    return box;
}
StyleBox lobby_primary_btn() {
    StyleBox box = lobby_play_btn();
    box.radius = 14;
    // The second value is 12 instead of the play button's 16, which makes for a lower button.
    box.margin = {20, 12};
    return box;
}
StyleBox lobby_primary_btn_hover() { return lobby_play_btn_hover(); }

StyleBox lobby_discord_btn() {
    return {.fill = C_LOBBY_DISCORD.with_alpha(0.9f), .border = white(0.08f), .border_width = 1, .radius = 12, .margin = {14, 10}};
}
StyleBox lobby_discord_btn_hover() {
    StyleBox box = lobby_discord_btn();
    box.fill = C_LOBBY_DISCORD;
    box.border = white(0.18f);
    return box;
}
// Built on the hover box, not the idle one, so the brighter border of 0.18 stays while the button
// is held down.
StyleBox lobby_discord_btn_pressed() {
    StyleBox box = lobby_discord_btn_hover();
    // Scaling the color by 0.85 darkens the full hover fill, so that the press can be seen.
    box.fill = C_LOBBY_DISCORD * 0.85f;
    return box;
}

}  // namespace UIT
