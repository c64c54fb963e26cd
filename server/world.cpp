/*
 * Keeps one town running for the lines that are opened on it. Opening a line adds a visitor to the
 * town's list, and what the line sends is answered for that visitor until closing takes it out
 * again. The caller drives time: advance finishes waiting work, moves the town on and then
 * settles, so that what happened is stored. Crash reports, the ranking and the rights of keepers
 * work on the same town, which the destructor settles a last time.
 */
#include "server/world.h"

#include "base/files.h"
#include "base/text.h"
#include "rules/achievements.h"
#include "rules/world_time.h"
#include "server/beginnings.h"
#include "server/keeper.h"
#include "server/life.h"
#include "server/presence.h"
#include "server/profile.h"
#include "server/requests.h"
#include "server/sign_in.h"
#include "server/social.h"

#include <algorithm>

// Badges are told in words. A program with windows has read the tables before.
static void read_texts() {
    // One known key stands for both tables: when it is there, nothing is read again. A table that
    // cannot be read counts as empty text and does not stop the opening.
    if (has_translation("achv.cat.granja")) return;
    for (const char* table : {"locale/achievements.csv", "locale/items.csv"})
        translations().add_csv(read_file(data_path(table)).value_or(""));
}

// A step that fails leaves a sentence in `error` and gives nullptr. The options are checked before
// the store is opened, and keepers are set only once the town has been read.
std::unique_ptr<GameServer> GameServer::open(const ServerOptions& options, std::string& error) {
    if (error = trouble_with(options.with); !error.empty()) return nullptr;
    read_texts();
    auto store = Store::open(options.folder, error);
    if (!store) return nullptr;
    auto town = std::make_unique<Town>(options, std::move(store));
    if (!town->wake()) {
        error = "the town in " + options.folder + " cannot be read";
        return nullptr;
    }
    if (error = set_keepers(*town, options.keepers); !error.empty()) return nullptr;
    // The constructor is private, so std::make_unique could not call it.
    return std::unique_ptr<GameServer>(new GameServer(std::move(town)));
}

// What waking and setting keepers changed is settled here, before any line can open.
GameServer::GameServer(std::unique_ptr<Town> town) : _town(std::move(town)) { _town->settle(); }
GameServer::~GameServer() {
    // Places are noted before the town settles, so that they are part of what is stored.
    for (const auto& visitor : _town->visitors)
        if (visitor->line) remember_place(*_town, *visitor);
    _town->settle();
    _town->write_copy();
}

// Whoever opens lines without end loses his own first, and never keeps a newcomer out.
void GameServer::make_room_for(const std::string& from) {
    constexpr int MOST_STRANGERS = 1000, MOST_OF_ONE_ADDRESS = 50;
    int all = 0, of_address = 0;
    Visitor *oldest = nullptr, *oldest_of_address = nullptr;
    for (const auto& visitor : _town->visitors) {
        // Signed-in visitors do not count, nor do those already told to leave, so marking one
        // frees its place at once.
        if (!visitor->line || visitor->account || visitor->leaving) continue;
        // New visitors are put at the end of the list, so the first one met has been here longest.
        if (!all++) oldest = visitor.get();
        if (visitor->from == from && !of_address++) oldest_of_address = visitor.get();
    }
    // The new line is not in the list yet: with 50 strangers from its address, the first of them
    // is marked and 50 remain with the newcomer. At most one visitor is marked for each new line.
    if (of_address >= MOST_OF_ONE_ADDRESS) oldest_of_address->leaving = true;
    else if (all >= MOST_STRANGERS) oldest->leaving = true;
}

void GameServer::open_line(ServerLine& line, const std::string& from) {
    if (!_town->options.only_here) make_room_for(from);
    auto visitor = std::make_unique<Visitor>();
    visitor->line = &line;
    visitor->from = from;
    visitor->came_at = _town->now();
    visitor->leaving = _town->restarting;
    _town->visitors.push_back(std::move(visitor));
}

