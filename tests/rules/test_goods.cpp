/*
 * Checks the rules for goods: seeds, bags of items, trees, what the town pays, item names, meals
 * and shop prices. One figure runs through several tests, the town's pay for a piece, which rises
 * as stock falls. It is worked out from a Market, which points to a MarketStock and names an
 * event. The prices of raw food, and of milk and eggs in the shop, build on that pay. Tests that
 * compare wording through str() hold a Tables object from their first line.
 */
#include "rules/animals.h"
#include "rules/crops.h"
#include "rules/economy.h"
#include "rules/item_lines.h"
#include "rules/items.h"
#include "rules/meals.h"
#include "rules/shop_prices.h"
#include "rules/trees.h"
#include "tests/tables.h"

#include <gtest/gtest.h>

TEST(Crops, seedsAndWhatTheyYield) {
    const Tables texts;
    using namespace CropCatalog;
    const auto seeds = build_seed_ids();
    ASSERT_EQ(seeds.size(), 25u);
    EXPECT_EQ(seeds.front().text(), "seed_wheat");
    EXPECT_EQ(seeds[20].text(), "seed_tree");
    EXPECT_EQ(seeds.back().text(), "seed_achiote");

    EXPECT_EQ(seed_unlock_level(id("seed_apple")), 4);
    EXPECT_EQ(seed_unlock_level(id("seed_tree")), 2);
    // An id that is no seed gets a level of its own instead of 0, which would read as open from
    // the start.
    EXPECT_EQ(seed_unlock_level(id("tool_axe")), NEVER_UNLOCKED);
    EXPECT_EQ(seed_shop_price(id("seed_corn"), 5), 70);
    EXPECT_EQ(seed_shop_price(id("seed_tree"), 3), 60);
    EXPECT_EQ(seed_shop_price(id("crop_corn")), 0);
    // Quantity times unit price can pass the range of int64_t here, and a wrapped product could
    // come out small or negative.
    EXPECT_GT(seed_shop_price(id("seed_cocoa"), INT64_MAX / 2), INT64_MAX / 4) << "a huge order must not turn cheap";

    EXPECT_EQ(grow_sec_for_crop_type(id("seed_cocoa")), 28800);
    // Seed and crop lead to the same entry, so a caller may ask with either id. The apple seed,
    // which grows into a tree, falls back on the time of wheat.
    EXPECT_EQ(grow_sec_for_crop_type(id("crop_cocoa")), 28800);
    EXPECT_EQ(grow_sec_for_crop_type(id("seed_apple")), WHEAT_GROW_SEC);
    EXPECT_EQ(harvest_item_sell_gold(id("crop_banana")), 35);
    EXPECT_EQ(harvest_item_sell_gold(id("seed_wheat")), 0);
    // Lumber bears no fruit, so callers must be ready for a null pointer.
    EXPECT_EQ(fruit_def_for_kind(id("lumber")), nullptr);
    EXPECT_EQ(crop_label(id("seed_corn")).str(), "Maíz");
    // The label names the plant and not its fruit: a banana seed grows into a "Platanero".
    EXPECT_EQ(crop_label(id("seed_banana")).str(), "Platanero");
}

TEST(ItemLines, eachItemOnceAndNoneUsedUp) {
    std::vector<ItemLine> bag = {{id("crop_wheat"), 2}, {id("crop_corn"), 5}};
    add_items(bag, id("crop_wheat"), 3);
    // A line that falls to 0 is taken out of the bag, and taking from an item that is not there
    // adds no line. That leaves wheat and onion, hence the size of 2 below.
    add_items(bag, id("crop_corn"), -5);
    add_items(bag, id("crop_grape"), -1);
    add_items(bag, id("crop_onion"), 4);
    ASSERT_EQ(bag.size(), 2u);
    EXPECT_EQ(item_qty(bag, id("crop_wheat")), 5);
    EXPECT_EQ(item_qty(bag, id("crop_onion")), 4);
    EXPECT_EQ(item_qty(bag, id("crop_corn")), 0);
}

TEST(Crops, defaultSeedIsOneThatIsHeld) {
    using CropCatalog::first_owned_ground_seed;
    const std::vector<ItemLine> bag = {{id("tool_axe"), 1}, {id("seed_cocoa"), 2}, {id("seed_corn"), 1}, {id("seed_wheat"), 0}};
    EXPECT_EQ(first_owned_ground_seed(id("seed_cocoa"), bag), id("seed_cocoa"));
    // Wheat has a line but a quantity of 0, so it does not count as held. Cocoa lies before corn
    // in the bag, yet corn is chosen: the order of the bag does not decide.
    EXPECT_EQ(first_owned_ground_seed(id("seed_wheat"), bag), id("seed_corn"));
    // The axe is held but is no ground seed, so asking for it leads to the same substitute.
    EXPECT_EQ(first_owned_ground_seed(id("tool_axe"), bag), id("seed_corn"));
    EXPECT_EQ(first_owned_ground_seed(id("seed_wheat"), {}), Id{});
}

