// The signed-in player as the server last told: purse, bag, looks, needs, tasks, and what follows from them.
#pragma once

#include "records/looks.h"
#include "records/plot.h"
#include "records/quest.h"

#include <string>
#include <vector>

struct OwnPlayer {
    bool is_admin = false;  // decides what is shown; the server checks the right itself
    int64_t gold = 0, xp = 0, spins = 0;
    int32_t level = 1, spins_cap = 50;
    int64_t spins_regen_at = 0;  // when the next spin comes, unix seconds; 0: none is due
    std::vector<ItemLine> inventory;
    int32_t my_review_stars = 0;
    Id preferred_seed;  // of this device, not of the account
    bool tutorial_hud_done = false;
    Gender character_gender = Gender::male;
    bool character_ready = true;
    Appearance appearance;
    EquippedGear equipped_gear;
    std::vector<Id> wardrobe;
    float hunger = 100, stamina = 100;
    Quest active_quest;
    std::vector<Quest> daily_quests;

    bool is_guided() const { return active_quest.tutorial() && !active_quest.completed; }  // by the newcomers' guide
    int64_t inventory_qty(Id item_id) const;
    bool owns_gear(Id gear_id) const;
    int carry_capacity() const;
    int64_t carry_weight_used() const;
    bool has_hammer() const { return holds_tool(id("tool_hammer")); }
    bool has_axe() const { return holds_tool(id("tool_axe")); }
    bool has_pickaxe() const { return holds_tool(id("tool_pickaxe")); }
    bool has_axe_in_inventory() const { return inventory_qty(id("tool_axe")) > 0; }
    bool has_pickaxe_in_inventory() const { return inventory_qty(id("tool_pickaxe")) > 0; }
    Id first_animal_in_inventory() const;
    Id first_building_in_inventory() const;

private:
    bool holds_tool(Id tool) const { return equipped_gear.tool == tool && inventory_qty(tool) > 0; }
};
