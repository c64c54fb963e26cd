/*
 * Drives the loader of data packs through whole downloads against a written-down network. A
 * manifest in the data folder names the packs and the phases that need them; a waiting node asks
 * for a phase, and frames are run until its task ends. The outcome is read from the result, from
 * the story that the finish signals write, from the requests made and from the files left behind.
 * Packs are kept in the user folder, so a test that needs a fresh start must change that folder.
 */
#include "base/log.h"
#include "engine/resources/packaged.h"
#include "engine/scene/scene_tree.h"
#include "game/program_services/pack_loader.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "tests/game_program_services/fake_http.h"
#include "tests/zip.h"

namespace {

struct Waiter : Node {
    // Starts as a failure, so an ok can only have been written by the loader.
    PackResult result = PackResult::not_mounted;
    bool over = false;
    Task ensure(PackLoader* packs, std::string phase) {
        // The loader writes through the pointer while the task sleeps, so this node has to live as
        // long as the wait.
        co_await packs->ensure_for(phase, &result);
        over = true;
    }
};

struct Packs : testing::Test {
    FolderFixture folders;
    SceneTree tree;
    FakeHttp net;
    std::string story;
    const std::string one = zip({{"one.txt", "1"}}), two = zip({{"two.txt", "22222222"}});

    void SetUp() override {
        log_to_console(false);
        setenv("TILLBROOK_PACKS_URL", "https://packs.example", 1);
        net.answers["https://packs.example/one.zip"] = {200, one};
        net.answers["https://packs.example/two.zip"] = {200, two};
        // The sizes are those of the real archives, since the loader compares them. The size_br
        // values 30 and 70 add up to the 100 that the progress counts to.
        manifest(R"({"id": "one", "size": )" + std::to_string(one.size()) + R"(, "size_br": 30, "required_for": ["play"]},
                    {"id": "two", "size": )" +
                 std::to_string(two.size()) + R"(, "size_br": 70, "required_for": ["play", "lobby"]})");
    }
    void TearDown() override {
        unsetenv("TILLBROOK_PACKS_URL");
        log_to_console(true);
    }
    void manifest(const std::string& packs) {
        make_folders(data_path("packs"));
        EXPECT_TRUE(write_file(data_path("packs/manifest.json"), R"({"version": "7", "packs": [)" + packs + "]}"));
    }
    // Each call adds a fresh loader that knows nothing of earlier ones but finds the same folders,
    // which is how a second run of the game is played.
    PackLoader* loader() {
        auto* packs = tree.add_service<PackLoader>(&net);
        packs->pack_finished.connect([this](std::string id, bool ok) { story += id + (ok ? "+ " : "- "); });
        packs->pack_progress.connect(
            [this](std::string, int64_t done, int64_t total) { last = std::to_string(done) + "/" + std::to_string(total); });
        return packs;
    }
    std::string last;
    Waiter* ask(PackLoader* packs, const char* phase) {
        auto* waiter = tree.root().add<Waiter>();
        waiter->start({}, waiter->ensure(packs, phase));
        return waiter;
    }
    PackResult wait(Waiter* waiter) {
        // At most 100 frames, so a wait that never ends fails the check below instead of hanging
        // the test.
        for (int i = 0; i < 100 && !waiter->over; ++i) {
            tree.run_frame(STEP_S);
            tree.picture_drawn();
        }
        EXPECT_TRUE(waiter->over);
        return waiter->result;
    }
};

}  // namespace

TEST_F(Packs, broughtMountedAndKept) {
    PackLoader* packs = loader();
    // A phase that no pack is required for is ready at once, without a finish signal.
    EXPECT_EQ(wait(ask(packs, "nothing")), PackResult::ok);
    EXPECT_EQ(story, "");
    Waiter* first = ask(packs, "play");
    // Asked before any frame has run, so both waits want "two" at the same time.
    Waiter* second = ask(packs, "lobby");
    EXPECT_EQ(wait(first), PackResult::ok);
    EXPECT_EQ(last, "100/100");
    EXPECT_EQ(wait(second), PackResult::ok);
    // "two" is announced once for each of the two waits, though it is fetched only once, as the
    // two requests below show.
    EXPECT_EQ(story, "one+ two+ two+ ");
    EXPECT_EQ(packaged().read("one.txt"), "1");
    ASSERT_EQ(net.requests.size(), 2u);
    // Version and size stand in the address, so a changed pack gets a new one.
    EXPECT_EQ(net.requests[0].url, "https://packs.example/one.zip?v=7&s=" + std::to_string(one.size()));

    PackLoader* next_run = loader();
    EXPECT_EQ(wait(ask(next_run, "play")), PackResult::ok);
    EXPECT_EQ(net.requests.size(), 2u) << "what is stored whole is not fetched again";
}

