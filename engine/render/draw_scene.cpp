#include "engine/render/camera3d.h"
#include "engine/render/environment.h"
#include "engine/render/lights.h"
#include "engine/render/renderer_parts.h"
#include "engine/render/scene_light.h"

#include "base/time.h"

#include <algorithm>

// One file serves all. Laid on from three sides it costs a look into a texture for each, too much for software.
constexpr const char* GRAIN = "assets/models/grain.png";
constexpr float GRAIN_REPEATS = 0.8f;  // a metre: pieces of a building kit, 2.5 m wide, join in it

const Renderer::Parts::Prepared& Renderer::Parts::prepare(const MaterialPtr& material) {
    Prepared& p = prepared[material->number];
    if (!p.source.expired()) return p;
    const Material& m = material->value;
    p.source = material;
    p.texture = textures.get(m.texture, m.image, m.smooth_texture);
    p.normal = software ? nullptr : textures.get(m.normal_map, nullptr, true);
    p.second = textures.get(m.second_texture, nullptr, true);
    p.color = {m.color.r, m.color.g, m.color.b, m.color.a};
    p.emission = Vec4(light(m.emission) * m.emission_energy, 0);
    const bool grain = m.grain && !p.texture && !software;
    if (grain) p.texture = textures.get(GRAIN, nullptr, true);
    const bool three_sided = m.three_sided || grain;
    p.surface = {m.roughness, m.metallic, m.cut, grain ? GRAIN_REPEATS : m.three_sided_scale};
    p.texture_scale = {m.texture_scale.x, m.texture_scale.y, m.back_light, m.normal_strength};
    uint32_t flags = 0;
    if (p.texture) flags |= three_sided ? uint32_t(THREE_SIDED) : uint32_t(TEXTURED);
    if (p.normal && !three_sided) flags |= NORMAL_MAP | TEXTURED;
    if (m.blend == Blend::cut_out) flags |= CUT_OUT;
    if (m.blend == Blend::blended || m.blend == Blend::additive) flags |= BLENDED;
    if (m.unlit) flags |= UNLIT;
    if (m.faces_camera) flags |= FACING;
    if (m.vertex_color) flags |= VERTEX_COLORED;
    if (m.back_light > 0) flags |= BACK_LIT;
    if ((m.metallic > 0.3f || m.roughness < 0.5f) && !m.unlit) flags |= GLOSSY;
    p.look = m.shader;
    if (m.shader == id("ground") || m.shader == id("ground_mixed")) {
        flags |= LAYERED | (m.shader == id("ground_mixed") ? uint32_t(TWO_LAYERS) : 0) | (detailed_ground() ? uint32_t(NORMAL_MAP) : 0);
        p.look = {};
    }
    p.flags = flags;
    return p;
}

constexpr float SUN_DROWNS_LAMPS = 0.4f;
constexpr float LEAST_DETAIL = 0.85f;  // of what the whole window would have

constexpr int SKIN_TABLE_WIDTH = 768;  // 256 matrices a row

void shape_skin_table(int rows) {
    rows |= 5;  // or a few more, but never a power of two
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, SKIN_TABLE_WIDTH, rows, 0, GL_RGBA, GL_FLOAT, nullptr);
    for (GLenum f : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, f, GL_NEAREST);
}

void Renderer::Parts::upload_skins(const std::vector<Vec4>& rows) {
    if (rows.empty()) return;
    constexpr int WIDTH = SKIN_TABLE_WIDTH;
    const int needed = static_cast<int>((rows.size() + WIDTH - 1) / WIDTH);
    glActiveTexture(GL_TEXTURE3);
    if (!skins) glGenTextures(1, &skins);
    glBindTexture(GL_TEXTURE_2D, skins);
    if (needed > skin_rows) {
        skin_rows = needed + 4;
        shape_skin_table(skin_rows);
    }
    const int whole = static_cast<int>(rows.size() / WIDTH), rest = static_cast<int>(rows.size() % WIDTH);
    if (whole) glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, WIDTH, whole, GL_RGBA, GL_FLOAT, rows.data());
    if (rest) glTexSubImage2D(GL_TEXTURE_2D, 0, 0, whole, rest, 1, GL_RGBA, GL_FLOAT, rows.data() + size_t(whole) * WIDTH);
}

