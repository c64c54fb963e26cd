/*
 * Carries chat and friendships between visitors who are signed in. A friend handler changes the
 * accounts, hands them to town.keep and answers with the whole list, while ping_friend sends the
 * other side its own fresh list if it has a line. Friendship stands on both accounts and both must
 * change together: tell_friends walks one's own list to reach those who have him on theirs. Chat
 * is checked and metered in one place, then goes to the town, to those within earshot or to one
 * friend.
 */
#include "server/social.h"

#include "base/text.h"
#include "server/requests.h"

#include <algorithm>

namespace {

constexpr float HEARING_M = 6;  // a little further than clients show, for people move
constexpr size_t LONGEST_LINE = 300;
constexpr size_t MOST_ASKING = 200;  // to be somebody's friends: the oldest goes
constexpr int MOST_WORDS = 6;        // lines at once, then one in so many seconds
constexpr double WORDS_S = 1.5;

bool is_friend(const Account& me, int64_t other) { return std::find(me.friends.begin(), me.friends.end(), other) != me.friends.end(); }

AnswerPatch friends_news(Town& town, const Account& me) {
    AnswerPatch news;
    add_friends(town, me, news);
    return news;
}

// Does nothing for a user without a line. The friend gets his complete lists and not the
// difference, so a missed ping is made good by the next.
void ping_friend(Town& town, int64_t user) {
    if (Visitor* visitor = town.visitor(user)) visitor->say(Say::friend_ping, friends_news(town, *visitor->account));
}

Refused say_something(Town& town, Visitor& me, const ChatSay& asked) {
    const std::string clean = clean_utf8(asked.text);
    // Cleaning comes before cutting, so the length is measured on the text that is really sent.
    const std::string text(text_start(clean, LONGEST_LINE));
    if (text.find_first_not_of(" \t\r\n") == std::string::npos) return "mensaje inválido";
    // Blank lines are refused above and cost nothing. From here on each attempt counts, even one
    // that fails for its channel or its listener.
    if (!me.words.allows(town.now(), MOST_WORDS, WORDS_S)) return "espera un momento";
    if (asked.channel == "town") {
        say_to_town(town, me.figure, text);
        return "";
    }
    if (asked.channel == "nearby") {
        if (!me.present) return "sin tu posición (mueve un poco)";
        say_nearby(town, me.figure, text);
        return "";
    }
    if (asked.channel != "whisper") return "mensaje inválido";
    const Account* to = asked.target_username ? town.account_named(*asked.target_username) : nullptr;
    if (!to) return "jugador no encontrado";
    // The speaker's own list is enough to ask, since friendship is entered on both sides.
    if (!is_friend(*me.account, to->user_id)) return "solo amigos (susurro)";
    Visitor* listener = town.visitor(to->user_id);
    // A friend in the lobby has a line but is not in the world, and counts as offline here just as
    // in add_friends.
    if (!listener || !listener->in_world()) return "player offline";
    const Chat line{me.account->username, text, me.account->user_id};
    listener->say(Say::chat_whisper, line);
    me.say(Say::chat_whisper, line);
    return "";
}

Refused ask_friend(Town& town, Visitor& me, const ToUsername& asked) {
    Account* other = town.account_named(asked.target_username);
    if (!other) return "usuario no encontrado";
    if (other == me.account) return "no puedes agregarte a ti mismo";
    if (is_friend(*me.account, other->user_id)) return "ya son amigos";
    auto& waiting = other->friend_requests;
    // The request is stored with the one who is asked. Asking twice adds nothing and does not ping
    // him again, yet the asker gets the usual answer.
    if (std::find(waiting.begin(), waiting.end(), me.account->user_id) == waiting.end()) {
        // With 200 waiting, the first is dropped and the new one goes to the end, so there are 200
        // again.
        if (waiting.size() >= MOST_ASKING) waiting.erase(waiting.begin());
        waiting.push_back(me.account->user_id);
        town.keep(*other);
        ping_friend(town, other->user_id);
    }
    me.say(Say::friends_ok, friends_news(town, *me.account));
    return "";
}

Refused answer_friend(Town& town, Visitor& me, int64_t from, bool accepted) {
    Account& mine = *me.account;
    Account* other = town.account(from);
    // The test itself takes the request off the list. Nobody can accept a friendship that was not
    // asked for, and a second answer to the same request is refused.
    if (!other || !std::erase(mine.friend_requests, from)) return "sin solicitud pendiente";
    if (accepted && !is_friend(mine, from)) {
        mine.friends.push_back(from);
        other->friends.push_back(mine.user_id);
        std::erase(other->friend_requests, mine.user_id);  // each had asked the other
        town.keep(*other);
    }
    // Kept for a refusal too, as the request is gone from the list.
    town.keep(mine);
    me.say(Say::friends_ok, friends_news(town, mine));
    ping_friend(town, from);
    return "";
}
Refused accept_friend(Town& town, Visitor& me, const ToUser& asked) { return answer_friend(town, me, asked.target_user_id, true); }
Refused decline_friend(Town& town, Visitor& me, const ToUser& asked) { return answer_friend(town, me, asked.target_user_id, false); }

Refused remove_friend(Town& town, Visitor& me, const ToUser& asked) {
    // Whoever is no friend leaves both accounts untouched, but the client still gets its current
    // list. If the other account is gone, one's own side is cleared all the same.
    if (std::erase(me.account->friends, asked.target_user_id)) {
        town.keep(*me.account);
        if (Account* other = town.account(asked.target_user_id)) {
            std::erase(other->friends, me.account->user_id);
            town.keep(*other);
            ping_friend(town, other->user_id);
        }
    }
    me.say(Say::friends_ok, friends_news(town, *me.account));
    return "";
}

Refused list_friends(Town& town, Visitor& me, const Nothing&) {
    me.say(Say::friends_ok, friends_news(town, *me.account));
    return "";
}

}  // namespace

