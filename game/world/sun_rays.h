// SunRays: soft beams in the air for whoever looks toward a strong sun. They stand where they are and fade with distance,
// so that one walks through them. A child of the player.
#pragma once

#include "engine/render/instance_store.h"

class Camera3D;

class SunRays : public Node3D {
public:
    SunRays();
    // How strong they are, 0..1; at 0 they cost nothing.
    void show(const Camera3D& eye, const Vec3& to_sun, const Color& color, float strength);
    void hide() { _beams->set_visible(false); }

private:
    InstanceStore* _beams;
};
