// links: tb_engine_window tb_engine_render tb_engine_terrain tb_engine_animation epoxy
//
// Two reference scenes. Square: ground, 2,000 props of 20 meshes, 100 walking figures, 7 lamps, a sun.
// Market day: 14 farms of 784 soil beds and 784 crops within 160 m, 100 figures.
#include "base/jobs.h"
#include "base/memory.h"
#include "base/random.h"
#include "base/time.h"
#include "engine/animation/pose.h"
#include "engine/render/camera3d.h"
#include "engine/render/environment.h"
#include "engine/render/instance_store.h"
#include "engine/render/lights.h"
#include "engine/render/model_instance.h"
#include "engine/render/plan.h"
#include "engine/render/renderer.h"
#include "engine/render/shadow_places.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "engine/scene/scene_tree.h"
#include "engine/terrain/terrain_view.h"
#include "engine/window/window.h"

#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include <atomic>
#include <cstdlib>
#include <ctime>
#include <new>

#pragma GCC diagnostic ignored "-Wmismatched-new-delete"
// Builds two scenes and times two things in each: planning a picture on the processor, and drawing
// it through the renderer in a hidden window. plan() and draw() take either scene, as square() or
// market_day() hands it over. The yardstick plans a plainer square once, copies the planned calls
// into GL buffers of its own and replays them, to be set beside draw_same_as_yardstick. The
// counter here is atomic because several threads may allocate; plan() reads it before and after
// each timed call.
static std::atomic<long> g_allocations{0};
// Replaces the global operator for the whole program, so allocations by the libraries linked in
// and by other threads count as well. The standard new[] comes through here too; direct calls of
// malloc do not.
void* operator new(size_t size) {
    ++g_allocations;
    if (void* p = std::malloc(size)) return p;
    throw std::bad_alloc();
}
// Memory from the operator above comes from malloc, so both forms of delete must give it back with
// free.
void operator delete(void* p) noexcept { std::free(p); }
void operator delete(void* p, size_t) noexcept { std::free(p); }

namespace {

constexpr IVec2 SIZE(1280, 720);

// clang-format off
const char* const PROPS[20] = {
    "town/house_1", "town/house_3", "town/tailor", "town/well", "town/stall_1", "town/stall_2", "town/bench", "town/lamp", "town/flower_bed", "town/barrel",
    "town/crate", "town/cart", "town/hedge", "town/signpost", "town/flower_pot", "nature/Tree_02", "nature/Tree_03", "nature/Rock_02", "nature/Plant_01", "nature/Grass_03"};

struct Scene {
    // Declared first and so destroyed last; the pointers below lead to nodes that the tree holds.
    SceneTree tree;
    World3D* world = tree.root().add<World3D>("World");
    Camera3D* camera = world->add<Camera3D>("Camera");
    SunLight* sun = world->add<SunLight>("Sun");
    Environment* environment = world->add<Environment>("Environment");
    std::vector<ModelInstance*> figures;
    // Runs parallel to figures: poses[i] belongs to figures[i], so both must grow together.
    std::vector<Pose> poses;
    // A fixed seed gives the same scene in every run, as long as the numbers are drawn in the same
    // order. A further draw anywhere moves everything placed after it.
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
        // Gives the new figures their first skin matrices before any picture is made.
        walk();
    }
    // Every figure steps on and has a pose of its own in every picture.
    void walk() {
        ++step;
        std::vector<Mat4> matrices;
        for (size_t i = 0; i < figures.size(); ++i) {
            // At most half a radian either way, with a full swing in about 52 steps. Adding i
            // shifts the phase, so neighbouring figures are not in step.
            const float swing = std::sin(static_cast<float>(step) * 0.12f + static_cast<float>(i)) * 0.5f;
            Pose& pose = poses[i];
            // An arm swings with the leg of the other side, as in walking.
            const std::pair<const char*, float> bones[] = {{"LeftUpperLeg", swing}, {"RightUpperLeg", -swing}, {"LeftUpperArm", -swing}, {"RightUpperArm", swing}};
            // The turn is put on the rest rotation and not on the current one, so nothing adds up
            // from step to step. Bones that the skeleton lacks are passed over.
            for (const auto& [name, turn] : bones)
                if (const int bone = pose.find(name); bone >= 0) pose.set_local_rotation(bone, pose.rest(bone).rotation * glm::angleAxis(turn, Vec3(1, 0, 0)));
            // Uses the first skin only, so a figure's model must have at least one.
            const Skin& skin = figures[i]->model()->skins[0];
            matrices.resize(skin.bones.size());
            // to_bone takes a vertex into the space of its bone, and the bone's global matrix
            // brings it back in the new pose. The order of the product matters.
            for (size_t b = 0; b < matrices.size(); ++b) matrices[b] = pose.global(skin.bones[b]) * skin.to_bone[b];
            figures[i]->set_skin_matrices(0, matrices);
            // A hundred steps forward and a hundred back, about 2 units each way, so the figures
            // stay in view however many pictures are made.
            figures[i]->set_position(figures[i]->position() + Vec3(0, 0, step % 200 < 100 ? 0.02f : -0.02f));
        }
    }
};
// clang-format on

