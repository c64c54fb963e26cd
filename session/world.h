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
    std::vector<PastEvent> past_events;  // and the one that goes on, for what grows
    int64_t event_ends_at = 0, restart_at = 0;  // unix seconds of the server, 0: none
    int force_hour = -1;
    int64_t world_seed = -1;  // the same for every client of this world
    MarketStock market_stock;
    std::vector<ItemLine> bought;  // by the player, within a day

    double get_server_time() const;  // unix seconds
    bool server_time_known() const { return _time_base > 0; }
    // For the rules; lasts as long as this object.
    Market market() const { return {&market_stock, world_event}; }
    int64_t sellable_qty(Id item, int64_t at_hand) const;  // the town buys nothing back for a day

    // The mines (rules/mines.h): which cells of a hill are dug, and the numbers of the broken boulders. Nothing is struck
    // without a line: it would be gone with the next one.
    const std::vector<int32_t>& get_cave_digs(std::string_view cave_id) const;
    const std::vector<int32_t>& get_cave_dead_rocks() const { return _broken_boulders; }
    void cave_dig(std::string_view cave_id, const std::vector<int32_t>& cells, const Vec3& hit);
    void cave_rock_chip(const Vec3& hit);
    void cave_rock_break(int anchor);

    Signal<> world_state_changed;
    Signal<const MarketStock&> market_stock_changed;
    Signal<int64_t, bool> restart_announced;  // when, unix seconds; whether the player was sent out for it
    Signal<> restart_cancelled;
    Signal<> caves_changed;  // by others or by the server's word: what stands is to be as told above

    // --- For the session itself ---
    void start();
    void sync_clock(double server_time);
    void poll(double now_s);
    void apply_state(const AnswerPatch& news);
    void apply_market(const AnswerPatch& news);
    void reset();

private:
    void dig_out(std::string_view cave_id, const std::vector<int32_t>& cells);
    void set_broken(int anchor, bool broken);
    void on_announce(const Patch<Announcement>& news);

    GameNet& _net;
    Dictionary<std::vector<int32_t>> _cave_digs;
    struct Blow {
        Id cave;
        std::vector<int32_t> cells;
        Vec3 hit;
    };
    std::vector<Blow> _unheard;  // into the rock: asked for, not told by the server yet
    bool _line_was_lost = false;
    double _ask_again_s = 0;  // 0: nothing is due
    std::vector<int32_t> _broken_boulders;
    double _time_base = 0, _time_received_s = 0;
};
