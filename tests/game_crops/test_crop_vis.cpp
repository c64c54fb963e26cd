/*
 * Checks which plant model and scale a crop type and stage get, and how a model is set on the
 * soil.
 */
#include "game/crops/crop_vis.h"

#include <gtest/gtest.h>

// The stage picks both number and scale: none shares 01 and 0.35 with seedling, spoiled shares 03
// and 0.65 with ready. A type that is no crop at all, even an empty one or a path, ends at wheat,
// so its text never gets into the file name.
TEST(CropVis, models_for_seeds_harvests_and_strangers) {
    // clang-format off
    const struct { const char* type; CropStage stage; const char* file; float scale; } CASES[] = {
        {"crop_tomato", CropStage::growing, "TomatoPlant_02.glb", 0.5f},
        {"seed_wheat", CropStage::spoiled, "WheatPlant_03.glb", 0.65f},
        {"seed_sweet_pepper", CropStage::ready, "SweetPepperPlant_03.glb", 0.65f},
        {"seed_wheat", CropStage::none, "WheatPlant_01.glb", 0.35f},
        {"seed_dragonfruit", CropStage::seedling, "CornPlant_01.glb", 0.35f},
        {"../../etc/passwd", CropStage::seedling, "WheatPlant_01.glb", 0.35f},
        {"", CropStage::seedling, "WheatPlant_01.glb", 0.35f},
    };
    // clang-format on
    for (const auto& c : CASES) {
        const CropVis::CropModel& model = CropVis::crop_model(Id::of(c.type), c.stage);
        EXPECT_EQ(model.path, std::string("assets/models/crops/") + c.file) << c.type;
        EXPECT_EQ(model.scale, c.scale) << c.type;
    }
}

// The foot is the middle of the underside of the bounds: x = 2, y = -0.2, z = 1. It must land on
// the origin, 0.04 below the soil at 0.48, whatever the scale.
TEST(CropVis, plants_are_centred_and_sink_a_little) {
    const Box3 bounds{{1, -0.2f, 0}, {3, 1, 2}};
    const Mat4 place = CropVis::place_on_soil(bounds, 0.5f, 0.48f).matrix();
    const Vec3 foot = transform_point(place, {2, -0.2f, 1});
    EXPECT_NEAR(foot.x, 0, 1e-5f);
    EXPECT_NEAR(foot.y, 0.44f, 1e-5f);
    EXPECT_NEAR(foot.z, 0, 1e-5f);
}
