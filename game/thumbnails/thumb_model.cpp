/*
 * Maps items and shop entries to a ThumbModel, the description of what to draw and from where, and
 * builds the scene node for it. model_of() picks the path, view and turn for a kind of item; the
 * shop's version first works out the kind from the entry and then adds its paint or factory
 * colour. An empty optional means that there is no model to show, and callers fall back on
 * something else. Later, loaded() is asked until the files are there, and stage() puts body,
 * wheels, colours and extra part together under one holder. Choosing a description loads no model;
 * stage() does.
 */
#include "game/thumbnails/thumb_model.h"

#include "engine/render/model_instance.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "game/buildings/windmill_cap.h"
#include "game/crops/crop_vis.h"
#include "game/player/tool_catalog.h"
#include "game/vehicles/painted_body.h"
#include "rules/animals.h"
#include "rules/appearance.h"
#include "rules/building_catalog.h"
#include "rules/clothes.h"
#include "rules/crops.h"
#include "rules/implements.h"
#include "rules/plot_grid.h"
#include "rules/trees.h"
#include "rules/vehicle_upgrades.h"
#include "rules/vehicles.h"

namespace {

// --- from where each sort is seen ---

struct View {
    float angle_deg;
    // Only the direction counts: it is normalized when the camera is placed, and the distance
    // comes from the model's size.
    Vec3 eye;
};
constexpr View BUILDING{22, {0.5f, 0.38f, 0.9f}}, ANIMAL{24, {0.28f, 0.28f, 0.95f}}, VEHICLE{22, {0.18f, 0.32f, 1}},
    CLOTHING{28, {0.22f, 0.16f, 0.9f}}, TILE{24, {0.42f, 0.55f, 0.85f}}, SMALL{26, {0.35f, 0.32f, 0.95f}}, TOOL{28, {0.45f, 0.35f, 0.9f}};

ThumbModel seen(std::string path, const View& view, Vec3 turn_deg, Vec3 scale = Vec3(1)) {
    ThumbModel model;
    model.path = std::move(path);
    model.scale = scale;
    model.turn_deg = turn_deg;
    model.eye = view.eye;
    model.angle_deg = view.angle_deg;
    return model;
}

// Ground crops are shown as seedlings, fruit and lumber trees as saplings. Any other item gives
// nullopt, so the shop's model_of() can use this as a test and go on to the next sort.
std::optional<ThumbModel> seed_model(Id seed) {
    if (CropCatalog::is_ground_crop_seed(seed)) return seen(CropVis::crop_model(seed, CropStage::seedling).path, SMALL, {0, 20, 0});
    const CropCatalog::FruitTree* fruit = CropCatalog::fruit_tree_def(seed);
    if (!fruit && seed != CropCatalog::LUMBER_TREE.seed) return std::nullopt;
    const auto tree = TreeCatalog::stage_model(TreeStage::sapling, fruit ? Id(fruit->tree_kind) : TreeCatalog::KIND_LUMBER);
    return seen(std::string(tree.path), SMALL, {0, fruit ? -18 : -22, 0});
}

// Fruit is shown by the mature tree that bears it, and a ground crop by its ripe plant. The item's
// text must have at least five characters, or substr() throws; the shop's model_of() calls this
// only for names that begin with "crop_".
std::optional<ThumbModel> harvest_model(Id item) {
    for (const Id seed : CropCatalog::build_seed_ids()) {
        const CropCatalog::FruitTree* fruit = CropCatalog::fruit_tree_def(seed);
        if (fruit && Id(fruit->fruit_item) == item)
            return seen(std::string(TreeCatalog::stage_model(TreeStage::mature, fruit->tree_kind).path), SMALL, {0, -18, 0});
    }
    // Swaps the prefix: "crop_corn" would become "seed_corn". What turns out to be no ground
    // crop's seed is refused below.
    const Id seed = Id::of("seed_" + std::string(item.text().substr(5)));
    if (!CropCatalog::is_ground_crop_seed(seed)) return std::nullopt;
    return seen(CropVis::crop_model(seed, CropStage::ready).path, SMALL, {0, 20, 0});
}

std::optional<ThumbModel> tool_model(Id tool) {
    // The model that the grip names for this tool wins over the standard one; the turn stays that
    // of the standard model.
    const auto of = [tool](const char* standard, Vec3 turn_deg) {
        const ToolGrip* grip = ToolCatalog::def(tool);
        return seen(grip && !grip->model_path.empty() ? grip->model_path : standard, TOOL, turn_deg);
    };
    if (tool == id("tool_fuel_can")) return of(ToolCatalog::FUEL_CAN_MODEL, {-15, 40, 0});
    if (tool == id("tool_hammer")) return of(ToolCatalog::HAMMER_MODEL, {-28, 55, 12});
    // Both share one standard model and one turn, so they look different only where their grips
    // name different models.
    if (tool == id("tool_axe") || tool == id("tool_pickaxe")) return of(ToolCatalog::AXE_MODEL, {-28, 55, 12});
    return std::nullopt;
}

std::optional<ThumbModel> vehicle_model(Id vehicle) {
    const VehicleCatalog::VehicleDef* def = VehicleCatalog::get_def(vehicle);
    if (!def) return std::nullopt;
    // These three are turned half a circle further than the rest: -38 + 180 = 142.
    const bool backward = vehicle == id("car_06") || vehicle == id("car_07") || vehicle == id("car_pink_pickup");
    ThumbModel model = seen(def->model, VEHICLE, {0, backward ? 142 : -38, 0});
    model.vehicle = vehicle;
    // 1 shows the first factory colour and hides the parts of the others. With 0 keep_variant() is
    // not called and every part stays as it is.
    model.variant = def->factory_colors ? 1 : 0;
    return model;
}

// What has no cut of its own is worn in another's, in its own colour.
ThumbModel dyed_garment(const ClothingCatalog::GearDef& def) {
    // Every slot but shirt and trousers ends at the shoes, gloves too, though for them the cut is
    // not used. For the others it is dereferenced unchecked, so the three basic garments have to
    // be in the catalog.
    const auto* cut = ClothingCatalog::get_def(def.slot == GearSlot::shirt       ? id("shirt_basic")
                                                   : def.slot == GearSlot::pants ? id("pants_basic")
                                                                                 : id("shoes_basic"));
    const bool gloves = def.slot == GearSlot::gloves;
    ThumbModel model = seen(gloves ? "" : *cut->model ? cut->model : cut->model_female, CLOTHING, {0, -25, 0});
    model.dyed = def.color;
    model.gloves = gloves;
    return model;
}

// --- on the stage ---

Material cloth(const Color& color) {
    Material material;
    material.color = color;
    material.roughness = 0.88f;
    material.both_sides = true;
    return material;
}

// A pair of mittens, the second behind the first.
std::unique_ptr<Node3D> mittens(const Color& color) {
    auto pair = std::make_unique<Node3D>();
    for (const float side : {-1.0f, 1.0f}) {
        const auto part = [&](MeshData shape, Vec3 at, float lean, Vec3 scale) {
            auto* shown = pair->add<MeshInstance>(std::move(shape), cloth(color));
            // side mirrors the pair: x and the lean change sign, and z moves by 0.1 either way, so
            // that one mitten stands behind the other. The thumb, at x -0.3, lands at 0.42 - 0.3 =
            // 0.12 from the middle, on the inner side of its hand.
            shown->set_transform({{side * (0.42f + at.x), at.y, at.z - 0.1f * side}, from_angles({0, 0, -side * lean}), scale});
        };
        part(sphere_mesh(0.5f), {0, 0.95f, 0}, 0, {0.62f, 1, 0.36f});              // the fingers
        part(capsule_mesh(0.11f, 0.5f), {-0.3f, 0.72f, 0.05f}, -0.6f, Vec3(1));    // the thumb
        part(cylinder_mesh(0.27f, 0.22f, 0.4f), {0, 0.38f, 0}, 0, {1, 1, 0.72f});  // the cuff
    }
    return pair;
}

// Wheels become children of the holder and not of the body, so the body's own yaw and lift do not
// move them. A model with embedded wheels keeps its transform untouched.
void add_wheels(Node3D& holder, ModelInstance& body, const VehicleCatalog::VehicleDef& def) {
    if (def.embedded_wheels) return;
    body.set_yaw(radians(def.model_yaw_deg));
    // Measured after the yaw, because the box is that of the turned body.
    const Box3 box = transform_box(body.transform().matrix(), body.model()->bounds());
    // Brings the lowest point of a turned body to body_lift: with a low of -0.2 and a lift of 0.3
    // the body goes to y = 0.5. An empty box has no lowest point and is left where it is.
    if (def.model_yaw_deg != 0 && !box.empty()) body.set_position({0, def.body_lift - box.low.y, 0});
    for (const VehicleCatalog::Wheel& wheel : def.wheels) {
        if (!wheel.model || !*wheel.model || !packaged().exists(wheel.model)) continue;
        auto* shown = holder.add<ModelInstance>(load<Model>(wheel.model));
        shown->set_position(wheel.pos);
        shown->set_scale(def.wheel_scale * std::max(0.05f, wheel.scale));
        // Wheels at negative x get half a turn more, so one model serves both sides of the
        // vehicle.
        shown->set_yaw(radians(def.wheel_yaw_deg + (wheel.pos.x < 0 ? 180.0f : 0.0f)));
    }
}

// A vehicle's model carries its factory colours side by side, as parts "..._V1" to "..._V4".
void keep_variant(ModelInstance& body, int variant) {
    // "Hull_V2" gives 2. Names without the ending give 0, and an ending that is no digit falls
    // outside 1 to 9; such parts belong to all variants and are left alone by the loop below.
    const auto variant_of = [](std::string_view name) {
        return name.size() > 3 && name[name.size() - 3] == '_' && name[name.size() - 2] == 'V' ? name.back() - '0' : 0;
    };
    const auto& parts = body.model()->parts;
    for (int i = 0; i < static_cast<int>(parts.size()); ++i)
        if (const int own = variant_of(parts[i].name); own >= 1 && own <= 9) body.show_part(i, own == variant);
}

std::optional<ThumbModel> hair_model(Id hair, Gender gender) {
    ThumbModel model = seen(AppearanceCatalog::hair_path(hair, gender), CLOTHING, {0, 35, 0});
    // The hair's own detail picture replaces the model's texture only if it is packaged; otherwise
    // the model keeps what it has.
    if (const char* waves = AppearanceCatalog::hair_detail_tex(hair); packaged().exists(waves)) model.texture = waves;
    return model;
}

}  // namespace

