// SunLight: light from far away along its own +z, one with shadows a world. Lamp: a point or cone of light.
// The renderer draws the few lamps that matter most to a picture; features that own dozens budget them first.
#pragma once

#include "base/color.h"
#include "engine/render/draw_settings.h"
#include "engine/scene/node3d.h"

class DrawWorld;

// A light that is hidden or outside the tree gives none.
class Light3D : public Node3D {
public:
    using Node3D::Node3D;
    ~Light3D() override;
    Color color{1, 1, 1};
    float energy = 1;

protected:
    void entering() override;
    void left() override;

private:
    DrawWorld* _draw = nullptr;
};

class SunLight : public Light3D {
public:
    explicit SunLight(std::string name = {}) : Light3D(std::move(name)) {}
    bool shadows = true;
    float shadow_distance_m = 120;  // how far from the camera shadows reach
    float shadow_bias = 0.04f, shadow_normal_bias = 1.2f;
    float splits[3] = {0.1f, 0.25f, 0.5f};  // of the distance, where the cascades end; weak machines draw one

    // Shining down at `elevation` from the side to which `compass` points (0: from +z, growing toward +x). A light said
    // to be turned by the angles (x, y, 0) from shining along -z is set_direction(-x, y).
    void set_direction(float elevation, float compass);
};

class Lamp : public Light3D {
public:
    explicit Lamp(std::string name = {}) : Light3D(std::move(name)) {}
    float range_m = 10;
    float attenuation = 1;  // above 1 falls off sooner
    float cone = 0;         // half the opening in radians along +z; 0: all around
    float specular = 0.5f;
    bool passes = false;        // on a vehicle: it lights the picture beside those that stand, never in the place of one
    bool in_house = false;      // shines on for those in a room, see LampPlaces::indoors
    bool indoors_only = false;  // shines for them alone: from outside one would see it through the walls
};
