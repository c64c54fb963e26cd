// FountainWaterFx: the moving water of a fountain: four streams from its mouths, mist along them, splashes where they land,
// and the pool. It stands on the fountain's foot.
#pragma once

#include "engine/models/model.h"
#include "engine/scene/node3d.h"

struct FountainWater {
    float spout_offset = 0.34f, spout_height = 2.39f;  // of the mouths, from the middle and above the foot
    float fall_height = 2.05f, fall_width = 0.38f;
    float outward = 0.45f;  // how far out a stream lands
    float pool_surface_y = 0.3187f, pool_shape_scale = 0.96f;
    int particles_per_stream = 56;
};

class FountainWaterFx : public Node3D {
public:
    explicit FountainWaterFx(const FountainWater& how = {}, std::string name = "FountainWaterFx");

    struct Sheet {  // of falling water
        MeshData mesh;
        Material look;
    };

private:
    // Each has a wide sheet (the second) between two narrow ones.
    void add_stream(Node3D& falls, const char* name, float yaw, const FountainWater& how, const Sheet (&sheets)[2]);
    void add_pool(const FountainWater& how);
};
