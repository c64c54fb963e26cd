// The course: ramps, steps, gaps under one foot, rocks, drops, soil beds and floors, on which the player's way of walking is
// tried. One table serves the page on which developers walk and the tests that measure.
#pragma once

#include "engine/scene/node3d.h"

namespace Course {

constexpr float FLOOR_Y = 0, RESET_Y = -8;
constexpr Vec3 SPAWN{0, 2, 0}, CURB{-6, 0.18f, 8}, FLAT{-14, 0, -4}, BLOCK{32, 1.5f, 8};
// A pair of strips on which one foot stands so much higher than the other.
struct Gap {
    float higher, z;
};
constexpr Gap GAPS[] = {{0.10f, 22}, {0.18f, 27}, {0.28f, 32}, {0.40f, 37}};
struct Ramp {
    Vec3 foot;  // it rises along +x
    float angle_deg, length, width;
};
constexpr Ramp RAMPS[] = {{{8, 0, -10}, 15, 8, 2.4f},
                          {{18, 0, -10}, 30, 8, 2.4f},
                          {{28, 0, -10}, 45, 7, 2.4f},
                          {{38, 0, -10}, 60, 6, 2.4f},
                          {{46, 0, 14}, 32, 10, 2}};

void build(World3D& world);

}  // namespace Course
