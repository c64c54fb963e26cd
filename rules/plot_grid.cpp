/*
 * Converts between plot-local metres and build cells, and derives the heights at which tiles,
 * walls and feet rest. The heights build on each other: a tile's model sits at
 * horizontal_surface_y, floor_top_y adds its thickness, and the two functions that take a tile
 * list pick the highest top that matters. The remaining lookups give a tile id its colour, model
 * and label.
 */
#include "rules/plot_grid.h"

#include <algorithm>
#include <cmath>

namespace PBC {
namespace {

// The grid's -x, -z corner.
constexpr float GRID_EDGE = grid_margin() - plot_half();

const RegisterIds names(BUILD_ITEMS);

}  // namespace

Vec3 cell_to_local(int cell_x, int cell_y) {
    // Half a cell is added to reach the centre: cell 0 lies 1.25 m in from the grid's edge, cell 1
    // lies 3.75 m in.
    const auto center = [](int cell) { return GRID_EDGE + (static_cast<float>(cell) + 0.5f) * CELL_SIZE; };
    return {center(cell_x), 0.0f, center(cell_y)};
}

Cell world_to_cell(const Vec3& plot_origin, const Vec3& world) {
    constexpr float FAR_AWAY = 1e6f;  // still a whole number of cells
    // Rounds down, not towards zero: 0.3 m outside the edge is -0.12 cells and must give -1, not
    // the valid cell 0. The clamp comes before the cast because converting a float too large for
    // an int is undefined.
    const auto cell = [](float local) { return static_cast<int>(clamp(std::floor((local - GRID_EDGE) / CELL_SIZE), -FAR_AWAY, FAR_AWAY)); };
    return {cell(world.x - plot_origin.x), cell(world.z - plot_origin.z)};
}

float horizontal_surface_y(Id tile_id) {
    if (tile_id == TILE_SOIL) return PLOT_SURFACE_Y + 0.01f;
    if (tile_id == TILE_FLOOR) return PLOT_SURFACE_Y + 0.02f;
    return PLOT_SURFACE_Y;
}

// Floor comes to 0.14 + 0.06 = 0.20 and soil to 0.13 + 0.35 = 0.48; anything else gets the bare
// minimum of 0.13.
float floor_top_y(Id tile_id) {
    if (tile_id == TILE_FLOOR) return horizontal_surface_y(tile_id) + FLOOR_THICKNESS;
    if (tile_id == TILE_SOIL) return horizontal_surface_y(tile_id) + 0.35f;
    return wall_foot_min();
}

float surface_y_for_cell(std::span<const Tile> tiles, int cell_x, int cell_y) {
    // The starting value is the answer for a cell without ground tiles; walls on the cell don't
    // raise it.
    float top = wall_foot_min();
    for (const Tile& tile : tiles) {
        if (tile.cell_x == cell_x && tile.cell_y == cell_y && tile.layer == TileLayer::ground) {
            top = std::max(top, floor_top_y(tile.tile_id));
        }
    }
    return top;
}

float wall_base_y(std::span<const Tile> tiles, int cell_x, int cell_y) {
    float base = wall_foot_min();
    for (const Tile& tile : tiles) {
        if (!is_valid_cell(tile.cell_x, tile.cell_y) || tile.layer != TileLayer::ground) continue;
        // Steps along both axes are added, so diagonal neighbours (1 + 1 = 2) don't count. A wall
        // on floor beside soil starts at 0.48, not 0.20.
        if (std::abs(tile.cell_x - cell_x) + std::abs(tile.cell_y - cell_y) <= 1) { base = std::max(base, floor_top_y(tile.tile_id)); }
    }
    return base;
}

Vec3 tile_color(Id tile_id) {
    if (tile_id == TILE_SOIL) return {0.42f, 0.28f, 0.16f};
    if (tile_id == TILE_FLOOR) return {0.62f, 0.58f, 0.52f};
    if (tile_id == TILE_WALL) return {0.72f, 0.68f, 0.62f};
    return {0.5f, 0.5f, 0.5f};
}

std::string_view tile_model(Id tile_id) {
    if (tile_id == TILE_SOIL) return "assets/models/farm/grid_ground_brown.glb";
    if (tile_id == TILE_FLOOR) return "assets/models/farm/floor.glb";
    if (tile_id == TILE_WALL) return "assets/models/farm/wall.glb";
    return "";
}

Text tile_label(Id tile_id) {
    if (tile_id == TILE_SOIL) return Text("tile.soil");
    if (tile_id == TILE_FLOOR) return Text("tile.floor");
    if (tile_id == TILE_WALL) return Text("tile.wall");
    // An unknown id is shown by its own text.
    return Text(tile_id.text());
}

}  // namespace PBC
