/*
 * Gives a building its collision from the models under its visual node: triangle shapes per mesh
 * part, or one box around all of them. Parts that stand before the player go into a second body on
 * the fading layer, the rest into the main one. Both are filled first and hung below the visual
 * node at the end.
 */
#include "base/log.h"
#include "base/time.h"
#include "engine/physics/static_body.h"
#include "engine/render/model_instance.h"
#include "game/buildings/building_part.h"
#include "game/common/free_front.h"
#include "game/common/placing.h"
#include "game/common/things.h"

// Below the model, so that it has its scale and turns with a door. "Posts" of stairs have none: who walks along a wall would
// bump into them.
void add_body(FarmBuilding& building) {
    const BuildingCollision kind = building.def().collision;
    if (kind == BuildingCollision::none || building.def().ladder) return;
    const Stopwatch watch;
    const Building& record = building.record();
    BodyLook look{.layer = LAYER_TILE,
                  .thing = cell_thing(ThingKind::building, building.slot_id(), record.cell_x, record.cell_y, record.place_uid)};
    auto body = std::make_unique<StaticBody>(look, nullptr, Transform{}, "BuildingCollision");
    // Changed between the two constructions, so that only the front body starts on the fading
    // layer.
    look.layer = LAYER_TILE_FADES;
    auto front = std::make_unique<StaticBody>(look, nullptr, Transform{}, "Front");
    Box3 box;
    bool fades = false;
    for (Node* child : building.visual()->children()) {
        const auto* instance = dynamic_cast<ModelInstance*>(child);
        if (!instance) continue;
        const Model& model = *instance->model();
        const Transform at = instance->transform();
        // One model that gives way is enough to move the whole main body to the fading layer
        // below.
        fades |= instance->settings().gives_way;
        box.add(transform_box(at.matrix(), model.bounds()));
        for (int part = 0; kind == BuildingCollision::mesh && part < static_cast<int>(model.parts.size()); ++part)
            if (const MeshPtr& mesh = model.parts[part].mesh; mesh && mesh->triangles() > 0 && !model.parts[part].name.starts_with("Posts"))
                if (ShapePtr shape = mesh_shape(*mesh))
                    (stands_before(model.parts[part]) ? front : body)->add_shape(std::move(shape), at * place_in_model(model, part));
    }
    // The box stays empty when the visual node has no models; then no shape is made.
    if (kind == BuildingCollision::box && !box.empty())
        if (ShapePtr shape = box_shape(box.size())) body->add_shape(std::move(shape), {.position = box.center()});
    if (fades) body->set_layer(LAYER_TILE_FADES);
    // Added only after the loop over children(), since a new child would change the list being
    // walked. A body without shapes is dropped.
    for (auto* made : {&body, &front})
        if ((*made)->body_count() > 0) building.visual()->add_child(std::move(*made));
    if (watch.ms() > 15) log_info("[Collision] building trimesh total %.1f ms", watch.ms());
}
