// UIT: the house style. Every window, panel and piece of the HUD takes its colours, sizes, style boxes and the look
// of its controls from here, and from nowhere else.
//
//   panel->set_box(UIT::pause_glass(24));
//   UIT::apply_label(rows->add<Label>("ui.shop.title"), false, 18);
//   auto* buy = UIT::apply_btn(rows->add<Button>("ui.shop.buy"), true);      // gives back what it styled
//
// Boxes are plain values: take one and change a field. Sizes are design pixels that go through pxi() and px(); they
// are baked in when a control is styled, so a change of scale shows in what is built afterwards.
// What is made of several controls (icon rows, close buttons, chips) is in widgets.h; pictures are in icon_catalog.h.
#pragma once

#include "base/id.h"
#include "engine/gui/choices.h"
#include "engine/gui/containers.h"
#include "engine/gui/gui_layer.h"
#include "engine/gui/shapes.h"
#include "engine/gui/text_controls.h"
#include "engine/gui/text_field.h"

#include <string>
#include <string_view>

class ModelInstance;

namespace UIT {

// --- colours ---
inline constexpr Color C_TEXT{0.92f, 0.96f, 0.93f}, C_MUTED{0.62f, 0.72f, 0.66f}, C_ACCENT{0.35f, 0.82f, 0.52f},
    C_ACCENT_HOVER{0.42f, 0.92f, 0.58f}, C_CARD{0.1f, 0.14f, 0.12f, 0.94f}, C_BORDER{0.28f, 0.62f, 0.42f, 0.45f},
    C_FIELD{0.06f, 0.09f, 0.08f}, C_FIELD_BORDER{0.22f, 0.38f, 0.28f}, C_HUD{0.06f, 0.09f, 0.08f, 0.82f},
    C_HUD_BORDER{0.22f, 0.42f, 0.3f, 0.55f}, C_DANGER{0.72f, 0.28f, 0.28f}, C_GOLD{0.95f, 0.82f, 0.35f},
    C_WARN = C_GOLD, C_ONLINE{0.45f, 0.95f, 0.58f}, C_LOBBY_CREAM{0.96f, 0.94f, 0.83f}, C_LOBBY_GOLD{0.96f, 0.69f, 0.33f},
    C_LOBBY_TAN{0.86f, 0.69f, 0.54f}, C_LOBBY_BROWN{0.55f, 0.38f, 0.27f}, C_LOBBY_MUTED{0.53f, 0.66f, 0.58f},
    C_LOBBY_DISCORD{0.345f, 0.396f, 0.949f}, C_HUD_ACCENT{0.36f, 0.95f, 0.59f}, C_HUD_WARN{0.94f, 0.27f, 0.27f},
    C_HUD_GOLD{0.98f, 0.75f, 0.14f};
constexpr Color black(float alpha) { return {0, 0, 0, alpha}; }
constexpr Color white(float alpha = 1) { return {1, 1, 1, alpha}; }

// --- sizes ---
void set_ui_scale(float scale);  // kept within 0.68 to 0.88; 1 before the first call
float ui_scale();
float px(float design);
int pxi(float design);  // on whole pixels
// What stands over the world is read at a glance, with the eye elsewhere: it is drawn larger than a window's content.
// Not so where the whole screen is as small as a hand. For fingers, letters and buttons have a least size there.
enum class ScreenKind : uint8_t { wide, touched, small };
void set_screen_kind(ScreenKind kind);
bool small_screen();
bool touched_screen();  // a small one, too
// A phone on its side has little height: what else stands below each other has to stand side by side.
bool phone_lies(Vec2 screen);
bool phone_upright(Vec2 screen);
float hud_size();
inline float hud_px(float design) { return px(design * hud_size()); }
inline int hud_pxi(float design) { return pxi(design * hud_size()); }

// --- pictures; nullptr and "" where there is none ---
inline constexpr const char* CHROME_DIR = "assets/ui/chrome/";
ImagePtr chrome_texture(std::string_view file_name);
std::optional<StyleBox> chrome_style(std::string_view file_name, const Sides& slices, const Sides& margin = {10, 6});
std::optional<StyleBox> chrome_fill(std::string_view file_name, const Sides& margin = {20, 14, 20, 10});
std::optional<StyleBox> pause_pill_fill(std::string_view file_name);
ImagePtr item_icon_texture(Id item);
ImagePtr hud_icon_texture(std::string_view key);
ImagePtr world_icon_texture(std::string_view id);
std::string hud_sym(std::string_view key);  // "" when there is a picture, else a few letters in its place
std::string item_icon(Id item);             // the same for items
Text item_label(Id item);                   // the item's name
bool use_text_icons();

// --- the world outside ---
void exit_game(SceneTree& tree);  // says goodbye to the server and ends the program
// False for anything but a secure web address; a developer run may also open pages of this computer.
bool open_external_url(const std::string& address, bool developer_run = false);
inline constexpr uint32_t VIS_LAYER_WORLD_PROMPT = 1u << 19;
void apply_world_prompt_layer(ModelInstance* prompt);  // seen by the player's camera, not by the map's; what people say keeps off it

// --- boxes: HUD and toasts ---
StyleBox hud_glass(float radius = 16);
StyleBox hud_glass_dark(float radius = 16);
StyleBox hud_farm_panel(float radius = 14);
StyleBox hud_farm_chip();
StyleBox hud_farm_wood_tray();
StyleBox hud_avatar_ring();
StyleBox hud_farm_player_badge();
StyleBox hud_xp_bar_bg();
StyleBox hud_xp_bar_fill();
StyleBox hud_pill();
StyleBox hud_hotbar_dock();
StyleBox toast_chip(const Color& accent);
StyleBox toast_chip_lobby(const Color& accent);
StyleBox hud_hotbar_slot(bool selected = false);
StyleBox hud_kbd();

// --- boxes: lobby ---
StyleBox lobby_glass(float radius = 24);
StyleBox lobby_nav_active();
StyleBox lobby_nav_idle();
StyleBox lobby_nav_hover();
StyleBox lobby_server_selected();
StyleBox lobby_server_idle();
StyleBox lobby_play_btn();
StyleBox lobby_play_btn_hover();
StyleBox lobby_primary_btn();
StyleBox lobby_primary_btn_hover();
StyleBox lobby_discord_btn();
StyleBox lobby_discord_btn_hover();
StyleBox lobby_discord_btn_pressed();
StyleBox lobby_user_pill();
StyleBox lobby_nav_icon_active();
StyleBox lobby_nav_icon_idle();

// --- boxes: windows in wood and gold ---
StyleBox pause_glass(float radius = 32, float margin = 20);  // the frame of most windows
StyleBox pause_menu_panel();
StyleBox pause_inner_panel(float radius = 16);
std::optional<StyleBox> pause_inset(const Color& modulate = {});
StyleBox pause_tab_shell();
StyleBox pause_event_card(bool good = true);
StyleBox pause_wood_card(float radius = 16);  // its corners do not follow the radius
StyleBox pause_resume_btn();
StyleBox pause_resume_btn_hover();
StyleBox pause_secondary_btn();
StyleBox pause_secondary_btn_hover();
StyleBox pause_quit_btn();
StyleBox pause_quit_btn_hover();
StyleBox pause_hints_box();
StyleBox pause_card_header();
StyleBox pause_parchment();
StyleBox pause_gold_chip();
StyleBox pause_key_badge();
StyleBox pause_ctrl_row();
StyleBox pause_ctrl_row_hover();
StyleBox build_glass_bar(float radius = 22, float margin = 14);
StyleBox build_tab_btn(bool active);
StyleBox build_catalog_slot(bool selected = false, bool owned = true);
StyleBox friends_badge(bool accent = true);
StyleBox friends_empty_box();
StyleBox friends_row_card();
StyleBox friends_icon_btn(bool accent = true, bool danger = false);
StyleBox friends_close_btn();
StyleBox loading_card();
StyleBox loading_logo_glow();
StyleBox loading_bar_track();
StyleBox loading_bar_fill();

// --- boxes: green set ---
StyleBox card(float radius = 16, float margin = 0);
StyleBox hud_bar();
StyleBox hint_bar();
StyleBox badge();
StyleBox slot_btn(bool selected = false);
StyleBox btn_secondary();
StyleBox btn_secondary_hover();
StyleBox btn_primary();
StyleBox btn_primary_hover();
StyleBox btn_ghost();
StyleBox inv_slot(bool selected = false);
StyleBox inv_rarity_slot(std::string_view rarity, bool selected = false);
StyleBox inv_filter_tab(bool active);
StyleBox inv_inspector_panel();
StyleBox inv_row();
StyleBox dock_panel();

// --- looks of whole controls; each gives back its control. nullptr is passed over ---
Button* apply_btn(Button* button, bool primary = false);
Button* apply_pause_resume(Button* button);  // gold: the main one of a window
Button* apply_pause_secondary(Button* button);
Button* apply_pause_quit(Button* button);  // red
Button* apply_pause_tab(Button* button, bool active);
Button* apply_lobby_play_btn(Button* button);
Button* apply_lobby_primary(Button* button);
Button* apply_lobby_discord(Button* button);
Button* apply_lobby_nav(Button* button, bool active);
Panel* apply_lobby_nav_panel(Panel* panel, bool active);
Panel* apply_lobby_nav_icon_badge(Panel* badge, bool active);
TextField* apply_field(TextField* field);
TextField* apply_hud_field(TextField* field);
DropDown* apply_option(DropDown* list);
ListBox* apply_list(ListBox* list);
ScrollBox* apply_v_scroll(ScrollBox* area, const Color& accent = {0, 0, 0, 0});
ScrollBox* apply_h_scroll(ScrollBox* area);
template <class T>  // Label, RichText
T* apply_label(T* label, bool muted = false, float size = 14) {
    if (!label) return label;
    label->set_text_color(muted ? C_MUTED : C_TEXT);
    label->set_font_size(static_cast<float>(pxi(size)));
    return label;
}
template <class T> T* apply_hud_label(T* label, bool muted = false, float size = 15) {
    return apply_label(label, muted, size * hud_size());
}
std::unique_ptr<Label> section_label(Text text);
ColorRect* add_backdrop(GuiLayer& layer);  // dims what lies behind the layer's window and takes its clicks

}  // namespace UIT
