/*
 * Turns experience into levels, and levels into rewards, hints, capacities and prices, by
 * arithmetic on the arguments and constant tables. Nothing is stored between calls, so they may
 * come in any order. The level and the figures for its bar come from the same curve, which keeps
 * them in step.
 */
#include "rules/progression.h"

#include <algorithm>

namespace ProgressionCatalog {
namespace {

struct Hint {
    int level;
    const char* key;
    const char* sentence;  // as servers say it
};
// clang-format off
constexpr Hint HINTS[] = {
    {2, "ui.progress.lv2", "Lote I de parcela disponible"},
    {3, "ui.progress.lv3", "Silo y camión básico disponibles"},
    {4, "ui.progress.lv4", "Lote II de parcela · almacén"},
    {5, "ui.progress.lv5", "Decoración tier 1"},
    {6, "ui.progress.lv6", "Lote III de parcela"},
    {8, "ui.progress.lv8", "Lote IV de parcela"},
    {10, "ui.progress.lv10", "Lote V — desbloquea el resto de la parcela"},
};
// clang-format on

// Both tables begin with level 2.
constexpr int REWARDS[] = {100, 150, 200, 300, 350, 400, 450, 500, 600};
using Costs = int[MAX_FACILITY_LEVEL - 1];
constexpr Costs BARN_COSTS = {200, 450, 800, 1300, 2000, 2900, 4000};
constexpr Costs STORAGE_COSTS = {150, 350, 600, 1000, 1600, 2400, 3400};
constexpr Costs SILO_COSTS = {120, 280, 520, 900, 1450, 2200, 3200};

// Level 2 is at index 0, so a barn's level 8 reads index 6, 4000; levels outside 2 to 8 cost 0 and
// never reach the array.
int cost(const Costs& costs, int next_level) { return next_level < 2 || next_level > MAX_FACILITY_LEVEL ? 0 : costs[next_level - 2]; }

}  // namespace

// With 250 xp, level 3 (220) is reached and level 4 (420) is not, so the answer is 3.
int level_from_xp(int64_t xp) {
    int level = 1;
    while (level < MAX_PLAYER_LEVEL && xp >= xp_for_level(level + 1)) ++level;
    return level;
}

// At level 3 with 250 xp, 170 are missing, 30 are gained and the span is 200. The lower bounds
// matter when level and xp disagree.
int64_t xp_to_next(int level, int64_t xp) { return std::max<int64_t>(0, xp_for_level(level + 1) - xp); }
int64_t xp_in_level(int level, int64_t xp) { return std::max<int64_t>(0, xp - xp_for_level(level)); }
int64_t xp_span_for_level(int level) { return std::max<int64_t>(1, xp_for_level(level + 1) - xp_for_level(level)); }

int level_up_gold_reward(int level) {
    if (level < 2) return 75;
    // The table ends at level 10 with 600; level 11 gives 650.
    return level <= 10 ? REWARDS[level - 2] : 600 + 50 * (level - 10);
}

Text level_up_hint(int level) {
    for (const Hint& hint : HINTS)
        if (hint.level == level) return {hint.key, hint.sentence};
    return {};
}

int carry_capacity(int player_level) { return BASE_CARRY + CARRY_PER_LEVEL * std::max(0, player_level - 1); }
// Levels count from 1, which adds nothing to the base.
int64_t silo_capacity(int level, int64_t bonus) { return BASE_SILO + (level - 1) * SILO_PER_LEVEL + bonus; }
int64_t warehouse_capacity(int level, int64_t bonus) { return BASE_WAREHOUSE + (level - 1) * WAREHOUSE_PER_LEVEL + bonus; }

int barn_upgrade_cost(int next_level) { return cost(BARN_COSTS, next_level); }
int storage_upgrade_cost(int next_level) { return cost(STORAGE_COSTS, next_level); }
int silo_upgrade_cost(int next_level) { return cost(SILO_COSTS, next_level); }

// Level 8 opens at player level 14, but for storage and silo at 13.
int max_barn_level(int player_level) { return std::min(MAX_FACILITY_LEVEL, 1 + player_level / 2); }
int max_storage_level(int player_level) { return std::min(MAX_FACILITY_LEVEL, 1 + (player_level + 1) / 2); }
int max_silo_level(int player_level) { return max_storage_level(player_level); }

}  // namespace ProgressionCatalog
