// links: tb_game_water
// A question for water, as feet, wheels, animals and fireflies ask it on every step, in the valley as it is.
#include "engine/scene/scene_tree.h"
#include "game/common/farm_water_query.h"
#include "game/common/ground.h"
#include "game/water/water_lake.h"

#include <benchmark/benchmark.h>

static void ask(benchmark::State& state) {
    SceneTree tree;
    auto scene = std::make_unique<World3D>("World");
    auto ground = std::make_shared<Terrain>();
    ground->load_folder("terrain_data");
    scene->add<TerrainView>("Terrain")->share(ground);
    auto* water = scene->add<WaterLake>();
    tree.set_scene(std::move(scene));
    for (int i = 0; i < 3; ++i) tree.run_frame(STEP_S);
    constexpr Vec3 PLACES[] = {{0, 6, 0}, {60, 5, -220}, {160, 4, -430}, {1200, 3, -1000}};
    const Vec3 at = PLACES[state.range(0)];
    for (auto _ : state) benchmark::DoNotOptimize(farm_water_query::query_at(water, at));
}
BENCHMARK(ask)->ArgName("dry, pond, river, lake")->DenseRange(0, 3);
