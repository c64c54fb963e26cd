// What a Renderer is made of. Its functions are spread over renderer.cpp (the frame), draw_scene.cpp (a world)
// and draw_canvas.cpp (the interface).
#pragma once

#include "engine/render/gpu.h"
#include "engine/render/plan.h"
#include "engine/render/post.h"
#include "engine/render/renderer.h"
#include "engine/render/shaders.h"
#include "engine/render/shadow_maps.h"
#include "engine/render/sky.h"
#include "engine/render/target.h"

#include <cmath>

class Camera3D;
class View3D;

struct Renderer::Parts {
    Parts();
    ~Parts();

    RenderSettings settings;
    RenderFigures figures;
    std::string device;
    bool software = false;

    // --- a world ---
    struct Prepared {                       // a material, ready to be set
        std::weak_ptr<const SharedMaterial> source;
        uint32_t flags = 0;
        GpuTextures::Wanted *texture = nullptr, *normal = nullptr, *second = nullptr;
        Vec4 color, emission, surface, texture_scale;
        Id look;                            // of a file; none for those built in
    };
    void draw_scene(Camera3D& camera, GLuint frame, IVec2 size, Plan& plan, bool clear_background, bool main_view);
    int send(const DrawWorld& world, const Camera3D& camera, const Environment& e, const SunLight* sun, const PlanView& view, const Plan& plan, float now);
    void draw_calls(DrawWorld& world, const std::vector<DrawCall>& calls, uint32_t scene_flags, const PlanShadow* shadow);
    const Prepared& prepare(const MaterialPtr& material);
    void upload_skins(const std::vector<Vec4>& rows);

    GpuMeshes meshes;
    GpuTextures textures;
    std::unordered_map<const GroundLayers*, GpuGround> grounds;   // of each world that has one
    const GpuGround* ground = nullptr;                            // of the world being drawn
    Programs programs;
    double shader_ms = INFINITY;                                  // what this frame may still give to new ones
    Sky sky;
    Post post;
    std::unordered_map<uint32_t, Prepared> prepared;
    FrameBlock block;
    ShadowMaps shadow_maps;
    GLuint frame_block = 0, skins = 0;
    int skin_rows = 0;
    Target scene;
    Plan plan;                              // of the window; each view has its own
    uint64_t frame_number = 0;
    void tidy();                            // once a frame: lets go of what was left behind

    // --- views ---
    struct ViewTarget { Target target; Plan plan; bool seen = false; };
    void draw_views(SceneTree& tree);
    std::unordered_map<TextureId, std::unique_ptr<ViewTarget>> views;

    // --- the interface ---
    void draw_canvas(const CanvasList& list, IVec2 size);
    GLuint canvas_texture(TextureId id) const;
    std::unordered_map<TextureId, GpuTexture> canvas_textures;
    TextureId last_texture = 0;
    struct CanvasBuffers { GLuint array = 0, vertices = 0, indices = 0; uint64_t revision = 0, drawn_at = 0; };
    std::unordered_map<const CanvasList*, CanvasBuffers> canvas_buffers;
    struct CanvasProgram { GLuint name = 0; GLint size = -1, parameters = -1; };
    std::array<CanvasProgram, 5> canvas_programs;     // by look; the last one without a texture
    const CanvasProgram& canvas_program(const CanvasBatch& batch);
};
