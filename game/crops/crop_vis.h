// Which model shows a crop at a stage of its growth, how large, and how it sits in its bed. Pure tables.
#pragma once

#include "base/color.h"
#include "engine/models/model.h"
#include "records/plot.h"

#include <string>

namespace CropVis {

struct CropModel {
    std::string path;  // in the packaged data
    float scale = 1;
};

// Takes a seed ("seed_tomato") or what is harvested ("crop_tomato"). One unknown to the table looks like corn,
// anything else like wheat.
const CropModel& crop_model(Id crop_type, CropStage stage);

inline constexpr float PLANT_Y_BIAS = -0.04f;  // a plant's foot from the top of its bed
inline constexpr Color SPOIL_BROWN{0.38f, 0.22f, 0.1f}, SPOIL_DARK{0.22f, 0.12f, 0.06f};
// What a crop's colours are multiplied by.
constexpr Color stage_tint(CropStage stage) { return stage == CropStage::spoiled ? SPOIL_BROWN * SPOIL_DARK : Color{}; }

// Over the middle of a cell whose soil ends at that height.
Transform place_on_soil(const Box3& model_bounds, float scale, float soil_top_y);

}  // namespace CropVis
