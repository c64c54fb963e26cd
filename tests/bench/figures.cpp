// links: tb_game_social
#include "engine/input/input.h"
#include "engine/physics/static_body.h"
#include "engine/render/camera3d.h"
#include "engine/scene/scene_tree.h"
#include "game/player/local_player.h"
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
BENCHMARK(crowd)
    ->ArgNames({"players", "unseen"})
    ->Args({10, 0})
    ->Args({100, 0})
    ->Args({100, 1})
    ->Args({1000, 0})
    ->Args({1000, 1})
    ->Unit(benchmark::kMillisecond);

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

// One's own player in a frame: the step through a crowd of posts, the figure and the camera.
static void own_player(benchmark::State& state) {
    SceneTree tree;
    auto* input = tree.add_service<Input>();
    auto* world = tree.root().add<World3D>();
    const auto block = [&](const Vec3& at, const Vec3& size) {
        world->add<StaticBody>(BodyLook{LAYER_GROUND}, box_shape(size))->set_position(at);
    };
    block({0, -1, 0}, {2000, 2, 2000});
    for (int i = 0; i < 3000; ++i) block({static_cast<float>(i % 60) * 3 - 89, 1, static_cast<float>(i / 60) * 3 - 74}, {0.3f, 2, 0.3f});
    auto* player = world->add<LocalPlayer>();
    player->ground_ready({{0, 0, 0}, from_yaw(0), Vec3(1)});
    if (state.range(0)) input->push({.kind = RawEvent::Kind::key, .letter = Key::w, .place = Key::w, .pressed = true});
    for (int i = 0; i < 60; ++i) tree.run_frame(STEP_S);
    for (int i = 0; auto _ : state) {
        if (++i % 600 == 0) player->put_at({0, 0, 0});
        tree.run_frame(STEP_S);
    }
}
BENCHMARK(own_player)->ArgName("walks")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