void GameServer::take(ServerLine& line, std::string_view text) {
    for (const auto& visitor : _town->visitors) {
        if (visitor->line != &line) continue;
        visitor->spoke_at = _town->now();
        // A leaving visitor still has its time noted but gets no more answers.
        if (!visitor->leaving) all_requests().answer(*_town, *visitor, text);
        return;
    }
}

void GameServer::close_line(ServerLine& line) {
    auto& visitors = _town->visitors;
    const auto found = std::find_if(visitors.begin(), visitors.end(), [&](const auto& v) { return v->line == &line; });
    if (found == visitors.end()) return;
    leave_world(*_town, **found);
    // The account is fetched before the erase destroys the visitor. Friends are told after it,
    // when the list no longer holds this one.
    Account* me = (*found)->account;
    visitors.erase(found);
    if (!me) return;
    me->left_at = _town->now();
    _town->keep(*me);
    tell_friends(*_town, *me);
}

void GameServer::advance(double seconds) {
    finish_thinking(*_town);
    _town->pass(seconds);
    _stored = _town->settle();
}

GameServer::Report GameServer::keep_crash_report(std::string_view json, const std::string& from) {
    // A client that was without a network for long sends twenty at once.
    if (!_town->options.only_here && !_town->addresses[from].reports.allows(_town->now(), 20, 30)) return Report::later;
    Json report;
    if (!parse_json(json, report) || !report.is_object()) return Report::none;
    _town->keep_report("crash", std::string(json));
    // Settles at once instead of waiting for the next advance, because the caller must hear now
    // whether the report was stored.
    return _town->settle() ? Report::kept : Report::later;
}

std::string GameServer::leaderboard(bool by_play_time) const {
    constexpr size_t PLACES = 40;
    std::vector<const Account*> ranking;
    for (const auto& [user, account] : _town->accounts) ranking.push_back(account.get());
    std::sort(ranking.begin(), ranking.end(), [&](const Account* a, const Account* b) {
        const auto key = [&](const Account& who) { return by_play_time ? who.play_seconds : static_cast<double>(who.xp); };
        // Equal figures are ordered by user id, so the order is the same at each call: of users 7
        // and 3 with 500 xp each, 3 comes first.
        return key(*a) != key(*b) ? key(*a) > key(*b) : a->user_id < b->user_id;
    });
    if (ranking.size() > PLACES) ranking.resize(PLACES);
    AnswerPatch figures;
    add_server_figures(*_town, figures);
    figures.set(&Answer::registered, static_cast<int32_t>(_town->accounts.size()));  // all who are ranked, with a farm or without
    Json entries = Json::list();
    for (const Account* who : ranking) {
        Json& entry = entries.add(Json::object());
        // The entry is already in the list when the size is read, so the first one gets rank 1.
        entry.set("rank", entries.size());
        entry.set("username", who->username);
        entry.set("online", _town->visitor(who->user_id) != nullptr);
        entry.set("level", who->level);
        entry.set("xp", who->xp);
        entry.set("gold", who->gold);
        entry.set("play_seconds", static_cast<int64_t>(who->play_seconds));
        if (const auto* badge = AchievementCatalog::def_for(who->title_badge)) {
            entry.set("title_badge", std::string(who->title_badge.text()));
            entry.set("title_label", badge->title.fallback());
        }
    }
    Json table = record_json(record_type<Answer>(), &figures.value, &figures.seen);
    table.set("entries", std::move(entries));
    return table.str();
}

bool GameServer::restarts() const { return _town->restarting && _stored; }

bool GameServer::set_keeper(std::string_view username, bool on) {
    Account* who = _town->account_named(username);
    if (who) give_right(*_town, *who, on);
    return who != nullptr;
}

double GameServer::time() const { return _town->now(); }

bool GameServer::call_event(Id event) {
    const auto events = WorldTimeCatalog::events();
    // An empty id skips this search and goes straight to begin_event. An unknown one is turned
    // down here, and the event that goes on is left alone.
    if (event && std::none_of(events.begin(), events.end(), [&](const auto& row) { return row.event == event; })) return false;
    begin_event(*_town, event);
    return true;
}
