// How the cozy house kit stacks up. A house rests on foundation blocks; its stories, 0 to 3, are one wall high
// each, a story beginning where the walls below it end. Every answer is computed from the plot's buildings.
//
// A wall stands on one side of its cell: rotation 0 is the +z side, 1 +x, 2 -z, 3 -x. A foundation or floor
// carries what stands on its own cell and on the eight around it.
// Heights answer NO_SUPPORT where nothing carries. Stories beyond the last count as the last.
#pragma once

#include <span>

#include "rules/building_place.h"

namespace BuildingCatalog {

using Tiles = std::span<const Tile>;

bool is_diy_wall(Id building_id);
bool is_diy_floor(Id building_id);
bool is_foundation(Id building_id);

Cell across(int cell_x, int cell_y, int rotation);  // the cell beyond that side
// The middle of the edge that a wall stands on.
Vec2 diy_wall_anchor_xz(const Building& wall);

// What lies under a point.
float support_ground_y_at(Tiles tiles, Vec2 local_xz);
float diy_foundation_y_at(Buildings buildings, Vec2 local_xz);
float diy_support_y_at(Buildings buildings, Vec2 local_xz);  // foundations and floors
float diy_support_y_at_story(Buildings buildings, Vec2 local_xz, int story = 0);
float support_floor_y_at(Buildings buildings, Tiles tiles, Vec2 local_xz);  // the highest there is, tops of walls included
// What a free thing stands on: a room's floor, the floor of the story over a foundation or on a balcony, else the ground.
float free_floor_y_at(Buildings buildings, Tiles tiles, Vec2 local_xz, int story = 0);

// The highest that a free thing may be put there. Upstairs, where there is a floor, it has the same room as below.
float max_place_y_at(Buildings buildings, Vec2 local_xz, Id building_id, int story = 0);

// Where the foot of a new piece goes. Away from foundations a floor lies on the lawn, a little sunk into it.
inline constexpr float LAWN_FLOOR_Y = PBC::PLOT_SURFACE_Y - 0.02f;
float diy_floor_place_y_at(Buildings buildings, Vec2 local_xz, int story = 0);
float diy_wall_foot_y_at_story(Buildings buildings, int cell_x, int cell_y, int rotation, int story, Tiles tiles = {});
float diy_wall_stack_foot_y(Buildings buildings, int cell_x, int cell_y, int rotation, Tiles tiles = {});
float support_roof_y_at(Buildings buildings, Vec2 local_xz);
// Of a piece on cells, which remembers the story on which it was set; 0 for all that is not of the kit.
float kit_foot_y(Buildings buildings, Tiles tiles, const Building& piece, int story);

// The top of a wall; one stored lower than its support is taken to stand on it.
float diy_wall_top_y_effective(const Building& wall, Buildings buildings);
// From either side of the edge, unlike diy_max_working_story, which counts each side for itself.
bool diy_wall_covers_edge(const Building& building, int cell_x, int cell_y, int rotation);
int diy_wall_story_count(Buildings buildings, int cell_x, int cell_y, int rotation);
bool diy_floor_covers_story(Buildings buildings, int cell_x, int cell_y, int story);
int diy_max_working_story(Buildings buildings);

// In a room of a house built piece by piece; one that has no ceiling yet, or an open stairwell, has walls on most sides.
bool under_diy_ceiling(Buildings buildings, const Vec3& local_pos);
bool between_diy_walls(Buildings buildings, const Vec3& local_pos);
// In any house, bought whole or built so; `unfinished`: between its walls alone counts, too.
bool in_a_house(Buildings buildings, const Vec3& local_pos, bool unfinished = true);
bool diy_roof_walls_ok(Buildings buildings, Vec2 local_xz);  // a wall is close enough to carry a ceiling
// The middle of a wide room lies out of every wall's reach: there a ceiling joins others that lie beside it on two sides, at
// this height.
float roof_beside_y_at(Buildings buildings, Vec2 local_xz);
bool carries_ceiling(Buildings buildings, Vec2 local_xz);  // by either
bool diy_stairs_footing_ok(Buildings buildings, const Vec3& local_pos, Id building_id, float rot_y = 0.0f);
bool diy_stairs_clear_of_walls(Buildings buildings, const Vec3& local_pos, Id building_id, float rot_y = 0.0f);

}  // namespace BuildingCatalog