ShaderUse Renderer::Parts::use_of(const DrawWorld::Kind& kind, const Prepared& p, const Pass& pass) const {
    const Material& m = kind.material->value;
    ShaderUse use{
        .flags = p.flags | (kind.skinned ? uint32_t(SKINNED) : 0), .look = p.look, .odd = p.texture ? p.texture->odd : uint8_t(0)};
    if (pass.shadow) {
        // Only the outline counts: fewer programs, fewer changes.
        use.flags = (use.flags & (SKINNED | (use.flags & CUT_OUT ? CUT_OUT | TEXTURED : 0))) | DEPTH_ONLY;
        return use;
    }
    if (pass.lamp_light) return {.flags = LAMP_LIGHT | LAMPS | MANY_LAMPS, .depth = 0};
    uint32_t scene = pass.scene_flags;
    if (!kind.receives_shadow || m.unlit) scene &= ~uint32_t(SHADOWED | CASCADES | SOFT_SHADOW);
    if (m.unlit) scene &= ~uint32_t(LAMPS | MANY_LAMPS);
    // In software lamps light the corners of things. Only the ground is too coarse for that: it looks their light up.
    // Nobody sees it there while the sun drowns them.
    const bool coarse = (use.flags & LAYERED) && std::max(block.sun_light.x, block.sun_light.y) < SUN_DROWNS_LAMPS;
    if (software && (scene & LAMPS) && !coarse) scene = (scene & ~uint32_t(LAMPS)) | CORNER_LAMPS;
    else if (pass.lamp_map && (scene & LAMPS)) scene = (scene & ~uint32_t(LAMPS | MANY_LAMPS)) | LAMP_MAP;
    else if (block.counts.x == 0) scene &= ~uint32_t(LAMPS | MANY_LAMPS);
    if (!m.fog) scene &= ~uint32_t(FOGGED);
    use.flags |= scene;
    use.blend = m.blend == Blend::additive ? 2 : m.blend == Blend::blended ? 1 : 0;
    use.depth = static_cast<uint8_t>((m.depth_test ? 2 : 0) | (m.depth_write && !kind.blended ? 1 : 0));
    use.in_window = pass.in_window;
    return use;
}

bool Renderer::Parts::may_begin(const ShaderUse& use) {
    if (shader_ms == INFINITY) return true;
    if (rehearsal && !rehearsal->over(use)) return false;
    return shader_ms > 0;
}

bool Renderer::Parts::may_begin_all(const DrawWorld& world, const Plan& plan, const Pass& pass) {
    bool all = true;  // each is asked for, also when another is missing
    auto ask = [&](const std::vector<DrawCall>& calls, const Pass& own) {
        for (const DrawCall& call : calls) {
            const DrawWorld::Kind& kind = world.kinds()[call.kind];
            if (own.shadow && kind.material->value.faces_camera) continue;
            const ShaderUse use = use_of(kind, prepare(kind.material), own);
            const Program* program = programs.find(use);
            all = ((program && program->drawn) || may_begin(use)) && all;
        }
    };
    ask(plan.opaque, pass);
    ask(plan.see_through, pass);
    for (size_t i = 0; i < shadow_maps.to_draw().size(); ++i) ask(plan.shadows[i], {.shadow = &shadow_maps.to_draw()[i]});
    return all;
}

// What is only shown whole may need a dozen shaders that have never drawn here, some ms each. They begin a few a frame, in
// its place, and then it is drawn.
bool Renderer::Parts::begin_all(const DrawWorld& world, const Plan& plan, const Pass& pass, const Place& place) {
    std::vector<DrawCall> first;
    for (const auto* calls : {&plan.opaque, &plan.see_through})
        for (const DrawCall& call : *calls) {
            const DrawWorld::Kind& kind = world.kinds()[call.kind];
            const Program* program = programs.find(use_of(kind, prepare(kind.material), pass));
            if (call.shown == 1 && !(program && (program->drawn || !program->name))) first.push_back(call);
        }
    if (first.empty()) return true;
    glBindFramebuffer(GL_FRAMEBUFFER, place.frame);
    glViewport(0, 0, place.size.x, place.size.y);
    draw_calls(world.kinds(), first, pass);
    return false;
}

