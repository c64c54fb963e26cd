// The session with the game server: connecting, signing in, coming back after a lost line, and how it ends.
// One sign-in can be pending at a time; it goes out as soon as the line is open.
#pragma once

#include "base/signal.h"
#include "records/messages/news.h"
#include "records/messages/requests.h"
#include "rules/accounts.h"
#include "session/reconnect_tries.h"

#include <string>

class GameNet;

// clang-format off
enum class ConnectionState : uint8_t {
    disconnected,
    connecting,
    connected,      // the line is open, nobody is signed in
    authenticated,
};
// clang-format on

class Connection : public Tracked {
public:
    explicit Connection(GameNet& net);

    // Read freely; only the session writes.
    ConnectionState state = ConnectionState::disconnected;
    std::string server_url;
    std::string session_token;  // never shown and never logged
    std::string username;
    int64_t user_id = 0;               // 0: nobody
    bool lobby_spectate_mode = false;  // online, but not in the world

    int ping_ms = -1;  // -1: not measured
    std::string server_name = "Tillbrook";
    int max_players = 100, registered_count = 0, online_count = 0;
    bool discord_login_enabled = false;

    bool is_online() const { return state == ConnectionState::authenticated; }
    bool is_connecting() const { return state == ConnectionState::connecting; }
    bool is_socket_open() const { return state == ConnectionState::connected || is_online(); }
    bool is_reconnecting() const { return _tries.running(); }
    double reconnect_in() const { return _tries.next_in(); }  // seconds to the next try; 0: it is under way

    bool connect_to_server(const std::string& url = "");  // false when refused at once
    void disconnect_from_server();                        // keeps the session
    void login_user(const std::string& user, const std::string& password, bool lobby_spectate = false);
    void register_user(const std::string& user, const std::string& password, Gender gender = Gender::male,
                       const Appearance& appearance = {}, bool tos_accepted = false,
                       const std::string& tos_version = AccountRules::TERMS_VERSION, const std::string& email = "");
    void reset_password(const std::string& user, const std::string& new_password);
    void check_username(const std::string& user, const std::string& email = "");
    bool resume_session(bool lobby_spectate = false);  // false: no session is stored
    void ensure_lobby_spectate();
    // Whoever does something in the world after the tries for a lost line have ended wants to be back: they begin anew.
    void come_back();
    void discord_login(const std::string& token = "");
    void logout();
    void return_to_lobby();  // the session goes on as a spectator's
    void request_sync();
    void ping();
    void save_settings();
    void clear_session();

    Signal<int64_t, const std::string&, int64_t> authenticated;  // user, name, gold; after every welcome
    Signal<> logged_out;
    Signal<const std::string&> session_kicked;          // reason
    Signal<> world_left;                                // free the world, also one that is set aside
    Signal<> lobby_wanted;                              // show the login scene
    Signal<int> reconnect_counts_down;                  // whole seconds to the next try, 0 while it runs, -1 when all is over
    Signal<bool, const std::string&> username_checked;  // free, reason
    Signal<const std::string&> password_reset_ok;
    Signal<const std::string&, const std::string&> discord_url_received;  // address, token
    Signal<int> ping_updated;
    Signal<> server_stats_updated;

    // --- For the session itself ---
    void start();  // settings and stored session, once
    void poll(double delta_s);
    void apply_server_stats(const AnswerPatch& news);

private:
    enum class Pending : uint8_t { none, resume, login, register_user, reset_password };
    struct SignInPlan {
        Pending op = Pending::none;
        Register form;  // of which a login uses two members
        bool lobby_spectate = false;
    };

    void plan(SignInPlan plan);
    bool refuse_second_sign_in();
    void send_pending();
    void send_username_check();
    void opened();
    void lost(const std::string& reason);
    void abandon(const std::string& reason);
    void forget_pending();
    void reset_ping();
    void end_session();
    void on_auth_ok(Patch<AuthOk>& news);
    void recognise_world(const AnswerPatch& news);
    void on_welcome(AnswerPatch& news);
    void on_sync(AnswerPatch& news);
    void on_error(const std::string& text);
    void on_kick(const std::string& reason);

    GameNet& _net;
    SignInPlan _pending;
    CheckUsername _pending_check;
    ReconnectTries _tries;
    double _connect_left = 0, _auth_timeout_left = 0;
    int64_t _ping_sent_ms = 0;
};
