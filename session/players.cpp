#include "session/players.h"

#include "session/game_net.h"
#include "session/line.h"
#include "session/social.h"

#include <algorithm>

namespace {
constexpr size_t MOST_PLAYERS = 10000;  // far more than a town holds: a bound for what a server may make us keep
}

void Players::start() {
    _net.line.on(Say::presence_update, [this](Patch<RemotePlayer>& news) { patch(news); });
    _net.line.on(Say::presence_leave, [this](const Patch<Leave>& news) {
        if (remote_players.erase(news.value.user_id)) tell(news.value.user_id);
    });
}

bool Players::accepts(int64_t user_id) const { return user_id > 0 && (user_id != _net.user_id() || _net.looks_on_from_lobby()); }

void Players::tell(int64_t user_id) {
    remote_player_changed(user_id);
    remote_players_changed();
}

std::string Players::name_of(int64_t user_id) const {
    if (const auto here = remote_players.find(user_id); here != remote_players.end()) return here->second.username;
    const std::vector<Friend>& friends = _net.social.friends;
    const auto known = std::find_if(friends.begin(), friends.end(), [&](const Friend& one) { return one.user_id == user_id; });
    return known == friends.end() ? "" : known->username;
}

void Players::apply_list(AnswerPatch& news) {
    if (!news.has(&Answer::players)) return;
    // While looking on, the player's own figure stays where it was.
    auto own = _net.looks_on_from_lobby() ? remote_players.extract(_net.user_id()) : decltype(remote_players)::node_type{};
    remote_players.clear();
    for (RemotePlayer& player : news.value.players) {
        const int64_t user_id = player.user_id;
        if (accepts(user_id)) remote_players.insert_or_assign(user_id, std::move(player));
    }
    if (own) remote_players.insert(std::move(own));
    tell(0);
}

void Players::patch(Patch<RemotePlayer>& news) {
    const int64_t user_id = news.value.user_id;
    if (!accepts(user_id) || (remote_players.size() >= MOST_PLAYERS && !remote_players.count(user_id))) return;
    RemotePlayer& player = remote_players[user_id];
    RemotePlayer& now = news.value;
    // Looks, gestures and the vehicle last until they are told anew; all else follows each message.
    const auto keep = [&](auto member) {
        if (!news.has(member)) now.*member = std::move(player.*member);
    };
    keep(&RemotePlayer::character_gender);
    keep(&RemotePlayer::equipped_gear);
    keep(&RemotePlayer::appearance);
    keep(&RemotePlayer::platform);
    keep(&RemotePlayer::action_clip);
    keep(&RemotePlayer::action_seq);
    keep(&RemotePlayer::creator_sing);
    keep(&RemotePlayer::vehicle_id);
    keep(&RemotePlayer::vehicle_steer);
    // A place that is missing or no number leaves the player where he was, instead of in the middle of town.
    keep(&RemotePlayer::x);
    keep(&RemotePlayer::y);
    keep(&RemotePlayer::z);
    keep(&RemotePlayer::rot_y);
    if (now.character_gender == Gender::unknown) now.character_gender = Gender::male;
    player = std::move(now);
    tell(user_id);
}
