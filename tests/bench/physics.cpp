// links: tb_engine_physics
#include "engine/physics/walking_body.h"
#include "engine/scene/scene_tree.h"

#include <benchmark/benchmark.h>

// Fourteen farms of soil beds on a hilly ground, the player, ten pets, and the rays of a busy frame.
struct Farms {
    SceneTree tree;
    World3D* world = tree.root().add<World3D>();
    std::vector<WalkingBody*> walkers;
    BodyStore* beds = nullptr;

    Farms() {
        std::vector<float> heights;
        // Heights lie between 5.3 and 5.7, below the beds, which stand at 6. The 256 gaps of 16
        // make 4096, so starting at -2048 centres the ground on the origin.
        for (int z = 0; z < 257; ++z)
            for (int x = 0; x < 257; ++x) heights.push_back(5.5f + 0.2f * std::sin(static_cast<float>(x * z)));
        world->add<StaticBody>(BodyLook{},
                               height_shape({257, 16, std::make_shared<std::vector<float>>(std::move(heights)), {-2048, 0, -2048}}));
        std::vector<Vec3> bed;
        // Eight corners of a bed with sloping sides: at y -0.2 it reaches 1.4 from the middle, at
        // y 0.2 only 1.0. With beds 2.5 apart the feet overlap and the tops leave gaps of 0.5.
        for (const float x : {-1.0f, 1.0f})
            for (const float z : {-1.0f, 1.0f})
                for (const float y : {-0.2f, 0.2f}) bed.push_back({x * (1.2f - y), y, z * (1.2f - y)});
        const ShapePtr soil = hull_shape(bed);
        for (int farm = 0; farm < 14; ++farm) {
            // Keeps pointing at the last farm after the loop; physics_farm_enters switches that
            // one.
            beds = world->add<BodyStore>();
            beds->set_position({static_cast<float>(farm % 4) * 80 - 120, 6, static_cast<float>(farm / 4) * 80 - 120});
            for (int i = 0; i < 784; ++i)
                beds->add_body(soil, {{static_cast<float>(i % 28) * 2.5f, 0, static_cast<float>(i / 28) * 2.5f}},
                               {LAYER_SOIL, Surface::soil, {1, static_cast<int16_t>(farm)}});
        }
        for (int i = 0; i < 11; ++i) {
            // The first walker is the larger player, the other ten are pets.
            auto* walker = walkers.emplace_back(world->add<WalkingBody>(i ? 0.2f : 0.4f, i ? 0.7f : 1.8f));
            walker->set_position({static_cast<float>(i) * 6 - 30, 6.4f, 10});
        }
    }

    void walk() {
        for (size_t i = 0; i < walkers.size(); ++i) {
            WalkingBody& w = *walkers[i];
            // Beyond 100 on either axis a walker heads for the origin, otherwise along its own
            // fixed angle of i radians. This keeps everyone near the farms however long the
            // benchmark runs.
            const float way = std::fabs(w.position().x) > 100 || std::fabs(w.position().z) > 100
                ? std::atan2(-w.position().x, -w.position().z)
                : static_cast<float>(i);
            const Vec3 wish(std::sin(way), 0, std::cos(way));
            w.velocity = wish * 2.8f + Vec3(0, w.on_floor() ? 0 : w.velocity.y - 0.43f, 0);
            if (w.on_floor()) w.step_up(wish, 0.55f);
            w.slide();
        }
    }
    void rays() {
        for (int i = 0; i < 300; ++i) {
            // 11 walkers, 7 and 5 offsets share no factor, so a combination would first repeat
            // after 385 rays and all 300 differ.
            const Vec3 foot = walkers[i % walkers.size()]->position() +
                Vec3(static_cast<float>(i % 7) * 0.1f, 0, static_cast<float>(i % 5) * 0.1f);
            benchmark::DoNotOptimize(PhysicsWorld::of(*world).ray(foot + Vec3(0, 0.55f, 0), foot - Vec3(0, 0.95f, 0), {PLAYER_MASK}));
        }
    }
};

static void physics_step(benchmark::State& state) {
    Farms farms;
    // Lets the walkers come down from their starting height and spread out before timing.
    for (int i = 0; i < 100; ++i) farms.walk();
    for (auto _ : state) {
        farms.walk();
        farms.rays();
    }
}
BENCHMARK(physics_step)->Unit(benchmark::kMillisecond);

static void physics_rays(benchmark::State& state) {
    Farms farms;
    for (int i = 0; i < 100; ++i) farms.walk();
    for (auto _ : state) farms.rays();
}
BENCHMARK(physics_rays)->Unit(benchmark::kMillisecond);

// A farm comes into reach: its 784 beds enter the physics world.
static void physics_farm_enters(benchmark::State& state) {
    Farms farms;
    for (auto _ : state) {
        farms.beds->set_solid(false);
        farms.beds->set_solid(true);
        // A body moves after the switch, so work put off until then is counted too.
        farms.walkers[0]->slide();
    }
}
BENCHMARK(physics_farm_enters)->Unit(benchmark::kMillisecond);
