// FuelCanInteract: petrol out of the bag into the own parked vehicle beside the player: a litre at a time, as long as the interact key is held. The
// server is told of all litres when the player lets go, and takes them out of the bag.
#pragma once

#include "game/common/fuel_can_user.h"
#include "game/vehicles/farm_vehicle.h"

class Label3D;

class FuelCanInteract : public Node3D, public FuelCanUser {
public:
    FuelCanInteract();
    bool is_holding_can() const override { return _held; }
    void set_holding_can(bool on) override;

private:
    void ready() override;
    void frame(float delta_s) override;
    bool can_pour() const;
    void pour(float delta_s);
    void stop();
    void answered();
    void refused();
    int64_t left() const;  // litres in the can
    FarmVehicle* parked() const;
    void show_words();

    Label3D* _words;
    bool _held = false, _pours = false, _asked = false;
    bool _told = false;       // why it ended; the key must be let go first
    int _poured = 0;          // whole litres that the server has not confirmed
    float _next = 0;          // of the coming litre
    float _silent_s = 0;      // since it was asked
    Weak<FarmVehicle> _into;  // where they went
};
