// Lightning: now and then a bolt over the roofs, and how much it lights up everything. A child of the player.
#pragma once

#include "engine/scene/node3d.h"

class Camera3D;
class ModelInstance;

class Lightning : public Node3D {
public:
    Lightning() : Node3D("LightningFlash") { set_independent(true); }

    void gather();  // the first one comes soon after the clouds
    // Strikes while there is a thunderstorm; the flash now, 0..1. Without an eye there is no bolt to see.
    float flash(bool storm, const Camera3D* eye, float delta_s);

private:
    void strike(const Camera3D& eye);

    ModelInstance* _bolt = nullptr;
    float _wait = 0, _since = 10;
};
