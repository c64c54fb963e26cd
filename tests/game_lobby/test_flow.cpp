// The way into the world without a single control: against the real server, and against one that says what it should not.
#include "game/lobby/lobby_flow.h"
#include "server/memory_town.h"
#include "session/connection.h"
#include "session/notices.h"
#include "session/profile.h"
#include "session/telemetry.h"
#include "tests/session/scripted_server.h"

#include <map>

namespace {

using Keyring = std::map<std::string, std::string>;

struct MemoryPasswords : PasswordStore {
    // The map belongs to the test and is held by reference, so a later Visit finds what an earlier
    // one stored, just as a keyring outlives the program.
    Keyring& kept;
    explicit MemoryPasswords(Keyring& k) : kept(k) {}
    // The answer comes within the call. An unknown name yields an empty password and leaves an
    // empty entry in the map, which matters to tests that compare the whole keyring.
    void read(const std::string& name, Callback<void(const std::string&)> found) override { found(kept[name]); }
    void write(const std::string& name, const std::string& password) override {
        // Writing an empty password means forgetting the name, so the entry goes altogether and
        // the map can become empty.
        if (password.empty()) kept.erase(name);
        else kept[name] = password;
    }
};

// One start of the game, up to the lobby.
struct Visit {
    GameNet& net;
    LoginPrefs prefs;
    // The flow is built on net and prefs, so prefs must be declared before it; that way it is also
    // destroyed after it.
    LobbyFlow flow{net, prefs};
    int entries = 0, cancelled = 0, updates = 0;

    // The counters are connected before the login scene is set, so that nothing the flow starts
    // from there goes uncounted.
    Visit(GameNet& n, Keyring& keyring) : net(n), prefs(std::make_unique<MemoryPasswords>(keyring)) {
        flow.entry_begun.connect([this] { ++entries; });
        flow.entry_cancelled.connect([this] { ++cancelled; });
        // Adds one for a forced update and nothing for an optional one.
        flow.update_wanted.connect([this](const std::string&, bool force) { updates += force; });
        net.set_scene(Scene::login);
    }
    void fill(const std::string& name, const std::string& password = "trigo") {
        // The spaces around the address are deliberate and the name may carry some too, so the
        // flow has to trim both. The remember choice is carried over, not reset.
        flow.form = {name, " " + std::string(trimmed(name)) + "@farm.example ", password, password, flow.form.remember};
    }
    void sign_up(const std::string& name) {
        // The first press opens the sign-up form, the second sends it.
        flow.press_register();
        fill(name);
        flow.press_register();
    }
};

// --- with the real server ---

struct Town : Played {  // for its folder and clocks; its scripted server stays unused
    std::string error;
    // Declared before the session, which uses the town's sockets, so the town is destroyed after
    // it.
    std::unique_ptr<MemoryTown> town = MemoryTown::open({.settled = true}, error);
    Keyring keyring;
    std::unique_ptr<GameNet> session;
    std::unique_ptr<Visit> visit;

