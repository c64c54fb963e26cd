#include "tests/game_animals/wild_world.h"

#include "base/flat.h"
#include "engine/physics/physics_world.h"

#include <gtest/gtest.h>

TEST(Wildlife, herds_roam_without_walking_through_trees_or_each_other) {
    constexpr float STEP_S = 1.0f / 30, SEEN_M = 35, BODY_M = 0.5f;
    any_chance() = Random(7);
    WildWorld world(STEP_S);
    ASSERT_EQ(world.scene->failure(), "");

    const auto in_trunk = [&](const Vec3& at) { return PhysicsWorld::of(*world.scene).touches(at + Vec3(0, 1, 0), 0.1f, {LAYER_FADES}); };
    int met = 0;
    float walked = 0;
    const std::vector<Wildlife::Beast>& beasts = world.wildlife->beasts();
    for (size_t herd = 0; herd < beasts.size(); herd += beasts.size() / 12) {
        world.player->set_position(beasts[herd].place.home);
        for (float t = 0; t < 90; t += STEP_S) {
            std::vector<Vec3> before;
            for (const Wildlife::Beast& beast : beasts) before.push_back(beast.place.at);
            world.pass();
            for (size_t i = 0; i < beasts.size(); ++i) {
                const Vec3& at = beasts[i].place.at;
                if (!beasts[i].figure || flat_distance(at, world.player->position()) > SEEN_M) continue;
                walked += flat_distance(at, before[i]);
                met += in_trunk(at) && !in_trunk(before[i]);  // the herds' places are drawn without regard to trees
                for (size_t k = 0; k < i; ++k)
                    met += beasts[k].figure && flat_distance(beasts[k].place.at, at) < BODY_M &&
                        flat_distance(before[k], before[i]) >= BODY_M;
            }
        }
    }
    EXPECT_LE(met, 1);  // whoever was drawn into a tree may leave it through the next one
    EXPECT_GT(walked, 1000);
}
