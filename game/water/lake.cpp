/*
 * Turns one water's shape into a visible surface and answers how high a swimmer floats on it.
 * place() keeps the shape and look, then starts show(), which walks the tiles under the shape's
 * reach, has a job build each mesh and adds those that hold water as children. Waiting for each
 * job before the next spreads the work over many frames.
 */
#include "game/water/lake.h"

#include "base/jobs.h"
#include "base/time.h"
#include "engine/render/model_instance.h"
#include "engine/scene/scene_tree.h"
#include "game/common/ground.h"
#include "game/water/water_mesh.h"

namespace {

Vec4 value(const Color& c) { return {c.r, c.g, c.b, c.a}; }

Material material(const WaterLook& look, bool deep) {
    Material m;
    m.name = deep ? "deep_water" : "water";
    m.texture = "assets/terrain/water.png";
    m.shader = id("stylized_water");
    m.unlit = m.both_sides = true;
    m.blend = deep ? Blend::opaque : Blend::blended;
    m.parameters = {{id("color_shallow"), value(look.color_shallow)},
                    {id("color_deep"), value(look.color_deep)},
                    {id("water_look"), {look.depth_look, look.foam_amount, look.alpha, 0}}};
    return m;
}

}  // namespace

Lake::Lake(std::string name) : Node3D(std::move(name)) { join(id("farm_water")); }

float Lake::sample_swim_y(const Vec3& at) const {
    // Outside the water the surface height is not a number, and the sum stays so. The two waves
    // are each within 1, so their product moves a swimmer by at most wave_height up or down.
    const auto now = static_cast<float>(time_s());
    return sample_surface_y(at) + _look.wave_height * std::sin(now * 1.7f + at.x * 0.35f) * std::cos(now * 1.1f + at.z * 0.3f);
}

void Lake::place(std::vector<WaterShape> all, size_t own, const WaterLook& look) {
    _shape = all[own];
    _look = look;
    start(id("show"), show(std::move(all), own));
}

// One square after another: the browser works on them between its frames.
Task Lake::show(std::vector<WaterShape> all, size_t own) {
    free_children();
    const TerrainView* terrain = find_terrain(this);
    if (!terrain || !world()) co_return;
    const std::shared_ptr<Terrain> ground = terrain->shared();
    const Material deep = material(_look, true), shallow = material(_look, false);
    const WaterShape::Reach reach = _shape.reach();
    // Rounded down, not towards zero: a reach that begins at -130 m starts in tile -2; cutting off
    // the fraction would give -1 and leave a strip bare.
    const IVec2 first(glm::floor(reach.low / WATER_TILE_M)), last(glm::floor(reach.high / WATER_TILE_M));
    for (int z = first.y; z <= last.y; ++z)
        for (int x = first.x; x <= last.x; ++x) {
            auto mesh = std::make_shared<MeshPtr>();
            // The job captures copies and shared pointers and nothing of the node itself.
            const JobPtr job = start_job([=] { *mesh = water_tile(*ground, all, own, {x, z}, deep, shallow); }, 3);
            while (!job->done()) co_await next_frame();
            if (!*mesh) continue;
            auto* tile = add<MeshInstance>(*mesh, "Surface");
            // The mesh has world heights already, so y stays 0.
            tile->set_world_position({static_cast<float>(x) * WATER_TILE_M, 0, static_cast<float>(z) * WATER_TILE_M});
            // Whatever else is see-through stands on it: mist, spray, rings.
            tile->set_settings({.casts_shadow = false, .receives_shadow = false, .sorting_offset = -WATER_TILE_M});
        }
}
