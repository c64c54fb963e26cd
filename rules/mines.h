// The mines: a level yard with four hills of rock, each with its halls, and the boulders around them. Where rock, hall
// and tunnel are follows from this alone, on the client, which builds the hills, as on the server, which checks digs.
//
// A hill is a grid of cells of 1 m. What players dig is kept by the cells' numbers for ever: a hill's corner, the size
// and order of its grid and its shape must never change.
#pragma once

#include "base/id.h"
#include "base/math.h"
#include "rules/map.h"

#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace Mines {

inline constexpr Vec3 YARD{-1300, MC::H_PLAINS, -670};
inline constexpr float YARD_RADIUS = 84;
inline constexpr IdName YARD_ID = "yard_caves";  // as which the boulders are known

// --- hills -----------------------------------------------------------------------------------------------------------

inline constexpr int SIDE = 48, HIGH = 16, CELLS = SIDE * SIDE * HIGH;
inline constexpr float SHELL_M = 2;  // of the rock toward the open air nobody digs away

// A faceted dome: what lies behind all of its planes. In the hill's own metres, from its corner.
struct Plane {
    Vec3 out;
    float away;
};
using Dome = std::vector<Plane>;
// From a hall out into the open.
struct Tunnel {
    Vec2 from, way;  // `way` has the length 1
    float length, half_width, high;
};
struct Hill {
    std::string_view cave_id;
    Vec3 corner;              // of its cell 0; below it is the ground
    std::vector<Dome> rocks;  // that make up the hill
    std::vector<Dome> halls;
    std::vector<Tunnel> tunnels;
};

std::span<const Hill> hills();
const Hill* hill(std::string_view cave_id);  // nullptr: there is none

// How far outside the hill a point lies, in its own metres; negative inside it.
float outside_by(const Hill& hill, const Vec3& point);
// Which of the hill's faces a point on its skin belongs to.
int face_at(const Hill& hill, const Vec3& point);
// Metres of rock around a point; negative in halls, in tunnels and in the open.
float rock_around(const Hill& hill, const Vec3& point);

// Within a hill: in its rock, its halls or its tunnels. Not on the meadow before the mouth.
bool contains(const Hill& hill, const Vec3& world_point);

constexpr int cell_number(int x, int y, int z) { return (y * SIDE + z) * SIDE + x; }
constexpr Vec3 cell_middle(int cell) {
    return {static_cast<float>(cell % SIDE) + 0.5f, static_cast<float>(cell / (SIDE * SIDE)) + 0.5f,
            static_cast<float>(cell / SIDE % SIDE) + 0.5f};
}
// Rock that was never dug and may be.
bool diggable(const Hill& hill, int cell);

// The cells that one blow of the pick at a place in the world takes out, dug ones among them: as wide and high as a
// person, so that one walks into the new hole.
std::vector<int32_t> cells_of_blow(const Hill& hill, const Vec3& world_point);

// --- boulders --------------------------------------------------------------------------------------------------------

struct Boulder {
    int anchor;  // its number in the yard, from 1
    std::string_view model;
    float scale, yaw;
    Vec3 place;  // of its foot
};
inline constexpr int BOULDER_HITS = 5;
inline constexpr float BOULDER_BACK_S = 60;
inline constexpr int STONE_PER_HIT = 2;
inline constexpr float TRUCK_NEAR_M = 12;  // a stone truck so near takes what the bag cannot

std::span<const Boulder> boulders();
const Boulder* boulder(int anchor);

}  // namespace Mines
