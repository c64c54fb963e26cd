// RoomLamps: tells the lamps of a house apart from those out of doors, which leave its rooms dark. A house bought whole has
// none: by night, when its windows glow, the room in which the player stands gets a warm light.
#pragma once

#include "engine/render/lights.h"

struct HeldPlot;

class RoomLamps {
public:
    void mark(const Node3D& player, const HeldPlot& plot, const Vec3& origin);        // cheap while neither plot nor lamps change
    void light_room(const Node3D& player, const HeldPlot& plot, const Vec3& origin);  // after mark()
    void leave_room();

private:
    Weak<Lamp> _warm;
    uint32_t _buildings = 0;
    size_t _lights = 0;
};
