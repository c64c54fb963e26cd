/*
 * Checks how the session signs in, stores its token, finds its way back after a lost line and ends
 * when the server says so. A test turns the clock with pass(), answers as the server with say()
 * and reads with asked() what was sent. A lost line keeps the token and the profile for a later
 * resume, while a kick or an expired session removes the stored session.
 */
#include "session/connection.h"
#include "session/plots.h"
#include "session/profile.h"
#include "session/stored.h"
#include "session/telemetry.h"
#include "session/world.h"
#include "tests/session/scripted_server.h"

#include <sys/stat.h>

using State = ConnectionState;

TEST(Connection, registersSignsInAndResumesAtTheNextStart) {
    {
        Played game;
        game.net.connection.register_user(" ana", "secret", Gender::female, {}, true, "2026-07-16", " a@b.c ");
        EXPECT_EQ(game.net.connection.state, State::connecting);
        EXPECT_EQ(game.server->url, "wss://farm.example/ws?gz=1");
        game.frame();
        const auto asked = game.asked();
        ASSERT_EQ(asked.size(), 1u);
        EXPECT_EQ(asked[0]["op"].text(), "register");
        EXPECT_EQ(asked[0]["email"].text(), "a@b.c");
        EXPECT_EQ(asked[0]["character_gender"].text(), "female");
        EXPECT_EQ(asked[0]["appearance"]["face"].text(), "face_1");

        std::vector<std::string> told;
        game.net.told_anew.connect([&](bool) { told.push_back("welcome"); });
        game.net.connection.authenticated.connect([&](int64_t user, const std::string& name, int64_t gold) {
            told.push_back(name + " " + std::to_string(user) + " " + std::to_string(gold));
        });
        game.say(R"({"op":"auth_ok","token":"t1","user_id":7,"username":"ana"})");
        game.say(Played::welcome());
        // No gold comes with auth_ok, so the 500 shows that authenticated waits for the welcome,
        // and it is told after told_anew.
        EXPECT_EQ(told, (std::vector<std::string>{"welcome", "ana 7 500"}));
        EXPECT_TRUE(game.net.is_online());
        struct stat file {};
        ASSERT_EQ(::stat(user_path("session.json").c_str(), &file), 0);
        // The file's owner alone may read or write it, since it keeps what the next start signs in
        // with.
        EXPECT_EQ(file.st_mode & 0777, 0600u);
    }
    // The first game is gone by now, and the files it left are where the new one gets the name and
    // the token from.
    Played again(true);
    EXPECT_EQ(again.net.connection.username, "ana");
    EXPECT_TRUE(again.net.connection.resume_session(true));
    again.frame();
    EXPECT_EQ(again.last_asked(), R"({"op":"resume","token":"t1","lobby_spectate":true})");
}

TEST(Connection, aLostLineMendsItself) {
    Played game;
    game.sign_in();
    std::vector<int> counted;
    game.net.connection.reconnect_counts_down.connect([&](int seconds) { counted.push_back(seconds); });
    game.server->cut();
    game.frame();
    EXPECT_TRUE(game.noticed("ui.toast.conn_lost"));
    EXPECT_TRUE(game.net.connection.is_reconnecting());
    EXPECT_GE(game.net.connection.reconnect_in(), 1.9);
    EXPECT_TRUE(game.errors.empty());

    game.pass(3);
    EXPECT_EQ(game.last_asked(), R"({"op":"resume","token":"t1"})");
    // The countdown ends with 0 when the try begins; the -1 checked below comes once the session
    // is back and nothing is left to count.
    EXPECT_EQ(counted, (std::vector<int>{3, 2, 1, 0}));
    // A server that is still starting refuses, or says nothing at all: both count as a failed try.
    game.say(R"({"op":"error","msg":"server starting"})");
    EXPECT_EQ(game.net.connection.state, State::disconnected);
    game.pass(5.5);
    EXPECT_EQ(game.last_asked(), R"({"op":"resume","token":"t1"})");
    // No answer comes to the second resume, and within 15.5 seconds that counts as a failed try;
    // the third is sent in the 10 after that.
    game.pass(15.5);
    EXPECT_EQ(game.net.connection.state, State::disconnected);
    game.pass(10);
    EXPECT_EQ(game.last_asked(), R"({"op":"resume","token":"t1"})");
    game.say(Played::welcome());
    EXPECT_TRUE(game.noticed("ui.toast.reconnected"));
    EXPECT_EQ(counted.back(), -1);
    EXPECT_TRUE(game.net.is_online());
}

