// Whether a building may be taken away, and why not: asked by build mode before the click and by the server when it
// answers, so that both say the same. Nothing may be left hanging in the air, and nothing that lies in it may be lost.
#pragma once

#include "rules/placement.h"

namespace Placement {

Verdict can_take_away(const Property& plot, const Building& building);

}  // namespace Placement
