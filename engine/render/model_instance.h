// ModelInstance: a Model standing in the world. Parts can be hidden, moved and given other materials; the
// Model itself is shared and never changes. Costs nothing per frame while it stands still.
//
//   auto* barn = add<ModelInstance>(load_model("assets/models/buildings/barn.glb"));
//   barn->set_position({10, 6, 4});
//   barn->show_part(barn->part("Hay"), false);
//   barn->set_part_transform(barn->part("Door"), swung_open);
//
// The material in effect on a surface is the part's whole override, else that surface's override, else the
// mesh's own. A tint multiplies all of them and needs no copy of a material: prefer it for wear and highlights.
#pragma once

#include "engine/models/model.h"
#include "engine/render/draw_settings.h"
#include "engine/render/drawn3d.h"

#include <span>

struct SharedMaterial;

class ModelInstance : public Drawn3D {
public:
    static constexpr int ALL = -1;

    explicit ModelInstance(ModelPtr model = nullptr, std::string name = {});

    const ModelPtr& model() const { return _model; }
    void set_model(ModelPtr model);  // forgets what was set for the old one's parts
    int part(std::string_view name) const { return _model ? _model->find(name) : -1; }
    int part_count() const { return static_cast<int>(_parts.size()); }

    // An unknown part (-1) means all of them, except where noted.
    void show_part(int part, bool on);
    bool part_shown(int part) const;
    void set_part_transform(int part, const Transform& t);  // relative to its parent part; needs a known part
    Transform part_transform(int part) const;
    Mat4 part_matrix(int part) const;  // from the part to this node

    void set_override(int part, const Material& material);  // the whole mesh
    void set_surface_override(int part, int surface, const Material& material);
    void clear_whole_override(int part);                        // its surfaces' own are seen again
    void clear_overrides(int part = ALL);                       // both kinds
    const Material& material(int part, int surface = 0) const;  // the one in effect
    const Material* whole_override(int part) const;             // nullptr: none
    void set_tint(const Color& tint, int part = ALL);           // components up to 4; alpha below 1 makes it see-through
    // Opacity of everything, 0..1, for fading in and out.
    void set_opacity(float opacity);

    const DrawSettings& settings(int part = 0) const;
    void set_settings(const DrawSettings& settings, int part = ALL);
    // What gives way does so together with a node above it, of which this is the box.
    void give_way_with(const Node3D& whole, const Box3& box);

    // Skinned parts are drawn with these: one matrix for each bone of the skin, from the mesh's space at rest
    // to this node's space. Without them a figure stands in its rest pose. The span is copied.
    void set_skin_matrices(int skin, std::span<const Mat4> matrices);

    Box3 bounds() const;  // of what is shown, in this node's space
    Box3 world_bounds() const { return transform_box(world_matrix(), bounds()); }

private:
    struct Part {
        Transform transform;
        std::shared_ptr<const SharedMaterial> whole;
        std::vector<std::shared_ptr<const SharedMaterial>> surfaces;
        Color tint;
        DrawSettings settings;
        int row = -1;
        bool shown = true, mirrored = false;
    };
    void make_rows() override;
    void drop_rows() override;
    void place_rows() override;
    template <class Work> void for_parts(int part, Work&& work);

    ModelPtr _model;
    std::vector<Part> _parts;
    std::vector<std::vector<Mat4>> _skins;  // kept for when the node enters a world
    std::vector<int> _skin_rows;
    float _opacity = 1;
    const Node3D* _whole = nullptr;
    Box3 _whole_box;
};

// One mesh made in code, with its own material or one given here.
class MeshInstance : public ModelInstance {
public:
    explicit MeshInstance(MeshPtr mesh = nullptr, std::string name = {});
    MeshInstance(MeshData mesh, const Material& material, std::string name = {});
    void set_mesh(MeshPtr mesh);
    void set_material(const Material& material) { set_override(0, material); }
};

// A Model of one part, for whatever takes a ModelPtr.
ModelPtr model_of(MeshPtr mesh, std::string part_name = "Mesh");