std::optional<ThumbModel> Thumbnails::model_of(ThumbKind kind, Id item) {
    switch (kind) {
    // A paint is a flat picture and has no model; Thumbnails::make() handles it before coming
    // here.
    case ThumbKind::paint: return std::nullopt;
    case ThumbKind::tile: return seen(std::string(PBC::tile_model(item)), TILE, {0, item == PBC::TILE_WALL ? 35 : 28, 0});
    case ThumbKind::seed: return seed_model(item);
    case ThumbKind::building: {
        const BuildingDef& def = BuildingCatalog::def(item);
        ThumbModel model = seen(std::string(def.model), BUILDING, {0, 42, 0}, def.scale);
        model.extra_path = def.extra_model;
        return model;
    }
    case ThumbKind::animal: {
        const AnimalCatalog::AnimalDef* def = AnimalCatalog::def(item);
        // An unknown animal gets an empty path instead of nullopt. exists() is then false, and the
        // picture falls back in the same way.
        return seen(def ? def->model : "", ANIMAL, {0, 28, 0});
    }
    case ThumbKind::tool: return tool_model(item);
    case ThumbKind::clothing: {
        const ClothingCatalog::GearDef* def = ClothingCatalog::get_def(item);
        if (!def) return std::nullopt;
        // The first cut is preferred, and the female one is taken where that is empty. With
        // neither, the garment borrows a basic cut.
        const char* path = *def->model ? def->model : def->model_female;
        if (!*path) return dyed_garment(*def);
        ThumbModel model = seen(path, CLOTHING, {0, -25, 0});
        if (packaged().exists(def->albedo)) model.texture = def->albedo;
        return model;
    }
    case ThumbKind::hair: return hair_model(item, Gender::male);
    case ThumbKind::vehicle: return vehicle_model(item);
    case ThumbKind::implement: {
        const FarmImplementCatalog::ImplementDef* def = FarmImplementCatalog::built_in(item);
        return seen(def ? def->model : "", VEHICLE, {0, -38, 0});
    }
    }
    return std::nullopt;
}

