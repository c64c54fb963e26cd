// The grid of build cells inside a plot and everything measured on it. Plot-local metres: the origin is the
// plot's centre, the axes are the world's. Cells count from the plot's -x, -z corner.
#pragma once

#include <array>
#include <span>

#include "base/id.h"
#include "base/math.h"
#include "base/text.h"
#include "records/plot.h"
#include "rules/map.h"

// A block of cells, walked row by row. It may reach off the grid, and its tests stand any number a record may hold.
struct CellRect {
    int x = 0;
    int y = 0;
    int w = 0;
    int h = 0;

    constexpr bool has(int cell_x, int cell_y) const { return within(cell_x, x, w) && within(cell_y, y, h); }
    constexpr bool overlaps(const CellRect& other) const {
        return !empty() && !other.empty() && (within(x, other.x, other.w) || within(other.x, x, w)) &&
            (within(y, other.y, other.h) || within(other.y, y, h));
    }
    constexpr bool empty() const { return w <= 0 || h <= 0; }
    constexpr int size() const { return w * h; }

    struct Iterator {
        const CellRect* rect;
        int at;
        constexpr Cell operator*() const { return {rect->x + at % rect->w, rect->y + at / rect->w}; }
        constexpr Iterator& operator++() {
            ++at;
            return *this;
        }
        constexpr bool operator!=(const Iterator& other) const { return at != other.at; }
    };
    constexpr Iterator begin() const { return {this, 0}; }
    constexpr Iterator end() const { return {this, empty() ? 0 : size()}; }

private:
    static constexpr bool within(int at, int start, int count) {
        return static_cast<uint32_t>(at) - static_cast<uint32_t>(start) < static_cast<uint32_t>(count);
    }
};

namespace PBC {  // plot building constants

inline constexpr float CELL_SIZE = 2.5f;
inline constexpr int GRID_CELLS = static_cast<int>(MC::PLOT_SIZE / CELL_SIZE);
inline constexpr float GATE_WIDTH_CELLS = 2.1f;

inline constexpr IdName TILE_SOIL = "tile_soil";
inline constexpr IdName TILE_FLOOR = "tile_floor";
inline constexpr IdName TILE_WALL = "tile_wall";
inline constexpr std::array<IdName, 3> BUILD_ITEMS{TILE_SOIL, TILE_FLOOR, TILE_WALL};
inline constexpr std::array<IdName, 1> TERRAIN_ITEMS{TILE_SOIL};

inline constexpr float PLOT_SURFACE_Y = 0.12f;  // grass above the plot's origin
inline constexpr float BASE_GROUND_Y = PLOT_SURFACE_Y;
inline constexpr float FLOOR_THICKNESS = 0.06f;
inline constexpr float WALL_HEIGHT = 2.2f;
inline constexpr float WALL_THICKNESS = 0.1f;
inline constexpr float TILE_FIT_SCALE = 1.02f;  // neighbouring tiles overlap slightly
inline constexpr float HORIZONTAL_TILE_FIT_SCALE = 1.08f;
inline constexpr float WALK_SLAB_HEIGHT = 0.14f;
inline constexpr float SOIL_WALK_SINK = 0.04f;  // one walks this far below the soil model's top

// The gate opens in the middle of the +z edge, before these columns.
inline constexpr std::array<int, 2> ENTRANCE_GATE_XS{13, 14};

constexpr float plot_half() { return MC::PLOT_SIZE / 2; }
constexpr float grid_margin() { return (MC::PLOT_SIZE - GRID_CELLS * CELL_SIZE) / 2; }
constexpr float gate_width_m() { return CELL_SIZE * GATE_WIDTH_CELLS; }
constexpr float wall_edge_z() { return CELL_SIZE / 2; }
constexpr float tile_fit_span() { return CELL_SIZE * TILE_FIT_SCALE; }
constexpr float horizontal_tile_span() { return CELL_SIZE * HORIZONTAL_TILE_FIT_SCALE; }
constexpr float wall_foot_min() { return PLOT_SURFACE_Y + 0.01f; }

constexpr bool is_valid_cell(int cell_x, int cell_y) { return cell_x >= 0 && cell_y >= 0 && cell_x < GRID_CELLS && cell_y < GRID_CELLS; }
constexpr bool is_valid_cell(Cell cell) { return is_valid_cell(cell.cell_x, cell.cell_y); }

// The cell's centre at height 0.
Vec3 cell_to_local(int cell_x, int cell_y);
inline Vec3 cell_to_local(Cell cell) { return cell_to_local(cell.cell_x, cell.cell_y); }
// May lie outside the grid: the plot's margin of one metre belongs to no valid cell.
Cell world_to_cell(const Vec3& plot_origin, const Vec3& world);
inline Cell local_to_cell(const Vec3& local) { return world_to_cell(Vec3(0.0f), local); }

enum class TileKind { horizontal, wall };
constexpr TileKind tile_kind(Id tile_id) { return tile_id == TILE_WALL ? TileKind::wall : TileKind::horizontal; }
constexpr TileLayer tile_layer(Id tile_id) { return tile_id == TILE_WALL ? TileLayer::wall : TileLayer::ground; }

float horizontal_surface_y(Id tile_id);  // where a flat tile's model sits
float floor_top_y(Id tile_id);           // what one stands on
float surface_y_for_cell(std::span<const Tile> tiles, int cell_x, int cell_y);
// A wall's foot clears whatever lies on its own cell and on the four beside it.
float wall_base_y(std::span<const Tile> tiles, int cell_x, int cell_y);

Vec3 tile_color(Id tile_id);
std::string_view tile_model(Id tile_id);  // path in the packaged data, "" for what is no tile
Text tile_label(Id tile_id);

}  // namespace PBC
