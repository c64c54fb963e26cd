/*
 * Times the strokes of a storm, gives the brightness of the flash for each frame and shows a bolt
 * built at random to go with it. flash() drives it all: it counts down to the next stroke, calls
 * strike() if there is an eye, and hides and frees the bolt as the light fades.
 */
#include "game/world/lightning.h"

#include "base/random.h"
#include "engine/render/camera3d.h"
#include "engine/render/model_instance.h"

// Two strokes, the second brighter.
static float flash_after(float s) {
    // Pairs of seconds and brightness, joined by straight lines: at 0.145 s, halfway from 0.12 to
    // 0.7, the light is 0.41. From 0.62 s on it is dark.
    constexpr Vec2 STROKES[] = {{0, 0}, {0.05f, 0.55f}, {0.12f, 0.12f}, {0.17f, 0.7f}, {0.62f, 0}};
    for (size_t i = 1; i < std::size(STROKES); ++i)
        if (s < STROKES[i].x) return lerp(STROKES[i - 1].y, STROKES[i].y, (s - STROKES[i - 1].x) / (STROKES[i].x - STROKES[i - 1].x));
    return 0;
}

// A crooked way down from the clouds with branches that end in the air, as flat bands that face +z.
static void add_branch(MeshData& mesh, Vec2 from, Vec2 way, float long_m, float wide_m, Random& chance) {
    constexpr float STEP = 9;
    for (float gone = 0; gone < long_m; gone += STEP) {
        const Vec2 to = from + way * STEP + Vec2(chance.range(-5, 5), 0), side = Vec2(wide_m * (1 - 0.7f * gone / long_m), 0);
        const auto first = static_cast<uint32_t>(mesh.positions.size());
        for (const Vec2 p : {from - side, from + side, to - side * 0.9f, to + side * 0.9f}) {
            mesh.positions.emplace_back(p, 0);
            mesh.normals.emplace_back(0, 0, 1);
        }
        mesh.indices.insert(mesh.indices.end(), {first, first + 2, first + 1, first + 1, first + 2, first + 3});
        from = to;
        // The width limit ends the recursion: a trunk of 0.8 may branch, but its branches are 0.36
        // wide and get none of their own.
        if (wide_m > 0.5f && chance.chance(0.3f))
            add_branch(mesh, from, glm::normalize(way + Vec2(chance.range(-1, 1), 0.2f)), long_m * 0.3f, wide_m * 0.45f, chance);
    }
}

// Call it when a storm begins: _wait starts at 0, and without this the first stroke would fall at
// once.
void Lightning::gather() { _wait = any_chance().range(5, 14); }

float Lightning::flash(bool storm, const Camera3D* eye, float delta_s) {
    _since += delta_s;
    // The wait runs down only during a storm, but _since runs on regardless, so a flash already
    // begun fades out after the storm ends.
    if (storm && (_wait -= delta_s) <= 0) {
        _wait = any_chance().range(8, 25);
        _since = 0;
        if (eye) strike(*eye);
    }
    const float light = flash_after(_since);
    if (_bolt && _since > 0.62f) std::exchange(_bolt, nullptr)->free();
    // Between the strokes the light dips to 0.12, so the bolt vanishes briefly and flickers.
    if (_bolt) _bolt->set_visible(light > 0.2f);
    return light;
}

void Lightning::strike(const Camera3D& eye) {
    constexpr float AWAY = 260, HIGH = 150;
    Random& chance = any_chance();
    auto mesh = std::make_shared<MeshData>();
    add_branch(*mesh, {0, HIGH}, {0, -1}, HIGH, 0.8f, chance);
    Material light;
    light.color = {0.9f, 0.95f, 1};
    light.emission = {0.8f, 0.9f, 1, 1};
    light.emission_energy = 2;
    light.unlit = light.both_sides = true;
    light.fog = false;
    mesh->materials = {light};
    mesh->surfaces = {{0, static_cast<uint32_t>(mesh->indices.size()), 0}};
    mesh->finish();
    auto model = std::make_shared<Model>();
    model->parts.push_back({.name = "Bolt", .mesh = std::move(mesh)});
    if (_bolt) _bolt->free();
    _bolt = add<ModelInstance>(std::move(model), "Bolt");
    const Vec3 ahead = eye.forward();
    // Up to 0.7 radians, about 40 degrees, to either side of the view. The bands face +z, hence
    // the half turn in the yaw that makes them look back at the eye.
    const float turn = std::atan2(ahead.x, ahead.z) + chance.range(-0.7f, 0.7f);
    _bolt->set_transform(
        {eye.world_position() * Vec3(1, 0, 1) + Vec3(std::sin(turn), 0, std::cos(turn)) * AWAY, from_yaw(turn + PI), Vec3(1)});
    _bolt->set_settings({.casts_shadow = false, .detail = 20});
}
