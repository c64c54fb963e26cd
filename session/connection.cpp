/*
 * Opens the line to the server, signs the player in and brings the session back when the line is
 * lost. A sign-in is first laid down as a plan and sent once the line is open; the answer arrives
 * through the handlers that start registers. poll drives all of it: it reads the line, counts down
 * the time limits and starts the next try when one is due. The token outlives a lost line and
 * makes coming back possible, until a logout, a kick or an expired session clears it.
 */
#include "session/connection.h"

#include "base/files.h"
#include "base/log.h"
#include "base/time.h"
#include "rules/appearance.h"
#include "rules/own_player.h"
#include "session/deliveries.h"
#include "session/game_net.h"
#include "session/line.h"
#include "session/notices.h"
#include "session/plot_cache.h"
#include "session/plots.h"
#include "session/presence.h"
#include "session/stored.h"
#include "session/telemetry.h"
#include "session/world.h"

#include <algorithm>

namespace {

constexpr double CONNECT_TIMEOUT_SEC = 12, AUTH_TIMEOUT_SEC = 15;

// The server may then send its frames packed. The browser's own socket packs by itself.
std::string connect_address(const std::string& url) {
#ifdef __EMSCRIPTEN__
    return url;
#else
    // An address that already has a query gets the option as a further parameter, since a second
    // question mark would not start a new one.
    return url + (url.find('?') == std::string::npos ? "?gz=1" : "&gz=1");
#endif
}

}  // namespace

Connection::Connection(GameNet& net) : _net(net), _tries(net) {}

void Connection::start() {
    server_url = Stored::server_url(_net.options);
    // Only fills in who was signed in last; nothing is connected or sent until resume_session is
    // called.
    if (const auto stored = Stored::load_session()) {
        session_token = stored->token;
        username = stored->username;
        user_id = stored->user_id;
    }
    Line& line = _net.line;
    line.dropped.connect([this] {
        _net.refused("not connected");
        // Only a player in the world is brought back at once. come_back itself does nothing
        // without a token or while tries are running.
        if (_net.scene() == Scene::world) come_back();
    });
    line.on(Say::auth_ok, [this](Patch<AuthOk>& news) { on_auth_ok(news); });
    line.on(Say::welcome, [this](AnswerPatch& news) { on_welcome(news); });
    line.on(Say::sync, [this](AnswerPatch& news) { on_sync(news); });
    line.on(Say::error, [this](const Patch<Refusal>& news) { on_error(news.value.msg); });
    line.on(Say::session_kicked, [this](const Patch<Kick>& news) { on_kick(news.value.reason); });
    line.on(Say::username_check,
            [this](const Patch<UsernameCheck>& news) { username_checked(news.value.result == "available", news.value.result); });
    line.on(Say::password_reset_ok, [this](const Patch<PasswordReset>& news) {
        // Zero means that no answer is awaited, so poll will not report a timeout for a reset that
        // succeeded.
        _auth_timeout_left = 0;
        password_reset_ok(news.value.username);
    });
    line.on(Say::discord_url, [this](const Patch<DiscordUrl>& news) { discord_url_received(news.value.url, news.value.token); });
    line.on(Say::pong, [this](const AnswerPatch& news) {
        apply_server_stats(news);
        // Zero means that no ping is on its way. The server's figures above are taken all the
        // same.
        if (!_ping_sent_ms) return;
        // The clock may have been set back in between, so a negative time counts as 0.
        ping_ms = static_cast<int>(std::max<int64_t>(0, time_ms() - _ping_sent_ms));
        _ping_sent_ms = 0;
        ping_updated(ping_ms);
    });
}

// --- Connecting ---

bool Connection::connect_to_server(const std::string& url) {
    if (!url.empty()) server_url = url;
    // An earlier connection is closed first. That leaves a planned sign-in untouched, so the new
    // line can still send it.
    if (state != ConnectionState::disconnected) disconnect_from_server();
    state = ConnectionState::connecting;
    _connect_left = CONNECT_TIMEOUT_SEC;
    _net.line.open(connect_address(server_url));
    if (_net.line.state() == SocketState::closed) {
        // The line can fail right at opening. Its error is read before the close, for the message
        // below.
        const std::string error = _net.line.error();
        _net.line.close();
        state = ConnectionState::disconnected;
        if (_tries.running()) _tries.plan_next();
        else forget_pending();
        _net.refused("connect failed: " + error);
        return false;
    }
    _net.online_changed(false);
    return true;
}

// Closes the line and stops both time limits, but leaves the token, the planned sign-in and the
// running tries alone. Callers decide what becomes of those.
void Connection::disconnect_from_server() {
    _net.line.close();
    state = ConnectionState::disconnected;
    _connect_left = _auth_timeout_left = 0;
    reset_ping();
    _net.online_changed(false);
}