TEST(Trees, growByTheirKind) {
    using namespace TreeCatalog;
    struct Case {
        // Seconds since planting. A stage begins exactly on its limit: lumber is a sapling at 59
        // and young at 60. A negative time, as from a clock set back, counts as a sapling, and an
        // unknown kind ripens as fast as lumber.
        double elapsed;
        Id kind;
        TreeStage stage;
    };
    // clang-format off
    const Case cases[] = {
        {-5, id("lumber"), TreeStage::sapling},         {59, id("lumber"), TreeStage::sapling},
        {60, id("lumber"), TreeStage::young},           {180, id("lumber"), TreeStage::mature},
        {599, id("fruit_apple"), TreeStage::sapling},   {14399, id("fruit_apple"), TreeStage::young},
        {14400, id("fruit_apple"), TreeStage::mature},  {180, id("fruit_unheard_of"), TreeStage::mature},
    };
    // clang-format on
    for (const Case& c : cases) EXPECT_EQ(stage_for_elapsed(c.elapsed, c.kind), c.stage) << c.elapsed << c.kind.text();

    EXPECT_EQ(stage_deadline_unix(TreeStage::sapling, 1000, id("fruit_coconut")), 1900);
    // Both deadlines count from planting, not from the start of the stage: a coconut leaves the
    // sapling stage after 900 seconds and the young one after 21600, so 1000 becomes 1900 and
    // 22600.
    EXPECT_EQ(stage_deadline_unix(TreeStage::young, 1000, id("fruit_coconut")), 22600);
    // A mature tree has no next stage, so the planting time comes back unchanged; a planting time
    // of 0 likewise stays 0.
    EXPECT_EQ(stage_deadline_unix(TreeStage::mature, 1000), 1000);
    EXPECT_EQ(stage_deadline_unix(TreeStage::young, 0), 0);
    // This is the length of one stage alone: an apple tree is young from 600 to 14400 seconds,
    // which makes 13800.
    EXPECT_EQ(stage_countdown_sec(TreeStage::young, id("fruit_apple")), 13800);
    // No stage at all means a felled tree, shown as a stump. The kind still matters then, as it
    // sets the scale.
    EXPECT_EQ(stage_model(std::nullopt).path, "assets/models/nature/Stump_01.glb");
    EXPECT_FLOAT_EQ(stage_model(std::nullopt, id("fruit_apple")).scale, 0.405f);
    EXPECT_EQ(stage_model(TreeStage::mature, Id{}).path, "assets/models/nature/Tree_05.glb");
}

