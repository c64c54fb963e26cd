/*
 * Turns a line typed by an admin into a call and answers him. obey cuts and cleans the line, run
 * checks the right and splits it into an Order, and order_of finds the handler in three tables. A
 * handler returns an empty text when it has done its work, mostly after Order::done, or else a
 * usage line that obey sends back as an error. add_own_gold is a request of its own beside that
 * path and checks the right itself. set_keepers and give_right decide who holds it.
 */
#include "server/keeper.h"

#include "base/text.h"
#include "rules/progression.h"
#include "rules/world_time.h"
#include "server/life.h"
#include "server/presence.h"
#include "server/profile.h"
#include "server/spins.h"

#include <algorithm>

namespace {

// MOST_GOLD limits both a single gift and the purse as a whole.
constexpr int64_t MOST_GOLD = 999'999'999, MOST_XP = 50'000, MOST_SPINS = 9999;
constexpr int MOST_LEVEL = 100;
constexpr size_t LONGEST_ORDER = 400;

// Whoever is given something sees it at once.
void show_all(Town& town, Account& who) {
    town.keep(who);
    if (Visitor* visitor = town.visitor(who.user_id)) visitor->say(Say::sync, profile(town, *visitor));
}

// "gold 50" is for oneself, "gold ana 50" for her.
bool person_and_amount(const Order& order, int64_t most, Account*& who, int64_t& amount) {
    // The number of words decides, not their look: with three or more, the second is read as a
    // name even if it is a number. An unknown name fails like a bad amount, and amounts start at
    // 1.
    who = order.words.size() > 2 ? order.person(1) : order.me.account;
    return who && order.number(order.words.size() > 2 ? 2 : 1, 1, most, amount);
}

// What fits into the purse.
int64_t add_gold(Account& who, int64_t amount) {
    // The amount must not be negative, as clamp needs its bounds in order. A purse of 999,999,950
    // given 100 takes 49; one that is already full takes 0.
    const int64_t fits = std::clamp<int64_t>(MOST_GOLD - who.gold, 0, amount);
    who.gold += fits;
    return fits;
}

Refused give_gold(const Order& order) {
    Account* who = nullptr;
    int64_t amount = 0;
    if (!person_and_amount(order, MOST_GOLD, who, amount)) return "uso: gold <cantidad> | gold <user> <cantidad>";
    // From here on it is what really went in, so that the answer does not promise more.
    amount = add_gold(*who, amount);
    show_all(order.town, *who);
    order.done(who->username + ": +" + std::to_string(amount) + " oro");
    return "";
}

Refused give_xp(const Order& order) {
    Account* who = nullptr;
    int64_t amount = 0;
    if (!person_and_amount(order, MOST_XP, who, amount)) return "uso: xp <cantidad> | xp <user> <cantidad>";
    who->xp += amount;
    // A gift of XP must not lower a level that stands above what the XP alone would give.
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
    // The XP is set to match, down as well as up; otherwise the next gift of XP would reckon from
    // the old sum.
    who->xp = ProgressionCatalog::xp_for_level(who->level);
    show_all(order.town, *who);
    order.done(who->username + ": nivel " + std::to_string(level));
    return "";
}

Refused set_spins(const Order& order) {
    int64_t spins = 0;
    // Sets the count rather than adding to it, so 0 is allowed. No sync is needed, as done sends
    // the spins along.
    if (!order.number(1, 0, MOST_SPINS, spins)) return "uso: spins <n> (0-9999)";
    order.me.account->spins = spins;
    order.town.keep(*order.me.account);
    order.done(order.me.account->username + ": " + std::to_string(spins) + " giros");
    return "";
}

Refused set_time(const Order& order) {
    const struct {
        const char* name;
        int hour;
    } names[] = {{"day", 11}, {"afternoon", 17}, {"night", 22}, {"clear", -1}};
    // -2 means that no name matched, and -1 is already taken by "clear". Neither can be typed as a
    // number, since those start at 0.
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
    if (name == "list") {
        std::string all;
        for (const auto& row : events) all += (all.empty() ? "" : ", ") + std::string(Id(row.event).text());
        order.done(all);
        return "";
    }
    const auto known = std::find_if(events.begin(), events.end(), [&](const auto& row) { return row.event == Id::of(name); });
    if (name != "clear" && name != "auto" && known == events.end()) return "uso: event rain|clear|auto|list";
    // "clear" forbids events and begins an empty one in place of the current; a named event lifts
    // the ban and begins; "auto" only lifts it and leaves what is running alone.
    order.town.calm = name == "clear";
    if (name != "auto") begin_event(order.town, known == events.end() ? Id() : Id::of(name));
    order.done(name == "clear" ? "sin eventos" : name == "auto" ? "eventos libres" : "evento: " + name);
    return "";
}

Refused who_am_i(const Order& order) {
    const Account& me = *order.me.account;
    order.done(me.username + " · #" + std::to_string(me.user_id) + " · admin");
    return "";
}

// Declared ahead because the table names it and it reads the table in turn.
Refused help(const Order& order);

constexpr KnownOrder ORDERS[] = {
    {"gold", &give_gold}, {"agold", &give_gold}, {"xp", &give_xp},      {"level", &set_level}, {"spins", &set_spins},
    {"time", &set_time},  {"event", &set_event}, {"whoami", &who_am_i}, {"ahelp", &help},
};

const KnownOrder* order_of(std::string_view name) {
    // The first match wins, so a name in this file's table hides the same name in the others.
    for (const auto& orders : {std::span<const KnownOrder>(ORDERS), orders_about_people(), orders_about_restarts()})
        for (const KnownOrder& known : orders)
            if (name == known.name) return &known;
    return nullptr;
}

Refused help(const Order& order) {
    std::string names;
    for (const auto& orders : {std::span<const KnownOrder>(ORDERS), orders_about_people(), orders_about_restarts()})
        for (const KnownOrder& known : orders) names += (names.empty() ? "" : " · ") + std::string(known.name);
    order.done(names);
    return "";
}

// The first word, which is taken away from the line.
std::string take_word(std::string_view& line) {
    // Expects a line without leading blanks and leaves one behind, so each call on a line that is
    // not empty takes at least one character and the loop in run comes to an end.
    const std::string word(line.substr(0, line.find_first_of(" \t")));
    line = trimmed(line.substr(word.size()));
    return word;
}

// The account is looked at for every command, in that moment.
Refused run(Town& town, Visitor& visitor, std::string_view line) {
    if (!visitor.account->is_admin) return "sin permisos de admin";
    line = trimmed(line);
    if (line.starts_with('/')) line.remove_prefix(1);
    Order order{town, visitor, {take_word(line)}, {}};
    // "/admin gold ana 50" and "gold ana 50" end up alike: the words gold, ana and 50, with "ana
    // 50" as the text.
    if (order.words[0] == "admin") order.words[0] = take_word(line);
    if (order.words[0].empty()) return "comando vacío";
    // Copied before the loop below eats up the line.
    order.text = line;
    while (!line.empty()) order.words.push_back(take_word(line));
    // Only the command itself is compared in lower case; names and options keep the case in which
    // they were typed.
    const KnownOrder* known = order_of(lower_case(order.words[0]));
    return known ? known->run(order) : "comando desconocido — /ahelp";
}

Refused obey(Town& town, Visitor& visitor, const AdminCommand& asked) {
    const std::string line = clean_utf8(text_start(asked.command, LONGEST_ORDER));
    // The reason goes out as an admin_err here, so the request itself counts as accepted.
    if (const Refused why = run(town, visitor, line)) visitor.say(Say::admin_err, Refusal{why.text});
    return "";
}

Refused add_own_gold(Town& town, Visitor& visitor, const AddGold& asked) {
    if (!visitor.account->is_admin) return "sin permisos de admin";
    if (asked.amount < 1 || asked.amount > MOST_GOLD) return "uso: gold <cantidad> | gold <user> <cantidad>";
    add_gold(*visitor.account, asked.amount);
    town.keep(*visitor.account);
    visitor.say(Say::debug_ok, purse(*visitor.account));
    return "";
}

}  // namespace

