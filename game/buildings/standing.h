// Where a placed building stands on its plot: on the cells of its anchor or wherever it was put, lifted onto
// whatever carries it.
#pragma once

#include "rules/building_diy.h"

struct Standing {
    Vec3 position{0};  // plot-local
    float yaw = 0;     // radians
    int story = 0;     // of a floor of the cozy kit, over its foundation
    float taller = 1;  // a ladder is drawn out by that much, up to the floor that it leans at
};

// How large its model is drawn, before it is turned; none where there is no model.
Vec3 drawn_size(const BuildingDef& def);
// False for what no game ever placed: unknown things, cells off the grid, numbers that are none.
bool can_stand(const Building& building);
// Garden steps are hardly wider than whoever walks up: set a little beside a doorway, or up to `gap` metres before it, they
// lead right up to it. All else stays at its `middle`.
Vec2 led_to_doorway(Id building_id, const Vec3& at, float yaw_deg, BuildingCatalog::Buildings all, float gap);
// Only for those that can.
Standing where_it_stands(const Building& building, BuildingCatalog::Buildings all, BuildingCatalog::Tiles tiles);
