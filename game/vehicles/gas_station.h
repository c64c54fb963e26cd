// GasStation: the town's pumps. While the player holds the interact key beside one, his parked vehicle's tank fills; the
// server is told of it in parts, one at a time, and its word on tank and gold is final.
#pragma once

#include "engine/scene/node3d.h"
#include "game/common/interactable.h"

class FarmVehicle;
class FuelHose;
class Label3D;
class PlaceMakers;

class GasStation : public Node3D, public Interactable {
public:
    GasStation() : Node3D("GasStation") {}

    bool try_interact() override;
    float interact_distance() const override { return 5.5f; }
    Vec3 interact_position() const override;
    Text interact_prompt() const override { return can_fill() ? Text("ui.gas.offer") : Text(); }  // the pump's words tell
    bool can_fill() const;

private:
    void ready() override;
    void frame(float delta_s) override;

    Node3D* pump() const;  // the nearest one
    FarmVehicle* parked() const;
    bool key_held() const;
    void fill(float delta_s);
    void pour(float liters);
    void stop();
    void bill();
    void refused();
    void show_words();
    void show_hose();

    std::vector<Node3D*> _pumps;
    Weak<FarmVehicle> _into;  // that was filled last
    Label3D* _words = nullptr;
    FuelHose* _hose = nullptr;
    bool _told = false;  // why it ended; the key must be let go first
    bool _flows = false, _asked = false, _due = false, _last = false;
    float _next_bill_s = 0, _silent_s = 0;
    float _liters = 0, _owed = 0;  // that flowed since the last bill
    float _billed = 0;             // gold of the bill without an answer
};

void add_gas_stations(PlaceMakers& makers);
