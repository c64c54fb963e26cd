// How the player comes to stand somewhere without having walked there: brought, sent, or down from a flight. Whatever
// carries him lets go first, and he stands on the ground, free to walk, in no wall and no closed silo.
#pragma once

#include "base/math.h"

class LocalPlayer;
class Node;

void let_go(LocalPlayer& player);  // of seat and wheel; the vehicle stays where it is
// On the ground there or at the nearest free place. False: no land is there, and nobody moves.
bool arrive(LocalPlayer& player, float x, float z);
// False: something solid has come to be where he stands, as when one builds around him. With a thing, it alone counts.
bool has_room(const LocalPlayer& player, const Vec3& feet, const Node* thing = nullptr);
// Onto what lies below that place; from under the ground, up to it.
void come_down(LocalPlayer& player, Vec3 from);
