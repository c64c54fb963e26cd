// PenAreas: where on one's own plot the animal that one is about to place may live: its ground glows green.
#pragma once

#include "engine/scene/node3d.h"
#include "records/plot.h"

class PenAreas : public Node3D {
public:
    PenAreas();
    // In every frame; no animal: nothing is shown. `origin`: of the plot, in the world.
    void show(const Property& plot, Id animal, const Vec3& origin);

private:
    uint32_t _shown = 0;  // which cells, as a sum; 0: none
};
