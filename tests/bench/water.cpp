// links: tb_game_water
// A question for water, as feet, wheels, animals and fireflies ask it on every step, in the valley as it is.
#include "engine/scene/scene_tree.h"
#include "game/common/farm_water_query.h"
#include "game/common/ground.h"
#include "game/water/water_lake.h"
#include "game/water/water_mesh.h"

#include <benchmark/benchmark.h>

static WaterLake* enter(SceneTree& tree) {
    // Loaded at the first call and shared by all later ones, so repeated runs of a benchmark do
    // not read the folder again.
    static const auto ground = [] {
        auto made = std::make_shared<Terrain>();
        made->load_folder("terrain_data");
        return made;
    }();
    auto scene = std::make_unique<World3D>("World");
    scene->add<TerrainView>("Terrain")->share(ground);
    auto* water = scene->add<WaterLake>();
    tree.set_scene(std::move(scene));
    // A few frames before the water is handed out, because the callers question it and read its
    // children at once.
    for (int i = 0; i < 3; ++i) tree.run_frame(STEP_S);
    return water;
}

static void ask(benchmark::State& state) {
    SceneTree tree;
    WaterLake* water = enter(tree);
    // In the order of the argument's name: 0 is dry, 1 the pond, 2 the river, 3 the lake. The
    // range below includes its end.
    constexpr Vec3 PLACES[] = {{0, 6, 0}, {60, 5, -220}, {160, 4, -430}, {1200, 3, -1000}};
    const Vec3 at = PLACES[state.range(0)];
    for (auto _ : state) benchmark::DoNotOptimize(farm_water_query::query_at(water, at));
}
BENCHMARK(ask)->ArgName("dry, pond, river, lake")->DenseRange(0, 3);

// All surfaces of the valley, which workers make while one enters the world.
static void build(benchmark::State& state) {
    SceneTree tree;
    WaterLake* water = enter(tree);
    const auto& ground = *find_terrain(water)->shared();
    std::vector<WaterShape> shapes;
    // The cast to a reference throws if a child is anything but a Lake.
    for (Node* lake : water->children()) shapes.push_back(dynamic_cast<Lake&>(*lake).shape());
    int triangles = 0;
    for (auto _ : state) {
        // Set back in each round, so the counter tells the triangles of one valley and not of all
        // rounds.
        triangles = 0;
        for (size_t own = 0; own < shapes.size(); ++own) {
            // Rounded down, not cut off, so that -0.3 belongs to tile -1 and not to 0. The y of
            // these pairs is the world's z, and the last tile is included.
            const IVec2 first(glm::floor(shapes[own].reach().low / WATER_TILE_M)),
                last(glm::floor(shapes[own].reach().high / WATER_TILE_M));
            for (int z = first.y; z <= last.y; ++z)
                for (int x = first.x; x <= last.x; ++x)
                    if (const MeshPtr mesh = water_tile(ground, shapes, own, {x, z}, {}, {})) triangles += mesh->triangles();
        }
    }
    state.counters["triangles"] = triangles;
}
BENCHMARK(build)->Unit(benchmark::kMillisecond);
