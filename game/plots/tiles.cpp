/*
 * Puts each tile of a plot into the world as a drawn ground copy, a collision body and, on sown
 * beds, four plants. stand compares a row with what stands under its key and renews only what has
 * changed; take_away undoes it. The body of a bed depends on which neighbours are beds too, so
 * both end by going to the beds beside the cell and renewing those whose sides have changed.
 * Everything shown is kept in _standing, whose entries hold the handles needed to remove it.
 */
#include "game/plots/tiles.h"

#include "engine/resources/load.h"
#include "game/common/placing.h"
#include "game/common/things.h"
#include "game/crops/crop_vis.h"
#include "game/effects/mesh_tint.h"
#include "game/plots/soil_walk_rim.h"
#include "game/plots/tile_vis.h"
#include "game/vehicles/vehicle_manager.h"

namespace {

using SoilWalkRim::Beside;
// The last two columns are opposites: the neighbour at +x has this cell on its own -x side.
constexpr struct {
    int x, y;
    Beside side, from;  // of the cell, and of its neighbour there
} SIDES[] = {{1, 0, Beside::PLUS_X, Beside::MINUS_X},
             {-1, 0, Beside::MINUS_X, Beside::PLUS_X},
             {0, 1, Beside::PLUS_Z, Beside::MINUS_Z},
             {0, -1, Beside::MINUS_Z, Beside::PLUS_Z}};

bool has_crop(const Tile& tile) {
    return tile.crop_stage != CropStage::none && tile.tile_id == PBC::TILE_SOIL && tile.layer == TileLayer::ground;
}
bool is_wall(const Tile& tile) { return tile.tile_id == PBC::TILE_WALL || tile.layer == TileLayer::wall; }

// All but the crop.
bool same_ground(const Tile& a, const Tile& b) {
    return a.tile_id == b.tile_id && a.layer == b.layer && a.rotation == b.rotation && a.durability == b.durability;
}

}  // namespace

TileThings::TileThings(int slot_id, Copies& copies, BodyStore& bodies)
    : ThingsOf(&Property::tiles, &HeldPlot::tiles), _slot_id(slot_id), _copies(copies), _bodies(bodies) {}

bool TileThings::can_show(const Tile& tile) const {
    return PBC::is_valid_cell(tile.cell_x, tile.cell_y) && !TileVis::model_path(tile.tile_id).empty();
}

bool TileThings::has_files(const Tile& tile) {
    // Only a crop's model has to be waited for here; the tiles' own models are loaded at their
    // first lookup.
    return !has_crop(tile) || loaded<Model>(CropVis::crop_model(tile.crop_type, tile.crop_stage).path);
}

// What is sown by machine comes up behind the drill.
bool TileThings::waits(const Tile& tile) const {
    // A seedling is held back only where the same bed already stands bare and a drill is on its
    // way to it. A bed that is new, or changed in any other way, is shown at once.
    if (!has_crop(tile) || tile.crop_stage != CropStage::seedling) return false;
    const auto bed = _standing.find(row_key(tile));
    if (bed == _standing.end() || has_crop(bed->second.tile) || !same_ground(bed->second.tile, tile)) return false;
    const VehicleManager* vehicles = VehicleManager::of(&_copies);
    return vehicles && vehicles->drill_comes_to(_copies.to_world(bed->second.cell.position));
}

void TileThings::stand(const HeldPlot& plot, const Tile& tile, uint64_t key) {
    // A new key gets an entry whose body is -1, which is how the next line tells a first showing
    // from a change.
    Stands& stands = _standing[key];
    const bool stood = stands.body >= 0;
    // A crop that only grows passes this by, so the bed keeps its body and its ground copy.
    if (!stood || !same_ground(stands.tile, tile)) {
        if (stood) _bodies.remove_body(stands.body);
        _copies.take(stands.ground);
        const bool wall = is_wall(tile);
        Vec3 middle = PBC::cell_to_local(tile.cell_x, tile.cell_y);
        if (wall) middle.y = PBC::wall_base_y(plot.record.tiles, tile.cell_x, tile.cell_y);
        // Rotation counts quarter turns, and negative ones are brought into 0 to 3: -1 becomes 3,
        // which is 270 degrees.
        stands.cell = {middle, from_yaw(static_cast<float>(positive_mod(static_cast<int64_t>(tile.rotation), 4)) * (PI / 2))};
        stands.ground = _copies.put(_copies.model(TileVis::model_path(tile.tile_id)), stands.cell * TileVis::model_place(tile.tile_id),
                                    tile.tile_id == PBC::TILE_SOIL ? Color{} : MeshTint::wear_tint(tile.durability));
        if (tile.tile_id == PBC::TILE_SOIL) {
            lay_bed(stands, tile, soil_beside(plot, tile));
        } else {
            const TileVis::TileBody& body = TileVis::body(tile.tile_id);
            stands.body = _bodies.add_body(body.shape, stands.cell * body.place,
                                           {.layer = LAYER_TILE, .thing = cell_thing(ThingKind::tile, _slot_id, tile.cell_x, tile.cell_y)});
        }
        // The plants were placed by the old cell transform, so they go with the old ground.
        uproot(stands);
    }
    // A bare bed has no first plant and so goes on to sow each time, which then only clears up and
    // returns.
    const bool same_crop = stands.plants[0] && stands.tile.crop_type == tile.crop_type && stands.tile.crop_stage == tile.crop_stage;
    // This must come after the comparisons with the old row and before sow and join, which read
    // the tile from the entry.
    stands.tile = tile;
    if (!same_crop) sow(stands);
    // The sides are counted afresh from the plot, so this serves both when soil arrives and when a
    // floor takes its place.
    for_each_beside(tile, [&](Stands& other, uint8_t, uint8_t) { join(other, soil_beside(plot, other.tile)); });
}

