/*
 * Tests how typed chat lines are read and how chat, speech bubbles and the friends list act
 * together on the screen. The reading cases need no scene; the rest share a fixture in which the
 * player is user 1 and ana, user 7, stands nearby. Its tests feed chat and friend changes in
 * through net.social, or press keys and buttons, let time pass, and then look at the screen text,
 * the open panels or the label over an avatar.
 */
#include "engine/render/camera3d.h"
#include "engine/render/signs.h"
#include "game/program_services/touch_input.h"
#include "game/social/avatar.h"
#include "game/social/friends_ui.h"
#include "game/social/remote_players.h"
#include "game/social/social_ui.h"
#include "game/ui_kit/game_ui_state.h"
#include "session/players.h"
#include "session/social.h"
#include "tests/game_ui_kit/kit.h"
#include "tests/tables.h"

#include <gtest/gtest.h>

// Outer spaces are dropped, but those inside a message stay, as in the whisper to ana. The town
// command is lower case and must end at a space, so /T hola and /hello are plain text with their
// slash. A command without its words yields its usage kind, and admin commands keep the case they
// were typed in.
TEST(ChatLine, IsReadAsItWasMeant) {
    const struct {
        const char* typed;
        Typed kind;
        const char *words, *to;
    } cases[] = {
        {"  ", Typed::nothing, "", ""},
        {" hola ", Typed::plain, "hola", ""},
        {"/hello", Typed::plain, "/hello", ""},
        {"/T hola", Typed::plain, "/T hola", ""},
        {"/t", Typed::town_usage, "", ""},
        {"/t   ", Typed::town_usage, "", ""},
        {"/t hola", Typed::town, "hola", ""},
        {"/w ana", Typed::whisper_usage, "", ""},
        {"/w  ana  hola  a todos", Typed::whisper, "hola  a todos", "ana"},
        {"/Kick X", Typed::admin, "Kick X", ""},
        {"/timeout", Typed::admin, "timeout", ""},
    };
    for (const auto& c : cases) {
        const ChatLine line = read_chat_line(c.typed);
        EXPECT_EQ(line.kind, c.kind) << c.typed;
        EXPECT_EQ(line.words, c.words) << c.typed;
        EXPECT_EQ(line.to, c.to) << c.typed;
    }
    // Line break, carriage return, tab and the two marks that change writing direction each become
    // one space, hence three after hi. The stray byte FF becomes the replacement character. A line
    // break left in would make the rest look like a line that ben had said.
    EXPECT_EQ(one_line("a\nben: hi\r\t\xE2\x80\xAEzz\xE2\x81\xA6\xFF"), "a ben: hi   zz \xEF\xBF\xBD");
}

namespace {

struct Square : testing::Test, Kit {
    const Tables texts;
    TouchInput& touch = *tree.add_service<TouchInput>();
    RemotePlayers* others;
    SocialUI* social;

    Square() {
        sign_in();
        net.connection.user_id = 1;
        others = tree.scene()->add<RemotePlayers>();
        social = tree.scene()->add<SocialUI>();
        RemotePlayer ana;
        ana.user_id = 7;
        ana.username = "ana";
        net.players.remote_players[7] = ana;
        net.players.remote_player_changed(0);
        // The avatar is made while frames run, and bubble() uses it without a check, so it has to
        // exist before a test begins.
        pass(0.1f);
    }
    void say(const char* channel, const std::string& words) { net.social.chat_received(channel, "ana", words, 7, Vec3(0)); }
    // An empty result means either that there is no bubble or that it is hidden.
    std::string bubble() {
        const auto* label = others->avatar(7)->child<Label3D>("ChatBubble");
        return label && label->visible() ? label->text().str() : "";
    }
};

}  // namespace

TEST_F(Square, ALineStaysInTheFieldUntilItIsHeard) {
    press(Key::enter);
    EXPECT_TRUE(social->chat().typing());
    EXPECT_TRUE(GameUIState::blocks_gameplay(tree));
    hand.type("xp hola");  // letters are no commands here
    press(Key::enter);     // and there is no line
    pass(0.1f);
    EXPECT_TRUE(hand.shows("xp hola"));
    EXPECT_TRUE(social->chat().typing());

    // A command without words shows how it is used and leaves the chat open; the next enter closes
    // it.
    ASSERT_TRUE(hand.type_into("ChatField", "/t"));
    press(Key::enter);
    pass(0.1f);
    EXPECT_TRUE(hand.shows("Uso: /t mensaje"));
    press(Key::enter);
    EXPECT_FALSE(social->chat().is_open());
    EXPECT_TRUE(social->blocks_gameplay());  // the press that closed it does nothing else
    pass(0.1f);
    EXPECT_FALSE(social->blocks_gameplay());
}

