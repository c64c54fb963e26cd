// links: tb_game_world
// The world without farms and people: how long it takes to stand, and what a frame costs while somebody runs through it.
#include "base/jobs.h"
#include "base/time.h"
#include "engine/render/draw_world.h"
#include "engine/scene/scene_tree.h"
#include "game/world/world_scene.h"

#include <benchmark/benchmark.h>

#include <algorithm>

static WorldScene* enter(SceneTree& tree) {
    auto made = make_world_scene();
    WorldScene* scene = made.get();
    tree.set_scene(std::move(made));
    while (scene->loading() && scene->failure().empty()) {
        collect_jobs();
        tree.run_frame(STEP_S);
    }
    return scene;
}

static void enter_the_world(benchmark::State& state) {
    for (auto _ : state) {
        SceneTree tree;
        benchmark::DoNotOptimize(enter(tree));
    }
}
BENCHMARK(enter_the_world)->Unit(benchmark::kMillisecond)->UseRealTime();

// From farm to farm through the town at a run; the ground comes and goes around the runner.
static void run_through(benchmark::State& state) {
    SceneTree tree;
    WorldScene* scene = enter(tree);
    auto* runner = scene->add<Node3D>();
    runner->join(id("player"));
    std::vector<double> frames;
    float way = 0;
    for (auto _ : state) {
        way += 7.3f * STEP_S;
        runner->set_position({std::fmod(way, 1200.0f) - 600, 6, 12});
        scene->part<DrawWorld>().seen_from(runner->position(), 400);
        const Stopwatch watch;
        collect_jobs();
        tree.run_frame(STEP_S);
        scene->part<DrawWorld>().refresh();
        frames.push_back(watch.ms());
    }
    std::sort(frames.begin(), frames.end());
    state.counters["ms in 99 of 100"] = frames[frames.size() * 99 / 100];
    state.counters["ms at most"] = frames.back();
}
BENCHMARK(run_through)->Unit(benchmark::kMillisecond)->Iterations(10000);
