// What players read about an item: its rarity, what it is for, how long it grows, what it is worth. Bag, shops and trade
// ask here, so that one thing is described in one way.
#pragma once

#include "base/text.h"
#include "records/plot.h"
#include "rules/implements.h"

#include <utility>
#include <vector>

struct OwnPlayer;
struct Color;

using StatRows = std::vector<std::pair<Text, Text>>;  // label, value

namespace ItemInspect {

// --- seeds and harvests; empty for all others ---
Text desc(Id item);
Text seed_blurb(Id item);
Text crop_blurb(Id item);
void add_seed_stats(StatRows& stats, Id item);
void add_crop_stats(StatRows& stats, Id item);
void add_food_stats(StatRows& stats, Id item);  // what eating it does
int ground_grow_sec_for_harvest(Id item);       // 0: grows in no bed

// --- everything ---
const char* rarity(Id item);  // "common", "uncommon", "rare" or "epic"
Text rarity_label(std::string_view rarity);
Color rarity_color(std::string_view rarity);
Text field_work(FarmImplementCatalog::FieldMode mode);  // what an implement does
Text description(Id item);
StatRows stats(const OwnPlayer& owner, Id item, int64_t qty);
int64_t sell_price(Id item);  // shown only; the town's shops settle what they pay
int64_t worth(Id item);       // the same; 0 for what the town does not buy by the piece

}  // namespace ItemInspect