void add_friends(Town& town, const Account& me, AnswerPatch& news) {
    std::vector<Friend> friends;
    for (int64_t user : me.friends) {
        const Visitor* there = town.visitor(user);  // who looks on from the lobby does not play
        // Ids whose account no longer exists are left out of the answer; the stored lists stay as
        // they are.
        if (const Account* other = town.account(user)) friends.push_back({other->username, user, there && there->in_world()});
    }
    std::vector<FriendRequest> requests;
    for (int64_t user : me.friend_requests)
        if (const Account* other = town.account(user)) requests.push_back({other->username, user});
    news.set(&Answer::friends, std::move(friends));
    news.set(&Answer::friend_requests, std::move(requests));
}

void tell_friends(Town& town, const Account& of) {
    for (int64_t user : of.friends) ping_friend(town, user);
}

void say_nearby(Town& town, const RemotePlayer& who, const std::string& text) {
    // The message is built once and shared by all who hear it.
    const auto line = std::make_shared<const std::string>(
        message_text(Say::chat_nearby, Chat{who.username, text, who.user_id, who.x, who.y, who.z}));
    for (const auto& visitor : town.visitors) {
        const Vec3 between = visitor->figure.position() - who.position();
        // Squares are compared, which saves the root: 5 m apart gives 25, within 36, and is heard;
        // 7 m gives 49 and is not.
        if (visitor->present && dot(between, between) <= HEARING_M * HEARING_M) visitor->hear(line);  // the speaker too
    }
}

void say_to_town(Town& town, const RemotePlayer& who, const std::string& text) {
    town.tell_all(message_text(Say::chat_town, Chat{who.username, text, who.user_id}));
}

void add_social(Requests& requests) {
    // All of these go through on, as the handlers use me.account without testing it.
    requests.on(Ask::chat_say, &say_something);
    requests.on(Ask::friend_request, &ask_friend);
    requests.on(Ask::friend_accept, &accept_friend);
    requests.on(Ask::friend_decline, &decline_friend);
    requests.on(Ask::friend_remove, &remove_friend);
    requests.on(Ask::friends_list, &list_friends);
}
