/*
 * Builds a small waterfall from a list of ledges. The constructor gathers the ledges into falling
 * curves, and add_fall() turns each curve into a ribbon that ends in the pool, with a splash at
 * its foot if one is wanted. add_pool() lays the surface, and a swarm of fireflies is attached
 * above it. The water hangs as children under one node, which is how give_way_with() reaches it
 * afterwards. The presets at the end hold the measures for three buildings.
 */
#include "game/water/decor_waterfall.h"

#include "engine/render/model_instance.h"
#include "engine/render/particles.h"
#include "game/effects/night_fireflies.h"
#include "game/water/fall_mesh.h"

#include <algorithm>

namespace {

constexpr float LIFT = 0.02f;  // off the stone
constexpr DrawSettings LOOKS{.casts_shadow = false, .receives_shadow = false, .far_m = 90, .fade_m = 15};

// A flat fan about a middle point, vertex 0, with the rim at 1 to 18. The remainder closes it: the
// last triangle joins 18 to 1. The later rim point comes first, which makes the triangles
// counterclockwise seen from above, in keeping with the normals. Texture coordinates ignore the
// radii, so the texture is stretched with the ellipse.
MeshData ellipse(Vec2 radius) {
    constexpr int STEPS = 18;
    MeshData mesh;
    mesh.positions.push_back(Vec3(0));
    mesh.uvs.emplace_back(0.5f, 0.5f);
    for (uint32_t i = 0; i < STEPS; ++i) {
        const float angle = TAU * static_cast<float>(i) / STEPS;
        const Vec2 at(std::cos(angle), std::sin(angle));
        mesh.positions.push_back({at.x * radius.x, 0, at.y * radius.y});
        mesh.uvs.push_back(at * 0.5f + 0.5f);
        mesh.indices.insert(mesh.indices.end(), {0, (i + 1) % STEPS + 1, i + 1});
    }
    mesh.normals.assign(mesh.positions.size(), Vec3(0, 1, 0));
    mesh.finish();
    return mesh;
}

}  // namespace

DecorWaterfallFx::DecorWaterfallFx(const DecorWaterfall& how) : Node3D("DecorWaterfallFx") {
    join(id("decor_waterfall_fx"));
    std::vector<Vec3> curve;
    float width = 0;
    for (const DecorWaterfall::Tier& tier : how.tiers) {
        // LIFT is taken off again because the curve holds lifted points. In the third preset the
        // three edges lie at 0.26, so 0.26 >= 0.28 - 0.02 holds and each becomes a fall of its
        // own. In the first, 0.58 lies well below 0.84 and the fall goes on.
        if (!curve.empty() && tier.origin.y >= curve.back().y - LIFT) {
            add_fall(curve, width, how);
            curve.clear();
            width = 0;
        }
        curve.push_back(tier.origin + Vec3(0, LIFT, 0));
        // A ribbon has a single width, that of its widest ledge: 0.36 in the first preset.
        width = std::max(width, tier.width);
    }
    // The loop hands over a fall only when the next one begins, so the last is still open here.
    // Without tiers there is none, just the pool and the swarm.
    if (!curve.empty()) add_fall(curve, width, how);
    add_pool(how);
    NightFireflies::attach_swarm(*this, how.pool_center + Vec3(0, 0.9f, 0));
}

void DecorWaterfallFx::give_way_with(const Node3D& whole, const Box3& box) {
    for (Node* child : children()) {
        auto* water = dynamic_cast<MeshInstance*>(child);
        if (!water) continue;
        // Changes a copy of the present settings, so the draw distance and shadows given at
        // building stay as they are.
        DrawSettings how = water->settings();
        how.gives_way = true;
        water->set_settings(how);
        water->give_way_with(whole, box);
    }
}