TEST(Economy, salesFollowStockAndEvents) {
    const Tables texts;
    using namespace TownEconomy;
    const MarketStock stock = [] {
        MarketStock s;
        s[id("crop_wheat")] = 50;
        s[id("product_milk")] = 120;
        s[id("crop_apple")] = 10;
        s[id("crop_carrot")] = 33;
        return s;
    }();
    // A Market keeps a pointer to the stock, so the stock has to outlive all three. They differ in
    // the event alone, and rain must leave prices as they are.
    const Market now{&stock, {}}, boom{&stock, id("price_boom")}, rain{&stock, id("rain")};
    struct Case {
        Id item;
        int64_t qty;
        // The rows refer to the markets above. The Market{} in the last row lives as long as the
        // array, because brace initialization of an aggregate extends the life of a temporary
        // bound to a reference member.
        const Market& market;
        int64_t wholesale, direct;
    };
    // clang-format off
    const Case cases[] = {
        {id("crop_wheat"), 30, now, 240, 168},
        {id("crop_wheat"), 30, boom, 480, 336},
        {id("crop_wheat"), 30, rain, 240, 168},
        {id("crop_tomato"), 60, now, 14400, 10080},       // none in stock pays threefold
        {id("product_milk"), 20, now, 240, 168},
        {id("crop_carrot"), 30, now, 1544, 1071},          // 1544.4; by the piece 51.48 is cut to 51
        {id("crop_carrot"), 40, now, NO_WHOLE_PACKS, 1428},
        {id("crop_apple"), 1, now, NO_WHOLE_PACKS, 87},    // 45 x 2.8 lies just below 126
        {id("item_wood"), 100, now, 666, 466},
        {id("item_wood"), 100, boom, 1332, 932},
        {id("item_wood"), 7, now, NO_WHOLE_PACKS, 32},
        {id("item_stone"), 50, now, 80, 56},
        {id("product_fuel"), 20, now, 0, 0},               // bought, for nothing
        {id("tool_axe"), 30, now, NO_WHOLE_PACKS, 0},
        {id("crop_wheat"), 0, now, 0, 0},
        {id("crop_wheat"), 30, Market{}, 120, 84},
    };
    // clang-format on
    for (const Case& c : cases) {
        // Pay is multiplied by 3 − stock / 50, and by no less than 1: wheat is worth 4, so at a
        // stock of 50 it brings 8 each and 240 for 30. A market without a stock pointer pays the
        // plain 4. Wholesale cuts fractions from the total and refuses quantities that are not
        // whole packs.
        EXPECT_EQ(sell_total_gold(c.item, c.qty, c.market), c.wholesale) << c.item.text() << " x" << c.qty;
        // Direct sale pays 70 percent and takes any quantity. For carrots the piece price is cut
        // first: 51 × 30 × 0.7 = 1071. Wood keeps its fraction: 7 × 6.66 × 0.7 = 32.6 becomes 32,
        // where 6 a piece would give 29.
        EXPECT_EQ(direct_total_gold(c.item, c.qty, c.market), c.direct) << c.item.text() << " x" << c.qty;
    }
    // Rounded down to whole packs of 30, so 89 gives 60; stone goes by 50, so 49 gives none.
    EXPECT_EQ(max_sell_qty(id("crop_corn"), 89), 60);
    EXPECT_EQ(max_sell_qty(id("item_stone"), 49), 0);
    EXPECT_EQ(sell_label(id("crop_corn")).str(), "Vender lote ×30");
    for (Id seed : CropCatalog::ground_crop_seed_ids()) {
        const CropCatalog::GroundCrop* crop = CropCatalog::crop_def(seed);
        // The price stands in the crop's entry and is also found through the harvested item. Both
        // ways must agree, or fields and market would show different gold.
        EXPECT_EQ(sell_unit_gold(crop->harvest_item), crop->sell_gold) << seed.text();
    }
}

TEST(Items, drawersNamesAndTrade) {
    const Tables texts;
    using InvCatalog::Category;
    struct Case {
        Id item;
        Category category;
        bool tradeable;
    };
    // clang-format off
    const Case cases[] = {
        {id("seed_tree"), Category::seeds, true},         {id("implement_planter"), Category::tools, false},
        {id("item_salt"), Category::materials, false},    {id("tile_soil"), Category::materials, false},
        {id("building_barn_l1"), Category::buildings, false}, {id("dish_fried_egg"), Category::products, true},
        {id("animal_cow"), Category::animals, false},     {id("craft_scarf"), Category::other, false},
        {Id{}, Category::other, false},
    };
    // clang-format on
    for (const Case& c : cases) {
        EXPECT_EQ(InvCatalog::category(c.item), c.category) << c.item.text();
        // The category does not settle trade: salt is a material and still may not be traded,
        // while a seed may.
        EXPECT_EQ(InvCatalog::is_tradeable(c.item), c.tradeable) << c.item.text();
    }
    EXPECT_EQ(item_name(id("seed_carrot")).str(), "Semilla de zanahoria");
    EXPECT_EQ(item_name(id("dish_corn_bread")).str(), "Arepa de maíz");
    EXPECT_EQ(item_name(id("implement_planter")).str(), "Sembradora");
    EXPECT_EQ(item_name(id("building_barn_l2")).str(), "Corral grande");
    EXPECT_EQ(item_name(Id::of("tool_fuel_can")).str(), "Bidón de gasolina");
    // An id without a text gets a name made from its parts: digits are split off, repeated
    // underscores count as one gap, and each word starts with a capital.
    EXPECT_EQ(item_name(Id::of("thing2__OF")).str(), "Thing 2 Of");
    EXPECT_EQ(item_name({}).str(), "");
}