// Beds that stand next to it, the side of it on which they do, and the side of theirs that it is on.
template <class Do> void TileThings::for_each_beside(const Tile& tile, Do&& what) {
    // Only ground tiles affect the rims of beds, so a wall leaves its neighbours alone.
    if (tile.layer != TileLayer::ground) return;
    for (const auto& [x, y, side, from] : SIDES) {
        const auto other = _standing.find(row_key(Tile{.cell_x = tile.cell_x + x, .cell_y = tile.cell_y + y}));
        if (other != _standing.end() && other->second.tile.tile_id == PBC::TILE_SOIL) what(other->second, side, from);
    }
}

// Asks the plot's record, not what stands already, so a bed gets its final shape even if its
// neighbours are shown later. With soil at +x and -z the result is PLUS_X | MINUS_Z.
uint8_t TileThings::soil_beside(const HeldPlot& plot, const Tile& tile) {
    uint8_t beside = 0;
    for (const auto& [x, y, side, from] : SIDES) {
        const Tile* other = plot.tile_at(tile.cell_x + x, tile.cell_y + y);
        if (other && other->tile_id == PBC::TILE_SOIL) beside |= side;
    }
    return beside;
}

// Any former body must have been removed, as its handle is overwritten here. The shape is placed
// without the tile's turn, because the sides are those of the plot and not of the tile.
void TileThings::lay_bed(Stands& stands, const Tile& tile, uint8_t beside) {
    stands.beside = beside;
    stands.body = _bodies.add_body(
        TileVis::soil_body(beside), {.position = stands.cell.position},
        {.layer = LAYER_SOIL, .surface = Surface::soil, .thing = cell_thing(ThingKind::soil, _slot_id, tile.cell_x, tile.cell_y)});
}

void TileThings::join(Stands& stands, uint8_t beside) {
    // Most changes nearby leave the sides as they were, and then the body stays.
    if (stands.beside == beside || stands.body < 0) return;
    _bodies.remove_body(stands.body);
    lay_bed(stands, stands.tile, beside);
}

void TileThings::uproot(Stands& stands) {
    for (Copy& plant : stands.plants) _copies.take(plant);
}

// Four plants fill a cell: one for each would leave fields that look bare.
void TileThings::sow(Stands& stands) {
    uproot(stands);
    const Tile& tile = stands.tile;
    if (!has_crop(tile)) return;
    const CropVis::CropModel& model = CropVis::crop_model(tile.crop_type, tile.crop_stage);
    Copies::Group& group = _copies.model(model.path);
    for (int i = 0; i < static_cast<int>(stands.plants.size()); ++i) {
        constexpr float APART = PBC::CELL_SIZE / 4;
        // No two look quite alike, and each looks the same at every visit.
        const int nature = (tile.cell_x * 4 + i % 2) * 37 + (tile.cell_y * 4 + i / 2) * 61;
        const float scale = model.scale * (0.7f + 0.02f * static_cast<float>(nature % 7));
        // At a quarter cell from the middle, plants are half a cell apart, and just as far from
        // those of the next cell, so rows run on evenly across a field.
        const Transform spot{{i % 2 ? APART : -APART, 0, i / 2 ? APART : -APART}, from_yaw(static_cast<float>(nature))};
        stands.plants[i] = _copies.put(
            group, stands.cell * (spot * CropVis::place_on_soil(Copies::bounds(group), scale, TileVis::soil_visual_top_y())),
            CropVis::stage_tint(tile.crop_stage));
    }
}

void TileThings::take_away(uint64_t key) {
    const auto found = _standing.find(key);
    if (found == _standing.end()) return;
    _bodies.remove_body(found->second.body);
    _copies.take(found->second.ground);
    uproot(found->second);
    // Copied because erasing the entry destroys it, while its neighbours still have to be found by
    // its cell.
    const Tile tile = found->second.tile;
    _standing.erase(found);
    // There is no plot to ask here, so just the one side is cleared: a bed with PLUS_X | PLUS_Z
    // that loses its +x neighbour keeps PLUS_Z. If a floor was taken away, that bit was not set
    // and nothing changes.
    for_each_beside(tile, [&](Stands& other, uint8_t, uint8_t from) { join(other, other.beside & ~from); });
}
