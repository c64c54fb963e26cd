/*
 * Fills in a particle style for each gesture and hands it to one helper, which finds or makes the
 * emitter under the host and fires it once. Emitters are found by name, so the name decides which
 * gestures share one.
 */
#include "game/effects/field_fx.h"

#include "engine/render/particles.h"

namespace {

// Each host has one of each kind, which its next gesture uses again.
void burst(Node3D* host, const std::string& name, const ParticleStyle& style, const Vec3& at) {
    if (!host || !host->inside()) return;
    auto* bits = host->child<Particles>(name);
    if (!bits) {
        bits = host->add<Particles>(style, name);
        bits->set_independent(true);
    }
    // Set again even on an emitter that is reused, since each throw has its own direction and
    // speed.
    bits->set_style(style);
    bits->set_position(at);
    bits->restart();
}

}  // namespace

void FieldFx::scatter_seeds(Node3D* host, int handful, const Vec3& from_hand, const Vec3& onto) {
    ParticleStyle seeds;
    seeds.count = 12;
    seeds.life_s = {FLIGHT_S * 0.85f, FLIGHT_S * 1.15f};
    seeds.birth = ParticleStyle::Birth::sphere;
    seeds.extent = Vec3(0.06f);
    // Solves onto = from_hand + v * t + g * t² / 2 for v. For a target 1 m away the first term is
    // 2.5 m/s; a downward pull of 10 would add 2 m/s upwards.
    const Vec3 throw_speed = (onto - from_hand) / FLIGHT_S - seeds.gravity * (FLIGHT_S / 2);
    const float speed = glm::length(throw_speed);
    seeds.direction = throw_speed;
    seeds.spread = radians(20);
    seeds.speed = {speed * 0.8f, speed * 1.15f};
    seeds.size = {0.045f, 0.07f};
    seeds.colors = {{0.98f, 0.84f, 0.5f}, {0.85f, 0.62f, 0.3f}};
    seeds.softness = 8;
    seeds.burst = true;
    // The number in the name gives each handful its own emitter, so throws with different numbers
    // can be in the air together.
    burst(host, "Seeds" + std::to_string(handful), seeds, from_hand);
}

void FieldFx::rustle(Node3D* host, const Vec3& plant) {
    ParticleStyle straw;
    straw.count = 16;
    straw.life_s = {0.35f, 0.6f};
    straw.birth = ParticleStyle::Birth::sphere;
    straw.extent = Vec3(0.3f);
    straw.spread = radians(70);
    straw.speed = {1, 2.4f};
    straw.size = {0.04f, 0.08f};
    // The second colour has alpha 0, so the straw fades out.
    straw.colors = {{0.95f, 0.8f, 0.36f, 1}, {0.62f, 0.72f, 0.3f, 0}};
    straw.softness = 6;
    straw.burst = true;
    burst(host, "Straw", straw, plant);
}
