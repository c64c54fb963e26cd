// The game server: one town with its players, plots, market and time. It takes texts from lines and gives texts to
// lines; it knows no socket and no thread, so that tests and scripts run it beside the client in one process, where
// hours pass in a moment. main.cpp puts the network around it, memory_town.h lines in memory.
//
// Nothing that was answered is lost: answers leave within `advance`, after what they tell is on the disk.
#pragma once

#include "base/id.h"
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

struct ServerOptions {
    std::string folder;          // of the town's file; "" keeps the town in memory only
    int64_t seed = 1;            // of a new town: its weather, its farms, its people
    int farms = 0;               // so many plots are lived-in farms
    int players = 0;             // so many simulated players walk, work and chat
    bool settled = false;        // a new account starts on a plot of its own, with soil, tools and wheat seeds
    std::string keepers;         // these accounts look after the town, "ana,ben"; "": as before
    std::string with;            // what it has besides, as ./serve --help tells: "gold=500,land"
    std::string community_page;  // its address, where players may sign in that way; "" : nobody can
    // No other computer reaches the server. Where strangers do, an address may do only so much, a line must say whose
    // it is, and passwords are worked out beside the town's own thread.
    bool only_here = true;
};

// Where one client hears the server. The texts are shared by all who hear the same.
class ServerLine {
public:
    virtual ~ServerLine() = default;
    virtual void send(const std::shared_ptr<const std::string>& text) = 0;
    virtual void close() = 0;                      // once all that was sent is out
    virtual bool behind() const { return false; }  // much of what was sent is not out yet
};

class Town;

class GameServer {
public:
    // nullptr with a sentence when the folder cannot be used.
    static std::unique_ptr<GameServer> open(const ServerOptions& options, std::string& error);
    ~GameServer();

    // `from` tells clients apart when too many wrong passwords come: an address. The line outlives its stay here.
    void open_line(ServerLine& line, const std::string& from);
    void take(ServerLine& line, std::string_view text);
    void close_line(ServerLine& line);

    // Time passes: crops grow, events come and go, people walk. Then all that happened since the last call is
    // stored, and the answers go out. Call it some hundred times a second, or once with an hour.
    void advance(double seconds);

    enum class Report { kept, none, later };  // none: not one at all; later: too many came, or the disk refused
    Report keep_crash_report(std::string_view json, const std::string& from);
    std::string leaderboard(bool by_play_time) const;  // JSON, as the game's window reads it
    // HTML: the page on which one agrees to the community's sign-in. `form`: what was sent from it.
    std::string community_page(std::string_view query, std::string_view form, std::string_view languages);
    std::string community_code() const;  // of the last page asked for, for whoever has no browser
    double time() const;                 // the town's clock, unix seconds
    bool call_event(Id event);           // in place of what goes on, none to end it; false: there is no such event

    // A planned restart has come: everybody was sent out, and everything is stored. Whoever runs the server lets the last
    // answers out, closes it and begins anew.
    bool restarts() const;
    // Gives somebody the right to look after the town, or takes it. False: nobody is called so.
    bool set_keeper(std::string_view username, bool on);

private:
    explicit GameServer(std::unique_ptr<Town> town);
    void make_room_for(const std::string& from);
    std::unique_ptr<Town> _town;
    bool _stored = true;  // the disk took all that happened
};
