// A terrain as one sees it from far away: whatever rises above the plains, in steps of 64 m, and these as a flat floor.
#pragma once

#include "engine/render/far_land.h"
#include "engine/terrain/terrain.h"

struct GroundLayers;

std::shared_ptr<FarLand> make_far_land(const Terrain& terrain, const GroundLayers& layers);
