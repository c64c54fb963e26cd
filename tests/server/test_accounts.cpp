#include "tests/server/town.h"

#include "base/files.h"
#include "rules/plot_expansion.h"
#include "server/store.h"

TEST(Accounts, RegisterResumeAndSignInAgain) {
    auto server = open_town();
    Guest ana(*server);
    const Json check = ana.ask(R"({"op":"check_username","username":"Ana"})", "username_check");
    EXPECT_EQ(check["msg"].text(), "available");
    const Json welcome = ana.join("Ana");
    EXPECT_EQ(welcome["username"].text(), "Ana");
    EXPECT_EQ(welcome["properties"].size(), 100u);
    EXPECT_EQ(welcome["character_gender"].text(), "female");
    EXPECT_EQ(welcome["wardrobe"].size(), 3u) << "the clothes that everybody has";
    const std::string token = [&] {
        for (const Json& news : ana.heard)
            if (news["op"].text() == "auth_ok") return news["token"].text();
        return std::string();
    }();
    ASSERT_EQ(token.size(), 64u);

    // The same account elsewhere: the first line is told and closed.
    Guest again(*server);
    EXPECT_EQ(again.ask(R"({"op":"resume","lobby_spectate":true,"token":")" + token + "\"}", "welcome")["lobby_spectate"].flag(), true);
    EXPECT_EQ(ana.last("session_kicked")["msg"].text(), "session_replaced");
    EXPECT_TRUE(ana.closed);

    again.ask(R"({"op":"logout"})", "logout_ok");
    EXPECT_EQ(again.ask(R"({"op":"resume","token":")" + token + "\"}", "welcome")["msg"].text(), "session expired");
    EXPECT_EQ(again.ask(R"({"op":"login","username":"ANA","password":"wheat and corn"})", "welcome")["user_id"].whole(),
              welcome["user_id"].whole());
}

TEST(Accounts, WhatIsRefused) {
    auto server = open_town();
    Guest ana(*server), other(*server);
    ana.join("Ana");
    // clang-format off
    const struct { const char* request; const char* refusal; } CASES[] = {
        {R"({"op":"register","username":"ana","password":"12345","tos_accepted":true})", "username taken"},
        {R"({"op":"register","username":"Bea","password":"123","tos_accepted":true})", "password too short (min 4)"},
        {R"({"op":"register","username":"Bea","password":"12345"})", "must accept terms"},
        {R"({"op":"register","username":"B b","password":"12345","tos_accepted":true})", "register failed"},
        {R"({"op":"reset_password","username":"Ana","password":"mine now"})", "password reset disabled"},
        {R"({"op":"login","username":"Ana","password":"guess"})", "invalid credentials"},
        {R"({"op":"login","username":"nobody","password":"guess"})", "invalid credentials"},
        {R"({"op":"resume","token":"0123"})", "session expired"},
        {R"({"op":"action_sow","slot_id":0})", "not authenticated"},
        {R"({"op":"make_me_rich"})", "unknown op: make_me_rich"},
        {R"({"op":)", "invalid json"},
    };
    // clang-format on
    for (const auto& [request, refusal] : CASES) EXPECT_EQ(other.ask(request, "welcome")["msg"].text(), refusal) << request;

    for (int i = 0; i < 10; ++i) other.say(R"({"op":"login","username":"Ana","password":"guess"})");
    EXPECT_EQ(other.ask(R"({"op":"login","username":"Ana","password":"wheat and corn"})", "welcome")["msg"].text(),
              "too many attempts, try later");
    Guest elsewhere(*server, "there");
    EXPECT_EQ(elsewhere.ask(R"({"op":"login","username":"Ana","password":"wheat and corn"})", "welcome")["username"].text(), "Ana");
    server->advance(61);
    EXPECT_EQ(other.ask(R"({"op":"login","username":"Ana","password":"wheat and corn"})", "welcome")["username"].text(), "Ana");
}

