// What the town pays for the player's goods. The server settles every sale; windows show the same figures before.
#pragma once

#include "base/fields.h"
#include "base/text.h"
#include "records/plot.h"

#include <span>

// How much of each good the town's market holds.
using MarketStock = Dictionary<int64_t>;
inline int64_t stock_qty(const MarketStock& stock, Id item) {
    const int64_t* qty = stock.find(item);
    return qty ? *qty : 0;
}

// What a sale depends on besides the goods. A default one stands for a market that pays plain prices.
struct Market {
    const MarketStock* stock = nullptr;  // nullptr: unknown, counts as plenty
    Id world_event;

    int64_t stock_of(Id item) const;
};

namespace TownEconomy {

constexpr int WOOD_BUNDLE_SIZE = 50, WOOD_BUNDLE_GOLD = 333;
constexpr int STONE_BUNDLE_SIZE = 50, STONE_BUNDLE_GOLD = 80;
constexpr int CROP_PACK_SIZE = 30;
constexpr int PRODUCT_PACK_SIZE = 20;
constexpr int DIRECT_SELL_PCT = 70;       // of the wholesale value
constexpr int STOCK_SELL_SOFT_CAP = 100;  // from here on the market pays the plain price

constexpr int64_t NO_WHOLE_PACKS = -1;

std::span<const Id> priced_items();  // in the order in which lists show them
int pack_size(Id item);              // 0: the town does not buy it
inline bool is_sellable(Id item) { return pack_size(item) > 0; }
int sell_unit_gold(Id item);  // 0 for wood and stone, which are paid by the pack

double stock_sell_mult(int64_t stock_qty);  // 3 for goods that the market lacks, falling to 1
double event_sell_mult(Id world_event);
int64_t apply_sell_mult(int64_t gold, Id world_event);

// Wholesale, in whole packs; NO_WHOLE_PACKS for any other quantity and for what the town does not buy.
int64_t sell_total_gold(Id item, int64_t qty, const Market& market = {});
// From a truck, any quantity.
int64_t direct_total_gold(Id item, int64_t qty, const Market& market = {});
int64_t max_sell_qty(Id item, int64_t owned);
// What a bag weighs: each piece of whatever the town buys counts as one, all else as nothing.
int64_t carried_weight(std::span<const ItemLine> bag);
Text sell_label(Id item);

}  // namespace TownEconomy
