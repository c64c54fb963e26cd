// What the player sees while he builds: which thing of his plot stands where he points, and whether he would see what he is
// about to set down.
#pragma once

#include "game/build_mode/spots.h"

class LocalPlayer;

namespace Sight {

// The first building on the pointer's way; what is on its way out does not count. Who points through its windows at mere
// lawn means the building. `house`: also if something small stands there, as for an animal that needs a home.
const Building* building_ahead(const LocalPlayer& player, const Property& plot, const Vec3& origin, const BuildRay& ray,
                               bool house = false);
// Nothing behind it is meant, and it is no building.
bool implement_ahead(const LocalPlayer& player, const Vec3& origin, const BuildRay& ray);
// They roam: what counts is where one sees them, and none is meant behind a building that is not its home.
const Animal* animal_near(const LocalPlayer& player, const Property& plot, const Vec3& origin, const BuildRay& ray);

// Some of that place, and not behind a panel. An upper wall over the one that is pointed at may stand above the picture.
bool in_picture(const LocalPlayer& player, const Box3& place);
// In a closed house, behind it, or over the ceiling. What stands between the view and the player gives way.
enum class Cover : uint8_t { none, small, house };
Cover cover_of(const LocalPlayer& player, const Box3& thing);

}  // namespace Sight
