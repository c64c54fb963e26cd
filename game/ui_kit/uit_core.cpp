/*
 * Holds the scale and screen kind that the kit sizes itself by, finds packaged pictures for boxes
 * and icons, and gives short letters where a picture is lacking. Scale and kind are shared state
 * read at the moment of a call, so a size already computed with px or pxi does not follow a later
 * change. The picture helpers pass absence on as a null pointer or an empty optional and leave the
 * fallback to the caller. Ending the game closes the connection before the page is left, and
 * outside addresses are checked before they are opened.
 */
#include "game/common/session_service.h"
#include "game/ui_kit/icon_catalog.h"
#include "game/ui_kit/outside.h"
#include "game/ui_kit/uit.h"
#include "net/websocket.h"

#include "engine/gui/default_look.h"
#include "engine/input/input.h"
#include "engine/render/model_instance.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "session/connection.h"

// Where the browser goes when the game ends, as the list in the root's CMakeLists.txt sets it; without an address
// the page stays and says how to come back.
#ifndef TILLBROOK_HOME_PAGE
#define TILLBROOK_HOME_PAGE ""
#endif

namespace UIT {
namespace {

// Sizes come out unscaled until set_ui_scale is first called; 1 lies above the 0.88 the setter
// allows, so that call shrinks whatever is computed after it.
float g_ui_scale = 1;
ScreenKind g_screen = ScreenKind::wide;

// One row of a lookup table. Both pointers refer to string literals, so letters handed out stay
// valid for the whole run.
struct Letters {
    const char *key, *letters;
};
constexpr Letters HUD_LETTERS[] = {{"gold", "$"},  {"bag", "M"},    {"star", "*"}, {"market", "Tienda"},
                                   {"box", "Alm"}, {"car", "Auto"}, {"fuel", "L"}, {"lock", "Nv"}};

// clang-format off
constexpr Letters ITEM_LETTERS[] = {
    {"seed_wheat", "Tr"}, {"crop_wheat", "Tr"}, {"seed_tree", "Ar"}, {"tool_axe", "Hx"}, {"tool_hammer", "Mt"},
    {"product_butter", "Mt"}, {"tool_pickaxe", "Pi"}, {"item_stone", "Pi"}, {"tile_floor", "Pi"}, {"item_wood", "Md"},
    {"item_salt", "Sa"}, {"crop_apple", "Ma"}, {"seed_apple", "Ma"}, {"crop_banana", "Pl"}, {"seed_banana", "Pl"},
    {"crop_coconut", "Co"}, {"seed_coconut", "Co"}, {"dish_lamb_roast", "Co"}, {"building_barn_l1", "Co"},
    {"building_barn_l2", "Co"}, {"crop_potato", "Pa"}, {"tile_wall", "Pa"}, {"crop_grape", "Uv"}, {"crop_corn", "Mz"},
    {"crop_tomato", "To"}, {"product_bacon", "To"}, {"crop_watermelon", "Pt"}, {"seed_achiote", "Ac"},
    {"crop_achiote", "Ac"}, {"seed_sunflower", "Gi"}, {"crop_sunflower", "Gi"}, {"dish_sunflower_oil", "Ag"},
    {"dish_roasted_sunflower", "St"}, {"dish_meat_stew", "Gs"}, {"product_fuel", "Gs"}, {"dish_roast_chicken", "Po"},
    {"dish_pork_steak", "Ch"}, {"tile_soil", "So"}, {"animal_cow", "Va"}, {"animal_hen", "Ga"}, {"building_coop_l1", "Ga"},
    {"animal_pig", "Ce"}, {"animal_sheep", "Ov"}, {"product_yarn", "Ov"}, {"product_milk", "Le"}, {"product_egg", "Hu"},
    {"product_wool", "La"}, {"craft_scarf", "Bu"}, {"product_beef", "Cr"}, {"product_chicken", "Cp"}, {"product_pork", "Cc"},
    {"product_lamb", "Cd"}, {"product_flour", "Ha"}, {"product_cheese_white", "Qb"}, {"product_cheese_yellow", "Qg"},
    {"product_cheese_herb", "Qh"}, {"product_cheese_spicy", "Qp"}, {"product_yogurt", "Yn"},
    {"product_yogurt_strawberry", "Yf"}, {"product_yogurt_banana", "Yb"}, {"product_yogurt_mango", "Ym"},
    {"product_yogurt_grape", "Yu"}, {"building_storage_l1", "Al"}, {"building_storage_l2", "Al"}, {"building_silo_l1", "Si"},
    {"building_greenhouse_l1", "In"}, {"building_windmill_l1", "Mo"},
};
// clang-format on

// The first that the id begins with.
// clang-format off
constexpr Letters ITEM_STARTS[] = {
    {"shirt", "Cm"}, {"pants", "Pn"}, {"shoes", "Zt"}, {"building_tropical_stairs", "Es"}, {"building_wood_stairs", "Em"},
    {"building_stone_stairs", "Ep"}, {"building_tropical_floor", "Pi"}, {"building_tropical_roof", "Te"},
    {"building_tropical", "Ca"}, {"building_", "Ed"},
};
// clang-format on

template <class Rows> const char* letters_of(const Rows& rows, std::string_view key, const char* otherwise) {
    // Compares the whole key and stops at the first match. The fallback may be null, which
    // item_icon uses to tell "no row" from real letters.
    for (const Letters& row : rows)
        if (key == row.key) return row.letters;
    return otherwise;
}

}  // namespace

// Out-of-range scales are pulled in rather than refused: 1.2 becomes 0.88 and 0.5 becomes 0.68.
void set_ui_scale(float scale) { g_ui_scale = clamp(scale, 0.68f, 0.88f); }
float ui_scale() { return g_ui_scale; }
void set_screen_kind(ScreenKind kind) {
    g_screen = kind;
    // Replaced as a whole on each change, so going back to wide restores the defaults instead of
    // keeping 11 and 40.
    least_sizes() = kind == ScreenKind::wide ? LeastSizes() : LeastSizes{.letters = 11, .pressed = 40};
}
bool small_screen() { return g_screen == ScreenKind::small; }
bool touched_screen() { return g_screen != ScreenKind::wide; }
// A square screen counts as upright, since lying needs x strictly above y. On kinds other than
// small both tests are false, so one is not simply the opposite of the other.
bool phone_lies(Vec2 screen) { return small_screen() && screen.x > screen.y; }
bool phone_upright(Vec2 screen) { return small_screen() && !phone_lies(screen); }
float hud_size() { return small_screen() ? 1.0f : 1.4f; }
float px(float design) { return design * g_ui_scale; }
// For places that need whole units: at scale 0.88 a design size of 10 gives 8.8 and so 9, while 14
// gives 12.32 and so 12.
int pxi(float design) { return static_cast<int>(round_half_away(design * g_ui_scale)); }

ImagePtr chrome_texture(std::string_view file_name) {
    const std::string path = CHROME_DIR + std::string(file_name);
    // Asks the package first, so a picture that was not packed gives null instead of an attempt to
    // load it.
    return packaged().exists(path) ? load<Image>(path) : nullptr;
}

std::optional<StyleBox> chrome_style(std::string_view file_name, const Sides& slices, const Sides& margin) {
    ImagePtr picture = chrome_texture(file_name);
    if (!picture) return {};
    return StyleBox::patch(std::move(picture), slices, margin);
}
std::optional<StyleBox> chrome_fill(std::string_view file_name, const Sides& margin) { return chrome_style(file_name, 0, margin); }
// Cut along its whole height, so that the ends stay round on a lower button.
std::optional<StyleBox> pause_pill_fill(std::string_view file_name) { return chrome_style(file_name, {64, 24}, {20, 11}); }

ImagePtr item_icon_texture(Id item) { return IconCatalog::item_texture(item.text()); }
ImagePtr hud_icon_texture(std::string_view key) { return IconCatalog::hud_texture(key); }
ImagePtr world_icon_texture(std::string_view id) { return IconCatalog::world_texture(id); }

// An empty result means that a picture exists and should be shown. Without one, "gold" gives "$"
// and a key that has no row gives "-".
std::string hud_sym(std::string_view key) { return IconCatalog::hud_png_path(key).empty() ? letters_of(HUD_LETTERS, key, "-") : ""; }

// Goes from the most exact answer to the least: picture, full id, beginning of the id, then "It".
// Without a picture "building_barn_l1" gives "Co" from its own row, before the general "building_"
// could turn it into "Ed".
std::string item_icon(Id item) {
    const std::string_view name = item.text();
    if (IconCatalog::has_item_png(name)) return "";
    if (const char* letters = letters_of(ITEM_LETTERS, name, nullptr)) return letters;
    // Row order matters, because the first fitting beginning wins: "building_tropical_roof" has to
    // stand before "building_tropical", and "building_" last, or the shorter ones would swallow
    // the longer.
    for (const Letters& start : ITEM_STARTS)
        if (name.starts_with(start.key)) return start.letters;
    return "It";
}

Text item_label(Id item) { return item_name(item); }

bool use_text_icons() { return outside::WEB; }

void exit_game(SceneTree& tree) {
    // Done before leaving the page, because a successful leave_page returns early and nothing
    // below it runs. Without a session there is nothing to close.
    if (GameNet* net = game_net_if_any(&tree.root())) net->connection.disconnect_from_server();
    if (outside::leave_page(TILLBROOK_HOME_PAGE)) return;
    // Reached only when no page was left; whoever listens to quit_asked ends the program.
    if (Input* input = tree.service<Input>()) input->quit_asked.emit();
}

bool open_external_url(const std::string& address, bool developer_run) {
    UrlParts parts;
    if (!split_url(address, parts)) return false;
    // https may go to any host, while http passes only in a developer run and only to this same
    // machine. Every other scheme is refused, and the result is false.
    const bool allowed = parts.scheme == "https" || (parts.scheme == "http" && developer_run && loopback_host(parts.host));
    return allowed && outside::open_address(address);
}

void apply_world_prompt_layer(ModelInstance* prompt) {
    if (!prompt) return;
    // Reads the settings, changes one field and writes them back, so the prompt's other draw
    // settings survive.
    DrawSettings settings = prompt->settings();
    settings.layers = VIS_LAYER_WORLD_PROMPT;
    prompt->set_settings(settings);
    prompt->join(id("standing_words"));
}

}  // namespace UIT
