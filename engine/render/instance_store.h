// InstanceStore: one mesh with at most one material override at many places: soil beds, crops, tufts, fences.
// Instance i is the i-th that was added. Each is culled and given its detail level alone, so a store may spread
// over a whole farm. Places are relative to this node.
//
//   auto* wheat = add<InstanceStore>(*model->largest_part());
//   wheat->set_count(784);
//   for (...) wheat->set_place(i, {.position = cell_center, .rotation = from_yaw(turn)});
#pragma once

#include "engine/models/model.h"
#include "engine/render/draw_settings.h"
#include "engine/render/drawn3d.h"

struct SharedMaterial;

class InstanceStore : public Drawn3D {
public:
    explicit InstanceStore(MeshPtr mesh, std::vector<MeshPtr> coarser = {}, std::string name = {});
    explicit InstanceStore(const ModelPart& part) : InstanceStore(part.mesh, part.coarser, part.name) {}

    const MeshPtr& mesh() const { return _mesh; }
    void set_material(const Material& material);  // instead of the mesh's own

    int count() const { return static_cast<int>(_places.size()); }
    void set_count(int count);  // new ones stand at the origin, unscaled
    int add_place(const Transform& t, const Color& tint = {});
    void expect(int count);  // so many will be added: takes no more room than these need
    void set_place(int index, const Transform& t);
    const Transform& place(int index) const { return _places[index]; }
    void set_tint(int index, const Color& tint);
    void show(int index, bool on);  // hidden slots keep their number

    const DrawSettings& settings() const { return _settings; }
    void set_settings(const DrawSettings& settings);

private:
    void make_rows() override;
    void drop_rows() override;
    void place_rows() override;
    void place_row(int index);

    MeshPtr _mesh;
    std::vector<MeshPtr> _coarser;
    std::shared_ptr<const SharedMaterial> _material;
    std::vector<Transform> _places;
    std::vector<uint64_t> _tints;  // see pack_tint
    std::vector<bool> _hidden;
    std::vector<int> _rows;
    DrawSettings _settings;
};
