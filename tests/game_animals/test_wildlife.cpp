#include "base/flat.h"
#include "base/jobs.h"
#include "engine/physics/physics_world.h"
#include "game/animals/wildlife.h"
#include "game/common/session_service.h"
#include "game/world/world_scene.h"
#include "session/world.h"

#include <gtest/gtest.h>

#include <algorithm>

TEST(Wildlife, herds_roam_without_walking_through_trees_or_each_other) {
    constexpr float STEP_S = 1.0f / 30, SEEN_M = 35, BODY_M = 0.1f;
    SceneTree tree;
    tree.add_service<SessionService>(GameNetOptions{})->net.world.world_seed = 42;
    auto made = make_world_scene();
    WorldScene* scene = made.get();
    auto* wildlife = scene->add<Wildlife>();
    auto* player = scene->add<Node3D>();
    player->join(id("player"));
    tree.set_scene(std::move(made));
    while (scene->loading() && scene->failure().empty()) {
        collect_jobs();
        tree.run_frame(STEP_S);
    }
    ASSERT_EQ(scene->failure(), "");
    wildlife->ground_ready({});
    tree.run_frame(STEP_S);

    int met = 0;
    float walked = 0;
    const std::vector<Wildlife::Beast>& beasts = wildlife->beasts();
    for (size_t herd = 0; herd < beasts.size(); herd += beasts.size() / 12) {
        player->set_position(beasts[herd].place.home);
        for (float t = 0; t < 90; t += STEP_S) {
            std::vector<Vec3> before;
            for (const Wildlife::Beast& beast : beasts) before.push_back(beast.place.at);
            collect_jobs();
            tree.run_frame(STEP_S);
            if (t < 15) continue;  // who was drawn into a tree leaves it
            for (size_t i = 0; i < beasts.size(); ++i) {
                const Vec3& at = beasts[i].place.at;
                if (!beasts[i].figure || flat_distance(at, player->position()) > SEEN_M) continue;
                walked += flat_distance(at, before[i]);
                met += PhysicsWorld::of(*scene).touches(at + Vec3(0, 1, 0), BODY_M, {LAYER_FADES});
                met += std::any_of(beasts.begin(), beasts.end(), [&](const Wildlife::Beast& other) {
                    return &other != &beasts[i] && other.figure && flat_distance(other.place.at, at) < 0.5f;
                });
            }
        }
    }
    EXPECT_EQ(met, 0);
    EXPECT_GT(walked, 1000);
}