bool Order::number(size_t at, int64_t low, int64_t high, int64_t& to) const {
    double value = 0;
    // Written as a negated "within" so that a NaN is refused too, and before the cast, which needs
    // a value in range. For 2.5 the last line finds 2 and refuses, but the target has been
    // overwritten by then.
    if (!parse_number(word(at), value) || !(value >= static_cast<double>(low) && value <= static_cast<double>(high))) return false;
    to = static_cast<int64_t>(value);
    return static_cast<double>(to) == value;
}

void Order::done(const std::string& what) const {
    // Purse and spins are those of the one who asked, even if the gift went to somebody else, who
    // learns of it through show_all.
    AnswerPatch news = purse(*me.account);
    add_spins(town, *me.account, news);
    news.set(&Answer::msg, what);
    me.say(Say::admin_ok, news);
}

void give_right(Town& town, Account& who, bool on) {
    who.is_admin = on;
    who.admin_at_home = false;
    town.keep(who);
    Visitor* visitor = town.visitor(who.user_id);
    if (!visitor) return;
    // Whoever loses the right also loses what his figure shows through creator_sing, and the
    // others are told only if he is present.
    if (!on && !visitor->figure.creator_sing.empty()) {
        visitor->figure.creator_sing.clear();
        if (visitor->present) tell_figure(town, *visitor, false);
    }
    show_all(town, who);
}

std::string set_keepers(Town& town, std::string_view names) {
    // An empty list leaves all rights as they are; it does not take them away.
    if (names.empty()) return "";
    std::vector<Account*> keepers;
    // All names are looked up before any right changes, so one unknown name leaves everything as
    // it was. "ana,ben" is cut at 0 to 3 and 4 to 7, and then 8 lies past the end.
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
        // An account with admin_at_home set passes through give_right even if its right stays the
        // same, since that clears the flag.
        if (account->is_admin != keeps || account->admin_at_home) give_right(town, *account, keeps);
    }
    return "";
}

void add_keeper(Requests& requests) {
    requests.on(Ask::admin_cmd, &obey);
    requests.on(Ask::debug_add_gold, &add_own_gold);
}
