/*
 * Answers questions about the player's bag, wardrobe and load by combining the last known state
 * with the catalogues; nothing here changes that state.
 */
#include "rules/own_player.h"

#include "rules/animals.h"
#include "rules/building_catalog.h"
#include "rules/clothes.h"
#include "rules/economy.h"
#include "rules/item_lines.h"
#include "rules/progression.h"

#include <algorithm>

int64_t OwnPlayer::inventory_qty(Id item_id) const { return item_qty(inventory, item_id); }
// Free default clothes count as owned without standing in the wardrobe.
bool OwnPlayer::owns_gear(Id gear_id) const {
    return ClothingCatalog::is_free_default(gear_id) || std::find(wardrobe.begin(), wardrobe.end(), gear_id) != wardrobe.end();
}
int OwnPlayer::carry_capacity() const { return ProgressionCatalog::carry_capacity(level); }
int64_t OwnPlayer::carry_weight_used() const { return TownEconomy::carried_weight(inventory); }

// The catalogue's order decides, not the bag's; an empty Id means that there is none.
Id OwnPlayer::first_animal_in_inventory() const {
    for (const Id animal : AnimalCatalog::all_ids())
        if (inventory_qty(animal) > 0) return animal;
    return {};
}
Id OwnPlayer::first_building_in_inventory() const {
    for (const Id building : BuildingCatalog::all_ids())
        if (inventory_qty(building) > 0) return building;
    return {};
}
