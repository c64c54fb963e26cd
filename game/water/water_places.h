// The makers of what stands by the water by hand: "fountain_water", "waterfall", and the "ladder" of a lookout.
#pragma once

#include "engine/resources/places.h"

void add_water(PlaceMakers& makers);