std::optional<ThumbModel> Thumbnails::model_of(const ShopEntryIcon& entry) {
    if (!IconCatalog::shop_uses_glb(entry)) return std::nullopt;
    const std::string name = IconCatalog::item_id_from_shop(entry);
    const Id item = Id::of(name);
    if (entry.buy_kind == "gear") return model_of(ThumbKind::clothing, item);
    if (entry.buy_kind == "appearance") return hair_model(Id::of(entry.appearance_value), entry.gender);
    if (entry.buy_kind == "vehicle") {
        auto model = model_of(ThumbKind::vehicle, item);
        // 0 means that the entry names no variant, and the one from vehicle_model() stays.
        if (model && entry.factory_variant) model->variant = entry.factory_variant;
        if (model) model->paint = entry.paint;
        return model;
    }
    if (entry.buy_kind != "item") return std::nullopt;
    // Tested before the rest because harvest_model() relies on this prefix.
    if (name.starts_with("crop_")) return harvest_model(item);
    if (name == "product_fuel") return model_of(ThumbKind::tool, id("tool_fuel_can"));
    // From here each sort is tried in turn and the first that knows the item wins. Seeds and tools
    // answer with nullopt for foreign items; the others are asked first whether they know it,
    // since their branch of model_of() may return a model without a path.
    if (auto seed = seed_model(item)) return seed;
    if (auto tool = tool_model(item)) return tool;
    if (name.starts_with("tile_")) return model_of(ThumbKind::tile, item);
    if (FarmImplementCatalog::has(item)) return model_of(ThumbKind::implement, item);
    if (BuildingCatalog::is_known(item)) return model_of(ThumbKind::building, item);
    if (AnimalCatalog::def(item)) return model_of(ThumbKind::animal, item);
    return std::nullopt;
}

