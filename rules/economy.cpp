/*
 * A sale is priced in steps: the pack size says whether the town takes an item and in what lots,
 * the unit price gives its plain worth, scarce stock raises that up to threefold, and a world
 * event may double the result. Wholesale and truck sales share these steps but cut off fractions
 * at different points, so their figures need not stand exactly at 100 to 70. Wood and stone have a
 * fixed price by the pack and ignore the stock.
 */
#include "rules/economy.h"

#include "rules/crops.h"
#include "rules/id_table.h"

// Unknown stock is answered with the soft cap, the point at which the multiplier is 1, so a
// default Market pays plain prices.
int64_t Market::stock_of(Id item) const { return stock ? stock_qty(*stock, item) : TownEconomy::STOCK_SELL_SOFT_CAP; }

namespace TownEconomy {
namespace {

struct UnitPrice {
    IdName item;
    int gold;
};

// clang-format off
constexpr UnitPrice SELL_UNIT[] = {
    {"crop_wheat", 4}, {"crop_apple", 45}, {"crop_banana", 35},
    {"crop_coconut", 55}, {"crop_achiote", 65}, {"item_salt", 8},
    {"crop_potato", 40}, {"crop_grape", 220}, {"crop_corn", 10},
    {"crop_tomato", 80}, {"crop_watermelon", 140}, {"crop_carrot", 22},
    {"crop_onion", 52}, {"crop_strawberry", 70}, {"crop_sweet_pepper", 185},
    {"crop_pepper", 180}, {"crop_pumpkin", 400}, {"crop_sunflower", 430},
    {"crop_eggplant", 390}, {"crop_pineapple", 420}, {"crop_mango", 430},
    {"crop_garlic", 650}, {"crop_yuca", 670}, {"crop_coffee", 720},
    {"crop_cocoa", 760}, {"product_milk", 12}, {"product_egg", 6},
    {"product_wool", 14}, {"product_yarn", 40}, {"craft_scarf", 110},
    {"product_bacon", 16}, {"product_beef", 40}, {"product_chicken", 25},
    {"product_pork", 35}, {"product_lamb", 30}, {"product_flour", 5},
    {"product_cheese_white", 40}, {"product_cheese_yellow", 90}, {"product_cheese_herb", 480},
    {"product_cheese_spicy", 160}, {"product_butter", 50}, {"product_yogurt", 45},
    {"product_yogurt_strawberry", 95}, {"product_yogurt_banana", 70}, {"product_yogurt_mango", 200},
    {"product_yogurt_grape", 175},
};
// clang-format on
constexpr IdTable BY_ITEM(SELL_UNIT, &UnitPrice::item);
constexpr auto PRICED = ids_of(SELL_UNIT, &UnitPrice::item);
const RegisterIds NAMES(SELL_UNIT, &UnitPrice::item);

constexpr Id WOOD = id("item_wood"), STONE = id("item_stone");

}  // namespace

std::span<const Id> priced_items() { return PRICED; }

// Products go by the start of their id, before any price is looked up. A new "product_" item is
// therefore sellable at once, and is paid 0 until it has a row in the price table. Salt has a row
// but no prefix, so it goes in packs of 30 like crops.
int pack_size(Id item) {
    if (item == WOOD) return WOOD_BUNDLE_SIZE;
    if (item == STONE) return STONE_BUNDLE_SIZE;
    if (item == id("craft_scarf") || item.text().starts_with("product_")) return PRODUCT_PACK_SIZE;
    return BY_ITEM.has(item) || CropCatalog::harvest_item_sell_gold(item) > 0 ? CROP_PACK_SIZE : 0;
}

// The table here wins over the crop's own sell_gold. A crop listed in both needs a new price in
// both places.
int sell_unit_gold(Id item) {
    const UnitPrice* price = BY_ITEM.find(item);
    return price ? price->gold : CropCatalog::harvest_item_sell_gold(item);
}

// Falls in a straight line between the two ends: 25 in stock gives 2.5, 50 gives 2.
double stock_sell_mult(int64_t stock_qty) {
    if (stock_qty <= 0) return 3.0;
    if (stock_qty >= STOCK_SELL_SOFT_CAP) return 1.0;
    return 3.0 - 2.0 * static_cast<double>(stock_qty) / STOCK_SELL_SOFT_CAP;
}

double event_sell_mult(Id world_event) { return world_event == id("price_boom") ? 2.0 : 1.0; }

// Adding 0.5 rounds to the nearest coin. Amounts of 0 or less, and any without a raise, come back
// untouched and skip the trip through double.
int64_t apply_sell_mult(int64_t gold, Id world_event) {
    const double mult = event_sell_mult(world_event);
    return gold <= 0 || mult <= 1.0 ? gold : static_cast<int64_t>(static_cast<double>(gold) * mult + 0.5);
}

// For 60 corn with 50 in stock: 10 * 60 = 600, times 2 for the stock is 1200, and a price boom
// makes it 2400. Fractions are dropped once, on the whole sum.
int64_t sell_total_gold(Id item, int64_t qty, const Market& market) {
    if (qty <= 0) return 0;
    const int pack = pack_size(item);
    // The test for 0 has to stand first, as the remainder by a pack of 0 is undefined.
    if (pack == 0 || qty % pack != 0) return NO_WHOLE_PACKS;
    int64_t gold;
    if (item == WOOD) gold = qty / pack * WOOD_BUNDLE_GOLD;
    else if (item == STONE) gold = qty / pack * STONE_BUNDLE_GOLD;
    else gold = static_cast<int64_t>(static_cast<double>(sell_unit_gold(item) * qty) * stock_sell_mult(market.stock_of(item)));
    return apply_sell_mult(gold, market.world_event);
}

// Here the price of one piece is cut to whole gold before it is multiplied. Wheat with 30 in
// stock: 4 * 2.4 = 9.6 becomes 9, a pack is 270, and 10 pieces bring 270 * 10 * 70 / 3000 = 63.
// Dividing last lets part of a pack count.
int64_t direct_total_gold(Id item, int64_t qty, const Market& market) {
    const int pack = pack_size(item);
    if (qty <= 0 || pack == 0) return 0;
    int64_t pack_gold;
    if (item == WOOD) pack_gold = WOOD_BUNDLE_GOLD;
    else if (item == STONE) pack_gold = STONE_BUNDLE_GOLD;
    else pack_gold = pack * static_cast<int64_t>(sell_unit_gold(item) * stock_sell_mult(market.stock_of(item)));
    return apply_sell_mult(pack_gold * qty * DIRECT_SELL_PCT / (pack * 100), market.world_event);
}

// Whole-number division drops the broken pack: 95 corn give 90, and 29 give 0.
int64_t max_sell_qty(Id item, int64_t owned) {
    const int pack = pack_size(item);
    return owned <= 0 || pack == 0 ? 0 : owned / pack * pack;
}

int64_t carried_weight(std::span<const ItemLine> bag) {
    int64_t weight = 0;
    for (const ItemLine& line : bag) weight += is_sellable(line.item_id) ? line.qty : 0;
    return weight;
}

Text sell_label(Id item) {
    if (!is_sellable(item)) return "ui.town.sell";
    return {"ui.town.sell_lot", {pack_size(item)}};
}

}  // namespace TownEconomy
