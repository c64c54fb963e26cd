/*
 * Turns ids of items, HUD signs and world things into pictures. An id is checked and mapped to the
 * path of a packaged PNG, the path to an image that is loaded once and kept, and the image to a
 * panel or a bare picture. Where nothing is found the path functions give an empty string and the
 * make functions null, while the two functions that fill a control fall back to letters.
 * Thumbnails of models come from a maker that has to be registered with set_thumb_maker first;
 * until then items use their PNGs.
 */
#include "game/ui_kit/icon_catalog.h"

#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "game/common/has_page.h"
#include "game/ui_kit/uit.h"

#include <algorithm>
#include <array>
#include <unordered_map>

namespace IconCatalog {
namespace {

constexpr const char* ROOT = "assets/ui/icons/";
ThumbMaker g_thumb_maker = nullptr;

// Many ids come from the server or from other players: only plain names become part of a path.
bool plain_id(std::string_view id) {
    // Neither a dot nor a slash passes, so an id can't leave its folder or bring its own file
    // extension.
    return !id.empty() && std::all_of(id.begin(), id.end(), [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
    });
}

// An empty result stands both for a malformed id and for a file that is not packaged, so callers
// chain fallbacks by testing empty(). The folder is not checked and must come from the code
// itself.
std::string png(std::string_view folder, std::string_view id) {
    if (!plain_id(id)) return "";
    std::string path = ROOT;
    path.append(folder).append("/").append(id).append(".png");
    return packaged().exists(path) ? path : "";
}

std::string first_of(std::initializer_list<std::pair<const char*, const char*>> candidates) {
    for (const auto& [folder, id] : candidates)
        if (std::string path = png(folder, id); !path.empty()) return path;
    return "";
}

template <class... Ids> bool one_of(std::string_view id, Ids... ids) { return ((id == ids) || ...); }

// Pictures stay for the whole run: windows ask for them with every rebuilt cell.
ImagePtr kept(const std::string& path) {
    static std::unordered_map<std::string, ImagePtr> pictures;
    if (path.empty()) return nullptr;
    // A new path puts a null entry into the map, which the load then fills through the reference.
    // If the load yields null the entry stays null, and the next call tries again.
    ImagePtr& picture = pictures[path];
    if (!picture) picture = load<Image>(path);
    return picture;
}

std::unique_ptr<Picture> picture_of(ImagePtr image, float width, float height) {
    auto picture = std::make_unique<Picture>(std::move(image));
    picture->set_min_size({width, height});
    return picture;
}

}  // namespace

void add_letters(Control& parent, std::string letters, float font_size) {
    auto* label = parent.add<Label>(Text::plain(std::move(letters)));
    label->fill_parent();
    label->set_text_align(TextAlign::center);
    UIT::apply_label(label, false, font_size);
}

std::string item_png_path(std::string_view item) {
    // The item's own picture goes before any shared one, so packaging a PNG under its name is
    // enough to replace the fallback. Dishes look in their own folder first and then among the
    // items.
    if (item.starts_with("dish_"))
        if (std::string path = png("dishes", item); !path.empty()) return path;
    if (std::string path = png("items", item); !path.empty()) return path;
    if (one_of(item, "product_yarn", "craft_scarf")) return png("items", "product_wool");
    if (one_of(item, "dish_roasted_sunflower", "dish_sunflower_oil", "crop_sunflower", "seed_sunflower"))
        return first_of({{"achievements", "badge_crop_sunflower_10"}, {"items", "seed_wheat"}});
    // The underscore belongs to the test: shirt_red without a picture of its own gets
    // shirt_generic, but shirts would not. The generic file may be missing too, and then the
    // result is empty.
    for (const char* sort : {"shirt", "pants", "shoes"})
        if (item.starts_with(std::string(sort) + "_")) return png("items", std::string(sort) + "_generic");
    return "";
}
std::string item_page_icon(Id item) {
    static std::unordered_map<Id, std::string> paths;  // pages are told four times a second
    // Only a path that was found is remembered: an item without a picture keeps an empty entry and
    // is looked up again at each call.
    std::string& path = paths[item];
    if (path.empty()) path = item_png_path(item.text());
    return page_picture(path);
}
std::string hud_png_path(std::string_view key) { return png("hud", key); }
// A thing without a world picture takes the HUD picture of the same id.
std::string world_png_path(std::string_view id) {
    std::string path = png("world", id);
    return path.empty() ? hud_png_path(id) : path;
}

ImagePtr item_texture(std::string_view item) { return kept(item_png_path(item)); }
ImagePtr hud_texture(std::string_view key) { return kept(hud_png_path(key)); }
ImagePtr world_texture(std::string_view id) { return kept(world_png_path(id)); }
ImagePtr npc_portrait_texture(std::string_view npc) { return hud_texture(npc); }

std::unique_ptr<Panel> texture_panel(ImagePtr picture, float width, float height) {
    constexpr float MARGIN = 4;
    auto panel = std::make_unique<Panel>(StyleBox{.fill = {0.08f, 0.11f, 0.09f, 0.85f}, .radius = 6, .margin = MARGIN});
    panel->set_pointer_mode(PointerMode::ignore);
    panel->set_min_size({width, height});
    // The margin takes 4 from each side, but the picture never asks for less than 8: a panel of 40
    // by 12 asks for 32 by 8 inside.
    panel->add_child(picture_of(std::move(picture), std::max(8.0f, width - 2 * MARGIN), std::max(8.0f, height - 2 * MARGIN)));
    return panel;
}
std::unique_ptr<Panel> make_item_icon(std::string_view item, float width, float height) {
    ImagePtr picture = item_texture(item);
    return picture ? texture_panel(std::move(picture), width, height) : nullptr;
}
std::unique_ptr<Panel> make_hud_icon(std::string_view key, float width, float height) {
    ImagePtr picture = hud_texture(key);
    return picture ? texture_panel(std::move(picture), width, height) : nullptr;
}
std::unique_ptr<Panel> make_world_icon(std::string_view id, float width, float height) {
    ImagePtr picture = world_texture(id);
    return picture ? texture_panel(std::move(picture), width, height) : nullptr;
}

void set_thumb_maker(ThumbMaker maker) { g_thumb_maker = maker; }

// The model's own picture, for what is best known by its shape.
static std::unique_ptr<Control> model_thumb(Id item, Vec2 size) {
    const std::string_view name = item.text();
    if (!g_thumb_maker) return nullptr;
    // Fuel is a product by its id, but is shown as the can, so the maker gets the tool's id
    // instead of the item's.
    if (name == "product_fuel") return g_thumb_maker(ThumbKind::tool, ::id("tool_fuel_can"), size);
    if (one_of(name, "tool_axe", "tool_hammer", "tool_pickaxe", "tool_fuel_can")) return g_thumb_maker(ThumbKind::tool, item, size);
    if (name.starts_with("implement_")) return g_thumb_maker(ThumbKind::implement, item, size);
    if (name.starts_with("building_")) return g_thumb_maker(ThumbKind::building, item, size);
    return nullptr;
}

// All children of the parent are freed first, so it should be a box that holds nothing but the
// icon. The model's thumbnail goes before the PNG, and font_size matters only for the letters that
// come last. The icon ignores the pointer, so that it does not take presses meant for the parent.
void add_centered_item_icon(Control* parent, Id item, Vec2 size, float font_size) {
    if (!parent) return;
    parent->free_children();
    std::unique_ptr<Control> icon = model_thumb(item, size);
    if (!icon) icon = make_item_icon(item.text(), size.x, size.y);
    if (!icon) return add_letters(*parent, UIT::item_icon(item), font_size);
    icon->set_pointer_mode(PointerMode::ignore);
    icon->pin({0.5f, 0.5f}, {0, 0}, size);
    icon->set_align(Align::center, Align::center);
    parent->add_child(std::move(icon));
}

void fill_hud_icon_box(Control* parent, std::string_view key, float size) {
    if (!parent) return;
    parent->free_children();
    ImagePtr picture = hud_texture(key);
    // Letters get 55 percent of the box, rounded down: a size of 28 gives 15.
    if (!picture) return add_letters(*parent, UIT::hud_sym(key), std::floor(size * 0.55f));
    auto* icon = parent->add_child(picture_of(std::move(picture), size, size));
    icon->pin({0.5f, 0.5f}, {0, 0}, {size, size});
    icon->set_align(Align::center, Align::center);
}

// Any shop not named here gets the supermarket's sign, so the result is never null.
const char* shop_icon_key(std::string_view shop) {
    return shop == "clothing" ? "wardrobe" : shop == "vehicles" ? "dealership" : shop == "wholesale" ? "wholesale" : "supermarket";
}

std::string item_id_from_shop(const ShopEntryIcon& entry) {
    // What follows the @ is cut off: seed_wheat@3 becomes seed_wheat. Without an @, find() gives
    // npos and substr() keeps the whole id.
    return entry.item_id.empty() ? entry.id.substr(0, entry.id.find('@')) : entry.item_id;
}

// The order of the tests matters. Selling rules out a model whatever the item is, and fuel has to
// be let through before the product_ prefix turns it away: product_fuel gives true, product_wool
// false.
bool shop_uses_glb(const ShopEntryIcon& entry) {
    if (entry.buy_kind == "sell") return false;
    const std::string item = item_id_from_shop(entry);
    if (item == "product_fuel") return true;
    if (item.starts_with("dish_") || item.starts_with("product_") || entry.category == "meals") return false;
    for (const char* start : {"crop_", "tile_", "building_", "animal_", "seed_", "implement_"})
        if (item.starts_with(start)) return true;
    if (one_of(item, "tool_axe", "tool_hammer", "tool_pickaxe") || one_of(entry.buy_kind, "gear", "vehicle")) return true;
    // Of the appearance entries only hair reaches true here; the others stay flat pictures.
    return entry.buy_kind == "appearance" && entry.appearance_key == "hair_id";
}

// Only for tools does the item's name count. The other kinds answer by kind alone, and paint is
// the one that says no.
bool build_uses_glb(ThumbKind kind, std::string_view item) {
    if (kind == ThumbKind::tool) return one_of(item, "tool_axe", "tool_hammer", "tool_pickaxe", "tool_fuel_can");
    return kind != ThumbKind::paint;
}

}  // namespace IconCatalog
