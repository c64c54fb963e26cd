// Talk, friends and trade between players.
#pragma once

#include "base/signal.h"
#include "records/messages/news.h"

#include <string>
#include <vector>

class GameNet;

class Social {
public:
    explicit Social(GameNet& net) : _net(net) {}

    // Read freely; only the session writes.
    std::vector<Friend> friends;
    std::vector<FriendRequest> friend_requests;

    // Words and friends' names are told whether they went out: what did not stays where it was typed.
    bool send_chat_nearby(const std::string& text);
    bool send_chat_town(const std::string& text);
    bool send_chat_whisper(const std::string& target_username, const std::string& text);
    void send_voice_chunk(const std::string& pcm);
    void send_voice_rtc_signal(int64_t target_user_id, const std::string& signal_type, const std::string& payload_json);
    bool send_friend_request(const std::string& target_username);
    void send_friend_accept(int64_t from_user_id);
    void send_friend_decline(int64_t from_user_id);
    void send_friend_remove(int64_t friend_user_id);
    void request_friends_list();
    void trade_invite(int64_t target_user_id);
    void trade_accept();
    void trade_decline();
    void trade_set_offer(const std::vector<ItemLine>& items, int64_t gold);
    void trade_confirm();
    void trade_unconfirm();
    void trade_cancel();
    void trade_gift(int64_t target_user_id, const std::vector<ItemLine>& items, int64_t gold);

    // channel ("nearby", "town" or "whisper"), from, text, user, where (only of "nearby")
    Signal<const std::string&, const std::string&, const std::string&, int64_t, const Vec3&> chat_received;
    Signal<> friends_changed;
    Signal<Id, const TradeNews&> trade_event;                                  // the op, such as id("trade_update")
    Signal<int64_t, const std::string&, const Vec3&> voice_nearby;             // user, the frame's bytes, where
    Signal<int64_t, const std::string&, const std::string&> voice_rtc_signal;  // user, kind, payload

    // --- For the session itself ---
    void start();
    void apply_friends(AnswerPatch& news);
    void reset();

private:
    GameNet& _net;
};
