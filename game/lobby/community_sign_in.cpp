/*
 * Signs a player in through a page in the browser. A press asks the server for an address and a
 * token; when they come, the page opens and a task sends the token again and again until the
 * session is authenticated, a final refusal comes or time runs out. `_asked` marks the wait for
 * the token, a filled `_token` the wait for the player, and stop() ends both.
 */
#include "game/lobby/community_sign_in.h"

#include "game/common/session_service.h"
#include "rules/error_texts.h"
#include "rules/own_player.h"
#include "session/connection.h"
#include "session/notices.h"

#include <algorithm>

namespace {

constexpr float EVERY_S = 2, PATIENCE_S = 300;
// Compared letter for letter with the text of a refusal; after any other text the asking goes on.
constexpr const char* ENDS[] = {"discord login unavailable", "discord login expired", "discord login cancelled", "discord login failed",
                                "too many attempts, try later"};

}  // namespace

CommunitySignIn::CommunitySignIn(LobbyFlow& flow) : ColumnBox(UIT::px(4), "CommunitySignIn"), _flow(flow) {
    _button = add_button(*this, "ui.lobby.discord_soon", ButtonLook::secondary, [this] { press(); });
    _button->set_name("CommunityBtn");
    _button->set_min_height(UIT::px(42));
    _button->set_font_size(static_cast<float>(UIT::pxi(17)));
    _terms = add_paragraph(*this, "ui.lobby.discord_tos", 13, UIT::C_LOBBY_MUTED);
    _terms->set_text_align(TextAlign::center);
}

void CommunitySignIn::ready() {
    GameNet& net = game_net(this);
    Connection& connection = net.connection;
    connection.discord_url_received.connect(this, &CommunitySignIn::show_page);
    connection.server_stats_updated.connect(this, [this] { refresh(); });
    connection.authenticated.connect(this, [this, &net](int64_t, const std::string&, int64_t) {
        // Read before stop(), which clears the token that waiting() looks at.
        const bool newcomer = waiting() && !net.me.character_ready;
        stop();
        if (newcomer) defer([this] { _flow.press_play(); });  // who makes a character first
    });
    net.refused.connect(this, [this](const std::string& text) {
        if ((_asked || waiting()) && std::find(std::begin(ENDS), std::end(ENDS), text) != std::end(ENDS)) stop();
    });
    refresh();
}

void CommunitySignIn::refresh() {
    const bool offered = game_net(this).connection.discord_login_enabled;
    _button->set_text(offered ? "ui.lobby.discord_sign_in" : "ui.lobby.discord_soon");
    _button->set_disabled(!offered);
    _terms->set_shown(offered);
}

void CommunitySignIn::press() {
    GameNet& net = game_net(this);
    if (!net.connection.is_socket_open()) {
        net.connection.connect_to_server();
        return net.notices.warn("ui.lobby.status.connecting");
    }
    // A second press drops the earlier token and its task, so only one task asks at a time.
    stop();
    _asked = true;
    net.connection.discord_login();
}

void CommunitySignIn::show_page(const std::string& address, const std::string& token) {
    // `_asked` is taken back here, so a second address opens no second page.
    if (address.empty() || token.empty() || !std::exchange(_asked, false)) return;
    _token = token;
    _flow.wait_outside("ui.lobby.status.discord_wait");
    // A game that plays in memory has nobody who could look at it.
    if (!game_net(this).options.sockets) UIT::open_external_url(address, true);
    start(id("ask"), ask_again());
}

Task CommunitySignIn::ask_again() {
    // From 298 down to 2 in steps of 2 makes 149 questions; the wait after the loop fills up the
    // 300 seconds.
    for (float left = PATIENCE_S - EVERY_S; left > 0; left -= EVERY_S) {
        co_await seconds(EVERY_S);
        Connection& connection = game_net(this).connection;
        if (connection.is_socket_open()) connection.discord_login(_token);
    }
    co_await seconds(EVERY_S);
    game_net(this).notices.error(ErrorI18n::text("discord login expired"));
    // Deferred, since stop() ends the very task that runs this line.
    defer([this] { stop(); });
}

void CommunitySignIn::stop() {
    _asked = false;
    _token.clear();
    Node::stop(id("ask"));
    _flow.wait_outside({});
}
