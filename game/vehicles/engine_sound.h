// VehicleEngineSfx: the engine of the player's own vehicle: one loop, higher and louder the faster it turns.
#pragma once

#include "base/id.h"
#include "engine/audio/sound_player.h"

class VehicleEngineSfx : public SoundPlayer {
public:
    explicit VehicleEngineSfx(Id vehicle) : SoundPlayer("EngineSfx"), _vehicle(vehicle) {}

    void set_running(bool on);
    void tick(float rpm, float pedal);  // both 0..1; once a step

private:
    Id _vehicle;
    float _db = RESTING_DB, _pitch = RESTING_PITCH;
    static constexpr float RESTING_DB = -28, RESTING_PITCH = 0.92f;
};
