/*
 * Works out what a truck may load and sell, how much it can carry, and the texts that go with it.
 * Capacity comes from the vehicle and its upgrade, and loads are weighed against it in packs or in
 * single units. The item lists derive from one another: the warehouse list is all loadable goods
 * without the silo's, and the supermarket's is that one without wood. Stone is in none of these
 * and has its own list, source and buyer.
 */
#include "rules/truck_cargo.h"

#include <algorithm>
#include <array>

#include "rules/economy.h"
#include "rules/items.h"
#include "rules/vehicle_upgrades.h"

namespace TruckCargo {
namespace {

constexpr Id WOOD = id("item_wood");
constexpr Id STONE = id("item_stone");
constexpr Id TRUCK_ROCKS = id("truck_rocks");
constexpr std::array ONLY_WOOD{WOOD};
constexpr std::array ONLY_STONE{STONE};
// These two decide where grain belongs: they are loaded from the silo, sold at the grain site, and
// taken out of the warehouse list.
constexpr std::array SILO_ITEMS{id("crop_wheat"), id("crop_corn")};

// clang-format off
constexpr Id PRODUCT_LOADABLE[] = {
    id("product_milk"),          id("product_egg"),          id("product_wool"),
    id("product_yarn"),          id("craft_scarf"),          id("product_bacon"),
    id("product_flour"),         id("product_beef"),         id("product_chicken"),
    id("product_pork"),          id("product_lamb"),         id("product_cheese_white"),
    id("product_cheese_yellow"), id("product_cheese_herb"),  id("product_cheese_spicy"),
    id("product_butter"),        id("product_yogurt"),       id("product_yogurt_strawberry"),
    id("product_yogurt_banana"), id("product_yogurt_mango"), id("product_yogurt_grape"),
};
// clang-format on

const std::array NAMES_OF_PLACES{SELL_SITE_SAWMILL,     SELL_SITE_GRAIN,  SELL_SITE_SUPERMARKET, SELL_SITE_CONSTRUCTION,
                                 LOAD_SOURCE_WAREHOUSE, LOAD_SOURCE_SILO, LOAD_SOURCE_INVENTORY};
// Has to stay below the array it is given, since objects in one file are initialised in the order
// of their definition.
const RegisterIds names(NAMES_OF_PLACES);

int base_capacity_kg(Id vehicle_id) {
    struct Row {
        Id vehicle;
        int kg;
    };
    // clang-format off
    static constexpr Row ROWS[] = {
        {id("car_06"), 500},      {id("car_07"), 500},           {id("car_pink_pickup"), 500},
        {id("car_tubicon"), 350}, {id("car_luxury_pickup"), 1500}, {id("truck_plane"), 1500},
        {TRUCK_ROCKS, 3500},      {id("car_sm09"), 200},         {id("car_sm02"), 100},
    };
    // clang-format on
    for (const Row& row : ROWS) {
        // Exact names come before the prefixes below; otherwise car_sm09 would get the 80 of its
        // family instead of its own 200.
        if (row.vehicle == vehicle_id) return row.kg;
    }
    const std::string_view name = vehicle_id.text();
    if (name.starts_with("harvester")) return 1000;
    if (name.starts_with("tractor")) return 800;
    return name.starts_with("car_sm") ? 80 : 250;
}

// Keeps the order of the first list.
std::vector<Id> without(Items items, Items left_out) {
    std::vector<Id> rest;
    std::copy_if(items.begin(), items.end(), std::back_inserter(rest),
                 [&](Id item) { return std::find(left_out.begin(), left_out.end(), item) == left_out.end(); });
    return rest;
}

}  // namespace

int capacity_kg(Id vehicle_id, int cargo_upgrade_pct) {
    return VehicleUpgradeCatalog::cargo_kg(base_capacity_kg(vehicle_id), cargo_upgrade_pct);
}

// Takes packs, while cargo_weight_kg takes single units; mixing them up would be wrong by the pack
// size. Zero or negative packs weigh nothing.
int64_t pack_weight(Id item_id, int64_t packs) { return packs > 0 ? packs * TownEconomy::pack_size(item_id) * UNIT_WEIGHT : 0; }

int64_t cargo_weight_kg(CargoLines cargo) {
    int64_t weight = 0;
    for (const ItemLine& line : cargo) weight += line.qty * UNIT_WEIGHT;
    return weight;
}

int64_t max_packs_for_item(Id item_id, int64_t capacity_left) {
    const int64_t weight = pack_weight(item_id, 1);
    // Only whole packs count: 100 left and 30 a pack allow 3. The test for a positive weight also
    // guards the division.
    return weight > 0 && capacity_left > 0 ? capacity_left / weight : 0;
}

Items silo_items() { return SILO_ITEMS; }

bool is_silo_item(Id item_id) { return std::find(SILO_ITEMS.begin(), SILO_ITEMS.end(), item_id) != SILO_ITEMS.end(); }

Items loadable_items() {
    // Built on the first call and kept for the rest of the run, so later calls cost nothing. Wood
    // and the products are fixed, while crops are taken from the priced items by their prefix, so
    // a newly priced crop can be loaded without a change here.
    static const std::vector<Id> items = [] {
        std::vector<Id> all{WOOD};
        all.insert(all.end(), std::begin(PRODUCT_LOADABLE), std::end(PRODUCT_LOADABLE));
        for (const Id item : TownEconomy::priced_items()) {
            if (item.text().starts_with("crop_")) all.push_back(item);
        }
        return all;
    }();
    return items;
}

Items warehouse_items() {
    static const std::vector<Id> items = without(loadable_items(), SILO_ITEMS);
    return items;
}

bool has_any(CargoLines bag, Items wanted) {
    return std::any_of(bag.begin(), bag.end(), [&](const ItemLine& line) {
        // Lines with a quantity of 0 do not count as having the item.
        return line.qty > 0 && std::find(wanted.begin(), wanted.end(), line.item_id) != wanted.end();
    });
}

Items load_items_for(Id source, Id vehicle_id) {
    // The rock truck takes only stone, whatever the source, and other vehicles get stone only from
    // the inventory. This test must come first, or a rock truck at the silo would be offered
    // grain.
    if (source == LOAD_SOURCE_INVENTORY || vehicle_id == TRUCK_ROCKS) return ONLY_STONE;
    // Any source other than the silo counts as the warehouse here, and load_source_title falls
    // back in the same way.
    return source == LOAD_SOURCE_SILO ? silo_items() : warehouse_items();
}

Items sell_items_for(Id site) {
    static const std::vector<Id> supermarket = without(warehouse_items(), ONLY_WOOD);
    if (site == SELL_SITE_SAWMILL) return ONLY_WOOD;
    if (site == SELL_SITE_CONSTRUCTION) return ONLY_STONE;
    if (site == SELL_SITE_GRAIN) return silo_items();
    // An unknown site buys nothing, so its list is empty.
    return site == SELL_SITE_SUPERMARKET ? Items(supermarket) : Items();
}

// The key is put together from the prefix and the site's suffix, as in "ui.truck.sell.grain". A
// new site needs its row here and its key under both prefixes.
Text sell_site_title(Id site, bool individual) {
    struct Row {
        Id site;
        const char* suffix;
    };
    // clang-format off
    static constexpr Row ROWS[] = {
        {SELL_SITE_SAWMILL, "sawmill"},
        {SELL_SITE_CONSTRUCTION, "construction"},
        {SELL_SITE_GRAIN, "grain"},
        {SELL_SITE_SUPERMARKET, "market"},
    };
    // clang-format on
    const std::string prefix = individual ? "ui.truck.direct." : "ui.truck.sell.";
    for (const Row& row : ROWS) {
        if (row.site == site) return Text(prefix + row.suffix);
    }
    return Text(prefix + "generic");
}

Text load_source_title(Id source) {
    if (source == LOAD_SOURCE_SILO) return Text("ui.truck.load.silo");
    if (source == LOAD_SOURCE_INVENTORY) return Text("ui.truck.load.inv");
    return Text("ui.truck.load.storage");
}

std::string cargo_summary_line(CargoLines cargo, int max_items) {
    std::string summary;
    int parts = 0;
    for (const ItemLine& line : cargo) {
        if (parts >= max_items) break;
        // Skipped lines do not count towards max_items, so the summary still fills up with later
        // ones.
        if (!line.item_id || line.qty <= 0) continue;
        const int pack = TownEconomy::pack_size(line.item_id);
        // Whole packs if there is at least one, else single units: with packs of 10, a quantity of
        // 25 shows 2 and a quantity of 7 shows 7.
        const int64_t shown = pack > 0 && line.qty >= pack ? line.qty / pack : line.qty;
        // The count is tested before it goes up, so the first part gets no separator.
        if (parts++) summary += " · ";
        summary += item_name(line.item_id).str() + " ×" + std::to_string(shown);
    }
    return summary;
}

// Suggests one item to cut when the selection is too heavy. With 100 left, 5 packs of 20 and 5
// packs of 10 weigh 150, so 50 are over. Both have 5 packs, the heavier wins, and 3 packs weighing
// 60 are to go.
Text overflow_hint(const Selection& selection, int64_t capacity_left) {
    int64_t need = 0;
    for (const auto& [item, packs] : selection) need += pack_weight(item, packs);
    const int64_t over = need - capacity_left;
    if (over <= 0) return {};

    // Of the item with the most packs, and of equally many the heavier, the player misses a few least.
    Id reduce;
    int64_t most = 0, pack = 0;
    for (const auto& [item, packs] : selection) {
        const int64_t weight = pack_weight(item, 1);
        // Items without packs or weight cannot lighten the load and are passed over; the rest must
        // beat the best so far in packs, or equal it and weigh more per pack.
        if (packs <= 0 || weight <= 0 || packs < most || (packs == most && weight <= pack)) continue;
        reduce = item;
        most = packs;
        pack = weight;
    }
    // Reached when nothing selected can be cut, for instance when the selection is empty and
    // capacity_left is already negative.
    if (!reduce) return Text("ui.truck.over.generic", {over});
    // Rounded up, as a part of a pack cannot be left behind, and held to the packs selected. Under
    // that limit the hint may free less than the excess, and the next call then names what else to
    // cut.
    const int64_t count = std::min(most, (over + pack - 1) / pack);
    if (count == 1) { return Text("ui.truck.over.one", {item_name(reduce), pack}); }
    return Text("ui.truck.over.n", {count, item_name(reduce), count * pack});
}

}  // namespace TruckCargo
