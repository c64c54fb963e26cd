/*
 * Ground crops and fruit trees lie in constant tables, the lumber tree in a single constant of the
 * header, and indexes laid out while compiling find a row by seed, harvest item, fruit or tree
 * kind. Pointers returned lead into those tables and stay valid. Prices and levels are found by
 * asking the kinds of plant one after another, so a seed id must belong to one kind only. The
 * order of the rows counts too: the seed lists and the default choice for sowing follow it.
 */
#include "rules/crops.h"

#include "rules/id_table.h"
#include "rules/item_lines.h"

namespace CropCatalog {
namespace {

// clang-format off
constexpr GroundCrop CROPS[] = {
    {"seed_wheat", 90, 1, 3, "crop_wheat", 4},
    {"seed_corn", 600, 2, 14, "crop_corn", 10},
    {"seed_carrot", 1500, 2, 16, "crop_carrot", 22},
    {"seed_potato", 2700, 3, 28, "crop_potato", 40},
    {"seed_onion", 3600, 3, 32, "crop_onion", 52},
    {"seed_strawberry", 3600, 4, 45, "crop_strawberry", 70},
    {"seed_tomato", 5400, 4, 50, "crop_tomato", 80},
    {"seed_watermelon", 7200, 5, 80, "crop_watermelon", 140},
    {"seed_sweet_pepper", 9000, 6, 95, "crop_sweet_pepper", 185},
    {"seed_pepper", 9000, 6, 90, "crop_pepper", 180},
    {"seed_grape", 10800, 6, 110, "crop_grape", 220},
    {"seed_pumpkin", 18000, 7, 160, "crop_pumpkin", 400},
    {"seed_sunflower", 18000, 7, 170, "crop_sunflower", 430},
    {"seed_eggplant", 18000, 7, 155, "crop_eggplant", 390},
    {"seed_pineapple", 18000, 8, 180, "crop_pineapple", 420},
    {"seed_mango", 18000, 8, 190, "crop_mango", 430},
    {"seed_garlic", 28800, 9, 240, "crop_garlic", 650},
    {"seed_yuca", 28800, 9, 250, "crop_yuca", 670},
    {"seed_coffee", 28800, 10, 280, "crop_coffee", 720},
    {"seed_cocoa", 28800, 10, 300, "crop_cocoa", 760},
};
// clang-format on

// clang-format off
constexpr FruitTree FRUIT_TREES[] = {
    {"seed_apple", "fruit_apple", 600, 14400, 4, 120, "crop_apple", 3, 7200, 45},
    {"seed_banana", "fruit_banana", 720, 18000, 5, 160, "crop_banana", 4, 7800, 35},
    {"seed_coconut", "fruit_coconut", 900, 21600, 7, 220, "crop_coconut", 2, 9000, 55},
    {"seed_achiote", "fruit_achiote", 720, 18000, 5, 180, "crop_achiote", 3, 7200, 65},
};
// clang-format on

constexpr IdTable BY_SEED(CROPS, &GroundCrop::seed);
// A second index over the same rows, for callers that hold the harvested item instead of the seed.
constexpr IdTable BY_HARVEST(CROPS, &GroundCrop::harvest_item);
constexpr IdTable FRUIT_BY_SEED(FRUIT_TREES, &FruitTree::seed);
constexpr IdTable FRUIT_BY_ITEM(FRUIT_TREES, &FruitTree::fruit_item);
constexpr IdTable FRUIT_BY_KIND(FRUIT_TREES, &FruitTree::tree_kind);

constexpr IdName LUMBER_NAMES[] = {LUMBER_TREE.seed, LUMBER_TREE.tree_kind};
const RegisterIds NAMES[] = {{CROPS, &GroundCrop::seed},           {CROPS, &GroundCrop::harvest_item},
                             {FRUIT_TREES, &FruitTree::seed},      {FRUIT_TREES, &FruitTree::fruit_item},
                             {FRUIT_TREES, &FruitTree::tree_kind}, RegisterIds(LUMBER_NAMES)};

constexpr auto GROUND_SEEDS = ids_of(CROPS, &GroundCrop::seed);
// Room for 20 ground crops, the lumber tree and 4 fruit trees, 25 ids. The size and the three
// steps that fill it must change together: a spare place would be offered as an empty id, and one
// too few does not compile.
constexpr auto BUILD_SEEDS = [] {
    std::array<Id, std::size(CROPS) + 1 + std::size(FRUIT_TREES)> seeds{};
    size_t i = 0;
    for (const GroundCrop& crop : CROPS) seeds[i++] = crop.seed;
    seeds[i++] = LUMBER_TREE.seed;
    for (const FruitTree& tree : FRUIT_TREES) seeds[i++] = tree.seed;
    return seeds;
}();

}  // namespace

const GroundCrop* crop_def(Id seed) { return BY_SEED.find(seed); }
const FruitTree* fruit_tree_def(Id seed) { return FRUIT_BY_SEED.find(seed); }
const FruitTree* fruit_def_for_kind(Id tree_kind) { return FRUIT_BY_KIND.find(tree_kind); }

std::span<const Id> ground_crop_seed_ids() { return GROUND_SEEDS; }
std::span<const Id> build_seed_ids() { return BUILD_SEEDS; }

// A preferred tree seed is passed over even when the bag holds it, since this choice is for ground
// crops only. The fallback goes by table order, not by the order of the bag: with corn preferred
// but used up, and potatoes and carrots held, carrots are taken.
Id first_owned_ground_seed(Id preferred, std::span<const ItemLine> inventory) {
    if (is_ground_crop_seed(preferred) && item_qty(inventory, preferred) > 0) return preferred;
    for (Id seed : GROUND_SEEDS)
        if (item_qty(inventory, seed) > 0) return seed;
    return {};
}

// The key is built around the seed's id, as in "crop.seed_corn.label"; the bare id goes along with
// it.
Text crop_label(Id seed) {
    return {"crop." + std::string(seed.text()) + ".label", seed.text()};
}

// Only ground crops are searched, so the seed of a fruit tree gets the 90 seconds of wheat like an
// unknown id does. Times of trees are in their own rows.
int grow_sec_for_seed(Id seed) {
    const GroundCrop* crop = crop_def(seed);
    return crop ? crop->grow_sec : WHEAT_GROW_SEC;
}

// Tried as a harvested item first, then as a seed: crop_corn and seed_corn both give 600. An id
// that is neither ends at the wheat time.
int grow_sec_for_crop_type(Id seed_or_harvest) {
    const GroundCrop* crop = BY_HARVEST.find(seed_or_harvest);
    return crop ? crop->grow_sec : grow_sec_for_seed(seed_or_harvest);
}

int seed_unlock_level(Id seed) {
    if (seed == LUMBER_TREE.seed) return LUMBER_TREE.unlock_level;
    if (const GroundCrop* crop = crop_def(seed)) return crop->unlock_level;
    if (const FruitTree* tree = fruit_tree_def(seed)) return tree->unlock_level;
    return NEVER_UNLOCKED;
}

// A seed found nowhere keeps a unit price of 0, which makes any quantity of it cost 0. Three cocoa
// seeds cost 3 * 300 = 900; a product beyond 64 bits becomes the largest number instead of
// wrapping round.
int64_t seed_shop_price(Id seed, int64_t qty) {
    int64_t unit = 0, price = 0;
    if (seed == LUMBER_TREE.seed) unit = LUMBER_TREE.shop_price;
    else if (const GroundCrop* crop = crop_def(seed)) unit = crop->shop_price;
    else if (const FruitTree* tree = fruit_tree_def(seed)) unit = tree->shop_price;
    // An order too large to count must not come out cheap.
    return __builtin_mul_overflow(unit, qty, &price) ? INT64_MAX : price;
}

// Ground crops come first, then fruits: crop_mango gives 430 from the former, crop_apple 45 from
// the latter. The economy falls back on this for goods that its own price table lacks.
int harvest_item_sell_gold(Id item) {
    if (const GroundCrop* crop = BY_HARVEST.find(item)) return crop->sell_gold;
    if (const FruitTree* tree = FRUIT_BY_ITEM.find(item)) return tree->sell_gold;
    return 0;
}

}  // namespace CropCatalog
