// WaterShape: where a lake, a pond or a river has water and how high it stands, as a plain value that any thread may
// ask. Like the map it knows no ground.
#pragma once

#include "rules/map.h"

struct WaterShape {
    // A round or oval lake, level.
    Vec2 center{0}, radius{0};
    float level = 0;
    // Or the map's river: it leaves the pond at that level and falls evenly to the lake's.
    bool river = false;
    float source_level = 0;

    float surface_y(Vec2 at) const;   // not a number where it has none
    float level_near(Vec2 at) const;  // the same, going on beyond its edges
    struct Reach {
        Vec2 low, high;
    };
    Reach reach() const;  // the corners of what it can cover at most
};
