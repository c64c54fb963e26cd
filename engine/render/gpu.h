// What the renderer keeps on the GPU: geometry by its key, pictures by path or image.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/render/draw_world.h"
#include "engine/render/errands.h"
#include "engine/render/gl.h"
#include "engine/resources/load.h"

#include <array>
#include <string>
#include <unordered_map>

// No GPU: the processor draws.
bool drawn_in_software();
// Whether the ground has normals and stays sharp toward the horizon.
bool detailed_ground();

// In software, pictures of our own have the pixels of the window, where that is possible: one shader then serves both.
bool drawn_like_window();

// Corners, and the order in which triangles take them.
class GpuArray {
public:
    GpuArray() = default;
    GpuArray(const GpuArray&) = delete;
    ~GpuArray();
    explicit operator bool() const { return _array != 0; }
    void fill();  // binds all there is to it, made when first asked for
    void bind() const { glBindVertexArray(_array); }

private:
    GLuint _array = 0, _buffers[2] = {};
};

struct GpuMesh {
    GpuArray array;
    GLenum index_type = GL_UNSIGNED_SHORT;
    std::weak_ptr<const MeshData> source;
};

class GpuMeshes {
public:
    ~GpuMeshes();
    const GpuMesh& get(const MeshPtr& mesh);
    bool has(const MeshPtr& mesh) const { return _meshes.count(mesh->key) > 0; }
    // Sends the instances of a picture; later calls name them by number.
    void set_instances(const std::vector<InstanceData>& instances);
    void draw(const GpuMesh& mesh, uint32_t first_index, uint32_t index_count, uint32_t first_instance, uint32_t count);
    void tidy();  // lets go of what nobody holds any more, a few at a time

private:
    void point_at_instances(uint32_t first);  // of the array that is bound
    std::unordered_map<uint64_t, GpuMesh> _meshes;
    GLuint _instances = 0;
    size_t _room = 0;
    uint64_t _tidy_at = 0;
};

struct GpuTexture {
    GLuint name = 0;
    int width = 0, height = 0;
    bool alpha_only = false;
};

// Pictures named by path load in the background; until then they are plain white, or the mean of nothing.
class GpuTextures {
public:
    GpuTextures();
    ~GpuTextures();
    struct Sent;
    struct Wanted {
        std::string path;
        std::shared_ptr<const Image> image;
        Loading<Image> loading;
        GLuint name = 0;
        bool smooth = true, ready = false;
        uint8_t odd = 0;             // see ShaderUse
        std::shared_ptr<Sent> sent;  // while it is made elsewhere
        uint8_t looks = 0;
        bool awaited = false;  // here in a moment: whoever shows it waits for it
        bool on_its_way() const { return awaited && !ready; }
    };
    // What has loaded is there at once, unless whoever asks may wait.
    Wanted* get(const std::string& path, const std::shared_ptr<const Image>& image, bool smooth, bool may_wait = false);
    void upload_some(float most_ms);  // of those that have loaded meanwhile
    Errands* errands = nullptr;       // who does it, if anybody
    bool all_ready() const;
    GLuint white() const { return _white; }
    GLuint flat_normal() const { return _flat; }
    static GLuint upload(const Image& image, bool smooth, bool mipmaps);

private:
    static void take(Wanted& loaded, Errands* errands);
    static void show_sent(Wanted& one);
    std::unordered_map<std::string, std::unique_ptr<Wanted>> _by_path;
    std::unordered_map<const Image*, std::unique_ptr<Wanted>> _by_image;
    GLuint _white = 0, _flat = 0;
};

// The bound textures of a kind that surfaces read from, see also shadow_maps.h: software drivers make a shader of its own
// for each size that is a power of two or not, for each filter, and for having smaller sizes or none.
void shape_layer_stack(int side, int levels, size_t layers);
void shape_skin_table(int rows);

// Pictures of one size as one texture. They are read and made smaller in the background and sent one a frame; until
// the last has come each shows its plain colour.
class GpuStack {
public:
    struct Picture {
        std::string path;
        std::array<uint8_t, 4> plain;
        float depth = 0;
    };  // above 0: normals, so much steeper
    ~GpuStack();
    void begin(const std::vector<Picture>& pictures, Errands* errands);
    void bind(GLenum unit);
    bool complete() const { return _coming.empty(); }

private:
    using Levels = std::vector<std::vector<uint8_t>>;  // each half as large as the one before
    struct Coming {
        JobPtr job;
        std::shared_ptr<Levels> levels;
    };
    void go_on();
    void drop_next();
    Errands* _errands = nullptr;  // outlives this
    Errands::Over _errand;
    std::vector<Coming> _coming;
    size_t _sent = 0;
    int _looks = 0;
    std::shared_ptr<GLuint> _next;
    GLuint _shown = 0;
};

// The layers of the ground: colours at unit 5, and normals at unit 6 where there is time for them.
class GpuGround {
public:
    void bind(const std::shared_ptr<const GroundLayers>& layers, Errands* errands);
    bool over() const { return _of.expired(); }
    const Vec4* scales() const { return _scales; }  // repeats a metre, four layers each

private:
    std::weak_ptr<const GroundLayers> _of;
    GpuStack _colors, _normals;
    uint32_t _revision = 0;
    Vec4 _scales[GroundLayers::MOST / 4];
};
