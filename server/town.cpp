/*
 * Holds the town in memory and moves it to and from the store. wake comes first: it loads the
 * records and sets the clock that pass then turns. Changes in between do not touch the store; they
 * mark a number or key in a set. settle writes what is marked, commits, and lets the outboxes go
 * after that, so nobody hears of something the disk does not have. The name and mail indexes are
 * not stored but built from the accounts.
 */
#include "server/town.h"

#include "base/log.h"
#include "base/text.h"
#include "base/time.h"
#include "server/barter.h"
#include "server/life.h"
#include "server/market_memory.h"
#include "server/names.h"
#include "server/people.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double SESSION_DAYS = 30;
constexpr double LONGEST_STOP_S = 24 * 3600;  // so far the computer's clock, right or wrong, moves the town on between two runs
constexpr double COPY_EVERY_S = 3600;

}  // namespace

Town::Town(const ServerOptions& o, std::unique_ptr<Store> store)
    : options(o), barters(std::make_unique<Barters>()), _store(std::move(store)) {
    // Milliseconds, so that two starts within one second still get different seeds.
    chance.set_seed(static_cast<uint64_t>(unix_time() * 1000));
}

Town::~Town() = default;

bool Town::wake() {
    if (!load()) return false;
    const double by_clock = unix_time() + record.ahead_s;
    // Stored time 1,000,000 and a clock at 1,200,000 give 1,086,400, one day on; a clock at
    // 900,000 gives 1,000,000, so the town never goes back behind what it stored. A time of 0
    // means that none was stored, and the clock is taken as it is.
    _now = record.time > 0 ? std::clamp(by_clock, record.time, record.time + LONGEST_STOP_S) : by_clock;
    _next_second = _now + 1;
    _copy_due = _now + COPY_EVERY_S;
    // A seed of 0 marks a town that was never founded. That is why an option of 0 or less becomes
    // 1: otherwise the next start would found the town again over what is there.
    const bool founded = record.world_seed != 0;
    if (!founded) {
        record.world_seed = options.seed > 0 ? options.seed : 1;
        found_town(*this);
    }
    wake_town(*this);
    return true;
}

// Where the disk damaged a record, the copy has it as it was.
template <class Record> bool Town::read_kept(std::string_view kind, const std::string& key, const std::string& text, Record& to) {
    if (read_own_json(text, to)) return true;
    log_error("[server] the record %.*s/%s cannot be read", static_cast<int>(kind.size()), kind.data(), key.c_str());
    // Begins from the defaults again, so that nothing from the failed attempt mixes with what the
    // copy says.
    to = {};
    if (!read_own_json(_store->copied(kind, key), to)) return false;
    log_warning("[server] it goes on as the copy has it");
    return true;
}

// False when the store could not hand over all records of some kind. A single record that cannot
// be understood does not count: it is taken from the copy, replaced or left out. The &= does not
// stop at the first failure, so the other kinds are still read.
bool Town::load() {
    // Has to come before accounts and plots: they raise the counters in this record, and reading
    // it later would set those back.
    bool whole = _store->each("town", [&](const std::string& key, const std::string& text) {
        if (!read_kept("town", key, text, record)) log_error("[server] the town's own record begins anew");
    });
    whole &= _store->each("account", [&](const std::string& key, const std::string& text) {
        // Nobody new gets the number of an account that is there, whatever else is damaged.
        record.last_user_id = std::max<int64_t>(record.last_user_id, std::atoll(key.c_str()));
        auto account = std::make_unique<Account>();
        if (!read_kept("account", key, text, *account) || account->user_id <= 0) return;
        // Worked out anew at each start, so these rights do not follow the data to a server that
        // is open to others.
        if (account->admin_at_home) account->is_admin = options.only_here;
        remember_name(*account);
        accounts[account->user_id] = std::move(account);
    });
    whole &= _reports.load(*_store);
    whole &= _store->each("password", [&](const std::string& key, const std::string& text) { _passwords[std::atoll(key.c_str())] = text; });
    // An unreadable session is dropped without asking the copy; session_user then answers 0 for
    // its key.
    whole &= _store->each("session", [&](const std::string& key, const std::string& text) {
        Session session;
        if (read_json(text, session)) _sessions[key] = session;
    });
    whole &= _store->each("digs", [&](const std::string& key, const std::string& text) {
        CaveDug dug;
        read_kept("digs", key, text, dug);
        digs[Id::of(key)] = std::move(dug.dig_cells);
    });
    // Also numbers the plots that have no stored record, since keep and write_copy go by slot_id.
    for (int slot = 0; slot < MC::SLOT_COUNT; ++slot) plots[slot].record.slot_id = slot;
    whole &= _store->each("plot", [&](const std::string& key, const std::string& text) {
        const int slot = std::atoi(key.c_str());
        Plot* there = plot(slot);
        if (!there) return;
        // Nobody builds over what may still be mended.
        if (!read_kept("plot", key, text, there->record)) there->record = {.state = SlotState::blocked};
        there->record.slot_id = slot;
        // The counter never stays below a number in use: if the town's record says 40 and a
        // building has 57, it becomes 57. This holds even when the town's own record was lost.
        for (const Building& building : there->record.buildings)
            record.last_place_uid = std::max(record.last_place_uid, building.place_uid);
        for (const Implement& implement : there->record.implements)
            record.last_place_uid = std::max(record.last_place_uid, implement.place_uid);
    });
    return whole;
}

