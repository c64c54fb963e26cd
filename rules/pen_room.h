// Where in a pen an animal finds its place.
#pragma once

#include "rules/placement.h"

#include <optional>

namespace Placement {

// The cell that is nearest to that point, of those where the animal may be put; where it may nowhere, of all.
std::optional<Cell> pen_cell_for(const Property& plot, const PlayerView& player, const Building& pen, Id animal_id, Vec2 local_xz);

}  // namespace Placement
