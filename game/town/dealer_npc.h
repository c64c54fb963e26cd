// DealerNpc: the seller behind the dealer's counter. He turns to whoever comes near and talks to him; alone he stands still.
#pragma once

#include "engine/scene/node3d.h"

class PlaceMakers;
class PlayerVisual;

class DealerNpc : public Node3D {
public:
    DealerNpc();

private:
    void ready() override;
    void frame(float delta_s) override;
    PlayerVisual* _figure;
    bool _engaged = false;
};

void add_dealer(PlaceMakers& makers);
