/*
 * Turns a crop id and a growth stage into a model file with its scale, and computes where that
 * model stands on the soil. The id is first reduced to a row of the plant table, the stage to one
 * of three forms. Both then index a list that is built once.
 */
#include "game/crops/crop_vis.h"

#include "rules/crops.h"
#include "rules/id_table.h"

#include <array>

namespace {

struct PlantFiles {
    IdName seed;
    const char* name;  // of the model files, without their number
};
// clang-format off
constexpr PlantFiles PLANT_FILES[] = {
    {"seed_wheat", "Wheat"},           {"seed_potato", "Potato"},       {"seed_grape", "Grape"},
    {"seed_corn", "Corn"},             {"seed_tomato", "Tomato"},       {"seed_watermelon", "Watermelon"},
    {"seed_carrot", "Carrot"},         {"seed_onion", "Onion"},         {"seed_strawberry", "Strawberry"},
    {"seed_sweet_pepper", "SweetPepper"}, {"seed_pepper", "Pepper"},    {"seed_pumpkin", "Pumpkin"},
    {"seed_sunflower", "Sunflower"},   {"seed_eggplant", "Eggplant"},   {"seed_pineapple", "Pineapple"},
    {"seed_mango", "Mango"},           {"seed_garlic", "Garlic"},       {"seed_yuca", "Yuca"},
    {"seed_coffee", "Coffee"},         {"seed_cocoa", "Cocoa"},
};
// clang-format on
constexpr IdTable FILES_BY_SEED(PLANT_FILES, &PlantFiles::seed);
// Rows of PLANT_FILES, used as fallbacks; they must move along when the table is reordered.
constexpr size_t WHEAT = 0, CORN = 3;
constexpr std::array<float, 3> STAGE_SCALE{0.35f, 0.5f, 0.65f};

using Models = std::array<std::array<CropVis::CropModel, 3>, std::size(PLANT_FILES)>;

// Row 0 at stage 0 gives "assets/models/crops/WheatPlant_01.glb" at scale 0.35.
Models all_models() {
    Models models;
    for (size_t crop = 0; crop < models.size(); ++crop)
        for (size_t stage = 0; stage < 3; ++stage)
            models[crop][stage] = {
                std::string("assets/models/crops/") + PLANT_FILES[crop].name + "Plant_0" + std::to_string(stage + 1) + ".glb",
                STAGE_SCALE[stage]};
    return models;
}

// A harvested item is not in the table itself, so its seed is searched for in the catalog and
// looked up instead. The check of `type` keeps an empty id from matching a seed without a harvest
// item.
size_t crop_of(Id type) {
    if (const PlantFiles* files = FILES_BY_SEED.find(type)) return files - PLANT_FILES;
    for (const Id seed : CropCatalog::ground_crop_seed_ids())
        if (type && CropCatalog::crop_def(seed)->harvest_item == type) return crop_of(seed);
    const std::string_view name = type.text();
    return name.starts_with("seed_") || name.starts_with("crop_") ? CORN : WHEAT;
}

}  // namespace

const CropVis::CropModel& CropVis::crop_model(Id crop_type, CropStage stage) {
    static const Models MODELS = all_models();
    // Spoiled crops keep the ripe form; stages not named here get the first.
    const size_t form = stage == CropStage::growing ? 1 : stage == CropStage::ready || stage == CropStage::spoiled ? 2 : 0;
    return MODELS[crop_of(crop_type)][form];
}

// Cancels the model's own offset, scaled. With a foot at -0.1, scale 0.5 and soil at 0.2 the
// height is 0.2 + 0.05 - 0.04 = 0.21.
Transform CropVis::place_on_soil(const Box3& bounds, float scale, float soil_top_y) {
    const Vec3 center = bounds.center();
    const float foot = bounds.empty() ? 0 : bounds.low.y;
    return {{-center.x * scale, soil_top_y - foot * scale + PLANT_Y_BIAS, -center.z * scale}, Quat(1, 0, 0, 0), Vec3(scale)};
}
