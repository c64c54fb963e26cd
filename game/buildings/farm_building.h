// FarmBuilding: one placed building of a plot, as its record says: its model, its looks and the parts that make it do
// something (building_part.h). It decides nothing that costs or earns. The plot's interior makes it, puts it in its
// place and takes it away.
//
// Its ThingRef names the plot, the anchor cell and the place_uid, so that whoever aims at it finds its record.
#pragma once

#include "engine/scene/node3d.h"
#include "game/buildings/standing.h"

// The model with its extra parts, fitted to its cells and turned; nullptr, with a line in the log, when there is none.
std::unique_ptr<Node3D> building_visual(const BuildingDef& def);

class FarmBuilding : public Node3D {
public:
    FarmBuilding(int slot_id, const Building& record, const Standing& stands);

    const Building& record() const { return _record; }
    const BuildingDef& def() const { return BuildingCatalog::def(_record.building_id); }
    int slot_id() const { return _slot_id; }
    Node3D* visual() const { return _visual; }  // nullptr when its model is missing; parts always have one
    Box3 model_bounds() const;                  // in the visual's own space, before it is scaled

    // Takes over a record that leaves place and form as they are: a lamp switched, a door opened, a pot lit. False
    // when the building has to be built anew.
    bool follow(const Building& now);
    float taller() const { return _taller; }  // see Standing

    // Whether build() would have to wait for a file; asking starts the loading.
    static bool models_loaded(Id building_id);

private:
    int _slot_id;
    Building _record;
    float _taller;
    Node3D* _visual = nullptr;
};
