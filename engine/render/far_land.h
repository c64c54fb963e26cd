// FarLand: mountains that rise beyond the end of the picture, with clouds that circle them. The sky shows them in its haze,
// a few thousand triangles without any detail; where the ground itself is drawn, they are left out. Whoever stands high
// also sees the floor of the valley: a flat picture of it, which lies behind the ground.
#pragma once

#include "base/math.h"
#include "engine/render/gpu.h"
#include "engine/render/shaders.h"

#include <array>
#include <memory>
#include <string>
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
    std::vector<std::array<uint32_t, 4>> floor;  // likewise; the mountains stand on it
    std::string picture;                         // of the floor, from above: north up and west at the left
    float picture_m = 4096;
    int side = 0;  // the first corners are the land's, so many rows of so many, evenly over the picture

    Vec3 color_at(Vec2 place) const;  // about as the picture shows it: grass, water, or sand and rock
};

// From here the haze over the valley grows thinner, up to the second.
constexpr float VALLEY_SHOWS_M = 16, VALLEY_CLEAR_M = 38;
constexpr Vec3 VALLEY_GREEN{0.25f, 0.45f, 0.12f};  // an amount of light

class FarLandView {
public:
    ~FarLandView();
    struct Picture {
        Mat4 to_picture;  // from the world
        Vec3 eye, right, up;
        float ends_m, seconds;  // where the ground ends
        bool in_window;
        GLuint map;  // of the land from above, or a plain one until it has come
        bool has_map;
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
