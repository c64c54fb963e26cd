/*
 * Builds a fountain's water: four streams of one kind, each turned its own way, and a pool. The
 * constructor makes two kinds of sheet once and hands them to add_stream() four times, which hangs
 * three sheets, a mist and an impact spray under one turned node. add_pool() completes a quarter
 * outline to the whole surface and spreads a ripple of particles over it.
 */
#include "game/water/fountain_water_fx.h"

#include "engine/render/model_instance.h"
#include "engine/render/particles.h"
#include "game/water/fall_mesh.h"

#include <algorithm>

namespace {

constexpr DrawSettings LOOKS{.casts_shadow = false, .receives_shadow = false, .far_m = 140, .fade_m = 20, .sorting_step = 4};
// A quarter of the pool's edge, from +x to +z; the basin's model is built around it.
constexpr Vec2 LOBE[] = {{1.9724f, 0}, {1.9251f, 0.7445f}, {1.5367f, 0.8415f}, {1.1025f, 1.1029f}, {0.7441f, 1.9255f}};
// Lies on the z axis and so is its own mirror image: kept apart from LOBE, it enters the outline
// once for each half.
constexpr Vec2 TIP{0, 2.0042f};

std::vector<Vec2> pool_outline(float scale) {
    std::vector<Vec2> all(std::begin(LOBE), std::end(LOBE));
    all.push_back(TIP);
    for (size_t i = std::size(LOBE); i-- > 0;) all.push_back({-LOBE[i].x, LOBE[i].y});
    // The half toward +z has 5 + 1 + 5 = 11 points. Its first and last are already each other's
    // opposites, so only the 9 between are negated, which makes 20. half is taken beforehand
    // because the list grows in the loop.
    for (size_t i = 1, half = all.size(); i + 1 < half; ++i) all.push_back(-all[i]);
    for (Vec2& point : all) point *= scale;
    return all;
}

// Seen from its middle the whole edge is in sight, so a fan fills it.
MeshData pool_mesh(const std::vector<Vec2>& outline) {
    MeshData mesh;
    const auto add = [&](Vec2 at) {
        mesh.positions.push_back({at.x, 0, at.y});
        // Follows the distance, not the outline's size: x = 1.9724 gives 0.993, close to the
        // texture's edge, and a larger pool goes past 1.
        mesh.uvs.push_back(at * 0.25f + 0.5f);
    };
    add(Vec2(0));
    for (const Vec2& point : outline) add(point);
    const auto count = static_cast<uint32_t>(outline.size());
    // Vertex 0 is the middle, so the edge begins at 1, and the remainder joins its last point to
    // its first.
    for (uint32_t i = 0; i < count; ++i) mesh.indices.insert(mesh.indices.end(), {0, (i + 1) % count + 1, i + 1});
    mesh.normals.assign(mesh.positions.size(), Vec3(0, 1, 0));
    mesh.finish();
    return mesh;
}

ParticleStyle mist(int count, float life, float warm_up, const Color& color) {
    ParticleStyle style;
    style.count = count;
    style.life_s = {life * 0.6f, life};
    style.warm_up_s = warm_up;
    style.birth = ParticleStyle::Birth::box;
    style.colors = {color, color.with_alpha(color.a * 0.6f), color.with_alpha(0)};
    style.local = style.lit = true;
    style.far_m = 45;
    return style;
}

FountainWaterFx::Sheet sheet(const FountainWater& how, float width, float opacity) {
    const float h = how.fall_height, out = how.outward;
    // The water leaves almost level and then drops: 0.4 of the way out it is down by 0.06 of the
    // height, at 0.72 by 0.35. It ends at -h and out, near which add_stream() sets the impact.
    const Vec3 curve[] = {{0, 0, 0}, {0, -0.06f * h, 0.4f * out}, {0, -0.35f * h, 0.72f * out}, {0, -h, out}};
    return {fall_ribbon(curve, {.width = how.fall_width * width, .thickness = 0.02f, .samples = 7}),
            water_look(id("decor_waterfall_fall"),
                       {{id("core_color"), {0.82f, 0.96f, 1, 0.62f * opacity}},
                        {id("edge_color"), {0.38f, 0.8f, 0.98f, 0.22f}},
                        {id("foam_color"), {0.96f, 0.99f, 1, 0.92f * opacity}},
                        {id("scroll_speed"), only(5)},
                        {id("core_width"), only(0.52f)},
                        {id("thickness_bulge"), only(0.015f)}})};
}

}  // namespace

