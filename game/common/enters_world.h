// Who takes part in entering the world while the loading screen covers it: a node of the scene that also is this and
// has joined the group `enters_world`. They are asked in tree order.
#pragma once

#include "base/math.h"

class EntersWorld {
public:
    virtual ~EntersWorld() = default;
    // The ground is solid and the town stands. Who was never here begins at the newcomer's place.
    virtual void ground_ready(const Transform& newcomers_place) {}
    // False while something that the player would see at once is still being built. Asked every frame, and waited
    // for only a moment.
    virtual bool ready_to_show() { return true; }
    virtual void world_shown() {}  // the loading screen goes away now
};
