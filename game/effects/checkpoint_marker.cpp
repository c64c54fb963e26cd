/*
 * Builds a ring, a pad, sparkles and a lamp, and decides four times a second whether they are
 * seen. Each refresh looks up the player or the driven vehicle, applies the conditions of the look
 * and, if the marker is to show, settles it before making it visible. Settling casts rays down for
 * the ground and for beds, passing through things that are no lasting floor. Whether it has
 * settled before is remembered, because that changes what happens when no ground is found.
 */
#include "game/effects/checkpoint_marker.h"

#include "engine/physics/physics_world.h"
#include "engine/render/lights.h"
#include "engine/render/model_instance.h"
#include "engine/render/particles.h"
#include "engine/render/signs.h"
#include "game/common/driving.h"
#include "game/common/session_service.h"
#include "game/common/things.h"
#include "rules/building_place.h"
#include "rules/plot_queries.h"

#include <algorithm>
#include <cmath>

namespace {

// clang-format off
constexpr struct { IdName service; Color color; } PRESET[] = {
    {"shop", {0.45f, 0.95f, 0.58f}},      {"clothing", {0.95f, 0.55f, 0.82f}},    {"wholesale", {0.85f, 0.78f, 0.35f}},
    {"city", {1.0f, 0.85f, 0.45f}},       {"dealer", {0.35f, 0.72f, 1.0f}},       {"unload", {0.92f, 0.62f, 0.28f}},
    {"storage", {1.0f, 0.52f, 0.12f}},    {"silo", {0.92f, 0.78f, 0.18f}},        {"repair", {0.95f, 0.42f, 0.28f}},
    {"truck", {0.22f, 0.62f, 1.0f}},      {"browse", {0.55f, 0.85f, 0.95f}},      {"browse_silo", {0.75f, 0.88f, 0.45f}},
    {"fuel", {0.95f, 0.72f, 0.2f}},       {"mill", {0.78f, 0.62f, 0.28f}},        {"power", {0.95f, 0.88f, 0.35f}},
    {"parking", {0.35f, 0.72f, 1.0f}},    {"craft_pot", {0.95f, 0.55f, 0.22f}},   {"craft_sewing", {0.85f, 0.55f, 0.75f}},
};
// clang-format on

void add_glow(Node3D& under, MeshPtr mesh, const Color& color, float energy, float radius, float height, const char* name) {
    // Only the blended colour keeps the given alpha; the emission is made opaque, and its strength
    // is set by `energy`.
    Material look;
    look.color = color;
    look.emission = color.with_alpha(1);
    look.emission_energy = energy;
    look.blend = Blend::blended;
    look.unlit = true;
    look.both_sides = true;
    look.priority = 20;
    auto* part = under.add<MeshInstance>(std::move(mesh), name);
    part->set_material(look);
    part->set_settings({.layers = Sprite3D::LAYER, .casts_shadow = false, .receives_shadow = false, .far_m = 90});
    part->set_position({0, height, 0});
    // The meshes have radius 1, so the scale across is the radius in metres, while the thickness
    // stays as it is.
    part->set_scale({radius, 1, radius});
}

}  // namespace

// Built once and shared by all markers, which size it by scaling.
const MeshPtr& CheckpointMarker::ring() {
    static const MeshPtr RING = [] {
        constexpr int PARTS = 32;
        MeshData ring;
        for (int i = 0; i < PARTS; ++i) {
            const float angle = TAU * static_cast<float>(i) / PARTS;
            const Vec3 way(std::sin(angle), 0, std::cos(angle));
            // Two points for each of the 32 directions: the inner has an even index, the outer the
            // odd one after it.
            ring.positions.push_back(way * 0.66f);
            ring.positions.push_back(way);
            // The remainder joins the last part to the first: for i = 31, a is 62 and b is 0. Part
            // 0 gives the triangles 0, 1, 3 and 0, 3, 2.
            const uint32_t a = static_cast<uint32_t>(i) * 2, b = static_cast<uint32_t>((i + 1) % PARTS) * 2;
            for (const uint32_t at : {a, a + 1, b + 1, a, b + 1, b}) ring.indices.push_back(at);
        }
        ring.normals.assign(ring.positions.size(), {0, 1, 0});
        ring.finish();
        return std::make_shared<MeshData>(std::move(ring));
    }();
    return RING;
}

// The first row doubles as the fallback, so the shop has to stay at the top of the table.
Color CheckpointMarker::preset_color(Id service) {
    for (const auto& preset : PRESET)
        if (preset.service == service) return preset.color;
    return PRESET[0].color;
}