Account* Town::account(int64_t user_id) {
    const auto found = accounts.find(user_id);
    return found == accounts.end() ? nullptr : found->second.get();
}

// The exact spelling goes first, so two older names that differ in an accent only each find their
// own account. Any other spelling falls back to the plain name, which leads to whichever of them
// was remembered first.
Account* Town::account_named(std::string_view username) {
    if (const auto found = _by_name.find(lower_case(username)); found != _by_name.end()) return account(found->second);
    const auto found = _by_plain_name.find(plain_name(username));
    return found == _by_plain_name.end() ? nullptr : account(found->second);
}

Account* Town::account_with_email(std::string_view email) {
    const auto found = _by_email.find(lower_case(email));
    return found == _by_email.end() ? nullptr : account(found->second);
}

void Town::remember_name(const Account& account) {
    _by_name[lower_case(account.username)] = account.user_id;
    // emplace leaves an existing entry alone, so a later account cannot take over the plain name
    // of an earlier one. The other two indexes overwrite.
    _by_plain_name.emplace(plain_name(account.username), account.user_id);
    if (!account.email.empty()) _by_email[lower_case(account.email)] = account.user_id;
}

Account& Town::add_account(const std::string& username, const std::string& email) {
    auto account = std::make_unique<Account>();
    // Counts up before use, so numbers begin at 1 and 0 stays free for "nobody", as in
    // session_user.
    account->user_id = ++record.last_user_id;
    account->username = username;
    account->email = email;
    remember_name(*account);
    Account& added = *account;
    accounts[added.user_id] = std::move(account);
    keep(added);
    // The counter lives in the town's record. Without this a restart could miss the number just
    // given.
    keep_town();
    return added;
}

void Town::remove_account(int64_t user_id) {
    end_sessions_of(user_id);
    for (auto* names : {&_by_name, &_by_plain_name, &_by_email})
        std::erase_if(*names, [user_id](const auto& entry) { return entry.second == user_id; });
    // The marks go too: store_changes removes first and writes afterwards, so a mark left on the
    // password would put an entry for this user back into the store.
    _passwords.erase(user_id);
    _changed_accounts.erase(user_id);
    _changed_passwords.erase(user_id);
    _removed_accounts.insert(user_id);
    accounts.erase(user_id);
    for (const auto& [user, account] : accounts) remember_name(*account);  // an older name may have stood behind his
}

void Town::set_password(const Account& account, std::string hash) {
    _passwords[account.user_id] = std::move(hash);
    _changed_passwords.insert(account.user_id);
}

// An account without a password gets an empty entry here, so that there is something to refer to.
const std::string& Town::password(const Account& account) { return _passwords[account.user_id]; }

void Town::keep_session(const std::string& key, int64_t user_id) {
    _sessions[key] = {user_id, _now};
    _changed_sessions.insert(key);
}

int64_t Town::session_user(const std::string& key) {
    const auto found = _sessions.find(key);
    if (found == _sessions.end()) return 0;
    // 30 days are 2,592,000 seconds. Looking a session up does not renew it; keep_session does.
    // One that has run out is ended here, when somebody asks for it.
    if (_now - found->second.used_at < SESSION_DAYS * 86400) return found->second.user_id;
    end_session(key);
    return 0;
}

void Town::end_session(const std::string& key) {
    // The key is marked although the session is gone: store_changes finds no session under it and
    // removes it from the store.
    if (_sessions.erase(key)) _changed_sessions.insert(key);
}

void Town::end_sessions_of(int64_t user_id) {
    // Keys are gathered first, because end_session erases from the map this loop walks through.
    std::vector<std::string> keys;
    for (const auto& [key, session] : _sessions)
        if (session.user_id == user_id) keys.push_back(key);
    for (const std::string& key : keys) end_session(key);
}

void Town::keep(Plot& plot) {
    ++plot.record.revision;
    _changed_plots.insert(plot.record.slot_id);
}

void Town::keep_report(std::string_view kind, std::string text) { _reports.add(kind, _now, std::move(text)); }

