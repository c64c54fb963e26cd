/*
 * Holds what the server tells of the shared world and passes changes on by signal. The clock is
 * reckoned from the last server time and the local time that has passed since. The player's own
 * blows in the caves show at once and wait in _unheard until the server confirms or refuses them.
 * After a lost line the next cave state sets a time, and poll then sends the waiting blows again.
 */
#include "session/world.h"

#include "base/time.h"
#include "records/messages/bought.h"
#include "rules/item_lines.h"
#include "rules/mines.h"
#include "session/game_net.h"
#include "session/line.h"
#include "session/notices.h"
#include "session/plots.h"
#include "session/profile.h"
#include "session/vehicles.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

constexpr double ASK_AGAIN_S = 1;  // by then the server has heard where the player stands

void World::start() {
    Line& line = _net.line;
    line.on(Say::world_state, [this](const AnswerPatch& news) {
        sync_clock(news.value.server_time);
        apply_state(news);
    });
    line.on(Say::market_stock, [this](const AnswerPatch& news) { apply_market(news); });
    line.on(Say::bought_in_town, [this](Patch<BoughtInTown>& news) { bought = std::move(news.value.bought); });
    line.on(Say::announce, [this](const Patch<Announcement>& news) { on_announce(news); });
    line.on(Say::power_bill_notice, [this](const Patch<PowerBill>& news) { _net.notices.for_power_bill(news.value); });

    line.on(Say::cave_digs_state, [this](Patch<CaveDigsState>& news) {
        for (auto& [id, cells] : news.value.cave_digs) {
            if (!Mines::hill(id.text())) continue;
            // The message is complete for each hill that it names, so the old cells go before
            // dig_out adds the new ones.
            _cave_digs[id].clear();
            dig_out(id.text(), cells);
            // Without a lost line before it, this is the server's answer to a blow that it refused.
            if (!_line_was_lost) std::erase_if(_unheard, [cave = id](const Blow& blow) { return blow.cave == cave; });
        }
        // Blows still waiting are laid over the server's word, or they would vanish from view. If
        // it tells of cell 4 and a blow at cell 6 is waiting, both are dug.
        for (const Blow& blow : _unheard) dig_out(blow.cave.text(), blow.cells);
        if (std::exchange(_line_was_lost, false)) _ask_again_s = time_s() + ASK_AGAIN_S;
        caves_changed();
    });
    // Coming back online does not clear the flag: the cave state that follows still has to see it,
    // and clears it.
    _net.online_changed.connect(&_net, [this](bool online) { _line_was_lost = _line_was_lost || !online; });
    line.on(Say::cave_dig, [this](const Patch<CaveDug>& news) {
        dig_out(news.value.cave_id, news.value.dig_cells);
        const auto& told = news.value.dig_cells;
        // A blow is settled once its first cell is told, whoever dug it: one at 7 and 8 is settled
        // by 9 and 7. front() relies on cave_dig refusing empty blows.
        std::erase_if(_unheard, [&](const Blow& blow) {
            return blow.cave == Id::of(news.value.cave_id) && std::find(told.begin(), told.end(), blow.cells.front()) != told.end();
        });
        caves_changed();
    });
    line.on(Say::cave_rocks_state, [this](const Patch<CaveRocksState>& news) {
        _broken_boulders.clear();
        for (const DeadRock& rock : news.value.cave_rocks) set_broken(rock.rock_anchor, true);
        caves_changed();
    });
    line.on(Say::cave_rock_break, [this](const Patch<DeadRock>& news) {
        set_broken(news.value.rock_anchor, true);
        caves_changed();
    });
    line.on(Say::cave_rock_respawn, [this](const Patch<DeadRock>& news) {
        set_broken(news.value.rock_anchor, false);
        caves_changed();
    });
}

// --- The server's clock ---

void World::sync_clock(double server_time) {
    if (server_time <= 0) return;
    double target = server_time;
    if (server_time_known()) {
        // Small differences are the line's; following them slowly keeps countdowns smooth.
        const double predicted = get_server_time();
        // Under two seconds apart, only a twentieth of the difference is taken over: predicted
        // 1000 and told 1001 give 1000.05. From two seconds on the clock jumps.
        if (std::fabs(target - predicted) < 2) target = predicted + (target - predicted) * 0.05;
    }
    _time_base = target;
    _time_received_s = time_s();
}

double World::get_server_time() const { return server_time_known() ? _time_base + (time_s() - _time_received_s) : unix_time(); }

// --- Hour, event, market ---

void World::apply_state(const AnswerPatch& news) {
    const Id event_before = world_event;
    const int64_t end_before = event_ends_at;
    news.take(&Answer::game_hour, game_hour);
    news.take(&Answer::world_phase, world_phase);
    news.take(&Answer::world_event, world_event);
    news.take(&Answer::event_ends_at, event_ends_at);
    news.take(&Answer::past_events, past_events);
    // Another server may tell only of the present: for what grows it has always been so.
    if (past_events.empty() && world_event) past_events = {{world_event, 0, INFINITY}};
    // A field that is present but empty means no restart and gives 0; a missing field keeps the
    // old time.
    if (news.has(&Answer::restart_at)) restart_at = news.value.restart_at.value_or(0);
    news.take(&Answer::force_hour, force_hour);
    world_state_changed();
    const bool changed = world_event != event_before;
    const bool prolonged = !changed && world_event && event_ends_at != end_before;
    if (!changed && !prolonged) return;
    _net.plots.mail_may_have_changed();
    // A prolonged event is passed with no event before it, a changed one with its predecessor.
    // When an event ends, the second id is empty.
    _net.notices.for_world_event(changed ? event_before : Id{}, world_event);
}