int Renderer::Parts::draw_calls(const Kinds& kinds, std::span<const DrawCall> calls, const Pass& pass) {
    const int64_t now_ms = time_ms();
    const Program* set = nullptr;
    int left_out = 0;
    uint32_t waiting = 0;
    const SharedMaterial* shown = nullptr;
    int cull = -1, blend = -1, depth = -1;
    for (const DrawCall& call : calls) {
        const DrawWorld::Kind& kind = kinds[call.kind];
        const Material& m = kind.material->value;
        if ((pass.shadow && m.faces_camera) || (pass.lamp_light && !kind.ground)) continue;
        const Prepared& p = prepare(kind.material);
        ShaderUse use = use_of(kind, p, pass);
        if (call.shown < 1) {
            use.blend = 3;
            glBlendColor(0, 0, 0, call.shown);
        }
        const Stopwatch watch;
        Program* known = programs.find(use);
        bool first = !known || !known->drawn;
        if (first && !may_begin(use)) {
            known = programs.lit_otherwise(use);
            first = false;
            if (!known) {
                ++left_out;
                if (pass.game_next && rehearsal)
                    rehearsal->expect(use_of(kind, p, {.scene_flags = pass.scene_flags | SHADOWED, .in_window = !drawn_like_window()}));
                continue;
            }
        }
        Program& program = known ? *known : programs.get(use);
        if (!program.name) continue;
        const bool new_mesh = pass.arriving && !meshes.has(kind.mesh);
        if (new_mesh && shader_ms <= 0) {
            ++left_out;
            continue;
        }
        if (&program != set) {
            glUseProgram(program.name);
            set = &program;
            shown = nullptr;
            if (program.layer_scales >= 0 && ground) glUniform4fv(program.layer_scales, GroundLayers::MOST / 4, &ground->scales()->x);
            if (pass.shadow) glUniformMatrix4fv(program.shadow_matrix, 1, GL_FALSE, &pass.shadow->matrix[0][0]);
        }
        if (kind.material.get() != shown) {
            shown = kind.material.get();
            glUniform4fv(program.color, 1, &p.color.x);
            glUniform4fv(program.emission, 1, &p.emission.x);
            glUniform4fv(program.surface, 1, &p.surface.x);
            glUniform4fv(program.texture_scale, 1, &p.texture_scale.x);
            for (const auto& [name, value] : m.parameters)
                if (const GLint at = program.parameter(name); at >= 0) glUniform4fv(at, 1, &value.x);
            const std::pair<GpuTextures::Wanted*, int> pictures[] = {{p.texture, 0}, {p.normal, 1}, {p.second, 4}};
            for (const auto& [picture, unit] : pictures) {
                if (!picture && !p.look && !(unit == 0 && (use.flags & TEXTURED))) continue;
                glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
                glBindTexture(GL_TEXTURE_2D,
                              picture && picture->ready ? picture->name
                                  : unit == 1           ? textures.flat_normal()
                                                        : textures.white());
            }
        }
        if (const int want = m.both_sides ? 0 : 1; want != cull) {
            cull = want;
            if (want) glEnable(GL_CULL_FACE);
            else glDisable(GL_CULL_FACE);
        }
        program.drawn_at_ms = now_ms;
        if (use.blend != blend) set_blending(blend = use.blend);
        if (use.depth != depth) set_depth(depth = use.depth);
        meshes.draw(meshes.get(kind.mesh), kind.first_index, kind.index_count, call.first, call.count);
        if (first) program.drawn = true;
        if (first || new_mesh) shader_ms -= watch.ms();
        // In software the other cores begin with the pixels of these while this one prepares the next triangles. Each
        // beginning costs something, so there are few.
        waiting += kind.index_count / 3 * call.count;
        const bool ground_ends = kind.ground && !pass.lamp_light && (&call == &calls.back() || !kinds[(&call + 1)->kind].ground);
        if (software && (waiting > 12000 || ground_ends)) {
            glFlush();
            waiting = 0;
        }
    }
    glDepthMask(GL_TRUE);
    glEnable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    return left_out;
}

