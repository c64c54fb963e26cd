// Signing in through the community's page: only whoever asked is let in, and never to an account that has a password.
#include "tests/server/town.h"

TEST(Community, LetsInWhoeverAskedAndAgreed) {
    const auto server = open_town({.community_page = "http://127.0.0.1/community"});
    Guest luna(*server), thief(*server);
    // The thief's guest takes the name Luna and leaves, so the name is in use while nobody is
    // playing under it.
    const int64_t owner = thief.join("Luna")["user_id"].whole();
    thief.say(R"({"op":"logout"})");
    const auto ask = [&](Guest& guest, const std::string& token, const char* op) {
        return guest.ask(R"({"op":"discord_login","token":")" + token + "\"}", op);
    };
    // Starts a sign-in and splits it in two: the code goes into the address for the page, the
    // token stays with the guest who asked. The code is read to the end of the address, so it must
    // be the last thing in it.
    const auto begin = [&](std::string& code) {
        const Json url = luna.ask(R"({"op":"discord_login"})", "discord_url");
        const std::string address = url["msg"].text(), token = url["token"].text();
        EXPECT_EQ(address.find(token), std::string::npos);
        code = address.substr(address.find("code=") + 5);
        return token;
    };
    std::string code;
    std::string token = begin(code);
    EXPECT_EQ(ask(luna, token, "discord_pending")["op"].text(), "discord_pending");
    EXPECT_EQ(ask(thief, code, "welcome")["msg"].text(), "discord login expired");  // the address alone opens nothing
    EXPECT_NE(server->community_page("code=" + code, "", "en-GB,pt").find("name=code"), std::string::npos);
    // %3Cb%3E is <b> encoded, which is no valid name: the form comes back and the sign-in stays
    // open for the next answer.
    EXPECT_NE(server->community_page("", "code=" + code + "&name=%3Cb%3E&answer=yes", "pt").find("name=code"), std::string::npos);
    server->community_page("", "code=" + code + "&name=Luna&answer=yes", "es");
    const Json welcome = ask(luna, token, "welcome");
    // Luna is taken, so a number is added instead of handing over that account.
    EXPECT_EQ(welcome["username"].text(), "Luna2");
    EXPECT_NE(welcome["user_id"].whole(), owner);
    EXPECT_FALSE(welcome["character_ready"].flag(true));
    EXPECT_EQ(ask(thief, token, "welcome")["msg"].text(), "discord login expired");  // it counts once

    token = begin(code);  // the same person again
    // The small first letter makes no difference; the name leads back to the account made above.
    server->community_page("", "code=" + code + "&name=luna&answer=yes", "es");
    EXPECT_EQ(ask(luna, token, "welcome")["user_id"].whole(), welcome["user_id"].whole());
    token = begin(code);
    server->community_page("", "code=" + code + "&name=luna&answer=no", "es");
    EXPECT_EQ(ask(luna, token, "welcome")["msg"].text(), "discord login cancelled");
}
