/*
 * Runs a box of additive particles that glow only at night. At least 0.55 s apart, a look around
 * decides whether they are emitted and, for the kind that follows its parent, whether water or
 * trees are near; those two flags and the performance setting then choose the count. A swarm fixed
 * to a place leaves both flags false and glows only while the player is within 42 m. Births are
 * filtered separately, by rays cast upward from the proposed place.
 */
#include "game/effects/night_fireflies.h"

#include "engine/physics/static_body.h"
#include "engine/scene/scene_tree.h"
#include "game/common/farm_water_query.h"
#include "game/common/things.h"
#include "game/common/town_hour.h"
#include "game/ui_kit/display_settings.h"

#include <algorithm>

constexpr int NORMAL = 10, TREES = 16, WATER = 18, SWARM = 14, WEAK = 2;
constexpr float WATER_NEAR_M = 14, TREES_NEAR_M = 12, SWARM_ACTIVE_M = 42, TICK_S = 0.55f;

// Each lights up, dims, lights up again and fades out.
static ParticleStyle glimmer(float radius) {  // none is born below the ground
    ParticleStyle style{.life_s = {11, 14},
                        .birth = ParticleStyle::Birth::box,
                        .extent = {radius, 1, radius},
                        .direction = {0, 0.35f, 0},
                        .spread = PI,
                        .speed = {0.18f, 0.55f},
                        .size = {0.1f, 0.16f},
                        .damping = {0.25f, 0.4f},  // they stay low: one before the lens would fill it
                        .gravity = {0, 0.02f, 0},
                        .pull_around = 0.05f,
                        .warm_up_s = 8,
                        .blend = Blend::additive,
                        .softness = 0.7f};
    // The default colours go first, or these eight would be appended to them. Only the alpha
    // changes over a life; it is 0 at both ends, so none pops in or out.
    style.colors.clear();
    for (const float light : {0.0f, 1.0f, 0.7f, 0.2f, 0.5f, 0.95f, 0.6f, 0.0f}) style.colors.push_back({0.8f, 1, 0.38f, light});
    return style;
}

NightFireflies::NightFireflies(bool follow_player) : Node3D("NightFireflies"), _follows(follow_player) {
    join(id("night_fireflies"));
    // More than the box's vertical extent of 1, which keeps births above the parent's origin.
    if (_follows) set_position({0, 1.1f, 0});
    ParticleStyle style = glimmer(_follows ? 8.5f : 5);
    style.begins_at = [this](const Vec3& place) { return far_from_rooms(place); };
    _lights = add<Particles>(std::move(style), "Fireflies");
    _lights->set_emitting(false);
    run_frames();
}

void NightFireflies::attach_swarm(Node3D& parent, const Vec3& local_position) {
    // The search goes by name, so it relies on the name the constructor gives.
    if (!parent.child("NightFireflies")) parent.add<NightFireflies>(false)->set_position(local_position);
}

int NightFireflies::wanted() const {
    const auto* settings = tree() ? tree()->service<DisplaySettings>() : nullptr;
    if (settings && settings->performance_mode) return WEAK;
    return !_follows ? SWARM : _by_water ? WATER : _by_trees ? TREES : NORMAL;
}

void NightFireflies::frame(float delta_s) {
    // The wait starts at 0, so the first frame looks at once.
    if ((_wait -= delta_s) > 0) return;
    _wait = TICK_S;
    look_about();
}

void NightFireflies::look_about() {
    bool shine = town_hour(this).night();
    if (shine && !_follows) {
        const auto* player = tree()->first<Node3D>(id("player"));
        shine = player && glm::distance(player->world_position(), world_position()) <= SWARM_ACTIVE_M;
    }
    _lights->set_emitting(shine);
    // Spares the searches below while dark; the flags and the count stay as last seen.
    if (!shine) return;
    _by_water = _follows && near_water();
    _by_trees = _follows && !_by_water && near_trees();
    _lights->set_count(wanted());
}

// They stay out of houses: neither here nor as far as one may drift is anything solid above.
bool NightFireflies::far_from_rooms(const Vec3& place) const {
    constexpr float DRIFT_M = 2, ROOF_M = 12;
    const PhysicsWorld& world = PhysicsWorld::of(*this);
    // Five rays of 12 m, from the place and 2 m to each side; one hit on ground or buildings
    // refuses the birth.
    for (const Vec3& way : {Vec3(0), Vec3(DRIFT_M, 0, 0), Vec3(-DRIFT_M, 0, 0), Vec3(0, 0, DRIFT_M), Vec3(0, 0, -DRIFT_M)})
        if (world.ray(place + way, place + way + Vec3(0, ROOF_M, 0), {LAYER_GROUND | BUILDING_MASK})) return false;
    return true;
}

bool NightFireflies::near_water() const {
    // Samples lie here and 7.7 m out along both axes; water 8 m or more above or below does not
    // count, nor would a NaN height.
    constexpr float SIDE = 0.55f * WATER_NEAR_M;
    const Vec3 here = world_position();
    for (const Vec3& way : {Vec3(0), Vec3(SIDE, 0, 0), Vec3(-SIDE, 0, 0), Vec3(0, 0, SIDE), Vec3(0, 0, -SIDE)})
        if (const float y = farm_water_query::sample_surface_y(this, here + way); std::fabs(y - here.y) < 8) return true;
    return false;
}

// The land's trunks follow the player, so those of use here are there; then the planted ones of the farms.
bool NightFireflies::near_trees() const {
    const Vec3 here = world_position();
    auto near = [&](const Vec3& tree) { return glm::distance(tree, here) <= TREES_NEAR_M; };
    // Trunks with layer 0 are passed over; the physics query runs only when none of the others is
    // within 12 m.
    if (const auto* trunks = tree()->scene() ? tree()->scene()->child<BodyStore>("TreeTrunks") : nullptr)
        for (int i = 0; i < trunks->body_count(); ++i)
            if (trunks->look(i).layer && near(trunks->place(i).position)) return true;
    return !PhysicsWorld::of(*this).things_near(here, TREES_NEAR_M, static_cast<uint16_t>(ThingKind::tree)).empty();
}
