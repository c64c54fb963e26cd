// What all players share: the server's clock, the hour and event of the town, its market, its caves.
#pragma once

#include "base/signal.h"
#include "records/messages/news.h"
#include "rules/economy.h"

#include <string>
#include <vector>

class GameNet;

class World {
public:
    explicit World(GameNet& net) : _net(net) {}

    // Read freely; only the session writes.
    int game_hour = 12;
    Id world_phase = id("day");
    Id world_event;
    int64_t event_ends_at = 0, restart_at = 0;  // unix seconds of the server, 0: none
    int force_hour = -1;
    int64_t world_seed = -1;  // the same for every client of this world
    MarketStock market_stock;

    double get_server_time() const;  // unix seconds
    bool server_time_known() const { return _time_base > 0; }
    // For the rules; lasts as long as this object.
    Market market() const { return {&market_stock, world_event}; }

    // Which cells of a cave are dug, and which rocks are broken. Empty for an unknown cave.
    const std::vector<int32_t>& get_cave_digs(const std::string& cave_id) const;
    const std::vector<DeadRock>& get_cave_dead_rocks(const std::string& cave_id) const;
    void cave_dig(const std::string& cave_id, const std::vector<int32_t>& cells, const Vec3& hit);
    void cave_rock_chip(const Vec3& hit);
    void cave_rock_break(const std::string& cave_id, int anchor, const std::string& path, float scale, const Vec3& pos);

    Signal<> world_state_changed;
    Signal<const MarketStock&> market_stock_changed;
    Signal<int64_t, bool> restart_announced;  // when, unix seconds; whether the player was sent out for it
    Signal<> restart_cancelled;
    Signal<const std::string&, const std::vector<int32_t>&> cave_dug;  // by others; cells may be dug already
    Signal<const DeadRock&> cave_rock_broke, cave_rock_respawned;

    // --- For the session itself ---
    void start();
    void sync_clock(double server_time);
    void apply_state(const AnswerPatch& news);
    void apply_market(const AnswerPatch& news);
    void reset();

private:
    struct Cave {
        std::vector<int32_t> digs;
        std::vector<DeadRock> dead_rocks;
    };
    Cave& cave(const std::string& cave_id);
    static void merge_digs(Cave& cave, const std::vector<int32_t>& cells);
    static void mark_dead(Cave& cave, const DeadRock& rock);
    void break_rock(const DeadRock& told);
    void on_announce(const Patch<Announcement>& news);

    GameNet& _net;
    Dictionary<Cave> _caves;
    double _time_base = 0, _time_received_s = 0;
};
