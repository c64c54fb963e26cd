#include "rules/items.h"

#include "rules/animals.h"
#include "rules/building_catalog.h"
#include "rules/id_table.h"
#include "rules/implements.h"
#include "rules/meals.h"

#include <cctype>

namespace {

struct ItemName {
    IdName item;
    const char* label;  // Spanish, for want of a translation
};

// Buildings, animals, dishes and implements are named by their own tables.
// clang-format off
constexpr ItemName NAMES[] = {
    {"seed_wheat", "Semilla de trigo"},
    {"seed_potato", "Semilla de patata"},
    {"seed_grape", "Semilla de uva"},
    {"seed_corn", "Semilla de maíz"},
    {"seed_tomato", "Semilla de tomate"},
    {"seed_watermelon", "Semilla de patilla"},
    {"seed_carrot", "Semilla de zanahoria"},
    {"seed_onion", "Semilla de cebolla"},
    {"seed_strawberry", "Semilla de fresa"},
    {"seed_sweet_pepper", "Semilla de pimentón"},
    {"seed_pepper", "Semilla de ají"},
    {"seed_pumpkin", "Semilla de calabaza"},
    {"seed_sunflower", "Semilla de girasol"},
    {"seed_eggplant", "Semilla de berenjena"},
    {"seed_pineapple", "Semilla de piña"},
    {"seed_mango", "Semilla de mango"},
    {"seed_garlic", "Semilla de ajo"},
    {"seed_yuca", "Semilla de yuca"},
    {"seed_coffee", "Semilla de café"},
    {"seed_cocoa", "Semilla de cacao"},
    {"seed_tree", "Semilla de árbol"},
    {"seed_apple", "Semilla de manzano"},
    {"seed_banana", "Semilla de platanero"},
    {"seed_achiote", "Semilla de achiote"},
    {"seed_coconut", "Semilla de cocotero"},
    {"tool_axe", "Hacha"},
    {"tool_hammer", "Martillo"},
    {"tool_pickaxe", "Pico"},
    {"item_wood", "Madera"},
    {"item_stone", "Piedra"},
    {"item_salt", "Sal"},
    {"crop_wheat", "Trigo cosechado"},
    {"crop_apple", "Manzanas"},
    {"crop_banana", "Plátanos"},
    {"crop_coconut", "Cocos"},
    {"crop_achiote", "Achiote"},
    {"crop_potato", "Patatas"},
    {"crop_grape", "Uvas"},
    {"crop_corn", "Maíz cosechado"},
    {"crop_tomato", "Tomates"},
    {"crop_watermelon", "Patillas"},
    {"crop_carrot", "Zanahorias"},
    {"crop_onion", "Cebollas"},
    {"crop_strawberry", "Fresas"},
    {"crop_sweet_pepper", "Pimentones"},
    {"crop_pepper", "Ajíes"},
    {"crop_pumpkin", "Calabazas"},
    {"crop_sunflower", "Girasoles"},
    {"crop_eggplant", "Berenjenas"},
    {"crop_pineapple", "Piñas"},
    {"crop_mango", "Mangos"},
    {"crop_garlic", "Ajos"},
    {"crop_yuca", "Yucas"},
    {"crop_coffee", "Café en grano"},
    {"crop_cocoa", "Cacao en grano"},
    {"tile_soil", "Tierra"},
    {"tile_floor", "Piso"},
    {"tile_wall", "Pared"},
    {"product_milk", "Leche"},
    {"product_egg", "Huevo"},
    {"product_wool", "Lana"},
    {"product_yarn", "Ovillo de lana"},
    {"product_bacon", "Tocino"},
    {"product_beef", "Carne de res"},
    {"product_chicken", "Pollo"},
    {"product_pork", "Carne de cerdo"},
    {"product_lamb", "Cordero"},
    {"product_flour", "Harina"},
    {"product_cheese_white", "Queso blanco"},
    {"product_cheese_yellow", "Queso gouda"},
    {"product_cheese_herb", "Queso a las hierbas"},
    {"product_cheese_spicy", "Queso picante"},
    {"product_butter", "Mantequilla"},
    {"product_yogurt", "Yogur natural"},
    {"product_yogurt_strawberry", "Yogur de fresa"},
    {"product_yogurt_banana", "Yogur de plátano"},
    {"product_yogurt_mango", "Yogur de mango"},
    {"product_yogurt_grape", "Yogur de uva"},
    {"product_fuel", "Gasolina (L)"},
    {"craft_scarf", "Bufanda"},
};
// clang-format on
constexpr IdTable BY_ITEM(NAMES, &ItemName::item);
constexpr auto PLAIN = ids_of(NAMES, &ItemName::item);
const RegisterIds REGISTERED(NAMES, &ItemName::item);

std::string fallback_name(Id item) {
    if (const ItemName* name = BY_ITEM.find(item)) return name->label;
    if (const MealCatalog::Dish* dish = MealCatalog::dish_def(item)) return dish->label;
    if (const AnimalCatalog::AnimalDef* animal = AnimalCatalog::def(item)) return animal->label;
    if (const FarmImplementCatalog::ImplementDef* implement = FarmImplementCatalog::built_in(item)) return implement->label;
    if (BuildingCatalog::is_known(item)) return std::string(BuildingCatalog::def(item).label);
    return words_of(item.text());
}

}  // namespace

std::span<const Id> plain_items() { return PLAIN; }

std::string words_of(std::string_view id) {
    std::string words;
    char before = '_';
    for (char c : id) {
        const bool digit_after_letter = std::isdigit(static_cast<unsigned char>(c)) && std::isalpha(static_cast<unsigned char>(before));
        const bool starts_word = before == '_' || digit_after_letter;
        if (c != '_') {
            if (starts_word && !words.empty()) words += ' ';
            words += static_cast<char>(starts_word ? std::toupper(static_cast<unsigned char>(c))
                                                   : std::tolower(static_cast<unsigned char>(c)));
        }
        before = c;
    }
    return words;
}

Text item_text(Id item, std::string_view fallback) { return {"item." + std::string(item.text()) + ".name", fallback}; }
Text item_name(Id item) { return item ? item_text(item, fallback_name(item)) : Text(); }

namespace InvCatalog {
namespace {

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
    if (item == id("item_wood") || item == id("item_stone") || item == id("item_salt")) return Category::materials;
    const Family* family = family_of(item);
    return family ? family->category : Category::other;
}

Text category_label(Category category) { return CATEGORIES[static_cast<size_t>(category)].key; }

const char* category_icon_key(Category category) { return CATEGORIES[static_cast<size_t>(category)].icon; }

bool is_tradeable(Id item) {
    const Family* family = family_of(item);
    return family && family->tradeable;
}

}  // namespace InvCatalog