constexpr int LAMP_MAP_SIDE = 256;

// Lamps light every pixel of the ground. Where there are many, and the processor works it out, it is done once for each
// third of a metre instead, from above.
bool Renderer::Parts::draw_lamp_light(const DrawWorld& world, const Plan& plan, const Pass& pass) {
    if (block.lamp_map.z <= 0 || std::max(block.sun_light.x, block.sun_light.y) >= SUN_DROWNS_LAMPS) return false;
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
    glActiveTexture(GL_TEXTURE7);
    glBindTexture(GL_TEXTURE_2D, lamp_light.color());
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
        own.bind(world.ground);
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

bool Renderer::Parts::draw_scene(Camera3D& camera, Plan& plan, const Place& place) {
    const auto& [frame, size, main_view, clear_background, whole, steps] = place;
    World3D* world3d = camera.world();
    if (!world3d || size.x < 1 || size.y < 1) return true;
    DrawWorld& world = world3d->part<DrawWorld>();
    const Environment* e = &environment_of(camera, world);
    const float now = moment >= 0 ? moment : static_cast<float>(static_cast<double>(time_ms() % 3600000) / 1000.0);

    // --- the sun ---
    const SunLight* sun = nullptr;
    for (const Light3D* one : world.lights)
        if (const auto* s = dynamic_cast<const SunLight*>(one); s && s->shown() && !sun) sun = s;
    const Vec3 sun_way = sun ? glm::normalize(Vec3(sun->world_matrix()[2])) : Vec3(0, -1, 0);
    // In software a small look into the game's own world (a lobby camera, a mirror) goes without.
    const bool affordable = main_view || !software || world.row_count() < 500;
    const bool shadows = settings.shadows && affordable && sun && sun->shadows && sun->energy > 0.01f && sun_way.y < -0.05f;

    // --- plan ---
    world.seen_from(camera.world_position(), camera.far_m);
    Stopwatch watch;
    // Fewer pixels for a moment, behind a window, must not cost a wall its stones.
    const PlanView view = view_of(camera, Vec2(size) * (main_view ? std::max(settings.scale, LEAST_DETAIL) : 1.0f));
    shadow_maps.choose({&world, &view, shadows ? sun : nullptr, software, main_view, view_drawn, settings.cascades, settings.shadow_size});
    PlanSettings how;
    how.triangle_budget = settings.triangle_budget ? settings.triangle_budget : software ? static_cast<int>(65000 * detail) : 200000;
    // A small map of a wide place has more things than pixels.
    if (software && !main_view) how.triangle_budget = std::min(how.triangle_budget, size.x * size.y / 2);
    how.triangle_budget -= shadow_maps.kept_triangles();
    how.density = software ? 0.009f : 0.2f;
    if (software) how.ground_behind_m = 7;
    plan_picture(world, view, shadow_maps.to_draw(), how, plan);
    shadow_maps.planned(plan.shadow_triangles);
    if (main_view) figures.plan_ms = static_cast<float>(watch.ms());

    const int lamps = send(world, camera, *e, sun, view, plan, now);
    const bool glow = main_view && settings.glow && e->glow, shade = main_view && settings.ambient_shade && e->ambient_shade;
    const bool apart = main_view && (settings.scale != 1 || settings.samples > 1 || glow || shade || Post::changes(*e));
    Pass pass{.in_window = main_view && !apart && !drawn_like_window(), .game_next = !affordable && settings.shadows};
    pass.arriving = shader_ms != INFINITY && !whole && !camera.was_whole;
    pass.scene_flags = shadow_maps.flags();
    // In software a shader costs more than what it works out in vain: by night one is made for eight lamps, however few
    // there are, and one for fog also where there is none.
    const bool lit = lamps || (software && std::max(block.sun_light.x, block.sun_light.y) < SUN_DROWNS_LAMPS);
    if (lit) pass.scene_flags |= LAMPS | (lamps > 3 || software ? uint32_t(MANY_LAMPS) : 0);
    if (software || (e->fog && e->fog_density > 0)) pass.scene_flags |= FOGGED;
    // A map or a mirror is lit by the lamps of the window's picture, whose ground's light lies ready.
    if (steps && (pass.scene_flags & MANY_LAMPS) && lamp_light_block.lamp_map.z > 0) {
        const FrameBlock& lit_by = lamp_light_block;
        std::copy(std::begin(lit_by.lamp_places), std::end(lit_by.lamp_places), block.lamp_places);
        std::copy(std::begin(lit_by.lamp_lights), std::end(lit_by.lamp_lights), block.lamp_lights);
        std::copy(std::begin(lit_by.lamp_ways), std::end(lit_by.lamp_ways), block.lamp_ways);
        block.counts.x = lit_by.counts.x;
        block.lamp_map = lit_by.lamp_map;
        pass.lamp_map = true;
    }
    if (whole && rehearsal) {
        const bool sky_too = clear_background || may_draw_sky(pass.in_window);
        if (!may_begin_all(world, plan, pass) || !sky_too) return false;
    }
    const Sky::Picture sky_picture{
        view.view, view.projection, -sun_way, now, size, software, pass.in_window, world.ground ? world.ground->far : nullptr, view.far_m};
    if (steps) {
        *steps = {{}, block, pass, sky_picture};
        for (auto* calls : {&plan.opaque, &plan.see_through})
            for (DrawCall& call : *calls) {
                steps->kinds.push_back(world.kinds()[call.kind]);
                call.kind = static_cast<uint32_t>(steps->kinds.size() - 1);
            }
        return true;
    }
    if (whole && shader_ms != INFINITY && !begin_all(world, plan, pass, place)) return false;
    const double shader_ms_left = whole ? std::exchange(shader_ms, INFINITY) : shader_ms;
    int left_out = 0;
    const bool with_sky = !clear_background && may_draw_sky(pass.in_window);
    if (!with_sky && !clear_background) ++left_out;
    if (with_sky && !sky_drawn[pass.in_window] && shader_ms != INFINITY) shader_ms = 0;  // enough for one frame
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
        const IVec2 own = glm::max(IVec2(Vec2(size) * settings.scale + 0.5f), IVec2(1));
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
    for (uint32_t drawn = 0; steps.drawn < calls.size() && drawn < TRIANGLES; ++steps.drawn) {
        const DrawCall& call = calls[steps.drawn];
        const DrawWorld::Kind& kind = steps.kinds[call.kind];
        const Program* program = programs.find(use_of(kind, prepare(kind.material), steps.pass));
        drawn += program && program->drawn ? kind.index_count / 3 * call.count : TRIANGLES;  // a new shader is enough for one
    }
    const bool last = steps.drawn == calls.size(), with_sky = last && !place.clear_background;
    const double shader_ms_left = std::exchange(shader_ms, INFINITY);  // those that are new have been rehearsed
    share(world, own.plan);
    if (with_sky) sky.begin(e, textures, steps.sky);
    if (steps.pass.lamp_map) {
        glActiveTexture(GL_TEXTURE7);
        glBindTexture(GL_TEXTURE_2D, lamp_light.color());
    }
    own.next().bind();
    if (from == 0) begin_picture(e, place.clear_background);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    draw_calls(steps.kinds, calls.subspan(from, steps.drawn - from), steps.pass);
    if (with_sky) sky.draw(e);
    if (last) draw_calls(steps.kinds, own.plan.see_through, steps.pass);
    shader_ms = shader_ms_left;
    if (!last) return;
    own.turned = !own.turned;
    own.steps = nullptr;
}
