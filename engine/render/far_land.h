// FarLand: mountains that rise beyond the end of the picture, with clouds that circle them. The sky shows them in its haze,
// a few thousand triangles without any detail; where the ground itself is drawn, they are left out.
#pragma once

#include "base/math.h"
#include "engine/render/gpu.h"
#include "engine/render/shaders.h"

#include <array>
#include <memory>
#include <vector>

struct FarLand {
    struct Corner {
        Vec3 position, normal, color;  // an amount of light
    };
    std::vector<Corner> corners;
    std::vector<std::array<uint32_t, 4>> cells;  // around, counter-clockwise from above
    struct Peak {
        Vec2 at;  // x, z
        float radius, height;
    };
    std::vector<Peak> peaks;
};

class FarLandView {
public:
    ~FarLandView();
    struct Picture {
        Mat4 to_picture;  // from the world
        Vec3 eye, right, up;
        float ends_m, seconds;  // where the ground ends
        bool in_window;
    };
    // Behind all that is drawn and before the sky, whose light the Frame block has.
    void draw(const std::shared_ptr<const FarLand>& land, const Picture& picture, NewPrograms& news);

private:
    void hold(const std::shared_ptr<const FarLand>& land);
    void sort(const Vec3& eye, float ends_m);
    void draw_clouds(const Picture& picture, NewPrograms& news);

    std::shared_ptr<const FarLand> _land;
    GpuArray _array;
    GLuint _empty = 0, _programs[2][2] = {};
    int _count = 0;
    Vec3 _sorted_at{1e9f};
    float _sorted_end = 0;
};
