// The rows that BuildingCatalog is made of; nobody else reads them. In a row `model` is a path below the
// farm's model folder unless it begins at the root of the packaged data, and nothing is derived yet.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "rules/building_def.h"

namespace building_tables {

std::span<const BuildingDef> facilities();
std::span<const BuildingDef> houses();
std::span<const BuildingDef> wooden_doors();
std::span<const BuildingDef> tropical_kit();
std::span<const BuildingDef> tropical_stairs();
std::span<const BuildingDef> wooden_stairs();
std::span<const BuildingDef> lights();
std::span<const BuildingDef> pets();

// Records hold views; made-up text that they need lives on here as long as the program.
std::string_view keep(std::string text);

// The record of a piece of the cozy house kit, whatever its number; none for other names.
std::optional<BuildingDef> kit_def(std::string_view name);

std::span<const BuildingDef> farm_props();
std::span<const BuildingDef> fantasy();
std::span<const BuildingDef> beds();
std::span<const BuildingDef> rocks();
std::span<const BuildingDef> indoor_plants();
std::span<const BuildingDef> vegetation();

}  // namespace building_tables
