// links: tb_rules
// Placement checks run every frame while a player moves a building over the plot: a lookup should stay below 20 ns,
// a check against a full plot below 5 µs, and neither may allocate.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

#include "rules/building_catalog.h"
#include "rules/placement.h"
#include "rules/plot_expansion.h"

static size_t g_allocations = 0;

// Kept out of line: the compiler would see a free() for its own new.
[[gnu::noinline]] void* operator new(size_t size) {
    ++g_allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace {

// 800 things: a farm with fields, an orchard, a cozy house and decor, all but its last rows in use.
Property full_plot() {
    Property plot;
    plot.owner_id = 7;
    for (int y = 0; y < 28; ++y) {
        for (int x = 0; x < 28; ++x) plot.unlocked_cells.push_back({x, y});
    }
    const auto decor = BuildingCatalog::decor_ids();
    for (int i = 0; i < 800; ++i) {
        const int x = i % 28, y = i / 28 % 20;
        const Vec3 at = PBC::cell_to_local(x, y);
        const auto build = [&](Id id, float pos_y) {
            plot.buildings.push_back(
                {.building_id = id, .cell_x = x, .cell_y = y, .place_uid = i + 1, .pos_x = at.x, .pos_y = pos_y, .pos_z = at.z});
        };
        if (i < 300) plot.tiles.push_back({.cell_x = x, .cell_y = y, .tile_id = PBC::TILE_SOIL});
        else if (i < 350) plot.trees.push_back({.cell_x = x, .cell_y = y});
        else if (i < 400) build(id("building_foundation_01"), 0.12f);
        else if (i < 500) build(BuildingCatalog::cozy_wall_ids()[i % 200], 1.18f);
        else if (i < 505) build(BuildingCatalog::house_prefab_ids()[i % 5], 0.0f);
        else build(decor[i % decor.size()], 0.12f);
    }
    return plot;
}

const PlayerView PLAYER{.user_id = 7, .is_admin = true, .inventory = {}};

template <class Query> void measure(benchmark::State& state, Query query) {
    benchmark::DoNotOptimize(query());
    const size_t before = g_allocations;
    for (auto _ : state) benchmark::DoNotOptimize(query());
    state.counters["allocations"] = static_cast<double>(g_allocations - before);
}

// A refused placement would stop at its first reason and measure nothing.
template <class Check> void measure_allowed(benchmark::State& state, Check check) {
    if (!check()) return state.SkipWithError("refused");
    measure(state, check);
}

void find_definition(benchmark::State& state) {
    const auto ids = BuildingCatalog::all_ids();
    size_t i = 0;
    measure(state, [&] { return BuildingCatalog::def(ids[i++ % ids.size()]).price; });
}
BENCHMARK(find_definition);

void place_barn(benchmark::State& state) {
    const Property plot = full_plot();
    measure_allowed(state, [&] { return Placement::can_place_building_at(plot, PLAYER, 10, 23, id("building_barn_l1")); });
}
BENCHMARK(place_barn);

void place_cozy_wall(benchmark::State& state) {
    const Property plot = full_plot();
    measure_allowed(state, [&] { return Placement::can_place_building_at(plot, PLAYER, 10, 23, id("building_cozy_wall_1_01")); });
}
BENCHMARK(place_cozy_wall);

void place_bench_freely(benchmark::State& state) {
    const Property plot = full_plot();
    measure_allowed(state, [&] { return Placement::can_place_building_free(plot, PLAYER, {0, 0.13f, 30}, id("building_decor_bench_01")); });
}
BENCHMARK(place_bench_freely);

void place_soil(benchmark::State& state) {
    const Property plot = full_plot();
    measure_allowed(state, [&] { return Placement::can_place_tile_at(plot, PLAYER, 10, 23, PBC::TILE_SOIL); });
}
BENCHMARK(place_soil);

void find_checkpoint(benchmark::State& state) {
    const Property plot = full_plot();
    measure(state, [&] { return Placement::storage_checkpoint_near(plot, Vec3(0), Vec3(0)); });
}
BENCHMARK(find_checkpoint);

}  // namespace
