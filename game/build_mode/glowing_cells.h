// GlowingCells: where what lives and is about to be placed can go, on one's own plot: that ground glows green.
#pragma once

#include "engine/scene/node3d.h"
#include "rules/plot_grid.h"

#include <vector>

class GlowingCells : public Node3D {
public:
    GlowingCells();
    void show(const std::vector<Cell>& cells, const Vec3& origin);  // in every frame; of the plot, at the height to glow at

private:
    std::vector<Cell> _shown;
};
