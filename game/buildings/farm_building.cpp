/*
 * Builds the node tree of one placed building: the models are loaded and fitted, dressed in their
 * looks, and then each maker in PARTS adds what the building needs. Later records arrive through
 * follow(), which either hands them on to the parts or refuses, so that the building can be made
 * anew. The parts read the record and the visual from the building they belong to.
 */
#include "game/buildings/farm_building.h"

#include "base/log.h"
#include "engine/render/model_instance.h"
#include "engine/resources/load.h"
#include "game/buildings/building_looks.h"
#include "game/buildings/building_part.h"
#include "game/buildings/windmill_cap.h"
#include "game/common/free_front.h"

// The order matters: PlotDoor looks for the child "BuildingCollision" of the visual when it is
// constructed, so the body has to exist before add_door runs.
constexpr void (*PARTS[])(FarmBuilding&) = {add_body,  add_ladder, add_door,     add_den,       add_seat,       add_sails,
                                            add_rings, add_lamps,  add_pot_fire, add_fire_glow, add_craft_sign, add_waterfall};

FarmBuilding::FarmBuilding(int slot_id, const Building& record, const Standing& stands)
    : Node3D(std::string(record.building_id.text())), _slot_id(slot_id), _record(record), _taller(stands.taller) {
    set_position(stands.position);
    set_yaw(stands.yaw);
    auto visual = building_visual(def());
    // Without a model no maker runs, which is why parts may use visual() unchecked.
    if (!visual) return;
    _visual = add_child(std::move(visual));
    // Only the height is stretched, on top of the fitted scale: a fitted (2, 2, 2) with a _taller
    // of 1.5 becomes (2, 3, 2).
    _visual->set_scale(_visual->scale() * Vec3(1, _taller, 1));
    dress_building(*_visual, record, stands.story);
    for (const auto add_part : PARTS) add_part(*this);
}

// Compares whatever decides place and shape, durability and paint included. On a difference it
// returns false and keeps the old record, so nothing is half taken over.
bool FarmBuilding::follow(const Building& now) {
    const auto form = [](const Building& b) {
        return std::tie(b.building_id, b.cell_x, b.cell_y, b.rotation, b.place_uid, b.pos_x, b.pos_y, b.pos_z, b.rot_y, b.durability,
                        b.paint_id);
    };
    if (form(now) != form(_record)) return false;
    _record = now;
    for (Node* child : children())
        if (auto* part = dynamic_cast<BuildingPart*>(child)) part->follow(now);
    return true;
}

// Needs a visual. Each model's box is carried through its own transform only, so callers have to
// apply the visual's scale themselves, as add_ladder does.
Box3 FarmBuilding::model_bounds() const {
    Box3 bounds;
    for (Node* child : _visual->children())
        if (const auto* model = dynamic_cast<ModelInstance*>(child))
            bounds.add(transform_box(model->transform().matrix(), model->bounds()));
    return bounds;
}

bool FarmBuilding::models_loaded(Id building_id) {
    const BuildingDef& def = BuildingCatalog::def(building_id);
    bool all = true;
    // loaded() stands before "&& all" so that the second path is asked for, and its loading
    // started, even when the first is not there yet.
    for (const std::string_view path : {def.model, def.extra_model}) all = (path.empty() || loaded<Model>(std::string(path))) && all;
    return all;
}

// Lamps, arches and garden trees let the player shine through, and so do mill and greenhouse, through which one walks, and
// the power station, between whose machines no view finds room. The camera itself keeps out of houses.
static bool gives_way(const BuildingDef& def, const Vec3& size) {
    if (def.role == BuildingRole::production || def.role == BuildingRole::generator) return true;
    const bool free_standing = def.role == BuildingRole::decor || def.role == BuildingRole::plant || def.role == BuildingRole::light;
    // Measured after scaling: a lamp 3 m high and 0.5 m wide gives way, a bush 1.5 m high does
    // not.
    return free_standing && size.y > 1.8f && std::max(size.x, size.z) < 7;
}

std::unique_ptr<Node3D> building_visual(const BuildingDef& def) {
    if (def.model.empty() || load<Model>(std::string(def.model))->stand_in) {
        log_warning("[FarmBuilding] Modelo no encontrado: %s", def.id.text);
        return nullptr;
    }
    auto visual = std::make_unique<Node3D>("Visual");
    // bounds takes in each part and sets the scale; walls leaves out the windmill's cap and sets
    // the offset.
    Box3 bounds, walls;  // a mill stands in the middle of its place, wherever its sails point
    for (const std::string_view path : {def.model, def.extra_model}) {
        if (path.empty()) continue;
        const ModelPtr model = load<Model>(std::string(path));
        // A missing extra model is skipped here; only a missing main model gives up the whole
        // visual.
        if (model->stand_in) continue;
        auto* part = visual->add<ModelInstance>(model);
        let_front_give_way(*part);
        if (WindmillCap::is_cap_path(path)) {
            part->set_name("WindmillCap");
            part->set_transform(WindmillCap::place());
        }
        // Must follow the placing of the cap, as the box is taken through the part's transform.
        const Box3 around = transform_box(part->transform().matrix(), model->bounds());
        bounds.add(around);
        if (!WindmillCap::is_cap_path(path)) walls.add(around);
    }
    const Vec3 scale = bounds.empty() ? def.scale : BuildingCatalog::model_scale_for_aabb(def, bounds.size());
    visual->set_scale(scale);
    visual->set_position(bounds.empty() ? def.model_offset : BuildingCatalog::visual_model_offset(def, walls, scale));
    visual->set_yaw(radians(def.model_yaw_deg));
    if (!bounds.empty() && gives_way(def, bounds.size() * scale))
        for (Node* child : visual->children())
            if (auto* part = dynamic_cast<ModelInstance*>(child)) {
                // The settings are copied, changed and put back, so that what let_front_give_way()
                // set is kept.
                DrawSettings how = part->settings();
                how.gives_way = true;
                part->set_settings(how);
            }
    return visual;
}
