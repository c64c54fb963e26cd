// DecorWaterfallFx: the small waterfall of a garden piece: ribbons of water down its ledges, a pool at their foot, and a
// splash where they land. Lengths are those of the model it stands in.
#pragma once

#include "engine/scene/node3d.h"

#include <vector>

struct DecorWaterfall {
    // Ledges from the top down. One that lies no lower than the one before begins a fall of its own beside it.
    struct Tier {
        Vec3 origin;  // its edge
        float width;
    };
    std::vector<Tier> tiers;
    float thickness = 0.14f;
    Vec3 pool_center{0, 0.05f, 0.34f};
    Vec2 pool_radius{0.26f, 0.2f};
    int splash_amount = 6;
    float scroll_speed = 3, core_width = 0.5f, thickness_bulge = 0.06f;
};

class DecorWaterfallFx : public Node3D {
public:
    explicit DecorWaterfallFx(const DecorWaterfall& how);
    void give_way_with(const Node3D& whole, const Box3& box);  // as its rocks do, or it would hang in the air as a veil

private:
    void add_fall(const std::vector<Vec3>& curve, float width, const DecorWaterfall& how);
    void add_pool(const DecorWaterfall& how);
};

// That of a building, nullptr for those without.
const DecorWaterfall* decor_waterfall_preset(Id building);