void Connection::poll(double delta_s) {
    if (state == ConnectionState::disconnected) {
        // This restarts the whole way: the sign-in is planned anew and the plan opens the line, in
        // the same mode as before.
        if (_tries.due(delta_s)) resume_session(lobby_spectate_mode);
        return;
    }
    _net.line.poll();
    const SocketState line = _net.line.state();
    if (state == ConnectionState::connecting) {
        if (line == SocketState::open) return opened();
        if (line == SocketState::closed) return lost("no se pudo conectar — ¿servidor en marcha? / could not connect");
        _connect_left -= delta_s;
        if (_connect_left <= 0) abandon("timeout conectando a " + server_url);
        return;
    }
    _net.line.read();  // also what came before the line closed: it may say why
    // A handler run by that read may have closed the line or opened another, which must not be
    // judged by what follows.
    if (state == ConnectionState::disconnected || state == ConnectionState::connecting) return;
    if (_net.line.state() == SocketState::closed) return lost("conexión cerrada / connection closed");
    if (_auth_timeout_left <= 0) return;
    _auth_timeout_left -= delta_s;
    if (_auth_timeout_left > 0) return;
    _auth_timeout_left = 0;
    // While coming back, a silent server counts as a failed try and the line is closed. Otherwise
    // only the refusal is told and the line stays open.
    if (_tries.running()) return abandon("auth timeout");
    _net.refused("auth timeout");
}

void Connection::opened() {
    state = ConnectionState::connected;
    _net.online_changed(true);  // whoever hears it may sign in at once, and then nothing is pending any more
    // A listener may also have closed the line or gone further, and then there is nothing left to
    // send from here.
    if (state != ConnectionState::connected) return;
    // A planned sign-in goes before a waiting check of a name.
    if (_pending.op != Pending::none) send_pending();
    else send_username_check();
}

void Connection::lost(const std::string& reason) {
    // Read before disconnecting, which resets the state.
    const bool was_online = is_online();
    disconnect_from_server();
    // Whoever was online, or was already coming back, is tried again without a message here. A
    // first connection that fails is given up and reported.
    if (!session_token.empty() && (was_online || _tries.running())) return _tries.plan_next();
    forget_pending();
    _net.refused(reason);
}

// Gives up a try that the server does not answer.
void Connection::abandon(const std::string& reason) {
    disconnect_from_server();
    // Unlike in lost, having been online is not enough: only tries that already run go on. The
    // reason is told either way.
    if (_tries.running()) _tries.plan_next();
    else forget_pending();
    _net.refused(reason);
}

// Whoever asked hears that it failed; a line that opens later must not sign anybody in all the same.
void Connection::forget_pending() {
    _pending = {};
    _pending_check = {};
}

// --- Coming back ---

bool Connection::resume_session(bool lobby_spectate) {
    // Nothing is sent when the player is already in as a player and wants just that. To start or
    // end watching from the lobby, the session is resumed again on the open line.
    if (is_online() && !lobby_spectate_mode && !lobby_spectate) return true;
    if (session_token.empty()) return false;
    // True means only that the resuming was planned; the server may still refuse it.
    plan({.op = Pending::resume, .lobby_spectate = lobby_spectate});
    return true;
}

void Connection::come_back() {
    if (is_online() || is_connecting() || _tries.running() || session_token.empty()) return;
    // The tries begin before the resuming, so that a connection that fails at once leads to a next
    // try instead of being given up.
    _tries.begin_now();
    resume_session(lobby_spectate_mode);
}

void Connection::ensure_lobby_spectate() {
    if (!(is_online() && lobby_spectate_mode)) resume_session(true);
}

// --- Signing in ---

void Connection::plan(SignInPlan plan) {
    // A newer plan replaces one not yet sent. While the line is still connecting nothing more
    // happens here, and opened sends it.
    _pending = std::move(plan);
    if (state == ConnectionState::disconnected) connect_to_server();
    else if (is_socket_open()) send_pending();
}

void Connection::send_pending() {
    const SignInPlan plan = std::exchange(_pending, {});  // the password is forgotten with it
    // Watching is mentioned only when it is wanted; otherwise the field stays empty.
    const std::optional<bool> spectate = plan.lobby_spectate ? std::optional(true) : std::nullopt;
    Line& line = _net.line;
    switch (plan.op) {
    case Pending::none: return;
    // The token is read when sending and not when planning, so it is the current one.
    case Pending::resume: line.send(Ask::resume, {session_token, spectate}); break;
    case Pending::login: line.send(Ask::login, {plan.form.username, plan.form.password, spectate}); break;
    case Pending::reset_password: line.send(Ask::reset_password, {plan.form.username, plan.form.password, {}}); break;
    case Pending::register_user: line.send(Ask::register_user, plan.form); break;
    }
    // Reached only when something was sent, since an empty plan returns above. From here poll
    // counts down.
    _auth_timeout_left = AUTH_TIMEOUT_SEC;
}

