// The makers of what stands in the town by hand: models, lamps, and one model at many places.
#pragma once

#include "engine/resources/places.h"

class TerrainView;
class TownLights;

// Both outlive the makers. Points and groups need no maker.
void add_town_makers(PlaceMakers& makers, TownLights& lights);

// Sets a thing onto the ground: what its own height was above the level ground stays its height above this one.
void stand_on_ground(Node3D& thing, const TerrainView& terrain);
