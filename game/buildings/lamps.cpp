/*
 * Equips buildings of the light role with their lamps, the flares beside them, one pool on the
 * ground and glowing materials on the model. The constructor builds it all hidden; follow() then
 * passes the record's lit to shine(), which switches everything together. While lit, frame() only
 * adapts the pool to how much the first lamp adds to the picture.
 */
#include "engine/render/lights.h"
#include "engine/render/model_instance.h"
#include "game/buildings/building_part.h"
#include "game/buildings/light_pool.h"
#include "game/buildings/light_rig.h"

#include <cmath>

namespace {

constexpr Color WARM{1, 0.72f, 0.34f};

// All lights of one lamp, switched together, and what glows on its model. Which of a street's lamps light the picture is
// decided there; their bulbs glow on.
class Lamps : public BuildingPart {
public:
    explicit Lamps(const FarmBuilding& building);
    void follow(const Building& now) override { shine(now.lit); }

private:
    void frame(float delta_s) override;
    void shine(bool on);
    void glow(bool on);

    // The glowing materials belong to the building's visual, not to this node, so the building has
    // to outlive this part.
    const FarmBuilding& _building;
    const Lamp* _first = nullptr;
    MeshInstance* _pool = nullptr;
    float _pool_share = 1;
    bool _on = false;
};

Lamps::Lamps(const FarmBuilding& building) : BuildingPart("PlotLights"), _building(building) {
    set_visible(false);
    float widest = 0;
    for (const LampLight& light : LightRig::lights_of(building.record().building_id)) {
        // Numbered by the children so far, so the first lamp is "L_0"; the pool is added after the
        // loop and does not disturb the count.
        auto* lamp = add<Lamp>("L_" + std::to_string(child_count()));
        lamp->set_transform(light.place);
        lamp->color = light.color;
        lamp->energy = light.energy;
        lamp->range_m = light.range_m;
        lamp->cone = light.cone;
        lamp->attenuation = 1.6f;
        lamp->specular = 0.15f;
        widest = std::max(widest, light.range_m);
        if (!light.bulb) continue;
        Material look;
        look.color = light.color.with_alpha(0.9f);
        look.emission = light.color;
        look.emission_energy = 2.2f;
        look.blend = Blend::blended;
        look.unlit = true;
        auto* bulb = lamp->add<MeshInstance>(light.bulb, "BulbFlare");
        bulb->set_material(look);
        bulb->set_transform(light.bulb_place);
        // A flare that cast shadows would block the light of the lamp it sits beside.
        bulb->set_settings({.casts_shadow = false, .receives_shadow = false});
    }
    if (widest > 0) {
        _first = child<Lamp>("L_0");
        // One pool serves all lights, sized by the widest range: 12 m gives a radius of 5.4 m.
        _pool = &add_light_pool(*this, _first->color, clamp(widest * 0.45f, 3.0f, 16.0f));
    }
    // Needed for a lamp that starts unlit: shine(false) returns early because _on is already
    // false, and the model would keep its own emission.
    glow(building.record().lit);
}

// Uses _first and _pool unchecked, since shine() runs frames only where a pool exists, and both
// are set together.
void Lamps::frame(float) {
    const float share = pool_share(*_first);
    // Changes below one percent are not worth setting the material again.
    if (std::fabs(share - _pool_share) < 0.01f) return;
    _pool_share = share;
    _pool->set_opacity(share);
}

void Lamps::shine(bool on) {
    if (on == _on) return;
    _on = on;
    set_visible(on);
    run_frames(on && _pool);
    glow(on);
}

void Lamps::glow(bool on) {
    for (Node* child : _building.visual()->children()) {
        auto* model = dynamic_cast<ModelInstance*>(child);
        for (int part = 0; model && part < model->part_count(); ++part) {
            const MeshPtr& mesh = model->model()->parts[part].mesh;
            for (int s = 0; mesh && s < static_cast<int>(mesh->surfaces.size()); ++s) {
                const int material = mesh->surfaces[s].material;
                if (material < 0) continue;
                const Material& own = mesh->materials[material];
                // Judged by the mesh's own material, not the override, as switching off sets the
                // override's energy to 0 and the choice must come out the same next time.
                const bool shines = own.emission.r + own.emission.g + own.emission.b >= 0.05f;
                if (!shines && own.name != "glow") continue;
                // Starts from the material now worn, so that paint and wear stay and only the
                // emission changes.
                Material look = model->material(part, s);
                look.emission = shines ? own.emission : WARM;
                // Off is 0; on is the material's own energy, or 1.3 in WARM for one that is merely
                // named "glow".
                look.emission_energy = !on ? 0 : shines ? own.emission_energy : 1.3f;
                model->set_surface_override(part, s, look);
            }
        }
    }
}

}  // namespace

void add_lamps(FarmBuilding& building) {
    if (building.def().role == BuildingRole::light) building.add<Lamps>(building)->follow(building.record());
}
