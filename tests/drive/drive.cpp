/*
 * Plays single lines and a whole script against the drive and checks what it answers, then checks
 * the measure that compares pictures. An empty answer means that a line succeeded; otherwise it is
 * the reason for the failure. The lines of the first test share one running game and server, so
 * their order matters. The second test goes through a script file and the exit code instead.
 */
#include "base/files.h"
#include "tools/drive/script.h"

#include <gtest/gtest.h>

// A script is worth what its failures are worth: each wrong line is refused, and says what was there instead.
TEST(Drive, wrong_lines_fail_and_say_why) {
    DriveOptions options;
    options.size = {640, 360};
    options.out = "build/tests/drive";
    Drive drive(options);
    // Takes the first command of the parsed line, and throws if there is none.
    const auto play = [&](std::string_view line) { return drive.run_command(parse_script(line).at(0)); };
    ASSERT_EQ(drive.begin(), "");
    // The cases below count on this: the world is entered, there are 500 gold, and the language is
    // Spanish.
    ASSERT_EQ(play("join ana"), "");

    // clang-format off
    const struct { const char* line; const char* said; } CASES[] = {
        {"dance", "no such command"},
        {"wait scene", "for what"},
        {"wait scene login 1", "the scene is \"world\""},
        {"wait text \"Nada de esto\" 1", "it does not show"},
        {"wait text \"Inventario\" soon", "how long?"},
        {"wait gold >= 100000 1", "gold is 500"},
        {"expect gold = 500", "no such comparison"},
        {"expect gold == 501", "gold is 500"},
        {"expect goold == 0", "there is no \"goold\""},
        {"expect inventory.seed_wheet == 0", "there is no"},
        {"expect texts has Nada de esto", "too many words"},
        {"expect username == \"ana", "a quote stays open"},
        {"click \"Nada de esto\"", "nothing on the screen"},
        {"type #Nobody \"x\"", "no text field"},
        {"key Hop", "no such key"},
        {"key W long", "how long?"},
        {"press top", "no such button"},
        {"touch 1 move 10 10", "not down"},
        {"touch 1 tap 10 10", "a finger goes down"},
        {"look up 10", "how far?"},
        {"go 322 nowhere", "no place"},
        {"picture no/such/folder.png", "cannot write it"},
        {"language xx", "the language is es"},
        {"speed 0", "times as fast"},
        {"server dance", "the server cannot dance"},
        {"server time soon", "how long?"},
    };
    // clang-format on
    for (const auto& [line, said] : CASES) EXPECT_NE(play(line).find(said), std::string::npos) << line << ": " << play(line);

    // These build on each other: finger 1 must go down before it can come up, and the connection
    // is lost only after the server was killed.
    for (const char* good :
         {"expect gold == 500", "expect inventory.crop_cocoa == 0", "expect plot.tiles.count > 0", "touch 1 down 10 10", "touch 1 up",
          "server say {\"op\":\"announce\",\"text\":\"Hola\"}", "server kill", "wait connection != online 5"})
        EXPECT_EQ(play(good), "") << good;
    // The server was already killed in the list above, so a second time is refused. After the
    // restart the game has to find its way back online by itself.
    EXPECT_EQ(play("server kill"), "the server does not run");
    EXPECT_NE(play("server say {}").find("nobody hears it"), std::string::npos);
    EXPECT_EQ(play("server restart"), "");
    EXPECT_EQ(play("wait connection == online 60"), "");
}

TEST(Drive, a_failed_script_ends_with_a_picture) {
    DriveOptions options;
    options.size = {640, 360};
    options.out = "build/tests/drive";
    options.script = options.out + "/wrong.txt";
    make_folders(options.out);
    // The second line fails, as the scene is still the login. The endless wait after it must never
    // be reached, or the test would hang there.
    ASSERT_TRUE(write_file(options.script, "wait scene login 10\nexpect scene == world\nwait 1000000\n"));
    // A picture left by an earlier run would otherwise pass for a new one.
    remove_file(options.out + "/failed.png");
    EXPECT_EQ(Drive(options).run(), 1);
    EXPECT_TRUE(read_file(options.out + "/failed.png"));
}

TEST(PictureSheet, sees_what_a_person_would) {
    // A grey picture of 64 by 36 with one rectangle in another tone, which must lie inside it. A
    // size of 0 gives the plain grey to compare with.
    const auto picture = [](IVec2 at, IVec2 size, uint8_t tone) {
        Image image{64, 36, std::vector<uint8_t>(size_t(64) * 36 * 4, 150)};
        for (int y = at.y; y < at.y + size.y; ++y)
            for (int x = at.x; x < at.x + size.x; ++x) std::fill_n(&image.rgba[(size_t(y) * 64 + size_t(x)) * 4], 3, tone);
        return image;
    };
    const struct {
        const char* what;
        IVec2 size;
        uint8_t tone;
        bool seen;
    } cases[] = {{"a sky without clouds", {64, 12}, 110, true},
                 {"a black figure", {3, 10}, 0, true},
                 {"a new flower pot", {2, 2}, 60, false},
                 {"a driver that rounds otherwise", {64, 36}, 152, false}};
    // Neither size nor tone decides alone: 30 pixels that are 150 apart are seen, while 4 pixels
    // 90 apart are not, nor is the whole picture when it is only 2 apart.
    for (const auto& c : cases)
        EXPECT_EQ(PictureSheet::difference(picture({0, 0}, {0, 0}, 0), picture({0, 0}, c.size, c.tone)).most > PictureSheet::MOST_APART,
                  c.seen)
            << c.what;
}
