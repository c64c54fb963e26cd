/*
 * Serves the page's voice script while the game runs in a browser. begin hands the script its ways
 * out for signals and sound, frame tells it where everybody stands, and set_talking passes on
 * whether the player talks. _there says whether the script took the job, and signals, places and
 * talking wait for it; leave_tree takes it back. Sound for desktop players goes another way,
 * through send and the server.
 */
#include "game/social/page_talk.h"

#include "base/json.h"
#include "base/log.h"
#include "base/text.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/social/page_voice.h"
#include "game/social/voice_frames.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/outside.h"
#include "session/connection.h"
#include "session/players.h"
#include "session/social.h"

#include <algorithm>

namespace {

constexpr float EVERY_S = 0.25f, REACH_M = 28;

}  // namespace

std::string relays_address(std::string server) {
    if (server.starts_with("wss://")) server.replace(0, 3, "https");
    else if (server.starts_with("ws://")) server.replace(0, 2, "http");
    if (server.ends_with("/ws")) server.resize(server.size() - 3);
    while (server.ends_with("/")) server.pop_back();
    return server + "/api/voice/ice";
}

PageTalk::PageTalk() : Node("PageTalk") { run_frames(outside::WEB); }

void PageTalk::ready() {
    GameNet* net = game_net_if_any(this);
    if (!outside::WEB || !net) return;
    net->connection.authenticated.connect(this, [this, net](int64_t, const std::string&, int64_t) { begin(*net); });
    net->social.voice_rtc_signal.connect(this, [this, net](int64_t from, const std::string& kind, const std::string& payload) {
        // Signals count only from users among remote_players; others could not be given a place by
        // tell_places.
        if (_there && inside() && net->players.remote_players.contains(from)) page_voice::handle_signal(from, kind, payload);
    });
    if (auto* settings = tree()->service<DisplaySettings>())
        settings->audio_changed.connect(this, [settings] { page_voice::set_volume(settings->audio_muted ? 0 : settings->voice_volume); });
    // For a player who signed in before this node was ready: `authenticated` does not come again
    // for him. Without a user id begin returns at once.
    begin(*net);
}

void PageTalk::leave_tree() {
    // Cleared in the same step, so the voices are ended once and only if they had begun.
    if (std::exchange(_there, false)) page_voice::end();
}

void PageTalk::begin(GameNet& net) {
    if (!inside() || net.user_id() <= 0) return;
    // Both callbacks hold on to this node or the session, so leave_tree has to call end, which
    // drops them.
    _there = page_voice::begin(
        net.user_id(), relays_address(net.connection.server_url),
        [&net](int64_t to, const std::string& kind, const std::string& payload) { net.social.send_voice_rtc_signal(to, kind, payload); },
        [this, &net](const std::string& frame) { send(net, frame); });
    if (!_there) return log_warning("[Voice] tbVoiceRtc JS no cargado: the page needs its voice script");
    log_info("[Voice] WebRTC media + puente PCM desktop — [V] para hablar");
    // Set here as well, since a change made before the script was there did not reach it.
    if (const auto* settings = tree()->service<DisplaySettings>())
        page_voice::set_volume(settings->audio_muted ? 0 : settings->voice_volume);
}

void PageTalk::set_talking(bool on) {
    // Kept even while there are no voices: frame repeats it, so a key already held when they begin
    // still counts.
    _talking = on;
    if (_there) page_voice::set_talking(on);
}

void PageTalk::frame(float delta_s) {
    GameNet* net = game_net_if_any(this);
    // The countdown stands last, so time runs only while the voices are there and the game is
    // online.
    if (!_there || !net || !net->is_online() || (_wait_s -= delta_s) > 0) return;
    _wait_s = EVERY_S;
    tell_places(*net);
    page_voice::set_talking(_talking);
}

void PageTalk::tell_places(GameNet& net) {
    const LocalPlayer* me = LocalPlayer::of(this);
    if (!me) return;
    Json others = Json::list();
    for (const auto& [user, player] : net.players.remote_players) {
        Json other = Json::object();
        other.set("user_id", user);
        other.set("x", player.x);
        other.set("y", player.y);
        other.set("z", player.z);
        other.set("feature", player.platform);
        others.add(std::move(other));
    }
    // The place is the player's but the direction is the camera's, so left and right follow the
    // view.
    page_voice::place(me->world_position(), -Vec3(me->camera().world_matrix()[0]), others.str());
}

// Browsers hear the page itself; for all others the words go by way of the server.
void PageTalk::send(GameNet& net, const std::string& frame) {
    const LocalPlayer* me = inside() ? LocalPlayer::of(this) : nullptr;
    if (!_talking || !me || !net.is_online()) return;
    const Vec3 here = me->world_position();
    const auto& others = net.players.remote_players;
    const bool wanted = std::any_of(others.begin(), others.end(), [&](const auto& other) {
        const Vec3 way = other.second.position() - here;
        // Height does not count, and squares save the root: 20 m by 19 m gives 761, within 28 * 28
        // = 784.
        return other.second.platform == "desktop" && way.x * way.x + way.z * way.z <= REACH_M * REACH_M;
    });
    // Decoded only if somebody is there to hear it. Otherwise the text is empty and fails the
    // check of the size, as does a frame that is not whole.
    const std::string bytes = wanted ? from_base64(frame) : "";
    if (bytes.size() == FRAME_SAMPLES) net.social.send_voice_chunk(bytes);
}
