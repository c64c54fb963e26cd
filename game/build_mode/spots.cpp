/*
 * Turns the pointer's ray and the player's choice into a spot: a cell or free position, and the
 * verdict on whether the thing fits there. find_spot() sends buildings to grid_spot() or
 * free_spot() and all else to ground_spot(), which picks the cell by kind before it asks the
 * placement rules. BuildChoice keeps the turn and lift that the player gives, and the story
 * functions tell on which floor of a house he or a piece is. living_places() asks the same rules
 * about many cells at once.
 */
#include "game/build_mode/spots_inside.h"

#include "base/flat.h"
#include "rules/building_diy.h"
#include "rules/building_place.h"
#include "rules/crops.h"
#include "rules/implements.h"
#include "rules/pen_room.h"
#include "rules/plot_expansion.h"
#include "rules/plot_queries.h"

using namespace BuildingCatalog;

namespace {

constexpr float LIFT_STEP_M = 0.15f;

// The first rule that fails gives the reason, so the order decides what the player reads: unlocked
// land, stock and level come before the state of the cell, and distance comes last. An empty
// verdict means that it fits.
Placement::Verdict seed_fits(const BuildPlace& place, Id seed, Cell cell) {
    const bool tree = CropCatalog::is_fruit_seed(seed) || seed == CropCatalog::LUMBER_TREE.seed;
    if (!tree && !CropCatalog::is_ground_crop_seed(seed)) return "unknown seed";
    if (!PlotExpansion::is_cell_unlocked(place.plot, cell.cell_x, cell.cell_y)) return "aún no desbloqueada";
    if (!Placement::has_place_stock(place.player, seed)) return "no tienes ese item";
    if (!place.player.is_admin && place.level < CropCatalog::seed_unlock_level(seed)) return "aún no desbloqueada";
    // The two kinds need opposite things of the ground: a tree wants a cell without ground tile,
    // animal or building, a crop wants a soil tile that bears nothing yet.
    if (tree) {
        const auto [x, y] = cell;
        if (PlotQueries::get_tree_at(place.plot, x, y)) return "cell has tree";
        if (PlotQueries::get_tile_layer(place.plot, x, y, TileLayer::ground) || PlotQueries::get_animal_at(place.plot, x, y) ||
            PlotQueries::building_at_cell(place.plot, x, y))
            return "espacio ocupado";
    } else {
        const Tile* soil = PlotQueries::get_tile_layer(place.plot, cell.cell_x, cell.cell_y, TileLayer::ground);
        if (!soil || soil->tile_id != PBC::TILE_SOIL) return "siembra en tierra";
        if (soil->crop_type || soil->crop_stage != CropStage::none) return "plot already has crop";
    }
    const bool near = glm::distance(xz(place.feet), xz(PBC::cell_to_local(cell))) <= SEED_REACH_M;
    return near ? Placement::Verdict() : "acercate para sembrar";
}

// Whoever points at a stable means its inside, and whoever points at its yard any of its cells: the one with room that is
// nearest to where he points. Of a house he means the house, not a stable behind it.
std::optional<Cell> cell_for_animal(Id animal, const std::optional<Vec3>& ground, const BuildPlace& place) {
    const Building* aimed = place.aimed && needs_place_anchor_warning(place.aimed->building_id) ? place.aimed : nullptr;
    const Cell under = ground ? PBC::local_to_cell(*ground) : Cell{-1, -1};
    const Building* pen = aimed ? aimed : PlotQueries::pen_at_cell(place.plot, under.cell_x, under.cell_y, animal);
    if (!pen) return {};
    // For a building that is no pen its anchor cell is returned, so that the animal rules judge
    // that building and give their own reason.
    if (def(pen->building_id).role != BuildingRole::animal_pen) return Cell{pen->cell_x, pen->cell_y};
    // A ray can meet a stable without ever reaching the grass; the pen's anchor then stands in for
    // the pointed place.
    const Vec3 to = ground ? *ground : PBC::cell_to_local(pen->cell_x, pen->cell_y);
    return Placement::pen_cell_for(place.plot, place.player, *pen, animal, xz(to));
}

// Its middle is where he points; where another implement lies, the nearest place beside that.
void set_down(BuildSpot& spot, Id implement, const Vec2& pointed, const Property& plot) {
    constexpr float REACH_M = 5, STEP_M = 0.1f;
    constexpr int WAYS = 24;
    const FarmImplementCatalog::ImplementDef& def = *FarmImplementCatalog::built_in(implement);
    // The record keeps the implement's origin, not its middle, so the turned offset is taken off.
    // With `low` (-1, 0) and `high` (1, 4) the middle is (0, 2), and unturned the origin lies 2 m
    // lower in z than the pointed place.
    const Vec2 middle = (def.low + def.high) / 2.0f;
    const Vec2 first = pointed - xz(from_yaw(spot.yaw) * Vec3(middle.x, 0, middle.y));
    const auto try_at = [&](const Vec2& place) {
        spot.position = {place.x, spot.position.y, place.y};
        spot.fits = Placement::can_place_implement(plot, place, implement, spot.yaw);
        return bool(spot.fits);
    };
    if (try_at(first)) return;
    // Rings grow by 0.1 m and each is tried in 24 directions, so the first hit is the nearest to
    // within one step. If nothing fits, this costs nearly 1200 checks of the plot.
    for (float away = STEP_M; away < REACH_M; away += STEP_M)
        for (int way = 0; way < WAYS; ++way)
            if (try_at(first + xz(way_around(way, WAYS)) * away)) return;
    // Nothing fitted: the position and the reason must be those of the pointed place again, not of
    // the last one tried.
    try_at(first);
}

std::optional<BuildSpot> ground_spot(const BuildChoice& choice, const BuildRay& ray, const BuildPlace& place) {
    auto ground = ray.ground();
    // Swaps the pointed place for the middle of the chosen pen cell, so that the cell worked out
    // from it below is that one. Without a pen the ground stays as pointed, and the rules refuse
    // it there.
    if (choice.kind == ThumbKind::animal)
        if (const auto cell = cell_for_animal(choice.item, ground, place)) ground = PBC::cell_to_local(*cell);
    if (!ground) return {};
    BuildSpot spot;
    spot.cell = choice.kind == ThumbKind::seed ? cell_in_sight(ray, *ground, place.plot) : PBC::local_to_cell(*ground);
    if (choice.kind == ThumbKind::implement) {
        spot.position = *ground;
        spot.yaw = radians(static_cast<float>(choice.rotation) * 90);
        if (!FarmImplementCatalog::has(choice.item)) spot.fits = "unknown implement";
        else set_down(spot, choice.item, xz(*ground), place.plot);
        // Asked only once the place itself fits, so a reason from the ground is not covered by the
        // lack of stock.
        if (spot.fits && !Placement::has_place_stock(place.player, choice.item)) spot.fits = "no tienes ese item";
        return spot;
    }
    // ground() reaches one cell past the plot's edge, so such cells have to be dropped here.
    // Implements have returned already, since they lie anywhere and are judged by their outline.
    if (!PBC::is_valid_cell(spot.cell)) return {};
    spot.position = PBC::cell_to_local(spot.cell);
    if (choice.kind == ThumbKind::tile) {
        const bool wall = PBC::tile_kind(choice.item) == PBC::TileKind::wall;
        if (wall) spot.position.y = PBC::wall_base_y(place.plot.tiles, spot.cell.cell_x, spot.cell.cell_y);
        if (wall) spot.yaw = radians(static_cast<float>(choice.rotation) * 90);
        spot.fits = Placement::can_place_tile_at(place.plot, place.player, spot.cell.cell_x, spot.cell.cell_y, choice.item);
    } else {
        spot.position.y = PBC::PLOT_SURFACE_Y;
        spot.fits = choice.kind == ThumbKind::animal
            ? Placement::can_place_animal_at(place.plot, place.player, spot.cell.cell_x, spot.cell.cell_y, choice.item)
            : seed_fits(place, choice.item, spot.cell);
    }
    return spot;
}

}  // namespace

