/*
 * Moves the eye, moves lamps or steps indoors frame by frame, and asks LampPlaces which of at most
 * 8 lamps shine and with what share. The tests keep the shares of the last picture and compare, so
 * that no light jumps. One LampPlaces has to live through a whole run, since its fades depend on
 * earlier choices and on the time, given as frame / 60 seconds.
 */
#include "engine/render/draw_world.h"
#include "engine/render/lamp_places.h"
#include "engine/render/lights.h"
#include "engine/scene/scene_tree.h"

#include <gtest/gtest.h>

#include <map>

TEST(LampPlaces, nobody_sees_a_lamp_come_or_go_at_once_along_a_street) {
    SceneTree tree;
    auto street = std::make_unique<World3D>();
    // Lamps stand 4 m apart from z = 0 to z = 116 and the eye stops at 89.9, so seven still lie
    // ahead at the end.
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
            // A lamp that was not chosen reads as 0 from the maps, so coming and going count as
            // steps too. With steps under 0.04 a full fade takes at least 26 frames.
            if (frame && !behind) ASSERT_LT(std::fabs(now[lamp] - before[lamp]), 0.04f) << "frame " << frame;
        }
        before = now;
    }
    EXPECT_GE(before.size(), 6u) << "and the street stays lit";
}

TEST(LampPlaces, a_street_stays_as_lit_as_it_is_while_others_drive_through) {
    SceneTree tree;
    auto street = std::make_unique<World3D>();
    for (int i = 0; i < 9; ++i) street->add<Lamp>()->set_position({static_cast<float>(i * 5), 3, 20});
    std::vector<Lamp*> cars;
    for (int i = 0; i < 4; ++i) {
        cars.push_back(street->add<Lamp>());
        cars.back()->energy = 5, cars.back()->range_m = 30, cars.back()->passes = true;
    }
    World3D& world = *street;
    tree.set_scene(std::move(street));

    LampPlaces places;
    std::map<const Lamp*, float> before;
    float driven = 0;
    for (int frame = 0; frame < 600; ++frame) {
        for (size_t i = 0; i < cars.size(); ++i)
            cars[i]->set_position({static_cast<float>(frame) * 0.2f - 20 - 9 * static_cast<float>(i), 1, 8});
        std::map<const Lamp*, float> now;
        for (const auto& [lamp, share] : places.choose(world.part<DrawWorld>().lights, {20, 2, 0}, {0, 0, 1}, 8, frame / 60.0)) {
            if (lamp->passes) driven = std::max(driven, share);
            else now[lamp] = share;
        }
        // Compares lamps and exact shares. After 40 frames to settle, no street lamp may change,
        // though the first car passes x = 20 at frame 200 and the last at frame 335.
        if (frame > 40) ASSERT_EQ(now, before) << "frame " << frame;
        before = now;
    }
    EXPECT_EQ(driven, 1);
}

TEST(LampPlaces, in_a_closed_room_a_lamp_in_the_garden_fades_and_that_on_the_wall_shines_on) {
    SceneTree tree;
    auto farm = std::make_unique<World3D>();
    auto* garden = farm->add<Lamp>();
    auto* wall = farm->add<Lamp>();
    garden->set_position({0, 3, 6});
    wall->set_position({0, 2, 2});
    wall->in_house = true;
    auto* room = farm->add<Lamp>();
    room->indoors_only = true;
    World3D& world = *farm;
    tree.set_scene(std::move(farm));

    LampPlaces places;
    float before = 0;
    for (int frame = 0; frame < 180; ++frame) {
        places.indoors = frame >= 60 && frame < 120;
        places.choose(world.part<DrawWorld>().lights, {0, 1.6f, 0}, {0, 0, 1}, 8, frame / 60.0);
        const float now = places.share_of(*garden);
        if (frame) ASSERT_LT(std::fabs(now - before), 0.04f) << "frame " << frame;
        before = now;
        if (frame == 59 || frame == 179) EXPECT_FLOAT_EQ(now, 1);
        if (frame == 119) EXPECT_LT(now, 0.25f);
        // The bool becomes 1 or 0: the room's lamp must be full at the end of the spell inside,
        // and dark at the end of both spells outside.
        if (frame % 60 == 59) EXPECT_FLOAT_EQ(places.share_of(*room), frame == 119) << "seen through the walls";
        EXPECT_FLOAT_EQ(places.share_of(*wall), 1);
    }
}
