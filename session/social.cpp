/*
 * Carries chat, voice, friends and trades between the line and the rest of the game. start() puts
 * handlers on the line that turn messages into signals, and the methods below it send requests.
 * The two friend lists are the only state: apply_friends fills them, reset() empties them, and a
 * request never changes them by itself.
 */
#include "session/social.h"

#include "base/text.h"
#include "records/messages/requests.h"
#include "session/game_net.h"
#include "session/line.h"

void Social::start() {
    Line& line = _net.line;
    // One handler serves three channels. The inner function outlives start(), so it keeps its own
    // copy of the channel's name and of placed; line is held by reference and used only while
    // registering.
    const auto hear = [this, &line](const Op<Chat>& op, const char* channel, bool placed) {
        line.on(op, [this, channel = std::string(channel), placed](const Patch<Chat>& news) {
            const Chat& said = news.value;
            // A channel without a place passes the zero vector, which listeners must not take for
            // a position.
            chat_received(channel, said.username, said.text, said.user_id, placed ? Vec3(said.x, said.y, said.z) : Vec3(0));
        });
    };
    hear(Say::chat_nearby, "nearby", true);
    hear(Say::chat_town, "town", false);
    hear(Say::chat_whisper, "whisper", false);

    line.on(Say::voice_nearby, [this](const Patch<VoiceFrame>& news) {
        const VoiceFrame& frame = news.value;
        // Frames without a valid speaker are dropped, and so is the player's own voice, which
        // would otherwise be heard as an echo.
        if (frame.user_id <= 0 || frame.user_id == _net.user_id()) return;
        const std::string bytes = from_base64(frame.voice_data);
        // A frame that decodes to nothing is not passed on.
        if (!bytes.empty()) voice_nearby(frame.user_id, bytes, {frame.x, frame.y, frame.z});
    });
    line.on(Say::voice_rtc_signal,
            [this](const Patch<VoiceSignal>& news) { voice_rtc_signal(news.value.user_id, news.value.signal_type, news.value.payload); });

    line.on(Say::friends_ok, [this](AnswerPatch& news) { apply_friends(news); });
    // Applies what the ping carries and then asks for the list. The friends_ok handler above only
    // applies, so asking here does not start a circle.
    line.on(Say::friend_ping, [this](AnswerPatch& news) {
        apply_friends(news);
        request_friends_list();
    });

    // Five messages share one handler; the id of each is copied into it, so that listeners of
    // trade_event can tell them apart.
    for (const Op<TradeNews>& op :
         {Say::trade_invite, Say::trade_invite_sent, Say::trade_update, Say::trade_closed, Say::trade_gift_received})
        line.on(op, [this, name = op.name.id](const Patch<TradeNews>& news) { trade_event(name, news.value); });
    // The result is applied before trade_event fires, so listeners find the state after the trade.
    // This message is an Answer and not TradeNews, hence the empty record.
    line.on(Say::trade_done, [this](AnswerPatch& news) {
        _net.apply_action_result(Say::trade_done, news);
        trade_event(Say::trade_done, {});
        _net.action_ok(Say::trade_done, news);
    });
}

void Social::apply_friends(AnswerPatch& news) {
    // Each list is replaced only if it came, but friends_changed fires in any case.
    news.take(&Answer::friends, friends);
    news.take(&Answer::friend_requests, friend_requests);
    friends_changed();
}

// Fires no friends_changed: whoever shows the lists has to clear them too.
void Social::reset() {
    friends.clear();
    friend_requests.clear();
}

// The three chat methods send the same request and differ in the channel; only a whisper fills in
// the last field, the name of the receiver.
bool Social::send_chat_nearby(const std::string& text) { return _net.line.send(Ask::chat_say, {text, "nearby", {}}); }
bool Social::send_chat_town(const std::string& text) { return _net.line.send(Ask::chat_say, {text, "town", {}}); }
bool Social::send_chat_whisper(const std::string& target_username, const std::string& text) {
    return _net.line.send(Ask::chat_say, {text, "whisper", target_username});
}
void Social::send_voice_chunk(const std::string& pcm) {
    // The samples are raw bytes and travel as base64 text, which voice_nearby decodes on the other
    // side.
    if (!pcm.empty()) _net.line.send(Ask::voice_chunk, {base64(pcm)});
}
void Social::send_voice_rtc_signal(int64_t target_user_id, const std::string& signal_type, const std::string& payload_json) {
    _net.line.send(Ask::voice_rtc_signal, {target_user_id, signal_type, payload_json});
}
bool Social::send_friend_request(const std::string& target_username) { return _net.line.send(Ask::friend_request, {target_username}); }
void Social::send_friend_accept(int64_t from_user_id) { _net.line.send(Ask::friend_accept, {from_user_id}); }
void Social::send_friend_decline(int64_t from_user_id) { _net.line.send(Ask::friend_decline, {from_user_id}); }
void Social::send_friend_remove(int64_t friend_user_id) { _net.line.send(Ask::friend_remove, {friend_user_id}); }
void Social::request_friends_list() { _net.line.send(Ask::friends_list); }

void Social::trade_invite(int64_t target_user_id) { _net.line.send(Ask::trade_invite, {target_user_id}); }
void Social::trade_accept() { _net.line.send(Ask::trade_accept); }
void Social::trade_decline() { _net.line.send(Ask::trade_decline); }
void Social::trade_set_offer(const std::vector<ItemLine>& items, int64_t gold) { _net.line.send(Ask::trade_set_offer, {items, gold}); }
void Social::trade_confirm() { _net.line.send(Ask::trade_confirm); }
void Social::trade_unconfirm() { _net.line.send(Ask::trade_unconfirm); }
void Social::trade_cancel() { _net.line.send(Ask::trade_cancel); }
void Social::trade_gift(int64_t target_user_id, const std::vector<ItemLine>& items, int64_t gold) {
    _net.line.send(Ask::trade_gift, {target_user_id, items, gold});
}
