// The player's level curve, and the capacities and prices of a plot's facilities. The server awards experience
// and levels; these figures fill the bars and fix what is offered.
#pragma once

#include "base/text.h"

namespace ProgressionCatalog {

constexpr int XP_LAND = 50, XP_HARVEST = 12, XP_COLLECT = 18, XP_UPGRADE = 25;
constexpr int BASE_CARRY = 50, CARRY_PER_LEVEL = 25;
constexpr int MAX_PLAYER_LEVEL = 100;
constexpr int MAX_FACILITY_LEVEL = 8;
constexpr int BASE_SILO = 500, BASE_WAREHOUSE = 1000;
constexpr int TARGET_MAX_STORAGE = 10000;
constexpr int WAREHOUSE_PER_LEVEL = (TARGET_MAX_STORAGE - BASE_WAREHOUSE) / (MAX_FACILITY_LEVEL - 1);
constexpr int SILO_PER_LEVEL = (TARGET_MAX_STORAGE - BASE_SILO) / (MAX_FACILITY_LEVEL - 1);

// Experience from nothing to the level. The curve goes on beyond the highest level.
constexpr int64_t xp_for_level(int level) {
    const int64_t steps = level - 1;
    return level <= 1 ? 0 : 80 * steps + 30 * steps * (steps - 1);
}
int level_from_xp(int64_t xp);
int64_t xp_to_next(int level, int64_t xp);
int64_t xp_in_level(int level, int64_t xp);
int64_t xp_span_for_level(int level);  // at least 1

int level_up_gold_reward(int level);
Text level_up_hint(int level);  // what the level unlocks; empty for most

int carry_capacity(int player_level);
int64_t silo_capacity(int silo_level, int64_t silo_bonus);
int64_t warehouse_capacity(int storage_level, int64_t warehouse_bonus);

// Gold for the next level of a facility; 0 when there is no such level.
int barn_upgrade_cost(int next_level);
int storage_upgrade_cost(int next_level);
int silo_upgrade_cost(int next_level);

// The highest level of a facility that the player's level allows.
int max_barn_level(int player_level);
int max_storage_level(int player_level);
int max_silo_level(int player_level);

}  // namespace ProgressionCatalog
