#include "engine/render/draw_world.h"
#include "engine/render/lamp_places.h"
#include "engine/render/lights.h"
#include "engine/scene/scene_tree.h"

#include <gtest/gtest.h>

#include <map>

TEST(LampPlaces, nobody_sees_a_lamp_come_or_go_at_once_along_a_street) {
    SceneTree tree;
    auto street = std::make_unique<World3D>();
    for (int i = 0; i < 30; ++i) street->add<Lamp>()->set_position({i % 2 ? 3 : -3, 3, static_cast<float>(i) * 4});
    World3D& world = *street;
    tree.set_scene(std::move(street));
    const auto& lights = world.part<DrawWorld>().lights;
    ASSERT_EQ(lights.size(), 30u);

    LampPlaces places;
    std::map<const Lamp*, float> before;
    for (int frame = 0; frame < 900; ++frame) {  // 90 m at a run
        const Vec3 eye(0, 1.6f, static_cast<float>(frame) * 0.1f);
        std::map<const Lamp*, float> now;
        for (const auto& [lamp, share] : places.choose(lights, eye, {0, 0, 1}, 8, frame / 60.0)) now[lamp] = share;
        ASSERT_LE(now.size(), 8u);
        for (const Light3D* light : lights) {
            const auto* lamp = static_cast<const Lamp*>(light);
            const bool behind = lamp->world_position().z < eye.z - lamp->range_m;
            if (frame && !behind) ASSERT_LT(std::fabs(now[lamp] - before[lamp]), 0.04f) << "frame " << frame;
        }
        before = now;
    }
    EXPECT_GT(before.size(), 6u) << "and the street stays lit";
}
