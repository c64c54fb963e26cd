// What a building's model wears: the cast of wear, the paint of foundations, the hair's breadth by which neighbouring
// pieces of the cozy kit lie apart so that they never flicker, plants that are cheap to draw.
#pragma once

#include "engine/models/model.h"
#include "engine/scene/node3d.h"
#include "records/plot.h"

// Over the models' own materials. `story` is that of a cozy floor.
void dress_building(Node3D& visual, const Building& record, int story);
// The same for a plant that is drawn by the hundred: opaque where its leaves are, and moved by the wind where it can.
Material plant_look(Id building_id, Material own);
bool is_plant_decor(Id building_id);  // "building_decor_veg_..."
