/*
 * Prices an item by asking one catalog after another; the first that knows it decides. Seeds,
 * meals and raw market goods follow the world event, while tools, fuel, soil, implements, animals
 * and buildings keep their listed price. The unlock level and delivery are looked up separately
 * and do not affect the price.
 */
#include "rules/shop_prices.h"

#include "rules/animals.h"
#include "rules/building_catalog.h"
#include "rules/crops.h"
#include "rules/implements.h"
#include "rules/meals.h"
#include "rules/plot_grid.h"

#include <algorithm>

namespace ShopPrices {
namespace {

struct Fixed {
    Id item;
    int gold;
};
constexpr Fixed FIXED[] = {
    {id("tool_axe"), 120}, {id("tool_hammer"), 95}, {id("tool_pickaxe"), 140}, {id("product_fuel"), FUEL_LITRE}, {PBC::TILE_SOIL, 5}};

// Fractions of a coin are dropped: 10 gold in a drought is 12.5 and costs 12.
int64_t times(int64_t gold, double mult) { return static_cast<int64_t>(static_cast<double>(gold) * mult); }

}  // namespace

double event_mult(Id event) {
    if (event == id("festival")) return 0.9;
    if (event == id("drought")) return 1.25;
    if (event == id("shortage")) return 1.5;
    // An event not named here, or none, leaves prices as they are.
    return event == id("abundance") ? 0.75 : 1;
}

int64_t unit_price(Id item, const Market& market) {
    const double mult = event_mult(market.world_event);
    if (const int64_t seed = CropCatalog::seed_shop_price(item); seed > 0) return times(seed, mult);
    if (const MealCatalog::Dish* dish = MealCatalog::dish_def(item)) return times(dish->price, mult);
    const auto raw = MealCatalog::raw_market();
    // Without a stock record the price is worked out from a default MarketStock.
    if (std::find(raw.begin(), raw.end(), item) != raw.end())
        return times(MealCatalog::raw_buy_price(item, market.stock ? *market.stock : MarketStock()), mult);
    for (const Fixed& fixed : FIXED)
        if (fixed.item == item) return fixed.gold;
    if (const auto* implement = FarmImplementCatalog::built_in(item)) return implement->price;
    if (const AnimalCatalog::AnimalDef* animal = AnimalCatalog::def(item)) return animal->price;
    const BuildingDef& building = BuildingCatalog::def(item);
    // Admin-only buildings and negative prices both end as 0, the sign that no shop sells the
    // item.
    return building.admin_only ? 0 : std::max(0, building.price);
}

int unlock_level(Id item) {
    if (CropCatalog::seed_shop_price(item) > 0) return CropCatalog::seed_unlock_level(item);
    // What is neither a seed nor a known building, such as a tool, is open from level 1.
    return BuildingCatalog::is_known(item) ? BuildingCatalog::def(item).unlock_level : 1;
}

bool is_delivered(Id item) {
    const BuildingDef& building = BuildingCatalog::def(item);
    // Whatever unit_price gives 0 for as a building is not delivered either.
    if (building.price <= 0 || building.admin_only) return false;
    switch (building.role) {
    case BuildingRole::house:
    case BuildingRole::house_floor:
    case BuildingRole::foundation:
    case BuildingRole::stairs:
    case BuildingRole::roof:
    case BuildingRole::decor:
    case BuildingRole::plant:
    case BuildingRole::furniture:
    case BuildingRole::light: return true;
    // Working buildings such as pens, silos and warehouses end here, and so does a role that is
    // added without being listed above.
    default: return false;
    }
}

}  // namespace ShopPrices
