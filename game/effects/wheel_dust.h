// WheelDust: what a vehicle's wheels throw up: more the faster it goes and the harder it steers, pale on paving, none in
// water. One decision serves all wheels. Below the vehicle's chassis; its owner tells it how the vehicle moves.
#pragma once

#include "engine/render/particles.h"

class WheelDust : public Node3D {
public:
    WheelDust() : Node3D("WheelDust") {}

    // Where the wheels are on the chassis. Anew after a change of model.
    void set_wheels(const std::vector<Vec3>& hubs);
    void set_motion(float speed, float steer, float max_speed);  // m/s, -1..1

private:
    std::vector<Vec3> _hubs;
    std::vector<Particles*> _puffs;  // made when first needed
    bool _paved = false;
};
