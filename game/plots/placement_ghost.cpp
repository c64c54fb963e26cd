/*
 * Builds a see-through model of the thing to be placed and colours it by whether it fits. show()
 * rebuilds the child when kind or item differ from what stands there, then paint() recolours it
 * when its packed state has changed. clear() forgets both memories, so the next show() starts from
 * nothing. A thing without a usable model of its own falls through to a tile, whose colour then
 * tints the ghost.
 */
#include "game/plots/placement_ghost.h"

#include "engine/render/model_instance.h"
#include "engine/resources/load.h"
#include "game/buildings/farm_building.h"
#include "game/common/placing.h"
#include "game/crops/crop_vis.h"
#include "game/effects/mesh_tint.h"
#include "game/plots/tile_vis.h"
#include "rules/animals.h"
#include "rules/crops.h"
#include "rules/implements.h"
#include "rules/trees.h"

namespace {

constexpr Color FITS{0.55f, 0.72f, 0.58f, 0.58f}, WARNS{0.95f, 0.68f, 0.16f, 0.6f}, REFUSED{0.85f, 0.22f, 0.15f, 0.52f},
    REFUSED_GLOW{0.35f, 0.05f, 0.05f};

struct Source {
    std::string path;
    float scale = 1;
};

// An empty path in the answer means that there is no model, and build() then falls back to a tile.
Source source_of(ThumbKind kind, Id item) {
    if (kind == ThumbKind::animal) {
        if (const AnimalCatalog::AnimalDef* def = AnimalCatalog::def(item)) return {def->model, def->scale};
    } else if (kind == ThumbKind::implement) {
        if (const auto def = FarmImplementCatalog::get_def(item)) return {def->model, def->ground_scale};
    } else if (kind == ThumbKind::seed && CropCatalog::is_ground_crop_seed(item)) {
        const CropVis::CropModel& model = CropVis::crop_model(item, CropStage::seedling);
        return {model.path, model.scale};
    } else if (kind == ThumbKind::seed) {
        const CropCatalog::FruitTree* fruit = CropCatalog::fruit_tree_def(item);
        const TreeCatalog::TreeModel model = TreeCatalog::stage_model(TreeStage::sapling,
                                                                      fruit ? Id(fruit->tree_kind) : TreeCatalog::KIND_LUMBER);
        // The sapling looked up above is that of the fruit's tree or, for want of a fruit, the
        // lumber tree. A seed that is neither must not borrow the lumber sapling, so it drops
        // through to the empty Source.
        if (fruit || item == CropCatalog::LUMBER_TREE.seed) return {std::string(model.path), model.scale};
    }
    return {};
}

// Centred, standing on the ghost's origin; an implement by the point that it hangs by.
std::unique_ptr<Node3D> standing_model(const Source& source, bool centred) {
    if (source.path.empty()) return nullptr;
    const ModelPtr model = load<Model>(source.path);
    if (model->stand_in) return nullptr;
    const Box3 box = model->bounds();
    auto visual = std::make_unique<ModelInstance>(model, "Visual");
    visual->set_scale(source.scale);
    // The offset is scaled too, because the model is scaled about its own origin. A box whose
    // low.y is -0.5 at scale 2 reaches 1 m below the origin and is lifted by 0.5 * 2 = 1 m.
    visual->set_position(Vec3(centred ? -box.center().x : 0, -box.low.y, centred ? -box.center().z : 0) * source.scale);
    return visual;
}

Material ghost_look(const Color& color, const Color& glow) {
    Material look;
    look.color = color;
    look.emission = glow.with_alpha(1);
    look.blend = Blend::blended;
    look.both_sides = true;
    look.vertex_color = false;
    return look;
}

}  // namespace

void PlacementGhost::clear() {
    free_children();
    _form = {};
    _tile = {};
    _look = -1;
}

void PlacementGhost::show(ThumbKind kind, Id item, bool fits, int story, bool warns) {
    const Form form{kind, item};
    // The child is tested as well as the form: after clear() the form is a default one, which
    // could equal the form asked for while nothing stands.
    if (!first_child() || !(form == _form)) build(form);
    paint(fits, story, warns);
}

Box3 PlacementGhost::bounds() {
    Box3 around;
    MeshTint::each_model(*this, [&](ModelInstance& model) { around.add(model.world_bounds()); });
    return around;
}

bool PlacementGhost::surrounds(const Vec3& eye) {
    const Box3 around = bounds();
    // A large one already veils all from just outside.
    const Vec3 near(std::min(around.size().x, around.size().z) * 0.15f);
    // A ghost 4 m by 6 m gets a margin of 4 * 0.15 = 0.6 m on all six sides, above and below
    // included.
    return Box3{around.low - near, around.high + near}.contains(eye);
}

void PlacementGhost::build(const Form& form) {
    clear();
    _form = form;
    if (form.kind == ThumbKind::tile) _tile = form.item;
    std::unique_ptr<Node3D> visual;
    if (form.kind == ThumbKind::building) visual = building_visual(BuildingCatalog::def(form.item));
    else if (!_tile) visual = standing_model(source_of(form.kind, form.item), form.kind != ThumbKind::implement);
    if (visual) {
        add_child(std::move(visual));
        return;
    }
    // Writing the substitute into _tile also makes paint() take that tile's colour instead of the
    // plain green.
    if (TileVis::model_path(_tile).empty()) _tile = form.kind == ThumbKind::building ? PBC::TILE_FLOOR : PBC::TILE_SOIL;
    auto* tile = add<ModelInstance>(load<Model>(TileVis::model_path(_tile)), "Visual");
    tile->set_transform(TileVis::model_place(_tile));
}

void PlacementGhost::paint(bool fits, int story, bool warns) {
    const bool top_only = _form.kind == ThumbKind::building && BuildingCatalog::is_diy_floor(_form.item) && story == 0;
    // Three flags in one number: fitting counts 1, top only 2, warned 4, so a fitting thing with a
    // warning gives 5. The result is 0 to 7 and can't equal the -1 that clear() leaves, so a newly
    // built ghost is painted at least once.
    const int wanted = fits + 2 * top_only + 4 * warns;
    if (wanted == _look) return;
    _look = wanted;
    const Vec3 tile = PBC::tile_color(_tile);
    // Refusal outranks a warning, and a warning outranks the tile's own colour.
    const Color color = !fits ? REFUSED : warns ? WARNS : _tile ? Color{tile.x, tile.y, tile.z, FITS.a} : FITS;
    Material look = ghost_look(color, fits ? color * 0.25f : REFUSED_GLOW);
    if (top_only) {
        look.shader = id("diy_floor_top_ghost");
        look.parameters = {{id("ghost_color"), Vec4(color.r, color.g, color.b, color.a)}};
    }
    MeshTint::each_model(*this, [&](ModelInstance& model) {
        model.set_override(ModelInstance::ALL, look);
        DrawSettings settings = model.settings();
        settings.casts_shadow = false;
        model.set_settings(settings);
    });
}
