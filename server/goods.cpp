// Eating, throwing away, buying and selling.
#include "base/text.h"
#include "rules/animals.h"
#include "rules/building_catalog.h"
#include "rules/crops.h"
#include "rules/economy.h"
#include "rules/meals.h"
#include "rules/plot_grid.h"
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

// What the supermarket's prices become by the day's event.
double event_price_mult(Id event) {
    if (event == id("festival")) return 0.9;
    if (event == id("drought")) return 1.25;
    if (event == id("shortage")) return 1.5;
    return event == id("abundance") ? 0.75 : 1;
}

// Gold for one piece in the supermarket; 0 for what it does not sell.
int64_t unit_price(const Town& town, Id item, const MarketStock& stock) {
    const double mult = event_price_mult(town.record.world_event);
    if (const int64_t seed = CropCatalog::seed_shop_price(item); seed > 0) return static_cast<int64_t>(static_cast<double>(seed) * mult);
    if (const MealCatalog::Dish* dish = MealCatalog::dish_def(item)) return static_cast<int64_t>(dish->price * mult);
    const auto raw = MealCatalog::raw_market();
    if (std::find(raw.begin(), raw.end(), item) != raw.end())
        return static_cast<int64_t>(static_cast<double>(MealCatalog::raw_buy_price(item, stock)) * mult);
    if (item == id("tool_axe")) return 120;
    if (item == id("tool_hammer")) return 95;
    if (item == id("tool_pickaxe")) return 140;
    if (item == PBC::TILE_SOIL) return 5;
    if (const AnimalCatalog::AnimalDef* animal = AnimalCatalog::def(item)) return animal->price;
    const BuildingDef& building = BuildingCatalog::def(item);
    return building.admin_only ? 0 : building.price;
}

Refused buy(Town& town, Visitor& visitor, const ItemQty& asked) {
    Account& me = *visitor.account;
    if (asked.qty <= 0) return "qty required";
    if (asked.qty > MOST_AT_ONCE) return "qty too high";
    const MarketStock stock = stock_of(town);
    const int64_t price = unit_price(town, asked.item_id, stock);
    if (price <= 0) return "unknown item";
    if (CropCatalog::seed_shop_price(asked.item_id) > 0 && me.level < CropCatalog::seed_unlock_level(asked.item_id))
        return "aún no desbloqueada";
    if (const BuildingDef& building = BuildingCatalog::def(asked.item_id); building.price > 0 && me.level < building.unlock_level)
        return "aún no desbloqueada";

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
