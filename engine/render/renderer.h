// Renderer: draws worlds, off-screen views and the interface with OpenGL ES 3.0. One for each Window; it needs
// the window's context to be current. Everything that is drawn says so by nodes (model_instance.h and the files
// beside it); nobody but the main loop calls the renderer.
//
// One frame:
//   renderer.draw_frame(tree, {width, height}, gui.draw());   // views, then the current camera's world, then the interface
//   window.show();                                            // swaps
//   tree.picture_drawn();
#pragma once

#include "base/function.h"
#include "engine/canvas/canvas.h"
#include "engine/models/model.h"

#include <memory>
#include <span>

class Camera3D;
class SceneTree;

struct RenderSettings {
    float scale = 1;  // of the 3D picture, 0.5..1; the interface stays sharp
    int samples = 0;  // multisampling: 0 or 2 and above
    bool shadows = true;
    int cascades = 0;     // of the sun's shadow, 1..4; 0: as the machine allows
    int shadow_size = 0;  // pixels of one cascade's side; 0: as the machine allows
    bool glow = false, ambient_shade = false;
    int triangle_budget = 0;  // detail levels give way when a picture would need more; 0: as the machine allows
    bool operator==(const RenderSettings&) const = default;
};

// Of the last frame, for the figures the game shows and the benchmarks.
struct RenderFigures {
    int objects = 0, draw_calls = 0, triangles = 0, shadow_triangles = 0, lamps = 0;
    float plan_ms = 0, draw_ms = 0;
};

class Renderer : public CanvasTextures {
public:
    Renderer();
    ~Renderer() override;
    Renderer(const Renderer&) = delete;

    const RenderSettings& settings() const;
    void set_settings(const RenderSettings& settings);
    const RenderFigures& figures() const;
    const std::string& device() const;  // "llvmpipe (LLVM 15.0.6, 256 bits)"
    bool software() const;              // no GPU: keep to the cheapest settings

    void begin_threads();  // of a game that draws in software: for shaders and textures, while it goes on
    // Never to halt a game for long, what needs new shaders may come a few frames late: `in_steps`.
    void draw_frame(SceneTree& tree, IVec2 size, std::span<const CanvasList* const> interface, bool in_steps = false);
    // What the last frame took, from its beginning to its finished picture. Where the processor draws, detail follows it.
    void keep_pace(float frame_ms);
    // Called in each frame before anything is drawn into the window. Where pixels take the processor's own cores, the
    // last picture may still be unfinished when the next frame begins, and is shown only then.
    void set_before_window(Callback<void()> call);
    // The picture alone, into the window; without a camera it is cleared.
    void draw_world(Camera3D* camera, IVec2 size);
    void draw_canvas(const CanvasList& list, IVec2 size);

    // Clouds, stars and waves stand as at that moment, for pictures that are compared; below 0 they move.
    void hold_moment(float seconds);

    // What the window shows, top row first. After draw_frame and before the window shows it.
    Image read_picture(IVec2 size) const;
    // The next whole frame, as read_picture would have it.
    void keep_next_frame(Callback<void(Image)> keep);

    TextureId create(int width, int height, bool alpha_only, bool smooth = true) override;
    void write(TextureId texture, int x, int y, int width, int height, const void* pixels) override;
    void destroy(TextureId texture) override;
    TextureId upload(const Image& image, bool smooth = true);

private:
    void draw_look_ahead(size_t which, IVec2 size);
    struct Parts;
    std::unique_ptr<Parts> _parts;
};
