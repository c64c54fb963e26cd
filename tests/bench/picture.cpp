// links: tb_engine_window tb_engine_render tb_engine_terrain tb_engine_animation epoxy
//
// Two reference scenes. Square: ground, 2,000 props of 20 meshes, 100 walking figures, 7 lamps, a sun.
// Market day: 14 farms of 784 soil beds and 784 crops within 160 m, 100 figures.
#include "base/jobs.h"
#include "base/random.h"
#include "engine/animation/pose.h"
#include "engine/render/camera3d.h"
#include "engine/render/environment.h"
#include "engine/render/instance_store.h"
#include "engine/render/lights.h"
#include "engine/render/model_instance.h"
#include "engine/render/plan.h"
#include "engine/render/renderer.h"
#include "engine/resources/load.h"
#include "engine/scene/scene_tree.h"
#include "engine/terrain/terrain_view.h"
#include "engine/window/window.h"

#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include <malloc.h>
#include <atomic>
#include <cstdlib>
#include <ctime>
#include <new>

#pragma GCC diagnostic ignored "-Wmismatched-new-delete"
static std::atomic<long> g_allocations{0};
void* operator new(size_t size) {
    ++g_allocations;
    if (void* p = std::malloc(size)) return p;
    throw std::bad_alloc();
}
void operator delete(void* p) noexcept { std::free(p); }
void operator delete(void* p, size_t) noexcept { std::free(p); }

namespace {

constexpr IVec2 SIZE(1280, 720);

const char* const PROPS[20] = {
    "town/house_1", "town/house_3", "town/tailor", "town/well", "town/stall_1", "town/stall_2", "town/bench", "town/lamp", "town/flower_bed", "town/barrel",
    "town/crate", "town/cart", "town/hedge", "town/signpost", "town/flower_pot", "nature/Tree_02", "nature/Tree_03", "nature/Rock_02", "nature/Plant_01", "nature/Grass_03"};

struct Scene {
    SceneTree tree;
    World3D* world = tree.root().add<World3D>("World");
    Camera3D* camera = world->add<Camera3D>("Camera");
    SunLight* sun = world->add<SunLight>("Sun");
    Environment* environment = world->add<Environment>("Environment");
    std::vector<ModelInstance*> figures;
    std::vector<Pose> poses;
    Random random{5};
    int step = 0;

