// Lake: a body of water that stands in the world: a lake, a pond or the river. It answers how high its surface is and
// shows itself where the ground lies below it. WaterLake places them.
#pragma once

#include "base/color.h"
#include "engine/scene/node3d.h"
#include "game/common/farm_water_query.h"
#include "game/water/water_shape.h"

#include <vector>

struct WaterLook {
    float depth_look = 0.6f;  // how soon it turns to its deep colour
    Color color_shallow{0.18f, 0.82f, 0.86f}, color_deep{0.04f, 0.34f, 0.52f};
    float wave_height = 0.05f;  // of the swell that lifts a swimmer
    float foam_amount = 0.8f;   // along the shore
    float alpha = 0.85f;        // where the ground begins to vanish
    bool operator==(const WaterLook&) const = default;
};

class Lake : public Node3D, public WaterSurface {
public:
    explicit Lake(std::string name);

    const WaterShape& shape() const { return _shape; }
    float sample_surface_y(const Vec3& at) const override { return _shape.surface_y({at.x, at.z}); }
    float sample_swim_y(const Vec3& at) const override;

    // Builds what is seen of it over the next frames. `all` are the waters of the world, this one among them at `own`.
    void place(std::vector<WaterShape> all, size_t own, const WaterLook& look);

private:
    Task show(std::vector<WaterShape> all, size_t own);

    WaterShape _shape;
    WaterLook _look;
};
