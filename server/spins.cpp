/*
 * Runs the prize wheel and the slow return of spins. A request passes the checks, regains what is
 * due, and has turn_wheel decide the outcome without changing the account; then spin takes the
 * bet, books the rewards and answers with the new state. Spins that are due are added by
 * regain_spins when it is called, from the time in spin_back_at, so no timer has to run per
 * account.
 */
#include "server/spins.h"

#include "rules/clothes.h"
#include "rules/crops.h"
#include "rules/spins.h"
#include "server/bag.h"
#include "server/checks.h"
#include "server/profile.h"

#include <algorithm>

namespace {

constexpr int64_t SPIN_BACK_S = 600;

enum class Win : uint8_t { gold, spins, seeds, garment };
struct Prize {
    const char* symbol;  // on all three reels
    int chance;          // in a thousand spins
    Win win;
    int qty;  // for a bet of one; seeds and garments: their worth in gold
};
// All the odds there are. A spin is worth some 27 gold: a sweet, and no day's work.
constexpr Prize PRIZES[] = {
    {"coin_small", 180, Win::gold, 25}, {"coin_medium", 70, Win::gold, 80}, {"coin_big", 20, Win::gold, 300},
    {"jackpot", 2, Win::gold, 2500},    {"spins", 60, Win::spins, 2},       {"seed", 80, Win::seeds, 30},
    {"cosmetic", 8, Win::garment, 60},
};

// Walks the table, taking each chance off the number drawn. With 200, coin_small (180) leaves 20,
// which is below 70: coin_medium. The chances add up to 420, so 580 of 1000 spins win nothing. A
// forced name is compared with the symbols instead, and the number does not matter.
const Prize* draw(Random& chance, std::string_view forced) {
    int left = chance.between(0, 999);
    for (const Prize& prize : PRIZES) {
        if (forced.empty() ? left < prize.chance : forced == prize.symbol) return &prize;
        left -= prize.chance;
    }
    return nullptr;
}

template <class List> auto pick(Random& chance, const List& list) {
    // The list must not be empty; callers see to that.
    return list[static_cast<size_t>(chance.between(0, static_cast<int32_t>(std::size(list)) - 1))];
}

// Seeds that he may sow already, as many as their worth buys.
SpinReward some_seeds(Random& chance, const Account& who, int64_t worth) {
    std::vector<Id> seeds;
    for (const Id seed : CropCatalog::ground_crop_seed_ids())
        if (who.level >= CropCatalog::seed_unlock_level(seed) && CropCatalog::seed_shop_price(seed) <= worth) seeds.push_back(seed);
    // Wheat stands in when no seed fits both his level and the worth.
    const Id seed = seeds.empty() ? id("seed_wheat") : pick(chance, seeds);
    // Worth 60 at a price of 25 gives 2 seeds. At least one is given, and a price of zero cannot
    // divide.
    return {"item", std::max<int64_t>(1, worth / std::max<int64_t>(1, CropCatalog::seed_shop_price(seed))), seed};
}

// One that he has not; gold for whoever has them all.
void add_garment(Random& chance, const Account& who, int64_t worth, std::vector<SpinReward>& rewards) {
    std::vector<Id> garments;
    for (const auto& slot : ClothingCatalog::slots())
        for (const Id gear : ClothingCatalog::items_for_slot(slot.slot, who.gender)) {
            const bool owned = ClothingCatalog::is_free_default(gear) ||
                std::find(who.wardrobe.begin(), who.wardrobe.end(), gear) != who.wardrobe.end();
            // A garment may cost up to twice its worth in the table: with 60, up to 120 gold.
            if (!owned && ClothingCatalog::price(gear) <= 2 * worth) garments.push_back(gear);
        }
    if (garments.empty()) return rewards.push_back({"gold", worth, {}});
    rewards.push_back({"gear", 1, pick(chance, garments)});
}

// Whatever is not gold, spins or item lands in the wardrobe, so a new kind of reward needs its own
// branch here.
void keep_reward(Account& me, const SpinReward& reward) {
    if (reward.kind == "gold") me.gold += reward.qty;
    else if (reward.kind == "spins") me.spins += reward.qty;
    else if (reward.kind == "item") give(me, reward.id, reward.qty);
    else me.wardrobe.push_back(reward.id);
}

Refused spin(Town& town, Visitor& visitor, const Spin& asked) {
    Account& me = *visitor.account;
    if (std::find(std::begin(Spins::BETS), std::end(Spins::BETS), asked.bet) == std::end(Spins::BETS)) return "invalid bet";
    std::string_view forced = asked.forced ? std::string_view(*asked.forced) : std::string_view();
    if (!forced.empty() && !me.is_admin) return "sin permisos de admin";
    if (!forced.empty() && forced != "force_spins" && forced != "force_jackpot") return "invalid bet";
    // Leaves the symbol as the table has it: "force_jackpot" becomes "jackpot". Nothing is cut
    // from an empty name.
    forced.remove_prefix(std::min(forced.size(), std::string_view("force_").size()));
    // Spins that came back since the last look must count before the bet is held against them.
    regain_spins(town, me);
    if (me.spins < asked.bet) return "insufficient spins";

    const SpinResult result = turn_wheel(town.chance, me, asked.bet, forced);
    // Remembered before the bet is taken, for the clock starts when one falls from the cap. From
    // 50, a bet of one without a win leaves 49, and the next spin is due in 600 seconds. Winning
    // two gives 51 and starts nothing. Below the cap the running clock goes on, or each spin would
    // put off the next return.
    const bool full = me.spins >= SPINS_CAP;
    me.spins -= asked.bet;
    for (const SpinReward& reward : result.rewards) keep_reward(me, reward);
    if (full && me.spins < SPINS_CAP) me.spin_back_at = town.now_s() + SPIN_BACK_S;
    town.keep(me);
    AnswerPatch news = purse(me);
    add_spins(town, me, news);
    news.set(&Answer::server_time, town.now());
    news.set(&Answer::wardrobe, clothes_of(me));
    news.set(&Answer::reels, result.reels);
    news.set(&Answer::rewards, result.rewards);
    visitor.say(Say::spin_ok, news);
    return "";
}

}  // namespace

