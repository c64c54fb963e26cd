// links: tb_game_caves
#include "base/time.h"
#include "engine/scene/scene_tree.h"
#include "game/caves/hill_view.h"

#include <benchmark/benchmark.h>

#include <algorithm>

namespace {

std::vector<int32_t> all_rock(const Mines::Hill& hill) {
    std::vector<int32_t> cells;
    for (int cell = 0; cell < Mines::CELLS; ++cell)
        if (Mines::diggable(hill, cell)) cells.push_back(cell);
    return cells;
}

}  // namespace

// One blow of the pick: the new hole is seen and felt when it returns. Bound: 2 ms.
static void blow(benchmark::State& state) {
    SceneTree tree;
    const Mines::Hill& plan = Mines::hills()[0];
    auto* hill = tree.root().add<World3D>()->add<HillView>(plan);
    hill->finish();
    std::vector<int32_t> dug;
    float along = 0;
    for (auto _ : state) {
        if (along > 6) dug.clear(), along = 0;
        const auto cells = Mines::cells_of_blow(plan, plan.corner + Vec3(21 + along, 1.5f, 24));
        dug.insert(dug.end(), cells.begin(), cells.end());
        hill->set_dug(dug);
        hill->finish();
        along += 1;
    }
}
BENCHMARK(blow)->Unit(benchmark::kMillisecond);

// A hill out of which all was dug that can be, as a newcomer gets it. Its longest slice may take 6 ms.
static void hollow_hill(benchmark::State& state) {
    const Mines::Hill& plan = Mines::hills()[0];
    const std::vector<int32_t> dug = all_rock(plan);
    double longest = 0;
    for (auto _ : state) {
        SceneTree tree;
        auto* hill = tree.root().add<World3D>()->add<HillView>(plan);
        hill->set_dug(dug);
        for (bool more = true; more;) {
            const double before = thread_work_ms();  // not what a busy machine takes in between
            more = hill->work();
            longest = std::max(longest, thread_work_ms() - before);
        }
    }
    state.counters["cells"] = static_cast<double>(dug.size());
    state.counters["longest_slice_ms"] = longest;
}
BENCHMARK(hollow_hill)->Unit(benchmark::kMillisecond);
