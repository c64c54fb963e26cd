// GroundDustFx: small puffs of dust at the feet of who walks fast, more in a sprint and few on paving. A child of the
// body; its owner tells it how the feet move, in every step or frame.
#pragma once

#include "engine/render/particles.h"

#include <array>

class GroundDustFx : public Node3D {
public:
    GroundDustFx() : Node3D("GroundDustFx") {}

    // In the water, on a ladder and in a seat nobody is on the ground.
    void set_foot_motion(const Vec3& feet, float speed, bool on_ground, bool sprinting = false);

    // What the dust of feet and of wheels has in common.
    static constexpr Color EARTH{0.84f, 0.74f, 0.58f, 0.3f};
    static constexpr float PAVED_INTENSITY = 0.42f;
    static ParticleStyle puff(const Color& ground);
    static bool paved_at(const Node3D& from, const Vec3& point);

private:
    std::array<Particles*, 2> _puffs{};  // left and right, made when first needed
    bool _paved = false;
};
