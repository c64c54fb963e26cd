// The tools of those who look after the town, and everybody else who tries them.
#include "rules/error_texts.h"
#include "tests/server/town.h"

namespace {

constexpr const char* BEN_SIGNS_IN = R"({"op":"login","username":"ben","password":"wheat and corn"})";

// How it went can be read in each language.
Json order(Guest& who, const std::string& text) {
    // The text goes into the JSON unescaped, so it mustn't contain quotes or backslashes. Besides
    // waiting for admin_ok this demands that the msg leads to a text with a key.
    Json answer = who.ask(R"({"op":"admin_cmd","msg":")" + text + "\"}", "admin_ok");
    EXPECT_FALSE(ErrorI18n::text(answer["msg"].text()).key().empty()) << answer["msg"].text();
    return answer;
}
// Gives back whatever answer came, and the caller must look at its op or msg: somebody not signed
// in gets error, not admin_err.
Json refused(Guest& who, const std::string& text) { return who.ask(R"({"op":"admin_cmd","msg":")" + text + "\"}", "admin_err"); }
// What a player has, without what passes by itself.
std::string belongings(Guest& who) {
    // Joined into one string, so two calls can be compared for any change. Hour, event and restart
    // belong to the town, but are in it to show commands that touch no single player; the trees
    // show prune_trees.
    const Json all = who.ask(R"({"op":"sync"})", "sync");
    std::string text;
    for (const char* field : {"gold", "xp", "level", "spins", "game_hour", "world_event", "force_hour", "restart_at", "is_admin",
                              "tutorial_hud_done", "pet_id", "friends"})
        text += all[field].str() + " ";
    return text + own_plot(all)["trees"].str();
}

}  // namespace

// Two rounds of refusals: a player without the right and a stranger try 20 commands with 8 endings
// each, 160 in all, and then a keeper tries requests that make no sense. Ben's belongings are
// compared after both, since a refusal in words could still have changed something.
TEST(Keeper, OnlyWhoHasTheRightIsObeyedAndNothingAbsurdIsDone) {
    const char* COMMANDS[] = {"gold",          "agold",       "xp",          "level",  "spins", "time", "event", "kick",
                              "ban",           "unban",       "players",     "bring",  "tp_to", "say",  "ahelp", "whoami",
                              "skip_tutorial", "prune_trees", "delete_user", "restart"};
    const char* ARGUMENTS[] = {"", " 5", " ben", " ben 5", " ben perm", " rain", " cancel", " 0"};
    // Tried by a keeper, so the right isn't the reason here. Some go one step beyond a range, as
    // 24 among the hours; others name nobody known, the keeper herself or cleo, who is a keeper
    // too, or leave out what is needed.
    const char* ABSURD[] = {"gold -5",
                            "gold 1e99",
                            "gold 1.5",
                            "gold nobody 5",
                            "gold ben nan",
                            "xp 50001",
                            "level 0",
                            "level ben 101",
                            "spins 10000",
                            "time 24",
                            "time -1",
                            "event snow",
                            "kick ana",
                            "kick nobody",
                            "ban ana perm",
                            "ban ben",
                            "ban ben 2h",
                            "ban cleo 1h",
                            "kick cleo",
                            "delete_user cleo",
                            "delete_user ana",
                            "delete_user",
                            "prune_trees nobody",
                            "prune_trees ben -1",
                            "restart",
                            "restart -1",
                            "restart 1e9",
                            "restart cancel",
                            "bring ben",
                            "tp_to ben",
                            "say",
                            "admin",
                            "/admin",
                            "what",
                            "/"};
    const auto server = open_town({.settled = true, .with = "gold=100"});
    Guest ana(*server), ben(*server), cleo(*server), stranger(*server);
    for (const auto& [who, name] : {std::pair{&ana, "ana"}, {&ben, "ben"}, {&cleo, "cleo"}}) who->join(name);
    const std::string before = belongings(ben);
    for (const char* command : COMMANDS)
        for (const char* argument : ARGUMENTS) {
            // The same text for each ending: without the right she doesn't learn whether a command
            // or a name would have been good.
            EXPECT_EQ(refused(ana, std::string(command) + argument)["msg"].text(), "sin permisos de admin") << command;
            EXPECT_EQ(refused(stranger, std::string(command) + argument)["op"].text(), "error") << command;
        }
    EXPECT_EQ(ana.ask(R"({"op":"debug_add_gold","qty":5})", "debug_ok")["op"].text(), "error");
    EXPECT_EQ(belongings(ben), before);

    // Comes after the first round, which needs ana without the right. Cleo gets it too, or kick
    // cleo and ban cleo 1h would be plain orders.
    ASSERT_TRUE(server->set_keeper("ana", true) && server->set_keeper("cleo", true));
    for (const char* absurd : ABSURD) EXPECT_EQ(refused(ana, absurd)["op"].text(), "admin_err") << absurd;
    EXPECT_EQ(ana.ask(R"({"op":"debug_add_gold","qty":-5})", "debug_ok")["op"].text(), "error");
    EXPECT_EQ(belongings(ben), before);
    EXPECT_FALSE(ben.closed || cleo.closed);
}