    Town() { start_game(); }
    void start_game(double seconds = 1) {
        // The visit refers to the old session and has to go before that is replaced. The town and
        // the keyring stay, so this is a restart of the game alone, with accounts and passwords
        // kept.
        visit.reset();
        session = std::make_unique<GameNet>(GameNetOptions{.sockets = &town->sockets(), .server_url = "wss://farm.example/ws"});
        session->start();
        visit = std::make_unique<Visit>(*session, keyring);
        run(seconds);
    }
    void run(double seconds) {
        for (double left = seconds; left > 0; left -= 0.05) {
            // The clocks move first, then the town, the session and the flow, so an answer can
            // travel from the town to the flow within one step. With zero seconds the loop does
            // not run at all.
            advance_clocks(0.05);
            town->advance(0.05);
            session->poll(time_s());
            visit->flow.poll(0.05);
        }
    }
    LobbyFlow& flow() { return visit->flow; }
};

TEST(Lobby, ANewcomerRegistersMakesACharacterAndEnters) {
    Town t;
    EXPECT_TRUE(t.session->connection.is_socket_open()) << "the server's figures show before anybody signs in";
    t.visit->sign_up("  marta ");
    t.run(1);
    ASSERT_EQ(t.flow().step(), RegisterStep::character);
    // The terms are still unaccepted, so this press must send nothing and leave the step open for
    // the second try.
    t.flow().confirm_character();
    EXPECT_FALSE(t.flow().busy()) << "the terms were not accepted";
    t.flow().terms_accepted = true;
    t.flow().gender = Gender::female;
    t.flow().look.hair_id = id("long");
    t.flow().confirm_character();
    t.run(1);
    EXPECT_EQ(t.visit->entries, 1);
    EXPECT_EQ(t.session->connection.username, "marta");
    EXPECT_FALSE(t.session->connection.lobby_spectate_mode);
    EXPECT_EQ(t.session->profile.appearance.hair_id, id("long"));
    EXPECT_TRUE(t.flow().form.password.empty()) << "nobody asked to remember it";

    // The next days: one press, however soon it comes.
    for (int moments = 0; moments < 10; ++moments) {
        // The press falls between 0 and 0.45 seconds after the start, from before the first poll
        // to well after it. Each start makes a new Visit, so the counter begins at zero and one
        // entry is expected every time.
        t.start_game(0.05 * moments);
        t.flow().press_play();
        t.run(1);
        EXPECT_EQ(t.visit->entries, 1) << moments;
        EXPECT_FALSE(t.session->connection.lobby_spectate_mode);
    }

    // Signed out for good: nobody signs in by itself, yet the lobby still tells how the town fares.
    t.flow().entry_failed();
    t.flow().log_out();
    // A minute is long enough for an automatic sign-in to show itself if one were still planned.
    t.run(60);
    EXPECT_FALSE(t.flow().has_session());
    EXPECT_FALSE(t.session->connection.is_online());
    EXPECT_TRUE(t.session->connection.is_socket_open());
}

TEST(Lobby, AFormWithAFaultIsNotSentAndATakenNameCanBeChanged) {
    Town t;
    t.visit->sign_up("marta");
    t.run(1);
    t.flow().terms_accepted = true;
    t.flow().confirm_character();
    t.run(1);
    // Ending the entry and signing out leaves marta registered on the server and the lobby free
    // for another form.
    t.flow().entry_failed();
    t.flow().log_out();
    std::vector<std::string> said;
    t.session->notices.raised.connect([&](const Notice& n) { said.push_back(n.text.key()); });

    std::vector<FormField> marked;
    t.flow().mistaken.connect([&](FormField where) { marked.push_back(where); });

    // Opens the form once. A refused form stays open, so each row below needs a single press.
    t.flow().press_register();
    // clang-format off
    const struct { LoginForm form; const char* answer; FormField marked; } CASES[] = {
        {{" ab ", "a@b.c", "trigo", "trigo"}, "ui.lobby.err.user_min", FormField::username},
        {{"pablo", "a@b.c", "abc", "abc"}, "ui.lobby.err.pass_min", FormField::password},
        {{"pablo", "a@b.c", "trigo", "Trigo"}, "ui.lobby.err.pass_mismatch", FormField::password_again},
        {{"pablo", "a@.c", "trigo", "trigo"}, "ui.lobby.err.email_invalid", FormField::email},
        {{"marta", "a@b.c", "trigo", "trigo"}, "ui.lobby.err.user_taken", FormField::username},
    };
    // clang-format on
    for (const auto& c : CASES) {
        // Cleared for each row, so that exactly one notice and one marked field can be asked for.
        said.clear();
        marked.clear();
        t.flow().form = c.form;
        // The first name has four characters but only two once trimmed, and the two passwords of
        // the third row differ in one capital. The last row is sound in itself and fails because
        // marta already exists.
        t.flow().press_register();
        t.run(1);
        ASSERT_EQ(said.size(), 1u) << c.answer;
        EXPECT_EQ(said[0], c.answer);
        EXPECT_EQ(marked, std::vector<FormField>{c.marked}) << c.answer;
        EXPECT_FALSE(t.flow().busy());
        EXPECT_TRUE(t.flow().signing_up());
        EXPECT_EQ(t.flow().form.email, c.form.email) << "what was typed stays";
    }
    // After five refusals the same form still works as soon as its content is right.
    t.visit->fill("pablo");
    t.flow().press_register();
    t.run(1);
    EXPECT_EQ(t.flow().step(), RegisterStep::character);
}

TEST(Lobby, APasswordIsRememberedOnceItWasRightAndForgottenWithTheName) {
    Town t;
    t.visit->sign_up("marta");
    t.run(1);
    t.flow().terms_accepted = t.flow().form.remember = true;
    t.flow().confirm_character();
    t.run(1);
    EXPECT_EQ(t.keyring, (Keyring{{"marta", "trigo"}}));
    // A file that is absent reads as the password itself, so this check fails instead of passing
    // unnoticed. The preferences may hold the name but not the password.
    EXPECT_EQ(read_file(user_path(LoginPrefs::FILE)).value_or("trigo").find("trigo"), std::string::npos);

    // Without a session the remembered password signs in.
    t.flow().entry_failed();
    t.flow().log_out();
    // The log-out ended the session, so only the stored password can sign in here. It does so as a
    // spectator, since nobody has pressed play.
    t.start_game();
    EXPECT_EQ(t.session->connection.username, "marta");
    EXPECT_TRUE(t.session->connection.lobby_spectate_mode);

    // A wrong one takes no place there, and another name clears it.
    t.flow().log_out();
    t.flow().form.password = "wrong";
    t.flow().press_sign_in();
    t.run(1);
    EXPECT_FALSE(t.flow().busy());
    EXPECT_EQ(t.keyring, (Keyring{{"marta", "trigo"}}));
    // The name alone is enough to clear marta's entry. This sign-in fails too, so nothing is
    // stored in its place.
    t.visit->fill("pablo", "wrong");
    t.flow().press_sign_in();
    t.run(1);
    EXPECT_TRUE(t.keyring.empty());
}

// --- with a server that cuts lines, is silent or insists ---

struct Scripted : Played {
    Keyring keyring;
    // Built on the network and the scripted server that Played supplies, and declared after the
    // keyring it refers to.
    std::unique_ptr<Visit> visit = std::make_unique<Visit>(net, keyring);
    LobbyFlow& flow() { return visit->flow; }

