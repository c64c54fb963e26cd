// links: tb_rules
#include "rules/achievements.h"
#include "rules/crops.h"
#include "rules/economy.h"
#include "rules/items.h"
#include "rules/vehicles.h"

#include <benchmark/benchmark.h>

// Looking up what an id means happens for every row of every list, each frame.
template <class Look> static void over_ids(benchmark::State& state, std::span<const Id> ids, Look look) {
    // The index wraps by a comparison instead of a division, which would weigh on so short a
    // lookup: three ids give 0, 1, 2, 0. The list must hold at least one id, as the first is read
    // before any check.
    size_t i = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(look(ids[i]));
        i = i + 1 < ids.size() ? i + 1 : 0;
    }
}

static void crop_definition(benchmark::State& state) {
    over_ids(state, CropCatalog::build_seed_ids(), [](Id seed) { return CropCatalog::crop_def(seed); });
}
static void vehicle_definition(benchmark::State& state) {
    over_ids(state, VehicleCatalog::all_ids(), [](Id vehicle) { return VehicleCatalog::get_def(vehicle); });
}
static void achievement_definition(benchmark::State& state) {
    // The ids are copied out before timing, so the loop pays only for def_for. The vector outlives
    // the span that over_ids reads.
    std::vector<Id> ids;
    for (const auto& badge : AchievementCatalog::all_defs()) ids.push_back(badge.id);
    over_ids(state, ids, [](Id badge) { return AchievementCatalog::def_for(badge); });
}
static void item_category(benchmark::State& state) {
    over_ids(state, TownEconomy::priced_items(), [](Id item) { return InvCatalog::category(item); });
}
static void sale_price(benchmark::State& state) {
    MarketStock stock;
    // Every priced item gets an entry, so each lookup in the stock finds one. The market keeps a
    // pointer to the map, which must therefore outlive it.
    for (Id item : TownEconomy::priced_items()) stock[item] = 50;
    const Market market{&stock, {}};
    over_ids(state, TownEconomy::priced_items(), [&](Id item) { return TownEconomy::direct_total_gold(item, 7, market); });
}
static void item_name_shown(benchmark::State& state) {
    // Making the string is part of the timed call.
    over_ids(state, TownEconomy::priced_items(), [](Id item) { return item_name(item).str(); });
}
BENCHMARK(crop_definition);
BENCHMARK(vehicle_definition);
BENCHMARK(achievement_definition);
BENCHMARK(item_category);
BENCHMARK(sale_price);
BENCHMARK(item_name_shown);