TEST(Connection, givesUpAfterSixTriesAndKeepsTheSession) {
    Played game;
    game.sign_in();
    // New lines are opened but not accepted from here on, so each try fails by running out of
    // time.
    game.answers = false;
    game.server->cut();
    const int lines = game.lines;
    game.pass(300, 0.5);
    EXPECT_EQ(game.lines - lines, 6);
    EXPECT_TRUE(game.noticed("ui.toast.reconnect_failed"));
    EXPECT_EQ(game.net.connection.session_token, "t1");
    EXPECT_EQ(game.net.profile.gold, 500);

    // The next thing that the player does in the world brings the line back.
    game.net.set_scene(Scene::world);
    game.answers = true;
    // Two actions in a row open one new line, not two: it is the seventh, after the six tries that
    // failed.
    game.net.plots.collect_fruit(0, 1, 1);
    game.net.plots.collect_fruit(0, 1, 1);
    EXPECT_EQ(game.errors.back(), "not connected");
    game.frame();
    EXPECT_EQ(game.lines - lines, 7);
    EXPECT_EQ(game.last_asked(), R"({"op":"resume","token":"t1"})");
    game.say(R"({"op":"error","msg":"server starting"})");
    game.pass(6);
    EXPECT_EQ(game.last_asked(), R"({"op":"resume","token":"t1"})") << "refused once, it goes on trying";
    game.say(Played::welcome());
    EXPECT_TRUE(game.net.is_online());
}

TEST(Connection, onlyOneSignInIsPending) {
    Played game;
    game.sign_in();
    game.server->cut();
    game.frame();
    // The lobby asks for a spectator's session as soon as the line is open; the planned resume must not follow it.
    game.net.online_changed.connect([&](bool open) {
        // This asks for a resume from inside the signal, ahead of the planned one; a second
        // request on the line would fail the count below.
        if (open) game.net.connection.resume_session(true);
    });
    game.pass(3);
    const auto asked = game.asked();
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_TRUE(asked[0]["lobby_spectate"].flag());
}

TEST(Connection, anExpiredSessionLeavesTheLineReadyForTheNext) {
    for (const Scene scene : {Scene::login, Scene::world}) {
        Played game;
        game.sign_in();
        game.net.set_scene(scene);
        int ways_to_the_lobby = 0;
        game.net.connection.lobby_wanted.connect([&] { ++ways_to_the_lobby; });
        game.say(R"({"op":"error","msg":"session expired"})");
        // The comparison gives 1 in the world and 0 at the login, where nobody has to be led back
        // to the lobby.
        EXPECT_EQ(ways_to_the_lobby, scene == Scene::world);
        EXPECT_EQ(game.net.connection.state, State::connected);
        EXPECT_FALSE(file_exists(user_path("session.json")));
        game.net.connection.login_user("ana", "secret");
        game.frame();
        EXPECT_EQ(game.last_asked(), R"({"op":"login","username":"ana","password":"secret"})");
    }
}

TEST(Connection, refusesWhatItMust) {
    Played game;
    game.sign_in();
    game.net.connection.login_user("eva", "x");
    EXPECT_EQ(game.errors, std::vector<std::string>{"already connected"});
    EXPECT_TRUE(game.asked().empty());

    Played other;
    other.answers = false;
    other.net.connection.login_user("ana", "secret");
    // The line is never accepted, and 13 seconds are past the limit for opening one.
    other.pass(13);
    EXPECT_EQ(other.errors, std::vector<std::string>{"timeout conectando a wss://farm.example/ws"});
    other.net.plots.collect_fruit(1, 2, 3);
    EXPECT_EQ(other.errors.back(), "not connected");
}

