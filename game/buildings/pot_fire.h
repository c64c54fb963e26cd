// The fire under a cooking pot by its age, and the colour of what simmers in it.
#pragma once

#include "base/color.h"
#include "base/math.h"
#include "records/plot.h"

namespace PotFire {

constexpr const char* PATH = "resources/buildings/craft_pot_fuel_overrides.json";  // in the packaged data; may be absent

// What is seen so many seconds after the fire was lit.
struct Burn {
    bool logs, charcoal;  // logs that are nearly gone blink
    int smoke;            // puffs in the air; 0: none yet
};
Burn burn_at(Id fuel, double age_s);
double age_of(const Building& pot, double now);  // `now` as the server counts

struct Broth {
    Color deep, middle, foam;
};
const Broth& broth_of(Id product);  // of an idle pot too

}  // namespace PotFire
