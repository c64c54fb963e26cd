// The texture layers of the land, by the numbers that the terrain's samples carry.
#pragma once

class TerrainView;

constexpr int TERRAIN_SLOTS = 9, PAVED_SLOT = 7;
void set_terrain_layers(TerrainView& terrain);
