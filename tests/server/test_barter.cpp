// Two people of the town barter, and nobody parts with what he did not see.
#include "tests/server/town.h"

namespace {

// Brings two guests to where each test starts: joined, and 3 apart along x, which is near enough
// to trade. The server is declared first because both guests are built from it and must be
// destroyed before it.
struct Pair {
    std::unique_ptr<GameServer> server = open_town({.with = "gold=100,things"});
    Guest ana{*server}, ben{*server};
    int64_t ana_id, ben_id;

    Pair() {
        ana_id = ana.join("ana")["user_id"].whole();
        ben_id = ben.join("ben")["user_id"].whole();
        stand(ana, 0);
        stand(ben, 3);
    }
    static void stand(Guest& who, float x) { who.say(R"({"op":"presence","x":)" + std::to_string(x) + R"(,"y":6,"z":0})"); }
    // The answer comes back even when it is a refusal, so callers look at msg for the reason and
    // at target_username for a success.
    Json invite() { return ana.ask(R"({"op":"trade_invite","target_user_id":)" + std::to_string(ben_id) + "}", "trade_invite_sent"); }
    void begin() {
        invite();
        ben.say(R"({"op":"trade_accept"})");
    }
    // The items are pasted between the brackets as they are, so they must already be JSON objects
    // with commas between them. A new offer replaces the sender's last one.
    static std::string offer(const char* items, int gold) {
        return std::string(R"({"op":"trade_set_offer","offer_items":[)") + items + R"(],"offer_gold":)" + std::to_string(gold) + "}";
    }
    static constexpr const char* CONFIRM = R"({"op":"trade_confirm"})";
};

}  // namespace

TEST(Barter, ChangesHandsOnceBothHaveSeenTheSame) {
    Pair pair;
    pair.begin();
    pair.ana.say(Pair::offer(R"({"item_id":"seed_wheat","qty":2},{"item_id":"seed_wheat","qty":3})", 0));
    pair.ben.say(Pair::offer("", 40));
    pair.ana.say(Pair::CONFIRM);  // meant an older offer
    pair.server->advance(1.1);
    pair.ben.say(Pair::CONFIRM);
    EXPECT_TRUE(pair.ana.last("trade_done").is_null());
    pair.ana.say(Pair::offer(R"({"item_id":"seed_wheat","qty":1})", 0));  // withdraws Ben's word
    pair.ana.say(Pair::CONFIRM);
    // Ana's own change does not hold back her word, but Ben's comes too soon after it. Once 1.1
    // seconds have passed, his word alone completes the trade.
    pair.ben.say(Pair::CONFIRM);
    EXPECT_TRUE(pair.ana.last("trade_done").is_null()) << "Ben cannot have seen it yet";
    pair.server->advance(1.1);
    pair.ben.say(Pair::CONFIRM);
    const Json ana = pair.ana.last("trade_done"), ben = pair.ben.last("trade_done");
    EXPECT_EQ(ana["gold"].whole(), 140);
    EXPECT_EQ(ben["gold"].whole(), 60);
    // One seed moved between equal bags, so they differ by two; the first offer of 2 + 3 would
    // have made it ten.
    EXPECT_EQ(qty_of(ben["inventory"], "seed_wheat") - qty_of(ana["inventory"], "seed_wheat"), 2);
}

TEST(Barter, RefusesWhatIsNotHeldOrNotNear) {
    Pair pair;
    EXPECT_EQ(pair.ana.ask(R"({"op":"trade_accept"})", "trade_update")["msg"].text(), "no trade invite");
    pair.begin();
    for (const char* items : {R"({"item_id":"seed_wheat","qty":-1})", R"({"item_id":"seed_wheat","qty":99999999})",
                              R"({"item_id":"tool_axe","qty":1})", R"({"item_id":"nothing","qty":1})"}) {
        // Without this an error from the round before would pass for an answer to this offer.
        pair.ana.heard.clear();
        pair.ana.say(Pair::offer(items, 0));
        EXPECT_FALSE(pair.ana.last("error").is_null()) << items;
    }
    Pair::stand(pair.ben, 30);
    pair.server->advance(1.1);
    // Distance counts at the confirmation too, not just at the invitation: 3 apart was accepted,
    // 30 is not.
    EXPECT_EQ(pair.ana.ask(Pair::CONFIRM, "trade_update")["msg"].text(), "too far to trade");
    pair.ben.say(R"({"op":"trade_cancel"})");
    EXPECT_FALSE(pair.ana.last("trade_closed").is_null());
    EXPECT_EQ(pair.invite()["msg"].text(), "too far to trade");
}

TEST(Barter, EndsWithTheLineAndIsNotAskedAgainAtOnce) {
    Pair pair;
    pair.invite();
    // Forgets the first invitation, so that a second one reaching Ben would show.
    pair.ben.heard.clear();
    EXPECT_EQ(pair.invite()["target_username"].text(), "ben") << "asked twice, it waits for the same answer";
    EXPECT_TRUE(pair.ben.last("trade_invite").is_null());
    pair.ben.say(R"({"op":"trade_decline"})");
    EXPECT_FALSE(pair.ana.last("trade_closed").is_null());
    EXPECT_EQ(pair.invite()["msg"].text(), "trade just declined");
    pair.server->advance(31);
    EXPECT_FALSE(pair.invite()["target_username"].is_null());
    pair.server->close_line(pair.ben);
    // The closed line is noticed as time moves on, and it ends even an invitation that nobody has
    // accepted yet.
    pair.server->advance(0.01);
    EXPECT_EQ(pair.ana.last("trade_closed")["msg"].text(), "disconnected");
}
