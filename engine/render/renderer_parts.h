// What a Renderer is made of. Its functions are spread over renderer.cpp (the frame), draw_scene.cpp (a world),
// draw_calls.cpp (the things in it) and draw_canvas.cpp (the interface).
#pragma once

#include "engine/render/gpu.h"
#include "engine/render/plan.h"
#include "engine/render/post.h"
#include "engine/render/rehearsal.h"
#include "engine/render/renderer.h"
#include "engine/render/shaders.h"
#include "engine/render/shadow_maps.h"
#include "engine/render/sky.h"
#include "engine/render/target.h"

#include <cmath>

class Camera3D;
class View3D;

constexpr float SOFTWARE_DENSITY = 0.009f;  // triangles for each pixel covered, where there is room
constexpr float LEAST_PACE = 0.5f;          // of the detail, however slow the machine

constexpr double BUILDING_MS = 5;  // what a frame can give: one new program, or two behind the loading screen

struct Renderer::Parts {
    Parts();
    ~Parts();

    RenderSettings settings;
    RenderFigures figures;
    std::string device;
    bool software = false;
    Callback<void(Image)> keep;  // the next frame
    Callback<void()> before_window;
    void enter_window() const {
        if (before_window) before_window();
    }

    // --- a world ---
    struct Prepared {  // a material, ready to be set
        std::weak_ptr<const SharedMaterial> source;
        uint32_t flags = 0;
        GpuTextures::Wanted *texture = nullptr, *normal = nullptr, *second = nullptr;
        Vec4 color, emission, surface, texture_scale;
        Id look;  // of a file; none for those built in
        bool on_its_way() const { return (texture && texture->on_its_way()) || (second && second->on_its_way()); }
    };
    struct Pass {
        uint32_t scene_flags = 0;  // what all surfaces have in common
        bool in_window = false;
        const PlanShadow* shadow = nullptr;  // of the map that is drawn
        bool game_next = false;              // what is seen here will fill the window soon, with shadows
        bool lamp_map = false;               // the ground looks up the light of lamps ...
        bool lamp_light = false;             // ... in what is drawn now
        bool arriving = false;               // meshes too may come some frames late
    };
    using Kinds = std::vector<DrawWorld::Kind>;
    // A picture of the game's own world that several frames draw, a part each.
    struct Steps {
        Kinds kinds;  // of its calls: the world's may be gone by then
        void keep_kinds(const DrawWorld& world, Plan& plan);
        FrameBlock block;
        Pass pass;
        Sky::Picture sky;
        size_t drawn = 0;  // of the opaque calls
    };
    struct Place {  // where a picture goes
        GLuint frame = 0;
        IVec2 size;
        bool main_view = false;  // the window's
        bool clear_background = false;
        bool whole = false;      // not at all rather than without what has no shader yet
        Steps* steps = nullptr;  // only begun: draw_step() draws it
    };
    bool draw_scene(Camera3D& camera, Plan& plan, const Place& place);  // false: not drawn, see `whole`
    PlanSettings plan_settings(IVec2 size, bool main_view) const;
    uint32_t scene_flags(const Environment& e, int lamps) const;
    bool borrow_lamp_light();  // false: there is none
    bool sun_drowns_lamps() const { return std::max(block.sun_light.x, block.sun_light.y) >= 0.4f; }
    int send(const DrawWorld& world, Camera3D& camera, const Environment& e, const SunLight* sun, const PlanView& view, const Plan& plan,
             float now);
    void share(const DrawWorld& world, const Plan& plan);
    int draw_calls(const Kinds& kinds, std::span<const DrawCall> calls, const Pass& pass);  // how many had to wait
    const Prepared& prepare(const DrawWorld::Kind& kind, bool may_wait = false);
    void show_material(Program& program, const ShaderUse& use, const Material& m, const Prepared& p) const;
    ShaderUse use_of(const DrawWorld::Kind& kind, const Prepared& prepared, const Pass& pass) const;
    bool may_begin(const ShaderUse& use);                                                   // a shader that has not drawn yet
    bool begin_sky(const Environment& e, const Sky::Picture& picture, const Place& place);  // false: more of it has to be made
    bool may_begin_all(const DrawWorld& world, const Plan& plan, const Pass& pass);
    bool begin_all(const DrawWorld& world, const Plan& plan, const Pass& pass, const Place& place);
    bool draw_lamp_light(const DrawWorld& world, const Plan& plan, const Pass& pass);  // false: nothing to look up
    void show_lamp_light() const;                                                      // to what is drawn next
    void upload_skins(const std::vector<Vec4>& rows);

    GpuMeshes meshes;
    std::unique_ptr<Errands> errands;  // in software
    GpuTextures textures;
    std::unordered_map<const GroundLayers*, GpuGround> grounds;  // of each world that has one
    const GpuGround* ground = nullptr;                           // of the world being drawn
    Programs programs;
    double shader_ms = INFINITY;           // what this frame may still give to new ones, and to meshes that arrive
    std::unique_ptr<Rehearsal> rehearsal;  // in software
    Sky sky;
    bool sky_drawn[2] = {};  // in a picture of our own, in the window
    Post post;
    std::unordered_map<uint32_t, Prepared> prepared;
    FrameBlock block;
    ShadowMaps shadow_maps;
    GLuint frame_block = 0, skins = 0;
    int skin_rows = 0;
    Target scene;
    Plan plan;  // of the window; each view has its own
    uint64_t frame_number = 0;
    const World3D* window_world = nullptr;  // only to be compared: it may be gone
    int64_t window_world_ms = 0;            // since when
    int64_t world_ms = 1;                   // passes only while the window shows a world: behind a shop none of its shaders ages
    int64_t world_drawn_at_ms = 0;
    bool view_drawn = false;  // in this frame
    float detail = 0.62f;     // in software: how much of it this machine can draw in time; modest at first
    float arrived = 1;        // a share of that, less for a moment wherever one comes to
    Target lamp_light;
    FrameBlock lamp_light_block{};     // it was drawn for
    std::vector<uint64_t> lit_ground;  // the meshes in it
    float moment = -1;                 // see hold_moment
    void tidy();                       // once a frame: lets go of what was left behind

    // --- views ---
    struct ViewTarget {
        Target targets[2];  // the second one only for what is drawn in steps
        bool turned = false;
        Target& target() { return targets[turned]; }
        Target& next() { return targets[!turned]; }
        Plan plan;
        std::unique_ptr<Steps> steps;
        bool seen = false;
        uint64_t wanted_at = 0;  // the last frame
    };
    void draw_views(SceneTree& tree);
    void draw_view(View3D& view, ViewTarget& own, bool wanted);
    void draw_step(Camera3D& camera, ViewTarget& own, const Place& place);  // after the last one the picture is shown
    std::unordered_map<TextureId, std::unique_ptr<ViewTarget>> views;

    // --- the interface ---
    void draw_canvas(const CanvasList& list, IVec2 size);
    GLuint canvas_texture(TextureId id) const;
    std::unordered_map<TextureId, GpuTexture> canvas_textures;
    TextureId last_texture = 0;
    struct CanvasBuffers {
        GpuArray array;
        uint64_t revision = 0, drawn_at = 0;
    };
    std::unordered_map<const CanvasList*, CanvasBuffers> canvas_buffers;
    struct CanvasProgram {
        GLuint name = 0;
        GLint size = -1, parameters = -1;
    };
    std::array<CanvasProgram, 5> canvas_programs;  // by look; the last one without a texture
    const CanvasProgram& canvas_program(const CanvasBatch& batch);
};
