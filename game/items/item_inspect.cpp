/*
 * Turns an item id into texts, figures, a rarity and a price, from the rules' catalogues and two
 * small tables, without any state of its own. The start of the id, such as "building_", or a
 * catalogue entry decides each case, with a general answer where nothing special fits.
 * description() begins with desc(), which asks the seed and crop texts; stats() chooses its rows
 * by category and lets the add_ functions append theirs; worth() lets the price through only for
 * what can be sold.
 */
#include "game/items/item_inspect.h"

#include "base/duration.h"
#include "game/ui_kit/item_purpose.h"
#include "game/ui_kit/uit.h"
#include "rules/building_catalog.h"
#include "rules/crops.h"
#include "rules/economy.h"
#include "rules/items.h"
#include "rules/meals.h"
#include "rules/own_player.h"

#include <algorithm>
#include <cmath>

namespace {

using CropCatalog::FruitTree;
using CropCatalog::GroundCrop;
using InvCatalog::Category;

// The catalogue is looked up by seed, so finding the crop from its harvest means walking through
// the seeds. Null when no ground crop yields the item.
const GroundCrop* crop_of_harvest(Id item) {
    for (const Id seed : CropCatalog::ground_crop_seed_ids())
        if (const GroundCrop* crop = CropCatalog::crop_def(seed); crop && crop->harvest_item == item) return crop;
    return nullptr;
}
// The same search for trees, over the seeds that are built. Null when the item is no tree's fruit.
const FruitTree* tree_of_fruit(Id item) {
    for (const Id seed : CropCatalog::build_seed_ids())
        if (const FruitTree* tree = CropCatalog::fruit_tree_def(seed); tree && tree->fruit_item == item) return tree;
    return nullptr;
}

bool begins(Id item, std::string_view start) { return item.text().starts_with(start); }

Text gold_text(int64_t gold) { return {"shop.stat.gold", {gold}}; }

// clang-format off
// The first that fits.
const struct { const char* start; const char* key; } FAMILIES[] = {
    {"product_cheese_", "ui.inv.desc.cheese_4h"}, {"product_yogurt", "ui.inv.desc.dairy_4h"}, {"animal_", "ui.inv.desc.animal"},
    {"building_", "ui.inv.desc.building"}, {"implement_", "ui.inv.desc.implement"}, {"product_", "ui.inv.desc.product"},
};
// Of what the town has no price for.
const struct { Id item; int gold; } SELL_PRICES[] = {
    {id("seed_wheat"), 5}, {id("seed_tree"), 20}, {id("tool_axe"), 60}, {id("tool_hammer"), 55}, {id("tool_pickaxe"), 70},
    {id("item_wood"), 0}, {id("item_stone"), 0}, {id("item_salt"), 8}, {id("product_fuel"), 0},
    {id("animal_cow"), 200}, {id("animal_hen"), 80}, {id("animal_pig"), 160}, {id("animal_sheep"), 140},
};
// clang-format on

}  // namespace

namespace ItemInspect {

// An empty text means that nothing special is known, and description() then goes on looking. Wheat
// and corn are tested before the general "crop_" case, which would otherwise take them.
Text desc(Id item) {
    if (Text seed = seed_blurb(item); !seed.empty()) return seed;
    if (item == id("crop_wheat")) return {"ui.inv.desc.crop_wheat", {TownEconomy::CROP_PACK_SIZE}};
    if (item == id("crop_corn")) return {"ui.inv.desc.crop_corn", {TownEconomy::CROP_PACK_SIZE}};
    return begins(item, "crop_") ? crop_blurb(item) : Text();
}

// Covers ground crops, fruit trees and the lumber tree, each from its own definition; empty for
// anything else, which desc() relies on to try the crops next.
Text seed_blurb(Id item) {
    if (const GroundCrop* crop = CropCatalog::crop_def(item))
        return Text::pattern("%s %s", {Text("ui.inv.desc.crop_seed"), Text("shop.desc.seed_grow", {crop->sell_gold})});
    if (const FruitTree* tree = CropCatalog::fruit_tree_def(item))
        return {"ui.inv.desc.fruit_seed",
                {duration_text(tree->mature_sec), tree->fruit_qty, duration_text(tree->fruit_cooldown_sec), tree->sell_gold}};
    if (item == CropCatalog::LUMBER_TREE.seed) return {"ui.inv.desc.seed_tree_grow", {duration_text(CropCatalog::LUMBER_TREE.mature_sec)}};
    return {};
}

Text crop_blurb(Id item) {
    const int gold = CropCatalog::harvest_item_sell_gold(item);
    // Without a price there is no sentence to fill, so the text stays empty.
    return gold > 0 ? Text("ui.inv.desc.crop_harvest", {gold}) : Text();
}

void add_seed_stats(StatRows& stats, Id item) {
    // Rows are appended to those already there. A seed that none of the three branches knows adds
    // nothing.
    const Text growth("shop.stat.growth"), sells("ui.inv.stat.harvest_sell");
    if (const GroundCrop* crop = CropCatalog::crop_def(item)) {
        stats.emplace_back(growth, Text::plain(duration_text(crop->grow_sec)));
        stats.emplace_back(sells, gold_text(crop->sell_gold));
    } else if (const FruitTree* tree = CropCatalog::fruit_tree_def(item)) {
        stats.emplace_back(growth, Text::plain(duration_text(tree->mature_sec)));
        stats.emplace_back(Text("ui.inv.stat.fruit_every"), Text::plain(duration_text(tree->fruit_cooldown_sec)));
        stats.emplace_back(sells, gold_text(tree->sell_gold));
    } else if (item == CropCatalog::LUMBER_TREE.seed) {
        stats.emplace_back(growth, Text::plain(duration_text(CropCatalog::LUMBER_TREE.mature_sec)));
    }
}

void add_crop_stats(StatRows& stats, Id item) {
    // Growth time for a harvest, the time between two yields for a fruit. Products that are
    // neither, such as those of animals, get no row.
    if (const GroundCrop* crop = crop_of_harvest(item))
        stats.emplace_back(Text("shop.stat.growth"), Text::plain(duration_text(crop->grow_sec)));
    else if (const FruitTree* tree = tree_of_fruit(item))
        stats.emplace_back(Text("ui.inv.stat.fruit_every"), Text::plain(duration_text(tree->fruit_cooldown_sec)));
}

void add_food_stats(StatRows& stats, Id item) {
    if (!MealCatalog::is_edible(item)) return;
    // Rounded to whole points, halves away from zero: 12.5 is shown as +13.
    const auto points = [](float value) { return Text::pattern("+%d", {std::lround(value)}); };
    stats.emplace_back("shop.stat.hunger", points(MealCatalog::hunger_restore_hint(item)));
    stats.emplace_back("shop.stat.stamina", points(MealCatalog::stamina_restore_hint(item)));
}

// 0 stands for "not from a ground crop", which includes the fruit of trees.
int ground_grow_sec_for_harvest(Id item) {
    const GroundCrop* crop = crop_of_harvest(item);
    return crop ? crop->grow_sec : 0;
}

// For buildings the price decides: 500 is epic, 499 and 250 are rare, 249 and less uncommon. The
// words returned are what rarity_label() and rarity_color() compare with, so they must change
// together.
const char* rarity(Id item) {
    if (begins(item, "building_")) {
        const int price = BuildingCatalog::def(item).price;
        return price >= 500 ? "epic" : price >= 250 ? "rare" : "uncommon";
    }
    return begins(item, "tool_") || begins(item, "animal_") ? "uncommon" : "common";
}

// A word that is not known counts as common, here and in rarity_color().
Text rarity_label(std::string_view rarity) {
    if (rarity == "uncommon") return "ui.inv.rarity.uncommon";
    if (rarity == "rare") return "ui.inv.rarity.rare";
    return rarity == "epic" ? "ui.inv.rarity.epic" : "ui.inv.rarity.common";
}

Color rarity_color(std::string_view rarity) {
    if (rarity == "uncommon") return UIT::C_HUD_ACCENT;
    if (rarity == "rare") return {0.55f, 0.75f, 1};
    return rarity == "epic" ? Color(0.82f, 0.62f, 1) : UIT::C_MUTED;
}

Text field_work(FarmImplementCatalog::FieldMode mode) {
    // Indexed by the value of FieldMode, so the words must keep the order of that enum.
    static constexpr const char* WORDS[] = {"ui.veh.plow_free", "ui.veh.clear_spoiled", "ui.veh.harvest_hopper", "shop.stat.val.sow"};
    return WORDS[static_cast<size_t>(mode)];
}

// Goes from the special to the general and always ends with some text.
Text description(Id item) {
    if (Text known = desc(item); !known.empty()) return known;
    // Looks at the first character, so item_purpose() has to answer with an empty string, not
    // null, when it knows nothing.
    if (const char* purpose = item_purpose(item); *purpose) return purpose;
    if (const auto implement = FarmImplementCatalog::get_def(item); implement && implement->work_cells >= 2)
        return "ui.inv.desc.implement_wide";
    // The first match wins, so "product_cheese_" has to stand before "product_", which fits the
    // same ids.
    for (const auto& family : FAMILIES)
        if (begins(item, family.start)) return family.key;
    return "ui.inv.desc.generic";
}

StatRows stats(const OwnPlayer& owner, Id item, int64_t qty) {
    // The quantity comes first for every item, then the type, then what the category adds. Items
    // of the category "other" keep the quantity alone.
    StatRows rows{{"ui.inv.stat.qty", Text::pattern("%'d", {qty})}};
    const auto type = [&](const char* key) { rows.emplace_back("ui.inv.stat.type", Text(key)); };
    switch (InvCatalog::category(item)) {
    case Category::seeds:
        type("ui.inv.stat.seed");
        add_seed_stats(rows, item);
        break;
    case Category::tools:
        type("ui.inv.stat.tool");
        // The state is shown only for the tool in hand; one that is not equipped has no such row.
        if (owner.equipped_gear.tool == item) rows.emplace_back("ui.inv.stat.state", "ui.inv.stat.equipped");
        if (const auto* implement = FarmImplementCatalog::built_in(item))
            rows.emplace_back("shop.stat.work", field_work(implement->field_mode));
        break;
    case Category::materials:
        type("ui.inv.stat.material");
        // The quantity itself is given as the weight: 12 of an "item_" are shown with 12.
        if (begins(item, "item_")) rows.emplace_back("ui.inv.stat.weight", Text("ui.inv.stat.weight_kg", {qty}));
        break;
    case Category::buildings:
        type("ui.inv.stat.building");
        rows.emplace_back("ui.inv.stat.level", Text("shop.stat.lv", {BuildingCatalog::def(item).unlock_level}));
        break;
    case Category::animals: type("ui.inv.stat.animal"); break;
    case Category::products:
        type("ui.inv.stat.product");
        add_food_stats(rows, item);
        add_crop_stats(rows, item);
        break;
    case Category::other: break;
    }
    return rows;
}

int64_t sell_price(Id item) {
    // The town's price goes before the table. A 0 in the table is an answer too: when the town has
    // no price for wood, the result is 0 and not the general 5.
    if (const int gold = TownEconomy::sell_unit_gold(item); gold > 0) return gold;
    for (const auto& row : SELL_PRICES)
        if (row.item == item) return row.gold;
    if (!begins(item, "building_")) return 5;
    const int price = BuildingCatalog::def(item).price;
    // A quarter of the price, rounded down, but at least 1: 250 gives 62, and 3 gives 1. A
    // building without a price counts as 50, which gives 12.
    return std::max(1, (price > 0 ? price : 50) / 4);
}

// sell_price() has a figure even for things that cannot be sold, so those are set to 0 here.
int64_t worth(Id item) { return TownEconomy::is_sellable(item) ? sell_price(item) : 0; }

}  // namespace ItemInspect