TEST(Meals, whatTheSupermarketSells) {
    using namespace MealCatalog;
    MarketStock stock;
    stock[id("crop_apple")] = 11;
    stock[id("crop_banana")] = 5;
    stock[id("crop_grape")] = 2;
    EXPECT_EQ(max_craftable(stock, dish_def(id("dish_fruit_bowl"))->needs), 1);
    // A dish that needs nothing could be made without end, so an empty list gives 0.
    EXPECT_EQ(max_craftable(stock, {}), 0);
    const Need apple{"crop_apple", 1};
    stock[id("crop_apple")] = 5'000'000;
    // The count is capped, here well below the 5,000,000 apples at hand.
    EXPECT_EQ(max_craftable(stock, {&apple, 1}), 999'999);
    stock[id("crop_apple")] = 11;
    std::string names;
    for (const Dish* dish : available_dishes(stock)) names += std::string(dish->dish.text) + " ";
    // One string checks both which dishes can be made and their order.
    EXPECT_EQ(names, "dish_apple_pie dish_fruit_bowl dish_apple_juice ");
    EXPECT_EQ(available_raw(stock).size(), 3u);

    stock[id("product_milk")] = 50;
    stock[id("product_cheese_herb")] = 100;
    stock[id("crop_apple")] = 10;
    struct Case {
        Id item;
        int64_t price;
    };
    // Raw food costs 1.5 times the town's pay plus 2. Wheat is out of stock: 4 × 3 = 12, and 18 +
    // 2 = 20. Apples at a stock of 10 pay 125 after the cut, and 187.5 + 2 gives 189. The axe is
    // no food and has no price.
    for (const Case& c : {Case{id("crop_wheat"), 20}, Case{id("product_milk"), 38}, Case{id("item_salt"), 38},
                          Case{id("product_cheese_herb"), 722}, Case{id("crop_apple"), 189}, Case{id("tool_axe"), 0}})
        EXPECT_EQ(raw_buy_price(c.item, stock), c.price) << c.item.text();
}

TEST(Meals, theTutorialKeepsTheLastGrain) {
    using namespace MealCatalog;
    Quest quest;
    const std::vector<ItemLine> bag = {{id("crop_carrot"), 9}, {id("crop_wheat"), 2}, {id("product_milk"), 1}, {id("crop_banana"), 4}};
    EXPECT_EQ(pick_best_food(bag, quest), id("product_milk")) << "of equally filling ones the first";
    EXPECT_EQ(pick_best_food({}, quest), Id{});

    EXPECT_FALSE(tutorial_crop_eat_blocked(quest, id("crop_wheat"), 2)) << "without a quest";
    // The block needs both the tutorial and its sowing step. The last two wheat are then kept for
    // sowing; a third may be eaten, and so may other crops.
    quest.quest_id = "tutorial";
    quest.trigger = "sow";
    EXPECT_TRUE(tutorial_crop_eat_blocked(quest, id("crop_wheat"), 2));
    EXPECT_FALSE(tutorial_crop_eat_blocked(quest, id("crop_wheat"), 3));
    EXPECT_FALSE(tutorial_crop_eat_blocked(quest, id("crop_potato"), 1));
    const std::vector<ItemLine> grain = {{id("crop_wheat"), 2}};
    // The automatic choice obeys the same block, so it would rather offer nothing than the grain
    // that must be sown.
    EXPECT_EQ(pick_best_food(grain, quest), Id{});
    quest.trigger = "sell_wood";
    EXPECT_EQ(pick_best_food(grain, quest), id("crop_wheat"));
}

TEST(ShopPrices, followTheDayAndTheStock) {
    MarketStock stock;
    stock[id("product_milk")] = 100;
    // clang-format off
    const struct { Id item, event; int64_t price; } cases[] = {
        {id("seed_wheat"), {}, 3}, {id("seed_carrot"), id("drought"), 20},
        {id("product_milk"), {}, 20},        {id("product_milk"), id("shortage"), 30},  // 12 x 1.5 + 2
        {id("product_egg"), {}, 29},         // none left: 18 x 1.5 + 2
        {id("tool_axe"), id("shortage"), 120}, {id("product_fuel"), {}, 14},
        {id("building_pet_den"), {}, 0},     {id("crop_of_the_moon"), {}, 0},
    };
    // clang-format on
    for (const auto& c : cases) EXPECT_EQ(ShopPrices::unit_price(c.item, {&stock, c.event}), c.price) << c.item.text();
    // Shipping is 30 percent rounded up: 101 gives 30.3 and so 31, while 10 must stay at exactly
    // 3.
    for (const auto& [price, shipping] : {std::pair(10, 3), {100, 30}, {101, 31}, {3, 1}, {0, 0}})
        EXPECT_EQ(ShopPrices::ship_unit_cost(price), shipping) << price;
    EXPECT_TRUE(ShopPrices::is_delivered(id("building_house_01")));
    EXPECT_FALSE(ShopPrices::is_delivered(id("building_silo_l1")));
    EXPECT_EQ(ShopPrices::unlock_level(id("seed_cocoa")), CropCatalog::seed_unlock_level(id("seed_cocoa")));
}
