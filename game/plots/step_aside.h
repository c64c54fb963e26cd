// Nobody is walled in: whoever stands in a solid thing that has just been built is set beside it, and onto a floor.
#pragma once

class FarmBuilding;

void step_aside_from(const FarmBuilding& building);
