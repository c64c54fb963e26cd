// links: tb_game_build_mode
// What building costs each frame on a farm of a thousand pieces, and what the panel's largest tab costs.
#include "game/build_mode/build_cards.h"
#include "game/build_mode/pick.h"
#include "rules/plot_expansion.h"
#include "tests/engine_gui/screen.h"

#include <benchmark/benchmark.h>

namespace {

// Ten rows of houses: foundations, walls of three stories, floors.
Property thousand_pieces() {
    Property plot;
    plot.owner_id = 7;
    // With all expansion packs the plot has its full extent.
    for (const PlotExpansion::Pack& pack : PlotExpansion::PACKS) plot.expansion_packs.push_back(pack.id);
    const Id wall = id("building_cozy_wall_1_01"), floor = id("building_cozy_floor_01"), base = id("building_foundation_01");
    // Each cell adds four pieces, so 1000 is met exactly after 250 cells: eight full rows of 28
    // and 26 cells of the ninth. Both loops need the test, or the outer one would start further
    // rows.
    for (int y = 0; y < 28 && plot.buildings.size() < 1000; y += 2)
        for (int x = 0; x < 28 && plot.buildings.size() < 1000; ++x) {
            plot.buildings.push_back(Placement::placed_at(plot, x, y, base));
            // x & 3 runs through 0 to 3, so neighbouring walls differ in that value. The walls are
            // for stories 0 and 1.
            for (int story = 0; story < 2; ++story) plot.buildings.push_back(Placement::placed_at(plot, x, y, wall, x & 3, story));
            plot.buildings.push_back(Placement::placed_at(plot, x, y, floor));
        }
    return plot;
}
// The user id is the same as the plot's owner_id above.
const PlayerView PLAYER{.user_id = 7, .is_admin = true};

// The pointer goes over the farm, as a hand moves it.
BuildRay ray(int turn) {
    // The target sweeps x from -20 to 19 and z from -10 to 12. 40 and 23 have no common factor, so
    // 920 turns pass before a ray repeats, and the timing does not rest on one lucky spot.
    const Vec3 eye(2, 5, 30), to(-20 + static_cast<float>(turn % 40), 0.12f, static_cast<float>(turn % 23) - 10);
    return {eye, glm::normalize(to - eye)};
}

// The argument is the story to build on. The plot is made once, before the loop, so the search for
// a spot is timed without the making.
void a_wall_in_hand(benchmark::State& state) {
    const Property plot = thousand_pieces();
    int turn = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(find_spot({.kind = ThumbKind::building, .item = id("building_cozy_wall_1_01")}, ray(++turn),
                                           {.plot = plot, .player = PLAYER, .story = static_cast<int>(state.range(0))}));
    // The plot's size as JSON text, worked out after the timed loop.
    state.counters["bytes of its list"] = static_cast<double>(write_json(plot).size());
}
BENCHMARK(a_wall_in_hand)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

// The same plot and rays as for the wall, with another item in hand and the story left at its
// default.
void a_lamp_in_hand(benchmark::State& state) {
    const Property plot = thousand_pieces();
    int turn = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(
            find_spot({.kind = ThumbKind::building, .item = id("building_light_path")}, ray(++turn), {.plot = plot, .player = PLAYER}));
}
BENCHMARK(a_lamp_in_hand)->Unit(benchmark::kMicrosecond);

void what_a_click_would_take(benchmark::State& state) {
    const Property plot = thousand_pieces();
    int turn = 0;
    // Two steps are timed together: finding the piece under the ray, then finding what depends on
    // it.
    for (auto _ : state) benchmark::DoNotOptimize(held_down_by(plot, pick_to_delete(ray(++turn), plot, nullptr, nullptr)));
}
BENCHMARK(what_a_click_would_take)->Unit(benchmark::kMicrosecond);

// All houses, laid out and ready to be drawn; then one letter more in the search.
void the_houses_tab(benchmark::State& state) {
    Screen screen({1280, 720});
    auto* cards = screen.add<GuiLayer>(1)->add<BuildCards>();
    // Place and look are set and one frame is run before the loop, so the first layout is not
    // timed.
    cards->place({200, 400, 900, 200});
    cards->look_of = [](const CatalogItem& item) { return CardLook{.name = BuildCatalog::name(item), .amount = Text::plain("x20")}; };
    screen.frame();
    // The argument 1 searches for "par"; 0 searches with an empty text through the same filter.
    const std::string query = state.range(0) ? "par" : "";
    size_t count = 0;
    for (auto _ : state) {
        // The list is fetched anew each round because show_items takes it over; fetching and
        // filtering are thus part of the time.
        std::vector<CatalogItem> items = BuildCatalog::items(id("houses"), "all", false);
        std::erase_if(items, [&](const CatalogItem& item) {
            return !BuildCatalog::matches(BuildCatalog::plain_letters(BuildCatalog::name(item).str()), query);
        });
        // Counted before the move, since a moved-from vector's size cannot be relied on.
        count = items.size();
        cards->show_items(std::move(items));
        screen.frame();
        benchmark::DoNotOptimize(screen.gui.draw());
    }
    state.counters["cards"] = static_cast<double>(count);
}
BENCHMARK(the_houses_tab)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace
