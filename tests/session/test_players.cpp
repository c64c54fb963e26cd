/*
 * Checks what a client tells the server about its own player and what it makes of messages about
 * others. A Walker supplies the pose: a test changes it, lets time pass and reads the requests
 * that came of it. In the other direction messages are fed in as if from the server, and the
 * remote players, the chat signal or the friends are compared. asked() hands over only what was
 * sent since its last call, so it is read after each step to keep the counts apart.
 */
#include "session/players.h"
#include "session/plots.h"
#include "session/presence.h"
#include "session/social.h"
#include "tests/session/scripted_server.h"

namespace {

struct Walker : PresenceSource {
    PlayerPose pose;
    bool player_pose(PlayerPose& out) const override {
        out = pose;
        return true;
    }
};

}  // namespace

TEST(Presence, isSentWhenSomethingChanged) {
    Played game;
    Walker walker;
    game.net.presence.source = &walker;
    game.sign_in();
    game.pass(1);
    auto sent = game.asked();
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_TRUE(sent[0].has("appearance"));
    EXPECT_FALSE(sent[0].has("slot_id"));

    // Too small a change to send. The next step of 0.02 is just as small, but makes 0.06 since the
    // last message: the pose is compared with the one last sent, not with the last frame's.
    walker.pose.position.x += 0.04f;
    walker.pose.rot_y += 0.02f;
    game.pass(1);
    EXPECT_TRUE(game.asked().empty());
    walker.pose.position.x += 0.02f;
    game.pass(1);
    sent = game.asked();
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_FALSE(sent[0].has("appearance"));
    // Height counts more finely: 0.03 is enough here, while 0.04 sideways was not.
    walker.pose.position.y -= 0.03f;  // come down to the ground after it was put there
    game.pass(1);
    EXPECT_EQ(game.asked().size(), 1u);

    walker.pose.sprinting = true;
    // The pose stands still, yet sprinting keeps messages coming, about one in 0.18 s and not one
    // a frame.
    game.pass(1.8, 0.02);
    EXPECT_NEAR(game.asked().size(), 10, 1);
    walker.pose = {.position = game.net.plots.plot_origin(0), .in_vehicle = true, .vehicle_id = Id::of("tractor_01")};
    game.net.presence.broadcast_action("wave");
    game.frame();
    sent = game.asked();
    ASSERT_EQ(sent.size(), 1u);
    // The default of -1 tells a missing slot_id from plot 0.
    EXPECT_EQ(sent[0]["slot_id"].whole(-1), 0);
    EXPECT_EQ(sent[0]["action_seq"].whole(), 1);
}

// What one client sends arrives at the other with the sender's id beside it.
TEST(Players, findEachOther) {
    Played ana, eva;
    Walker walker;
    walker.pose = {.position = Vec3(10, 6, 20), .rot_y = 1, .strafe_lean = 0.5f};
    ana.net.presence.source = &walker;
    ana.sign_in();
    eva.sign_in();
    ana.pass(1);
    // The message really sent by one client is relabelled as the server would pass it on, so both
    // sides must agree on the field names.
    Json sent = ana.asked().at(0);
    sent.set("op", "presence_update");
    sent.set("user_id", 9);
    sent.set("username", "ana");
    sent.set("feature", "desktop");
    eva.say(sent.str());
    const RemotePlayer& other = eva.net.players.remote_players.at(9);
    EXPECT_EQ(other.position(), Vec3(10, 6, 20));
    EXPECT_EQ(other.strafe_lean, 0.5f);
    EXPECT_EQ(other.appearance.skin, id("tan"));
    EXPECT_EQ(other.platform, "desktop");

    // The look lasts; flags follow each message; what is no number moves nobody.
    eva.say(R"({"op":"presence_update","user_id":9,"username":"ana","x":1e300,"y":6,"z":21,"vehicle_id":"car"})");
    // x is beyond a float and stays at 10, while z from the same message is taken.
    EXPECT_EQ(other.position(), Vec3(10, 6, 21));
    EXPECT_EQ(other.appearance.skin, id("tan"));
    EXPECT_EQ(other.strafe_lean, 0);
    // 7 is the client's own id, so no second figure appears for it.
    eva.say(R"({"op":"presence_update","user_id":7,"x":1,"y":1,"z":1})");
    EXPECT_EQ(eva.net.players.remote_players.size(), 1u);
    eva.say(R"({"op":"presence_leave","user_id":9})");
    EXPECT_TRUE(eva.net.players.remote_players.empty());
}

TEST(Players, aSpectatorKeepsTheOwnFigure) {
    Played game;
    game.sign_in(R"(,"lobby_spectate":true)");
    game.say(R"({"op":"presence_update","user_id":7,"x":1,"y":1,"z":1})");
    game.say(R"({"op":"sync","players":[{"user_id":3},{"user_id":0}]})");
    // The own id 7 counts for a spectator and 3 joins it; 0 is no player.
    EXPECT_EQ(game.net.players.remote_players.size(), 2u);
}

TEST(Social, chatsAndMakesFriends) {
    Played game;
    game.sign_in();
    std::string heard;
    game.net.social.chat_received.connect(
        [&](const std::string& channel, const std::string& from, const std::string& text, int64_t user, const Vec3& at) {
        heard = channel + " " + from + " " + text + " " + std::to_string(user) + " " + std::to_string(int(at.x));
    });
    game.say(R"({"op":"chat_nearby","username":"eva","msg":"hola","user_id":3,"x":5})");
    EXPECT_EQ(heard, "nearby eva hola 3 5");
    game.say(R"({"op":"chat_town","x":5})");
    // A missing name becomes "?", a missing text stays empty, and the place is passed on for
    // nearby chat only, so x = 5 arrives as 0.
    EXPECT_EQ(heard, "town ?  0 0");
    game.say(R"({"op":"friend_ping"})");
    EXPECT_EQ(game.last_asked(), R"({"op":"friends_list"})");
    game.say(R"({"op":"friends_ok","friends":[{"username":"eva","user_id":3,"online":true}]})");
    EXPECT_EQ(game.net.social.friends.at(0).username, "eva");
}
