/*
 * Remembers what each account bought in town and which stocks the market had of late. Bought goods
 * are kept as entries with an end time, and sellable_qty holds back as many as are still
 * remembered, wherever the owner has put them. hand_on carries the entries along when goods change
 * hands, and forget_used_up drops those that ran out or whose goods are gone. remember_market
 * records the recent markets that paid_of_late searches for one that gives a certain sum.
 */
#include "server/market_memory.h"

#include "records/messages/bought.h"
#include "rules/economy.h"
#include "rules/item_lines.h"
#include "server/bag.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int64_t REMEMBERED_S = 24 * 3600, AS_ONE_S = 3600;
constexpr double PRICES_HOLD_S = 60;

// Wherever a good of theirs may lie. A place that is left out here would wash bought goods clean.
int64_t owned_qty(Town& town, const Account& who, Id item) {
    const Plot* plot = town.own_plot(who);
    int64_t qty = item_qty(who.inventory, item) + (plot ? item_qty(plot->record.stored, item) : 0);
    for (const OwnVehicle& vehicle : who.garage) qty += item_qty(vehicle.cargo, item);
    return qty;
}

int64_t remembered(const Town& town, const Account& who, Id item) {
    int64_t qty = 0;
    // Entries past their time do not count even while they are still in the list, so the result
    // does not depend on when forget_used_up last ran.
    for (const Bought& bought : who.bought)
        if (bought.item == item && bought.until > town.now_s()) qty += bought.qty;
    return qty;
}

// What was bought within an hour is one entry, or whoever buys piece by piece would fill his record.
void add(Account& who, Id item, int64_t qty, int64_t until) {
    for (Bought& bought : who.bought) {
        // Ends up to 3600 seconds apart are merged, and the entry already there keeps its own end:
        // 10000 and 13600 become one at 10000, while 13601 starts another.
        if (bought.item != item || std::abs(bought.until - until) > AS_ONE_S) continue;
        bought.qty += qty;
        return;
    }
    who.bought.push_back({item, qty, until});
}

}  // namespace

void remember_bought(Town& town, Account& who, Id item, int64_t qty) {
    if (qty > 0 && TownEconomy::is_sellable(item)) add(who, item, qty, town.now_s() + REMEMBERED_S);
}

int64_t sellable_qty(Town& town, const Account& who, Id item) { return sellable_qty(town, who, item, item_qty(who.inventory, item)); }

int64_t sellable_qty(Town& town, const Account& who, Id item, int64_t at_hand) {
    // Someone with 10 at hand and 20 in storage who bought 25 may sell 5. Had he bought 5, the 25
    // left would be cut to the 10 at hand. More remembered than owned gives 0.
    return std::clamp<int64_t>(owned_qty(town, who, item) - remembered(town, who, item), 0, at_hand);
}

void tell_bought(Town& town, Visitor& visitor) {
    BoughtInTown news;
    for (const Bought& bought : visitor.account->bought)
        if (bought.until > town.now_s()) add_items(news.bought, bought.item, bought.qty);
    visitor.say(Say::bought_in_town, news);
}

bool hand_on(Account& from, Account& to, Id item, int64_t qty) {
    if (!take_away(from, item, qty)) return false;
    give(to, item, qty);
    // The bought ones go first, each with its own hour.
    for (Bought& bought : from.bought) {
        if (bought.item != item) continue;
        // Handing over 10 with entries of 4 and 3 moves both, and the other 3 arrive unmarked. The
        // old end goes along, so passing goods on does not start a new day.
        const int64_t moved = std::min(qty, bought.qty);
        if (moved <= 0) continue;
        add(to, item, moved, bought.until);
        bought.qty -= moved;
        qty -= moved;
    }
    // Emptied entries are removed after the loop, because erasing inside it would upset the
    // iteration.
    std::erase_if(from.bought, [](const Bought& bought) { return bought.qty <= 0; });
    return true;
}

void forget_used_up(Town& town, Account& who) {
    // The expired ones must go first: remembered leaves them out, and the loop below would
    // otherwise take from entries that were not counted.
    std::erase_if(who.bought, [&](const Bought& bought) { return bought.until <= town.now_s(); });
    std::vector<Id> looked_at;
    for (const Bought& first : who.bought) {
        const Id item = first.item;
        if (std::find(looked_at.begin(), looked_at.end(), item) != looked_at.end()) continue;
        looked_at.push_back(item);
        // With 10 remembered and 6 owned, 4 have been used up and are forgotten, earliest entries
        // in the list first. The list looked_at keeps an item with several entries from being
        // worked out twice.
        int64_t gone = remembered(town, who, item) - owned_qty(town, who, item);
        for (Bought& bought : who.bought) {
            if (gone <= 0 || bought.item != item) continue;
            const int64_t forgotten = std::min(gone, bought.qty);
            bought.qty -= forgotten;
            gone -= forgotten;
        }
    }
    std::erase_if(who.bought, [](const Bought& bought) { return bought.qty <= 0; });
}

MarketStock market_stock(const Town& town) {
    MarketStock stock;
    for (const ItemLine& line : town.record.market) stock.emplace_back(line.item_id, line.qty);
    return stock;
}

void remember_market(Town& town) {
    auto& past = town.past_markets;
    std::erase_if(past, [&](const PastMarket& market) { return market.until < town.now(); });
    const double until = town.now() + PRICES_HOLD_S;
    MarketStock stock = market_stock(town);
    // While stock and event stay the same, the last entry just lasts longer. A new one is added
    // when either changes, so the list does not grow with every second.
    if (!past.empty() && past.back().event == town.record.world_event && past.back().stock == stock) past.back().until = until;
    else past.push_back({std::move(stock), town.record.world_event, until});
}

int64_t load_gold(std::span<const ItemLine> load, const Market& market) {
    int64_t gold = 0;
    // Each line is priced on the same given stock: what one line sells does not lower the price of
    // the next.
    for (const ItemLine& line : load) gold += TownEconomy::sell_total_gold(line.item_id, line.qty, market);
    return gold;
}

bool paid_of_late(const Town& town, std::span<const ItemLine> load, int64_t gold) {
    // The sum must match exactly what one of the remembered markets gives. A market stays in the
    // list for 60 seconds after it was last the current one, so a price shown shortly before a
    // change is still found.
    return std::any_of(town.past_markets.begin(), town.past_markets.end(), [&](const PastMarket& market) {
        return load_gold(load, {&market.stock, market.event}) == gold;
    });
}