FountainWaterFx::FountainWaterFx(const FountainWater& how, std::string name) : Node3D(std::move(name)) {
    auto* falls = add<Node3D>("Water_fall");
    falls->set_position({0, how.spout_height, 0});
    // The order matters: add_stream() takes the first, narrow and faint, for the two outer sheets
    // and the second for the middle.
    const Sheet sheets[] = {sheet(how, 0.72f, 0.55f), sheet(how, 1, 1)};
    add_stream(*falls, "Fall_PosX", PI / 2, how, sheets);
    add_stream(*falls, "Fall_NegX", -PI / 2, how, sheets);
    add_stream(*falls, "Fall_PosZ", 0, how, sheets);
    add_stream(*falls, "Fall_NegZ", PI, how, sheets);
    add_pool(how);
}

// In its own space a stream flows toward +z.
void FountainWaterFx::add_stream(Node3D& falls, const char* name, float yaw, const FountainWater& how, const Sheet (&sheets)[2]) {
    auto* stream = falls.add<Node3D>(name);
    // The offset is turned along with the stream, so that it starts on the side to which it flows.
    stream->set_transform({from_yaw(yaw) * Vec3(0, 0, how.spout_offset), from_yaw(yaw), Vec3(1)});
    const float h = how.fall_height, out = how.outward;
    for (const float aside : {-0.11f, 0.0f, 0.11f}) {
        // The comparison gives index 1 for the middle sheet and 0 for the others. It is exact, as
        // the 0 comes straight from the list.
        const Sheet& sheet = sheets[aside == 0];
        auto* made = stream->add<MeshInstance>(sheet.mesh, sheet.look, "Sheet");
        // The outer two stand 0.022 behind the middle one, so the overlapping sheets don't lie in
        // one plane.
        made->set_position({aside, 0, std::fabs(aside) * -0.2f});
        made->set_settings(LOOKS);
    }

    // The 24 come on top of the setting, so a stream set to 0 still has some mist.
    ParticleStyle fall = mist(how.particles_per_stream + 24, 0.95f, 0.85f, {0.78f, 0.94f, 1, 0.3f});
    fall.extent = {0.38f * how.fall_width, 0.48f * h, 0.18f * how.fall_width};
    fall.direction = glm::normalize(Vec3(0, -0.88f, 0.5f));
    fall.spread = radians(8);
    fall.speed = {0.55f, 1.35f};
    fall.gravity = {0, -6.5f, 0};
    fall.size = {0.02f, 0.05f};
    fall.along_flight = true;
    fall.stretch = 2.6f;
    stream->add<Particles>(std::move(fall), "Mist")->set_position({0, -0.42f * h, 0.6f * out});

    ParticleStyle impact = mist(20, 0.55f, 0.4f, {0.9f, 0.98f, 1, 0.5f});
    impact.extent = {0.16f, 0.02f, 0.16f};
    impact.spread = radians(35);
    impact.speed = {0.4f, 1.1f};
    impact.gravity = {0, -4, 0};
    impact.size = {0.05f, 0.12f};
    // The sheet's foot is at -h, and this sits 0.08 above it.
    stream->add<Particles>(std::move(impact), "Impact")->set_position({0, 0.08f - h, out});
}

void FountainWaterFx::add_pool(const FountainWater& how) {
    auto* floor = add<Node3D>("Water_floor");
    const std::vector<Vec2> outline = pool_outline(how.pool_shape_scale);
    auto* pool = floor->add<MeshInstance>(pool_mesh(outline),
                                          water_look(id("decor_waterfall_pool"),
                                                     {{id("color_shallow"), {0.42f, 0.86f, 0.99f, 0.75f}},
                                                      {id("color_deep"), {0.05f, 0.3f, 0.56f, 0.92f}},
                                                      {id("foam_color"), {0.94f, 0.99f, 1, 0.9f}},
                                                      {id("alpha"), only(0.84f)}}),
                                          "PoolSurface");
    pool->set_position({0, how.pool_surface_y, 0});
    pool->set_settings(LOOKS);

    ParticleStyle ripple = mist(40, 1.2f, 0.9f, {0.82f, 0.96f, 1, 0.38f});
    // outline[0] is the scaled point on the x axis, so the ripple grows with the pool: at scale 1
    // this is 0.84 * 1.9724, about 1.66.
    ripple.extent = {0.42f * 2 * outline[0].x, 0.01f, 0.42f * 2 * outline[0].x};
    ripple.spread = radians(28);
    ripple.speed = {0.08f, 0.28f};
    ripple.gravity = {0, -0.6f, 0};
    ripple.size = {0.04f, 0.09f};
    floor->add<Particles>(std::move(ripple), "PoolRipple")->set_position({0, how.pool_surface_y + 0.02f, 0});
}
