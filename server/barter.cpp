/*
 * Runs barters from invitation to exchange, and one-sided gifts. An invitation puts a Barter into
 * town.barters->all; the invited player accepts it, both set offers, and the second valid
 * confirmation triggers the exchange. Goods stay with their owners until then, so offers are
 * checked when set and again when exchanged. Handlers return an empty text on success and
 * otherwise the reason for refusing. Pointers to a Barter point into that vector, so none may be
 * used after a barter was added or removed.
 */
#include "server/barter.h"

#include "rules/economy.h"
#include "rules/item_lines.h"
#include "rules/items.h"
#include "rules/progression.h"
#include "server/bag.h"
#include "server/market_memory.h"
#include "server/profile.h"
#include "server/requests.h"

#include <algorithm>

namespace {

constexpr float REACH_M = 5.5f;  // a little further than clients ask, for people move
// Seconds on the town's clock: how long an invitation waits, how long a refusal bars the next one,
// how soon a simulated player turns one down, and how long the partner's offer must have stood
// before a confirmation counts.
constexpr double INVITATION_S = 30, DECLINED_S = 30, SIMULATED_THINK_S = 3, SEEN_AFTER_S = 1;
constexpr size_t MOST_LINES = 100;

struct Ends {
    BarterSide &mine, &theirs;
};
// Whoever is not side 0 is taken for side 1, so the user must be one of the two. The result holds
// references, and writing through it changes the barter itself.
Ends ends_for(Barter& barter, int64_t user) {
    const int mine = barter.sides[0].user_id == user ? 0 : 1;
    return {barter.sides[mine], barter.sides[1 - mine]};
}

// A pending invitation counts as well. There is at most one barter for each user, because invite
// refuses when either of the two already has one; so the first match is the right one.
Barter* barter_of(Town& town, int64_t user) {
    for (Barter& barter : town.barters->all)
        if (barter.sides[0].user_id == user || barter.sides[1].user_id == user) return &barter;
    return nullptr;
}

bool near(const Visitor& a, const Visitor& b) {
    return a.in_world() && b.in_world() && a.present && b.present && glm::distance(a.figure.position(), b.figure.position()) <= REACH_M;
}

// Sends both players the whole state, each from his own end, so that what one sees as his offer
// the other sees as theirs.
void show(Town& town, Barter& barter) {
    for (const BarterSide& side : barter.sides) {
        Visitor* visitor = town.visitor(side.user_id);
        const auto [mine, theirs] = ends_for(barter, side.user_id);
        const Account* other = town.account(theirs.user_id);
        if (!visitor || !other) continue;
        visitor->say(Say::trade_update,
                     TradeNews{.target_user_id = other->user_id,
                               .target_username = other->username,
                               .offer_items = mine.items,
                               .their_offer_items = theirs.items,
                               .offer_gold = mine.gold,
                               .their_offer_gold = theirs.gold,
                               .you_confirmed = mine.confirmed,
                               .they_confirmed = theirs.confirmed});
    }
}

// The barter must be an element of the vector, for its index is worked out from its address. It is
// gone afterwards, and the caller's pointer with it.
void close(Town& town, const Barter* barter, const char* reason) {
    for (const BarterSide& side : barter->sides)
        if (Visitor* visitor = town.visitor(side.user_id)) visitor->say(Say::trade_closed, TradeNews{.reason = reason});
    auto& all = town.barters->all;
    all.erase(all.begin() + (barter - all.data()));
}

// Each item once, and only what may be handed on. False when there is anything else.
bool tidy(const std::vector<ItemLine>& asked, std::vector<ItemLine>& items) {
    // With at most 100 lines of at most INT32_MAX each, the sums stay far below the limit of
    // int64_t.
    if (asked.size() > MOST_LINES) return false;
    for (const ItemLine& line : asked) {
        if (line.qty <= 0 || line.qty > INT32_MAX || !InvCatalog::is_tradeable(line.item_id)) return false;
        // Merging matters for holds, which looks at one line at a time: two lines of 3 of an item
        // would each pass for somebody who has 3, while the merged line of 6 does not. After a
        // refusal `items` may be half filled and must not be used.
        add_items(items, line.item_id, line.qty);
    }
    return true;
}

// The lines must name each item once, as tidy leaves them. Negative gold is refused, since
// hand_over would then draw it from the other player.
bool holds(const Account& who, const std::vector<ItemLine>& items, int64_t gold) {
    return gold >= 0 && gold <= who.gold &&
        std::all_of(items.begin(), items.end(), [&](const ItemLine& line) { return item_qty(who.inventory, line.item_id) >= line.qty; });
}

// Checks nothing itself; the giver must have passed holds first.
void hand_over(Account& from, Account& to, const std::vector<ItemLine>& items, int64_t gold) {
    for (const ItemLine& line : items) hand_on(from, to, line.item_id, line.qty);
    from.gold -= gold;
    to.gold += gold;
}

// Whether what comes in weighs more than there is room for once the rest is out.
bool overloaded(const Account& who) { return TownEconomy::carried_weight(who.inventory) > ProgressionCatalog::carry_capacity(who.level); }

AnswerPatch purse_and_bag(const Account& who) {
    AnswerPatch news;
    news.set(&Answer::gold, who.gold);
    news.set(&Answer::inventory, who.inventory);
    news.set(&Answer::equipped_gear, who.gear);
    return news;
}

void tell_traded(Town& town, Visitor& visitor) {
    visitor.say(Say::trade_done, purse_and_bag(*visitor.account));
    tell_bought(town, visitor);
}

// Both change in one commit, or neither does.
Refused exchange(Town& town, Barter& barter) {
    Account *a = town.account(barter.sides[0].user_id), *b = town.account(barter.sides[1].user_id);
    const BarterSide &from_a = barter.sides[0], &from_b = barter.sides[1];
    if (!a || !b || !holds(*a, from_a.items, from_a.gold) || !holds(*b, from_b.items, from_b.gold)) return "no tienes suficientes";
    // The exchange is tried on copies, so that a refusal for weight leaves both accounts as they
    // were.
    Account a_after = *a, b_after = *b;
    const bool a_was_over = overloaded(*a), b_was_over = overloaded(*b);
    hand_over(a_after, b_after, from_a.items, from_a.gold);
    hand_over(b_after, a_after, from_b.items, from_b.gold);
    // Weight is judged after both directions. With room for 100 and a load of 95, giving 20 and
    // getting 22 ends at 97 and passes. Whoever was over his limit before the trade is not refused
    // for it.
    if ((overloaded(a_after) && !a_was_over) || (overloaded(b_after) && !b_was_over)) return "recipient cannot carry that much";
    *a = std::move(a_after);
    *b = std::move(b_after);
    for (Account* who : {a, b}) {
        town.keep(*who);
        if (Visitor* visitor = town.visitor(who->user_id)) tell_traded(town, *visitor);
    }
    // This must come last: the references to the two sides, and the caller's barter, are invalid
    // from here on.
    town.barters->all.erase(town.barters->all.begin() + (&barter - town.barters->all.data()));
    return "";
}

Refused invite(Town& town, Visitor& me, const ToUser& asked) {
    const int64_t mine = me.account->user_id;
    Visitor* other = town.visitor(asked.target_user_id);
    if (!other || other == &me || !other->in_world()) return "invalid trade target";
    const TradeNews sent{.target_user_id = asked.target_user_id, .target_username = other->account->username};
    if (const Barter* open = barter_of(town, mine)) {
        // Only the one who invited may ask again, and only the same player. The first invitation
        // keeps its time, so asking again does not prolong it.
        if (open->accepted || open->sides[1].user_id != asked.target_user_id) return "finish trade first";
        me.say(Say::trade_invite_sent, sent);  // asked twice, it waits for the same answer
        return "";
    }
    if (barter_of(town, asked.target_user_id)) return "already in a trade";
    if (!near(me, *other)) return "too far to trade";
    // Rows that have run out may still be in the list, as only decline clears them, so the time is
    // compared here too.
    for (const auto& [who, until] : town.barters->declined)
        if (who == std::pair(mine, asked.target_user_id) && until > town.now()) return "trade just declined";
    town.barters->all.push_back({.sides = {{.user_id = mine}, {.user_id = asked.target_user_id}}, .invited_at = town.now()});
    other->say(Say::trade_invite, TradeNews{.user_id = mine, .username = me.account->username});
    me.say(Say::trade_invite_sent, sent);
    return "";
}

Refused accept(Town& town, Visitor& me, const Nothing&) {
    Barter* barter = barter_of(town, me.account->user_id);
    if (!barter || barter->accepted || barter->sides[1].user_id != me.account->user_id) return "no trade invite";
    const Visitor* other = town.visitor(barter->sides[0].user_id);
    // They stood close at the invitation but may have moved since. Being too far apart ends the
    // barter for both instead of leaving it pending.
    if (!other || !near(me, *other)) {
        close(town, barter, "cancelled");
        return "too far to trade";
    }
    barter->accepted = true;
    show(town, *barter);
    return "";
}

Refused decline(Town& town, Visitor& me, const Nothing&) {
    Barter* barter = barter_of(town, me.account->user_id);
    if (!barter || barter->accepted) return "no trade invite";
    auto& declined = town.barters->declined;
    std::erase_if(declined, [&](const auto& row) { return row.second <= town.now(); });
    // The pair runs from inviter to invited, so only this direction is barred; the one who was
    // invited may still ask the other. An invitation that merely runs out in tend_barters leaves
    // no such row.
    declined.push_back({{barter->sides[0].user_id, barter->sides[1].user_id}, town.now() + DECLINED_S});
    close(town, barter, "declined");
    return "";
}

Refused set_offer(Town& town, Visitor& me, const TradeOffer& asked) {
    Barter* barter = barter_of(town, me.account->user_id);
    if (!barter) return "no active trade";
    if (!barter->accepted) return "trade not open";
    std::vector<ItemLine> items;
    if (!tidy(asked.offer_items, items) || !holds(*me.account, items, asked.offer_gold)) {
        show(town, *barter);  // what stands, so that the window does not show what was refused
        return "no tienes suficientes";
    }
    BarterSide& mine = ends_for(*barter, me.account->user_id).mine;
    mine.items = std::move(items);
    mine.gold = asked.offer_gold;
    mine.changed_at = town.now();
    // Both confirmations fall, also that of the player who made the change, since each was given
    // for the old pair of offers.
    for (BarterSide& side : barter->sides) side.confirmed = false;
    show(town, *barter);
    return "";
}

Refused confirm(Town& town, Visitor& me, const Nothing&) {
    Barter* barter = barter_of(town, me.account->user_id);
    if (!barter) return "no active trade";
    if (!barter->accepted) return "trade not open";
    const auto [mine, theirs] = ends_for(*barter, me.account->user_id);
    const Visitor* other = town.visitor(theirs.user_id);
    if (!other || !near(me, *other)) return "too far to trade";
    // If the partner changed his offer 0.4 seconds ago, this confirmation is not counted; the
    // player gets the current state below and has to confirm again.
    if (town.now() - theirs.changed_at >= SEEN_AFTER_S) mine.confirmed = true;  // else it meant an older offer
    if (!mine.confirmed || !theirs.confirmed) {
        show(town, *barter);
        return "";
    }
    // After success the barter no longer exists, so mine, theirs and barter are only touched in
    // the branch for a refusal, where it still stands.
    if (const Refused why = exchange(town, *barter)) {
        for (BarterSide& side : barter->sides) side.confirmed = false;
        show(town, *barter);
        if (Visitor* partner = town.visitor(theirs.user_id)) partner->say(Say::error, Refusal{why.text});
        return why;
    }
    return "";
}

Refused unconfirm(Town& town, Visitor& me, const Nothing&) {
    Barter* barter = barter_of(town, me.account->user_id);
    if (!barter) return "no active trade";
    ends_for(*barter, me.account->user_id).mine.confirmed = false;
    show(town, *barter);
    return "";
}

Refused cancel(Town& town, Visitor& me, const Nothing&) {
    const Barter* barter = barter_of(town, me.account->user_id);
    if (!barter) return "no active trade";
    close(town, barter, "cancelled");
    return "";
}

Refused send_gift(Town& town, Visitor& me, const Gift& asked) {
    Visitor* other = town.visitor(asked.target_user_id);
    if (!other || other == &me || !other->in_world()) return "invalid gift target";
    if (!near(me, *other)) return "too far to gift";
    std::vector<ItemLine> items;
    if (!tidy(asked.offer_items, items) || !holds(*me.account, items, asked.offer_gold)) return "no tienes suficientes";
    if (items.empty() && asked.offer_gold == 0) return "empty gift";
    // A copy of the receiver takes the gift first, to weigh it. The real accounts change only
    // after that, since there is no way back once hand_over has run.
    Account after = *other->account;
    const bool was_over = overloaded(after);
    for (const ItemLine& line : items) give(after, line.item_id, line.qty);
    if (overloaded(after) && !was_over) return "recipient cannot carry that much";
    hand_over(*me.account, *other->account, items, asked.offer_gold);
    for (Visitor* visitor : {&me, other}) {
        town.keep(*visitor->account);
        tell_traded(town, *visitor);
    }
    other->say(Say::trade_gift_received,
               TradeNews{.user_id = me.account->user_id,
                         .username = me.account->username,
                         .their_offer_items = items,
                         .their_offer_gold = asked.offer_gold});
    return "";
}

}  // namespace

// Closes a barter at any stage, invitation or open trade, and tells both sides the reason. Does
// nothing when the user has none.
void end_barter_of(Town& town, int64_t user_id, const char* reason) {
    if (const Barter* barter = barter_of(town, user_id)) close(town, barter, reason);
}

void tend_barters(Town& town) {
    auto& all = town.barters->all;
    // Goes from the back because close erases the element: those still to be visited keep their
    // index.
    for (size_t i = all.size(); i-- > 0;) {
        const Visitor* invited = town.visitor(all[i].sides[1].user_id);
        const double patience = invited && invited->account->simulated ? SIMULATED_THINK_S : INVITATION_S;
        if (!all[i].accepted && town.now() - all[i].invited_at >= patience) close(town, &all[i], "declined");
    }
}

void add_barter(Requests& requests) {
    requests.on(Ask::trade_invite, &invite);
    requests.on(Ask::trade_accept, &accept);
    requests.on(Ask::trade_decline, &decline);
    requests.on(Ask::trade_set_offer, &set_offer);
    requests.on(Ask::trade_confirm, &confirm);
    requests.on(Ask::trade_unconfirm, &unconfirm);
    requests.on(Ask::trade_cancel, &cancel);
    requests.on(Ask::trade_gift, &send_gift);
}