void add_props(Scene& s) {
    std::vector<ModelPtr> models;
    for (const char* name : PROPS) models.push_back(load<Model>(std::string("assets/models/") + name + ".glb"));
    // Big things stand around the square, small ones all over it.
    for (int i = 0; i < 2000; ++i) {
        // Takes the models in turn, so each of the 20 stands in the scene 100 times.
        const ModelPtr& model = models[i % 20];
        // The diagonal of the bounds decides: above 5 a prop counts as big, is spread over 150
        // each way and keeps a wide space free, while smaller ones get 90 and a narrow gap.
        const float size = glm::length(model->bounds().size()), spread = size > 5 ? 150 : 90, hole = size > 5 ? 24 : 2;
        // Draws places until one lies outside the free space around x 0 and z 10. For big props
        // that is x within 24 and z from -28 to 48, which takes in the camera at z 34; for small
        // ones x within 2 and z from -6 to 26.
        Vec3 at(0);
        do at = {s.random.range(-spread, spread), 6, s.random.range(-spread, spread)};
        while (std::fabs(at.x) < hole && std::fabs(at.z - 10) < hole + 14);
        auto* prop = s.world->add<ModelInstance>(model);
        prop->set_transform({at, from_yaw(s.random.range(0, TAU)), Vec3(1)});
    }
}

