// links: tb_game_vehicles tb_game_social
// What driving costs: a step over a sown farm, and a frame with a hundred others at the wheel.
#include "engine/input/input.h"
#include "engine/scene/scene_tree.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/social/remote_vehicles.h"
#include "game/vehicles/farm_vehicle.h"
#include "session/players.h"

#include <benchmark/benchmark.h>

// Eight corners: a base 2.5 m wide, and a top half a metre higher, drawn in to nine tenths, which
// is 2.25 m. Beds set 2.5 m apart touch at the base and leave sloping grooves for the wheels.
static ShapePtr soil_bed() {
    std::vector<Vec3> points;
    for (const float x : {-1.25f, 1.25f})
        for (const float z : {-1.25f, 1.25f}) points.insert(points.end(), {{x, -0.25f, z}, {x * 0.9f, 0.25f, z * 0.9f}});
    return hull_shape(points);
}

static void drive_step(benchmark::State& state) {
    SceneTree tree;
    tree.add_service<Input>();
    World3D* world = tree.root().add<World3D>();
    world->add<StaticBody>(BodyLook{}, box_shape({2000, 2, 2000}))->set_position({0, -1, 0});
    auto* beds = world->add<BodyStore>();
    const ShapePtr bed = soil_bed();
    // 28 by 28 beds, 784 bodies with one shared shape, their middles from -35 to 32.5 m on both
    // axes.
    for (int x = -14; x < 14; ++x)
        for (int z = -14; z < 14; ++z)
            beds->add_body(bed, {{static_cast<float>(x) * 2.5f, 0, static_cast<float>(z) * 2.5f}}, {LAYER_SOIL, Surface::soil});
    auto* player = world->add<LocalPlayer>();
    auto* tractor = world->add<FarmVehicle>();
    tractor->setup(id("tractor_blue"));
    tractor->put_at({0, 0, 0}, 0);
    tractor->mount(*player);
    // Only the vehicle's own step is called; the tree runs no frame. The speed counter shows
    // whether it got going at all.
    for (auto _ : state) tractor->drive({0.8f, -1}, STEP_S);
    state.counters["kmh"] = tractor->speed_kmh();
}
BENCHMARK(drive_step)->Unit(benchmark::kMicrosecond);

static void hundred_others(benchmark::State& state) {
    SceneTree tree;
    GameNet& net = tree.add_service<SessionService>(GameNetOptions{})->net;
    World3D* world = tree.root().add<World3D>();
    world->add<StaticBody>(BodyLook{}, box_shape({2000, 2, 2000}))->set_position({0, -1, 0});
    // With 0 the same news and frames run without the vehicles, which gives the cost to subtract.
    RemoteVehicles* others = state.range(0) ? world->add<RemoteVehicles>() : nullptr;
    float at = 0;
    int frame = 0;
    const auto tell = [&] {
        // Places on a grid 9 m apart, no two alike. Number 37 gets column 7 - 5 = 2 and row 3 - 5
        // = -2, so x is 18 and z is -18 plus the common shift.
        for (int i = 1; i <= 100; ++i) {
            RemotePlayer player{
                .user_id = i, .x = static_cast<float>(i % 10 - 5) * 9, .z = at + static_cast<float>(i / 10 - 5) * 9, .in_vehicle = true};
            player.vehicle_id = i % 2 ? id("car_07") : id("tractor_blue");
            auto news = Patch<RemotePlayer>::whole(player);
            net.players.patch(news);
        }
    };
    tell();
    for (int i = 0; i < 60; ++i) tree.run_frame(STEP_S);
    for (auto _ : state) {
        // News comes with each eleventh frame only, and the ten between have to do without. The
        // shift grows by 1.5 up to 10.5 and then starts again at 0.
        if (++frame % 11 == 0) {
            at = std::fmod(at + 1.5f, 12.0f);  // stays near
            tell();
        }
        tree.run_frame(STEP_S);
    }
    if (others) state.counters["vehicles"] = others->vehicle_count();
}
BENCHMARK(hundred_others)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