CheckpointMarker::CheckpointMarker(const MarkerLook& look, std::string name) : Node3D(std::move(name)), _look(look) {
    // Hidden until the first refresh has judged the distance and found the ground.
    set_visible(false);
    static const MeshPtr DISC = std::make_shared<MeshData>(cylinder_mesh(1, 1, 0.02f, 24));
    add_glow(*this, ring(), look.color.with_alpha(0.5f), 0.85f, look.radius, 0.06f, "Ring");
    // The pad lies 2 cm below the ring and reaches a little under its inner edge: at radius 0.42
    // the pad ends at 0.30 and the ring begins at 0.28.
    add_glow(*this, DISC, look.color.with_alpha(0.32f), 0.45f, look.radius * 0.72f, 0.04f, "Pad");
    add<Particles>(ParticleStyle{.life_s = {1.35f, 1.35f},
                                 .birth = ParticleStyle::Birth::sphere,
                                 .extent = Vec3(look.radius * 0.85f),
                                 .spread = radians(26),
                                 .speed = {0.2f, 0.75f},
                                 .size = {0.035f, 0.08f},
                                 .gravity = {0, -0.35f, 0},
                                 .colors = {look.color.with_alpha(0.82f)},
                                 .warm_up_s = 1,
                                 .far_m = 30},
                   "Sparkles")
        ->set_position({0, 0.16f, 0});
    auto* light = add<Lamp>("Glow");
    light->color = look.color;
    light->energy = 0.48f;
    light->range_m = 2.4f;
    light->set_position({0, 0.32f, 0});
}

void CheckpointMarker::ready() {
    defer([this] { refresh(); });  // its owner may still be putting it in its place
    // Polling keeps up with a player who walks or drives, and with ground that changes under a
    // visible marker.
    every(0.25f, [this] { refresh(); });
}

void CheckpointMarker::refresh() {
    // Everything below needs the tree, which the marker may have left by the time a deferred call
    // runs.
    if (!inside()) return;
    const Node3D* vehicle = driven_vehicle(*tree());
    // A marker for vehicles measures from the driven vehicle, others from the player's node.
    const Node3D* near = _look.for_vehicles ? vehicle : tree()->first<Node3D>(id("player"));
    bool on = !(_look.on_foot && vehicle);
    if (_look.for_vehicles && !vehicle) on = false;
    // With no one to measure from, or with near_m at 0, the distance is not asked and the earlier
    // conditions decide alone.
    if (on && near && _look.near_m > 0) on = glm::distance(near->world_position(), world_position()) <= _look.near_m;
    // Settled before it is shown, so that it does not appear at its old height first. A hidden
    // marker casts no rays.
    if (on) settle();
    set_visible(on);
}

// No ground for it: what is parked there drives off again, and a chair stands on the same floor.
bool CheckpointMarker::stands_over(const ThingRef& thing) const {
    if (kind_of(thing) == ThingKind::vehicle) return true;
    const GameNet* net = kind_of(thing) == ThingKind::building ? game_net_if_any(this) : nullptr;
    // A building that the session cannot find counts as ground, and so does one met where no
    // session runs.
    const Building* building = net ? PlotQueries::building_by_uid(net->property(thing.slot), thing.uid) : nullptr;
    if (!building) return false;
    const BuildingDef& def = BuildingCatalog::def(building->building_id);
    // Paths and floors are decor too, but one walks on them, so the marker lies on top.
    const bool flat = def.decor_cat == DecorCat::paths || def.decor_cat == DecorCat::floors;
    return BuildingCatalog::is_interior_placeable(def) || (def.role == BuildingRole::decor && def.kit_piece == KitPiece::none && !flat);
}

// Whenever it is seen: a bed may have been laid where it lies, or over its edge.
void CheckpointMarker::settle() {
    const Vec3 at = world_position();
    // Returns the first hit that counts as ground, looking from 0.8 m above the place to 4 m below
    // it.
    const auto below = [&](const Vec3& place, uint32_t layers) {
        BodyFilter filter{layers};
        BodyHit hit;
        // Each slot of the filter's exception list takes one thing to pass through, and the ray is
        // cast again without it. Under a car, the first cast hits the car and the second what is
        // beneath. When all slots are used up, the result is no hit.
        for (const Node*& thing : filter.except) {
            hit = PhysicsWorld::of(*this).ray(place + Vec3(0, 0.8f, 0), place - Vec3(0, 4, 0), filter);
            if (!hit || !stands_over(hit.thing)) return hit;
            thing = hit.node;
        }
        return BodyHit{};
    };
    const BodyHit ground = below(at, LAYER_GROUND | BUILDING_MASK);
    // Without ground the first call lifts the marker by 0.12 m and later ones leave it there;
    // otherwise it would climb with every refresh.
    float height = ground ? ground.point.y + 0.08f : _settled ? at.y : at.y + 0.12f;
    _settled = true;
    // Probes the middle and four points on the rim, and the highest bed wins. With ground at 0 and
    // a bed top at 0.2 under one edge, the marker lies at 0.28 instead of 0.08.
    for (const Vec3& side : {Vec3(0), Vec3(1, 0, 0), Vec3(-1, 0, 0), Vec3(0, 0, 1), Vec3(0, 0, -1)})
        if (const BodyHit bed = below(at + side * _look.radius, LAYER_SOIL)) height = std::max(height, bed.point.y + 0.08f);
    // Differences up to 1 cm are ignored, so a marker at rest is not moved four times a second.
    if (std::fabs(height - at.y) > 0.01f) set_world_position({at.x, height, at.z});
}
