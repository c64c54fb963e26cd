#include "engine/render/camera3d.h"
#include "engine/render/environment.h"
#include "engine/render/lights.h"
#include "engine/render/renderer_parts.h"
#include "engine/render/scene_light.h"

#include "base/time.h"

#include <algorithm>

constexpr float LEAST_DETAIL = 0.85f;  // of what the whole window would have
constexpr int LAMP_MAP_SIDE = 256;

void Renderer::Parts::show_lamp_light() const {
    glActiveTexture(GL_TEXTURE7);
    glBindTexture(GL_TEXTURE_2D, lamp_light.color());
    glActiveTexture(GL_TEXTURE0);  // where pictures go that come while one draws
}

// Lamps light every pixel of the ground. Where there are many, and the processor works it out, it is done once for each
// third of a metre instead, from above.
bool Renderer::Parts::draw_lamp_light(const DrawWorld& world, const Plan& plan, const Pass& pass) {
    if (block.lamp_map.z <= 0 || sun_drowns_lamps()) return false;
    // What moved by less than a few pixels, or flickers a little, waits, and a little longer in frames that draw shadows.
    // Ground that comes into view is added alone.
    const FrameBlock& last = lamp_light_block;
    const bool elsewhere = block.lamp_map != last.lamp_map;
    float off = elsewhere ? 1.0f : 0.0f;
    for (size_t i = 0; i < std::size(block.lamp_places); ++i) {
        const Vec3 place(block.lamp_places[i]), light(block.lamp_lights[i]), before(last.lamp_lights[i]);
        const float away = std::max(glm::distance(place, Vec3(block.eye)), 5.0f);
        off = std::max({off, glm::distance(place, Vec3(last.lamp_places[i])) / away,
                        glm::distance(block.lamp_ways[i], last.lamp_ways[i]) * 3 / away,
                        glm::distance(light, before) / (glm::length(before) + 0.01f) * 0.1f});
    }
    if (off > (shadow_maps.to_draw().empty() ? 0.008f : 0.016f)) {
        lamp_light_block = block;
        lit_ground.clear();
    }
    std::vector<DrawCall> unlit;
    for (const DrawCall& call : plan.opaque)
        if (const auto& kind = world.kinds()[call.kind];
            kind.ground && std::count(lit_ground.begin(), lit_ground.end(), kind.mesh->key) == 0)
            unlit.push_back(call);
    if (!unlit.empty()) {
        lamp_light.fit(LAMP_MAP_SIDE, LAMP_MAP_SIDE, 0);
        lamp_light.bind();
        glClearColor(0, 0, 0, 0);
        if (elsewhere) glClear(GL_COLOR_BUFFER_BIT);
        Pass own = pass;
        own.lamp_light = true;
        if (draw_calls(world.kinds(), unlit, own)) {
            lamp_light_block = {};
            return false;
        }
        for (const DrawCall& call : unlit) lit_ground.push_back(world.kinds()[call.kind].mesh->key);
    }
    show_lamp_light();
    return true;
}

// What all programs of a picture share, and its instances. Returns how many lamps light it.
int Renderer::Parts::send(const DrawWorld& world, Camera3D& camera, const Environment& e, const SunLight* sun, const PlanView& view,
                          const Plan& plan, float now) {
    FrameBlock& b = block;
    b = {};
    b.view_projection = view.projection * view.view;
    b.eye = Vec4(view.eye, now);
    fill_light(e, sun, b);
    b.tone = Vec4(e.tint.rgb() * (e.exposure * 1.09f), e.fog && e.fog_density > 0 ? view.far_m : 1e9f);
    fill_land_end(world.ground ? world.ground->far.get() : nullptr, b);
    b.camera_right = Vec4(camera.right(), 0);
    b.camera_up = Vec4(camera.up(), 0);
    // A single picture shows its lamps as they are after a while.
    const int lamps = fill_lamps(world, camera, moment >= 0 ? static_cast<double>(frame_number) * 10 : time_s(), b);
    b.counts.x = static_cast<float>(lamps);
    shadow_maps.fill(b);
    share(world, plan);
    return lamps;
}

