// IconCatalog: pictures of items, HUD keys, world events and townspeople by their ids, and the small controls that
// show them. Pictures are loaded once. Ids that come from outside are looked up only when they are plain names.
#pragma once

#include "base/id.h"
#include "engine/gui/containers.h"
#include "engine/gui/shapes.h"
#include "records/looks.h"
#include "rules/items.h"

#include <memory>
#include <string>
#include <string_view>

// A small picture of a model, made by whoever can draw one (see set_thumb_maker).
enum class ThumbKind : uint8_t { tile, building, animal, seed, implement, vehicle, clothing, hair, tool, paint };

// One offer of a shop, as far as its picture goes.
struct ShopEntryIcon {
    std::string item_id, id;  // the id may carry an amount after an at sign
    std::string buy_kind, category, appearance_key, appearance_value;
    int factory_variant = 1;       // of vehicles with factory colours
    std::string paint;             // over it, from the workshop
    Gender gender = Gender::male;  // whose haircut
};

namespace IconCatalog {

// Packaged paths, "" where there is no picture.
std::string item_png_path(std::string_view item);
std::string hud_png_path(std::string_view key);
std::string world_png_path(std::string_view id);
std::string item_page_icon(Id item);  // its address for a page, "" without one
inline bool has_item_png(std::string_view item) { return !item_png_path(item).empty(); }

ImagePtr item_texture(std::string_view item);
ImagePtr hud_texture(std::string_view key);
ImagePtr world_texture(std::string_view id);
ImagePtr npc_portrait_texture(std::string_view npc = "npc_farmer_female");

// A picture on a dark rounded ground; nullptr when there is no picture. Sizes in units of the interface.
std::unique_ptr<Panel> texture_panel(ImagePtr picture, float width, float height);
std::unique_ptr<Panel> make_item_icon(std::string_view item, float width, float height);
std::unique_ptr<Panel> make_hud_icon(std::string_view key, float width, float height);
std::unique_ptr<Panel> make_world_icon(std::string_view id, float width, float height);

// Replace whatever the parent holds by the best icon there is: a model's picture, a picture, or two letters.
void add_centered_item_icon(Control* parent, Id item, Vec2 size, float font_size = 22);
void fill_hud_icon_box(Control* parent, std::string_view key, float size);
void add_letters(Control& parent, std::string letters, float font_size);  // in place of a picture

const char* shop_icon_key(std::string_view shop);
std::string item_id_from_shop(const ShopEntryIcon& entry);
bool shop_uses_glb(const ShopEntryIcon& entry);  // shown as a picture of its model
bool build_uses_glb(ThumbKind kind, std::string_view item);

// The feature that draws models into thumbnails gives its maker here once; nullptr from it: no model.
using ThumbMaker = std::unique_ptr<Control> (*)(ThumbKind kind, Id item, Vec2 size);
void set_thumb_maker(ThumbMaker maker);

}  // namespace IconCatalog
