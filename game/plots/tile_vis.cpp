/*
 * Fits the three tile models to a cell and makes a collision body for each. The first lookup fills
 * a table that lasts for the whole run, and loads all three models as it does so. Beds have a
 * second table, with one hull for each combination of adjoining sides, built from the height of
 * the soil entry in the first. model_place and body need the id of one of the three tiles, which
 * model_path confirms with a path that isn't empty.
 */
#include "game/plots/tile_vis.h"

#include "engine/resources/load.h"
#include "game/common/placing.h"
#include "game/plots/soil_walk_rim.h"

namespace {

struct TileLook {
    IdName id;
    std::string model;
    Transform place;
    Box3 box;  // of the fitted model
    TileVis::TileBody body;
};

TileVis::TileBody slab(float span, float thick, float center_y) { return {box_shape({span, thick, span}), {.position = {0, center_y, 0}}}; }

TileLook look_of(IdName tile) {
    const std::string path(PBC::tile_model(tile));
    TileLook look{tile, path};
    const Box3 model = load<Model>(path)->bounds();
    look.place = TileVis::fit(tile, model);
    look.box = transform_box(look.place.matrix(), model);
    if (tile == PBC::TILE_SOIL) {
        look.body = {hull_shape(SoilWalkRim::hull_points(look.box.high.y - PBC::SOIL_WALK_SINK, 0)), {}};
    } else if (tile == PBC::TILE_FLOOR) {
        // The middle is half a thickness below the wanted upper face, so feet walk 0.02 above the
        // model's top.
        look.body = slab(PBC::horizontal_tile_span(), PBC::WALK_SLAB_HEIGHT, look.box.high.y + 0.02f - PBC::WALK_SLAB_HEIGHT / 2);
    } else {
        look.body = {box_shape(look.box.size()), {.position = look.box.center()}};
    }
    return look;
}

const TileLook* find(Id tile_id) {
    static const TileLook LOOKS[] = {look_of(PBC::TILE_SOIL), look_of(PBC::TILE_FLOOR), look_of(PBC::TILE_WALL)};
    for (const TileLook& look : LOOKS)
        if (look.id == tile_id) return &look;
    return nullptr;
}

}  // namespace

Transform TileVis::fit(Id tile_id, const Box3& bounds) {
    // The lower limit keeps a perfectly flat model from causing a division by zero.
    const Vec3 size = glm::max(bounds.size(), Vec3(0.001f)), center = bounds.center();
    if (PBC::tile_kind(tile_id) == PBC::TileKind::wall) {
        // A wall is stretched on each axis by itself, so it fills its length, height and thickness
        // whatever the model's proportions.
        const Vec3 scale = Vec3(PBC::tile_fit_span(), PBC::WALL_HEIGHT, PBC::WALL_THICKNESS * PBC::TILE_FIT_SCALE) / size;
        return {{-center.x * scale.x, -bounds.low.y * scale.y, PBC::wall_edge_z() - center.z * scale.z}, Quat(1, 0, 0, 0), scale};
    }
    // One scale for all axes, taken from the shorter side: a model of 2 by 4 becomes one span by
    // two, so no gap is left.
    const float scale = PBC::horizontal_tile_span() / std::min(size.x, size.z);
    return {
        {-center.x * scale, PBC::horizontal_surface_y(tile_id) - bounds.low.y * scale, -center.z * scale}, Quat(1, 0, 0, 0), Vec3(scale)};
}

const std::string& TileVis::model_path(Id tile_id) {
    static const std::string NONE;
    const TileLook* look = find(tile_id);
    return look ? look->model : NONE;
}

const Transform& TileVis::model_place(Id tile_id) { return find(tile_id)->place; }
float TileVis::soil_visual_top_y() { return find(PBC::TILE_SOIL)->box.high.y; }
const ShapePtr& TileVis::soil_body(uint8_t beside) {
    static const auto SHAPES = [] {
        std::array<ShapePtr, SoilWalkRim::ALL_SIDES + 1> shapes;
        for (uint8_t sides = 0; sides <= SoilWalkRim::ALL_SIDES; ++sides)
            shapes[sides] = hull_shape(SoilWalkRim::hull_points(soil_visual_top_y() - PBC::SOIL_WALK_SINK, sides));
        return shapes;
    }();
    // The mask keeps the index inside the table, whatever other bits are set.
    return SHAPES[beside & SoilWalkRim::ALL_SIDES];
}

const TileVis::TileBody& TileVis::body(Id tile_id) { return find(tile_id)->body; }