void DecorWaterfallFx::add_fall(const std::vector<Vec3>& curve, float width, const DecorWaterfall& how) {
    // On into the pool.
    std::vector<Vec3> whole = curve;
    // This foot gives even a single ledge the two points a ribbon needs. It lies 0.6 of the way to
    // the pool's middle: from z 0.26 towards 0.34, that is 0.308.
    whole.push_back({curve.back().x, how.pool_center.y, lerp(curve.back().z, how.pool_center.z, 0.6f)});
    auto* ribbon = add<MeshInstance>(
        fall_ribbon(whole, {.width = width, .thickness = how.thickness * 0.3f, .samples = 4 * static_cast<int>(whole.size())}),
        water_look(id("decor_waterfall_fall"),
                   {{id("core_color"), {0.74f, 0.93f, 0.99f, 0.78f}},
                    {id("edge_color"), {0.3f, 0.65f, 0.85f, 0.25f}},
                    {id("foam_color"), {0.96f, 0.99f, 1, 0.92f}},
                    {id("scroll_speed"), only(how.scroll_speed)},
                    {id("core_width"), only(how.core_width)},
                    {id("thickness_bulge"), only(how.thickness_bulge)}}),
        "Ribbon");
    ribbon->set_settings(LOOKS);
    if (how.splash_amount <= 0) return;
    ParticleStyle splash;
    // An amount of 1 or 2 is raised to 3. It counts for each fall, so 4 with three falls side by
    // side makes 12.
    splash.count = std::max(how.splash_amount, 3);
    splash.life_s = {0.3f, 0.4f};
    splash.warm_up_s = 0.3f;
    splash.birth = ParticleStyle::Birth::box;
    splash.extent = {0.35f * width, 0.012f, 0.35f * how.thickness};
    splash.spread = radians(28);
    splash.speed = {0.08f, 0.28f};
    splash.gravity = {0, -2.4f, 0};
    splash.size = {0.03f, 0.06f};
    splash.colors = {{0.9f, 0.98f, 1, 0.4f}, {0.9f, 0.98f, 1, 0}};
    splash.local = splash.lit = true;
    splash.far_m = 40;
    add<Particles>(std::move(splash), "Splash")->set_position(whole.back() + Vec3(0, 0.02f, 0));
}

void DecorWaterfallFx::add_pool(const DecorWaterfall& how) {
    auto* pool = add<MeshInstance>(ellipse(how.pool_radius),
                                   water_look(id("decor_waterfall_pool"),
                                              {{id("color_shallow"), {0.18f, 0.48f, 0.72f, 0.92f}},
                                               {id("color_deep"), {0.05f, 0.22f, 0.42f, 0.98f}},
                                               {id("foam_color"), {0.55f, 0.78f, 0.92f, 0.55f}},
                                               {id("alpha"), only(0.84f)}}),
                                   "PoolSurface");
    pool->set_position(how.pool_center);
    pool->set_settings(LOOKS);
}

// The pointer leads into a table that lives until the program ends: the caller may keep it and
// must not delete it. No preset gives a thickness, so the struct's 0.14 holds for them.
const DecorWaterfall* decor_waterfall_preset(Id building) {
    using Tier = DecorWaterfall::Tier;
    static const std::pair<IdName, DecorWaterfall> PRESETS[] = {
        {"building_decor_yd_waterfall_01",
         {.tiers = {Tier{{0, 0.84f, -0.24f}, 0.26f}, Tier{{0, 0.58f, -0.06f}, 0.32f}, Tier{{0, 0.34f, 0.12f}, 0.36f},
                    Tier{{0, 0.16f, 0.26f}, 0.3f}},
          .pool_center = {0, 0.055f, 0.34f},
          .pool_radius = {0.26f, 0.2f},
          .splash_amount = 5,
          .scroll_speed = 3,
          .core_width = 0.5f,
          .thickness_bulge = 0.08f}},
        {"building_decor_yd_waterfall_02",
         {.tiers = {Tier{{0, 0.82f, -0.28f}, 0.24f}, Tier{{0, 0.6f, -0.1f}, 0.3f}, Tier{{0, 0.38f, 0.08f}, 0.34f},
                    Tier{{0, 0.18f, 0.22f}, 0.28f}},
          .pool_center = {0, 0.05f, 0.3f},
          .pool_radius = {0.24f, 0.18f},
          .splash_amount = 5,
          .scroll_speed = 3.1f,
          .core_width = 0.48f,
          .thickness_bulge = 0.08f}},
        {"building_decor_yd_waterfall_03",
         {.tiers = {Tier{{-0.28f, 0.26f, 0.02f}, 0.11f}, Tier{{0, 0.26f, 0.02f}, 0.11f}, Tier{{0.28f, 0.26f, 0.02f}, 0.11f}},
          .pool_center = {0, 0.04f, 0.18f},
          .pool_radius = {0.42f, 0.16f},
          .splash_amount = 4,
          .scroll_speed = 2.8f,
          .core_width = 0.42f,
          .thickness_bulge = 0.06f}},
    };
    for (const auto& [name, preset] : PRESETS)
        if (name == building) return &preset;
    return nullptr;
}
