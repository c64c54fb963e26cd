// Who takes the fuel can in hand and puts it away: a node that also is this and has joined the group `fuel_can_use`.
#pragma once

class FuelCanUser {
public:
    virtual ~FuelCanUser() = default;
    virtual bool is_holding_can() const = 0;
    virtual void set_holding_can(bool on) = 0;
};