TEST(Accounts, LiveInTheFolder) {
    const OwnFolder own("accounts");
    const std::string& folder = own.path;
    double later = 0;
    {
        auto server = open_town({.folder = folder, .settled = true});
        Guest ana(*server);
        ana.join("Ana");
        ana.say(R"({"op":"presence","x":12,"y":6,"z":-40,"rot_y":1.5})");
        std::string error;
        EXPECT_FALSE(GameServer::open({.folder = folder}, error));
        EXPECT_NE(error.find("another server"), std::string::npos) << error;
        server->advance(5 * 3600);
        later = server->time();
    }
    auto server = open_town({.folder = folder});
    EXPECT_GE(server->time(), later - 1);  // a skipped afternoon stays skipped
    Guest ana(*server);
    const Json welcome = ana.ask(R"({"op":"login","username":"Ana","password":"wheat and corn"})", "welcome");
    EXPECT_EQ(welcome["x"].number(), 12);
    EXPECT_EQ(own_plot(welcome)["tiles"].size(), 10u);
}

// A sentence cut in the middle of a letter is no text: whoever was told it could not read the whole message.
TEST(Accounts, LongWordsAreCutBetweenLetters) {
    const OwnFolder own("long_words");
    const std::string& folder = own.path;
    std::string long_word = "a";
    for (int i = 0; i < 200; ++i) long_word += "ñ";
    {
        auto server = open_town({.folder = folder});
        Guest ana(*server), other(*server);
        ana.join("Ana");
        ana.say(R"({"op":"presence","x":1,"y":6,"z":2,"action_clip":")" + long_word + "\"}");
        ana.say(R"({"op":"newspaper_read","msg":")" + long_word + "\"}");
        EXPECT_EQ(other.join("Bea")["players"].size(), 1u);
    }
    auto server = open_town({.folder = folder});
    Guest ana(*server);
    EXPECT_EQ(ana.ask(R"({"op":"login","username":"Ana","password":"wheat and corn"})", "welcome")["username"].text(), "Ana");
}

TEST(Accounts, OutliveADamagedRecordOfTheTown) {
    const OwnFolder own("damaged");
    const std::string& folder = own.path;
    {
        auto server = open_town({.folder = folder});
        Guest ana(*server);
        ana.join("Ana");
    }
    {
        std::string error;
        const auto store = Store::open(folder, error);
        store->put("town", "", "{\"world_seed\":");
        ASSERT_TRUE(store->commit());
    }
    for (const char* name : {"Bea", "Eva"}) {
        auto server = open_town({.folder = folder});
        Guest newcomer(*server), ana(*server);
        newcomer.join(name);
        EXPECT_EQ(ana.ask(R"({"op":"login","username":"Ana","password":"wheat and corn"})", "welcome")["username"].text(), "Ana");
    }
}

TEST(Accounts, BeginWithWhatTheTownGives) {
    std::string error;
    EXPECT_FALSE(GameServer::open({.with = "gold=500,castle"}, error));
    EXPECT_FALSE(GameServer::open({.with = "gold=lots"}, error));
    EXPECT_FALSE(GameServer::open({.with = "land=3"}, error));
    auto server = open_town({.with = "gold=750,land,things,machines,admin"});
    Guest ana(*server);
    const Json me = ana.join("Ana");
    EXPECT_EQ(me["gold"].whole(), 750);
    EXPECT_EQ(own_plot(me)["expansion_packs"].size(), PlotExpansion::PACKS.size());
    for (const char* thing : {"seed_wheat", "building_windmill_l1", "animal_hen", "product_milk", "tile_soil", "tool_axe"})
        EXPECT_EQ(qty_of(me["inventory"], thing), 20) << thing;
    EXPECT_EQ(qty_of(me["inventory"], "implement_planter"), 1);
    EXPECT_EQ(me["vehicles"].size(), 3u);
    EXPECT_TRUE(me["is_admin"].flag());
    EXPECT_EQ(ana.ask(R"({"op":"action_sow","slot_id":)" + std::to_string(own_plot(me)["slot_id"].whole()) +
                          R"(,"cell_x":11,"cell_y":24,"seed_type":"seed_wheat"})",
                      "sow_ok")["op"]
                  .text(),
              "sow_ok");
}
