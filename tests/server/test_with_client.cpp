// The game's own session against the real server, in one process.
#include "base/files.h"
#include "base/time.h"
#include "rules/plot_expansion.h"
#include "server/memory_town.h"
#include "session/connection.h"
#include "session/game_net.h"
#include "session/players.h"
#include "session/plots.h"
#include "session/profile.h"

#include <gtest/gtest.h>

#include <unistd.h>
#include <filesystem>

namespace {

// The town and the session share one held clock, so game time moves when pass() is called and not
// by itself. Refusals and answers are collected from the session's signals for the test to
// compare.
struct Play {
    explicit Play(const ServerOptions& options) {
        hold_clocks(1800000000);
        const std::string folder = std::filesystem::temp_directory_path() / ("tillbrook_test_play_" + std::to_string(::getpid()) + "/");
        // The process id keeps runs apart, but a second Play in one process gets the same folder,
        // so what an earlier one left there is removed first.
        remove_folder(folder);
        make_folders(folder);
        set_user_folder(folder);
        std::string error;
        town = MemoryTown::open(options, error);
        net = std::make_unique<GameNet>(GameNetOptions{.sockets = &town->sockets()});
        net->start();
        net->refused.connect([this](const std::string& text) { refusals.push_back(text); });
        net->action_ok.connect([this](Id op, const AnswerPatch&) { answers.push_back(op); });
    }
    // Each step moves the clocks, then the town, then the session, so the session polls after the
    // town has acted on the same moment. The last step is not shortened: pass(1, 0.3) runs four
    // steps, which is 1.2 seconds.
    void pass(double seconds, double step = 0.05) {
        for (; seconds > 0; seconds -= step) {
            advance_clocks(step);
            town->advance(step);
            net->poll(time_s());
        }
    }
    // Declared before net and so destroyed after it, because net holds a pointer to the town's
    // sockets.
    std::unique_ptr<MemoryTown> town;
    std::unique_ptr<GameNet> net;
    std::vector<std::string> refusals;
    std::vector<Id> answers;
};

}  // namespace

TEST(WithClient, ANewcomerHarvestsAndComesBack) {
    Play play({.farms = 4, .players = 2, .settled = true});
    GameNet& net = *play.net;
    net.connection.register_user("Ana", "wheat and corn", Gender::female, {}, true);
    play.pass(1);
    ASSERT_TRUE(net.connection.is_online());
    net.set_scene(Scene::world);
    const int slot = net.plots.my_plot_slot_id();
    ASSERT_GE(slot, 0);
    EXPECT_EQ(net.plots.get_tiles(slot).size(), 10u);
    EXPECT_EQ(net.profile.daily_quests.size(), 3u);
    EXPECT_TRUE(net.profile.saved_spawn);

    const auto cells = PlotExpansion::starter_cells();
    for (const Cell cell : cells) net.plots.action_sow(slot, id("seed_wheat"), cell.cell_x, cell.cell_y);
    play.pass(0.2);
    EXPECT_EQ(net.plots.get_cell_crop_stage(slot, 12, 24), CropStage::seedling);
    // Steps of a second make 200 rounds of this wait instead of 4000.
    play.pass(200, 1);
    EXPECT_EQ(net.plots.get_cell_crop_stage(slot, 12, 24), CropStage::ready);
    EXPECT_FALSE(net.players.remote_players.empty());

    for (const Cell cell : cells) net.plots.action_harvest(slot, cell.cell_x, cell.cell_y);
    play.pass(0.2);
    EXPECT_GE(net.profile.inventory_qty(id("crop_wheat")), 20);
    EXPECT_EQ(net.profile.level, 2);
    EXPECT_EQ(play.refusals, std::vector<std::string>{});

    // A neighbour's farm is known from afar until one comes near.
    for (int other = 0; other < 100; ++other) {
        // The own plot and those without an active owner are passed over; the first neighbour
        // found is enough.
        if (other == slot || net.plots.get_slot_state(other) != SlotState::owned_active) continue;
        EXPECT_TRUE(net.plots.get_buildings(other).empty());
        net.plots.fetch_plot(other);
        play.pass(0.2);
        EXPECT_FALSE(net.plots.get_buildings(other).empty());
        break;
    }

    // Gold is noted before the line is dropped; the resumed session has to be told the same
    // amount.
    const int64_t gold = net.profile.gold;
    net.connection.disconnect_from_server();
    EXPECT_TRUE(net.connection.resume_session());
    play.pass(1);
    EXPECT_TRUE(net.connection.is_online());
    EXPECT_EQ(net.profile.gold, gold);
}
