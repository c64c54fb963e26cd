// Whether this client fits the server, and what it reports about how it fares. Also warns of buildings in disrepair.
#pragma once

#include "base/signal.h"
#include "base/text.h"
#include "records/messages/news.h"
#include "records/messages/requests.h"

#include <string>

class GameNet;

class Telemetry {
public:
    explicit Telemetry(GameNet& net) : _net(net) {}

    // Read freely; only the session writes.
    bool update_blocked = false;  // this client is too old to enter the world
    std::string server_game_version;

    ClientInfo client;  // filled by whoever has the window: renderer, locale and size

    void report_screen(const std::string& screen);
    void report_ui(const std::string& kind, const std::string& ui_name, const std::string& detail = "");
    void report_ftue(const std::string& stage);                      // "loading_start", "world_ready"
    void world_loading_ended() { _ftue_loading = false; }            // without a world: it failed or was given up
    bool bug_report(const std::string& text);                        // false: no line, nothing sent
    bool submit_review(int stars, const std::string& comment = "");  // false: not signed in, nothing sent
    bool is_world_loading() const { return _ftue_loading; }

    Signal<> bug_report_arrived;
    Signal<const std::string&, bool> version_mismatch;  // the server's version; whether it insists

    // --- For the session itself ---
    void start();
    void poll(double delta_s);
    void check_version(const AnswerPatch& news);
    void on_welcome();
    void scene_changed();
    void maybe_upkeep_alert();
    Text upkeep_alert_text() const;  // empty: all is well
    void reset();

private:
    GameNet& _net;
    bool _version_checked = false, _client_info_sent = false, _upkeep_alert_shown = false;
    bool _ftue_loading = false, _ftue_world_ready = false;
    int64_t _ftue_t0_ms = 0;  // of the session's first welcome; 0: not yet
    double _perf_left = 0, _fps_sum = 0;
    int _fps_samples = 0;
    std::string _last_screen;
};