// With whole set, the square has terrain, figures and lamps. Without it, a flat plane in one
// colour and a plain sky are left, which the yardstick's two small programs can stand up to.
std::unique_ptr<Scene> square(bool whole) {
    auto s = std::make_unique<Scene>();
    if (whole) {
        auto* ground = s->world->add<TerrainView>("Ground");
        const char* const layers[] = {"grass_real",  "grass_stylized", "grass_real",           "sand_wavy",        "cliff_rocks",
                                      "rock_eroded", "ground104",      "cobblestone_stylized", "canyon_terracotta"};
        // The layers are named before load() is called.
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
    // The props come last. The whole square has by then drawn random numbers for figures and
    // lamps, so its props stand elsewhere than those of the plain one.
    add_props(*s);
    return s;
}

std::unique_ptr<Scene> market_day() {
    auto s = std::make_unique<Scene>();
    s->camera->set_position({0, 14, 0});
    s->camera->look_at({0, 6, -40});
    const ModelPtr soil = load<Model>("assets/models/farm/grid_ground_brown.glb"),
                   crops[] = {load<Model>("assets/models/crops/WheatPlant_03.glb"), load<Model>("assets/models/crops/TomatoPlant_02.glb"),
                              load<Model>("assets/models/crops/CornPlant_03.glb")};
    for (int farm = 0; farm < 14; ++farm) {
        // Corners lie 80 apart at -160, -80, 0 and 80. Farm 13 gives 13 % 4 - 2 = -1 and 13 / 4 -
        // 2 = 1, so x -80 and z 80; the last row has two farms.
        const Vec3 corner(static_cast<float>(farm % 4 - 2) * 80, 6, static_cast<float>(farm / 4 - 2) * 80);
        // One store for all 784 beds of a farm and one for its plants, so 28 stores hold 21,952
        // places.
        auto* beds = s->world->add<InstanceStore>(*soil->largest_part());
        auto* plants = s->world->add<InstanceStore>(*crops[farm % 3]->largest_part());
        for (int i = 0; i < 784; ++i) {
            const Vec3 at = corner + Vec3(static_cast<float>(i % 28) * 2.5f, 0, static_cast<float>(i / 28) * 2.5f);
            beds->add_place({at, Quat(1, 0, 0, 0), Vec3(1)});
            // The index serves as an angle in radians, which turns neighbouring plants differently
            // without drawing random numbers.
            plants->add_place({at, from_yaw(static_cast<float>(i)), Vec3(1)});
        }
    }
    s->add_figures(100, 60);
    return s;
}

void plan(benchmark::State& state, std::unique_ptr<Scene> s) {
    // Lives through all rounds, so storage it has grown can serve again; the allocations counter
    // shows how far that holds.
    Plan plan;
    PlanShadow shadow[1];
    long allocations = 0;
    // The shadows must be placed before planning, which reads them together with the view.
    auto once = [&] {
        const PlanView view = view_of(*s->camera, SIZE);
        place_shadows(view, glm::normalize(Vec3(s->sun->world_matrix()[2])), 42, s->sun->splits, 1536, shadow);
        plan_picture(s->world->part<DrawWorld>(), view, shadow, {}, plan);
    };
    // Three pictures beforehand keep the first growth of the buffers out of time and count.
    for (int i = 0; i < 3; ++i) {
        s->walk();
        once();
    }
    for (auto _ : state) {
        state.PauseTiming();
        s->walk();
        // Read after walk(), which allocates a vector of its own that is not part of planning.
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
    // Runs once, at the first call, so all benchmarks share one window. The error text is static
    // as well, which lets the lambda use it without a capture.
    static const auto one = [] {
        keep_unused_memory();
        return Window::open({.size = SIZE, .hidden = true}, error);
    }();
    if (!one) std::abort();
    return *one;
}

void settle(Scene& s, Renderer& renderer) {
    // Sixty untimed frames bring loading and first-time work to an end. Before each one, every
    // waiting job is finished and collected, since a frame may ask for more.
    for (int i = 0; i < 60; ++i) {
        do collect_jobs();
        while (waiting_jobs() > 0);
        s.tree.run_frame(0.016f);
        renderer.draw_frame(s.tree, SIZE, {});
        window().show();
    }
}

void draw(benchmark::State& state, std::unique_ptr<Scene> s) {
    // Opens the window before the renderer is made, which needs its GL context.
    window();
    Renderer renderer;
    settle(*s, renderer);
    // The quietest moments count: what the picture costs when nobody else uses the machine. Processor time is taken
    // over four pictures, since shadow maps serve several.
    double best = 1e9, cores = 1e9, main = 1e9;
    double cores_before = program_work_ms();
    double main_before = thread_work_ms();
    // Starts at 1 so that the test below lets pictures 4, 8, 12 and so on through, each closing a
    // full group of four.
    for (int i = 1; auto _ : state) {
        state.PauseTiming();
        s->walk();
        state.ResumeTiming();
        // Started after walk(), so best_ms leaves the walking out. The processor readings run on
        // through the pause and include it.
        Stopwatch frame;
        renderer.draw_frame(s->tree, SIZE, {});
        window().show();
        best = std::min(best, frame.ms());
        if (i++ % 4) continue;
        cores = std::min(cores, (program_work_ms() - cores_before) / 4);
        main = std::min(main, (thread_work_ms() - main_before) / 4);
        // Read anew after the sums above, so the next group of four starts from here.
        cores_before = program_work_ms();
        main_before = thread_work_ms();
    }
    const RenderFigures& f = renderer.figures();
    state.counters["triangles"] = f.triangles + f.shadow_triangles;
    state.counters["calls"] = f.draw_calls;
    state.counters["best_ms"] = best;
    state.counters["cores_ms"] = cores;  // of all threads
    state.counters["main_ms"] = main;    // of this one
    state.counters["frames/s"] = benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
}

}  // namespace

static void plan_square(benchmark::State& state) { plan(state, square(true)); }
static void plan_market_day(benchmark::State& state) { plan(state, market_day()); }
static void draw_square(benchmark::State& state) { draw(state, square(true)); }
static void draw_market_day(benchmark::State& state) { draw(state, market_day()); }
BENCHMARK(plan_square)->Unit(benchmark::kMillisecond);
BENCHMARK(plan_market_day)->Unit(benchmark::kMillisecond);
// Real time, because the work is shared out to other threads and the processor time of this one
// would not show it.
BENCHMARK(draw_square)->Unit(benchmark::kMillisecond)->UseRealTime()->MinTime(1.5);
BENCHMARK(draw_market_day)->Unit(benchmark::kMillisecond)->UseRealTime()->MinTime(1.5);

// --- the yardstick: the same triangles by a program that does nothing else ---
// One instanced call a mesh, one shadow map, the same light, and everything sent to the GPU beforehand.

namespace {

// Each instance brings three rows of its matrix, and a dot product with each gives x, y and z in
// the world. Colours are squared to make them roughly linear, and the fragment program takes the
// root at the end. The shadow lookup is moved 0.1 along the normal, to keep surfaces from shading
// themselves. u_depth_only picks the camera's or the sun's matrix, so one text serves both passes.
const char* const YARD_VERTEX = R"(#version 300 es
precision highp float;
layout(location = 0) in vec3 a_position; layout(location = 1) in vec4 a_normal; layout(location = 2) in vec4 a_color;
layout(location = 3) in vec4 i_0; layout(location = 4) in vec4 i_1; layout(location = 5) in vec4 i_2;
uniform mat4 u_view, u_shadow; uniform vec3 u_eye, u_sun; uniform float u_depth_only;
out vec3 v_direct, v_rest, v_shadow;
void main() {
    vec4 p = vec4(a_position, 1.0);
    vec3 world = vec3(dot(i_0, p), dot(i_1, p), dot(i_2, p));
    vec3 n = normalize(vec3(dot(i_0.xyz, a_normal.xyz), dot(i_1.xyz, a_normal.xyz), dot(i_2.xyz, a_normal.xyz)));
    vec3 albedo = a_color.rgb * a_color.rgb;
    float thick = distance(world, u_eye) * 0.0018, fog = 1.0 - exp(-thick * thick * 1.4);
    v_direct = albedo * max(dot(n, u_sun), 0.0) * (1.0 - fog);
    v_rest = albedo * mix(vec3(0.3, 0.27, 0.2), vec3(0.4, 0.45, 0.5), n.y * 0.5 + 0.5) * (1.0 - fog) + vec3(0.76, 0.84, 0.92) * fog;
    v_shadow = (u_shadow * vec4(world + n * 0.1, 1.0)).xyz * 0.5 + 0.5;
    gl_Position = u_depth_only > 0.5 ? u_shadow * vec4(world, 1.0) : u_view * vec4(world, 1.0);
})";
// The shadow sampler returns the share of light that gets through, which scales the direct part
// only; fog and sky light stay. A tone curve follows, then the root that undoes the squaring.
const char* const YARD_FRAGMENT = R"(#version 300 es
precision highp float;
in vec3 v_direct, v_rest, v_shadow;
uniform highp sampler2DShadow u_map; uniform float u_depth_only;
out vec4 color;
void main() {
    vec3 c = v_direct * texture(u_map, v_shadow) + v_rest;
    c = c * (1.0 + 0.18 * c) / (0.72 + c * (0.62 + 0.18 * c));
    color = vec4(sqrt(clamp(c, 0.0, 1.0)), 1.0);
})";
// Writes no colour; depth is stored without any help from the program.
const char* const YARD_DEPTH = "#version 300 es\nprecision highp float;\nvoid main() {}\n";

