#include "game/buildings/farm_building.h"

#include "base/log.h"
#include "base/time.h"
#include "engine/physics/static_body.h"
#include "engine/render/model_instance.h"
#include "engine/resources/load.h"
#include "game/buildings/building_looks.h"
#include "game/buildings/windmill_cap.h"
#include "game/common/placing.h"
#include "game/common/session_service.h"
#include "game/common/things.h"
#include "game/effects/checkpoint_marker.h"
#include "game/effects/ladder_zone.h"

// Radii of the rings where one stands, looks through the stock, parks.
constexpr float WALK_RING = PBC::CELL_SIZE * 0.18f, LOOK_RING = PBC::CELL_SIZE * 0.16f, PARK_RING = PBC::CELL_SIZE * 0.32f;

FarmBuilding::FarmBuilding(int slot_id, const Building& record, const Standing& stands)
    : Node3D(std::string(record.building_id.text())), _slot_id(slot_id), _record(record) {
    set_position(stands.position);
    set_yaw(stands.yaw);
    auto visual = building_visual(def());
    if (!visual) return;
    _visual = add_child(std::move(visual));
    dress_building(*_visual, record, stands.story);
    if (def().ladder) add_ladder();
    else add_body();
    if (def().pet_den) join(id("pet_den"));
    refresh_state();
}

void FarmBuilding::refresh_state() {
    _cap = _record.mill_spinning ? _visual->child<Node3D>("WindmillCap") : nullptr;
    run_frames(_cap != nullptr);
}

void FarmBuilding::frame(float delta_s) {
    _cap->set_rotation(_cap->rotation() * glm::angleAxis(WindmillCap::SPIN_RAD_S * delta_s, Vec3(0, 0, -1)));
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
        auto* part = visual->add<ModelInstance>(model);
        if (WindmillCap::is_cap_path(path)) {
            part->set_name("WindmillCap");
            part->set_transform(WindmillCap::place());
        }
        bounds.add(transform_box(part->transform().matrix(), model->bounds()));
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
    if (kind == BuildingCollision::none) return;
    const Stopwatch watch;
    auto body = std::make_unique<StaticBody>(
        BodyLook{.layer = LAYER_TILE,
                 .thing = cell_thing(ThingKind::building, _slot_id, _record.cell_x, _record.cell_y, _record.place_uid)},
        nullptr, Transform{}, "BuildingCollision");
    Box3 box;
    for (Node* child : _visual->children()) {
        const auto* instance = dynamic_cast<ModelInstance*>(child);
        if (!instance) continue;
        const Model& model = *instance->model();
        const Transform at = instance->transform();
        box.add(transform_box(at.matrix(), model.bounds()));
        for (int part = 0; kind == BuildingCollision::mesh && part < static_cast<int>(model.parts.size()); ++part)
            if (const MeshPtr& mesh = model.parts[part].mesh; mesh && mesh->triangles() > 0)
                if (ShapePtr shape = mesh_shape(*mesh)) body->add_shape(std::move(shape), at * place_in_model(model, part));
    }
    if (kind == BuildingCollision::box && !box.empty())
        if (ShapePtr shape = box_shape(box.size())) body->add_shape(std::move(shape), {.position = box.center()});
    if (body->body_count() > 0) _visual->add_child(std::move(body));
    if (watch.ms() > 15) log_info("[Collision] building trimesh total %.1f ms", watch.ms());
}

// Climbed instead of bumped into.
void FarmBuilding::add_ladder() {
    Box3 box;
    for (Node* child : _visual->children())
        if (const auto* model = dynamic_cast<ModelInstance*>(child)) box.add(model->bounds());
    const Vec3 size = box.size() * glm::abs(_visual->scale());
    const float top = std::max(size.y, 1.6f), height = top + 0.35f;
    add<LadderZone>(Vec3(clamp(std::max(size.x, size.z), 0.7f, 1.8f), height, 1.0f), top)->set_position({0, height / 2, 0.32f});
}

void FarmBuilding::ready() {
    const GameNet* net = game_net_if_any(this);
    if (_visual && net && net->plots.is_my_slot(_slot_id)) add_checkpoints();
}

// Where the owner stands or parks to use it. Others can't, and see a yard without rings.
void FarmBuilding::add_checkpoints() {
    using namespace BuildingCatalog;
    const Id what = _record.building_id;
    const auto mark = [&](Id service, const Vec3& at, const char* name, MarkerLook look = {.radius = WALK_RING, .near_m = 0}) {
        look.color = CheckpointMarker::preset_color(service);
        add<CheckpointMarker>(look, name)->set_position(at);
    };
    const Vec3 walk = checkpoint_local_offset(what);
    const BuildingRole role = def().role;
    if (role == BuildingRole::warehouse || role == BuildingRole::silo) {
        const bool silo = role == BuildingRole::silo;
        mark(silo ? id("silo") : id("storage"), walk, "StorageCheckpoint", {.radius = WALK_RING, .near_m = 0, .on_foot = silo});
        mark(id("truck"), truck_checkpoint_local_offset(what), "TruckLoadCheckpoint",
             {.radius = PARK_RING, .near_m = 22, .for_vehicles = true});
        mark(silo ? id("browse_silo") : id("browse"), browse_checkpoint_local_offset(what), "StorageBrowseCheckpoint",
             {.radius = LOOK_RING, .near_m = 8, .on_foot = silo});
    } else if (role == BuildingRole::parking) {
        mark(id("parking"), walk, "ParkingCheckpoint");
    } else if (what == id("building_windmill_l1")) {
        mark(id("mill"), walk, "MillCheckpoint");
    } else if (role == BuildingRole::light) {
        mark(id("power"), walk, "PowerCheckpoint");
    } else if (role == BuildingRole::animal_pen && _record.durability < 100) {
        mark(id("repair"), walk, "RepairCheckpoint");
    }
    if (def().craft_station == CraftStation::pot) mark(id("craft_pot"), walk, "CraftPotCheckpoint");
    if (def().craft_station == CraftStation::sewing) mark(id("craft_sewing"), walk, "CraftSewingCheckpoint");
}

bool FarmBuilding::follow(const Building& now) {
    const auto form = [](const Building& b) {
        return std::tie(b.building_id, b.cell_x, b.cell_y, b.rotation, b.place_uid, b.pos_x, b.pos_y, b.pos_z, b.rot_y, b.durability,
                        b.paint_id);
    };
    if (form(now) != form(_record)) return false;
    _record = now;
    if (_visual) refresh_state();
    return true;
}
