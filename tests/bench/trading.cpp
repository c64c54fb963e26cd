// links: tb_game_items tb_game_shops tb_engine_canvas
// What the bag and the shops cost: opened, another tab, one changed item; each with the frame that lays them out.
#include "game/items/inventory_ui.h"
#include "game/shops/shop_catalog.h"
#include "game/shops/unified_shop_ui.h"
#include "session/profile.h"
#include "tests/game_ui_kit/kit.h"

#include <benchmark/benchmark.h>

namespace {

// A purse for everything, and one of each of fifty things.
struct Trader : Kit {
    Trader() {
        sign_in();
        Profile& me = net.profile;
        me.level = 60;
        me.gold = 1'000'000;
        // The loop walks through the whole food list, but the size check stops the filling at
        // fifty kinds, twenty of each.
        for (const ShopEntry& entry : ShopConfig::build_items("food", net))
            if (me.inventory.size() < 50) me.inventory.push_back({Id::of(entry.key), 20});
        frame();
    }
    void show() {
        frame();
        benchmark::DoNotOptimize(gui.draw().size());
    }
};

// The window is opened once before the loop, so the work of a very first opening is not counted
// and each round has something to close. Closing and the frame after it run with the clock
// stopped.
template <class Window> void opening(benchmark::State& state, const Visit& visit) {
    Trader trader;
    auto* window = trader.tree.scene()->add<Window>();
    window->open_for(visit);
    trader.show();
    for (auto _ : state) {
        state.PauseTiming();
        window->close();
        trader.show();
        state.ResumeTiming();
        window->open_for(visit);
        trader.show();
    }
}
// Plain names for the two instances, because the capture macro prints its first argument: the
// report says bag_opens/filled.
constexpr auto &bag_opens = opening<InventoryUI>, &shop_opens = opening<UnifiedShopUI>;

void bag_one_item_changes(benchmark::State& state) {
    Trader trader;
    trader.tree.scene()->add<InventoryUI>()->open_for({});
    trader.show();
    for (auto _ : state) {
        // Needs at least 21 kinds in the bag. The amount is written first and the change told
        // afterwards, so the frame lays out the new number.
        ++trader.net.profile.inventory[20].qty;
        trader.net.changed();
        trader.show();
    }
}

void shop_other_tab(benchmark::State& state) {
    Trader trader;
    auto* shop = trader.tree.scene()->add<UnifiedShopUI>();
    shop->open_for({.detail = "food"});
    trader.show();
    const auto tabs = ShopConfig::categories("food");
    size_t tab = 0;
    for (auto _ : state) {
        // Counts up before the remainder is taken: with four tabs it goes 1, 2, 3, 0. The list
        // must not be empty.
        shop->set_tab(tabs[++tab % tabs.size()].id);
        trader.show();
    }
}

// The tab with all cards, from one with three.
void shop_all_again(benchmark::State& state) {
    Trader trader;
    auto* shop = trader.tree.scene()->add<UnifiedShopUI>();
    shop->open_for({.detail = "food"});
    trader.show();
    for (auto _ : state) {
        state.PauseTiming();
        // Leaving the full tab is not timed, but has its own frame, so that the timed call really
        // has to bring all cards back.
        shop->set_tab(id("tools"));
        trader.show();
        state.ResumeTiming();
        shop->set_tab(id("all"));
        trader.show();
    }
}

}  // namespace

BENCHMARK_CAPTURE(bag_opens, filled, Visit{});
BENCHMARK(bag_one_item_changes);
BENCHMARK_CAPTURE(shop_opens, food, Visit{.detail = "food"});
BENCHMARK(shop_other_tab);
BENCHMARK(shop_all_again);