GLuint program_of(const char* vertex, const char* fragment) {
    const GLuint program = glCreateProgram();
    for (const auto& [kind, text] : {std::pair<GLenum, const char*>{GL_VERTEX_SHADER, vertex}, {GL_FRAGMENT_SHADER, fragment}}) {
        const GLuint shader = glCreateShader(kind);
        glShaderSource(shader, 1, &text, nullptr);
        glCompileShader(shader);
        glAttachShader(program, shader);
    }
    glLinkProgram(program);
    return program;
}

struct YardCall {
    GLuint array;
    GLsizei indices, instances;
};
// 20 bytes without gaps: the normal starts at 12 and the colour at 16. The attribute pointers in
// yard_call() have these offsets written out, so a change here must be made there too.
struct YardVertex {
    Vec3 position;
    int8_t normal[4];
    uint32_t color;
};

// Copies one planned call into buffers of its own, so that drawing it later takes one bind and one
// draw.
YardCall yard_call(const DrawWorld::Kind& kind, const InstanceData* instances, uint32_t count) {
    std::vector<YardVertex> vertices;
    const Color tint = kind.material->value.color;
    for (size_t i = 0; i < kind.mesh->positions.size(); ++i) {
        // Scaled to signed bytes, which GL turns back into -1 to 1: a normal of (0, 1, 0) is
        // stored as 0, 127, 0.
        const Vec3 n = kind.mesh->normals[i] * 127.0f;
        uint32_t color = kind.mesh->colors.empty() ? 0xFFFFFFFF : kind.mesh->colors[i];
        // Meshes without colours take the material's. Red goes into the lowest byte, which comes
        // first in memory on a little-endian machine: red 1, green 0.5, blue 0 gives 0xFF007FFF.
        if (kind.mesh->colors.empty())
            color = 0xFF000000 | uint32_t(tint.b * 255) << 16 | uint32_t(tint.g * 255) << 8 | uint32_t(tint.r * 255);
        vertices.push_back({kind.mesh->positions[i], {int8_t(n.x), int8_t(n.y), int8_t(n.z), 0}, color});
    }
    // Only the part's own indices are taken, though all vertices of the mesh are uploaded. They
    // are cut to 16 bits, so this holds for meshes of up to 65,536 vertices.
    std::vector<uint16_t> indices(kind.mesh->indices.begin() + kind.first_index,
                                  kind.mesh->indices.begin() + kind.first_index + kind.index_count);
    std::vector<Vec4> rows;
    for (uint32_t i = 0; i < count; ++i)
        for (const Vec4& row : instances[i].rows) rows.push_back(row);
    YardCall call{0, GLsizei(indices.size()), GLsizei(count)};
    glGenVertexArrays(1, &call.array);
    // Bound before the buffers, because it records the attribute pointers and the index buffer
    // that follow.
    glBindVertexArray(call.array);
    GLuint buffers[3];
    glGenBuffers(3, buffers);
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices.size() * sizeof(YardVertex)), vertices.data(), GL_STATIC_DRAW);
    glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, sizeof(YardVertex), nullptr);
    glVertexAttribPointer(1, 4, GL_BYTE, GL_TRUE, sizeof(YardVertex), reinterpret_cast<void*>(12));
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(YardVertex), reinterpret_cast<void*>(16));
    // An attribute pointer takes the buffer bound at that moment, so the rows must be bound before
    // attributes 3 to 5 are set.
    glBindBuffer(GL_ARRAY_BUFFER, buffers[1]);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(rows.size() * sizeof(Vec4)), rows.data(), GL_STATIC_DRAW);
    for (GLuint i = 0; i < 6; ++i) glEnableVertexAttribArray(i);
    for (GLuint i = 3; i < 6; ++i) {
        // Three rows of 16 bytes make the 48 of one instance; attributes 3, 4 and 5 start at 0, 16
        // and 32.
        glVertexAttribPointer(i, 4, GL_FLOAT, GL_FALSE, 48, reinterpret_cast<void*>(size_t(i - 3) * 16));
        // Moves on once per instance instead of once per vertex.
        glVertexAttribDivisor(i, 1);
    }
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[2]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 2), indices.data(), GL_STATIC_DRAW);
    return call;
}

