// The town as all parts of the server see it: who is here, what belongs to whom, and the clock. Parts change records
// freely and call `keep` on what they changed; the next `settle` stores it and lets the answers out.
#pragma once

#include "base/jobs.h"
#include "base/random.h"
#include "records/messages/news.h"
#include "rules/economy.h"
#include "rules/map.h"
#include "server/account.h"
#include "server/limits.h"
#include "server/reports.h"
#include "server/store.h"
#include "server/world.h"

#include <array>
#include <optional>
#include <set>
#include <unordered_map>
#include <vector>

// What somebody is to hear. The fleeting is soon outdated: a line that is behind does without.
struct News {
    std::shared_ptr<const std::string> text;
    bool fleeting;
};

// One line into the town and who speaks on it.
struct Visitor {
    ServerLine* line = nullptr;  // nullptr: a simulated player
    std::string from;
    Account* account = nullptr;  // nullptr: not signed in
    std::string session;         // the key of the session's token
    bool spectating = false;     // online, but not in the world
    bool present = false;        // in the world, and has said where
    RemotePlayer figure;         // as others see it
    std::string platform = "desktop";
    std::optional<Building> taken_up;  // the last one taken from a plot: it may be set down again

    std::vector<News> outbox;
    bool leaving = false;  // the line closes once the outbox is out

    double came_at = 0, spoke_at = 0;  // spoke: 0 as long as nothing was said
    Pace moves, words, voice;          // how much of each still goes out to others
    Pace chips;                        // of boulders
    bool untold = false;               // the figure has changed since others heard of it
    bool missed = false;               // where others are
    double mechanic_at = 0;            // when the one who was called is done; 0: none
    int64_t refuelled_for = 0;         // gold, since the pump began
    double pump_runs_until = 0;        // unless the next part of the bill comes
    JobPtr thinking;                   // about the visitor's password
    Callback<std::string()> then;      // what follows; gives why it was refused, or ""

    template <class Record> void say(const Op<Record>& op, const Record& news) {
        if (line) hear(std::make_shared<std::string>(message_text(op, news)));
    }
    template <class Record> void say(const Op<Record>& op, const Patch<Record>& news) {
        if (line) hear(std::make_shared<std::string>(message_text(op, news)));
    }
    void hear(std::shared_ptr<const std::string> text, bool fleeting = false) {
        if (line) outbox.push_back({std::move(text), fleeting});
    }
    bool in_world() const { return account && !spectating; }
};

// A sign-in through the community's page. Its token is known to the game alone, its code stands in the page's address.
struct CommunityVisit {
    enum class Answer : uint8_t { none, agreed, refused };
    std::string token_key, code;
    double until = 0;
    Answer answer = Answer::none;
    std::string name;
};

struct Plot {
    Property record;
    double due = 0;  // when something on it next changes by itself
    bool owned_by(const Account& who) const { return record.owner_id == who.user_id && record.state == SlotState::owned_active; }
};

// Of the mines' yard.
struct BrokenBoulder {
    int anchor;
    double back_at;
};

// What the market held once, and until when its prices of then are still paid.
struct PastMarket {
    MarketStock stock;
    Id event;
    double until;
};

struct Barters;
struct People;

class Town {
public:
    Town(const ServerOptions& options, std::unique_ptr<Store> store);
    ~Town();
    bool wake();  // goes on as it was stored, or begins; false: the store cannot be read

    const ServerOptions options;
    TownRecord record;
    std::array<Plot, MC::SLOT_COUNT> plots;
    std::unordered_map<int64_t, std::unique_ptr<Account>> accounts;
    std::vector<std::unique_ptr<Visitor>> visitors;
    std::unique_ptr<Barters> barters;
    std::unique_ptr<People> people;  // those who play by themselves
    bool untold_vehicles = false;    // some came, went or were left elsewhere
    int held_hour = -1;              // what everybody sees, if somebody holds the clock; the true time goes on
    bool calm = false;               // no events come
    double restart_at = 0;           // when the server begins anew; 0: nobody plans it
    bool restarting = false;         // everybody was sent out for it
    bool untold_pets = false, untold_market = false;
    std::vector<PastMarket> past_markets;             // of the last minute
    std::unordered_map<int64_t, double> lonely_pets;  // by their owners: since when whom they follow is away
    Dictionary<std::vector<int32_t>> digs;            // what players dug out of each hill, see rules/mines.h
    std::vector<BrokenBoulder> broken_boulders;       // whole again whenever the town wakes
    Random chance;                                    // for what need not be the same twice
    struct Address {
        Pace wrong_passwords, registrations, reports;
    };
    std::vector<CommunityVisit> community;
    std::unordered_map<std::string, Address> addresses;  // from where somebody came of late

    double now() const { return _now; }  // unix seconds
    int64_t now_s() const { return static_cast<int64_t>(_now); }

    // Accounts. Names are the same whatever their accents and capital letters.
    Account* account(int64_t user_id);
    Account* account_named(std::string_view username);
    Account* account_with_email(std::string_view email);
    Account& add_account(const std::string& username, const std::string& email);
    void remove_account(int64_t user_id);  // nobody may be signed in as it
    void set_password(const Account& account, std::string hash);
    const std::string& password(const Account& account);

    // Sessions, by the key of their token. They end after a month of silence.
    void keep_session(const std::string& key, int64_t user_id);
    int64_t session_user(const std::string& key);  // 0: no such session
    void end_session(const std::string& key);
    void end_sessions_of(int64_t user_id);

    void keep(const Account& account) { _changed_accounts.insert(account.user_id); }
    // A plot's content changed: it gets a new revision.
    void keep(Plot& plot);
    void keep_town() { _town_changed = true; }
    void keep_digs(std::string_view cave) { _changed_digs.emplace(cave); }
    void keep_report(std::string_view kind, std::string text);

    // People
    Visitor* visitor(int64_t user_id);                   // nullptr: not online
    Plot* own_plot(const Account& who);                  // nullptr: has none
    Plot* active_plot(const Account& who, int slot_id);  // nullptr unless it is theirs
    Plot* plot(int slot_id) { return slot_id >= 0 && slot_id < MC::SLOT_COUNT ? &plots[slot_id] : nullptr; }
    // To everybody signed in but one.
    void tell_all(std::string text, const Visitor* but = nullptr, bool fleeting = false);
    template <class Record> void tell_all(const Op<Record>& op, const Patch<Record>& news, const Visitor* but = nullptr) {
        tell_all(message_text(op, news), but);
    }

    void pass(double seconds);  // turns the clock and all that runs by it
    bool settle();              // stores, then lets the answers out; false: the disk refused, they wait
    void write_copy();          // of all that must not be lost, beside the town's file

private:
    bool load();
    void remember_name(const Account& account);
    template <class Record> bool read_kept(std::string_view kind, const std::string& key, const std::string& text, Record& to);
    void store_changes();

    std::unique_ptr<Store> _store;
    double _now = 0, _next_second = 0, _copy_due = 0;
    std::unordered_map<std::string, int64_t> _by_name, _by_plain_name, _by_email;  // older names may differ in an accent only
    std::unordered_map<int64_t, std::string> _passwords;
    std::unordered_map<std::string, Session> _sessions;

    std::set<int64_t> _changed_accounts, _changed_passwords, _removed_accounts;
    std::set<int> _changed_plots;
    std::set<std::string> _changed_sessions;
    std::set<std::string> _changed_digs;
    Reports _reports;
    bool _town_changed = false;
};
