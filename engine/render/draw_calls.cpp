/*
 * Turns lists of planned draw calls into OpenGL draws and spreads the making of new shaders and
 * meshes over several frames. prepare() works out once for each material what does not depend on
 * the pass; use_of() joins this with the pass into a ShaderUse, by which programs are found.
 * use_of() also reads `block`, so the frame block has to be filled before. draw_calls() goes
 * through a list in its order and changes GL state only where a call needs it. New shaders and
 * meshes are paid for from shader_ms, where INFINITY means that nothing is put off.
 */
#include "engine/render/renderer_parts.h"
#include "engine/render/scene_light.h"

#include "base/time.h"

#include <algorithm>

// One file serves all. Laid on from three sides it costs a look into a texture for each, too much for software.
constexpr const char* GRAIN = "assets/models/grain.png";
constexpr float GRAIN_REPEATS = 0.8f;  // a metre: pieces of a building kit, 2.5 m wide, join in it

// An entry lives as long as its material: once the weak `source` has expired, the next material
// with that number is worked out anew. What changes in a living material's value does not reach
// its entry.
const Renderer::Parts::Prepared& Renderer::Parts::prepare(const DrawWorld::Kind& kind, bool may_wait) {
    const MaterialPtr& material = kind.material;
    Prepared& p = prepared[material->number];
    if (!p.source.expired()) return p;
    const Material& m = material->value;
    may_wait |= !meshes.has(kind.mesh);  // new in the picture: a few frames late, nobody misses it
    p.source = material;
    p.texture = textures.get(m.texture, m.image, m.smooth_texture, may_wait);
    p.normal = software ? nullptr : textures.get(m.normal_map, nullptr, true, may_wait);
    p.second = textures.get(m.second_texture, nullptr, true, may_wait);
    p.color = {m.color.r, m.color.g, m.color.b, m.color.a};
    p.emission = Vec4(light(m.emission) * m.emission_energy, 0);
    const bool grain = m.grain && !p.texture && !software;
    if (grain) p.texture = textures.get(GRAIN, nullptr, true);
    const bool three_sided = m.three_sided || grain;
    p.surface = {m.roughness, m.metallic, m.cut, grain ? GRAIN_REPEATS : m.three_sided_scale};
    p.texture_scale = {m.texture_scale.x, m.texture_scale.y, m.back_light, m.normal_strength};
    uint32_t flags = 0;
    // THREE_SIDED and TEXTURED exclude each other here. A material's normal map needs TEXTURED
    // even without a colour picture; show_material() then binds white for that.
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

constexpr int SKIN_TABLE_WIDTH = 768;  // 256 matrices a row

// Works on the texture bound at the moment and drops what it held. `| 5` sets two bits, which no
// power of two has: 4 becomes 5, 8 becomes 13. GL_NEAREST, since a mix of neighbours would be no
// matrix.
void shape_skin_table(int rows) {
    rows |= 5;  // or a few more, but never a power of two
    for (GLenum f : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, f, GL_NEAREST);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, SKIN_TABLE_WIDTH, rows, 0, GL_RGBA, GL_FLOAT, nullptr);
}

// The texels run on from one row to the next. 2000 of them need (2000 + 767) / 768 = 3 rows: two
// whole ones go up in one call, the remaining 464 into row 2 in another. An empty list leaves the
// table as it is.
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

// A plot's grass: its corners lie farther apart than a lamp's light is wide.
static bool lies_wide(const MeshData& mesh) {
    // The area of the box seen from above is shared out among the triangles: 20 by 20 m with 32 of
    // them is 12.5 square metres each and lies wide, with 50 it is 8 and does not.
    constexpr float LOW = 0.5f, TRIANGLE_M2 = 10;
    const Vec3 size = mesh.bounds.size();
    return size.y < LOW && size.x * size.z > TRIANGLE_M2 * static_cast<float>(mesh.triangles());
}

ShaderUse Renderer::Parts::use_of(const DrawWorld::Kind& kind, const Prepared& p, const Pass& pass) const {
    const Material& m = kind.material->value;
    ShaderUse use{
        .flags = p.flags | (kind.skinned ? uint32_t(SKINNED) : 0), .look = p.look, .odd = p.texture ? p.texture->odd : uint8_t(0)};
    // A cut-out keeps its picture here, as its holes belong to the outline.
    if (pass.shadow) {
        // Only the outline counts: fewer programs, fewer changes.
        use.flags = (use.flags & (SKINNED | (use.flags & CUT_OUT ? CUT_OUT | TEXTURED : 0))) | DEPTH_ONLY;
        return use;
    }
    // Here only light is worked out, so the ground shares one program whatever its material,
    // without depth.
    if (pass.lamp_light) return {.flags = LAMP_LIGHT | LAMPS | MANY_LAMPS, .depth = 0};
    uint32_t scene = pass.scene_flags;
    if (!kind.receives_shadow || m.unlit) scene &= ~uint32_t(SHADOWED | CASCADES | SOFT_SHADOW);
    if (m.unlit) scene &= ~uint32_t(LAMPS | MANY_LAMPS);
    // In software lamps light the corners of things. The ground, and what lies as wide on it, is too coarse for that: it looks
    // their light up. Nobody sees it there while the sun drowns them.
    const bool coarse = ((use.flags & LAYERED) || (!p.look && lies_wide(*kind.mesh))) && !sun_drowns_lamps();
    // The order matters. Software lights what is not coarse at its corners, even while no lamp is
    // lit, as scene_flags() asks for lamps there by night anyhow. What remains looks into the lamp
    // map if there is one; without it lamps are worked out for each pixel, or left out when the
    // block holds none.
    if (software && (scene & LAMPS) && !coarse) scene = (scene & ~uint32_t(LAMPS)) | CORNER_LAMPS;
    else if (pass.lamp_map && (scene & LAMPS)) scene = (scene & ~uint32_t(LAMPS | MANY_LAMPS)) | LAMP_MAP;
    else if (block.counts.x == 0) scene &= ~uint32_t(LAMPS | MANY_LAMPS);
    if (!m.fog) scene &= ~uint32_t(FOGGED);
    use.flags |= scene;
    use.blend = m.blend == Blend::additive ? 2 : m.blend == Blend::blended ? 1 : 0;
    // The 2 tests the depth, the 1 writes it. With both asked for, something opaque gets 3 and
    // something blended 2, so that it does not hide what is drawn behind it later; blended water
    // still gets 3.
    use.depth = static_cast<uint8_t>((m.depth_test ? 2 : 0) | (m.depth_write && (!kind.blended || kind.water) ? 1 : 0));
    use.in_window = pass.in_window;
    return use;
}