// Used for placing the shadow, for the texture and for the viewport, which must agree.
constexpr int YARD_MAP = 1024;

void draw_yardstick(benchmark::State& state) {
    window();
    auto s = square(false);
    Plan plan;
    PlanShadow shadow[1];
    const PlanView view = view_of(*s->camera, SIZE);
    const Vec3 way = glm::normalize(Vec3(s->sun->world_matrix()[2]));
    place_shadows(view, way, 120, s->sun->splits, YARD_MAP, shadow);
    DrawWorld& world = s->world->part<DrawWorld>();
    plan_picture(world, view, shadow, {65000, 0.009f}, plan);  // as the renderer plans for software
    std::vector<YardCall> seen, casting;
    // c.first is where this call's instances begin in the plan's common list. They are copied now,
    // so nothing is planned inside the loop.
    for (const DrawCall& c : plan.opaque) seen.push_back(yard_call(world.kinds()[c.kind], &plan.instances[c.first], c.count));
    for (const DrawCall& c : plan.shadows[0]) casting.push_back(yard_call(world.kinds()[c.kind], &plan.instances[c.first], c.count));

    const GLuint lit = program_of(YARD_VERTEX, YARD_FRAGMENT), depth = program_of(YARD_VERTEX, YARD_DEPTH);
    GLuint map, frame;
    glGenTextures(1, &map);
    // The map stays bound to unit 0, which is what a sampler uniform reads when it is never set.
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, map);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT16, YARD_MAP, YARD_MAP, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT, nullptr);
    for (GLenum f : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, f, GL_LINEAR);
    // Makes a lookup compare depths, as sampler2DShadow requires; with linear filtering the
    // results of neighbouring texels are blended.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, map, 0);
    const Mat4 whole = view.projection * view.view;
    // Sets the same uniforms for both programs. Those that the depth program does not use have
    // location -1, which GL ignores.
    auto pass = [&](GLuint program, const std::vector<YardCall>& calls, float depth_only) {
        glUseProgram(program);
        glUniformMatrix4fv(glGetUniformLocation(program, "u_view"), 1, GL_FALSE, &whole[0][0]);
        glUniformMatrix4fv(glGetUniformLocation(program, "u_shadow"), 1, GL_FALSE, &shadow[0].matrix[0][0]);
        glUniform3f(glGetUniformLocation(program, "u_eye"), view.eye.x, view.eye.y, view.eye.z);
        // way is the direction in which the light travels, while the shader wants the one towards
        // the sun.
        glUniform3f(glGetUniformLocation(program, "u_sun"), -way.x, -way.y, -way.z);
        glUniform1f(glGetUniformLocation(program, "u_depth_only"), depth_only);
        for (const YardCall& c : calls) {
            glBindVertexArray(c.array);
            glDrawElementsInstanced(GL_TRIANGLES, c.indices, GL_UNSIGNED_SHORT, nullptr, c.instances);
        }
    };
    glEnable(GL_DEPTH_TEST);
    glEnable(GL_CULL_FACE);
    glClearColor(0.78f, 0.84f, 0.92f, 1);
    // Taken after all the setup. clock() adds up the processor time of all threads of the program,
    // so a GL driver that draws in software is counted.
    const std::clock_t before = std::clock();
    int pictures = 0;
    for (auto _ : state) {
        if (pictures++ % 2 == 0) {  // one map serves two pictures, as in the renderer
            glBindFramebuffer(GL_FRAMEBUFFER, frame);
            glViewport(0, 0, YARD_MAP, YARD_MAP);
            glClear(GL_DEPTH_BUFFER_BIT);
            pass(depth, casting, 1);
        }
        // Back to the window, with its own viewport, since the shadow pass may have left the size
        // of the map.
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        glViewport(0, 0, SIZE.x, SIZE.y);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        pass(lit, seen, 0);
        window().show();
    }
    state.counters["triangles"] = plan.triangles + plan.shadow_triangles;
    state.counters["calls"] = plan.draw_calls();
    state.counters["cores_ms"] = static_cast<double>(std::clock() - before) * 1000 / CLOCKS_PER_SEC /
        static_cast<double>(state.iterations());
}

}  // namespace