bool Connection::refuse_second_sign_in() {
    if (!is_online()) return false;
    _net.refused("already connected");
    _net.notices.error("ui.toast.already_signed_in");
    return true;
}

void Connection::login_user(const std::string& user, const std::string& password, bool lobby_spectate) {
    if (refuse_second_sign_in()) return;
    // Signing in by hand ends the automatic tries, whose next resume would otherwise replace this
    // plan.
    _tries.end();
    plan({.op = Pending::login, .form = {.username = user, .password = password}, .lobby_spectate = lobby_spectate});
}

void Connection::register_user(const std::string& user, const std::string& password, Gender gender, const Appearance& look,
                               bool tos_accepted, const std::string& tos_version, const std::string& email) {
    if (refuse_second_sign_in()) return;
    _tries.end();
    // Any gender but female is sent as male, and the look is sanitized first. Of the texts only
    // the e-mail is trimmed; name and password go as they were typed.
    plan({.op = Pending::register_user,
          .form = {user, password, gender == Gender::female ? Gender::female : Gender::male, AppearanceCatalog::sanitize(look),
                   tos_accepted, tos_version, std::string(trimmed(email))}});
}

void Connection::reset_password(const std::string& user, const std::string& new_password) {
    plan({.op = Pending::reset_password, .form = {.username = user, .password = new_password}});
}

void Connection::check_username(const std::string& user, const std::string& email) {
    // Only the latest check is remembered, so typing on while the line connects leads to a single
    // question.
    _pending_check = {std::string(trimmed(user)), std::string(trimmed(email))};
    if (state == ConnectionState::disconnected) connect_to_server();
    else if (is_socket_open()) send_username_check();
}

void Connection::send_username_check() {
    // Taken out before sending, so that it is asked once. With name and e-mail both empty nothing
    // is sent.
    const CheckUsername check = std::exchange(_pending_check, {});
    if (!check.username.empty() || !check.email.empty()) _net.line.send(Ask::check_username, check);
}

void Connection::discord_login(const std::string& token) {
    _net.line.send(Ask::discord_login, {token.empty() ? std::nullopt : std::optional(token)});
}

void Connection::request_sync() {
    if (is_online()) _net.line.send(Ask::sync);
}

void Connection::ping() {
    if (!is_socket_open()) return;
    // At least 1, because 0 stands for no ping on its way.
    _ping_sent_ms = std::max<int64_t>(1, time_ms());
    _net.line.send(Ask::ping);
}

void Connection::reset_ping() {
    // -1 tells listeners that no time is known, unlike 0, which is a measured one.
    ping_ms = -1;
    _ping_sent_ms = 0;
    ping_updated(-1);
}

// --- What the server says of the session ---

void Connection::on_auth_ok(Patch<AuthOk>& news) {
    _auth_timeout_left = 0;
    session_token = news.value.token;
    user_id = news.value.user_id;
    // The name changes only if the server sent one; otherwise the one known before is saved with
    // the new token.
    news.take(&AuthOk::username, username);
    lobby_spectate_mode = news.value.lobby_spectate;
    state = ConnectionState::authenticated;
    Stored::save_session({session_token, username, user_id});
}

// Revisions of plots are counted by one world only, and another may have begun behind the same address.
void Connection::recognise_world(const AnswerPatch& news) {
    // The seed is taken over first, because it is part of the cache's key: the same address with
    // seed 42 and later with 43 counts as two worlds. If no seed was sent, the last one is used.
    news.take(&Answer::world_seed, _net.world.world_seed);
    _net.plots.cache().set_world(server_url + " " + std::to_string(_net.world.world_seed));
}

void Connection::on_welcome(AnswerPatch& news) {
    _auth_timeout_left = 0;
    // Asked before the tries end, since afterwards a return could not be told from a first
    // sign-in.
    if (_tries.running()) _net.notices.success("ui.toast.reconnected");
    _tries.end();
    lobby_spectate_mode = news.value.lobby_spectate;
    recognise_world(news);
    _net.apply_profile(news, true);
    state = ConnectionState::authenticated;
    _net.presence.reset();
    // The slots are counted after the profile was applied, and the state is set before this as
    // well, because request_sync sends only when is_online holds.
    if (const size_t held = _net.plots.slots().size(); held < size_t(MC::SLOT_COUNT)) {
        log_warning("[GameNet] Mapa de parcelas incompleto (%zu/%d) — resync", held, MC::SLOT_COUNT);
        request_sync();
    }
    _net.notices.for_absence(news.value);
    _net.telemetry.check_version(news);
    _net.told_anew(true);
    // Signalled last, so that listeners find the profile, the plots and the notices in place.
    authenticated(user_id, username, _net.me.gold);
}

