/*
 * Runs a server on a folder of its own, ends it, spoils what the next one will find (pages of the
 * town's file, or the clock) and opens the folder again to see what outlived that. A server has to
 * be gone before its files are touched or another opens them, so each one lives in a block or a
 * call. Farms are compared as whole JSON text, time as seconds since a first start.
 */
#include "tests/server/town.h"

#include "base/files.h"
#include "base/log.h"

namespace {

constexpr const char* SIGN_IN = R"({"op":"login","username":"Ana","password":"wheat and corn"})";

}  // namespace

// Wherever the disk damaged the town's file: no farm is lost, and none is given away.
TEST(Kept, EveryFarmOutlivesADamagedPage) {
    const OwnFolder own("pages");
    const std::string& folder = own.path;
    const std::string file = folder + "/town.db";
    Json farm;
    {
        auto server = open_town({.folder = folder, .farms = 3, .settled = true});
        Guest ana(*server);
        farm = own_plot(ana.join("Ana"));
    }
    const std::string sound = *read_file(file), copy = *read_file(folder + "/town.copy.db");
    constexpr size_t PAGE = 4096;
    ASSERT_GT(sound.size(), 10 * PAGE);
    std::vector<std::string> wounds{"", sound.substr(0, 5 * PAGE)};
    // One wound for each page, filled in turn: page 0 lies at 0 and 0 % 8192 is 0, so it gets
    // 0x5A; page 1 lies at 4096 and gets zeros.
    for (size_t at = 0; at < sound.size(); at += PAGE)
        wounds.push_back(std::string(sound).replace(at, PAGE, std::string(PAGE, at % (2 * PAGE) ? '\0' : '\x5A')));
    log_to_console(false);
    for (size_t i = 0; i < wounds.size(); ++i) {
        const std::string& damaged = wounds[i];
        // Both files are put back in every round, because the server of the round before had them
        // in its hands.
        ASSERT_TRUE(write_file(file, damaged) && write_file(folder + "/town.copy.db", copy));
        auto server = open_town({.folder = folder, .settled = true});
        Guest ana(*server);
        EXPECT_EQ(own_plot(ana.ask(SIGN_IN, "welcome")).str(), farm.str()) << "wound " << i;
    }
    // Without a copy the server stays down and leaves the file as it is.
    std::string damaged = sound;
    damaged.replace(PAGE, PAGE, std::string(PAGE, '\x5A'));
    ASSERT_TRUE(write_file(file, damaged) && remove_file(folder + "/town.copy.db"));
    std::string error;
    EXPECT_FALSE(GameServer::open({.folder = folder}, error));
    EXPECT_NE(error.find("no sound copy"), std::string::npos) << error;
    EXPECT_EQ(read_file(file), damaged);
    log_to_console(true);
}

TEST(Kept, AWrongClockMovesTheTownByADayAtMost) {
    constexpr double DAY = 86400;
    const OwnFolder own("clock");
    const std::string& folder = own.path;
    const auto town_after = [&](double clock_s, double began) {
        hold_clocks(1798700400 + clock_s);
        std::string error;
        auto server = GameServer::open({.folder = folder}, error);
        const double passed = server->time() - began;
        // The clock jumps while the server runs, and time() must still grow by just the 2 s given
        // to advance().
        shift_unix_time(40 * DAY);  // for two seconds of its run
        server->advance(2);
        EXPECT_NEAR(server->time() - began, passed + 2, 0.1);
        shift_unix_time(-40 * DAY);
        server->advance(1);
        return passed;
    };
    town_after(0, 0);
    // The first call ran for 2 + 1 seconds, so the town stopped 3 s after its start.
    const double began = 1798700400 + 3;
    EXPECT_NEAR(town_after(3600, began), 3600, 4);             // an hour's stop
    // The run before ended about 3600 s after began, and the clock now adds nothing to that.
    EXPECT_NEAR(town_after(3600 - 5 * DAY, began), 3603, 4);   // a clock that went back stops nothing
    EXPECT_NEAR(town_after(40 * DAY, began), 3600 + DAY, 10);  // one that ran ahead
}