static void draw_same_as_yardstick(benchmark::State& state) { draw(state, square(false)); }
BENCHMARK(draw_same_as_yardstick)->Unit(benchmark::kMillisecond)->UseRealTime()->MinTime(1.5);
BENCHMARK(draw_yardstick)->Unit(benchmark::kMillisecond)->UseRealTime()->MinTime(1.5);

// Three hundred small models come in while the game runs: what the longest frame gives to them.
static void load_300_models(benchmark::State& state) {
    std::vector<std::string> paths;
    for (const char* folder : {"crops", "town", "nature", "farm"})
        for (const std::string& name : packaged().list(std::string("assets/models/") + folder))
            if (name.size() > 4 && name.substr(name.size() - 4) == ".glb")
                paths.push_back(std::string("assets/models/") + folder + "/" + name);
    double longest = 0;
    for (auto _ : state) {
        forget_stand_ins(paths);  // the models of the last round, too
        std::vector<Loading<Model>> loading;
        // With fewer than 300 files the list starts again from the front, so some are asked for
        // more than once. It must not be empty, or the remainder would divide by zero.
        for (int i = 0; i < 300; ++i) loading.push_back(load_later<Model>(paths[i % paths.size()]));
        bool ready = false;
        while (!ready) {
            // What this thread works, not how long it waits for its turn on a busy machine.
            const double began = thread_work_ms();
            collect_jobs();
            // The longest single collect_jobs() over all rounds; asking each model whether it is
            // ready lies outside the measurement.
            longest = std::max(longest, thread_work_ms() - began);
            ready = true;
            // A round ends when all 300 are ready in the same pass; until then the loop keeps
            // collecting without a rest.
            for (const auto& l : loading) ready &= l.ready();
        }
    }
    state.counters["files"] = static_cast<double>(std::min<size_t>(paths.size(), 300));
    state.counters["longest_ms"] = longest;
}
BENCHMARK(load_300_models)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);
