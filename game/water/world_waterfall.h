// WorldWaterfallFx: a large waterfall of the landscape: a wide ribbon along a curve, mist along it and spray where it lands.
// Its node stands at the lip; the fall ends on the surface of the water below.
#pragma once

#include "engine/scene/node3d.h"

#include <vector>

struct WorldWaterfall {
    std::vector<Vec3> curve_points;  // the lip first; none: a curve that leaps out and falls
    float outward = 4;
    float bottom_surface_y = NAN;  // in the world; not a number: that of the water below
    float width = 4, thickness = 2.4f;
    int path_samples = 10;
    float scroll_speed = 5.5f, core_width = 0.85f, thickness_bulge = 0.08f;
    int mist_amount = 36, impact_amount = 28;  // 0: none
};

class WorldWaterfallFx : public Node3D {
public:
    explicit WorldWaterfallFx(WorldWaterfall how, std::string name = "WorldWaterfallFx");

    float fall_height() const;
    const std::vector<Vec3>& curve_points() const { return _how.curve_points; }

private:
    void enter() override;
    void moved() override;
    void build();
    void add_spray();

    WorldWaterfall _how;
    bool _built = false;
};
