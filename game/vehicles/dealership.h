// Dealership: the dealer's yard in town: bays in which vehicles are handed over, and barriers that lift for whoever drives
// in by the entrance or out by the exit. Below the place of the town's data that has bays and barriers.
#pragma once

#include "game/common/driving.h"

#include <vector>

class BodyStore;

class Dealership : public Node3D, public DealerYard {
public:
    Dealership();
    std::optional<Transform> bay(int number) const override;

private:
    struct Gate {
        Weak<Node3D> arm;
        bool entrance;
        float open = 0;  // 1: lifted
    };
    void ready() override;
    void frame(float delta_s) override;
    void move(Gate& gate, const Node3D* vehicle, float delta_s);

    std::vector<Gate> _gates;
    Vec3 _middle{0};  // of the bays
};

class PlaceMakers;
void add_dealership(PlaceMakers& makers);