void World::apply_market(const AnswerPatch& news) {
    if (!news.has(&Answer::market_stock)) return;
    market_stock.clear();
    for (const ItemLine& line : news.value.market_stock)
        if (line.item_id) market_stock[line.item_id] = line.qty;
    market_stock_changed(market_stock);
    _net.plots.mail_may_have_changed();
}

void World::on_announce(const Patch<Announcement>& news) {
    const Announcement& said = news.value;
    sync_clock(said.server_time);
    if (said.kind == "restart_cancel") {
        restart_at = 0;
        restart_cancelled();
        _net.notices.info("ui.toast.restart_cancelled");
        return world_state_changed();
    }
    if (news.has(&Announcement::restart_at)) restart_at = said.restart_at.value_or(0);
    const std::string text(trimmed(said.text));
    if (said.kind == "restart") {
        restart_announced(restart_at, false);
    } else if (!text.empty()) {
        _net.notices.info(Text::plain(text));
        _net.notices.event_tip("ui.hud.server_notice", Text::plain(text), true, 7);
    }
    world_state_changed();
}

int64_t World::sellable_qty(Id item, int64_t at_hand) const {
    // Counts inventory, the plot's store and the vehicle's cargo. With 10, 5 and 3 of an item, 6
    // of them bought, 12 remain; at_hand 8 makes that 8. at_hand must not be negative, since clamp
    // needs its bounds in order.
    const int64_t own = _net.profile.inventory_qty(item) + item_qty(_net.property(_net.my_slot()).stored, item) +
        _net.vehicles.vehicle_cargo_qty(item);
    return std::clamp<int64_t>(own - item_qty(bought, item), 0, at_hand);
}

void World::reset() {
    bought.clear();
    force_hour = -1;
    restart_at = 0;
    // Blows left here would be dug into the next cave state and could be sent again by poll.
    _unheard.clear();
}

// --- Caves ---

const std::vector<int32_t>& World::get_cave_digs(std::string_view cave_id) const {
    // Static, because the function returns a reference and needs a list that outlives the call.
    static const std::vector<int32_t> NONE;
    const auto* digs = _cave_digs.find(Id{hash_text(cave_id)});
    return digs ? *digs : NONE;
}

// Each cell once, and only those that a hill has.
void World::dig_out(std::string_view cave_id, const std::vector<int32_t>& cells) {
    if (!Mines::hill(cave_id)) return;
    std::vector<int32_t>& digs = _cave_digs[Id::of(cave_id)];
    // Starts from the cells already dug, so repeats fall out: with 3 dug, the cells 3, 5, 5 and -1
    // add just 5.
    std::unordered_set<int32_t> dug(digs.begin(), digs.end());
    for (const int32_t cell : cells)
        if (cell >= 0 && cell < Mines::CELLS && dug.insert(cell).second) digs.push_back(cell);
}

// What a boulder looks like and where it stands everybody knows by its number: nobody else's word counts.
void World::set_broken(int anchor, bool broken) {
    // Erased first even when breaking, so that a number told twice is listed once.
    std::erase(_broken_boulders, anchor);
    if (broken && Mines::boulder(anchor)) _broken_boulders.push_back(anchor);
}

void World::cave_dig(std::string_view cave_id, const std::vector<int32_t>& cells, const Vec3& hit) {
    if (cells.empty() || !_net.is_online()) return;
    // Dug locally before the server answers, and without caves_changed, so the caller has to show
    // its own blow.
    dig_out(cave_id, cells);
    _unheard.push_back({Id::of(cave_id), cells, hit});
    _net.line.send(Ask::cave_dig, {std::string(cave_id), cells, hit});
}

// A blow that went down with the line is asked for once more, as soon as the server knows where the player stands.
void World::poll(double now_s) {
    if (_ask_again_s <= 0 || now_s < _ask_again_s || !_net.is_online()) return;
    // Cleared first, so the blows are repeated once and not at every poll. They stay in _unheard
    // until the server settles them.
    _ask_again_s = 0;
    for (const Blow& blow : _unheard) _net.line.send(Ask::cave_dig, {std::string(blow.cave.text()), blow.cells, blow.hit});
}

void World::cave_rock_chip(const Vec3& hit) {
    if (_net.is_online()) _net.line.send(Ask::cave_rock_chip, {hit});
}

void World::cave_rock_break(int anchor) {
    const Mines::Boulder* rock = Mines::boulder(anchor);
    if (!rock || !_net.is_online()) return;
    // Shown as broken at once but not kept for repeating, unlike a blow. The next cave_rocks_state
    // replaces the whole list and decides.
    set_broken(anchor, true);
    _net.line.send(Ask::cave_rock_break,
                   {Mines::YARD_ID.text, anchor, std::string(rock->model), rock->scale, rock->place.x, rock->place.y, rock->place.z});
}
