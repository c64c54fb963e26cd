/*
 * Holds the dishes and the raw goods that can be eaten, and works out what a market's stock allows
 * and what it costs. max_craftable turns stock and needs into a number of portions, and
 * available_dishes keeps the dishes that reach at least one. hunger_restore_hint ranks food from a
 * dish's own figure, a table of raw goods or a flat default. pick_best_food uses that ranking on a
 * bag, after leaving out what isn't edible or what the tutorial holds back.
 */
#include "rules/meals.h"

#include "rules/id_table.h"
#include "rules/items.h"

#include <algorithm>

namespace MealCatalog {
namespace {

// clang-format off
constexpr Dish DISHES[] = {
    {"dish_apple_pie", {{"crop_apple", 8}}, 520, 58, 28},
    {"dish_bacon_eggs", {{"product_bacon", 1}, {"product_egg", 2}}, 380, 72, 34},
    {"dish_wheat_meal", {{"crop_wheat", 5}}, 220, 48, 22},
    {"dish_potato_stew", {{"crop_potato", 4}, {"product_egg", 1}}, 280, 52, 26},
    {"dish_grape_juice", {{"crop_grape", 6}}, 240, 35, 18},
    {"dish_corn_bread", {{"crop_corn", 4}, {"product_egg", 1}}, 260, 50, 24},
    {"dish_tomato_soup", {{"crop_tomato", 5}}, 250, 46, 22},
    {"dish_watermelon_juice", {{"crop_watermelon", 3}}, 200, 38, 16},
    {"dish_fruit_bowl", {{"crop_apple", 2}, {"crop_banana", 2}, {"crop_grape", 2}}, 420, 55, 26},
    {"dish_banana_smoothie", {{"crop_banana", 3}, {"product_milk", 1}}, 300, 44, 28},
    {"dish_milk_porridge", {{"crop_wheat", 3}, {"product_milk", 1}}, 280, 50, 25},
    {"dish_bacon_sandwich", {{"product_bacon", 1}, {"crop_wheat", 2}}, 320, 60, 30},
    {"dish_fried_egg", {{"product_egg", 2}}, 180, 40, 20},
    {"dish_apple_juice", {{"crop_apple", 4}}, 220, 36, 16},
    {"dish_coconut_snack", {{"crop_coconut", 2}}, 260, 42, 20},
    {"dish_sunflower_oil", {{"crop_sunflower", 6}}, 620, 40, 22},
    {"dish_roasted_sunflower", {{"crop_sunflower", 3}}, 300, 38, 18},
    {"dish_meat_stew", {{"product_beef", 1}, {"crop_potato", 3}, {"item_salt", 1}}, 340, 60, 28},
    {"dish_roast_chicken", {{"product_chicken", 1}, {"crop_wheat", 2}, {"item_salt", 1}}, 290, 55, 26},
    {"dish_pork_steak", {{"product_pork", 1}, {"crop_garlic", 1}}, 310, 58, 27},
    {"dish_lamb_roast", {{"product_lamb", 1}, {"crop_achiote", 1}, {"item_salt", 1}}, 300, 56, 26},
};
// clang-format on
constexpr IdTable BY_ID(DISHES, &Dish::dish);
const RegisterIds NAMES(DISHES, &Dish::dish);

// clang-format off
constexpr IdName RAW_MARKET[] = {
    "crop_wheat", "crop_apple", "crop_banana", "crop_coconut", "crop_potato", "crop_grape", "crop_corn",
    "crop_tomato", "crop_watermelon", "crop_sunflower", "crop_achiote", "item_salt", "product_egg",
    "product_milk", "product_bacon", "product_flour", "product_wool", "product_beef", "product_chicken",
    "product_pork", "product_lamb", "product_cheese_white", "product_cheese_yellow", "product_cheese_herb",
    "product_cheese_spicy", "product_butter", "product_yogurt", "product_yogurt_strawberry",
    "product_yogurt_banana", "product_yogurt_mango", "product_yogurt_grape",
};
// clang-format on
constexpr auto RAW_IDS = [] {
    std::array<Id, std::size(RAW_MARKET)> ids{};
    for (size_t i = 0; i < ids.size(); ++i) ids[i] = RAW_MARKET[i];
    return ids;
}();
const RegisterIds RAW_NAMES(RAW_MARKET);

// Raw goods that are ingredients only.
// clang-format off
constexpr IdName NOT_EDIBLE_ALONE[] = {
    "product_flour", "item_salt", "crop_achiote", "crop_sunflower", "product_wool", "product_butter",
    "product_beef", "product_chicken", "product_pork", "product_lamb",
};
// clang-format on

struct Hint {
    // For raw goods; a row for a dish in DISHES would never be read, since the dish's own figure
    // is taken first.
    IdName item;
    float hunger;
};
// clang-format off
constexpr Hint RAW_HINTS[] = {
    {"product_cheese_herb", 48},
    {"product_cheese_spicy", 44},
    {"product_cheese_yellow", 42},
    {"product_bacon", 40},
    {"product_cheese_white", 36}, {"product_yogurt_mango", 36},
    {"product_yogurt_strawberry", 34}, {"product_yogurt_grape", 34},
    {"product_yogurt", 30}, {"product_yogurt_banana", 30},
    {"product_egg", 28}, {"crop_apple", 28}, {"crop_watermelon", 28}, {"crop_coconut", 28},
    {"product_milk", 22}, {"crop_banana", 22}, {"crop_grape", 22}, {"crop_potato", 22},
};
// clang-format on
constexpr IdTable HINT_BY_ITEM(RAW_HINTS, &Hint::item);
// Stands for whatever has no row, edible or not, so a hint above 0 doesn't show that something can
// be eaten.
constexpr float PLAIN_HINT = 18;

constexpr int64_t KEPT_IN_TUTORIAL = 2, MOST_AT_ONCE = 999999;

template <class List> bool contains(const List& list, Id item) {
    return std::find(std::begin(list), std::end(list), item) != std::end(list);
}

}  // namespace

std::span<const Dish> dishes() { return DISHES; }
const Dish* dish_def(Id dish) { return BY_ID.find(dish); }

Text dish_label(Id dish) { return item_name(dish); }

// Unlike the label, which can make words out of an id, a description is given just for dishes in
// the table; other ids get an empty text.
Text dish_desc(Id dish) { return dish_def(dish) ? Text("item." + std::string(dish.text()) + ".desc") : Text(); }

std::span<const Id> raw_market() { return RAW_IDS; }

bool is_edible(Id item) {
    // The prefix alone decides, so a "dish_" id that has no row in DISHES is edible too, with the
    // plain hint of 18.
    if (item.text().starts_with("dish_")) return true;
    // Other food must be on the raw market and not be a mere ingredient. crop_carrot is not on
    // that list, so it can't be eaten.
    return contains(RAW_IDS, item) && !contains(NOT_EDIBLE_ALONE, item);
}

float hunger_restore_hint(Id item) {
    if (const Dish* dish = dish_def(item)) return static_cast<float>(dish->hunger);
    const Hint* hint = HINT_BY_ITEM.find(item);
    return hint ? hint->hunger : PLAIN_HINT;
}

float stamina_restore_hint(Id item) {
    const Dish* dish = dish_def(item);
    // Anything but a dish gives half its hunger figure: crop_apple gives 28 / 2 = 14.
    return dish ? static_cast<float>(dish->stamina) : hunger_restore_hint(item) / 2;
}

int64_t max_craftable(const MarketStock& stock, std::span<const Need> needs) {
    // Starts at the cap, and the scarcest need pulls it down: 20 apples at 8 a portion make 2.
    // Needs are measured one by one against the full stock, so an item should appear in just one
    // of them.
    int64_t most = MOST_AT_ONCE;
    bool needs_any = false;
    for (const Need& need : needs) {
        // Needs without a quantity ask for nothing, and skipping them also keeps the division
        // below from a zero.
        if (need.qty <= 0) continue;
        needs_any = true;
        most = std::min(most, std::max<int64_t>(0, stock_qty(stock, need.item) / need.qty));
    }
    // Without this a list that needs nothing would come out as 999999 portions.
    return needs_any ? most : 0;
}

std::vector<const Dish*> available_dishes(const MarketStock& stock) {
    // The pointers lead into the constant table, so they outlive the stock that they were chosen
    // by.
    std::vector<const Dish*> found;
    for (const Dish& dish : DISHES)
        if (max_craftable(stock, dish.needs) > 0) found.push_back(&dish);
    return found;
}

std::vector<Id> available_raw(const MarketStock& stock) {
    std::vector<Id> found;
    for (Id item : RAW_IDS)
        if (stock_qty(stock, item) > 0) found.push_back(item);
    return found;
}

int64_t raw_buy_price(Id item, const MarketStock& stock) {
    const int unit = TownEconomy::sell_unit_gold(item);
    // An item that the town pays nothing for has no price; the 0 must be read as "not for sale",
    // not as free.
    if (unit <= 0) return 0;
    const auto scarce = static_cast<int64_t>(unit * TownEconomy::stock_sell_mult(stock_qty(stock, item)));
    // Half as much again plus 2, in whole gold. Multiplying first loses less to rounding: 7 gives
    // 21 / 2 = 10, then 12.
    return scarce * 3 / 2 + 2;
}

bool tutorial_crop_eat_blocked(const Quest& active, Id item, int64_t held) {
    if (item != id("crop_wheat") && item != id("crop_corn")) return false;
    // The crops are held back just while a quest is open, and not during the one triggered by
    // "sell_wood".
    if (active.empty() || active.completed || active.trigger == "sell_wood") return false;
    // Looks at what is held before eating: with 3 one may be eaten, which leaves the 2 that are
    // kept.
    return held <= KEPT_IN_TUTORIAL;
}

Id pick_best_food(std::span<const ItemLine> inventory, const Quest& active) {
    Id best;
    float best_hint = 0;
    for (const ItemLine& line : inventory) {
        // The line's quantity is passed as all that is held, which is right because an item has
        // one line in the bag.
        if (line.qty <= 0 || !is_edible(line.item_id) || tutorial_crop_eat_blocked(active, line.item_id, line.qty)) continue;
        const float hint = hunger_restore_hint(line.item_id);
        // Ties keep the earlier line: egg and apple both hint 28, so whichever comes first in the
        // bag is picked. If nothing qualifies, the empty Id is returned.
        if (hint > best_hint) {
            best = line.item_id;
            best_hint = hint;
        }
    }
    return best;
}

}  // namespace MealCatalog
