#include "base/files.h"
#include "base/jobs.h"
#include "base/time.h"
#include "engine/physics/wheeled_body.h"
#include "engine/scene/scene_tree.h"
#include "engine/terrain/terrain_view.h"
#include "game/common/enters_world.h"
#include "game/common/ground.h"
#include "game/world/sun.h"
#include "game/world/world_environment.h"
#include "game/world/world_scene.h"

#include <gtest/gtest.h>

namespace {

// A tree with the world in it, turned frame by frame. Without session, window or settings.
struct World {
    SceneTree tree;
    WorldScene* scene;

    explicit World(std::unique_ptr<WorldScene> made = make_world_scene()) : scene(made.get()) { tree.set_scene(std::move(made)); }
    void frame(float delta_s = 0.016f) {
        collect_jobs();
        tree.run_frame(delta_s);
    }
    template <class Done> bool until(Done done) {
        for (const Stopwatch watch; !done() && watch.ms() < 60000;) frame();  // files load in real time
        return done();
    }
};

// Somebody who enters: notes what it is told, and when.
struct Guest : Node3D, EntersWorld {
    int asked = 0;
    std::vector<std::string> told;
    Guest() { join(id("enters_world")); }
    void ground_ready(const Transform& place) override {
        EXPECT_TRUE(PhysicsWorld::of(*this).ray(place.position + Vec3(0, 2, 0), place.position - Vec3(0, 2, 0)));
        told.push_back("ground");
    }
    bool ready_to_show() override { return ++asked > 5; }
    void world_shown() override { told.push_back("shown"); }
};

}  // namespace

TEST(WorldScene, a_guest_stands_on_solid_ground_and_is_shown_once_ready) {
    auto made = make_world_scene();
    auto* guest = made->add<Guest>();
    World w(std::move(made));
    int aligned = 0;
    w.scene->world_aligned.connect([&] { ++aligned; });
    EXPECT_TRUE(w.scene->loading());
    ASSERT_TRUE(w.until([&] { return !w.scene->loading(); }));
    EXPECT_EQ(aligned, 1);
    EXPECT_EQ(guest->told, (std::vector<std::string>{"ground", "shown"}));
    EXPECT_EQ(guest->asked, 6);
    EXPECT_TRUE(w.scene->layout().at("Town/Buildings/DealerShip/Spawns/15"));

    // Solid everywhere, as high as the picture shows it: square, farm, hills, lake shore and the very edge.
    const auto& physics = PhysicsWorld::of(*w.scene);
    for (const Vec2 at :
         {Vec2(3, 20), Vec2(322, 322), Vec2(-1500, 1300), Vec2(1190, 1310), Vec2(900, -800), Vec2(2039, 2039), Vec2(-2040, 7)}) {
        const BodyHit hit = physics.ray({at.x, 300, at.y}, {at.x, -50, at.y});
        ASSERT_TRUE(hit) << at.x << " " << at.y;
        EXPECT_NEAR(hit.point.y, height_at(&w.scene->terrain(), at.x, at.y), 0.9f) << at.x << " " << at.y;
    }
    EXPECT_EQ(physics.ray({3, 7, 20}, {3, 5, 20}).surface, Surface::hard);  // paved
    EXPECT_EQ(physics.ray({322, 7, 322}, {322, 5, 322}).surface, Surface::grass);
    // Nobody walks through the fountain or out of the map.
    EXPECT_LT(physics.ray({0, 6.4f, 20}, {0, 6.4f, -5}).point.z, 1);
    EXPECT_TRUE(physics.ray({0, 120, 2000}, {0, 120, 2100}));

    // A flower bed in the square: one steps onto its rim, a car stops before it.
    const Vec3 bed(15.5f, 6, 13);
    EXPECT_NEAR(physics.ray(bed + Vec3(0, 2, 0), bed, {PLAYER_MASK}).point.y, 6.28f, 0.05f);
    WheeledBody car({.wheels = {{{0.8f, 0.35f, 1.3f}}, {{-0.8f, 0.35f, 1.3f}}, {{0.8f, 0.35f, -1.3f}}, {{-0.8f, 0.35f, -1.3f}}}},
                    {bed + Vec3(0, 0, 9), from_yaw(PI)});
    car.engine = 9000;
    for (int i = 0; i < 240; ++i) car.step(*guest, 1 / 60.0f);
    EXPECT_NEAR(car.place().position.z, bed.z + 1.5f + 2.1f, 0.2f);
}

TEST(WorldScene, without_ground_says_so_instead_of_loading_for_ever) {
    const std::string usual = data_folder();
    set_data_folder("no such folder/");
    World w;
    EXPECT_TRUE(w.until([&] { return !w.scene->failure().empty(); }));
    EXPECT_FALSE(w.scene->aligned());
    set_data_folder(usual);
}

TEST(WorldScene, may_be_left_at_any_moment_of_its_loading) {
    for (int part = 0; part < 12; ++part) {
        World w;
        const float until = static_cast<float>(part) / 12;
        EXPECT_TRUE(w.until([&] { return w.scene->progress() >= until; }));
        if (part % 2) w.tree.set_scene(nullptr);
        for (int i = 0; i < 3; ++i) w.frame();
    }
}