TEST(Keeper, GivesAndIsSeenToAtOnce) {
    const auto server = open_town({.settled = true, .with = "gold=100,admin"});
    Guest ana(*server), ben(*server);
    ana.join("ana");
    ben.join("ben");
    // What ana orders, the member in which Ben must hear of it and the value there. gold adds, 100
    // and 50 giving 150; agold ends at just the number named. The leading slash, the word admin
    // and capitals in a name are all accepted.
    const struct {
        const char *order, *field;
        int64_t value;
    } gifts[] = {{"gold ben 50", "gold", 150},
                 {"/agold BEN 999999999", "gold", 999999999},
                 {"admin level ben 7", "level", 7},
                 {"time 22", "game_hour", 22}};
    for (const auto& gift : gifts) {
        ben.heard.clear();
        EXPECT_NE(order(ana, gift.order)["msg"].text(), "") << gift.order;
        bool seen = false;
        // News without the member count as -1, which is none of the wanted values.
        for (const Json& news : ben.heard) seen |= news[gift.field].whole(-1) == gift.value;
        EXPECT_TRUE(seen) << gift.order;
    }
    // Without a name the gift goes to the keeper herself: 100 and 50, and then 50 more by
    // debug_add_gold.
    EXPECT_EQ(order(ana, "gold 50")["gold"].whole(), 150);
    EXPECT_EQ(ana.ask(R"({"op":"debug_add_gold","qty":50})", "debug_ok")["gold"].whole(), 200);
    // More than one tree must stand before, or the single one afterwards would prove nothing.
    EXPECT_GT(own_plot(ben.ask(R"({"op":"sync"})", "sync"))["trees"].size(), 1);
    order(ana, "prune_trees ben 1");
    EXPECT_EQ(own_plot(ben.ask(R"({"op":"sync"})", "sync"))["trees"].size(), 1);
}

TEST(Keeper, NoEventsComeUntilTheyMay) {
    const auto server = open_town({.with = "admin"});
    Guest ana(*server);
    ana.join("ana");
    const auto events_of_a_day = [&] {
        int events = 0;
        // 720 steps of 120 seconds are one day. Counted are the looks at which an event was on, so
        // a long event counts several times; the checks ask just for none or some.
        for (int i = 0; i < 24 * 30; ++i) {
            server->advance(120);
            events += !ana.ask(R"({"op":"sync"})", "sync")["world_event"].text().empty();
        }
        return events;
    };
    order(ana, "event rain");
    EXPECT_EQ(ana.ask(R"({"op":"sync"})", "sync")["world_event"].text(), "rain");
    order(ana, "event clear");
    EXPECT_EQ(events_of_a_day(), 0);
    order(ana, "event auto");
    EXPECT_GT(events_of_a_day(), 0);
}