std::optional<Vec3> BuildRay::ground() const {
    // A ray that is level or rises, or an eye at or below the grass, has no such point; this also
    // keeps the division below away from zero.
    if (way.y > -1e-4f || from.y <= PBC::PLOT_SURFACE_Y) return {};
    const Vec3 point = at((PBC::PLOT_SURFACE_Y - from.y) / way.y);
    constexpr float REACH = PBC::plot_half() + PBC::CELL_SIZE;
    if (std::fabs(point.x) > REACH || std::fabs(point.z) > REACH) return {};
    return point;
}

Cell cell_in_sight(const BuildRay& ray, const Vec3& ground, const Property& plot) {
    constexpr float BED_TOP_M = PBC::PLOT_SURFACE_Y + 0.36f;
    // The ray meets the bed's top before the grass. From 2 m above the grass with `way.y` at -0.5,
    // it meets the top after 1.64 / 0.5 = 3.28 m and the grass after 4 m. An eye lower than the
    // top would give a negative distance, hence the 0. The ray must point downward, as it does
    // whenever ground() gave a point.
    const Cell cell = PBC::local_to_cell(ray.at(std::max(0.0f, (BED_TOP_M - ray.from.y) / ray.way.y)));
    const Tile* tile = PlotQueries::get_tile_layer(plot, cell.cell_x, cell.cell_y, TileLayer::ground);
    // Only soil is raised, so over any other tile the cell on the grass counts.
    return tile && tile->tile_id == PBC::TILE_SOIL ? cell : PBC::local_to_cell(ground);
}

