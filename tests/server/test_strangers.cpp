// What one player or a stranger can do to all others: nothing.
#include "tests/server/town.h"

#include "base/files.h"
#include "server/store.h"

#include <thread>

namespace {

// Passwords are worked out by another thread here.
struct Stranger : Guest {
    using Guest::Guest;
    // The test's switch for a line that can't keep up: while it is set, the server is told that
    // this guest is behind.
    bool behind() const override { return slow; }
    // Sends a request and lets the server run until the answer or an error is there, so the caller
    // has to look at op to tell them apart. The server moves in steps of 0.0001 s with a real
    // pause of 1 ms, which gives the other thread time while hardly any passes in town: 60000
    // steps are at least a minute here and 6 s there. If nothing comes, the result is an empty
    // Json.
    Json await(const std::string& text, std::string_view op) {
        // An answer to an earlier request would otherwise end the wait at once.
        heard.clear();
        server.take(*this, text);
        for (int i = 0; i < 60000; ++i) {
            server.advance(0.0001);
            for (const Json& news : heard)
                if (news["op"].text() == op || news["op"].text() == "error") return news;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return {};
    }
    // Registers or signs in with the same fields and password, and returns the welcome or the
    // error.
    Json enter(const std::string& name, const char* how = "register") {
        return await(R"({"op":")" + std::string(how) + R"(","username":")" + name + R"(","password":"wheat and corn","tos_accepted":true})",
                     "welcome");
    }
    int count(std::string_view op) const {
        return static_cast<int>(std::count_if(heard.begin(), heard.end(), [&](const Json& news) { return news["op"].text() == op; }));
    }
    bool slow = false;
};

// Works on any news with a list of properties, a sync as well as a welcome.
int taken_plots(const Json& welcome) {
    int taken = 0;
    for (const Json& plot : welcome["properties"].items()) taken += plot["state"].text() == "OWNED_ACTIVE";
    return taken;
}

}  // namespace

TEST(Strangers, NobodyTakesAllLandAndIdleLandIsFreeAgain) {
    auto server = open_town({.settled = true, .only_here = false});
    // The second argument says where a line comes from. Ana's is another place than that of the
    // greedy ones, so their number doesn't count against her.
    Stranger ana(*server, "home");
    const int64_t slot = own_plot(ana.enter("Ana"))["slot_id"].whole();
    // Ana works her land and the others never do, which is what sets them apart eight days later.
    ASSERT_EQ(ana.ask(at("action_sow", slot, 12, 24, R"(,"seed_type":"seed_wheat")"), "sow_ok")["op"].text(), "sow_ok");
    int entered = 0;
    for (int i = 0; i < 15; ++i) {
        Stranger greedy(*server, "elsewhere");
        entered += greedy.enter("Greedy" + std::to_string(i))["op"].text() == "welcome";
    }
    // Of fifteen from one place ten get in, each with a farm, which makes eleven with Ana's.
    EXPECT_EQ(entered, 10);
    EXPECT_EQ(taken_plots(ana.ask(R"({"op":"sync"})", "sync")), 11);
    server->advance(8 * 86400);
    EXPECT_EQ(taken_plots(ana.ask(R"({"op":"sync"})", "sync")), 1);
    Stranger back(*server, "elsewhere");
    // Somebody whose land was taken back gets a farm again on signing in, with ten tiles on it.
    EXPECT_EQ(own_plot(back.enter("Greedy3", "login"))["tiles"].size(), 10u);
}

TEST(Strangers, ALoudPlayerIsHeardAsMuchAsALivelyOne) {
    auto server = open_town();
    Stranger ana(*server), loud(*server), slow(*server);
    ana.join("Ana");
    slow.join("Eva");
    loud.join("Bea");
    loud.say(R"({"op":"presence","x":0,"y":6,"z":0})");
    // Set only now, so that she has joined as usual and falls behind afterwards.
    slow.slow = true;
    ana.heard.clear();
    slow.heard.clear();
    for (int i = 1; i <= 1000; ++i) {
        // Two thousand requests arrive with no advance() between them, so whatever the server lets
        // through here it lets through as one burst.
        server->take(loud, R"({"op":"presence","y":6,"z":0,"x":)" + std::to_string(i) + "}");
        server->take(loud, R"({"op":"chat_say","channel":"town","msg":"hey"})");
    }
    server->advance(0.01);
    // Of the thousand places a few must pass, but no more than 10, and of the chat no more than 6
    // lines.
    EXPECT_LE(ana.count("presence_update"), 10);
    EXPECT_GE(ana.count("presence_update"), 5);
    EXPECT_LE(ana.count("chat_town"), 6);
    // A line that is behind hears what was said, and where everybody is once it has caught up.
    EXPECT_EQ(slow.count("presence_update"), 0);
    EXPECT_GE(slow.count("chat_town"), 5);
    slow.slow = false;
    server->advance(2);
    // Places may be skipped on the way, but not the last one: x must end at 1000 for the lively
    // line and for the one that was behind.
    EXPECT_EQ(ana.last("presence_update")["x"].number(), 1000);
    EXPECT_EQ(slow.last("presence_update")["x"].number(), 1000);
}

TEST(Strangers, SilentLinesKeepNobodyOut) {
    auto server = open_town({.only_here = false});
    std::vector<std::unique_ptr<Stranger>> silent;
    // These lines connect and never say a word.
    for (int i = 0; i < 60; ++i) silent.push_back(std::make_unique<Stranger>(*server, "elsewhere"));
    Stranger ana(*server, "home"), bea(*server, "elsewhere");
    server->advance(1);
    const auto closed = [&] { return std::count_if(silent.begin(), silent.end(), [](const auto& line) { return line->closed; }); };
    // With Bea's there are 61 lines from elsewhere; 11 closed leaves 50. Hers, the newest, must
    // not be among the closed, as she signs in just below.
    EXPECT_EQ(closed(), 11);
    EXPECT_EQ(ana.enter("Ana")["op"].text(), "welcome");
    EXPECT_EQ(bea.enter("Bea")["op"].text(), "welcome");
    server->advance(30);
    // After 30 s more all the silent lines are gone, and the two who signed in remain.
    EXPECT_EQ(closed(), 60);
    EXPECT_FALSE(ana.closed || bea.closed);
}

TEST(Strangers, ReportsAreAllKeptUntilTheirRoomIsFull) {
    const OwnFolder own("reports");
    const std::string& folder = own.path;
    // Makes a report a little over 200000 bytes long, so that a few dozen fill the room.
    const std::string filling(200000, 'x');
    {
        auto server = open_town({.folder = folder, .only_here = false});
        const auto report = [&](int number, const std::string& from) {
            // The number stands first in the message, so that it can be read back from the stored
            // text.
            return server->keep_crash_report(R"({"message":")" + std::to_string(number) + filling + "\"}", from);
        };
        EXPECT_EQ(server->keep_crash_report("oh", "a"), GameServer::Report::none);
        for (int i = 0; i < 19; ++i) EXPECT_EQ(report(i, "a"), GameServer::Report::kept);
        // One sender is put off after this many, and number 99 must not turn up in the store.
        EXPECT_EQ(report(99, "a"), GameServer::Report::later);
        // Every report has a sender of its own here, so only the room is put to the test. All are
        // accepted, and older ones make way.
        for (int i = 19; i < 60; ++i) EXPECT_EQ(report(i, std::to_string(i)), GameServer::Report::kept);
    }
    std::set<int> kept;
    {
        std::string error;
        Store::open(folder, error)->each("crash", [&](const std::string&, const std::string& text) {
            // Skips the 12 characters before the number; atoi then stops at the first x.
            kept.insert(std::atoi(text.c_str() + std::string_view(R"({"message":")").size()));
        });
    }
    // 8 MiB are 8388608 bytes, and divided by 200015 that gives 41 reports. Of the numbers 0 to 59
    // the newest 41 stay, which are 19 to 59.
    EXPECT_EQ(kept.size(), (size_t(8) << 20) / (filling.size() + 15));
    EXPECT_EQ(*kept.rbegin(), 59);
    EXPECT_EQ(*kept.begin(), 60 - static_cast<int>(kept.size()));
}

// Names are compared without case and accents, so "Aná" is taken once "Ana" exists. Letters of
// other alphabets, signs that can't be seen, brackets and a space at the end are refused outright
// instead of being cleaned up: "Ana " is an error, not a second Ana.
TEST(Strangers, NobodyLooksLikeSomebodyElse) {
    auto server = open_town();
    Guest ana(*server), other(*server);
    ana.join("Ana");
    // clang-format off
    const struct { const char* name; const char* answer; } CASES[] = {
        {"ANA", "taken"}, {"Aná", "taken"}, {"Ána", "taken"},
        {"Аna", "error"},        // a Cyrillic letter
        {"A\u00ADna", "error"},  // one that nobody sees
        {"An\u0430", "error"}, {"Ana\u3164", "error"}, {"Ana ", "error"}, {"[Ana]", "error"},
        {"Anaïs", "error"}, {"Ana_Luz", "available"}, {"João-2", "available"}, {"Ñandú", "available"},
    };
    // clang-format on
    for (const auto& [name, answer] : CASES)
        EXPECT_EQ(other.ask(R"({"op":"check_username","username":")" + std::string(name) + "\"}", "username_check")["msg"].text(), answer)
            << name;
}

TEST(Strangers, WhoeverHadAnOddNameKeepsIt) {
    const OwnFolder own("names");
    const std::string& folder = own.path;
    Json first;
    {
        auto server = open_town({.folder = folder});
        first = Guest(*server).join("Jose");
    }
    // Jose's is the only account in this folder, so the next number is free.
    const int64_t jose = first["user_id"].whole(), other = jose + 1;
    {
        std::string error, account, password;
        const auto store = Store::open(folder, error);
        // Each call keeps the last record it is shown, and there is just one of either kind.
        store->each("account", [&](const std::string&, const std::string& text) { account = text; });
        store->each("password", [&](const std::string&, const std::string& text) { password = text; });
        Json older;
        ASSERT_TRUE(parse_json(account, older));
        // The copy becomes a second account: its number changes both here and in the key, and the
        // password record is taken over as it is, so the same password opens both.
        older.set("user_id", other);
        older.set("username", "José ☺");
        store->put("account", std::to_string(other), older.str());
        store->put("password", std::to_string(other), password);
        ASSERT_TRUE(store->commit());
    }
    auto server = open_town({.folder = folder});
    // Case and accents don't matter for the odd name either, as "Jose ☺" finds "José ☺". The sign
    // still counts, so neither account is mistaken for the other.
    const struct {
        const char* name;
        int64_t user;
    } CASES[] = {{"jose", jose}, {"JOSÉ", jose}, {"José ☺", other}, {"Jose ☺", other}};
    for (const auto& [name, user] : CASES) {
        Guest guest(*server);
        const std::string sign_in = R"({"op":"login","password":"wheat and corn","username":")" + std::string(name) + "\"}";
        EXPECT_EQ(guest.ask(sign_in, "welcome")["user_id"].whole(), user) << name;
    }
}