TEST(Keeper, ABanHoldsAsLongAsWasSaidAlsoOverARestart) {
    std::string error;
    EXPECT_FALSE(GameServer::open({.keepers = "nobody"}, error)) << "the first stranger of that name would get the town";
    const OwnFolder own("ban");
    std::string token;
    {
        // This server has to be gone before the next one opens the same folder, hence the block.
        // The second learns of accounts, ban and keepers from that folder, for nobody is made a
        // keeper again.
        const auto server = open_town({.folder = own.path});
        Guest ana(*server), ben(*server);
        ana.join("ana");
        ben.join("ben");
        server->set_keeper("ana", true);
        token = ben.ask(BEN_SIGNS_IN, "auth_ok")["token"].text();
        order(ana, "ban ben 1h");
        EXPECT_EQ(ben.last("session_kicked")["msg"].text(), "banned");
        EXPECT_TRUE(ben.closed);
    }
    const auto server = open_town({.folder = own.path});
    Guest ana(*server), ben(*server);
    ana.ask(R"({"op":"login","username":"ana","password":"wheat and corn"})", "welcome");
    EXPECT_EQ(ben.ask(BEN_SIGNS_IN, "welcome")["msg"].text(), "cuenta suspendida: quedan 60 min");
    EXPECT_EQ(ben.ask(R"({"op":"resume","token":")" + token + "\"}", "welcome")["op"].text(), "error");
    const Json people = ana.ask(R"({"op":"admin_cmd","msg":"players"})", "admin_players")["players"];
    ASSERT_EQ(people.size(), 2) << "who is out must be there to be forgiven";
    EXPECT_TRUE(people[1]["username"].text() == "ben" && people[1]["banned"].flag());
    // 3599 seconds are one short of the hour, and 2 more make 3601: refused before the end, let in
    // after it.
    server->advance(3599);
    EXPECT_EQ(ben.ask(BEN_SIGNS_IN, "welcome")["op"].text(), "error");
    server->advance(2);
    EXPECT_EQ(ben.ask(BEN_SIGNS_IN, "welcome")["op"].text(), "welcome");
    // A new line, as the ban closes the one on which Ben is signed in.
    Guest again(*server);
    order(ana, "ban ben perm");
    order(ana, "unban ben");
    EXPECT_EQ(again.ask(BEN_SIGNS_IN, "welcome")["op"].text(), "welcome");
}

TEST(Keeper, WhoIsDeletedLeavesNothingAndTheNameIsFree) {
    const OwnFolder own("deleted");
    int64_t slot = -1;
    {
        const auto server = open_town({.folder = own.path, .settled = true});
        Guest ana(*server), ben(*server);
        ana.join("ana");
        slot = own_plot(ben.join("ben"))["slot_id"].whole();
        ana.say(R"({"op":"friend_request","target_username":"ben"})");
        server->set_keeper("ana", true);
        order(ana, "delete_user ben");
        EXPECT_TRUE(ben.closed);
    }
    const auto server = open_town({.folder = own.path});
    Guest ben(*server);
    EXPECT_EQ(ben.ask(BEN_SIGNS_IN, "welcome")["msg"].text(), "invalid credentials");
    // join makes a new account, as the old password was just refused. The slot kept from the first
    // server shows whether the old plot was given back.
    const Json me = ben.join("ben");
    EXPECT_EQ(plot_of(me, slot)["state"].text(), "VACANT");
    EXPECT_EQ(me["friend_requests"].size(), 0);
}

TEST(Keeper, ARestartIsToldCalledOffAndDone) {
    const auto server = open_town({.with = "admin"});
    Guest ana(*server), ben(*server);
    ana.join("ana");
    order(ana, "restart 5");
    const int64_t at = ben.join("ben")["restart_at"].whole();
    EXPECT_NEAR(static_cast<double>(at), server->time() + 300, 2) << "who comes later reads it, too";
    ben.heard.clear();
    order(ana, "restart cancel");
    EXPECT_EQ(ben.last("announce")["channel"].text(), "restart_cancel");
    // 5 minutes are 300 seconds, so a restart not called off would have come by now.
    server->advance(400);
    EXPECT_FALSE(server->restarts());
    ana.ask(R"({"op":"admin_cmd","msg":"admin say Buenas noches  a todos"})", "admin_ok");
    EXPECT_EQ(ben.last("announce")["msg"].text(), "Buenas noches  a todos");
    // One minute: after 30 seconds all still play, after 31 more, 61 in all, they are sent out.
    order(ana, "restart 1");
    EXPECT_EQ(ben.last("announce")["channel"].text(), "restart");
    server->advance(30);
    EXPECT_FALSE(ben.closed);
    server->advance(31);
    EXPECT_EQ(ben.last("session_kicked")["msg"].text(), "server_restart");
    EXPECT_TRUE(ben.closed && ana.closed && server->restarts());
}
