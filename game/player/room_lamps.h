// RoomLamps: tells the lamps of a house apart from those out of doors, which leave its rooms dark.
#pragma once

#include "engine/scene/node3d.h"

struct HeldPlot;

class RoomLamps {
public:
    void mark(const Node3D& player, const HeldPlot& plot, const Vec3& origin);  // cheap while neither plot nor lamps change

private:
    uint32_t _buildings = 0;
    size_t _lights = 0;
};
