// The collision layers of the game's worlds, and who looks at which. The engine gives the bits no meaning.
#pragma once

#include <cstdint>

constexpr uint32_t LAYER_GROUND = 1u << 0;      // ground, props, border walls, people, pets
constexpr uint32_t LAYER_FADES = 1u << 1;       // solid, but for the view: trees, lamps and stalls fade before it
constexpr uint32_t LAYER_VEHICLE = 1u << 2;     // driven vehicles
constexpr uint32_t LAYER_TILE_FADES = 1u << 3;  // buildings and parked vehicles like that
constexpr uint32_t LAYER_KERB = 1u << 4;        // met by vehicles' bodies only, where one steps over what they cannot climb
constexpr uint32_t LAYER_PLOT = 1u << 7;        // volumes to pick a plot by: no ray hits them
constexpr uint32_t LAYER_TILE = 1u << 8;        // tiles, buildings, a plot's walking slab
constexpr uint32_t LAYER_SOIL = 1u << 9;        // soil beds
constexpr uint32_t LAYER_FENCE = 1u << 10;
constexpr uint32_t LAYER_IMPLEMENT = 1u << 11;  // implements one can walk on

constexpr uint32_t BUILDING_MASK = LAYER_TILE | LAYER_TILE_FADES;
constexpr uint32_t PLAYER_MASK = LAYER_GROUND | LAYER_FADES | BUILDING_MASK | LAYER_SOIL | LAYER_FENCE | LAYER_IMPLEMENT;
constexpr uint32_t CAMERA_MASK = LAYER_GROUND | LAYER_TILE;
constexpr uint32_t PICK_MASK = LAYER_PLOT | BUILDING_MASK;
constexpr uint32_t VEHICLE_GROUND_MASK = LAYER_GROUND | LAYER_FADES | BUILDING_MASK | LAYER_SOIL;
constexpr uint32_t VEHICLE_MASK = VEHICLE_GROUND_MASK | LAYER_FENCE;
constexpr uint32_t PET_MASK = VEHICLE_MASK | LAYER_VEHICLE;
