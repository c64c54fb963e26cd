// links: tb_engine_scene
#include "engine/scene/scene_tree.h"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

// Times a SceneTree while named nodes come and go, and while many small callbacks run each frame.
// The replaced operator new counts into one plain number for the whole program, and busy_frame
// takes the difference around its timed loop.
static int64_t g_allocations = 0;
[[gnu::noinline]] void* operator new(size_t size) {
    ++g_allocations;
    if (void* room = std::malloc(size)) return room;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* room) noexcept { std::free(room); }
[[gnu::noinline]] void operator delete(void* room, size_t) noexcept { std::free(room); }

// A plot interior: 1,600 named entries built, asked for by name and taken away.
static void named_children(benchmark::State& state) {
    std::vector<std::string> names;
    for (int i = 0; i < 1600; ++i) names.push_back("tile|" + std::to_string(i));
    SceneTree tree;
    Node* plot = tree.root().add<Node>("plot");
    for (auto _ : state) {
        for (const auto& name : names) plot->add<Node>(name);
        for (const auto& name : names) benchmark::DoNotOptimize(plot->child(name));
        plot->free_children();
        tree.run_frame(0);
    }
}
BENCHMARK(named_children)->Unit(benchmark::kMillisecond);

static void busy_frame(benchmark::State& state) {
    SceneTree tree;
    Node* node = tree.root().add<Node>("n");
    for (int i = 0; i < 20000; ++i) node->add<Node>();  // idle nodes must not show
    // Static, so the callbacks can reach it without capturing anything.
    static float sum = 0;
    // The duration is so long that no tween ends during the run, and the load stays at 1000.
    for (int i = 0; i < 1000; ++i) node->tween().run(1e9f, Ease::sine_in_out, [](float t) { sum += t; });
    const auto frame = [&] {
        for (int i = 0; i < 1000; ++i) node->defer([] { sum += 1; });
        tree.run_frame(1.0f / 60);
    };
    // Two frames run before counting, so memory that is first acquired here does not show in the
    // result.
    frame();
    frame();
    const int64_t before = g_allocations;
    for (auto _ : state) frame();
    // Divided by the iterations: 3000 allocations in 1000 frames show as 3.
    state.counters["allocations"] = benchmark::Counter(static_cast<double>(g_allocations - before), benchmark::Counter::kAvgIterations);
}
BENCHMARK(busy_frame)->Unit(benchmark::kMillisecond);
