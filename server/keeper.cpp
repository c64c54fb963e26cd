#include "server/keeper.h"

#include "base/text.h"
#include "rules/progression.h"
#include "rules/world_time.h"
#include "server/life.h"
#include "server/presence.h"
#include "server/profile.h"
#include "server/requests.h"
#include "server/sign_in.h"
#include "server/spins.h"

#include <algorithm>

namespace {

constexpr int64_t MOST_GOLD = 999'999'999, MOST_XP = 50'000, MOST_SPINS = 9999;
constexpr int MOST_LEVEL = 100;

struct Order {
    Town& town;
    Visitor& me;
    std::vector<std::string> words;  // the first is the command

    std::string word(size_t at) const { return at < words.size() ? words[at] : ""; }
    Account* person(size_t at) const { return town.account_named(word(at)); }
    bool number(size_t at, int64_t low, int64_t high, int64_t& to) const {
        double value = 0;
        if (!parse_number(word(at), value) || value != static_cast<double>(static_cast<int64_t>(value))) return false;
        to = static_cast<int64_t>(value);
        return to >= low && to <= high;
    }
    void done(const std::string& what) const {
        AnswerPatch news = purse(*me.account);
        add_spins(town, *me.account, news);
        news.set(&Answer::msg, what);
        me.say(Say::admin_ok, news);
    }
};

// Whoever is given something sees it at once.
void show_all(Town& town, Account& who) {
    town.keep(who);
    if (Visitor* visitor = town.visitor(who.user_id)) visitor->say(Say::sync, profile(town, *visitor));
}

// "gold 50" is for oneself, "gold ana 50" for her.
bool person_and_amount(const Order& order, int64_t most, Account*& who, int64_t& amount) {
    who = order.words.size() > 2 ? order.person(1) : order.me.account;
    return who && order.number(order.words.size() > 2 ? 2 : 1, 1, most, amount);
}

Refused give_gold(const Order& order) {
    Account* who = nullptr;
    int64_t amount = 0;
    if (!person_and_amount(order, MOST_GOLD, who, amount)) return "uso: gold <cantidad> | gold <user> <cantidad>";
    who->gold = std::min(who->gold + amount, MOST_GOLD);
    show_all(order.town, *who);
    order.done(who->username + ": +" + std::to_string(amount) + " oro");
    return "";
}

Refused give_xp(const Order& order) {
    Account* who = nullptr;
    int64_t amount = 0;
    if (!person_and_amount(order, MOST_XP, who, amount)) return "uso: xp <cantidad> | xp <user> <cantidad>";
    who->xp += amount;
    who->level = std::max(who->level, ProgressionCatalog::level_from_xp(who->xp));
    show_all(order.town, *who);
    order.done(who->username + ": +" + std::to_string(amount) + " XP");
    return "";
}

Refused set_level(const Order& order) {
    Account* who = nullptr;
    int64_t level = 0;
    if (!person_and_amount(order, MOST_LEVEL, who, level)) return "uso: level <nivel> | level <user> <nivel>";
    who->level = static_cast<int32_t>(level);
    who->xp = ProgressionCatalog::xp_for_level(who->level);
    show_all(order.town, *who);
    order.done(who->username + ": nivel " + std::to_string(level));
    return "";
}

Refused set_spins(const Order& order) {
    int64_t spins = 0;
    if (!order.number(1, 0, MOST_SPINS, spins)) return "uso: spins <n> (0-9999)";
    order.me.account->spins = spins;
    order.town.keep(*order.me.account);
    order.done(std::to_string(spins) + " giros");
    return "";
}

Refused set_time(const Order& order) {
    const struct {
        const char* name;
        int hour;
    } names[] = {{"day", 11}, {"afternoon", 17}, {"night", 22}, {"clear", -1}};
    int64_t hour = -2;
    for (const auto& row : names)
        if (order.word(1) == row.name) hour = row.hour;
    if (hour == -2 && !order.number(1, 0, 23, hour)) return "uso: time <0-23|day|afternoon|night|clear>";
    order.town.held_hour = static_cast<int>(hour);
    tell_world(order.town);
    order.done(hour < 0 ? "reloj libre" : "hora " + std::to_string(hour));
    return "";
}

Refused set_event(const Order& order) {
    const std::string name = order.word(1);
    const auto events = WorldTimeCatalog::events();
    const auto known = std::find_if(events.begin(), events.end(), [&](const auto& row) { return row.event == Id::of(name); });
    if (name != "clear" && name != "auto" && known == events.end()) return "uso: event rain|clear|auto|list";
    order.town.calm = name == "clear";
    if (name != "auto") begin_event(order.town, known == events.end() ? Id() : Id::of(name));
    order.done(name);
    return "";
}

Refused list_people(const Order& order) {
    AdminPlayers list;
    for (const auto& visitor : order.town.visitors)
        if (visitor->account && visitor->line) list.players.push_back({visitor->account->username, visitor->account->user_id});
    for (const auto& [user, account] : order.town.accounts)  // or nobody could be forgiven
        if (is_banned(order.town, *account)) list.players.push_back({account->username, user});
    std::sort(list.players.begin(), list.players.end(), [](const AdminPlayer& a, const AdminPlayer& b) { return a.username < b.username; });
    order.me.say(Say::admin_players, list);
    return "";
}

void send_out(Town& town, const Account& who, const char* reason) {
    Visitor* visitor = town.visitor(who.user_id);
    if (!visitor || !visitor->line) return;
    visitor->say(Say::session_kicked, Kick{reason});
    sign_out(town, *visitor);
    visitor->leaving = true;
}

Refused kick(const Order& order) {
    Account* who = order.person(1);
    if (!who || who == order.me.account || who->is_admin) return "uso: kick <user>";
    send_out(order.town, *who, "kicked");
    order.done(who->username + ": fuera");
    return "";
}

Refused ban(const Order& order) {
    const struct {
        const char* name;
        double seconds;
    } spans[] = {{"1h", 3600}, {"1d", 86400}, {"7d", 7 * 86400}, {"perm", 1e11}};
    Account* who = order.person(1);
    const auto span = std::find_if(std::begin(spans), std::end(spans), [&](const auto& row) { return order.word(2) == row.name; });
    if (!who || span == std::end(spans) || who == order.me.account || who->is_admin) return "uso: ban <user> 1h|1d|7d|perm";
    who->banned_until = order.town.now() + span->seconds;
    order.town.keep(*who);
    send_out(order.town, *who, "banned");
    order.done(who->username + ": suspendido " + span->name);
    return "";
}

Refused unban(const Order& order) {
    Account* who = order.person(1);
    if (!who) return "uso: unban <user>";
    who->banned_until = 0;
    order.town.keep(*who);
    order.done(who->username + ": perdonado");
    return "";
}

Refused bring(const Order& order) {
    const Account* who = order.person(1);
    Visitor* visitor = who ? order.town.visitor(who->user_id) : nullptr;
    if (!visitor || !visitor->in_world() || !order.me.present) return "uso: bring <user>";
    const RemotePlayer& here = order.me.figure;
    visitor->say(Say::admin_tp, AdminTeleport{here.x + 1.5f, here.y, here.z, order.me.account->username});
    order.done(who->username);
    return "";
}

Refused go_to(const Order& order) {
    const Account* who = order.person(1);
    const Visitor* visitor = who ? order.town.visitor(who->user_id) : nullptr;
    if (!visitor || !visitor->present) return "uso: tp_to <user>";
    order.me.say(Say::admin_tp, AdminTeleport{visitor->figure.x + 1.5f, visitor->figure.y, visitor->figure.z, who->username});
    return "";
}

constexpr struct {
    const char* name;
    Refused (*run)(const Order&);
} ORDERS[] = {
    {"gold", &give_gold},      {"agold", &give_gold}, {"xp", &give_xp},  {"level", &set_level}, {"spins", &set_spins},
    {"time", &set_time},       {"event", &set_event}, {"kick", &kick},   {"ban", &ban},         {"unban", &unban},
    {"players", &list_people}, {"bring", &bring},     {"tp_to", &go_to},
};

// The account is looked at for every command, in that moment.
Refused obey(Town& town, Visitor& visitor, const AdminCommand& asked) {
    std::vector<std::string> words;
    std::string word;
    for (const char sign : asked.command.substr(0, 200) + " ") {
        if (sign != ' ') word += sign;
        else if (!word.empty()) words.push_back(std::exchange(word, ""));
    }
    if (!words.empty() && words[0].starts_with('/')) words[0].erase(0, 1);
    if (!words.empty() && words[0] == "admin") words.erase(words.begin());
    const auto known = words.empty()
        ? std::end(ORDERS)
        : std::find_if(std::begin(ORDERS), std::end(ORDERS), [&](const auto& row) { return words[0] == row.name; });
    const Refused why = !visitor.account->is_admin ? Refused("sin permisos de admin")
        : known == std::end(ORDERS)                ? Refused("comando desconocido")
                                                   : known->run({town, visitor, std::move(words)});
    if (why) visitor.say(Say::admin_err, Refusal{why.text});
    return "";
}

}  // namespace

std::string set_keepers(Town& town, std::string_view names) {
    if (names.empty()) return "";
    std::vector<Account*> keepers;
    for (size_t at = 0; at <= names.size();) {
        const size_t end = std::min(names.find(',', at), names.size());
        const std::string name(trimmed(names.substr(at, end - at)));
        Account* account = town.account_named(name);
        if (!account) return "nobody is called " + name;
        keepers.push_back(account);
        at = end + 1;
    }
    for (const auto& [user, account] : town.accounts) {
        const bool keeps = std::find(keepers.begin(), keepers.end(), account.get()) != keepers.end();
        if (account->is_admin == keeps) continue;
        account->is_admin = keeps;
        account->admin_at_home = false;
        town.keep(*account);
    }
    return "";
}

bool is_banned(const Town& town, const Account& who) { return who.banned_until > town.now(); }

void add_keeper(Requests& requests) { requests.on(Ask::admin_cmd, &obey); }
