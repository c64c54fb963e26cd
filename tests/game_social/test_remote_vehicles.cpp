/*
 * Checks that the vehicles of other players follow two sources: the record of the player who
 * drives, and the list of vehicles left standing. The fixture holds one player, ana, and each test
 * edits her record or the list, hands it to the session and runs frames before looking at the
 * nodes. A vehicle is found by its owner's user id together with its vehicle id.
 */
#include "engine/resources/load.h"
#include "engine/scene/scene_tree.h"
#include "game/common/session_service.h"
#include "game/player/figure.h"
#include "game/social/remote_vehicles.h"
#include "game/vehicles/farm_vehicle.h"
#include "session/players.h"
#include "session/vehicles.h"

#include <gtest/gtest.h>

namespace {

struct Road : testing::Test {
    SceneTree tree;
    GameNet& net = tree.add_service<SessionService>(GameNetOptions{})->net;
    World3D* world = tree.root().add<World3D>();
    RemoteVehicles* all = world->add<RemoteVehicles>();
    RemotePlayer ana{.user_id = 7, .username = "Ana", .in_vehicle = true, .vehicle_id = id("tractor_blue")};

    Road() {
        // Else they would come some frames late.
        for (const Id vehicle : {id("tractor_blue"), id("car_07")}) load<Model>(VehicleCatalog::get_def(vehicle)->model);
        world->add<StaticBody>(BodyLook{}, box_shape({2000, 2, 2000}))->set_position({0, -1, 0});
    }
    void tell() {
        auto news = Patch<RemotePlayer>::whole(ana);
        net.players.patch(news);
    }
    // The list replaces the one before it, so a vehicle left out of it is meant to go.
    void list(std::vector<WorldVehicle> standing) {
        net.vehicles.world_vehicles = std::move(standing);
        net.vehicles.world_vehicles_changed(net.vehicles.world_vehicles);
        go(0.05f);
    }
    // Adding 0.5 rounds to the nearest frame: 0.05 s gives 3 even if the product falls just under
    // it.
    void go(float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 60 + 0.5f); ++i) tree.run_frame(STEP_S);
    }
    FarmVehicle* tractor() { return all->vehicle(7, id("tractor_blue")); }
    // The ray goes from 9 down to 1 above the point, so it ends before it could meet the ground
    // and finds only what stands higher than that.
    bool blocks(const Vec3& at) {
        return static_cast<bool>(PhysicsWorld::of(*world).ray(at + Vec3(0, 9, 0), at + Vec3(0, 1, 0), {LAYER_TILE_FADES}));
    }
};

}  // namespace

TEST_F(Road, aTractorGlidesEvenlyWithItsDriver) {
    tell();
    float slowest = 100, fastest = 0;
    // Each beat moves the driver 8 * 0.18 = 1.44 along z and lasts 11 frames, about 0.183 s, so an
    // even glide runs near 7.9 a second. The first five beats are left out because the tractor is
    // still getting under way.
    for (int beat = 0; beat < 16; ++beat) {
        ana.z += 8 * 0.18f;
        tell();
        for (int i = 0; i < 11; ++i) {
            const float before = tractor() ? tractor()->position().z : 0;
            go(STEP_S);
            if (beat < 5) continue;
            slowest = std::min(slowest, (tractor()->position().z - before) * 60);
            fastest = std::max(fastest, (tractor()->position().z - before) * 60);
        }
    }
    EXPECT_GT(slowest, 6.5f);
    EXPECT_LT(fastest, 9.5f);
    EXPECT_TRUE(tractor()->find<PlayerVisual>()->is_sitting());
    EXPECT_FALSE(blocks(tractor()->position()));

    // He gets out: it stays, solid and without him, and is put exactly where it was left.
    list({{7, id("tractor_blue"), 0, 0, 5, 0}});
    ana.in_vehicle = false;
    tell();
    go(0.1f);
    EXPECT_FALSE(tractor()->find<PlayerVisual>());
    // Equality is exact here, so a tractor still gliding towards its place after three frames
    // would fail.
    list({{7, id("tractor_blue"), 0, 0, ana.z, 0}});
    EXPECT_EQ(tractor()->position().z, ana.z);
    EXPECT_TRUE(blocks(tractor()->position()));
    list({});
    EXPECT_FALSE(tractor());
}

// Who quits at the wheel, or changes vehicle in one message, leaves nothing behind; nonsense makes nothing.
TEST_F(Road, noGhostsStay) {
    tell();
    go(0.05f);
    ASSERT_TRUE(tractor());
    ana.vehicle_id = id("car_07");
    tell();
    go(0.05f);
    EXPECT_FALSE(tractor());
    EXPECT_TRUE(all->vehicle(7, id("car_07")));
    // The record is taken out of the map directly and the signal carries 0, not 7, so the loss has
    // to be noticed from the map itself.
    net.players.remote_players.clear();
    net.players.remote_player_changed(0);
    go(0.05f);
    EXPECT_EQ(all->vehicle_count(), 0);

    const float nowhere = NAN;
    // Only the entry of owner 10 makes a vehicle: the others have an unknown id, a position that
    // is no number or a negative owner. Unknown ids in the last two fields do not stop it.
    list({{8, id("../../etc"), 0, 0, 0, 0},
          {9, id("car_07"), nowhere, 0, 0, 0},
          {-1, id("car_07"), 0, 0, 0, 0},
          {10, id("car_07"), 1, 0, 0, 0, id("ghost:nothing"), id("nothing")}});
    EXPECT_EQ(all->vehicle_count(), 1);
}
