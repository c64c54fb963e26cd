/*
 * Changes what an account carries and has earned, in memory only: storing the account is left to
 * the caller.
 */
#include "server/bag.h"

#include "rules/economy.h"
#include "rules/item_lines.h"
#include "rules/progression.h"

#include <algorithm>

int64_t room_in_bag(const Account& who) {
    return std::max<int64_t>(0, ProgressionCatalog::carry_capacity(who.level) - TownEconomy::carried_weight(who.inventory));
}

// Ignores zero and negative amounts, so callers may pass a bare difference. It does not look at
// the room in the bag either.
void give(Account& who, Id item, int64_t qty) {
    if (qty > 0) add_items(who.inventory, item, qty);
}

bool take_away(Account& who, Id item, int64_t qty) {
    if (qty <= 0 || item_qty(who.inventory, item) < qty) return false;
    add_items(who.inventory, item, -qty);
    // A tool cannot stay in hand once the last one has left the bag.
    if (who.gear.tool == item && item_qty(who.inventory, item) == 0) who.gear.tool = {};
    return true;
}

void earn_xp(Visitor& who, int64_t xp) {
    Account& me = *who.account;
    me.xp += xp;
    const int level = ProgressionCatalog::level_from_xp(me.xp);
    if (level <= me.level) return;
    int64_t reward = 0;
    // One gain may pass several levels, and each pays: from 3 to 5 pays for 4 and for 5.
    for (int reached = me.level + 1; reached <= level; ++reached) reward += ProgressionCatalog::level_up_gold_reward(reached);
    me.level = level;
    me.gold += reward;
    AnswerPatch news;
    news.set(&Answer::xp, me.xp);
    news.set(&Answer::level, me.level);
    news.set(&Answer::gold, me.gold);
    news.set(&Answer::gold_reward, reward);
    news.set(&Answer::msg, ProgressionCatalog::level_up_hint(level).fallback());
    who.say(Say::level_up, news);
}