TEST_F(Packs, failuresLeaveNothingHalf) {
    struct Case {
        const char* what;
        FakeHttp::Answer answer;
        PackResult result;
    };
    // clang-format off
    const Case cases[] = {
        {"refused", {404, "none"}, PackResult::cannot_open},
        {"no line", {0, ""}, PackResult::cannot_open},
        {"a byte short", {200, one.substr(1)}, PackResult::damaged},
        {"no archive", {200, std::string(one.size(), 'x')}, PackResult::not_mounted},
    };
    // clang-format on
    for (const Case& c : cases) {
        // The story and the user folder start afresh in each case. Otherwise the good pack stored
        // at the end of one case would serve the next.
        story.clear();
        set_user_folder(folders.root + c.what);
        net.answers["https://packs.example/one.zip"] = c.answer;
        PackLoader* packs = loader();
        EXPECT_EQ(wait(ask(packs, "play")), c.result) << c.what;
        // Nothing is told of "two", although the phase needs it as well: the first failure ends
        // the wait. A body one byte short fails by its size, while the row of x has the right size
        // and fails only when it is mounted.
        EXPECT_EQ(story, "one- ") << c.what;
        EXPECT_TRUE(list_folder(user_path("packs")).empty()) << c.what;
        net.answers["https://packs.example/one.zip"] = {200, one};
        EXPECT_EQ(wait(ask(packs, "play")), PackResult::ok) << "the next call starts over";
    }
}

TEST_F(Packs, whoeverLeavesInTheMiddleHoldsNobodyUp) {
    PackLoader* packs = loader();
    net.hold = true;
    Waiter* gone = ask(packs, "play");
    // One frame with the answer held back leaves the wait in the middle of its download when its
    // node is freed.
    tree.run_frame(STEP_S);
    gone->free();
    tree.run_frame(STEP_S);
    net.hold = false;
    EXPECT_EQ(wait(ask(packs, "play")), PackResult::ok);
}

TEST_F(Packs, withoutAnAddressWhatLiesHereIsUsed) {
    unsetenv("TILLBROOK_PACKS_URL");
    PackLoader* packs = loader();
    EXPECT_EQ(wait(ask(packs, "lobby")), PackResult::not_found);
    // With no address to fetch from, a stored pack is taken as it is and its size does not matter.
    // With an address, a wrong size counts as damaged.
    EXPECT_TRUE(write_file(user_path("packs/two.zip"), zip({{"older.txt", "2"}})));  // of another size than the manifest says
    EXPECT_EQ(wait(ask(packs, "lobby")), PackResult::ok);
    EXPECT_TRUE(packaged().exists("older.txt"));
}

TEST_F(Packs, aManifestNamesPlainFilesOnly) {
    manifest(R"({"id": "evil", "file": "../evil.zip", "required_for": ["play"]}, 5, {"id": "farm_misc", "required_for": ["play"]})");
    make_folders(data_path("assets/models/farm"));
    EXPECT_TRUE(write_file(data_path("assets/models/farm/floor.glb"), "x"));
    PackLoader* packs = loader();
    // The path that climbs out of the folder and the bare number 5 are dropped, and the good entry
    // after them still counts.
    EXPECT_EQ(packs->ids_for("play"), std::vector<std::string>{"farm_misc"});
    EXPECT_EQ(wait(ask(packs, "play")), PackResult::ok) << "already in the packaged data";
    EXPECT_TRUE(net.requests.empty());
    EXPECT_EQ(pack_result_text(PackResult::damaged).key(), "ui.packs.damaged");
}
