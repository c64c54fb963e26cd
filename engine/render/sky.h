// The sky behind everything. Clouds, stars and the galaxy are drawn now and then into a small map of the upper half
// of the sky, a strip a frame, so that a pixel of sky costs one look into it.
#pragma once

#include "engine/render/environment.h"
#include "engine/render/far_land.h"
#include "engine/render/gpu.h"
#include "engine/render/shaders.h"
#include "engine/render/target.h"

class Sky {
public:
    static constexpr int SIDE = 1024;
    explicit Sky(int side = SIDE);  // of its map
    ~Sky();
    // Before the scene: by day, in software, the sky is drawn small, for it has no fine detail. The Frame block is set.
    struct Picture {
        Mat4 view, projection;
        Vec3 to_sun;
        float seconds;
        IVec2 size;
        bool software, in_window;
        std::shared_ptr<const FarLand> land;  // may be none
        float ends_m = 400;                   // where the ground ends
    };
    void begin(const Environment& environment, GpuTextures& textures, const Picture& picture);
    // Makes one program more, and draws with those that are there into `frame`: whether that was all of it. The first whole
    // sky in one frame would be a long one.
    bool prepare(const Environment& environment, GpuTextures& textures, const Picture& picture, GLuint frame);
    // Into whatever is bound, behind what is drawn there.
    void draw(const Environment& environment);
    // A whole map at once, when the weather is another, or a part of the next one.
    void renew(const Environment& environment, float seconds, bool at_once);

private:
    void strip(int rows);
    // One for each place that it is drawn to, see ShaderUse.
    enum Step : uint8_t { MAP, SMALL, WHOLE, ENLARGED, PANORAMA, HORIZON };
    GLuint program(Step step, bool in_window = false);
    static GLuint make(Step step);
    NewPrograms _news;
    int _steps = 0;  // of preparing
    GLuint _programs[6][2] = {}, _prepared = 0, _horizon = 0, _first_panorama = 0;
    FarLandView _far;
    std::shared_ptr<const FarLand> _land;
    FarLandView::Picture _far_picture;
    Target _small;
    GLuint _maps[2] = {}, _frames[2] = {}, _array = 0;
    const int _side;
    int _shown = 0, _next_row = 0;
    Vec4 _weather{0};  // of the map being drawn: weight of the clouds, seconds, density of stars
    bool _ready = false, _from_small = false;
};