void Connection::on_sync(AnswerPatch& news) {
    recognise_world(news);
    _net.apply_profile(news, false);
    _net.notices.for_absence(news.value);
    _net.telemetry.check_version(news);
    _net.told_anew(false);
}

void Connection::on_error(const std::string& text) {
    // Read before the limit is cleared: it tells whether this refusal answers a sign-in or
    // something done during play.
    const bool signing_in = _auth_timeout_left > 0;
    _auth_timeout_left = 0;
    _pending = {};
    const bool expired_in_world = text == "session expired" && _net.scene() == Scene::world;
    if (text == "session expired") {
        _tries.end();
        if (expired_in_world) {
            // The world is left before the profile is reset and the token cleared.
            world_left();
            _net.reset_profile();
        }
        clear_session();
        // The line stays open, ready for the next sign-in.
        if (is_online()) state = ConnectionState::connected;
        end_session();
    } else if (_tries.running() && signing_in) {
        // Refused while coming back for another reason than expiry: the token is kept, the line
        // closed and a later try planned, without a message to the player.
        log_warning("[net] resume refused: %s", text.c_str());
        disconnect_from_server();
        return _tries.plan_next();
    }
    _net.plots.forget_sprays();
    _net.refused(text);
    _net.notices.refusal(text);
    // Asks for the lobby only after the session has ended and the refusal was told.
    if (expired_in_world) lobby_wanted();
}

void Connection::apply_server_stats(const AnswerPatch& news) {
    bool changed = false;
    const auto take = [&](auto member, auto& to) {
        const auto* value = news.get(member);
        // A value that was not sent, or is the same as before, does not count as a change, so
        // several new figures give one signal and none give no signal.
        if (!value || *value == to) return;
        to = *value;
        changed = true;
    };
    take(&Answer::server_name, server_name);
    // Zero or less is no limit worth showing, so the last known one stays.
    if (news.value.max_players > 0) take(&Answer::max_players, max_players);
    take(&Answer::registered, registered_count);
    take(&Answer::online, online_count);
    // This can only be switched on here; news that leaves it out does not switch it off.
    if (news.has(&Answer::discord_login) && !discord_login_enabled) changed = discord_login_enabled = true;
    if (changed) server_stats_updated();
}

// --- How a session ends ---

void Connection::clear_session() {
    session_token.clear();
    username.clear();
    user_id = 0;
    // The saved copy goes too, or the next start would pick up the old token again.
    Stored::remove_session();
}

void Connection::save_settings() { Stored::save_server_url(server_url); }

// Everything that belongs to one session begins anew with the next.
void Connection::end_session() {
    _net.telemetry.reset();
    logged_out();
}

void Connection::logout() {
    _net.deliveries.clear();
    _tries.end();
    _pending = {};
    // The server is told while the token and the line still exist; both are gone a few steps
    // further down.
    if (is_socket_open() && !session_token.empty()) _net.line.send(Ask::logout);
    world_left();
    _net.reset_profile();
    clear_session();
    disconnect_from_server();
    end_session();
}

void Connection::on_kick(const std::string& reason) {
    _tries.end();
    _pending = {};
    const bool was_in_world = _net.scene() == Scene::world;
    // Place and restart time are read before the world is left and the profile reset, because both
    // are needed at the end.
    const int64_t restart_at = _net.world.restart_at;
    world_left();
    _net.reset_profile();
    clear_session();
    disconnect_from_server();
    session_kicked(reason);
    _net.refused(reason);
    // A planned restart is announced with its time instead of an error. Any other reason shows an
    // error, with words of its own if another sign-in took the session over.
    if (reason == "server_restart") _net.world.restart_announced(restart_at, true);
    else _net.notices.error(reason == "session_replaced" ? "ui.toast.kicked_replaced" : "ui.toast.kicked_other");
    end_session();
    if (was_in_world) lobby_wanted();
}

void Connection::return_to_lobby() {
    if (_net.scene() != Scene::world) return;
    lobby_wanted();
    // The line stays open and the session goes on watching from the lobby. With a closed line only
    // the scene changes.
    if (is_socket_open()) resume_session(true);
}
