#include "game/plots/soil_walk_rim.h"

#include "rules/plot_grid.h"

namespace {

constexpr float VIS_FIT = 0.88f;  // the share of the bed one sees that one also feels

}  // namespace

SoilWalkRim::Measures SoilWalkRim::measures(float visual_span, float lid_y) {
    const float base = std::max(visual_span, 0.4f) * VIS_FIT, center = base * PBC::SOIL_WALK_XZ;
    return {center, std::max((base - center) / 2, 0.08f), lid_y, PBC::PLOT_SURFACE_Y - 0.02f};
}

std::array<Vec3, 8> SoilWalkRim::hull_points(const Measures& m) {
    const float center = std::max(m.center_span, 0.2f) / 2, outer = center + std::max(m.rim_width, 0.05f);
    const float top = std::max(m.lid_y, m.outer_y + 0.02f), base = std::max(m.outer_y, 0.0f);
    return {{{-center, top, -center},
             {center, top, -center},
             {center, top, center},
             {-center, top, center},
             {-outer, base, -outer},
             {outer, base, -outer},
             {outer, base, outer},
             {-outer, base, outer}}};
}
