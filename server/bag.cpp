#include "server/bag.h"

#include "rules/economy.h"
#include "rules/item_lines.h"
#include "rules/plot_expansion.h"
#include "rules/progression.h"

#include <algorithm>

namespace {

// Lots are bought in order: whoever has not bought the last one yet is told of that one again.
Text unlocked_by(Town& town, const Account& who) {
    const Plot* plot = town.own_plot(who);
    const PlotExpansion::Pack* next = plot ? PlotExpansion::next_available_pack(plot->record) : nullptr;
    const bool lot = std::any_of(PlotExpansion::PACKS.begin(), PlotExpansion::PACKS.end(),
                                 [&](const PlotExpansion::Pack& pack) { return pack.min_level == who.level; });
    return ProgressionCatalog::level_up_hint(lot && next ? std::min<int>(next->min_level, who.level) : who.level);
}

}  // namespace

int64_t room_in_bag(const Account& who) {
    return std::max<int64_t>(0, ProgressionCatalog::carry_capacity(who.level) - TownEconomy::carried_weight(who.inventory));
}

void give(Account& who, Id item, int64_t qty) {
    if (qty > 0) add_items(who.inventory, item, qty);
}

bool take_away(Account& who, Id item, int64_t qty) {
    if (qty <= 0 || item_qty(who.inventory, item) < qty) return false;
    add_items(who.inventory, item, -qty);
    if (who.gear.tool == item && item_qty(who.inventory, item) == 0) who.gear.tool = {};
    return true;
}

void earn_xp(Town& town, Visitor& who, int64_t xp) {
    Account& me = *who.account;
    me.xp += xp;
    const int level = ProgressionCatalog::level_from_xp(me.xp);
    if (level <= me.level) return;
    int64_t reward = 0;
    for (int reached = me.level + 1; reached <= level; ++reached) reward += ProgressionCatalog::level_up_gold_reward(reached);
    me.level = level;
    me.gold += reward;
    AnswerPatch news;
    news.set(&Answer::xp, me.xp);
    news.set(&Answer::level, me.level);
    news.set(&Answer::gold, me.gold);
    news.set(&Answer::gold_reward, reward);
    news.set(&Answer::msg, unlocked_by(town, me).fallback());
    who.say(Say::level_up, news);
}
