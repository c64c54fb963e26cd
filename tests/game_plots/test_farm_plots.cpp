/*
 * Runs a real session against a town in memory and checks that farms get built near the camera,
 * are given up far from it, and survive their world being taken out of the tree. Visit holds the
 * town, the session and the world; its frame() moves them on together, and until() repeats that
 * until a condition holds. Tests wait for a known farm and for no unfinished plots before they
 * look at anything.
 */
#include "base/files.h"
#include "base/jobs.h"
#include "base/time.h"
#include "engine/render/camera3d.h"
#include "engine/scene/scene_tree.h"
#include "game/common/session_service.h"
#include "game/plots/farm_plots.h"
#include "game/plots/plot_interior.h"
#include "server/memory_town.h"
#include "session/connection.h"
#include "session/plot_cache.h"
#include "session/plots.h"

#include <gtest/gtest.h>

#include <unistd.h>
#include <filesystem>

namespace {

// A player's session beside a town of lived-in farms, and the farms as that player sees them.
struct Visit {
    std::string error;
    // Made before the tree and gone after it, since the session in the tree uses its sockets.
    std::unique_ptr<MemoryTown> town = MemoryTown::open({.farms = 30, .settled = true}, error);
    SceneTree tree;
    GameNet* net = nullptr;
    FarmPlots* plots = nullptr;
    Camera3D* eye = nullptr;

    Visit() {
        set_user_folder("/tmp/tillbrook_plots_test_" + std::to_string(::getpid()) + "/");
        // Plots kept from an earlier run would otherwise be there before the server has said a
        // word.
        std::filesystem::remove_all(user_folder());
        make_folders(user_folder());
        net = &tree.add_service<SessionService>(GameNetOptions{.sockets = &town->sockets(), .server_url = "ws://127.0.0.1:9500/ws"})->net;
        net->start();
        auto world = std::make_unique<World3D>();
        plots = world->add<FarmPlots>();
        eye = world->add<Camera3D>();
        eye->make_current();
        tree.set_scene(std::move(world));
        net->connection.register_user("ana", "secret-ana", Gender::male, {}, true);
    }
    ~Visit() {
        // The cache has to be done with its files before the folder is removed under it.
        net->plots.cache().finish();
        std::filesystem::remove_all(user_folder());
    }
    // News flows one way through a frame: the town speaks, the session hears it, finished jobs are
    // collected, and then the world reacts.
    void frame() {
        town->advance(0.05);
        net->poll(time_s());
        collect_jobs();
        tree.run_frame(0.05f);
    }
    // Gives up after 60 seconds of real time and asks once more, so a timeout comes back as false.
    template <class Done> bool until(Done done) {
        for (const Stopwatch limit; !done() && limit.ms() < 60000;) frame();
        return done();
    }
    // More than two buildings is taken as the mark of a full record; -1 means that none has
    // arrived yet.
    int lived_in() const {  // some farm whose record is known in full
        for (int slot = 0; slot < MC::SLOT_COUNT; ++slot)
            if (net->plots.get_buildings(slot).size() > 2) return slot;
        return -1;
    }
};

}  // namespace

TEST(FarmPlots, whoever_comes_near_a_farm_sees_it_as_the_server_has_it) {
    Visit visit;
    ASSERT_TRUE(visit.town) << visit.error;
    ASSERT_TRUE(visit.until([&] { return visit.net->is_online(); }));
    visit.eye->set_position({406, 8, 364});
    // Both halves are needed: before any record has arrived there may be nothing unfinished
    // either.
    ASSERT_TRUE(visit.until([&] { return visit.lived_in() >= 0 && visit.plots->unfinished() == 0; }));
    const int slot = visit.lived_in();
    const PlotInterior* interior = visit.plots->site(slot)->interior();
    ASSERT_TRUE(interior);
    EXPECT_TRUE(interior->building(visit.net->plots.get_buildings(slot)[0]));

    // Far from the farms, the site has to give up its interior altogether, not merely hide it.
    visit.eye->set_position({-900, 8, -900});
    ASSERT_TRUE(visit.until([&] { return !visit.plots->site(slot)->interior(); }));
}

// A browser keeps the world aside while the player looks into the lobby. The town goes on.
TEST(FarmPlots, a_world_set_aside_catches_up) {
    Visit visit;
    ASSERT_TRUE(visit.until([&] { return visit.net->is_online(); }));
    visit.eye->set_position({406, 8, 364});
    ASSERT_TRUE(visit.until([&] { return visit.lived_in() >= 0 && visit.plots->unfinished() == 0; }));
    const int slot = visit.lived_in();
    auto world = visit.tree.take_scene();
    Property changed = visit.net->plots.get_slot_property(slot);
    // The plots are out of the tree with their world when this record is announced, and a frame
    // passes without them.
    visit.net->plots.property_changed(changed);
    visit.frame();
    visit.tree.set_scene(std::move(world));
    ASSERT_TRUE(visit.until([&] { return visit.plots->unfinished() == 0; }));
    EXPECT_EQ(visit.plots->site(slot)->state(), SlotState::owned_active);
}
