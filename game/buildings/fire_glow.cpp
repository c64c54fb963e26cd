/*
 * Gives each model part named "Fire" a warm lamp and a pool of light on the ground. Both fade in
 * at night, flicker while they burn and fade out by day. The record plays no part after
 * construction: frame() goes by the town's hour alone.
 */
#include "engine/render/lights.h"
#include "engine/render/model_instance.h"
#include "engine/scene/scene_tree.h"
#include "game/buildings/building_part.h"
#include "game/buildings/light_pool.h"
#include "game/common/placing.h"
#include "game/common/town_hour.h"

#include <cmath>

namespace {

// What an open fire gives off by night: warm light, never quite still. It burns in any weather.
class FireGlow : public BuildingPart {
public:
    FireGlow(const Vec3& flames, float high, float burns_s);
    void follow(const Building&) override {}

private:
    void frame(float delta_s) override;

    Lamp* _light;
    MeshInstance* _pool;
    float _glow = 0, _wait_s = 0, _burns_s = 0;
};

// RISES_S is the time of a full fade, in seconds, for rising and sinking alike.
constexpr float ENERGY = 3.2f, RISES_S = 2;

FireGlow::FireGlow(const Vec3& flames, float high, float burns_s) : BuildingPart("FireGlow"), _burns_s(burns_s) {
    // Larger flames reach farther: 0.5 m high gives a range of 6 m and a pool of 3 m radius.
    const float range = 2 + 8 * high;
    _light = add<Lamp>("Light");
    _light->set_position(flames + Vec3(0, high / 2, 0));
    _light->color = {1, 0.5f, 0.18f};
    _light->range_m = range;
    _light->attenuation = 1.4f;
    _light->specular = 0.1f;
    _pool = &add_light_pool(*this, _light->color, range / 2);
    // Moves the pool below the flames but keeps the height add_light_pool() gave it just above the
    // ground.
    _pool->set_position({flames.x, _pool->position().y, flames.z});
    set_visible(false);
    run_frames();
}

void FireGlow::frame(float delta_s) {
    constexpr float TICK_S = 0.5f;
    // While dark, the hour is looked up only every TICK_S. Once _glow is above zero each frame
    // goes through, as fading and flicker need.
    if (_glow == 0 && (_wait_s -= delta_s) > 0) return;  // by day
    _wait_s = TICK_S;
    _glow = move_toward(_glow, town_hour(this).night() ? 1 : 0, delta_s / RISES_S);
    set_visible(_glow > 0);
    _burns_s += delta_s;
    // Two sines whose rates share no short period keep the flicker from visibly repeating. At full
    // glow the factor stays between 0.84 and 1.16, so the energy lies between about 2.7 and 3.7.
    const float now = _glow * (1 + 0.09f * std::sin(6.1f * _burns_s) + 0.07f * std::sin(10.7f * _burns_s));
    _light->energy = ENERGY * now;
    _pool->set_opacity(now * pool_share(*_light));
}

}  // namespace

// Whatever has flames on its model: campfires, ovens, a forge.
void add_fire_glow(FarmBuilding& building) {
    for (Node* child : building.visual()->children()) {
        const auto* instance = dynamic_cast<ModelInstance*>(child);
        const int fire = instance ? instance->part("Fire") : -1;
        if (fire < 0) continue;
        const Model& model = *instance->model();
        // Read from right to left: from the part into its model, into the visual, into the
        // building, below which the glow is added.
        const Mat4 at = building.visual()->transform().matrix() * instance->transform().matrix() * place_in_model(model, fire).matrix();
        const Box3 flames = transform_box(at, model.parts[fire].mesh->bounds);
        const Building& record = building.record();
        building.add<FireGlow>(flames.center(), flames.size().y, record.pos_x + record.pos_z);  // no two flicker alike
    }
}
