// Where the player is and what he does, for the other players to see.
#pragma once

#include "base/id.h"
#include "base/math.h"

// The player's body or vehicle at this moment.
struct PlayerPose {
    Vec3 position{0};
    float rot_y = 0;  // radians
    bool sprinting = false, jumping = false, falling = false, swimming = false;
    float dive_pitch = 0;   // while swimming
    float strafe_lean = 0;  // -1..1
    bool in_vehicle = false;
    Id vehicle_id, hitch_id;
    float vehicle_steer = 0;
    bool field_work = false;  // the implement is at work
};

// The only thing that the session ever asks the game.
class PresenceSource {
public:
    virtual ~PresenceSource() = default;
    virtual bool player_pose(PlayerPose& pose) const = 0;  // false: there is no player now
};
