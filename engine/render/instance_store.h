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
#include "engine/scene/node3d.h"

class DrawWorld;

class InstanceStore : public Node3D {
public:
    explicit InstanceStore(MeshPtr mesh, std::vector<MeshPtr> coarser = {}, std::string name = {});
    explicit InstanceStore(const ModelPart& part) : InstanceStore(part.mesh, part.coarser, part.name) {}
    ~InstanceStore() override;

    const MeshPtr& mesh() const { return _mesh; }
    void set_material(const Material& material);      // instead of the mesh's own
    void clear_material();

    int count() const { return static_cast<int>(_places.size()); }
    void set_count(int count);                        // new ones stand at the origin, unscaled
    int add_place(const Transform& t, const Color& tint = {});
    void set_place(int index, const Transform& t);
    const Transform& place(int index) const { return _places[index]; }
    void set_tint(int index, const Color& tint);
    void show(int index, bool on);                    // hidden slots keep their number

    const DrawSettings& settings() const { return _settings; }
    void set_settings(const DrawSettings& settings);

protected:
    void entering() override;
    void left() override;
    void moved() override;
    void shown_changed() override;

private:
    friend class DrawWorld;
    void changed(int index);
    void refresh();

    MeshPtr _mesh;
    std::vector<MeshPtr> _coarser;
    std::unique_ptr<Material> _material;
    std::vector<Transform> _places;
    std::vector<Color> _tints;
    std::vector<bool> _hidden;
    DrawSettings _settings;
    DrawWorld* _draw = nullptr;
    int _store = -1, _place_index = -1;
};