// Only asks; whoever begins takes the time off shader_ms. As any rest above 0 will do, the last
// one may overdraw it.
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
            const Prepared& p = prepare(kind, true);
            const ShaderUse use = use_of(kind, p, own);
            const Program* program = programs.find(use);
            // `all` stands last: in front it would end the test once one is missing, and
            // may_begin() would not be asked about the others.
            all = ((program && program->drawn) || may_begin(use)) && !p.on_its_way() && all;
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
            const Program* program = programs.find(use_of(kind, prepare(kind), pass));
            // A program without a name could not be built. It counts as ready, or the picture
            // would wait for it without end.
            const bool ready = program && (program->drawn || !program->name) && (!pass.arriving || meshes.has(kind.mesh));
            if (call.shown == 1 && !ready) first.push_back(call);
        }
    if (first.empty()) return true;
    glBindFramebuffer(GL_FRAMEBUFFER, place.frame);
    glViewport(0, 0, place.size.x, place.size.y);
    draw_calls(world.kinds(), first, pass);
    return false;
}

void Renderer::Parts::show_material(Program& program, const ShaderUse& use, const Material& m, const Prepared& p) const {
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
        glBindTexture(GL_TEXTURE_2D, picture && picture->ready ? picture->name : unit == 1 ? textures.flat_normal() : textures.white());
    }
}

// Returns how many calls were left out because something is not ready yet; draw_scene() takes a
// picture for whole only at 0.
int Renderer::Parts::draw_calls(const Kinds& kinds, std::span<const DrawCall> calls, const Pass& pass) {
    const Program* set = nullptr;
    int left_out = 0;
    uint32_t waiting = 0;
    const SharedMaterial* shown = nullptr;
    int cull = -1, blend = -1, depth = -1;
    for (const DrawCall& call : calls) {
        const DrawWorld::Kind& kind = kinds[call.kind];
        const Material& m = kind.material->value;
        if ((pass.shadow && m.faces_camera) || (pass.lamp_light && !kind.ground)) continue;
        const Prepared& p = prepare(kind, pass.arriving);
        if (shader_ms != INFINITY && p.on_its_way()) {
            ++left_out;
            continue;
        }
        ShaderUse use = use_of(kind, p, pass);
        if (call.shown < 1) {
            use.blend = 3;
            glBlendColor(0, 0, 0, call.shown);
            use.under_water = call.water_y < INFINITY;
        }
        const Stopwatch watch;
        Program* known = programs.find(use);
        // A new program takes two frames: built in one, it draws in a later one, when `first` has
        // its first draw timed as well. With unlimited time both happen at once, by get() further
        // down.
        bool first = !known || !known->drawn;
        bool begins = first && may_begin(use);
        if (begins && !known && shader_ms != INFINITY) {  // it draws in the next frame: both together would be a long one
            programs.get(use).drawn_at_ms = world_ms;
            set = nullptr;  // building it made it the one that draws
            shader_ms -= BUILDING_MS;
            begins = false;
        }
        if (first && !begins) {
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
        // Not counted: one that cannot be built would otherwise keep the picture from ever being
        // whole.
        if (!program.name) continue;
        const bool new_mesh = pass.arriving && !meshes.has(kind.mesh);
        if (new_mesh && shader_ms <= 0) {
            ++left_out;
            continue;
        }
        if (&program != set) {
            glUseProgram(program.name);
            set = &program;
            // Uniforms belong to a program, so the material has to be sent again even if it stays
            // the same.
            shown = nullptr;
            if (program.layer_scales >= 0 && ground) glUniform4fv(program.layer_scales, GroundLayers::MOST / 4, &ground->scales()->x);
            if (pass.shadow) glUniformMatrix4fv(program.shadow_matrix, 1, GL_FALSE, &pass.shadow->matrix[0][0]);
        }
        if (kind.material.get() != shown) {
            shown = kind.material.get();
            show_material(program, use, m, p);
        }
        if (use.under_water) glUniform1f(program.parameter(id("u_water_y")), call.water_y);
        if (const int want = m.both_sides ? 0 : 1; want != cull) {
            cull = want;
            if (want) glEnable(GL_CULL_FACE);
            else glDisable(GL_CULL_FACE);
        }
        program.drawn_at_ms = world_ms;
        if (use.blend != blend) set_blending(blend = use.blend);
        if (use.depth != depth) set_depth(depth = use.depth);
        meshes.draw(meshes.get(kind.mesh), kind.first_index, kind.index_count, call.first, call.count);
        if (first) program.drawn = true;
        // INFINITY less anything stays INFINITY, so unlimited pictures are not charged.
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
    // A mask left off would keep glClear() from clearing the depth. Culling stays as the last call
    // had it.
    glDepthMask(GL_TRUE);
    glEnable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    return left_out;
}
