// Everything that can be sown or planted on a plot, with its times and prices. The server decides when a crop
// is ready or spoiled; these figures are what both sides count with.
#pragma once

#include "base/text.h"
#include "records/plot.h"

#include <span>

namespace CropCatalog {

constexpr int WHEAT_GROW_SEC = 90;  // what a countdown assumes for a crop it does not know
constexpr int NEVER_UNLOCKED = 99;

struct GroundCrop {
    IdName seed;
    int grow_sec;  // from sowing until ready
    int unlock_level;
    int shop_price;  // of one seed
    IdName harvest_item;
    int sell_gold;  // for one harvested item
};

struct FruitTree {
    IdName seed;
    IdName tree_kind;
    int sapling_sec;  // both count from planting
    int mature_sec;
    int unlock_level;
    int shop_price;
    IdName fruit_item;
    int fruit_qty;  // at each collection
    int fruit_cooldown_sec;
    int sell_gold;  // for one fruit
};

struct LumberTree {
    IdName seed;
    IdName tree_kind;
    int sapling_sec;
    int mature_sec;
    int unlock_level;
    int shop_price;
};
constexpr LumberTree LUMBER_TREE{"seed_tree", "lumber", 60, 180, 2, 20};

// nullptr: not one of these.
const GroundCrop* crop_def(Id seed);
const FruitTree* fruit_tree_def(Id seed);
const FruitTree* fruit_def_for_kind(Id tree_kind);
inline bool is_ground_crop_seed(Id seed) { return crop_def(seed) != nullptr; }
inline bool is_fruit_seed(Id seed) { return fruit_tree_def(seed) != nullptr; }

std::span<const Id> ground_crop_seed_ids();
std::span<const Id> build_seed_ids();  // ground crops, the lumber tree, fruit trees: what build mode offers

// The seed that sowing takes by default: the preferred one while the bag holds it, else the first held. Or none.
Id first_owned_ground_seed(Id preferred, std::span<const ItemLine> inventory);

Text crop_label(Id seed);
int grow_sec_for_seed(Id seed);
int grow_sec_for_crop_type(Id seed_or_harvest);
int seed_unlock_level(Id seed);                     // NEVER_UNLOCKED for what is no seed
int64_t seed_shop_price(Id seed, int64_t qty = 1);  // 0 for what is no seed
int harvest_item_sell_gold(Id item);                // 0 for what no crop or tree yields

}  // namespace CropCatalog
