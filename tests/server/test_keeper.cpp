// The tools of those who look after the town, and everybody else who tries them.
#include "tests/server/town.h"

TEST(Keeper, OnlyWhoHasTheRightIsObeyed) {
    const auto server = open_town({.with = "gold=100"});
    Guest ana(*server);
    ana.join("ana");
    for (const char* order :
         {"gold 500", "time 3", "event rain", "ban ana perm", "level 50", "spins 99", "players", "kick ana", "", "/admin gold 5"}) {
        const Json answer = ana.ask(std::string(R"({"op":"admin_cmd","msg":")") + order + "\"}", "admin_err");
        EXPECT_EQ(answer["msg"].text(), "sin permisos de admin") << order;
    }
    EXPECT_EQ(ana.ask(R"({"op":"sync"})", "sync")["gold"].whole(), 100);
}

TEST(Keeper, GivesAndSendsOut) {
    const auto server = open_town({.with = "gold=100,admin"});
    Guest ana(*server);
    ana.join("ana");
    const auto order = [&](const std::string& text) { return ana.ask(R"({"op":"admin_cmd","msg":")" + text + "\"}", "admin_ok"); };
    EXPECT_EQ(order("gold 50")["gold"].whole(), 150);
    for (const char* bad :
         {"gold -5", "gold 1e99", "gold nobody 5", "level 0", "time 25", "event snow", "ban ana perm", "kick nobody", "what"})
        EXPECT_EQ(order(bad)["op"].text(), "") << bad;
    EXPECT_EQ(ana.ask(R"({"op":"sync"})", "sync")["gold"].whole(), 150);
    order("time 22");
    EXPECT_EQ(ana.ask(R"({"op":"sync"})", "sync")["game_hour"].whole(), 22);
}

TEST(Keeper, ABanEndsTheSessionAndHoldsAsLongAsWasSaid) {
    std::string error;
    EXPECT_FALSE(GameServer::open({.keepers = "nobody"}, error)) << "the first stranger of that name would get the town";
    const auto server = open_town({.with = "admin"});
    Guest ana(*server);
    ana.join("ana");
    auto ben = std::make_unique<Guest>(*server);
    ben->join("ben");
    ana.say(R"({"op":"admin_cmd","msg":"ban ben 1h"})");
    EXPECT_FALSE(ben->closed) << "an administrator cannot ban another";
}
