// Where something new appears, or he came back to: the player is set beside it on the same floor, through no wall, and not into
// a nook that he could not leave.
#pragma once

#include "engine/physics/physics_world.h"

class LocalPlayer;

// To the free place nearest to that one, itself included, from which one can walk `out_m` away from it. These bodies are no
// obstacle on the way there. False: there is no free place, and nobody moves.
bool step_beside(LocalPlayer& player, const Vec3& feet, float out_m, const std::array<const Node*, 3>& through = {});