bool BuildChoice::is_free() const { return kind == ThumbKind::building && BuildingCatalog::def(item).placement_mode == PlaceMode::free; }

bool BuildChoice::turns() const {
    if (kind == ThumbKind::tile) return PBC::tile_kind(item) == PBC::TileKind::wall;
    return kind == ThumbKind::building || kind == ThumbKind::implement;
}

void BuildChoice::turn(bool quarter) {
    if (!turns()) return;
    turned = true;
    if (!is_free()) {
        // Wraps around: 3 goes back to 0.
        rotation = (rotation + 1) & 3;
        return;
    }
    const BuildingDef& def = BuildingCatalog::def(item);
    // What sits in a door frame, or is one, has only two ways to stand, so it flips. A quarter
    // turn goes to the next right angle: 45 gives floor(1.51) * 90 = 90, and 90 gives 180. The
    // extra 0.01 lets 89.5 count as 90 already, so it goes on to 180 instead of moving by half a
    // degree. Otherwise the step is at least one degree, even where the definition has 0.
    if (def.requires_door_frame || def.kit_piece == KitPiece::door_frame) flipped = !flipped;
    else if (quarter) yaw = positive_mod(std::floor(yaw / 90 + 1.01f) * 90, 360.0f);
    else yaw = positive_mod(yaw + static_cast<float>(std::max(def.snap_yaw_deg, 1)), 360.0f);
}

bool BuildChoice::raise(int steps) {
    if (!is_free()) return false;
    // Stops at the carrier and at the definition's greatest height. The result is true even when
    // the lift is at its limit and does not change.
    lift = clamp(lift + LIFT_STEP_M * static_cast<float>(steps), 0.0f, BuildingCatalog::def(item).max_place_y);
    return true;
}

std::vector<Cell> living_places(const BuildChoice& choice, const BuildPlace& place) {
    std::vector<Cell> cells;
    if (choice.kind == ThumbKind::animal)
        for (const Building& building : place.plot.buildings) {
            if (!accepts_animal(building.building_id, choice.item)) continue;
            // Compared by address: where the cells of two pens overlap, one counts only for the
            // pen that the lookup names, and so is not listed twice. The building must therefore
            // be the element in the plot's own list, not a copy.
            for (const Cell cell : pen_cells(building))
                if (PlotQueries::pen_at_cell(place.plot, cell.cell_x, cell.cell_y, choice.item) == &building &&
                    Placement::can_place_animal_at(place.plot, place.player, cell.cell_x, cell.cell_y, choice.item))
                    cells.push_back(cell);
        }
    if (choice.kind != ThumbKind::seed) return cells;
    // Rounded down and one added, so that the square of cells surely covers the round reach;
    // seed_fits() then drops the corners that are too far away.
    constexpr int REACH = static_cast<int>(SEED_REACH_M / PBC::CELL_SIZE) + 1;
    const Cell here = PBC::local_to_cell(place.feet);
    for (int y = here.cell_y - REACH; y <= here.cell_y + REACH; ++y)
        for (int x = here.cell_x - REACH; x <= here.cell_x + REACH; ++x)
            if (PBC::is_valid_cell(x, y) && seed_fits(place, choice.item, {x, y})) cells.push_back({x, y});
    return cells;
}

