/*
 * Checks how much a vehicle may carry, which goods each place loads or sells, and what the player
 * is told about a load. Loads are counted in two ways: an ItemLine holds single pieces, a
 * Selection holds whole packs. The hint compares those packs with the room in kilograms.
 */
#include "rules/truck_cargo.h"
#include "tests/tables.h"

#include <gtest/gtest.h>

using namespace TruckCargo;

TEST(TruckCargo, vehiclesCarryTheirLoad) {
    const struct {
        const char* vehicle;
        int upgrade, kg;
    } cases[] = {
        {"car_sm03", 0, 80}, {"car_sm03", 12, 88}, {"car_sm02", 10, 111},     {"tractor_blue", 10, 881},   {"truck_plane", 35, 2026},
        {"car_06", 25, 625}, {"bicycle", 5, 263},  {"truck_rocks", 90, 4900}, {"harvester_blue", 0, 1000},
    };
    for (const auto& c : cases) EXPECT_EQ(capacity_kg(Id::of(c.vehicle), c.upgrade), c.kg) << c.vehicle;
}

TEST(TruckCargo, eachPlaceHasItsGoods) {
    EXPECT_EQ(loadable_items().size(), 46u);
    EXPECT_EQ(loadable_items().front(), id("item_wood"));
    EXPECT_EQ(loadable_items().back(), id("crop_cocoa"));
    EXPECT_EQ(load_items_for(LOAD_SOURCE_WAREHOUSE).size(), 44u);
    EXPECT_EQ(load_items_for(LOAD_SOURCE_SILO).size(), 2u);
    EXPECT_EQ(load_items_for(LOAD_SOURCE_SILO, id("truck_rocks")).front(), id("item_stone"));
    EXPECT_EQ(sell_items_for(SELL_SITE_SUPERMARKET).size(), 43u);
    EXPECT_TRUE(sell_items_for(id("harbour")).empty());
    // A site without goods still gets a generic title, so the screen has something to show.
    EXPECT_EQ(sell_site_title(id("harbour"), true).key(), "ui.truck.direct.generic");
}

TEST(TruckCargo, saysWhatToTakeOut) {
    const Tables texts;
    const Id milk = id("product_milk"), corn = id("crop_corn"), wood = id("item_wood");
    EXPECT_EQ(max_packs_for_item(wood, 149), 2);
    EXPECT_EQ(max_packs_for_item(id("tool_axe"), 149), 0);
    const ItemLine cargo[] = {{wood, 100}, {{}, 5}, {corn, 20}, {milk, 0}};
    // The line without an item still weighs its 5 kg.
    EXPECT_EQ(cargo_weight_kg(cargo), 125);
    const std::string summary = cargo_summary_line(cargo);
    // Wood is packed by 50, so 100 pieces read as 2; 20 corn is less than a pack of 30 and is
    // shown in pieces.
    EXPECT_NE(summary.find(" ×2 · "), std::string::npos) << summary;
    EXPECT_TRUE(summary.ends_with(" ×20")) << summary;

    const struct {
        Selection selection;
        int64_t room;
        const char* key;
        const char* ending;
    } cases[] = {
        {{{milk, 3}, {corn, 2}}, 120, "", ""},
        {{{milk, 3}, {corn, 2}}, 100, "ui.truck.over.one", "(+20 kg libres)"},
        {{{corn, 2}, {milk, 2}}, 50, "ui.truck.over.n", "(+60 kg libres)"},
        {{}, -5, "ui.truck.over.generic", "5 kg"},
    };
    for (const auto& c : cases) {
        // With room 50, two packs of corn and two of milk weigh 60 + 40, so 50 kg must go: both
        // corn packs free 60, both milk packs just 40.
        const Text hint = overflow_hint(c.selection, c.room);
        EXPECT_EQ(hint.key(), c.key);
        EXPECT_TRUE(hint.str().ends_with(c.ending)) << hint.str();
    }
}
