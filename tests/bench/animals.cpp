// links: tb_game_animals tb_game_world tb_game_social
// What dogs, pens and wild herds add to a frame. Each runs with and without them; the difference is theirs.
#include "engine/physics/static_body.h"
#include "engine/render/camera3d.h"
#include "game/animals/farm_animals.h"
#include "game/animals/pet_manager.h"
#include "session/pets.h"
#include "tests/game_animals/wild_world.h"
#include "tools/figures/crowd.h"

#include <benchmark/benchmark.h>

#include <algorithm>

// A hundred players walk about the square, each with a dog behind.
static void dogs(benchmark::State& state) {
    SceneTree tree;
    auto made = std::make_unique<World3D>();
    // The reference is taken before the pointer moves into the tree; the world itself stays where
    // it is.
    World3D& world = *made;
    tree.set_scene(std::move(made));
    // The box is 1 high with its centre at -0.5, so its top lies at height 0.
    world.add<StaticBody>(BodyLook{LAYER_GROUND}, box_shape({400, 1, 400}))->set_position({0, -0.5f, 0});
    auto* camera = world.add<Camera3D>();
    camera->set_position({0, 3, -25});
    camera->look_at({0, 1, 0});
    camera->make_current();
    Crowd crowd(tree, world, 100, Vec3(0));
    auto* manager = world.add<PetManager>();
    manager->ground_ready({});
    Pets& pets = tree.service<SessionService>()->net.pets;
    // With an argument of 0 the list stays empty, which gives the frame without dogs to compare
    // with.
    for (int64_t user = 1; user <= state.range(0); ++user)
        pets.world_pets.push_back({.user_id = user, .pet_id = id("aslan"), .pet_mode = PetMode::follow, .follow_uid = user});
    for (int i = 0; i < 120; ++i) {
        crowd.frame(STEP_S);
        // The crowd first runs for 61 frames, then the pets are announced, and 59 more frames pass
        // before timing starts. Making the dogs is therefore kept out of the measured loop.
        if (i == 60) pets.world_pets_changed(pets.world_pets);
    }
    for (auto _ : state) crowd.frame(STEP_S);
    // Shows how many dogs there really were, so a run that measured none can be told apart.
    state.counters["dogs"] = static_cast<double>(manager->pets().size());
}
BENCHMARK(dogs)->Arg(0)->Arg(100)->Unit(benchmark::kMillisecond)->Iterations(1200);

// Fourteen farms around the player, a dozen cows on each.
static void pens(benchmark::State& state) {
    SceneTree tree;
    auto made = std::make_unique<World3D>();
    World3D& world = *made;
    tree.set_scene(std::move(made));
    tree.add_service<SessionService>(GameNetOptions{});
    auto* player = world.add<Node3D>();
    player->join(id("player"));
    for (int farm = 0; farm < state.range(0); ++farm) {
        auto* animals = world.add<FarmAnimals>(farm);
        // Four farms to a row, 45 apart: farm 5 has column 1 and row 1 and stands at -25, -25. The
        // second division is between integers on purpose, to give the row.
        animals->set_position({static_cast<float>(farm % 4) * 45 - 70, 0, static_cast<float>(farm / 4) * 45 - 70});
        for (int i = 0; i < 12; ++i) {
            // Integer divisions pick the place: for i = 9, 9 / 2 % 3 is 1 and 9 / 6 is 1, so the
            // cow stands at 3.55, 3.55, inside the pen.
            const Vec3 at{1.05f + 2.5f * static_cast<float>(i / 2 % 3), 0, 1.05f + 2.5f * static_cast<float>(i / 6)};
            animals->put(static_cast<uint64_t>(i + 1), {.animal = id("animal_cow"), .at = at, .pen = {0, 0, 7.1f, 9.6f}});
        }
    }
    // A second's worth of warm-up steps, if a step is a sixtieth, keeps the first frames out of
    // the measurement.
    for (int i = 0; i < 60; ++i) tree.run_frame(STEP_S);
    for (auto _ : state) tree.run_frame(STEP_S);
}
BENCHMARK(pens)->Arg(0)->Arg(14)->Unit(benchmark::kMillisecond)->Iterations(2000);

// Where the herds stand closest.
static void wild_herds(benchmark::State& state) {
    WildWorld world(STEP_S);
    Vec3 densest{0};
    int64_t most = 0;
    for (const Wildlife::Beast& beast : world.wildlife->beasts()) {
        // Compares each beast with all of them, itself included, so any beast at all gives at
        // least 1 and sets densest. On a tie the earlier one stays.
        const int64_t near = std::count_if(
            world.wildlife->beasts().begin(), world.wildlife->beasts().end(),
            [&](const Wildlife::Beast& other) { return glm::distance(other.place.at, beast.place.at) < 150; });
        if (near > most) most = near, densest = beast.place.at;
    }
    world.player->set_position(densest);
    // Gives the world time to settle round the player's new place. Both variants do this, and the
    // herds are freed afterwards, so they differ in the herds alone.
    for (int i = 0; i < 600; ++i) world.pass();
    if (!state.range(0)) world.wildlife->free();
    for (auto _ : state) world.tree.run_frame(STEP_S);
    // Without herds the wildlife has been freed and must not be asked.
    if (state.range(0)) state.counters["seen"] = world.wildlife->seen_count();
}
BENCHMARK(wild_herds)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->Iterations(2000);
