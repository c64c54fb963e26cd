// What those who look after the town do with one player: sending out, forgiving, meeting, and tidying up after him.
#include "rules/animals.h"
#include "server/guide.h"
#include "server/keeper.h"
#include "server/pets.h"
#include "server/profile.h"
#include "server/settle.h"
#include "server/sign_in.h"
#include "server/vehicles.h"

#include <algorithm>
#include <cmath>

namespace {

// FOR_GOOD_S is more than three thousand years: a ban for good is an ordinary one with a very
// distant end, and still_banned knows it by its length.
constexpr double HOUR_S = 3600, DAY_S = 24 * HOUR_S, FOR_GOOD_S = 1e11;

Refused list_people(const Order& order) {
    std::vector<AdminPlayer> here, out;
    for (const auto& visitor : order.town.visitors)
        if (visitor->account && visitor->line) here.push_back({visitor->account->username, visitor->account->user_id});
    for (const auto& [user, account] : order.town.accounts)  // or nobody could be forgiven
        if (is_banned(order.town, *account)) out.push_back({account->username, user, true});
    AdminPlayers list;
    // Each group is sorted by itself, so those who are here come first and the banned follow.
    for (auto* people : {&here, &out}) {
        std::sort(people->begin(), people->end(), [](const auto& a, const auto& b) { return a.username < b.username; });
        list.players.insert(list.players.end(), people->begin(), people->end());
    }
    order.me.say(Say::admin_players, list);
    return "";
}

// Somebody who is neither the one who asks nor another who looks after the town: only whoever runs it takes that right.
Account* subject(const Order& order) {
    // Null for an unknown name as well, so kick, ban and delete_user answer every unsuitable name
    // with their usage line. The other commands take order.person and set their own limits.
    Account* who = order.person(1);
    return who && who != order.me.account && !who->is_admin && !who->simulated ? who : nullptr;
}

void send_out(Town& town, const Account& who, const char* reason) {
    Visitor* visitor = town.visitor(who.user_id);
    // Nothing happens for somebody who is not connected, so ban and delete_user may call this for
    // the absent too.
    if (!visitor || !visitor->line) return;
    // The reason is sent while he is still signed in, and the car is put away through
    // visitor->account, both before sign_out.
    visitor->say(Say::session_kicked, Kick{reason});
    garage_car(town, *visitor->account);
    sign_out(town, *visitor);
    visitor->leaving = true;
}

Refused kick(const Order& order) {
    const Account* who = subject(order);
    if (!who) return "uso: kick <user>";
    send_out(order.town, *who, "kicked");
    order.done(who->username + ": fuera");
    return "";
}

Refused ban(const Order& order) {
    const struct {
        const char* name;
        double seconds;
    } spans[] = {{"1h", HOUR_S}, {"1d", DAY_S}, {"7d", 7 * DAY_S}, {"perm", FOR_GOOD_S}};
    Account* who = subject(order);
    const auto span = std::find_if(std::begin(spans), std::end(spans), [&](const auto& row) { return order.word(2) == row.name; });
    if (!who || span == std::end(spans)) return "uso: ban <user> 1h|1d|7d|perm";
    // Counted from now and put in place of an earlier ban, so "1h" after "perm" shortens it to an
    // hour.
    who->banned_until = order.town.now() + span->seconds;
    order.town.keep(*who);
    send_out(order.town, *who, "banned");
    // Needed besides send_out, which passes over whoever is not connected. A kick leaves the
    // sessions alone.
    order.town.end_sessions_of(who->user_id);
    order.done(who->username + ": suspendido " + span->name);
    return "";
}

Refused unban(const Order& order) {
    Account* who = order.person(1);
    if (!who) return "uso: unban <user>";
    // is_banned compares with the present time, so 0 lies in the past and means free. It does no
    // harm to somebody who was not banned.
    who->banned_until = 0;
    order.town.keep(*who);
    order.done(who->username + ": perdonado");
    return "";
}

// Beside somebody, not in him.
AdminTeleport beside(const RemotePlayer& figure, const std::string& note) { return {figure.x + 1.5f, figure.y, figure.z, note}; }

Refused bring(const Order& order) {
    const Account* who = order.person(1);
    Visitor* visitor = who ? order.town.visitor(who->user_id) : nullptr;
    // The one who asks must be present himself, since his own position is the target.
    if (!visitor || !visitor->line || visitor == &order.me || !visitor->in_world() || !order.me.present) return "uso: bring <user>";
    // Only his client is told where to go; the figure kept here is not moved by this.
    visitor->say(Say::admin_tp, beside(order.me.figure, order.me.account->username));
    order.done(who->username);
    return "";
}

Refused go_to(const Order& order) {
    const Account* who = order.person(1);
    const Visitor* visitor = who ? order.town.visitor(who->user_id) : nullptr;
    if (!visitor || visitor == &order.me || !visitor->present) return "uso: tp_to <user>";
    // This message is the whole answer, so done is not called.
    order.me.say(Say::admin_tp, beside(visitor->figure, who->username));
    return "";
}

Refused skip_tutorial(const Order& order) {
    Account* who = order.person(1);
    if (!who || who->simulated) return "uso: skip_tutorial <user>";
    leave_guide(order.town, *who);
    // Whoever is not connected has nothing to be synced; leave_guide has been called for him all
    // the same.
    if (Visitor* visitor = order.town.visitor(who->user_id)) visitor->say(Say::sync, profile(order.town, *visitor));
    order.done(who->username + ": sin tutorial");
    return "";
}

// The oldest stay.
Refused prune_trees(const Order& order) {
    constexpr const char* USAGE = "uso: prune_trees <user> [keep]";
    const Account* who = order.person(1);
    // Without a number all trees go.
    int64_t keep = 0;
    if (!who || (order.words.size() > 2 && !order.number(2, 0, 1000, keep))) return USAGE;
    Plot* plot = order.town.own_plot(*who);
    if (!plot) return USAGE;
    auto& trees = plot->record.trees;
    const size_t before = trees.size();
    std::stable_sort(trees.begin(), trees.end(), [](const auto& a, const auto& b) { return a.planted_at < b.planted_at; });
    // The check keeps resize from adding blank trees when there are fewer than asked for. Of 5
    // trees with keep 2, the two planted first stay and the answer says -3.
    if (trees.size() > static_cast<size_t>(keep)) trees.resize(static_cast<size_t>(keep));
    if (trees.size() != before) {
        order.town.keep(*plot);
        tell_near(order.town, part_of_plot(*plot, &Property::trees), nullptr);
    }
    order.done(who->username + ": -" + std::to_string(before - trees.size()) + " árboles");
    return "";
}

Refused delete_user(const Order& order) {
    Town& town = order.town;
    Account* who = subject(order);
    if (!who) return "uso: delete_user <user>";
    // Name and id are copied because both are needed after remove_account, when who may no longer
    // be used.
    const std::string name = who->username;
    const int64_t user = who->user_id;
    // Sending out and freeing the land both need the account, so they come before its removal.
    send_out(town, *who, "deleted");
    if (Plot* plot = town.own_plot(*who)) free_land(town, *plot);
    for (const auto& [other, account] : town.accounts) {
        // Added up rather than joined with ||, which would skip the second erase once the first
        // had found something.
        const bool knew = std::erase(account->friends, user) + std::erase(account->friend_requests, user) > 0;
        const bool shared = account->pet_co_owner_id == user;
        if (shared) account->pet_co_owner_id = 0;
        if (account->pet_follow_uid == user) {
            account->pet_follow_uid = 0;
            account->pet_mode = PetMode::plot;
        }
        if (knew || shared) town.keep(*account);
    }
    town.remove_account(user);
    // Called only after the removal, so that he no longer counts in either.
    pets_changed(town);
    vehicles_changed(town);
    order.done(name + ": borrado");
    return "";
}

constexpr KnownOrder ORDERS[] = {
    {"players", &list_people},
    {"bring", &bring},
    {"tp_to", &go_to},
    {"kick", &kick},
    {"ban", &ban},
    {"unban", &unban},
    {"skip_tutorial", &skip_tutorial},
    {"prune_trees", &prune_trees},
    {"delete_user", &delete_user},
};

}  // namespace

// The table lives as long as the program, so the span stays valid. order_of searches it after the
// table in keeper.cpp.
std::span<const KnownOrder> orders_about_people() { return ORDERS; }

bool is_banned(const Town& town, const Account& who) { return who.banned_until > town.now(); }

Refused still_banned(const Town& town, const Account& who) {
    if (!is_banned(town, who)) return "";
    const double left = who.banned_until - town.now();
    // Half is far more than the 7 days of the longest limited ban, and a permanent one stays above
    // it for well over a thousand years.
    if (left > FOR_GOOD_S / 2) return "cuenta suspendida";
    // Two full units are needed before the larger one is used, so 36 hours left reads "36 h" and
    // not "2 d". Rounding up turns 90 seconds into 2 min and keeps a ban that still holds from
    // showing 0.
    const auto [size, unit] = left > 2 * DAY_S ? std::pair(DAY_S, " d")
        : left > 2 * HOUR_S                    ? std::pair(HOUR_S, " h")
                                               : std::pair(60.0, " min");
    return "cuenta suspendida: quedan " + std::to_string(static_cast<int64_t>(std::ceil(left / size))) + unit;
}
