// DoorKeys: the interact key opens and closes the doors of one's own land. A child of the player.
#pragma once

#include "engine/scene/node.h"

class DoorKeys : public Node {
public:
    DoorKeys() : Node("DoorKeys") {}

private:
    void ready() override;
    bool turn(class PlotDoor& door);
};
