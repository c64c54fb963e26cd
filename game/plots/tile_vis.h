// How the three tiles of a plot look and feel: their models, fitted to a cell, and their bodies. Places are relative
// to the middle of the cell at the plot's height; a wall stands on the cell's +z edge until it is turned.
#pragma once

#include "engine/models/model.h"
#include "engine/physics/shape.h"
#include "rules/plot_grid.h"

#include <string>

namespace TileVis {

const std::string& model_path(Id tile_id);            // "" for what is no tile
Transform fit(Id tile_id, const Box3& model_bounds);  // a wall's foot lies at 0
const Transform& model_place(Id tile_id);             // of its own model, which is loaded now if need be
float soil_visual_top_y();                            // of a bed, above the plot

struct TileBody {
    ShapePtr shape;
    Transform place;
};
const TileBody& body(Id tile_id);
const ShapePtr& soil_body(uint8_t beside);  // of a bed that others adjoin: see soil_walk_rim.h

}  // namespace TileVis