    void run(double seconds) {
        for (double left = seconds; left > 0; left -= 0.1) {
            pass(0.1);
            visit->flow.poll(0.1);
        }
    }
    void hear(const std::string& message) {
        // The step after sending gives the client time to read the message and the flow time to
        // act on it.
        server->send(message);
        run(0.1);
    }
    void hear_welcome(const std::string& more = "") {
        // Signing in is answered by two messages, and the extra fields go into both. They are
        // pasted in before the closing brace, so more has to begin with a comma.
        hear(R"({"op":"auth_ok","token":"t1","user_id":7,"username":"ana")" + more + "}");
        hear(welcome(more));
    }
    // To a computer that remembers such a password.
    void come_back_with(const std::string& password) {
        // Password and name must be in place before the new Visit is made, because it reads them
        // as it starts. The second that follows covers connecting and the automatic sign-in.
        keyring["ana"] = password;
        EXPECT_TRUE(write_file(user_path(LoginPrefs::FILE), R"({"username":"ana","remember":true})"));
        visit = std::make_unique<Visit>(net, keyring);
        run(1);
    }
    std::string last_op() {
        // asked() hands over the requests gathered since its last call, so a second call right
        // away finds none. Some tests call it just to clear the list. An empty result means
        // nothing but pings was sent.
        const auto all = asked();
        for (auto at = all.rbegin(); at != all.rend(); ++at)
            if ((*at)["op"].text() != "ping") return (*at)["op"].text();
        return "";
    }
};

TEST(Lobby, ALineLostAtAnyStepLeavesEverythingTypedAndAWayOn) {
    // The line is lost while a sign-in (0), a name check (1) or a registration (2) waits for its
    // answer.
    for (const size_t step : {0, 1, 2}) {
        SCOPED_TRACE(step);
        Scripted t;
        t.run(1);
        if (step == 0) {
            t.visit->fill("ana");
            t.flow().press_sign_in();
        } else {
            t.visit->sign_up("ana");
        }
        t.run(1);
        if (step == 2) {
            t.hear(R"({"op":"username_check","msg":"available"})");
            t.flow().terms_accepted = true;
            t.flow().look.hair_color = id("pink");
            t.flow().confirm_character();
            t.run(1);
        }
        ASSERT_TRUE(t.flow().busy());
        t.server->cut();
        t.run(1);
        EXPECT_FALSE(t.flow().busy());
        EXPECT_TRUE(t.noticed("ui.lobby.err.no_server"));
        EXPECT_EQ(t.flow().form.username, "ana");
        EXPECT_EQ(t.flow().form.password, "trigo");
        // Only a player who had reached the character page stays there; from the name check one is
        // back at the form.
        EXPECT_EQ(t.flow().step(), step == 2 ? RegisterStep::character : RegisterStep::none);
        t.asked();
        // One button resumes whichever request was cut off, so the expected operation depends on
        // the step. The list was cleared just before, so the old request cannot be mistaken for
        // the new one.
        t.flow().press_play();
        t.run(1);
        EXPECT_EQ(t.last_op(), (std::array{"login", "check_username", "register"})[step]);
        if (step < 2) continue;
        EXPECT_EQ(t.flow().look.hair_color, id("pink"));
        // To a repeated registration this answer means that the account is already one's own, so
        // the flow signs in instead of reporting a taken name.
        t.hear(R"({"op":"error","msg":"username taken"})");
        EXPECT_EQ(t.last_op(), "login") << "the first try had reached the server, its answer had not come back";
    }
}

TEST(Lobby, ARememberedPasswordThatWasChangedElsewhereIsTriedOnce) {
    Scripted t;
    t.come_back_with("old");
    EXPECT_EQ(t.last_op(), "login");
    t.hear(R"({"op":"error","msg":"invalid credentials"})");
    // A minute without another login shows that the refused password is not tried again. It is
    // also gone from the keyring, while the name stays in the form.
    t.run(60);
    EXPECT_EQ(t.last_op(), "");
    EXPECT_TRUE(t.keyring.empty());
    EXPECT_EQ(t.flow().form.username, "ana");
}

TEST(Lobby, ARememberedPasswordServesOnlyItsOwnName) {
    Scripted t;
    t.come_back_with("right");
    t.hear_welcome();
    t.flow().log_out();
    // The keyring holds ana's true password. A wrong guess, even under ana's own name, must not be
    // followed by a quiet second try with the stored one.
    for (const char* name : {"ana", "rosa"}) {  // somebody else at the same computer
        t.flow().form.username = name;
        t.flow().form.password = "guess";
        t.flow().press_sign_in();
        t.run(1);
        EXPECT_EQ(t.last_op(), "login") << name;
        t.hear(R"({"op":"error","msg":"invalid credentials"})");
        t.run(60);
        EXPECT_EQ(t.last_op(), "") << name;
        EXPECT_EQ(t.flow().form.password, "guess") << name;
    }
}

TEST(Lobby, WhoeverIsNeverAnsweredIsFreeAgain) {
    Scripted t;
    t.run(1);
    t.visit->sign_up("ana");
    // The limit for an answer lies between 14 and 16 seconds after the request: still busy at the
    // first mark, free at the second.
    t.run(14);
    EXPECT_TRUE(t.flow().busy());
    t.run(2);
    EXPECT_FALSE(t.flow().busy());
    EXPECT_EQ(t.flow().step(), RegisterStep::none);
}

// Whoever was sent out for a restart sees by himself that the town is back; two devices do not send each other out.
TEST(Lobby, AfterARestartWhoIsRememberedSignsInAgainButNotWhoWasReplaced) {
    for (const char* reason : {"server_restart", "session_replaced"}) {
        Scripted t;
        t.run(1);
        t.visit->fill("ana");
        t.flow().form.remember = true;
        t.flow().press_sign_in();
        t.run(1);
        t.hear_welcome(R"(,"lobby_spectate":true)");
        // Counts the lines opened so far; a higher figure later shows that the lobby connected
        // again after the kick.
        const int lines = t.lines;
        // Called to discard the requests made up to here, so the check below sees what followed
        // the kick.
        t.last_op();
        t.hear(R"({"op":"session_kicked","msg":")" + std::string(reason) + "\"}");
        t.run(5);
        EXPECT_GT(t.lines, lines) << reason << ": the lobby tells how the town fares";
        EXPECT_EQ(t.last_op(), reason == std::string("server_restart") ? "login" : "") << reason;
    }
}

