// links: tb_game_social
#include "engine/render/camera3d.h"
#include "game/player/figure.h"
#include "tools/figures/crowd.h"

#include <benchmark/benchmark.h>

// A frame of the square, all of it in the picture; then with the crowd behind the camera.
static void crowd(benchmark::State& state) {
    SceneTree tree;
    auto* world = tree.root().add<World3D>();
    auto* camera = world->add<Camera3D>();
    camera->set_position({0, 3, -25});
    camera->look_at({0, 1, state.range(1) ? -60.0f : 0.0f});
    camera->make_current();
    Crowd crowd(tree, *world, static_cast<int>(state.range(0)), Vec3(0));
    for (int i = 0; i < 60; ++i) crowd.frame(STEP_S);
    for (auto _ : state) crowd.frame(STEP_S);
}
BENCHMARK(crowd)->ArgNames({"players", "unseen"})->Args({10, 0})->Args({100, 0})->Args({100, 1})->Args({1000, 0})->Args({1000, 1})->Unit(benchmark::kMillisecond);

// What it takes to make one figure appear, its files being loaded.
static void one_more(benchmark::State& state) {
    SceneTree tree;
    auto* world = tree.root().add<World3D>();
    world->add<PlayerVisual>()->apply_gear({.shirt = id("shirt_plaid"), .pants = id("pants_blue"), .shoes = id("shoes_work")});
    for (auto _ : state) {
        auto* figure = world->add<PlayerVisual>();
        figure->apply_gear({.shirt = id("shirt_plaid"), .pants = id("pants_blue"), .shoes = id("shoes_work")});
        state.PauseTiming();
        figure->free();
        tree.run_frame(0);
        state.ResumeTiming();
    }
}
BENCHMARK(one_more)->Unit(benchmark::kMicrosecond);
