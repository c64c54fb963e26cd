// Dealership: the dealer's yard in town: bays in which vehicles are handed over, and barriers that lift for whoever drives
// in by the entrance or out by the exit. What is for sale stands in the free bays. Below the place of the town's data that
// has bays and barriers.
#pragma once

#include "base/json.h"
#include "game/common/driving.h"

#include <vector>

class FarmVehicle;

class Dealership : public Node3D, public DealerYard {
public:
    explicit Dealership(const Json& settings);  // "hedge": its corners x, z, x, z; "gate": the gap in it for whoever walks
    std::optional<Transform> bay(int number) const override;
    bool holds(const Vec3& place) const override;
    std::optional<Vec3> gate_between(const Vec3& from, const Vec3& to, bool drives) const override;

private:
    struct Gate {
        Weak<Node3D> arm;
        bool entrance;
        float open = 0;  // 1: lifted
    };
    void ready() override;
    void frame(float delta_s) override;
    void move(Gate& gate, const Node3D* vehicle, float delta_s);
    bool is_used(size_t bay) const;
    bool is_hedged(const Vec3& place) const;
    void plan_showroom();
    void show_next();

    std::vector<Gate> _gates;
    Vec3 _middle{0};  // of the bays
    float _radius = 14;
    Rect _hedge;
    Vec3 _gate{0};
    struct Bay {
        Id wished;  // the vehicle that is to stand there to be looked at
        Weak<FarmVehicle> shown;
    };
    std::vector<Bay> _bays;
    bool _changed = true;
    float _look_s = 0;  // until it looks again who stands in the bays
};

class PlaceMakers;
void add_dealership(PlaceMakers& makers);
