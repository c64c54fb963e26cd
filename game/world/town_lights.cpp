/*
 * Takes the town from day to night and back over three seconds. set_night() swaps the glowing
 * materials at once and starts the frames; each frame moves _dusk toward its end, from which
 * lamps, house walls and ground glows take their strength, and the frames stop once it is day and
 * _dusk is 0. Entry i of _lamps owns place i of _pools, so both have to change size together.
 * Models, lamps and houses are held weakly and may vanish in between.
 */
#include "game/world/town_lights.h"

#include "engine/physics/physics_world.h"
#include "engine/render/camera3d.h"
#include "engine/scene/scene_tree.h"
#include "game/common/ground.h"
#include "game/effects/light_look.h"

constexpr float FAR_M = 120, FADE_M = 30, POOL = 0.55f;  // of the lamp's range
constexpr Color POOL_COLOR{1, 0.8f, 0.5f}, WARM_WALLS{1.13f, 1.09f, 1.02f};
constexpr float DUSK_S = 3;

TownLights::TownLights(std::string name) : Node3D(std::move(name)) {
    join(id("night_lights"));
    _pools = add<InstanceStore>(std::make_shared<MeshData>(plane_mesh(1, 1)));
    // Brightest below the lamp, and gone before the edge.
    _pools->set_material(light_look({32, 32}, [](Vec2 at) { return 1 - smoothstep(0, 1, glm::length(at * 2.0f - 1.0f)); }));
    _pools->set_settings({.casts_shadow = false, .receives_shadow = false, .far_m = FAR_M, .sorting_offset = 0.3f});
    _pools->set_visible(false);
}

void TownLights::add_model(ModelInstance& model) {
    if (!model.model()) return;
    for (int p = 0; p < model.part_count(); ++p) {
        const MeshPtr& mesh = model.model()->parts[p].mesh;
        for (int s = 0; mesh && s < static_cast<int>(mesh->surfaces.size()); ++s) {
            const int material = mesh->surfaces[s].material;
            if (material < 0 || mesh->materials[material].name != "glow") continue;
            _glowing.push_back({&model, p, s});
            light(_glowing.back());
        }
    }
}

void TownLights::add_lamp(Lamp& lamp) {
    // Colour and energy are saved before dim() overwrites them in the lamp, so they have to be
    // final when it is added.
    _lamps.push_back({&lamp, lamp.color, lamp.energy});
    _pools->set_count(static_cast<int>(_lamps.size()));
    dim(_lamps.back());
}

void TownLights::light(const Glowing& glowing) const {
    const ModelPart& part = glowing.model->model()->parts[glowing.part];
    // A copy, because the mesh's materials belong to the model and not to this instance. By day
    // the unchanged copy goes in as the override and ends the glow.
    Material material = part.mesh->materials[part.mesh->surfaces[glowing.surface].material];
    if (_night) {
        material.emission = {1, 0.72f, 0.34f};
        material.emission_energy = 1.1f;
    }
    glowing.model->set_surface_override(glowing.part, glowing.surface, material);
}

void TownLights::set_night(bool on, bool at_once) {
    const bool before = std::exchange(_night, on);
    // A step of DUSK_S covers the whole way from 0 to 1. It comes before the return so that a fade
    // already under way can be cut short.
    if (at_once) fade_in(DUSK_S);
    if (on == before) return;
    std::erase_if(_glowing, [](const Glowing& g) { return !g.model; });
    std::erase_if(_lamps, [](const Lit& l) { return !l.lamp; });
    _pools->set_count(static_cast<int>(_lamps.size()));
    // Erasing lamps shifts the numbers of those behind them, so each glow has to be laid anew in
    // its own place.
    for (Lit& lit : _lamps) lit.glow = -1;
    run_frames();
    for (const Glowing& glowing : _glowing) light(glowing);
}

void TownLights::frame(float delta_s) {
    fade_in(delta_s);
    fade_pools();
    if (!_night && _dusk <= 0) run_frames(false);
}

void TownLights::add_house(ModelInstance& house) {
    _houses.emplace_back(&house);
    if (_dusk > 0) house.set_tint(Color().lerp(WARM_WALLS, _dusk));
}

void TownLights::fade_in(float delta_s) {
    // Turning back midway goes on from the present value; a frame of 0.3 s moves it by 0.1.
    const float before = std::exchange(_dusk, move_toward(_dusk, _night ? 1 : 0, delta_s / DUSK_S));
    if (_dusk == before) return;
    _pools->set_visible(_dusk > 0);
    for (const Lit& lit : _lamps) dim(lit);
    for (const Weak<ModelInstance>& house : _houses)
        if (house) house->set_tint(Color().lerp(WARM_WALLS, _dusk));
}

// By its colour: a picture chooses lamps by their energy, and none should change places while all fade.
void TownLights::dim(const Lit& lit) const {
    if (!lit.lamp) return;
    lit.lamp->color = Color{0, 0, 0}.lerp(lit.color, _dusk);
    lit.lamp->energy = _dusk > 0 ? lit.energy : 0;
}

void TownLights::fade_pools() {
    const Camera3D* eye = Camera3D::current_of(*tree());
    if (!eye) return;
    for (int i = 0; i < static_cast<int>(_lamps.size()); ++i) {
        Lit& lit = _lamps[i];
        const Lamp* lamp = lit.lamp.get();
        float glow = 0;
        if (lamp && lamp->shown() && lamp->energy > 0) {
            const float away = glm::distance(lamp->world_position(), eye->world_position());
            // At full dusk, a lamp with a share of 0.25 at 105 m gets 1 * 0.75 * 0.5 = 0.375.
            glow = _dusk * (1 - eye->lamps.share_of(*lamp)) * clamp((FAR_M - away) / FADE_M, 0.0f, 1.0f);
        }
        if (std::fabs(glow - lit.glow) < 0.01f) continue;
        if (lit.glow < 0 && glow > 0) lay_glow(i);
        // Stays at -1, which puts off the ray to the ground until the glow is first needed.
        if (lit.glow < 0 && glow <= 0) {
            _pools->show(i, false);
            continue;
        }
        lit.glow = glow;
        _pools->show(i, glow > 0);
        _pools->set_tint(i, POOL_COLOR.with_alpha(0.28f * glow));
    }
}

// On whatever lies below the lamp: a pavement, a yard, the meadow.
void TownLights::lay_glow(int at) {
    const Lamp& lamp = *_lamps[at].lamp;
    const Vec3 from = lamp.world_position() - Vec3(0, 0.5f, 0);
    const BodyHit floor = PhysicsWorld::of(lamp).ray(from, from - Vec3(0, 40, 0), {LAYER_GROUND});
    // Where the ray meets no body within its 40 m, the height of the land serves.
    const float height = floor ? floor.point.y : height_at(find_terrain(this), from.x, from.z);
    // Raised by 5 cm, or floor and glow would flicker through each other. A range of 12 m scales
    // the plane to 6.6 m.
    _pools->set_place(at, {{from.x, height + 0.05f, from.z}, from_yaw(0), Vec3(lamp.range_m * POOL, 1, lamp.range_m * POOL)});
    _lamps[at].glow = 0;
}
