// Where the lights of a lamp sit: one that a developer placed by eye stands in a packaged table, any other has the one
// light of its catalog record.
#pragma once

#include "base/color.h"
#include "engine/models/model.h"

#include <vector>

class Json;

struct LampLight {
    Transform place;  // in the building; shines along its own +z
    Color color{1.0f, 0.92f, 0.75f};
    float energy = 4, range_m = 12, cone = 0;  // half its opening in radians; 0: all around
    MeshPtr bulb;                              // glows beside it; none for most
    Transform bulb_place;                      // as seen from the light
};

namespace LightRig {

constexpr const char* PATH = "resources/buildings/light_rig_overrides.json";  // in the packaged data; may be absent

std::vector<LampLight> lights_of(Id building_id);
std::vector<LampLight> read_lights(const Json& building);  // one entry of the table

}  // namespace LightRig
