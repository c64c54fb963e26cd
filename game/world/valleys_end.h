// ValleysEnd: tells whoever comes to the unseen walls around the world that the valley ends there.
#pragma once

#include "engine/scene/node.h"

class ValleysEnd : public Node {
    void ready() override;

    bool _told = false;  // until he has turned round
};