    Scene() {
        camera->make_current();
        camera->set_position({0, 9, 34});
        camera->look_at({0, 7, 0});
        sun->set_direction(radians(41.5f), radians(-45));
        sun->energy = 1.08f;
    }
    void add_figures(int count, float spread) {
        const ModelPtr man = load<Model>("assets/models/player/men_farm.glb");
        for (int i = 0; i < count; ++i) {
            auto* figure = world->add<ModelInstance>(man);
            figure->set_position({random.range(-spread, spread), 6, random.range(-spread, spread)});
            figures.push_back(figure);
            poses.emplace_back(man->skeleton);
        }
        walk();
    }
    // Every figure steps on and has a pose of its own in every picture.
    void walk() {
        ++step;
        std::vector<Mat4> matrices;
        for (size_t i = 0; i < figures.size(); ++i) {
            const float swing = std::sin(static_cast<float>(step) * 0.12f + static_cast<float>(i)) * 0.5f;
            Pose& pose = poses[i];
            const std::pair<const char*, float> bones[] = {{"LeftUpperLeg", swing}, {"RightUpperLeg", -swing}, {"LeftUpperArm", -swing}, {"RightUpperArm", swing}};
            for (const auto& [name, turn] : bones)
                if (const int bone = pose.find(name); bone >= 0) pose.set_local_rotation(bone, pose.rest(bone).rotation * glm::angleAxis(turn, Vec3(1, 0, 0)));
            const Skin& skin = figures[i]->model()->skins[0];
            matrices.resize(skin.bones.size());
            for (size_t b = 0; b < matrices.size(); ++b) matrices[b] = pose.global(skin.bones[b]) * skin.to_bone[b];
            figures[i]->set_skin_matrices(0, matrices);
            figures[i]->set_position(figures[i]->position() + Vec3(0, 0, step % 200 < 100 ? 0.02f : -0.02f));
        }
    }
};

void add_props(Scene& s) {
    std::vector<ModelPtr> models;
    for (const char* name : PROPS) models.push_back(load<Model>(std::string("assets/models/") + name + ".glb"));
    // Big things stand around the square, small ones all over it.
    for (int i = 0; i < 2000; ++i) {
        const ModelPtr& model = models[i % 20];
        const float size = glm::length(model->bounds().size()), spread = size > 5 ? 150 : 90, hole = size > 5 ? 24 : 2;
        Vec3 at(0);
        do at = {s.random.range(-spread, spread), 6, s.random.range(-spread, spread)};
        while (std::fabs(at.x) < hole && std::fabs(at.z - 10) < hole + 14);
        auto* prop = s.world->add<ModelInstance>(model);
        prop->set_transform({at, from_yaw(s.random.range(0, TAU)), Vec3(1)});
    }
}

std::unique_ptr<Scene> square(bool whole) {
    auto s = std::make_unique<Scene>();
    if (whole) {
        auto* ground = s->world->add<TerrainView>("Ground");
        const char* const layers[] = {"grass_real", "grass_stylized", "grass_real", "sand_wavy", "cliff_rocks", "rock_eroded", "ground104", "cobblestone_stylized", "canyon_terracotta"};
        for (int i = 0; i < 9; ++i) ground->set_layer(i, {.texture = std::string("assets/terrain/textures/") + layers[i] + "_albedo.png"});
        ground->load();
        s->add_figures(100, 30);
        for (int i = 0; i < 7; ++i) s->world->add<Lamp>()->set_position({s->random.range(-30, 30), 9, s->random.range(-30, 30)});
    } else {
        Material grass;
        grass.color = Color::hex(0x5d9443);
        s->world->add<MeshInstance>(plane_mesh(600, 600, 20, 20), grass)->set_position({0, 6, 0});
        s->environment->sky = SkyKind::color;
    }
    add_props(*s);
    return s;
}

std::unique_ptr<Scene> market_day() {
    auto s = std::make_unique<Scene>();
    s->camera->set_position({0, 14, 0});
    s->camera->look_at({0, 6, -40});
    const ModelPtr soil = load<Model>("assets/models/farm/grid_ground_brown.glb"), crops[] = {load<Model>("assets/models/crops/WheatPlant_03.glb"),
        load<Model>("assets/models/crops/TomatoPlant_02.glb"), load<Model>("assets/models/crops/CornPlant_03.glb")};
    for (int farm = 0; farm < 14; ++farm) {
        const Vec3 corner(static_cast<float>(farm % 4 - 2) * 80, 6, static_cast<float>(farm / 4 - 2) * 80);
        auto* beds = s->world->add<InstanceStore>(*soil->largest_part());
        auto* plants = s->world->add<InstanceStore>(*crops[farm % 3]->largest_part());
        for (int i = 0; i < 784; ++i) {
            const Vec3 at = corner + Vec3(static_cast<float>(i % 28) * 2.5f, 0, static_cast<float>(i / 28) * 2.5f);
            beds->add_place({at, Quat(1, 0, 0, 0), Vec3(1)});
            plants->add_place({at, from_yaw(static_cast<float>(i)), Vec3(1)});
        }
    }
    s->add_figures(100, 60);
    return s;
}

PlanView view_of(const Camera3D& camera) {
    PlanView v;
    v.view = camera.view_matrix();
    v.projection = camera.projection_matrix(16.0f / 9);
    v.eye = camera.world_position();
    v.forward = camera.forward();
    v.near_m = camera.near_m;
    v.far_m = camera.far_m;
    v.pixels_at_1m = 360 / std::tan(camera.angle / 2);
    return v;
}

void plan(benchmark::State& state, std::unique_ptr<Scene> s) {
    Plan plan;
    PlanShadow shadow[1];
    long allocations = 0;
    auto once = [&] {
        const PlanView view = view_of(*s->camera);
        place_shadows(view, 16.0f / 9, glm::normalize(Vec3(s->sun->world_matrix()[2])), 42, s->sun->splits, 1536, shadow);
        plan_picture(s->world->part<DrawWorld>(), view, shadow, {}, plan);
    };
    for (int i = 0; i < 3; ++i) {
        s->walk();
        once();
    }
    for (auto _ : state) {
        state.PauseTiming();
        s->walk();
        const long before = g_allocations;
        state.ResumeTiming();
        once();
        allocations += g_allocations - before;
    }
    state.counters["allocations"] = static_cast<double>(allocations) / static_cast<double>(state.iterations());
    state.counters["objects"] = plan.objects;
    state.counters["triangles"] = plan.triangles + plan.shadow_triangles;
    state.counters["calls"] = plan.draw_calls();
}

Window& window() {
    static std::string error;
    static const auto one = [] {
        mallopt(M_TRIM_THRESHOLD, 256 << 20);
        return Window::open({.size = SIZE, .hidden = true}, error);
    }();
    if (!one) std::abort();
    return *one;
}

void settle(Scene& s, Renderer& renderer) {
    for (int i = 0; i < 60; ++i) {
        do collect_jobs(); while (waiting_jobs() > 0);
        s.tree.run_frame(0.016f);
        renderer.draw_frame(s.tree, SIZE, {});
        window().show();
    }
}

void draw(benchmark::State& state, std::unique_ptr<Scene> s) {
    window();
    Renderer renderer;
    settle(*s, renderer);
    const std::clock_t before = std::clock();
    for (auto _ : state) {
        state.PauseTiming();
        s->walk();
        state.ResumeTiming();
        renderer.draw_frame(s->tree, SIZE, {});
        window().show();
    }
    const RenderFigures& f = renderer.figures();
    state.counters["triangles"] = f.triangles + f.shadow_triangles;
    state.counters["calls"] = f.draw_calls;
    // Of all threads: what the picture costs whoever else uses the machine.
    state.counters["cores_ms"] = static_cast<double>(std::clock() - before) * 1000 / CLOCKS_PER_SEC / static_cast<double>(state.iterations());
    state.counters["frames/s"] = benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
}

}  // namespace

static void plan_square(benchmark::State& state) { plan(state, square(true)); }
static void plan_market_day(benchmark::State& state) { plan(state, market_day()); }
static void draw_square(benchmark::State& state) { draw(state, square(true)); }
static void draw_market_day(benchmark::State& state) { draw(state, market_day()); }
BENCHMARK(plan_square)->Unit(benchmark::kMillisecond);
BENCHMARK(plan_market_day)->Unit(benchmark::kMillisecond);
BENCHMARK(draw_square)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(draw_market_day)->Unit(benchmark::kMillisecond)->UseRealTime();