Visitor* Town::visitor(int64_t user_id) {
    for (const auto& visitor : visitors)
        if (visitor->account && visitor->account->user_id == user_id) return visitor.get();
    return nullptr;
}

Plot* Town::own_plot(const Account& who) {
    for (Plot& plot : plots)
        if (plot.owned_by(who)) return &plot;
    return nullptr;
}

Plot* Town::active_plot(const Account& who, int slot_id) {
    Plot* there = plot(slot_id);
    return there && there->owned_by(who) ? there : nullptr;
}

void Town::tell_all(std::string text, const Visitor* but, bool fleeting) {
    // One text shared by all outboxes, instead of a copy for each visitor.
    const auto shared = std::make_shared<const std::string>(std::move(text));
    for (const auto& visitor : visitors)
        if (visitor->account && visitor.get() != but) visitor->hear(shared, fleeting);
}

void Town::pass(double seconds) {
    // Written this way round, it turns away NaN as well as zero and negative steps.
    if (!(seconds > 0)) return;
    _now += seconds;
    live_moment(*this, seconds);
    if (_now < _next_second) return;
    // Hands over the time since the last such call, not always one second. Last call at 100, so
    // next at 101; if it is now 103.5, live_second gets 3.5 and the next is due at 104.5.
    live_second(*this, std::max(1.0, _now - _next_second + 1));
    _next_second = _now + 1;
}

void Town::store_changes() {
    const double ahead = _now - unix_time();
    // Small drift is ignored; otherwise the town's record would be written at almost every settle.
    // The time set below does not mark the record by itself.
    if (std::abs(ahead - record.ahead_s) > 5) {
        record.ahead_s = ahead;
        _town_changed = true;
    }
    record.time = _now;
    if (_town_changed) _store->put("town", "", write_json(record));
    for (int64_t user : _removed_accounts)
        for (const char* kind : {"account", "password"}) _store->remove(kind, std::to_string(user));
    for (int64_t user : _changed_accounts)
        if (Account* account = this->account(user)) {
            forget_used_up(*this, *account);
            _store->put("account", std::to_string(user), write_json(*account));
        }
    for (int64_t user : _changed_passwords) _store->put("password", std::to_string(user), _passwords[user]);
    for (const std::string& key : _changed_sessions) {
        const auto session = _sessions.find(key);
        if (session == _sessions.end()) _store->remove("session", key);
        else _store->put("session", key, write_json(session->second));
    }
    for (const std::string& cave : _changed_digs) _store->put("digs", cave, write_json(CaveDug{cave, digs[Id::of(cave)]}));
    for (int slot : _changed_plots) _store->put("plot", std::to_string(slot), write_json(plots[slot].record));
    _reports.store_changes(*_store);
}

void Town::write_copy() {
    // Set before the attempt, so a copy that fails is tried again in an hour and not at every
    // settle.
    _copy_due = _now + COPY_EVERY_S;
    // Everything goes in, not just what changed, because the new copy replaces the old one whole.
    _store->write_copy([&](Store& copy) {
        copy.put("town", "", write_json(record));
        for (const auto& [user, account] : accounts) copy.put("account", std::to_string(user), write_json(*account));
        for (const auto& [user, hash] : _passwords) copy.put("password", std::to_string(user), hash);
        for (const auto& [key, session] : _sessions) copy.put("session", key, write_json(session));
        for (const auto& [cave, cells] : digs) copy.put("digs", cave.text(), write_json(CaveDug{std::string(cave.text()), cells}));
        for (const Plot& plot : plots) copy.put("plot", std::to_string(plot.record.slot_id), write_json(plot.record));
    });
}

bool Town::settle() {
    store_changes();
    // After a refusal the marks and outboxes stay as they are. The next settle puts everything
    // again, with the values of that moment, and the answers wait until then.
    if (!_store->commit()) return false;
    _town_changed = false;
    _changed_accounts.clear();
    _changed_passwords.clear();
    _removed_accounts.clear();
    _changed_sessions.clear();
    _changed_plots.clear();
    _changed_digs.clear();
    _reports.stored();
    for (const auto& visitor : visitors) {
        if (!visitor->line) continue;
        for (const News& news : visitor->outbox) {
            // Dropped rather than queued, so a slow line does not fall further behind; missed
            // records that this visitor lacks something.
            if (news.fleeting && visitor->line->behind()) visitor->missed = true;
            else visitor->line->send(news.text);
        }
        visitor->outbox.clear();
        // After the sending, so that the last words, such as the reason for leaving, are handed to
        // the line first.
        if (visitor->leaving) visitor->line->close();
    }
    // Comes last, so no answer waits for the copy.
    if (_now >= _copy_due) write_copy();
    return true;
}
