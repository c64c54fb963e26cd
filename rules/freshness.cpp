/*
 * Goods fall by id into shelf lives of 2, 3 or 4 hours, and all others keep for ever. How cold a
 * plot can keep them is read off its buildings on each call.
 */
#include "rules/freshness.h"

#include "rules/building_place.h"

int Freshness::hours(Id item) {
    static constexpr Id MEATS[] = {id("product_bacon"), id("product_beef"), id("product_chicken"), id("product_pork"), id("product_lamb")};
    if (item == id("product_milk") || item == id("product_egg")) return 2;
    for (const Id meat : MEATS)
        if (item == meat) return 3;
    // Cheeses and yogurts go by the start of their id, so a new flavour needs no entry here.
    const std::string_view name = item.text();
    return item == id("product_butter") || name.starts_with("product_cheese") || name.starts_with("product_yogurt") ? 4 : 0;
}

FridgeTier Freshness::cold_of(const std::vector<Building>& buildings) {
    FridgeTier best = FridgeTier::none;
    for (const Building& building : buildings) {
        const FridgeTier fridge = BuildingCatalog::def(building.building_id).cold_tier;
        // Relies on FridgeTier being ordered from worst to best.
        if (fridge > best && BuildingCatalog::point_in_any_warehouse(buildings, {building.pos_x, building.pos_y, building.pos_z}))
            best = fridge;
    }
    return best;
}