std::optional<BuildSpot> find_spot(const BuildChoice& choice, const BuildRay& ray, const BuildPlace& place) {
    if (choice.kind != ThumbKind::building) return ground_spot(choice, ray, place);
    return choice.is_free() ? free_spot(choice, ray, place) : grid_spot(choice, ray, place);
}

int highest_story(const Property& plot, const Vec3& feet) {
    const int highest = diy_max_working_story(plot.buildings);
    // The height lookups answer below 0 where no house carries anything, so 0 itself is a valid
    // height.
    return highest > 0 && diy_support_y_at(plot.buildings, xz(feet)) >= 0 ? highest : 0;
}

int story_underfoot(const Property& plot, const Vec3& feet) {
    const float ground = diy_foundation_y_at(plot.buildings, xz(feet));
    // Rounds to the nearest floor: feet 0.6 of a wall's height above the foundation count as story
    // 1, at 0.4 still as story 0. On stairs the story thus changes halfway up.
    return ground < 0 ? 0 : clamp(static_cast<int>(std::round((feet.y - ground) / DIY_WALL_HEIGHT)), 0, highest_story(plot, feet));
}

int story_of(const Property& plot, const Building& piece) {
    if (has_free_position(piece)) {  // a shelf hangs over its floor, but below the next one
        constexpr float SLACK_M = 0.1f;
        const float ground = diy_foundation_y_at(plot.buildings, building_local_center_xz(piece));
        // Cut off, not rounded, since a shelf belongs to the floor below it. The slack helps a
        // piece that lies a little low: 0.05 m under the next floor, it still counts as standing
        // on that floor.
        const int over = ground < 0 ? 0 : static_cast<int>((piece.pos_y - ground + SLACK_M) / DIY_WALL_HEIGHT);
        return clamp(over, 0, DIY_MAX_STORIES - 1);
    }
    int story = 0;
    // A grid piece does not keep its story, so each one's foot height is worked out and the
    // nearest to the recorded height wins; on a tie the lower story stays.
    for (int s = 1; s < DIY_MAX_STORIES; ++s) {
        const auto off = [&](int which) { return std::fabs(kit_foot_y(plot.buildings, plot.tiles, piece, which) - piece.pos_y); };
        if (off(s) < off(story)) story = s;
    }
    return story;
}

float height_over_ceiling(const BuildChoice& choice, const BuildPlace& place) {
    constexpr float OVERHEAD_M = 2;
    if (choice.kind != ThumbKind::building) return 0;
    const Property& plot = place.plot;
    const auto over_head = [&](float y) { return y - place.feet.y > OVERHEAD_M ? y - place.feet.y : 0; };
    // Neither under a ceiling nor between walls, he is outside: there only work on an upper story
    // can be out of his sight.
    if (!under_diy_ceiling(plot.buildings, place.feet) && !between_diy_walls(plot.buildings, place.feet))
        return place.story > 0 ? over_head(diy_support_y_at_story(plot.buildings, xz(place.feet), place.story)) : 0;
    const Cell cell = PBC::local_to_cell(place.feet);
    // The height is taken at the player's own place, not at the pointed one, so it does not jump
    // as the pointer moves.
    return over_head(choice.is_free()
                         ? free_floor_y_at(plot.buildings, plot.tiles, xz(place.feet), place.story)
                         : Placement::placed_at(plot, cell.cell_x, cell.cell_y, choice.item, choice.rotation, place.story).pos_y);
}
