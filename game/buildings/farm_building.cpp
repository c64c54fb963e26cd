#include "game/buildings/farm_building.h"

#include "base/log.h"
#include "base/time.h"
#include "engine/physics/static_body.h"
#include "engine/render/model_instance.h"
#include "engine/resources/load.h"
#include "game/buildings/building_looks.h"
#include "game/common/placing.h"
#include "game/common/things.h"

FarmBuilding::FarmBuilding(int slot_id, const Building& record, const Standing& stands)
    : Node3D(std::string(record.building_id.text())), _slot_id(slot_id), _record(record) {
    set_position(stands.position);
    set_yaw(stands.yaw);
    auto visual = building_visual(def());
    if (!visual) return;
    _visual = add_child(std::move(visual));
    dress_building(*_visual, record, stands.story);
    add_body();
    if (def().pet_den) join(id("pet_den"));
}

bool FarmBuilding::models_loaded(Id building_id) {
    const BuildingDef& def = BuildingCatalog::def(building_id);
    bool all = true;
    for (const std::string_view path : {def.model, def.extra_model}) all = (path.empty() || loaded<Model>(std::string(path))) && all;
    return all;
}

std::unique_ptr<Node3D> building_visual(const BuildingDef& def) {
    if (def.model.empty() || load<Model>(std::string(def.model))->stand_in) {
        log_warning("[FarmBuilding] Modelo no encontrado: %s", def.id.text);
        return nullptr;
    }
    auto visual = std::make_unique<Node3D>("Visual");
    Box3 bounds;
    for (const std::string_view path : {def.model, def.extra_model}) {
        if (path.empty()) continue;
        const ModelPtr model = load<Model>(std::string(path));
        if (model->stand_in) continue;
        visual->add<ModelInstance>(model);
        bounds.add(model->bounds());
    }
    const Vec3 scale = bounds.empty() ? def.scale : BuildingCatalog::model_scale_for_aabb(def, bounds.size());
    visual->set_scale(scale);
    visual->set_position(bounds.empty() ? def.model_offset : BuildingCatalog::visual_model_offset(def, bounds, scale));
    visual->set_yaw(radians(def.model_yaw_deg));
    return visual;
}

// Below the model, so that it has its scale and turns with a door.
void FarmBuilding::add_body() {
    const BuildingCollision kind = def().collision;
    if (kind == BuildingCollision::none || def().ladder) return;
    const Stopwatch watch;
    auto body = std::make_unique<StaticBody>(
        BodyLook{.layer = LAYER_TILE, .thing = cell_thing(ThingKind::building, _slot_id, _record.cell_x, _record.cell_y, _record.place_uid)}, nullptr, Transform{}, "BuildingCollision");
    Box3 box;
    for (Node* child : _visual->children()) {
        const auto* instance = dynamic_cast<ModelInstance*>(child);
        if (!instance) continue;
        const Model& model = *instance->model();
        box.add(model.bounds());
        for (int part = 0; kind == BuildingCollision::mesh && part < static_cast<int>(model.parts.size()); ++part)
            if (const MeshPtr& mesh = model.parts[part].mesh; mesh && mesh->triangles() > 0)
                if (ShapePtr shape = mesh_shape(*mesh)) body->add_shape(std::move(shape), place_in_model(model, part));
    }
    if (kind == BuildingCollision::box && !box.empty())
        if (ShapePtr shape = box_shape(box.size())) body->add_shape(std::move(shape), {.position = box.center()});
    if (body->body_count() > 0) _visual->add_child(std::move(body));
    if (watch.ms() > 15) log_info("[Collision] building trimesh total %.1f ms", watch.ms());
}

bool FarmBuilding::follow(const Building& now) {
    const auto form = [](const Building& b) {
        return std::tie(b.building_id, b.cell_x, b.cell_y, b.rotation, b.place_uid, b.pos_x, b.pos_y, b.pos_z, b.rot_y, b.durability, b.paint_id);
    };
    if (form(now) != form(_record)) return false;
    _record = now;
    return true;
}
