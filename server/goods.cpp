// Eating, throwing away, buying and selling.
#include "base/text.h"
#include "rules/crops.h"
#include "rules/economy.h"
#include "rules/meals.h"
#include "rules/shop_prices.h"
#include "rules/truck_cargo.h"
#include "server/bag.h"
#include "server/checks.h"
#include "server/deeds.h"
#include "server/life.h"
#include "server/profile.h"

#include <algorithm>

namespace {

constexpr int64_t MOST_AT_ONCE = 10000;

Refused eat(Town& town, Visitor& visitor, const OfItem& asked) {
    Account& me = *visitor.account;
    if (!asked.item_id) return "sin comida en inventario";
    if (!MealCatalog::is_edible(asked.item_id)) return "no se puede comer eso";
    if (!take_away(me, asked.item_id, 1)) return "no tienes ese item";
    const MealCatalog::Dish* dish = MealCatalog::dish_def(asked.item_id);
    const float hunger = dish ? static_cast<float>(dish->hunger) : MealCatalog::hunger_restore_hint(asked.item_id);
    const float stamina = dish ? static_cast<float>(dish->stamina) : hunger / 2;
    me.hunger = std::min(100.0f, me.hunger + hunger);
    me.stamina = std::min(100.0f, me.stamina + stamina);
    town.keep(me);
    AnswerPatch news;
    news.set(&Answer::hunger, me.hunger);
    news.set(&Answer::stamina, me.stamina);
    news.set(&Answer::inventory, me.inventory);
    visitor.say(Say::eat_ok, news);
    return "";
}

Refused discard(Town& town, Visitor& visitor, const ItemQty& asked) {
    Account& me = *visitor.account;
    if (!asked.item_id || asked.qty <= 0) return "item/qty inválido";
    if (!take_away(me, asked.item_id, asked.qty)) return "no tienes suficientes";
    town.keep(me);
    AnswerPatch news;
    news.set(&Answer::inventory, me.inventory);
    news.set(&Answer::equipped_gear, me.gear);
    news.set(&Answer::item_id, asked.item_id);
    news.set(&Answer::qty, asked.qty);
    visitor.say(Say::discard_ok, news);
    return "";
}

Refused settle_sale(Town& town, Visitor& visitor, Id item, int64_t qty, int64_t gold) {
    Account& me = *visitor.account;
    if (!take_away(me, item, qty)) return "no tienes suficientes";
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
    if (CropCatalog::harvest_item_sell_gold(item) > 0) count_deed(town, visitor, "sell_crop", qty);
    return "";
}

MarketStock stock_of(const Town& town) {
    MarketStock stock;
    for (const ItemLine& line : town.record.market) stock.emplace_back(line.item_id, line.qty);
    return stock;
}

Refused town_sell(Town& town, Visitor& visitor, const ItemQty& asked) {
    if (!TownEconomy::is_sellable(asked.item_id)) return "no se puede vender aquí";
    if (asked.qty <= 0 || asked.qty > MOST_AT_ONCE) return "qty required";
    const MarketStock stock = stock_of(town);
    const int64_t gold = TownEconomy::sell_total_gold(asked.item_id, asked.qty, {&stock, town.record.world_event});
    if (gold == TownEconomy::NO_WHOLE_PACKS) return "item/qty inválido";
    return settle_sale(town, visitor, asked.item_id, asked.qty, gold);
}

Refused direct_sell(Town& town, Visitor& visitor, const DirectSell& asked) {
    const auto items = TruckCargo::sell_items_for(Id::of(asked.sell_site));
    if (std::find(items.begin(), items.end(), asked.item_id) == items.end()) return "no se puede vender aquí";
    if (asked.qty <= 0 || asked.qty > MOST_AT_ONCE) return "qty required";
    const MarketStock stock = stock_of(town);
    return settle_sale(town, visitor, asked.item_id, asked.qty,
                       TownEconomy::direct_total_gold(asked.item_id, asked.qty, {&stock, town.record.world_event}));
}

Refused buy(Town& town, Visitor& visitor, const ItemQty& asked) {
    Account& me = *visitor.account;
    if (asked.qty <= 0) return "qty required";
    if (asked.qty > MOST_AT_ONCE) return "qty too high";
    const MarketStock stock = stock_of(town);
    const int64_t price = ShopPrices::unit_price(asked.item_id, {&stock, town.record.world_event});
    if (price <= 0) return "unknown item";
    if (me.level < ShopPrices::unlock_level(asked.item_id)) return "aún no desbloqueada";

    // Meals and goods of the town come out of its market.
    const MealCatalog::Dish* dish = MealCatalog::dish_def(asked.item_id);
    const auto raw = MealCatalog::raw_market();
    const bool of_town = std::find(raw.begin(), raw.end(), asked.item_id) != raw.end();
    if (dish && MealCatalog::max_craftable(stock, dish->needs) < asked.qty) return "plato no disponible (faltan ingredientes)";
    if (of_town && stock_qty(stock, asked.item_id) < asked.qty) return "sin stock en el supermercado";
    if (Refused no = can_carry(me, TownEconomy::is_sellable(asked.item_id) ? asked.qty : 0)) return no;
    const int64_t gold = price * asked.qty;
    if (Refused no = can_pay(me, gold)) return no;

    me.gold -= gold;
    give(me, asked.item_id, asked.qty);
    if (dish)
        for (const MealCatalog::Need& need : dish->needs)
            if (need.qty > 0) change_market(town, need.item, -need.qty * asked.qty);
    if (of_town) change_market(town, asked.item_id, -asked.qty);
    town.keep(me);
    AnswerPatch news = purse(me);
    news.set(&Answer::item_id, asked.item_id);
    news.set(&Answer::qty, asked.qty);
    news.set(&Answer::gold_spent, gold);
    if (dish || of_town) news.set(&Answer::market_stock, town.record.market);
    visitor.say(Say::shop_ok, news);
    return "";
}

// Nothing is ever on its way: online orders are not taken yet.
Refused poll_delivery(Town&, Visitor& visitor, const Nothing&) {
    visitor.say(Say::delivery_none, Nothing{});
    return "";
}

Refused newspaper_read(Town& town, Visitor& visitor, const NewspaperRead& asked) {
    if (asked.edition_id.empty()) return "edición vacía";
    visitor.account->newspaper_last_read = text_start(asked.edition_id, 120);
    town.keep(*visitor.account);
    AnswerPatch news;
    news.set(&Answer::newspaper_last_read, visitor.account->newspaper_last_read);
    visitor.say(Say::newspaper_ok, news);
    return "";
}

}  // namespace

void add_goods(Requests& requests) {
    requests.on(Ask::action_eat, &eat);
    requests.on(Ask::action_discard, &discard);
    requests.on(Ask::town_sell, &town_sell);
    requests.on(Ask::direct_sell, &direct_sell);
    requests.on(Ask::shop_buy, &buy);
    requests.on(Ask::delivery_poll, &poll_delivery);
    requests.on(Ask::newspaper_read, &newspaper_read);
}
