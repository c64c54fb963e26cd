/*
 * Sets up the buildings of one plot in two ways: simple plants become copies that are drawn
 * together, all else becomes a FarmBuilding node, with bare earth around it where its role asks
 * for that. stand() serves new rows and changed ones alike: it first lets a standing node follow
 * the change, and otherwise clears what the key had and builds anew. _standing holds the node and
 * the copies of each key, and take_away() gives them back from there.
 */
#include "game/plots/placed_buildings.h"

#include "engine/resources/load.h"
#include "engine/scene/scene_tree.h"
#include "game/buildings/building_looks.h"
#include "game/common/placing.h"
#include "game/plots/bare_earth.h"
#include "game/plots/step_aside.h"
#include "game/world/town_lights.h"

namespace {

// Whatever needs nothing that a node offers.
bool is_row(const Building& building) {
    const BuildingDef& def = BuildingCatalog::def(building.building_id);
    // A plant that is damaged, say at 99, or painted needs a node of its own. When its row changes
    // that way, stand() swaps the copy for a node, and back again later.
    return is_plant_decor(building.building_id) && def.role == BuildingRole::plant && def.collision == BuildingCollision::none &&
        building.durability >= 100 && !building.paint_id && def.extra_model.empty() && !def.interactive_door &&
        def.craft_station == CraftStation::none;
}

// Around stables, stores and houses no grass grows.
bool treads_grass(const Building& building) {
    switch (BuildingCatalog::def(building.building_id).role) {
    case BuildingRole::warehouse:
    case BuildingRole::silo:
    case BuildingRole::animal_pen:
    case BuildingRole::production:
    case BuildingRole::house:
    case BuildingRole::generator: return true;
    default: return false;
    }
}

// Somebody is at home: windows glow by night as those of the town. Lamps have a switch.
void light_windows(const FarmBuilding& building) {
    if (building.def().role == BuildingRole::light) return;
    auto* lights = building.tree() ? building.tree()->first<TownLights>(id("night_lights")) : nullptr;
    if (!lights || !building.visual()) return;
    for (Node* child : building.visual()->children())
        if (auto* model = dynamic_cast<ModelInstance*>(child)) lights->add_model(*model);
}

// The model with materials for drawing it by the hundred.
ModelPtr plant_model(const BuildingDef& def) {
    // The loaded model is shared, and copying it copies only the pointers to its meshes. So each
    // mesh is copied too before its materials change, or other users of the model would change
    // with it.
    auto model = std::make_shared<Model>(*load<Model>(std::string(def.model)));
    const auto dressed = [&](MeshPtr& mesh) {
        auto own = std::make_shared<MeshData>(*mesh);
        for (Material& look : own->materials) look = plant_look(def.id, look);
        mesh = std::move(own);
    };
    for (ModelPart& part : model->parts) {
        if (part.mesh) dressed(part.mesh);
        // The coarser meshes get the same materials, or the plant would change its look with the
        // distance.
        for (MeshPtr& mesh : part.coarser) dressed(mesh);
    }
    return model;
}

}  // namespace

PlacedBuildings::PlacedBuildings(int slot_id, Node3D& under, Copies& copies)
    : ThingsOf(&Property::buildings, &HeldPlot::buildings), _slot_id(slot_id), _under(under), _copies(copies) {}

FarmBuilding* PlacedBuildings::find(uint64_t key) const {
    const auto found = _standing.find(key);
    return found == _standing.end() ? nullptr : found->second.node;
}

void PlacedBuildings::stand(const HeldPlot& plot, const Building& building, uint64_t key) {
    Stands& stands = _standing[key];
    const Standing at = where_it_stands(building, plot.record.buildings, plot.record.tiles);
    // Returning here also keeps the bare earth as it lies and passes over the ladders below.
    if (stands.node && stands.node->taller() == at.taller && stands.node->follow(building)) return;
    if (stands.node) stands.node->free();
    _copies.take(stands.plant);
    _copies.take(stands.earth);
    if (is_row(building)) {
        // Replaces the whole entry, so that no pointer to a freed node is left for find() to
        // return.
        stands = {nullptr, put_plant(building, at), {}};
    } else {
        stands.node = _under.add<FarmBuilding>(_slot_id, building, at);
        light_windows(*stands.node);
        if (const Node3D* visual = stands.node->visual(); visual && treads_grass(building)) {
            // The model's bounds are carried through the transforms of the visual and the node.
            // The earth is then 1.8 m larger each way than the box: 4 by 6 m becomes 5.8 by 7.8 m.
            const Box3 box = transform_box((stands.node->transform() * visual->transform()).matrix(), stands.node->model_bounds());
            stands.earth = lay_bare_earth(_copies, box.center(), Vec2(box.size().x, box.size().z) + 1.8f);
        }
        step_aside_from(*stands.node);
    }
    // Only ladders that stand already are gone through again; one still to be built is placed with
    // the floor in the record anyway.
    if (!BuildingCatalog::is_diy_floor(building.building_id)) return;
    for (const Building& ladder : plot.record.buildings)  // it may reach up to the new floor
        if (BuildingCatalog::def(ladder.building_id).ladder && find(row_key(ladder))) stand(plot, ladder, row_key(ladder));
}

Copy PlacedBuildings::put_plant(const Building& building, const Standing& at) {
    const BuildingDef& def = BuildingCatalog::def(building.building_id);
    const uint64_t look = building.building_id.hash | 1ull << 62;
    Copies::Group* group = _copies.find(look);
    if (!group) group = &_copies.add(look, plant_model(def), nullptr, false);
    const Box3& bounds = Copies::bounds(*group);
    const Vec3 scale = BuildingCatalog::model_scale_for_aabb(def, bounds.size());
    // give_way() applies to the whole group. That fits, because scale follows from the definition
    // and the bounds, which all plants of one look share.
    if (bounds.size().y * scale.y > 1.8f) Copies::give_way(*group);
    const Transform fitted{BuildingCatalog::visual_model_offset(def, bounds, scale), from_yaw(radians(def.model_yaw_deg)), scale};
    // Works from right to left: the model is first fitted by its definition, then turned and moved
    // to where the row stands.
    return _copies.put(*group, Transform{at.position, from_yaw(at.yaw)} * fitted);
}

void PlacedBuildings::take_away(uint64_t key) {
    const auto found = _standing.find(key);
    // A key under which nothing stands is passed over; otherwise node and copies go before the
    // entry that holds them.
    if (found == _standing.end()) return;
    if (found->second.node) found->second.node->free();
    _copies.take(found->second.plant);
    _copies.take(found->second.earth);
    _standing.erase(found);
}
