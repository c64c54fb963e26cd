// Where the guide's steps are done: a counter in town, or the very bed, tree or car.
#pragma once

#include "base/math.h"
#include "records/quest.h"

#include <optional>

class GameNet;
class Node;

// `before`: where it was; of several beds that would do, it stays at that one while he sees it.
std::optional<Vec3> waypoint_of(const Node& from, const Quest& quest, const std::optional<Vec3>& before = {});
Vec3 way_to(const Node& from, const Vec3& waypoint);  // where to walk or drive first
// The land has one gate, toward +z. Who comes from another side, or leaves for one, is led along the streets, not over the
// fence: where to first. Nothing: straight on.
std::optional<Vec3> around_fence(const Vec3& plot, const Vec3& from, const Vec3& to);
std::optional<Vec3> guide_place(const Node& from);         // where she stands
bool has_soil_to_lay(const GameNet& net);                  // there are fewer beds than the step wants sown
bool still_grows(const GameNet& net, const Quest& quest);  // what the step waits for