TEST_F(Square, WordsAreSeenOverHeadsInTheLogAndWhileItIsClosed) {
    say("nearby", std::string(30, 'a') + "[b]" + std::string(30, 'z'));
    pass(3);
    // The 63 characters are cut to 48 over the head: 30 a's, the three of [b] and 15 z's. The
    // brackets count as plain text and are not taken for markup.
    EXPECT_EQ(bubble(), std::string(30, 'a') + "[b]" + std::string(15, 'z'));
    EXPECT_TRUE(hand.shows(std::string(30, 'z'))) << "whole in the chat's place";
    say("town", "dos");
    pass(3);
    EXPECT_EQ(bubble(), "dos");
    // The bubble was still up 3 s after the words and must be gone at 4.2 s, while the line itself
    // can still be read on the screen.
    pass(1.2f);
    EXPECT_EQ(bubble(), "");
    EXPECT_TRUE(hand.shows("[Pueblo] ana: dos"));

    say("whisper", "ven\naquí");
    say("town", "tres");
    pass(0.2f);
    EXPECT_TRUE(hand.shows("[Susurro] ana: ven aquí"));
    // With the chat closed a line does not stay for good: one was still there after 4.2 s, this
    // one must be gone after 8.4 s.
    pass(8.2f);
    EXPECT_FALSE(hand.shows("ven aquí"));
    net.social.friend_requests = {{"ben", 9}};
    net.social.friends_changed();
    pass(0.2f);
    EXPECT_TRUE(hand.shows("ben te pide"));
    net.social.friend_requests.clear();
    net.social.friends_changed();
    pass(0.2f);
    EXPECT_FALSE(hand.shows("ben te pide")) << "it has been answered";

    // The log is capped at 200 rows, and the newest line must be among them, so earlier ones make
    // room.
    for (int i = 0; i < 250; ++i) say("nearby", "n" + std::to_string(i));
    press(Key::enter);
    pass(0.2f);
    EXPECT_TRUE(hand.shows("ana: n249"));
    EXPECT_EQ(social->find<ScrollBox>("ChatLog")->first_child()->child_count(), 200);
}

TEST_F(Square, WhatNeighboursSayDoesNotCoverOneAnother) {
    RemotePlayer ben;
    ben.user_id = 8;
    ben.username = "ben";
    ben.x = 0.6f;
    net.players.remote_players[8] = ben;
    net.players.remote_player_changed(0);
    auto* camera = tree.scene()->add<Camera3D>();
    camera->set_position({0, 3, -5});
    camera->look_at({0, 2, 0});
    camera->make_current();
    // The offer hangs between the two heads, 0.3 from each along x, where both bubbles would
    // otherwise run into it.
    auto* offer = tree.scene()->add<Label3D>(Text::plain("Hablar con la guía"), LabelStyle{.size = 22});
    offer->set_position({0.3f, 2.35f, 0});
    UIT::apply_world_prompt_layer(offer);
    pass(0.1f);
    say("nearby", "buenos días, vecino");
    net.social.chat_received("nearby", "ben", "muy buenas, ¿qué tal?", 8, Vec3(0));
    pass(0.2f);
    const Vec2 size(1280, 720);
    float heights[2];
    // The label is taken to face the camera, so half its height along the camera's up direction
    // leads from its middle to its upper edge.
    const Vec3 half_offer = camera->up() * (offer->bounds().size().y / 2);
    const float offer_top = camera->to_screen(offer->world_position() + half_offer, size).y;
    for (const int64_t who : {7, 8}) {
        const auto* label = others->avatar(who)->child<Label3D>("ChatBubble");
        ASSERT_TRUE(label && label->shown());
        const Vec3 half = camera->up() * (label->bounds().size().y / 2);
        // For ana this is the upper edge, for ben the lower one. Screen y grows downwards, so a
        // smaller value for ben means a gap between the two and not merely a higher middle.
        heights[who - 7] = camera->to_screen(label->world_position() + (who == 7 ? half : -half), size).y;
    }
    EXPECT_LT(heights[1], heights[0]) << "the later one stands above the earlier";
    const auto* first = others->avatar(7)->child<Label3D>("ChatBubble");
    const Vec3 half_first = camera->up() * (first->bounds().size().y / 2);
    // Ana's lower edge is above the offer; as ben's bubble is above hers, this holds for both.
    EXPECT_LT(camera->to_screen(first->world_position() - half_first, size).y, offer_top) << "and both above what a place offers";
}

