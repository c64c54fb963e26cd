// What everything that reacts to water asks about a point: is it in water and how deep, and where is the surface here.
// Feet, wheels, animals and fireflies ask on every step, so an answer takes well under a microsecond.
//
//   const MC::WaterQuery water = farm_water_query::query_at(this, feet);
//   if (water.in_water) ...
#pragma once

#include "engine/scene/node.h"
#include "rules/map.h"

// A lake, a pond or a river: a node that also is this and has joined the group `farm_water`. It need not know the
// ground: nothing is water where the ground lies above the surface, nor inside a hill.
class WaterSurface {
public:
    virtual ~WaterSurface() = default;
    virtual float sample_surface_y(const Vec3& at) const = 0;                           // not a number where it has none
    virtual float sample_swim_y(const Vec3& at) const { return sample_surface_y(at); }  // as its waves lift a swimmer
};

namespace farm_water_query {

// The point is where a body stands: its feet are in water up to a hand's breadth above the surface. `from` is any node
// of the world; without one, the map answers.
MC::WaterQuery query_at(const Node* from, const Vec3& world);
// The highest surface over or under the point; not a number where there is none.
float sample_surface_y(const Node* from, const Vec3& world);
// How high a swimmer floats there; not a number where there is no water.
float sample_swim_y(const Node* from, const Vec3& world);

}  // namespace farm_water_query
