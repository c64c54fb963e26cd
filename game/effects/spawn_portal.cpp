/*
 * Builds a portal from flat glowing meshes, an upright quad, four sets of particles and a lamp,
 * with pictures computed from small formulas. The constructor lays it all out once; each frame
 * then changes only turn, tint, visibility and lamp energy. One running phase drives the turning
 * and the pulsing, while a second value eases between day and night strength. The column also
 * depends on the current camera: it turns to face it and fades as it comes near.
 */
#include "game/effects/spawn_portal.h"

#include "engine/render/camera3d.h"
#include "engine/render/lights.h"
#include "engine/render/particles.h"
#include "engine/scene/scene_tree.h"
#include "game/common/town_hour.h"
#include "game/effects/light_look.h"

namespace {

constexpr Color CORE{0.22f, 0.82f, 1}, GLOW{0.55f, 0.95f, 1}, DEEP{0.08f, 0.42f, 0.95f}, WARM{1, 0.52f, 0.12f};
constexpr float CORE_M = 1.15f, RING_M = 2.35f, BEAM_M = 4.8f, PULSE_SPEED = 1.6f, SEEN_M = 90;

struct Ring {
    float inner, outer, height, opacity, speed;
    int arcs;
};
// Neighbours turn in opposite directions, by the sign of their speed. The count must match
// `_rings`, which is walked with the same index.
constexpr Ring RINGS[] = {{0.78f * CORE_M, 0.98f * CORE_M, 0.05f, 0.42f, 1.35f, 3},
                          {1.02f * CORE_M, 1.28f * CORE_M, 0.06f, 0.34f, -1.05f, 4},
                          {1.45f * CORE_M, 1.82f * CORE_M, 0.055f, 0.28f, 0.85f, 5},
                          {0.72f * RING_M, 0.95f * RING_M, 0.045f, 0.22f, -0.65f, 6},
                          {0.98f * RING_M, 1.12f * RING_M, 0.04f, 0.16f, 0.45f, 8}};

// Flat arcs around the middle with gaps between them, so that one sees them turn. v runs across them.
MeshData arcs_mesh(const Ring& ring) {
    constexpr int STEPS = 48;
    MeshData m;
    // Rounds down: 5 arcs get 9 steps each. Arcs must number 1 to 48, or the divisions here and
    // below would be by zero.
    const int steps = STEPS / ring.arcs;
    for (int arc = 0; arc < ring.arcs; ++arc)
        for (int s = 0; s <= steps; ++s) {
            // Each arc fills 0.78 of its share: with 3 arcs, 93.6 of 120 degrees are lit and 26.4
            // stay open.
            const float turn = TAU * (static_cast<float>(arc) + 0.78f * static_cast<float>(s) / static_cast<float>(steps)) /
                static_cast<float>(ring.arcs);
            const auto at = static_cast<uint32_t>(m.positions.size());
            for (const float edge : {0.0f, 1.0f}) {
                const float r = lerp(ring.inner, ring.outer, edge);
                m.positions.emplace_back(std::sin(turn) * r, 0, std::cos(turn) * r);
                m.normals.emplace_back(0, 1, 0);
                m.uvs.emplace_back(0.5f, edge);
            }
            // Vertices come in pairs, inner then outer, so at + 2 and at + 3 belong to the next
            // step. The last step adds no quad, which keeps the gap to the next arc open.
            if (s < steps) m.indices.insert(m.indices.end(), {at, at + 1, at + 2, at + 2, at + 1, at + 3});
        }
    m.finish();
    return m;
}

// Sparks that are born in a ring band and circle upward.
ParticleStyle rising(int count, float life_s, float outer, float inner, Range speed, Range size, float around, const Color& color) {
    // The inward pull is twice the pull around, so sparks driven round harder are also held in
    // harder: 0.7 around gives -1.4 outward. Lives vary by a fifth: 2.4 s becomes 1.92 to 2.88.
    return {.count = count,
            .life_s = {life_s * 0.8f, life_s * 1.2f},
            .birth = ParticleStyle::Birth::ring,
            .extent = Vec3(outer),
            .inner_radius = inner,
            .spread = radians(12),
            .speed = speed,
            .size = size,
            .damping = {0.3f, 0.5f},
            .gravity = {0, 0.05f, 0},
            .pull_around = around,
            .pull_outward = -around * 2,
            .colors = {color.with_alpha(0), color, color, color.with_alpha(0)},
            .warm_up_s = 1.8f,
            .local = true,
            .blend = Blend::additive,
            .softness = 1.8f,
            .far_m = 70};
}

}  // namespace