void Renderer::Parts::share(const DrawWorld& world, const Plan& plan) {
    if (!frame_block) glGenBuffers(1, &frame_block);
    glBindBuffer(GL_UNIFORM_BUFFER, frame_block);
    glBufferData(GL_UNIFORM_BUFFER, sizeof block, &block, GL_STREAM_DRAW);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, frame_block);
    meshes.set_instances(plan.instances);
    upload_skins(plan.skins);
    ground = nullptr;
    if (world.ground) {
        std::erase_if(grounds, [](const auto& g) { return g.second.over(); });
        GpuGround& own = grounds[world.ground.get()];
        own.bind(world.ground, errands.get());
        ground = &own;
    }
}

static void begin_picture(const Environment& e, bool clear_background) {
    const Color back = clear_background || e.sky == SkyKind::clear ? Color(0, 0, 0, 0) : e.background;
    glClearColor(back.r, back.g, back.b, back.a);
    glDepthMask(GL_TRUE);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

static const Environment& environment_of(const Camera3D& camera, const DrawWorld& world) {
    static const Environment usual;
    if (const Environment* own = camera.environment.get()) return *own;
    return world.environments.empty() ? usual : *world.environments.back();
}

static const SunLight* sun_of(const DrawWorld& world) {
    for (const Light3D* one : world.lights)
        if (const auto* sun = dynamic_cast<const SunLight*>(one); sun && sun->shown()) return sun;
    return nullptr;
}

PlanSettings Renderer::Parts::plan_settings(IVec2 size, bool main_view) const {
    const float detail = settings.triangle_budget ? 1 : this->detail * arrived;
    PlanSettings how;
    how.triangle_budget = settings.triangle_budget ? settings.triangle_budget : software ? static_cast<int>(65000 * detail) : 200000;
    // A small map of a wide place has more things than pixels.
    if (software && !main_view) how.triangle_budget = std::min(how.triangle_budget, size.x * size.y / 2);
    how.triangle_budget -= std::min(shadow_maps.kept_triangles(), how.triangle_budget / 2);  // it may be of a richer picture
    how.apart_budget = static_cast<int>(10000 * detail);
    how.density = software ? SOFTWARE_DENSITY : 0.2f;
    if (software) how.ground_behind_m = 7;
    return how;
}

// In software a shader costs more than what it works out in vain: by night one is made for eight lamps, however few there
// are, and one for fog also where there is none.
uint32_t Renderer::Parts::scene_flags(const Environment& e, int lamps) const {
    uint32_t flags = shadow_maps.flags();
    const bool lit = lamps || (software && !sun_drowns_lamps());
    if (lit) flags |= LAMPS | (lamps > 3 || software ? uint32_t(MANY_LAMPS) : 0);
    if (software || (e.fog && e.fog_density > 0)) flags |= FOGGED;
    return flags;
}

// A map or a mirror is lit by the lamps of the window's picture, whose ground's light lies ready.
bool Renderer::Parts::borrow_lamp_light() {
    const FrameBlock& lit_by = lamp_light_block;
    if (lit_by.lamp_map.z <= 0) return false;
    std::copy(std::begin(lit_by.lamp_places), std::end(lit_by.lamp_places), block.lamp_places);
    std::copy(std::begin(lit_by.lamp_lights), std::end(lit_by.lamp_lights), block.lamp_lights);
    std::copy(std::begin(lit_by.lamp_ways), std::end(lit_by.lamp_ways), block.lamp_ways);
    block.counts.x = lit_by.counts.x;
    block.lamp_map = lit_by.lamp_map;
    return true;
}

void Renderer::Parts::Steps::keep_kinds(const DrawWorld& world, Plan& plan) {
    for (auto* calls : {&plan.opaque, &plan.see_through})
        for (DrawCall& call : *calls) {
            kinds.push_back(world.kinds()[call.kind]);
            call.kind = static_cast<uint32_t>(kinds.size() - 1);
        }
}

bool Renderer::Parts::begin_sky(const Environment& e, const Sky::Picture& picture, const Place& place) {
    bool& drawn = sky_drawn[picture.in_window];
    if (drawn || shader_ms == INFINITY) return true;
    if (!may_begin({.flags = SKY, .in_window = picture.in_window})) return false;
    shader_ms = 0;  // enough for one frame
    if (place.main_view) enter_window();
    return drawn = sky.prepare(e, textures, picture, place.frame);
}

bool Renderer::Parts::draw_scene(Camera3D& camera, Plan& plan, const Place& place) {
    const auto& [frame, size, main_view, clear_background, whole, steps] = place;
    World3D* world3d = camera.world();
    if (!world3d || size.x < 1 || size.y < 1) return true;
    DrawWorld& world = world3d->part<DrawWorld>();
    const Environment* e = &environment_of(camera, world);
    const float now = moment >= 0 ? moment : static_cast<float>(static_cast<double>(time_ms() % 3600000) / 1000.0);

    // --- the sun ---
    const SunLight* sun = sun_of(world);
    const Vec3 sun_way = sun ? glm::normalize(Vec3(sun->world_matrix()[2])) : Vec3(0, -1, 0);
    // In software a small look into the game's own world (a lobby camera, a mirror) goes without.
    const bool affordable = main_view || !software || world.row_count() < 500;
    const bool shadows = settings.shadows && affordable && sun && sun->shadows && sun->energy > 0.01f && sun_way.y < -0.05f;

    // --- plan ---
    world.seen_from(camera.world_position(), camera.far_m);
    Stopwatch watch;
    constexpr float JUMP_M = 30;  // from one picture to the next: much has to be made there, so it begins with less
    if (main_view && glm::distance(camera.world_position(), plan.eye) > JUMP_M) arrived = 0.5f;
    // Fewer pixels for a moment, behind a window, must not cost a wall its stones.
    const PlanView view = view_of(camera, Vec2(size) * (main_view ? std::max(settings.scale, LEAST_DETAIL) : 1.0f));
    shadow_maps.choose({&world, &view, shadows ? sun : nullptr, software, main_view, view_drawn, settings.cascades, settings.shadow_size});
    plan_picture(world, view, shadow_maps.to_draw(), plan_settings(size, main_view), plan);
    shadow_maps.planned(plan.shadow_triangles);
    if (main_view) figures.plan_ms = static_cast<float>(watch.ms());

    const int lamps = send(world, camera, *e, sun, view, plan, now);
    const bool glow = main_view && settings.glow && e->glow, shade = main_view && settings.ambient_shade && e->ambient_shade;
    const IVec2 own = glm::max(IVec2(Vec2(size) * settings.scale + 0.5f), IVec2(1));
    const bool costly = settings.samples > 1 || glow || shade;  // wanted from the first picture on
    const bool apart = main_view && (settings.scale != 1 || costly || Post::changes(*e)) &&
        (costly || scene.fit_soon(own.x, own.y, errands.get()));
    Pass pass{.in_window = main_view && !apart && !drawn_like_window(), .game_next = !affordable && settings.shadows};
    pass.arriving = shader_ms != INFINITY && !whole && !camera.was_whole;
    pass.scene_flags = scene_flags(*e, lamps);
    if (steps && (pass.scene_flags & MANY_LAMPS)) pass.lamp_map = borrow_lamp_light();
    if (!main_view && errands && !shadow_maps.make_room(errands.get())) return false;
    const Sky::Picture sky_picture{
        view.view, view.projection, -sun_way, now, size, software, pass.in_window, world.ground ? world.ground->far : nullptr, view.far_m};
    if (whole) {
        const bool begins = !rehearsal || may_begin_all(world, plan, pass);
        if (!(clear_background || begin_sky(*e, sky_picture, place)) || !begins) return false;
    }
    if (steps) {
        *steps = {{}, block, pass, sky_picture};
        steps->keep_kinds(world, plan);
        return true;
    }
    if (main_view && camera.world()->prepares && shader_ms != INFINITY) {
        shader_ms += 4;  // there is little else to do
        begin_all(world, plan, pass, place);
        return true;
    }
    if (whole && shader_ms != INFINITY && !begin_all(world, plan, pass, place)) return false;
    const double shader_ms_left = whole ? std::exchange(shader_ms, INFINITY) : shader_ms;
    int left_out = 0;
    const bool with_sky = !clear_background && begin_sky(*e, sky_picture, place);
    if (!with_sky && !clear_background) ++left_out;
    if (pass.game_next && rehearsal) rehearsal->expect({.flags = SKY, .in_window = !drawn_like_window()});
    if (with_sky) sky.renew(*e, now, moment >= 0);
    shadow_maps.draw([&](int i) {
        left_out += draw_calls(world.kinds(), plan.shadows[i],
                               {.shadow = &shadow_maps.to_draw()[static_cast<size_t>(i)], .arriving = pass.arriving});
    });
    if (with_sky) sky.begin(*e, textures, sky_picture);
    if (left_out) shadow_maps.forget();

    // --- the picture, straight to its place or by way of a larger process ---
    if (main_view) enter_window();
    pass.lamp_map = software && main_view && (pass.scene_flags & MANY_LAMPS) && draw_lamp_light(world, plan, pass);
    if (apart) {
        scene.fit(own.x, own.y, settings.samples > 1 ? settings.samples : 0, shade);
        scene.bind();
    } else {
        glBindFramebuffer(GL_FRAMEBUFFER, frame);
        glViewport(0, 0, size.x, size.y);
    }
    begin_picture(*e, clear_background);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    left_out += draw_calls(world.kinds(), plan.opaque, pass);
    if (with_sky) {
        sky.draw(*e);
        sky_drawn[pass.in_window] = true;
    }
    left_out += draw_calls(world.kinds(), plan.see_through, pass);
    if (apart) {
        scene.finish();
        post.draw(scene, frame, size, *e, view.projection, shade, glow);
    }
    camera.left_out = left_out;
    camera.was_whole |= left_out == 0 && !plan.opaque.empty();
    if (whole) shader_ms = shader_ms_left;
    if (!main_view) return true;
    figures.objects = plan.objects;
    figures.draw_calls = plan.draw_calls();
    figures.triangles = plan.triangles;
    figures.shadow_triangles = plan.shadow_triangles;
    figures.lamps = lamps;
    return true;
}

void Renderer::Parts::draw_step(Camera3D& camera, ViewTarget& own, const Place& place) {
    constexpr uint32_t TRIANGLES = 4000;  // a frame
    Steps& steps = *own.steps;
    const DrawWorld& world = camera.world()->part<DrawWorld>();
    const Environment& e = environment_of(camera, world);
    const std::span<const DrawCall> calls(own.plan.opaque);
    const size_t from = steps.drawn;
    block = steps.block;
    bool begins = false, waits = false;
    for (uint32_t drawn = 0; steps.drawn < calls.size() && drawn < TRIANGLES; ++steps.drawn) {
        const DrawCall& call = calls[steps.drawn];
        const DrawWorld::Kind& kind = steps.kinds[call.kind];
        const ShaderUse use = use_of(kind, prepare(kind), steps.pass);
        const Program* program = programs.find(use);
        waits = !(program && program->drawn) && !may_begin(use);  // a texture that came meanwhile may want another shader
        if (!waits && !program) {                                 // it draws in the next frame: both together would be a long one
            programs.get(use).drawn_at_ms = world_ms;
            waits = true;
        }
        if (waits) break;
        const bool first = !program->drawn;
        drawn += first ? TRIANGLES : kind.index_count / 3 * call.count;  // a new shader is enough for one
        begins |= first;
    }
    if (waits && steps.drawn == from) return;
    const bool last = steps.drawn == calls.size(), with_sky = last && !place.clear_background;
    const double shader_ms_left = std::exchange(shader_ms, INFINITY);  // those that are new have been rehearsed
    share(world, own.plan);
    if (with_sky) sky.begin(e, textures, steps.sky);
    if (steps.pass.lamp_map) show_lamp_light();
    own.next().bind();
    if (from == 0) begin_picture(e, place.clear_background);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    draw_calls(steps.kinds, calls.subspan(from, steps.drawn - from), steps.pass);
    if (with_sky) sky.draw(e);
    if (last) draw_calls(steps.kinds, own.plan.see_through, steps.pass);
    shader_ms = shader_ms_left - (begins ? BUILDING_MS : 0);
    if (!last) return;
    own.turned = !own.turned;
    own.steps = nullptr;
}
