/*
 * Puts together a golden pin from four meshes and stands it on a point that the caller gives. The
 * whole shape turns, but only the needle bobs and can vanish by itself; ring and disc stay on the
 * ground. point_at sets the place and switches the work per frame on or off, and frame derives bob
 * and turn from one phase.
 */
#include "game/tutorial/tutorial_pin.h"

#include "engine/physics/layers.h"
#include "engine/physics/physics_world.h"
#include "engine/render/camera3d.h"
#include "engine/render/model_instance.h"
#include "engine/scene/scene_tree.h"

namespace {

constexpr float BOBS = 2.8f, BOB_M = 0.12f, TURNS = 1.15f;  // radians a second, metres
constexpr float READ_M = 7;
constexpr float EYE_M = 3, HEAD_M = 2;  // nearer to the eye its head would fill the view

void add_part(Node3D& under, MeshData mesh, float height_m, const Color& color, float energy) {
    Material look;
    look.color = color;
    look.emission = color.with_alpha(1);
    look.emission_energy = energy;
    look.unlit = look.both_sides = true;
    // Only a see-through colour is blended; of the four parts that is the disc, with its alpha of
    // 0.25.
    if (color.a < 1) look.blend = Blend::blended;
    auto* part = under.add<MeshInstance>(std::move(mesh), look);
    part->set_settings({.casts_shadow = false, .receives_shadow = false});
    part->set_position({0, height_m, 0});
}

// A ring with a rectangular profile: each part adds four corners, and each of the four sides is
// joined to the next part by two triangles. That makes 96 positions and 576 indices; the modulo
// joins part 23 to part 0 and so closes it.
MeshData flat_ring(float inner, float outer, float height) {
    constexpr uint32_t PARTS = 24;
    MeshData ring;
    for (uint32_t i = 0; i < PARTS; ++i) {
        const float angle = TAU * static_cast<float>(i) / PARTS;
        const Vec3 way(std::sin(angle), 0, std::cos(angle));
        for (const Vec3& corner : {way * inner, way * outer, way * outer + Vec3(0, height, 0), way * inner + Vec3(0, height, 0)})
            ring.positions.push_back(corner);
        for (uint32_t side = 0; side < 4; ++side) {
            const uint32_t a = i * 4 + side, b = i * 4 + (side + 1) % 4, c = (i + 1) % PARTS * 4 + side,
                           d = (i + 1) % PARTS * 4 + (side + 1) % 4;
            for (const uint32_t at : {a, c, b, b, c, d}) ring.indices.push_back(at);
        }
    }
    ring.finish();
    return ring;
}

}  // namespace

TutorialPin::TutorialPin() : Node3D("TutorialArrow"), _shape(add<Node3D>("Pin")), _needle(_shape->add<Node3D>("Needle")) {
    add_part(*_shape, flat_ring(0.38f, 0.52f, 0.08f), 0.03f, {1, 0.78f, 0.12f}, 1.2f);
    add_part(*_needle, cylinder_mesh(0.055f, 0.055f, 1.35f, 10), 0.95f, {1, 0.72f, 0.08f}, 1.8f);
    add_part(*_needle, cylinder_mesh(0.02f, 0.36f, 0.7f, 4), 1.95f, {1, 0.88f, 0.2f}, 2.4f);
    add_part(*_shape, cylinder_mesh(0.7f, 0.7f, 0.02f, 24), 0.04f, {1, 0.85f, 0.2f, 0.25f}, 0.8f);
    set_visible(false);
    join(id("guide_pin"));
}

void TutorialPin::point_at(const std::optional<Vec3>& place, bool below_words) {
    _below_words = below_words;
    set_visible(place.has_value());
    run_frames(place.has_value());
    if (!place) return;
    _place = *place;
    // Where a soil bed lies within the metre above the place, the pin stands on its top; without a
    // hit the given height stays.
    if (const BodyHit bed = PhysicsWorld::of(*this).ray(_place + Vec3(0, 1, 0), _place, {LAYER_SOIL})) _place = bed.point;
    // Moves it at once, with the phase unchanged, so that it is not seen at its former place until
    // the next frame.
    frame(0);
}

void TutorialPin::frame(float delta_s) {
    _phase = std::fmod(_phase + BOBS * delta_s, TAU * 20);
    // Only the needle rises: a ring that did would seem to lie on the cell behind, and who taps it means the one below.
    set_position(_place);
    // The sum runs from 0 to 2, so the needle rises by 0 to 0.24 m and never dips below its rest.
    _needle->set_position({0, (1 + std::sin(_phase)) * BOB_M, 0});
    // Left null unless there are words above the place, and then the distance to the player hides
    // nothing.
    const auto* player = _below_words ? tree()->first<Node3D>(id("player")) : nullptr;
    const Camera3D* eye = Camera3D::current_of(*tree());
    const bool in_view = eye && glm::distance(eye->world_position(), _place + Vec3(0, HEAD_M, 0)) < EYE_M;
    _needle->set_visible(!in_view && (!player || glm::distance(player->world_position(), _place) > READ_M));
    _shape->set_yaw(_phase * TURNS / BOBS);
}