bool regain_spins(const Town& town, Account& who) {
    const int64_t now = town.now_s();
    if (who.spins >= SPINS_CAP) return false;
    if (who.spin_back_at <= 0) who.spin_back_at = now + SPIN_BACK_S;
    if (now < who.spin_back_at) return false;
    // Counts every return that is due, also after a long absence. Due at 1000 and now 2300: 1 +
    // 1300 / 600 = 3, for 1000, 1600 and 2200, and the next is due at 2800. Time already waited
    // towards the next one is not lost.
    const int64_t back = 1 + (now - who.spin_back_at) / SPIN_BACK_S;
    who.spins = std::min<int64_t>(SPINS_CAP, who.spins + back);
    who.spin_back_at += back * SPIN_BACK_S;
    return true;
}

void add_spins(const Town&, const Account& who, AnswerPatch& news) {
    news.set(&Answer::spins, who.spins);
    news.set(&Answer::spins_cap, SPINS_CAP);
    // Zero tells the client that nothing is coming back, as the stored time means nothing at the
    // cap.
    news.set(&Answer::next_regen_at, who.spins >= SPINS_CAP ? int64_t(0) : who.spin_back_at);
}

SpinResult turn_wheel(Random& chance, const Account& who, int bet, std::string_view forced) {
    const Prize* prize = draw(chance, forced);
    SpinResult result;
    if (!prize) {
        // Never three of a kind: that would promise something.
        for (int reel = 0; reel < 3; ++reel) result.reels.push_back(pick(chance, Spins::SYMBOLS));
        // Changing the middle reel is enough to break three alike. It becomes blank, or seed if
        // all three were blank.
        if (result.reels[0] == result.reels[1] && result.reels[1] == result.reels[2])
            result.reels[1] = result.reels[0] == "blank" ? "seed" : "blank";
        return result;
    }
    result.reels.assign(3, prize->symbol);
    const int64_t qty = int64_t(prize->qty) * bet;
    switch (prize->win) {
    case Win::gold: result.rewards = {{"gold", qty, {}}}; break;
    case Win::spins: result.rewards = {{"spins", qty, {}}}; break;
    case Win::seeds: result.rewards = {some_seeds(chance, who, qty)}; break;
    case Win::garment:
        // The bet does not raise the garment's worth; the rest is paid in gold. A bet of 5 makes
        // 300: a garment for 60 and 240 gold. Whoever has all the garments gets 60 and 240 in
        // gold.
        add_garment(chance, who, prize->qty, result.rewards);
        if (bet > 1) result.rewards.push_back({"gold", qty - prize->qty, {}});
        break;
    }
    return result;
}

void add_wheel(Requests& requests) { requests.on(Ask::spin, &spin); }
