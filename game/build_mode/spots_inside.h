// What the sources behind find_spot share: where the pointer's ray ends among the cells of a plot.
#pragma once

#include "game/build_mode/spots.h"
#include "rules/building_place.h"

#include <algorithm>
#include <cmath>

constexpr float FARTHEST_M = 120;
constexpr float NUDGE_M = 0.002f;  // past the line between two cells

struct RayEnd {
    Cell cell;
    Vec3 point;
};

// Goes along the ray from cell to cell, from the eye on, until `ends(cell, from, to)` gives a distance along it.
template <class Ends> std::optional<RayEnd> walk_cells(const BuildRay& ray, Ends ends) {
    const float low = PBC::cell_to_local(0, 0).x - PBC::CELL_SIZE / 2;
    const float last = ray.way.y < -1e-4f ? std::min(FARTHEST_M, (PBC::PLOT_SURFACE_Y - ray.from.y) / ray.way.y) : FARTHEST_M;
    // To the next of the lines between the cells, of one axis.
    const auto next_line = [low](float at, float way) {
        if (std::fabs(way) < 1e-5f) return INFINITY;
        const float line = std::floor((at - low) / PBC::CELL_SIZE + (way > 0 ? 1.0f : 0.0f)) * PBC::CELL_SIZE + low;
        return std::max((line - at) / way, 0.0f);
    };
    for (float from = 0; from < last;) {
        const Vec3 here = ray.at(from + NUDGE_M);
        const float to = std::min(last, from + NUDGE_M + std::min(next_line(here.x, ray.way.x), next_line(here.z, ray.way.z)) + NUDGE_M);
        const Cell cell = PBC::local_to_cell(here);
        if (PBC::is_valid_cell(cell))
            if (const std::optional<float> end = ends(cell, from, to)) return RayEnd{cell, ray.at(*end)};
        from = to;
    }
    const auto ground = ray.ground();
    return ground ? std::optional(RayEnd{PBC::local_to_cell(*ground), *ground}) : std::nullopt;
}

// Where the ray crosses that height within the cell. One that comes from above and enters the cell lower meets its side.
inline std::optional<float> height_met(const BuildRay& ray, float height, float from, float to) {
    const float enters = ray.at(from).y, leaves = ray.at(to).y;
    if ((enters >= height && leaves <= height) || (enters <= height && leaves >= height && ray.way.y > 0))
        return std::fabs(ray.way.y) < 1e-4f ? from : clamp((height - ray.from.y) / ray.way.y, from, to);
    return enters < height && ray.from.y > height ? std::optional(from) : std::nullopt;
}

// Of what stands on cells, and of what stands anywhere.
std::optional<BuildSpot> grid_spot(const BuildChoice& choice, const BuildRay& view, const BuildPlace& place);
std::optional<BuildSpot> free_spot(const BuildChoice& choice, const BuildRay& ray, const BuildPlace& place);

// A house and its roof fit a platform in one way: whoever points at it, or at what stands on it, means that. Its stairs lead
// up to it from outside, on the side that they are turned to.
std::optional<Cell> cell_of_platform(const BuildChoice& choice, const BuildRay& ray, const std::optional<RayEnd>& met,
                                     BuildingCatalog::Buildings buildings);
