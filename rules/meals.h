// What players can eat, what it does them, and what the supermarket sells. Shown values only: the server applies
// the real effect of eating.
#pragma once

#include "records/quest.h"
#include "rules/crops.h"
#include "rules/economy.h"

namespace MealCatalog {

struct Need {
    IdName item;
    int qty = 0;  // units of the market's stock for one dish; 0 ends a list
};

struct Dish {
    IdName dish;
    Need needs[3];
    int price;            // before the shop's event multipliers
    int hunger, stamina;  // points that it restores
};

std::span<const Dish> dishes();
const Dish* dish_def(Id dish);  // nullptr: no dish
Text dish_label(Id dish);
Text dish_desc(Id dish);

std::span<const Id> raw_market();  // the raw goods that the supermarket resells
bool is_edible(Id item);
float hunger_restore_hint(Id item);  // to choose between foods
float stamina_restore_hint(Id item);

// How many of a dish the stock covers.
int64_t max_craftable(const MarketStock& stock, std::span<const Need> needs);
// Prepared dishes and raw goods on sale now, in table order.
std::vector<const Dish*> available_dishes(const MarketStock& stock);
std::vector<Id> available_raw(const MarketStock& stock);
int64_t raw_buy_price(Id item, const MarketStock& stock);  // before the shop's event multipliers

// A player in the tutorial keeps the last wheat and corn, which a later step asks for.
bool tutorial_crop_eat_blocked(const Quest& active, Id item, int64_t held);
// What to eat when the player only says "eat": the most filling food of the bag. Or none.
Id pick_best_food(std::span<const ItemLine> inventory, const Quest& active);

}  // namespace MealCatalog
