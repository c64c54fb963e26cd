// How a thing in the world takes part in the picture, the same for every drawn node. A plain value:
//   DrawSettings s = tree->settings();  s.casts_shadow = false;  tree->set_settings(s);
#pragma once

#include <cstdint>

struct DrawSettings {
    uint32_t layers = 1;  // a camera draws what shares a bit with its mask; layer 20 is bit 19
    bool casts_shadow = true;
    bool receives_shadow = true;
    float near_m = 0, far_m = 0;  // drawn only between these distances of the camera; far 0: as far as it sees
    float fade_m = 0;             // over this length before far_m it shrinks into its foot
    float sorting_offset = 0;     // metres toward the camera, for see-through things lying on others
    float sorting_step = 0;       // soft see-through things need no exact order: those of a kind in one such step go together
    bool gives_way = false;       // not drawn while it hides what the camera looks at; its shadow stays
    float detail = 1;             // above 1 keeps fine detail levels for longer
    bool operator==(const DrawSettings&) const = default;
};

constexpr uint32_t layer(int number) { return 1u << (number - 1); }  // 1..20