TEST(Lobby, ATownThatIsAwayIsAskedEverMoreRarely) {
    Scripted t;
    t.answers = false;
    // Three hundred seconds in which any line that comes up is cut at once. A fixed pause of 5
    // seconds would make about 60 attempts; the bounds of 9 to 19 leave room only for pauses that
    // grow.
    for (int i = 0; i < 3000; ++i) {
        t.run(0.1);
        if (t.server) t.server->cut();
    }
    EXPECT_GT(t.lines, 8);
    EXPECT_LT(t.lines, 20);
    // However many attempts fail, the player is told once.
    EXPECT_EQ(std::count_if(t.notices.begin(), t.notices.end(), [](const Notice& n) { return n.text.key() == "ui.lobby.err.no_server"; }),
              1);
}

TEST(Lobby, OnlyAFullSessionOfANewEnoughClientLoadsTheWorldAndOnlyOnce) {
    Scripted t;
    t.run(1);
    t.visit->fill("ana");
    t.flow().press_play();
    t.run(0.2);
    // Play was pressed, but this session is a spectator's, so the flow must ask for a full one
    // before it enters.
    t.hear_welcome(R"(,"lobby_spectate":true)");
    EXPECT_EQ(t.visit->entries, 0) << "still a spectator's session";
    EXPECT_EQ(t.last_op(), "resume");
    t.hear_welcome();
    EXPECT_EQ(t.visit->entries, 1);
    // The world is loading now. A second press, an error and a repeated welcome must neither start
    // another entry nor cancel this one.
    t.flow().press_play();
    t.hear(R"({"op":"error","msg":"invalid op"})");
    t.hear_welcome();
    t.flow().press_play();
    EXPECT_EQ(t.visit->entries, 1) << "an error frees nothing while the world loads";
    EXPECT_EQ(t.visit->cancelled, 0);
    EXPECT_TRUE(t.net.telemetry.is_world_loading());

    t.hear(R"({"op":"session_kicked","msg":"session_replaced"})");
    EXPECT_EQ(t.visit->cancelled, 1);
    EXPECT_FALSE(t.net.telemetry.is_world_loading());
    // Unlike after a restart, the flow must not even open a line by itself here; a hundred seconds
    // pass to prove it.
    const int lines = t.lines;
    t.run(100);
    EXPECT_EQ(t.lines, lines) << "two devices would send each other out for ever";

    t.visit->fill("ana");
    t.flow().press_play();
    t.run(0.2);
    // The session is full, but the server demands a newer client, so the update is announced, the
    // entry does not begin and the lobby is free again. Pressing play once more changes nothing.
    t.hear_welcome(R"(,"game_version":"99.0","force_update":true)");
    EXPECT_EQ(t.visit->entries, 1);
    EXPECT_GE(t.visit->updates, 1);
    EXPECT_FALSE(t.flow().busy());
    t.flow().press_play();
    EXPECT_EQ(t.visit->entries, 1);
}

TEST(Lobby, AnAccountWithoutACharacterMakesOneFirst) {
    Scripted t;
    t.run(1);
    t.visit->fill("ana");
    t.flow().press_play();
    t.run(0.2);
    // The known skin is taken over, while a hair style the client does not know falls back to the
    // simple one.
    t.hear_welcome(R"(,"character_ready":false,"character_gender":"female","appearance":{"skin":"deep","hair_id":"of the moon"})");
    ASSERT_EQ(t.flow().step(), RegisterStep::character);
    EXPECT_TRUE(t.flow().finishing_character());
    EXPECT_EQ(t.flow().gender, Gender::female);
    EXPECT_EQ(t.flow().look.skin, id("deep"));
    EXPECT_EQ(t.flow().look.hair_id, id("simple"));
    // The account exists already, so no acceptance of the terms is needed here, unlike in a new
    // registration. The answer that the character is ready then leads straight into the world,
    // without another press.
    t.flow().confirm_character();
    t.run(0.2);
    EXPECT_EQ(t.last_op(), "complete_character");
    t.hear_welcome(R"(,"character_ready":true)");
    EXPECT_EQ(t.flow().step(), RegisterStep::none);
    EXPECT_EQ(t.visit->entries, 1);
}

}  // namespace