TEST(Connection, aKickEndsTheSessionAndLeadsToTheLobby) {
    Played game;
    game.sign_in();
    game.net.set_scene(Scene::world);
    game.say(R"({"op":"announce","channel":"restart","restart_at":1800000300})");
    std::vector<std::string> told;
    auto& connection = game.net.connection;
    connection.session_kicked.connect([&](const std::string& reason) { told.push_back(reason); });
    connection.logged_out.connect([&] { told.push_back("out"); });
    connection.lobby_wanted.connect([&] { told.push_back("lobby"); });
    game.net.world.restart_announced.connect(
        [&](int64_t when, bool kicked) { told.push_back(std::to_string(when) + (kicked ? " kicked" : "")); });
    game.say(R"({"op":"session_kicked","msg":"server_restart"})");
    // The order is part of the check: the reason first, then the restart time announced above, now
    // marked as a kick, then the logout, and the way to the lobby last.
    EXPECT_EQ(told, (std::vector<std::string>{"server_restart", "1800000300 kicked", "out", "lobby"}));
    EXPECT_EQ(game.net.profile.gold, 0);
    EXPECT_EQ(game.net.plots.my_plot_slot_id(), -1);
    EXPECT_FALSE(file_exists(user_path("session.json")));
    // A lost line would have been tried again within this minute; after a kick the count stays at
    // the first line.
    game.pass(60);
    EXPECT_EQ(game.lines, 1);
}

TEST(Connection, tellsOnceThatTheServerIsNewer) {
    Played game;
    std::vector<std::string> told;
    game.net.telemetry.version_mismatch.connect(
        [&](const std::string& version, bool force) { told.push_back(version + (force ? "!" : "")); });
    // The v before the number and the space after it are taken off, and the mark stands for a
    // forced update.
    game.sign_in(R"(,"game_version":"v99.0.1 ","force_update":true)");
    // One telling is enough: a still newer version later in the same session adds none.
    game.say(R"({"op":"sync","game_version":"v99.0.2"})");
    EXPECT_EQ(told, std::vector<std::string>{"99.0.1!"});
    EXPECT_TRUE(game.net.telemetry.update_blocked);
}

TEST(Connection, onlySafeAddressesAreTakenFromTheSettings) {
    struct Case {
        const char* file;
        bool developer;
        const char* url;
    };
    const std::string standard = Stored::server_url({});
    // An address with wss is taken in an ordinary run too, one with ws just for this machine and
    // in a developer run. A developer run given a foreign ws address gets the local server
    // instead; the ordinary runs with a ws address or unusable settings get the standard one.
    for (const Case& c : {Case{R"({"server_url":"wss://other.example/ws"})", false, "wss://other.example/ws"},
                          Case{R"({"server_url":"ws://other.example/ws"})", true, "ws://127.0.0.1:8787/ws"},
                          Case{R"({"server_url":"ws://localhost:9000/ws"})", true, "ws://localhost:9000/ws"},
                          Case{R"({"server_url":"ws://localhost:9000/ws"})", false, standard.c_str()}, Case{"[1]", false, standard.c_str()},
                          Case{"{", false, standard.c_str()}}) {
        ASSERT_TRUE(write_file(user_path("net_settings.json"), c.file));
        EXPECT_EQ(Stored::server_url({.developer_run = c.developer}), c.url) << c.file;
    }
    remove_file(user_path("net_settings.json"));
    EXPECT_EQ(Stored::crash_url({.developer_run = true}), "http://127.0.0.1:8787/api/crash");
    // Here wss becomes https, the port is written out as 443, and the crash path takes the place
    // of the old path and query.
    EXPECT_EQ(Stored::crash_url({.server_url = "wss://farm.example/ws?a=1"}), "https://farm.example:443/api/crash");
}
