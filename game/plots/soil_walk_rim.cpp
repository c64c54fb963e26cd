/*
 * Computes the eight corners of a bed's walkable hull, each side on its own: sloped where it is
 * free, upright where another bed joins.
 */
#include "game/plots/soil_walk_rim.h"

#include "rules/plot_grid.h"

namespace {

constexpr float SLOPE_M = 0.28f;  // seen from above
constexpr float SEAM_M = 0.02f;   // by which lids that meet overlap

}  // namespace

std::array<Vec3, 8> SoilWalkRim::hull_points(float lid_y, uint8_t beside) {
    // Each joined lid reaches 0.02 m past the cell's border, so two of them share 0.04 m.
    const float edge = PBC::horizontal_tile_span() / 2, joint = PBC::CELL_SIZE / 2 + SEAM_M;
    const auto top = [&](Beside side) { return beside & side ? joint : edge - SLOPE_M; };
    const auto base = [&](Beside side) { return beside & side ? joint : edge; };
    // Keeps the lid at least at the plot's surface, so the hull never becomes flat.
    const float low = PBC::PLOT_SURFACE_Y - 0.02f, high = std::max(lid_y, low + 0.02f);
    return {{{-top(MINUS_X), high, -top(MINUS_Z)},
             {top(PLUS_X), high, -top(MINUS_Z)},
             {top(PLUS_X), high, top(PLUS_Z)},
             {-top(MINUS_X), high, top(PLUS_Z)},
             {-base(MINUS_X), low, -base(MINUS_Z)},
             {base(PLUS_X), low, -base(MINUS_Z)},
             {base(PLUS_X), low, base(PLUS_Z)},
             {-base(MINUS_X), low, base(PLUS_Z)}}};
}
