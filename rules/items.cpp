/*
 * Names items and sorts them into the bag's categories by the form of their ids. item_name builds
 * a text key from the id and hands over the readable words of words_of along with it. In
 * InvCatalog, family_of matches the id's prefix against one table, and both category and
 * is_tradeable draw on that row. A new kind of item therefore needs a prefix listed there, or it
 * counts as "other" and can't be traded.
 */
#include "rules/items.h"

#include "rules/id_table.h"

#include <array>
#include <cctype>

namespace {

// Buildings, animals, dishes and implements have tables of their own.
// clang-format off
constexpr IdName NAMES[] = {
    "seed_wheat", "seed_potato", "seed_grape", "seed_corn", "seed_tomato", "seed_watermelon", "seed_carrot",
    "seed_onion", "seed_strawberry", "seed_sweet_pepper", "seed_pepper", "seed_pumpkin", "seed_sunflower",
    "seed_eggplant", "seed_pineapple", "seed_mango", "seed_garlic", "seed_yuca", "seed_coffee", "seed_cocoa",
    "seed_tree", "seed_apple", "seed_banana", "seed_achiote", "seed_coconut",
    "tool_axe", "tool_hammer", "tool_pickaxe",
    "item_wood", "item_stone", "item_salt",
    "crop_wheat", "crop_apple", "crop_banana", "crop_coconut", "crop_achiote", "crop_potato", "crop_grape", "crop_corn",
    "crop_tomato", "crop_watermelon", "crop_carrot", "crop_onion", "crop_strawberry", "crop_sweet_pepper",
    "crop_pepper", "crop_pumpkin", "crop_sunflower", "crop_eggplant", "crop_pineapple", "crop_mango", "crop_garlic",
    "crop_yuca", "crop_coffee", "crop_cocoa",
    "tile_soil", "tile_floor", "tile_wall",
    "product_milk", "product_egg", "product_wool", "product_yarn", "product_bacon", "product_beef", "product_chicken",
    "product_pork", "product_lamb", "product_flour", "product_cheese_white", "product_cheese_yellow",
    "product_cheese_herb", "product_cheese_spicy", "product_butter", "product_yogurt", "product_yogurt_strawberry",
    "product_yogurt_banana", "product_yogurt_mango", "product_yogurt_grape", "product_fuel",
    "craft_scarf",
};
// clang-format on
constexpr auto PLAIN = [] {
    // Worked out at compile time, so plain_items can be called even while other globals are still
    // being set up.
    std::array<Id, std::size(NAMES)> ids{};
    for (size_t i = 0; i < ids.size(); ++i) ids[i] = NAMES[i];
    return ids;
}();
const RegisterIds REGISTERED(NAMES);

}  // namespace

std::span<const Id> plain_items() { return PLAIN; }

std::string words_of(std::string_view id) {
    std::string words;
    // Starting as if after an underscore makes the first character open a word.
    char before = '_';
    for (char c : id) {
        // A digit opens a word only right after a letter: "barn12" gives "Barn 12", since the 2
        // follows a digit. A letter after a digit opens none. The casts matter because the cctype
        // functions are undefined for negative char values.
        const bool digit_after_letter = std::isdigit(static_cast<unsigned char>(c)) && std::isalpha(static_cast<unsigned char>(before));
        const bool starts_word = before == '_' || digit_after_letter;
        if (c != '_') {
            // The space waits for the next word's first character, so leading, doubled or trailing
            // underscores leave no stray blanks.
            if (starts_word && !words.empty()) words += ' ';
            words += static_cast<char>(starts_word ? std::toupper(static_cast<unsigned char>(c))
                                                   : std::tolower(static_cast<unsigned char>(c)));
        }
        // Underscores are remembered too, though never written; that is how the next character
        // knows that it opens a word.
        before = c;
    }
    return words;
}

Text item_name(Id item) { return item ? Text("item." + std::string(item.text()) + ".name", words_of(item.text())) : Text(); }

namespace InvCatalog {
namespace {

// Rows are found by the number of the enum value, so their order must match Category exactly; a
// value added there needs its row at the same place.
struct CategoryDef {
    const char* key;
    const char* icon;
};
// clang-format off
constexpr CategoryDef CATEGORIES[] = {
    {"ui.inv.cat.seeds", "cat_seeds"},       {"ui.inv.cat.tools", "cat_tools"},
    {"ui.inv.cat.materials", "cat_materials"}, {"ui.inv.cat.buildings", "cat_buildings"},
    {"ui.inv.cat.animals", "cat_animals"},   {"ui.inv.cat.products", "cat_products"},
    {"ui.inv.cat.other", "cat_other"},
};
// clang-format on

struct Family {
    // The first row whose prefix fits wins. No prefix here begins another, so the order is free
    // until one does.
    std::string_view prefix;
    Category category;
    bool tradeable;
};
// clang-format off
constexpr Family FAMILIES[] = {
    {"seed_", Category::seeds, true},        {"tool_", Category::tools, false},
    {"tile_", Category::materials, false},   {"building_", Category::buildings, false},
    {"implement_", Category::tools, false},  {"animal_", Category::animals, false},
    {"product_", Category::products, true},  {"crop_", Category::products, true},
    {"dish_", Category::products, true},
};
// clang-format on

const Family* family_of(Id item) {
    const std::string_view text = item.text();
    for (const Family& family : FAMILIES)
        if (text.starts_with(family.prefix)) return &family;
    return nullptr;
}

}  // namespace

Category category(Id item) {
    // The prefix "item_" has no family, so these three are named one by one. Another "item_" id
    // would land in "other" unless added here.
    if (item == id("item_wood") || item == id("item_stone") || item == id("item_salt")) return Category::materials;
    const Family* family = family_of(item);
    return family ? family->category : Category::other;
}

Text category_label(Category category) { return CATEGORIES[static_cast<size_t>(category)].key; }

const char* category_icon_key(Category category) { return CATEGORIES[static_cast<size_t>(category)].icon; }

bool is_tradeable(Id item) {
    // Having a category is not enough: item_wood is a material, but without a family it is not
    // tradeable.
    const Family* family = family_of(item);
    return family && family->tradeable;
}

}  // namespace InvCatalog