SpawnPortal::SpawnPortal() : Node3D("SpawnPortal") {
    auto disc = light_look({32, 32}, [](Vec2 at) { return 1 - std::pow(glm::length(at * 2.0f - 1.0f), 1.8f); });
    auto band = light_look({32, 32}, [](Vec2 at) { return 1 - std::pow(std::fabs(at.y * 2 - 1), 2.5f); });
    disc.blend = band.blend = Blend::blended;             // on the ground they colour the stones
    const auto beam = light_look({32, 32}, [](Vec2 at) {  // strongest in the middle just above the ground, gone at every edge
        const float across = 1 - std::pow(std::fabs(at.x * 2 - 1), 1.6f);
        return across * across * std::pow(at.y, 1.4f) * smoothstep(1, 0.9f, at.y);
    });
    // Brightest at 0.78 of the half width and gone about 0.22 to either side. On the 6.8 m plane
    // the peak is about 2.66 m out, just past the outermost ring's 2.63 m.
    auto rim = light_look({48, 48}, [](Vec2 at) { return 1 - 4.5f * std::fabs(glm::length(at * 2.0f - 1.0f) - 0.78f); });
    rim.blend = Blend::blended;
    _rim = glowing("WarmHalo", plane_mesh(2.9f * RING_M, 2.9f * RING_M), rim, 0.05f);
    _core = glowing("CoreGlow", plane_mesh(2 * CORE_M, 2 * CORE_M), disc, 0.035f);
    for (size_t i = 0; i < _rings.size(); ++i)
        _rings[i] = glowing(("EnergyRing_" + std::to_string(i)).c_str(), arcs_mesh(RINGS[i]), band, RINGS[i].height);
    _column = glowing("PortalColumn", quad_mesh(2.2f * CORE_M, BEAM_M), beam, BEAM_M / 2 + 0.04f);
    add<Particles>(rising(18, 2.4f, 0.9f * CORE_M, 0.25f * CORE_M, {0.35f, 1.1f}, {0.08f, 0.2f}, 0.7f, GLOW.with_alpha(0.4f)),
                   "PortalBokeh");
    add<Particles>(rising(26, 1.8f, 0.75f * CORE_M, 0.12f * CORE_M, {1.4f, 2.8f}, {0.03f, 0.07f}, 1.2f, CORE.with_alpha(0.82f)),
                   "PortalSpiral");
    add<Particles>(rising(10, 1.2f, 0.55f * CORE_M, 0.08f * CORE_M, {1, 2.6f}, {0.02f, 0.05f}, 1.4f, {1, 0.98f, 1, 0.95f}), "PortalSparks");
    add<Particles>(rising(10, 2.8f, 0.82f * RING_M, 1.1f * CORE_M, {0.2f, 0.65f}, {0.5f, 0.9f}, 0.5f, DEEP.with_alpha(0.22f)),
                   "PortalMist");
    _light = add<Lamp>("PortalColumnLight");
    _light->set_position({0, 0.5f, 0});
    _light->color = CORE;
    _light->range_m = 7;
    _light->energy = 0;
    run_frames();
}

ModelInstance* SpawnPortal::glowing(const char* name, MeshData mesh, const Material& light, float height) {
    // One surface spans all indices and uses material 0. The size has to be read before the mesh
    // is moved from below.
    mesh.surfaces = {{0, static_cast<uint32_t>(mesh.indices.size()), 0}};
    mesh.materials = {light};
    auto model = std::make_shared<Model>();
    model->parts.push_back({.name = name, .mesh = std::make_shared<MeshData>(std::move(mesh))});
    auto* part = add<ModelInstance>(std::move(model), name);
    part->set_position({0, height, 0});
    part->set_settings({.casts_shadow = false, .receives_shadow = false, .far_m = SEEN_M, .fade_m = 20});
    return part;
}

void SpawnPortal::frame(float delta_s) {
    _pulse += delta_s * PULSE_SPEED;
    // The second wave is slower and shifted, about 9.7 s... against 3.9 s a cycle, so that the
    // column does not breathe in step with the core.
    const float pulse = 0.5f + 0.5f * std::sin(_pulse), soft = 0.5f + 0.5f * std::sin(0.65f * _pulse + 1.2f);
    const bool night = town_hour(this).night();
    _strength = move_toward(_strength, night ? 1 : 0.75f, delta_s);
    for (size_t i = 0; i < _rings.size(); ++i) {
        // The phase divided by its speed is elapsed seconds, so ring speeds are radians a second:
        // 1.35 makes a turn in about 4.7 s.
        _rings[i]->set_yaw(_pulse / PULSE_SPEED * RINGS[i].speed);
        _rings[i]->set_tint(CORE.lerp(DEEP, static_cast<float>(i) / 5).with_alpha(RINGS[i].opacity * 1.6f * _strength));
    }
    _core->set_tint(CORE.with_alpha((0.28f + 0.27f * pulse) * _strength));
    // Whoever looks out of it or stands close sees no column: it would be a veil over half the picture.
    const Camera3D* eye = Camera3D::current_of(*tree());
    const Vec3 to_eye = eye ? eye->world_position() - world_position() : Vec3(0, 0, 1);
    // 0 up to 7 m, 0.5 at 9 m and 1 from 11 m on; without a camera the column is shown in full.
    const float outside = eye ? smoothstep(7, 11, glm::length(to_eye)) : 1;
    _column->set_visible(outside > 0);
    _column->set_yaw(std::atan2(to_eye.x, to_eye.z));
    _column->set_tint(GLOW.with_alpha((0.4f + 0.2f * soft) * outside));
    _rim->set_tint(WARM.with_alpha(0.4f * _strength));
    _light->energy = night ? 1.2f + 0.5f * pulse : 0;
}