TEST_F(Square, WhoSpeaksToSomebodyTooFarAwayIsToldSo) {
    const auto told_at = [&](float away_m) {
        net.players.remote_players[7].x = away_m;
        // The speaker is user 1, the player himself, so this is his own line coming back, and only
        // then is it asked who was near enough to hear it.
        net.social.chat_received("nearby", "yo", "¡espera!", 1, Vec3(0));
        pass(0.1f);
        return hand.shows("no te oye nadie");
    };
    EXPECT_FALSE(told_at(3));
    EXPECT_FALSE(told_at(60)) << "he sees nobody to whom he could mean it";
    // This case comes last because its notice may still be on the screen afterwards and would
    // spoil a check that expects none.
    EXPECT_TRUE(told_at(9));
}

TEST_F(Square, FriendsOpenBesideTheChatAndKeepTheirRows) {
    // Even numbers are online, which gives the 15 of 30 below.
    for (int i = 1; i <= 30; ++i) net.social.friends.push_back({"f" + std::to_string(i), i, i % 2 == 0});
    net.social.friend_requests = {{"ben", 99}};
    press(Key::enter);
    social->show_friends(true);
    pass(0.5f);
    EXPECT_TRUE(social->chat().is_open());
    EXPECT_TRUE(hand.shows("15 de 30"));
    const Control* third = social->find<Control>("Friend3");
    ASSERT_TRUE(third && social->find("Friend30") && social->find("Friend99"));
    // Index 10 is f11, as the names begin at 1. The row of f3 must remain the same object, so a
    // change may not rebuild the whole list.
    net.social.friends.erase(net.social.friends.begin() + 10);
    net.social.friends_changed();
    pass(0.5f);
    EXPECT_EQ(social->find("Friend3"), third);
    EXPECT_FALSE(social->find("Friend11"));

    // P and x close the panels when no field has the focus, so typing both into the name field
    // must leave them open.
    ASSERT_TRUE(hand.type_into("FriendName", "px"));
    EXPECT_TRUE(social->friends_open());
    gui.set_focus(nullptr);
    press(Key::p);
    EXPECT_FALSE(social->friends_open());
    EXPECT_TRUE(social->chat().is_open());
    press(Key::x);
    EXPECT_FALSE(social->chat().is_open());
}

TEST_F(Square, TouchShowsTheChatOnlyWhileItIsUsed) {
    touch.ui_active = true;
    pass(0.1f);
    EXPECT_FALSE(social->chat().shown());
    social->open_chat();
    pass(0.1f);
    EXPECT_TRUE(hand.shows("Pueblo") && hand.shows("Enviar"));
    // Losing the focus does not close the chat on a touch screen; only the button does.
    gui.set_focus(nullptr);
    EXPECT_TRUE(social->chat().is_open() && social->blocks_gameplay());
    ASSERT_TRUE(hand.press("Close"));
    pass(0.1f);
    EXPECT_FALSE(social->chat().shown());
    // A line that arrives is shown even though nobody has opened the chat.
    say("whisper", "ven");
    pass(0.1f);
    EXPECT_TRUE(hand.shows("ana: ven"));
}

TEST_F(Square, APressOnAFriendOrAWhisperWritesToHim) {
    const auto field = [this] { return social->find<TextField>("ChatField"); };
    net.social.friends = {{"ana", 7, true}, {"eva", 8, false}};
    touch.ui_active = true;
    say("whisper", "ven");
    social->show_friends(true);
    pass(0.5f);
    ASSERT_TRUE(hand.press("Friend8"));
    EXPECT_TRUE(social->friends_open()) << "nobody would hear it";
    // A press on a friend who is online closes the list and puts the address and the focus in the
    // field, so what is typed next follows it.
    ASSERT_TRUE(hand.press("Friend7"));
    pass(0.1f);
    EXPECT_FALSE(social->friends_open());
    hand.type("hola");
    EXPECT_EQ(field()->text(), "/w ana hola");

    // The address goes in front of the words already typed instead of replacing them.
    field()->set_text("voy");
    ASSERT_TRUE(hand.press("[Susurro] ana: ven"));
    EXPECT_EQ(field()->text(), "/w ana voy");
    // An address without words is dropped on closing; otherwise the next line would go to ana
    // alone.
    field()->set_text("/w ana ");
    social->close_all();
    EXPECT_EQ(field()->text(), "") << "the next words are for all";

    // Beside the friends it is seen, and a press there means it.
    social->show_friends(true);
    pass(0.5f);
    const Rect chat = social->chat().screen_rect();
    ASSERT_TRUE(social->chat().shown());
    hand.press_at({chat.x + 10, chat.y + 10});
    pass(0.1f);
    EXPECT_TRUE(social->chat().typing() && !social->friends_open());
}
