// The session with the game server: everything the game knows of the account and the town, and every request.
// One object for the whole run, made of parts. Only their names stand here, beside what half the game asks: who uses
// more of `plots` includes "session/plots.h", so that a changed part rebuilds few others.
//
// Call `start` once and `poll` once a frame, on the main thread. Signals are told from within `poll`, in the order in
// which the server spoke; changed plots follow at its end. The session knows no node, window or key: it asks the
// PresenceSource what the player is doing, and is told which scene runs.
#pragma once

#include "base/signal.h"
#include "base/weak.h"
#include "records/messages/news.h"

#include <cstdint>
#include <memory>
#include <string>

class Achievements;
class Connection;
class Deliveries;
class Line;
class Notices;
class Pets;
class Players;
class Plots;
class PresenceSender;
class Profile;
class Social;
class SocketMaker;
class Telemetry;
class Vehicles;
class World;
struct OwnPlayer;
struct Property;

enum class Scene : uint8_t { none, login, world };

struct GameNetOptions {
    SocketMaker* sockets = nullptr;  // nullptr: the real network. Outlives the session
    bool developer_run = false;      // talks to the local server unless told otherwise
    std::string server_url;          // wins over settings and defaults; "" for players
};

class GameNet : public Tracked {
    struct Parts;
    std::unique_ptr<Parts> _parts;

public:
    explicit GameNet(const GameNetOptions& options = {});
    ~GameNet();

    Line& line;
    Notices& notices;
    Connection& connection;
    Profile& profile;
    Plots& plots;
    Vehicles& vehicles;
    Pets& pets;
    Players& players;
    Social& social;
    Deliveries& deliveries;
    Achievements& achievements;
    World& world;
    PresenceSender& presence;
    Telemetry& telemetry;

    // --- What half the game asks ---
    const OwnPlayer& me;      // rules/own_player.h
    int64_t user_id() const;  // 0: nobody
    const std::string& username() const;
    int my_slot() const;  // -1: the player has no plot
    bool is_my_slot(int slot_id) const;
    const Property& property(int slot_id) const;  // an empty one for a plot that is not held
    Vec3 plot_origin(int slot_id) const;
    double server_time() const;  // unix seconds, by the server's clock as soon as it is known
    void request_sync();

    Signal<bool> online_changed;
    Signal<const std::string&> refused;  // the untranslated text
    Signal<bool> told_anew;              // all is in the mirror: after a welcome (true), or a sync that was asked for

    // An action succeeded and is in the mirror: its op, such as id("sow_ok"), and what the server said.
    Signal<Id, const AnswerPatch&> action_ok;

    // Something about the account or the town may have changed: told at most once a frame, after all other signals.
    // Windows follow this one. Where others stand and what they say does not count.
    Signal<> changed;
    void note_change() { _changed = true; }  // of what the client alone keeps

    void start();             // stored session and settings; registers the parts
    void poll(double now_s);  // base/time's time_s()

    bool is_online() const;
    void set_scene(Scene scene);  // which scene runs now
    Scene scene() const { return _scene; }
    bool looks_on_from_lobby() const;

    // --- For the session itself ---
    const GameNetOptions options;
    void apply_profile(AnswerPatch& news, bool is_welcome);
    void apply_action_result(Id op, AnswerPatch& news);  // what every answer may carry
    void reset_profile();

private:
    void on_action(Id op, AnswerPatch& news);

    Scene _scene = Scene::none;
    double _last_poll_s = -1;
    bool _profile_arrived = false, _welcomed = false, _changed = false;  // what follows at the frame's end is due
};
