// The makers of what stands in the town by hand: models, lamps, and one model at many places.
#pragma once

#include "base/jobs.h"
#include "engine/resources/places.h"

class TerrainView;
class TownLights;

// Both outlive the makers. Points and groups need no maker.
void add_town_makers(PlaceMakers& makers, TownLights& lights);

// The bodies of models that are hit triangle by triangle, made in the background. Whoever holds the job holds them.
JobPtr prepare_bodies(const std::vector<PlaceRow>& rows);

// Sets a thing onto the ground: what its own height was above the level ground stays its height above this one.
void stand_on_ground(Node3D& thing, const TerrainView& terrain);
