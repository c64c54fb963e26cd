// DrawWorld: all that is drawn of a World3D, as flat rows that a picture is planned from. Nodes keep their rows
// here; features never use it. A row is one mesh at one place, with its detail levels.
#pragma once

#include "base/color.h"
#include "engine/render/draw_settings.h"
#include "engine/render/drawn3d.h"
#include "engine/render/ground.h"
#include "engine/render/material_table.h"

#include <span>
#include <unordered_map>
#include <vector>

constexpr float FIGURE_SHARE = 2.2f;  // people look at people: they may have more triangles than houses

class Environment;
class Light3D;

// What one instance gives the GPU: the upper three rows of its matrix, its tint, its place among the skins.
struct InstanceData {
    Vec4 rows[3];
    uint64_t tint;   // four half floats
    float skin = 0;  // first matrix in the picture's table
    float turn = 0;  // of what faces the camera
};
static_assert(sizeof(InstanceData) == 64);

class DrawWorld {
public:
    explicit DrawWorld(World3D& world) : _world(world) {}

    // --- what can be drawn in one call ---
    struct Kind {
        MeshPtr mesh;
        MaterialPtr material;
        uint32_t first_index = 0, index_count = 0;
        uint64_t order = 0;
        size_t hash = 0;
        int uses = 0;
        bool blended = false, skinned = false, receives_shadow = true, casts_shadow = true;
        bool ground = false;  // lies behind all else and costs the most a pixel
        bool water = false;   // see-through, and yet it hides the lower part of what fades in it
    };
    // --- a mesh with its detail levels and materials ---
    struct Level {
        std::vector<uint32_t> kinds;
        uint32_t triangles = 0;
        float up_to_px = INFINITY;  // see MeshData
    };
    struct Shape {
        std::vector<Level> levels;
        uint8_t levels_for(float pixels) const {
            size_t count = levels.size();
            while (count > 1 && pixels > levels[count - 1].up_to_px) --count;
            return static_cast<uint8_t>(count);
        }
        Vec3 center{0};                       // of its box
        Box3 before;                          // gives way when this stands before what is looked at
        const Node3D* before_from = nullptr;  // the node from which that box is seen; nullptr: the mesh itself
        float radius = 0;
        bool round = false;    // fills that box as a crown does, not up to its corners
        bool slender = false;  // several parts and yet no wider than a person
        bool skinned = false, blended = false;
        int uses = 0;
        std::vector<uint64_t> key;
        size_t hash = 0;
    };
    struct Look {
        MeshPtr mesh;
        std::span<const MeshPtr> coarser;
        MaterialPtr whole;
        std::span<const MaterialPtr> surfaces;
        bool skinned = false;
        Box3 gives_way_with{};               // where this box does, seen from the mesh; empty: its own
        const Node3D* whole_node = nullptr;  // seen from this node, which outlives the row: a wheel turns, its vehicle's box does not
    };

    int add_row(const Look& look, const DrawSettings& settings);
    void remove_row(int row);
    // A radius below 0 hides the row.
    void place_row(int row, const Mat4& matrix, uint64_t tint, bool shown);
    void set_row_skin(int row, int skin);
    void set_row_turn(int row, float radians) { _instances[row].turn = radians; }  // of what faces the camera

    int add_skin(size_t matrices);
    void set_skin(int skin, std::span<const Mat4> matrices);
    void remove_skin(int skin);

    // Brings the rows of nodes that changed up to date. Called before planning.
    void refresh();

    const std::vector<Vec4>& spheres() const { return _spheres; }  // centre, radius
    struct RowInfo {
        uint32_t shape, settings;
    };
    const std::vector<RowInfo>& infos() const { return _infos; }
    const std::vector<InstanceData>& instances() const { return _instances; }
    const std::vector<Shape>& shapes() const { return _shapes; }
    const std::vector<Kind>& kinds() const { return _kinds; }
    const std::vector<DrawSettings>& settings() const { return _settings; }
    const std::vector<uint32_t>& sorted_kinds();  // opaque ones, in the order to draw them
    struct SkinRange {
        uint32_t first = 0, count = 0;
    };
    const SkinRange& skin(int index) const { return _skins[index]; }
    const std::vector<Vec4>& skin_rows() const { return _skin_rows; }  // three a matrix
    int row_count() const { return static_cast<int>(_spheres.size() - _free_rows.size()); }

    World3D& world() const { return _world; }
    std::vector<Light3D*> lights;
    std::vector<Environment*> environments;  // the last one counts
    std::shared_ptr<const GroundLayers> ground;
    // Where pictures of this world were taken from lately: what is near them must be there.
    struct Eye {
        Vec3 position;
        float far_m;
        int64_t at_ms;
    };
    std::vector<Eye> eyes;
    void seen_from(const Vec3& eye, float far_m);

private:
    friend class Drawn3D;
    void due(Drawn3D* node, Drawn3D::Due what);
    void forget(Drawn3D* node);
    uint32_t kind_of(const MeshPtr& mesh, const Surface3D& surface, const MaterialPtr& material, bool skinned, bool receives, bool casts);
    void drop_kind(uint32_t kind);
    uint32_t shape_of(const Look& look, const DrawSettings& settings);
    void drop_shape(uint32_t shape);
    uint32_t settings_of(const DrawSettings& settings);

    World3D& _world;
    std::vector<Vec4> _spheres;
    std::vector<RowInfo> _infos;
    std::vector<InstanceData> _instances;
    std::vector<int> _free_rows;
    std::vector<Shape> _shapes;
    std::vector<uint32_t> _free_shapes;
    std::unordered_multimap<size_t, uint32_t> _shape_by_key;
    std::vector<Kind> _kinds;
    std::vector<uint32_t> _free_kinds, _sorted;
    std::unordered_multimap<size_t, uint32_t> _kind_by_key;
    std::vector<DrawSettings> _settings;
    std::vector<SkinRange> _skins;
    std::vector<int> _free_skins;
    std::vector<Vec4> _skin_rows;
    std::unordered_multimap<uint32_t, uint32_t> _free_skin_rows;  // by count: where
    std::vector<Drawn3D*> _due;
    bool _kinds_changed = true;
};

uint64_t pack_tint(const Color& color);