ThumbModel Thumbnails::model_at(std::string path) { return seen(std::move(path), BUILDING, {0, 42, 0}); }

// Mittens are built from shapes and need no file. The extra part is not asked for: without it the
// model is still shown.
bool ThumbModel::exists() const { return gloves || (!path.empty() && packaged().exists(path)); }

std::string ThumbModel::companion() const {
    // The picture made beforehand shows the model in its own colours, so any other variant, cloth,
    // dye or paint has to be drawn.
    if (variant > 1 || !texture.empty() || dyed || !paint.empty()) return "";  // it shows the first
    // "barn.glb" looks for "barn.png". A path that is no model, such as a paint's texture, is its
    // own picture.
    std::string picture = path.ends_with(".glb") ? path.substr(0, path.size() - 4) + ".png" : path;
    return packaged().exists(picture) ? picture : "";
}

// Kept pictures are found by this text. A new field that changes the look has to go in here, or
// two different looks would share one picture.
std::string ThumbModel::key() const {
    char numbers[144];
    const Color color = dyed.value_or(Color(0, 0, 0, 0));
    std::snprintf(numbers, sizeof numbers, "|%d|%g|%g|%g|%g|%g|%g|%g|%g|%g", variant, scale.x, scale.y, scale.z, turn_deg.x, turn_deg.y,
                  turn_deg.z, color.r, color.g, color.b);
    return path + texture + paint + numbers;
}

bool ThumbModel::loaded() const {
    if (gloves) return true;
    // Asked for before the extra part and held in a variable, so that both files start loading at
    // once; a plain && could leave the second waiting for the first.
    const bool body = ::loaded<Model>(path);
    return (extra_path.empty() || ::loaded<Model>(extra_path)) && body;
}

std::unique_ptr<Node3D> ThumbModel::stage() const {
    if (gloves) return mittens(dyed.value_or(Color(1, 1, 1, 1)));
    const ModelPtr model = load<Model>(path);
    if (model->stand_in) return nullptr;
    auto holder = std::make_unique<Node3D>();
    auto* body = holder->add<ModelInstance>(model);
    if (const auto* def = VehicleCatalog::get_def(vehicle)) add_wheels(*holder, *body, *def);
    if (const int load = body->part("Load"); load >= 0) body->show_part(load, false);  // it is sold empty
    if (variant > 0) keep_variant(*body, variant);
    if (!paint.empty())
        PaintedBody::paint(*body, VehicleUpgradeCatalog::paint_color(paint), VehicleUpgradeCatalog::parse_paint(paint).finish);
    if (dyed) body->set_override(ModelInstance::ALL, cloth(*dyed));
    for (int part = 0; !texture.empty() && part < body->part_count(); ++part) {
        Material other = body->material(part);
        other.texture = texture;
        // The copied material may hold an image of its own; without it the named texture is the
        // one left to use.
        other.image = nullptr;
        body->set_surface_override(part, 0, other);
    }
    if (!extra_path.empty() && packaged().exists(extra_path)) {
        auto* extra = holder->add<ModelInstance>(load<Model>(extra_path));
        if (WindmillCap::is_cap_path(extra_path)) extra->set_transform(WindmillCap::place());
    }
    // Scale and turn go on the holder, so body, wheels and extra part move as one.
    holder->set_scale(scale);
    holder->set_rotation(from_angles({radians(turn_deg.x), radians(turn_deg.y), radians(turn_deg.z)}));
    return holder;
}
