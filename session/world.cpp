#include "session/world.h"

#include "base/time.h"
#include "session/game_net.h"
#include "session/line.h"
#include "session/notices.h"
#include "session/plots.h"
#include "session/profile.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

namespace {

// Rocks are described by other players' clients: only these models are ever built from them.
constexpr std::string_view ROCK_MODELS[] = {"assets/models/nature/Rock_02.glb", "assets/models/nature/Rock_03.glb",
                                            "assets/models/nature/Rock_04.glb", "assets/On_build/decoration/vegetation/BigRock_01.glb",
                                            "assets/On_build/decoration/vegetation/BigRock_03.glb"};
constexpr float SMALLEST_ROCK = 0.35f, LARGEST_ROCK = 1;
constexpr int OFFLINE_STONE = 2;
constexpr size_t MOST_DUG = 200000;  // cells of one cave

DeadRock checked(DeadRock rock) {
    if (std::find(std::begin(ROCK_MODELS), std::end(ROCK_MODELS), rock.rock_path) == std::end(ROCK_MODELS)) rock.rock_path.clear();
    rock.rock_scale = clamp(rock.rock_scale, SMALLEST_ROCK, LARGEST_ROCK);
    return rock;
}

}  // namespace

void World::start() {
    Line& line = _net.line;
    line.on(Say::world_state, [this](const AnswerPatch& news) {
        sync_clock(news.value.server_time);
        apply_state(news);
    });
    line.on(Say::market_stock, [this](const AnswerPatch& news) { apply_market(news); });
    line.on(Say::announce, [this](const Patch<Announcement>& news) { on_announce(news); });
    line.on(Say::power_bill_notice, [this](const Patch<PowerBill>& news) { _net.notices.for_power_bill(news.value); });

    line.on(Say::cave_digs_state, [this](Patch<CaveDigsState>& news) {
        for (auto& [id, cells] : news.value.cave_digs) {
            const std::string cave_id(id.text());
            if (cave_id.empty()) continue;
            cave(cave_id).digs = cells;
            cave_dug(cave_id, cells);
        }
    });
    line.on(Say::cave_dig, [this](const Patch<CaveDug>& news) {
        if (news.value.cave_id.empty() || news.value.dig_cells.empty()) return;
        merge_digs(cave(news.value.cave_id), news.value.dig_cells);
        cave_dug(news.value.cave_id, news.value.dig_cells);
    });
    line.on(Say::cave_rocks_state, [this](const Patch<CaveRocksState>& news) {
        for (auto& [id, cave] : _caves) cave.dead_rocks.clear();
        for (const DeadRock& rock : news.value.cave_rocks) break_rock(rock);
    });
    line.on(Say::cave_rock_break, [this](const Patch<DeadRock>& news) { break_rock(news.value); });
    line.on(Say::cave_rock_respawn, [this](const Patch<DeadRock>& news) {
        const DeadRock rock = checked(news.value);
        if (rock.cave_id.empty() || rock.rock_anchor < 0 || rock.rock_path.empty()) return;
        std::erase_if(cave(rock.cave_id).dead_rocks, [&](const DeadRock& dead) { return dead.rock_anchor == rock.rock_anchor; });
        cave_rock_respawned(rock);
    });
}

// --- The server's clock ---

void World::sync_clock(double server_time) {
    if (server_time <= 0) return;
    double target = server_time;
    if (server_time_known()) {
        // Small differences are the line's; following them slowly keeps countdowns smooth.
        const double predicted = get_server_time();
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
    if (news.has(&Answer::restart_at)) restart_at = news.value.restart_at.value_or(0);
    news.take(&Answer::force_hour, force_hour);
    world_state_changed();
    const bool changed = world_event != event_before;
    const bool prolonged = !changed && world_event && event_ends_at != end_before;
    if (!changed && !prolonged) return;
    _net.plots.mail_may_have_changed();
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

void World::reset() {
    force_hour = -1;
    restart_at = 0;
}

// --- Caves ---

World::Cave& World::cave(const std::string& cave_id) { return _caves[Id::of(cave_id)]; }

const std::vector<int32_t>& World::get_cave_digs(const std::string& cave_id) const {
    static const std::vector<int32_t> NONE;
    const Cave* cave = _caves.find(Id{hash_text(cave_id)});
    return cave ? cave->digs : NONE;
}

const std::vector<DeadRock>& World::get_cave_dead_rocks(const std::string& cave_id) const {
    static const std::vector<DeadRock> NONE;
    const Cave* cave = _caves.find(Id{hash_text(cave_id)});
    return cave ? cave->dead_rocks : NONE;
}

void World::merge_digs(Cave& cave, const std::vector<int32_t>& cells) {
    std::unordered_set<int32_t> dug(cave.digs.begin(), cave.digs.end());
    for (const int32_t cell : cells)
        if (cave.digs.size() < MOST_DUG && dug.insert(cell).second) cave.digs.push_back(cell);
}

void World::mark_dead(Cave& cave, const DeadRock& rock) {
    const auto same = [&](const DeadRock& dead) { return dead.rock_anchor == rock.rock_anchor; };
    if (std::none_of(cave.dead_rocks.begin(), cave.dead_rocks.end(), same)) cave.dead_rocks.push_back(rock);
}

void World::break_rock(const DeadRock& told) {
    if (told.cave_id.empty() || told.rock_anchor < 0) return;
    const DeadRock rock = checked(told);
    mark_dead(cave(rock.cave_id), rock);
    cave_rock_broke(rock);
}

void World::cave_dig(const std::string& cave_id, const std::vector<int32_t>& cells, const Vec3& hit) {
    if (cave_id.empty() || cells.empty()) return;
    merge_digs(cave(cave_id), cells);
    if (_net.is_online()) _net.line.send(Ask::cave_dig, {cave_id, cells, hit});
}

void World::cave_rock_chip(const Vec3& hit) {
    if (_net.is_online()) {
        _net.line.send(Ask::cave_rock_chip, {hit});
        return;
    }
    _net.profile.grant_offline(id("item_stone"), OFFLINE_STONE);
    _net.notices.success({"ui.toast.mine_ok", {OFFLINE_STONE}});
    AnswerPatch answer;
    answer.set(&Answer::item_id, id("item_stone"));
    answer.set(&Answer::qty, int64_t(OFFLINE_STONE));
    answer.set(&Answer::msg, std::string("inventory"));
    _net.action_ok(Say::cave_mine_ok, answer);
}

void World::cave_rock_break(const std::string& cave_id, int anchor, const std::string& path, float scale, const Vec3& pos) {
    if (cave_id.empty() || anchor < 0 || path.empty()) return;
    mark_dead(cave(cave_id), {cave_id, anchor, path, scale});
    if (_net.is_online()) _net.line.send(Ask::cave_rock_break, {cave_id, anchor, path, scale, pos.x, pos.y, pos.z});
}
