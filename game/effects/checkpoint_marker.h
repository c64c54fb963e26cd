// CheckpointMarker: the glowing ring on the ground where one stands, or parks, to use something. It settles on the ground
// below the place it is put at, and shows while the player is near.
#pragma once

#include "base/color.h"
#include "engine/models/model.h"
#include "engine/scene/node3d.h"

struct MarkerLook {
    Color color;
    float radius = 0.42f;
    float near_m = 12;          // 0: always shown
    bool for_vehicles = false;  // near is then the vehicle that the player drives
    bool on_foot = false;       // hidden while the player drives
};

class CheckpointMarker : public Node3D {
public:
    explicit CheckpointMarker(const MarkerLook& look, std::string name = "CheckpointMarker");

    // The colour of a service: "shop", "fuel", "storage" ... Others get that of shops.
    static Color preset_color(Id service);
    static const MeshPtr& ring();  // flat, of radius 1

private:
    void ready() override;
    void refresh();
    void settle();
    bool stands_over(const ThingRef& thing) const;

    MarkerLook _look;
    bool _settled = false;
};
