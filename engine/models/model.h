// Model: what a .glb file holds, as plain data: parts with their meshes, a skeleton, clips. No GPU, no window.
// Shared and never changed after loading; the same path gives the same Model. Geometry made in code is a
// MeshData too. The renderer uploads a MeshData when it is first drawn.
#pragma once

#include "base/color.h"
#include "base/id.h"
#include "base/math.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct Image {
    int width = 0, height = 0;
    std::vector<uint8_t> rgba;
};

enum class Blend : uint8_t { opaque, cut_out, blended, additive };

// How a surface looks. A value: copied before it is changed. Textures are named by path (packaged data) or held.
struct Material {
    std::string name;
    Color color{1, 1, 1, 1};             // components above 1 brighten
    std::string texture, normal_map;     // paths; "" for none
    std::string second_texture;          // for named looks that mix two
    std::shared_ptr<const Image> image;  // a texture embedded in the model or made in code; wins over the path
    float normal_strength = 1, metallic = 0, roughness = 0.9f, specular = 0.5f;
    Color emission{0, 0, 0, 0};
    float emission_energy = 1;
    float back_light = 0;  // light that shines through leaves
    Blend blend = Blend::opaque;
    float cut = 0.5f;
    Vec2 texture_scale{1, 1};
    bool unlit = false, both_sides = false, depth_test = true, depth_write = true, fog = true;
    bool vertex_color = true, smooth_texture = true;
    bool faces_camera = false;                    // the mesh lies in the picture's plane, turned about the node's place
    bool three_sided = false;                     // the texture is laid on from three sides, as the thing stands
    float three_sided_scale = 0.4f;               // repeats a metre of the world, whatever the thing is scaled by
    bool grain = false;                           // brush strokes over the colours, where a GPU draws and no texture is given
    int priority = 0;                             // higher ones are drawn later, among opaque things too
    Id shader;                                    // one of the renderer's named looks ("paint_stamp"); none: the ordinary one
    std::vector<std::pair<Id, Vec4>> parameters;  // of that look

    bool operator==(const Material&) const = default;
};

struct Surface3D {
    uint32_t first_index = 0, index_count = 0;
    int material = -1;  // of the model's list; -1: plain white
};

// Every array is empty or as long as positions. Triangles wind counter-clockwise seen from outside.
struct MeshData {
    std::vector<Vec3> positions, normals;
    std::vector<Vec2> uvs;
    std::vector<uint32_t> colors;  // 0xAABBGGRR as a screen shows them; alpha is a mask for tints, not opacity:
                                   // 255 on a figure's skin and on all of ordinary things
    std::vector<uint32_t> joints;  // four bytes: places in the skin's list of bones
    std::vector<Vec4> weights;
    std::vector<uint32_t> indices;
    std::vector<Surface3D> surfaces;
    std::vector<Material> materials;  // of this mesh; Surface3D::material points here
    Box3 bounds;
    uint64_t key = 0;           // its own for each geometry; the renderer's cache goes by it
    float up_to_px = INFINITY;  // a rough form is good enough for things that are so large on the screen, not for larger ones

    void finish();  // normals if missing, bounds, a fresh key: call once after building in code
    int triangles() const { return static_cast<int>(indices.size() / 3); }
};
using MeshPtr = std::shared_ptr<const MeshData>;

struct Bone {
    std::string name;
    int parent = -1;  // always before its children
    Transform rest;
};
struct Skeleton {
    std::vector<Bone> bones;
    int find(std::string_view name) const;  // -1
};
struct Skin {
    std::vector<int> bones;     // of the skeleton
    std::vector<Mat4> to_bone;  // from the mesh's space to the bone's, at rest
};

struct ModelPart {
    std::string name;
    int parent = -1;
    Transform transform;
    MeshPtr mesh;                  // may be none
    std::vector<MeshPtr> coarser;  // detail levels 1, 2, from parts named "<name>_LOD1" ...; 9 is in place of far_form()
    int skin = -1;
    int bone = -1;  // hangs on this bone
};

struct BoneTrack {
    int bone = -1;
    std::vector<float> position_times, rotation_times, scale_times;
    std::vector<Vec3> positions, scales;
    std::vector<Quat> rotations;  // neighbours take the shorter way
};
struct Clip {
    std::string name;
    float length = 0;
    std::vector<BoneTrack> tracks;
};

struct Model {
    std::string path;
    std::vector<ModelPart> parts;
    Skeleton skeleton;
    std::vector<Skin> skins;
    std::vector<std::shared_ptr<const Clip>> clips;
    bool stand_in = false;  // the file was missing or damaged

    int find(std::string_view part_name) const;  // -1
    // The box around every mesh, through all transforms up to the model's root.
    Box3 bounds() const;
    const ModelPart* largest_part() const;  // the mesh with the most vertices
};
using ModelPtr = std::shared_ptr<const Model>;

// Reads a .glb: plain, quantised, packed by meshoptimizer. Bad files give an error text, never a crash.
struct ModelResult {
    std::shared_ptr<Model> model;
    std::string error;
};
ModelResult read_glb(std::string_view bytes, const std::string& path);
// Up to two simpler forms of a mesh above 300 triangles; read_glb adds them to what a file brings.
std::vector<MeshPtr> coarser_levels(const MeshData& mesh);
// A third of the triangles, for what is no larger than that on the screen; none when it can't be had.
MeshPtr far_form(const MeshData& mesh, float up_to_px);
// PNG and JPEG; nullptr and a text for what is damaged.
std::shared_ptr<Image> read_image(std::string_view bytes, std::string& error);
std::string png_bytes(const Image& image);
std::string jpg_bytes(const Image& image, int quality);  // 1 to 100

// Shapes made in code, one winding for all, centred on the origin unless told otherwise.
MeshData box_mesh(const Vec3& size);
MeshData plane_mesh(float width_x, float depth_z, int steps_x = 1, int steps_z = 1);
MeshData sphere_mesh(float radius, int segments = 16, int rings = 8);
MeshData cylinder_mesh(float bottom_radius, float top_radius, float height, int segments = 16);
MeshData capsule_mesh(float radius, float height, int segments = 12, int rings = 4);
MeshData quad_mesh(float width, float height);  // upright, seen from +z
const MeshPtr& metre_quad();                    // one for all who draw cards: a metre wide and high
