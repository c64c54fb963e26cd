// What was fitted by eye with build/workshop: where a lamp sits, how a tool lies in the hand. Small tables in the packaged
// data, JSON objects with an entry for each thing. One that is missing or damaged says nothing.
#pragma once

#include "base/json.h"
#include "base/math.h"

#include <memory>

using FittedTable = std::shared_ptr<const Json>;

// Always an object. Read anew when its file has changed, so that what was just saved shows at once. `path` is that in the
// packaged data.
FittedTable fitted_table(const std::string& path);
// From now on this one in place of the file's, for whoever fits; nullptr: the file's again.
void try_fitted(const std::string& path, FittedTable table);

// Both [x, y, z] and {"x": ...} are understood; what is no vector is the other one.
Vec3 fitted_vector(const Json& json, const Vec3& otherwise = Vec3(0));
Quat fitted_turn(const Json& degrees);
// The angles, in radians, that from_angles turns back into this; also for what points straight up, where one is free.
Vec3 angles_of(const Quat& turn);
