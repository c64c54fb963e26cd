// Buying and selling in town.
#include "rules/crops.h"
#include "rules/economy.h"
#include "rules/item_lines.h"
#include "rules/meals.h"
#include "rules/placement.h"
#include "rules/shop_prices.h"
#include "rules/truck_cargo.h"
#include "server/bag.h"
#include "server/checks.h"
#include "server/deeds.h"
#include "server/life.h"
#include "server/market_memory.h"
#include "server/profile.h"
#include "server/vehicles.h"

#include <algorithm>

namespace {

// Checked before prices are reckoned, so it also keeps products such as price times quantity
// within bounds.
constexpr int64_t MOST_AT_ONCE = 10000;

// The common end of town_sell and direct_sell. The caller reckons the gold first, because the sale
// itself changes the market. Both checks stand before the first change, so a refusal leaves bag,
// purse and market as they were.
Refused settle_sale(Town& town, Visitor& visitor, Id item, int64_t qty, int64_t gold) {
    Account& me = *visitor.account;
    if (item_qty(me.inventory, item) < qty) return "no tienes suficientes";
    if (sellable_qty(town, me, item) < qty) return "el pueblo no recompra hoy lo que te vendió";
    take_away(me, item, qty);
    me.gold += gold;
    change_market(town, item, qty);
    town.keep(me);
    AnswerPatch news = purse(me);
    news.set(&Answer::item_id, item);
    news.set(&Answer::qty, qty);
    news.set(&Answer::gold_reward, gold);
    news.set(&Answer::market_stock, town.record.market);
    visitor.say(Say::sell_ok, news);
    count_deed(town, visitor, "sell_count");
    count_deed(town, visitor, "sell_qty", qty);
    count_deed(town, visitor, "gold_earned", gold);
    if (item == id("item_wood")) count_deed(town, visitor, "sell_wood", qty);
    // The price serves only as a test here: an item with a harvest price counts as a crop,
    // whatever was paid for it now.
    if (CropCatalog::harvest_item_sell_gold(item) > 0) count_deed(town, visitor, "sell_crop", qty);
    return "";
}

Refused town_sell(Town& town, Visitor& visitor, const ItemQty& asked) {
    if (Refused no = in_town(visitor)) return no;
    // Asked before is_sellable, so that whoever brings grain is sent to the grain elevator and
    // does not just hear that it cannot be sold.
    if (TruckCargo::is_silo_item(asked.item_id)) return "vende cereales en el elevador de granos";
    if (!TownEconomy::is_sellable(asked.item_id)) return "no se puede vender aquí";
    if (asked.qty <= 0 || asked.qty > MOST_AT_ONCE) return "qty required";
    const MarketStock stock = market_stock(town);
    const int64_t gold = TownEconomy::sell_total_gold(asked.item_id, asked.qty, {&stock, town.record.world_event});
    // A marker and not a sum. It must be caught here, or settle_sale would add it to the purse as
    // gold.
    if (gold == TownEconomy::NO_WHOLE_PACKS) return "item/qty inválido";
    return settle_sale(town, visitor, asked.item_id, asked.qty, gold);
}

Refused direct_sell(Town& town, Visitor& visitor, const DirectSell& asked) {
    // The place decides what can be sold: goods that another place takes are refused at this one.
    const auto items = TruckCargo::sell_items_for(Id::of(asked.sell_site));
    if (std::find(items.begin(), items.end(), asked.item_id) == items.end()) return "no se puede vender aquí";
    if (asked.qty <= 0 || asked.qty > MOST_AT_ONCE) return "qty required";
    const MarketStock stock = market_stock(town);
    const int64_t gold = TownEconomy::direct_total_gold(asked.item_id, asked.qty, {&stock, town.record.world_event});
    // A refusal ends it here, so the deed for this place counts only real sales.
    if (Refused no = settle_sale(town, visitor, asked.item_id, asked.qty, gold)) return no;
    count_deed(town, visitor, "sell_at_" + asked.sell_site);
    return "";
}

// Whole packs, straight from the vehicle. All lines are good, or nothing is sold.
Refused sell_cargo(Town& town, Visitor& visitor, const VehicleSell& asked) {
    Account& me = *visitor.account;
    OwnVehicle* vehicle = nullptr;
    // at_the_wheel also fills in `vehicle`, which must not be touched before it has agreed.
    if (Refused no = at_the_wheel(visitor, vehicle)) return no;
    if (Refused no = in_town(visitor)) return no;
    const auto items = TruckCargo::sell_items_for(Id::of(asked.sell_site));
    const MarketStock stock = market_stock(town);
    // Lines that passed are gathered here and nothing is taken yet, so a bad last line still
    // leaves the whole load aboard.
    std::vector<ItemLine> sold;
    for (const CargoPacks& line : asked.loads) {
        if (std::find(items.begin(), items.end(), line.item_id) == items.end()) return "no se puede vender aquí";
        // An item may stand in one line only. Each line is compared with the full cargo, so with
        // 10 aboard two lines of 8 would both pass and 16 would be taken.
        if (line.packs <= 0 || line.packs > MOST_AT_ONCE || item_qty(sold, line.item_id) > 0) return "línea inválida";
        // Lines count packs, the cargo counts pieces: 3 packs of 20 need 60 aboard. The
        // multiplication is done in 64 bits.
        const int64_t qty = int64_t(line.packs) * TownEconomy::pack_size(line.item_id), aboard = item_qty(vehicle->cargo, line.item_id);
        if (aboard < qty) return "no tienes suficientes";
        if (sellable_qty(town, me, line.item_id, aboard) < qty) return "el pueblo no recompra hoy lo que te vendió";
        sold.push_back({line.item_id, qty});
    }
    if (sold.empty()) return "selecciona carga a vender";
    // The client may name the sum it expects, but it holds only if paid_of_late confirms it for
    // just this load. Otherwise the load is priced by the present stock.
    const bool agreed = asked.gold && paid_of_late(town, sold, *asked.gold);
    const int64_t gold = agreed ? *asked.gold : load_gold(sold, {&stock, town.record.world_event});
    // Only now does anything change. The price is already fixed, so the lines sold first do not
    // make the later ones cheaper.
    for (const ItemLine& line : sold) {
        add_items(vehicle->cargo, line.item_id, -line.qty);
        change_market(town, line.item_id, line.qty);
    }
    me.gold += gold;
    town.keep(me);
    AnswerPatch news = purse(me);
    news.set(&Answer::vehicle_cargo, vehicle->cargo);
    news.set(&Answer::gold_reward, gold);
    news.set(&Answer::market_stock, town.record.market);
    visitor.say(Say::vehicle_sell_ok, news);
    // Each line counts as a sale of its own, so a load of wood and wheat gives two. The gold is
    // counted once, for the whole load.
    for (const ItemLine& line : sold) {
        count_deed(town, visitor, "sell_count");
        count_deed(town, visitor, "sell_qty", line.qty);
        if (line.item_id == id("item_wood")) count_deed(town, visitor, "sell_wood", line.qty);
        if (CropCatalog::harvest_item_sell_gold(line.item_id) > 0) count_deed(town, visitor, "sell_crop", line.qty);
    }
    count_deed(town, visitor, "gold_earned", gold);
    count_deed(town, visitor, "sell_at_" + asked.sell_site);
    return "";
}

// Meals and goods of the town come out of its market.
Refused in_stock(const Town& town, const MarketStock& stock, Id item, int64_t qty) {
    // A dish has no stock of its own: there are as many as the market's ingredients allow. During
    // a shortage no dish is sold, whatever the market holds.
    if (const MealCatalog::Dish* dish = MealCatalog::dish_def(item)) {
        const bool made = town.record.world_event != id("shortage") && MealCatalog::max_craftable(stock, dish->needs) >= qty;
        return made ? "" : "plato no disponible (faltan ingredientes)";
    }
    const auto raw = MealCatalog::raw_market();
    const bool of_town = std::find(raw.begin(), raw.end(), item) != raw.end();
    // Goods that are neither a dish nor from the raw market never run out.
    return of_town && stock_qty(stock, item) < qty ? "sin stock en el supermercado" : "";
}

// The counterpart of in_stock, and the two must agree on what uses up the market. Three dishes
// that each need 2 of an ingredient take 6 of it.
void take_from_market(Town& town, Id item, int64_t qty) {
    const auto raw = MealCatalog::raw_market();
    if (std::find(raw.begin(), raw.end(), item) != raw.end()) change_market(town, item, -qty);
    if (const MealCatalog::Dish* dish = MealCatalog::dish_def(item))
        for (const MealCatalog::Need& need : dish->needs)
            if (need.qty > 0) change_market(town, need.item, -need.qty * qty);
}

// All refusals come before the first change, so a purchase happens completely or not at all. Stock
// and price come from the same reading of the market.
Refused buy(Town& town, Visitor& visitor, const ItemQty& asked) {
    Account& me = *visitor.account;
    const Id item = asked.item_id;
    if (Refused no = in_town(visitor)) return no;
    if (asked.qty <= 0) return "qty required";
    if (asked.qty > MOST_AT_ONCE) return "qty too high";
    const MarketStock stock = market_stock(town);
    const int64_t price = ShopPrices::unit_price(item, {&stock, town.record.world_event});
    // No price means not for sale. Without this check such an item would be given away for
    // nothing.
    if (price <= 0) return "unknown item";
    if (me.level < ShopPrices::unlock_level(item)) return "aún no desbloqueada";
    // Whoever has no land is judged against an empty plot, so the same rule serves for him.
    const Property none;
    const Plot* plot = town.own_plot(me);
    if (const auto use = Placement::has_use_for(plot ? plot->record : none, me.inventory, item, asked.qty); !use)
        return std::string(use.why_not);
    if (Refused no = in_stock(town, stock, item, asked.qty)) return no;
    // Only goods that can be sold again count towards what he can carry; seeds or tools that the
    // town does not buy ask for no room.
    if (Refused no = can_carry(me, TownEconomy::is_sellable(item) ? asked.qty : 0)) return no;
    const int64_t gold = price * asked.qty;
    if (Refused no = can_pay(me, gold)) return no;

    me.gold -= gold;
    give(me, item, asked.qty);
    // Noted apart from the bag, since a sale is refused for goods that the town itself sold him
    // that day.
    remember_bought(town, me, item, asked.qty);
    // Comes after the price was taken, so this purchase makes only the next one dearer or cheaper,
    // not itself.
    take_from_market(town, item, asked.qty);
    town.keep(me);
    AnswerPatch news = purse(me);
    news.set(&Answer::item_id, item);
    news.set(&Answer::qty, asked.qty);
    news.set(&Answer::gold_spent, gold);
    news.set(&Answer::market_stock, town.record.market);
    visitor.say(Say::shop_ok, news);
    tell_bought(town, visitor);
    return "";
}

}  // namespace

// Registered with `on` and not `on_anyone`: whoever is not signed in is refused before these
// functions run, which is why they use visitor.account without a check.
void add_shops(Requests& requests) {
    requests.on(Ask::shop_buy, &buy);
    requests.on(Ask::town_sell, &town_sell);
    requests.on(Ask::direct_sell, &direct_sell);
    requests.on(Ask::vehicle_sell_cargo, &sell_cargo);
}
