// ValleysEnd: tells whoever comes to the unseen walls around the world that the valley ends there: a driver as his vehicle
// begins to roll out, which takes a while, and everybody who then stands before the wall.
#pragma once

#include "engine/scene/node.h"

class ValleysEnd : public Node {
    void ready() override;

    enum class Told : uint8_t { nothing, slowed, stands };
    Told _told = Told::nothing;  // until he has turned round
};
