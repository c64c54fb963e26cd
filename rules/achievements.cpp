/*
 * Builds one fixed list of achievements and lays the server's progress over it. Rows written out
 * by hand and crops multiplied by tiers feed the list; from_row and from_crop turn them into
 * definitions with texts and icon paths. The first call of catalog() builds list and index
 * together, and the lookups and merge_progress share them from then on. Merged entries point into
 * that list and keep its order.
 */
#include "rules/achievements.h"

#include <unordered_map>

namespace AchievementCatalog {
namespace {

// The id is more than a key: from_row builds the text keys and the icon's file name from it, so
// renaming one changes all of them.
struct Row {
    const char* id;
    const char* stat;
    int64_t need;
    Category category;
};

// clang-format off
constexpr Row ROWS[] = {
    {"first_sprout", "harvest", 1, Category::granja},
    {"harvest_100", "harvest", 100, Category::granja},
    {"harvest_1000", "harvest", 1000, Category::granja},
    {"sow_10", "sow", 10, Category::granja},
    {"sow_50", "sow", 50, Category::granja},
    {"sow_100", "sow", 100, Category::granja},
    {"sow_500", "sow", 500, Category::granja},
    {"sow_1000", "sow", 1000, Category::granja},
    {"sow_5000", "sow", 5000, Category::granja},
    {"sell_first", "sell_count", 1, Category::comercio},
    {"sell_100", "sell_qty", 100, Category::comercio},
    {"sell_1000", "sell_qty", 1000, Category::comercio},
    {"sell_wood_100", "sell_wood", 100, Category::comercio},
    {"sell_crop_500", "sell_crop", 500, Category::comercio},
    {"gold_10k", "gold_earned", 10000, Category::comercio},
    {"gold_50k", "gold_earned", 50000, Category::comercio},
    {"gold_100k", "gold_earned", 100000, Category::comercio},
    {"gold_1m", "gold_earned", 1000000, Category::comercio},
    {"land_first", "land", 1, Category::parcela},
    {"expand_1", "plot_expand", 1, Category::parcela},
    {"expand_all", "expand_packs", 5, Category::parcela},
    {"vehicle_first", "buy_vehicle", 1, Category::vehiculos},
    {"board_first", "board_vehicle", 1, Category::vehiculos},
    {"chop_10", "tree_chop", 10, Category::bosque},
    {"chop_100", "tree_chop", 100, Category::bosque},
    {"chop_1000", "tree_chop", 1000, Category::bosque},
    {"plant_tree_10", "tree_plant", 10, Category::bosque},
    {"plant_tree_100", "tree_plant", 100, Category::bosque},
    {"animal_10", "animal_collect", 10, Category::animales},
    {"animal_100", "animal_collect", 100, Category::animales},
    {"building_first", "building", 1, Category::parcela},
    {"level_5", "level", 5, Category::progreso},
    {"level_10", "level", 10, Category::progreso},
    {"level_25", "level", 25, Category::progreso},
    {"level_50", "level", 50, Category::progreso},
    {"play_1h", "play_seconds", 3600, Category::progreso},
    {"play_10h", "play_seconds", 36000, Category::progreso},
    {"play_100h", "play_seconds", 360000, Category::progreso},
    {"cave_dig_20", "cave_dig", 20, Category::progreso},
    {"level_75", "level", 75, Category::elite},
    {"level_100", "level", 100, Category::elite},
    {"gold_5m", "gold_earned", 5000000, Category::elite},
    {"harvest_10k", "harvest", 10000, Category::elite},
    {"sell_10k", "sell_qty", 10000, Category::elite},
    {"vehicles_5", "vehicles_owned", 5, Category::elite},
    {"play_500h", "play_seconds", 1800000, Category::elite},
    {"chop_5k", "tree_chop", 5000, Category::elite},
};
// clang-format on
constexpr size_t CORE_ROWS = 39;  // the rest are the elite ones, which close the list

struct Crop {
    const char* seed;
    const char* slug;
    // Set where the icon's name goes without "crop_": badge_wheat_10.png, but
    // badge_crop_corn_10.png.
    bool short_icon = false;
};
// clang-format off
constexpr Crop CROPS[] = {
    {"seed_wheat", "wheat", true},
    {"seed_corn", "corn"},
    {"seed_carrot", "carrot"},
    {"seed_potato", "potato", true},
    {"seed_onion", "onion"},
    {"seed_strawberry", "strawberry"},
    {"seed_tomato", "tomato"},
    {"seed_watermelon", "watermelon"},
    {"seed_sweet_pepper", "sweet_pepper"},
    {"seed_pepper", "pepper"},
    {"seed_grape", "grape"},
    {"seed_pumpkin", "pumpkin"},
    {"seed_sunflower", "sunflower"},
    {"seed_eggplant", "eggplant"},
    {"seed_pineapple", "pineapple"},
    {"seed_mango", "mango"},
    {"seed_garlic", "garlic"},
    {"seed_yuca", "yuca"},
    {"seed_coffee", "coffee"},
    {"seed_cocoa", "cocoa", true},
    {"seed_apple", "apple"},
    {"seed_banana", "banana"},
    {"seed_coconut", "coconut"},
};
// clang-format on
constexpr int CROP_TIERS[] = {10, 50, 100, 500, 1000, 5000};

// A bare char pointer, so what is added to it must already be a std::string; hence the brackets
// around the file name at both uses.
constexpr const char* ICON_DIR = "assets/ui/icons/achievements/";

// clang-format off
constexpr const char* CATEGORIES[CATEGORY_COUNT] = {
    "achv.cat.granja",       "achv.cat.cultivos", "achv.cat.comercio",
    "achv.cat.parcela",     "achv.cat.vehiculos", "achv.cat.bosque",
    "achv.cat.animales",   "achv.cat.progreso", "achv.cat.elite",
};
// clang-format on

Achievement from_row(const Row& row) {
    const std::string id = row.id, key = "achv." + id;
    // level_50 gets badge_level_50.png, the elite level_75 gets badge_premium_level_75.png.
    const char* badge = row.category == Category::elite ? "badge_premium_" : "badge_";
    return {Id::of(id),
            row.stat,
            row.need,
            row.category,
            Text(key + ".title"),
            Text(key + ".label"),
            Text(key + ".desc"),
            ICON_DIR + (badge + id) + ".png"};
}

Achievement from_crop(const Crop& crop, int tier) {
    const std::string slug = crop.slug, count = std::to_string(tier), key = "achv.crop." + slug;
    // Texts of their own, passed as arguments, so that all crops share one label and one
    // description pattern.
    const Text noun(key + ".noun"), verb(key + ".verb");
    // Wheat at tier 10 becomes crop_wheat_10 and goes by the stat sow_seed_wheat.
    return {Id::of("crop_" + slug + "_" + count),
            "sow_" + std::string(crop.seed),
            tier,
            Category::cultivos,
            Text("crop." + std::string(crop.seed) + ".label"),
            Text("achv.crop.label", {tier, noun}),
            Text("achv.crop.desc", {verb, tier, noun}),
            ICON_DIR + ((crop.short_icon ? "badge_" : "badge_crop_") + slug) + "_" + count + ".png"};
}

struct Catalog {
    std::vector<Achievement> all;
    std::unordered_map<Id, size_t> place;

    Catalog() {
        // The 39 core rows take places 0 to 38, 23 crops with 6 tiers each take 39 to 176, and the
        // elite rows follow from 177. A new core row needs CORE_ROWS raised too, or the last core
        // row slips behind the crops.
        for (size_t i = 0; i < CORE_ROWS; ++i) all.push_back(from_row(ROWS[i]));
        for (const Crop& crop : CROPS)
            for (int tier : CROP_TIERS) all.push_back(from_crop(crop, tier));
        for (size_t i = CORE_ROWS; i < std::size(ROWS); ++i) all.push_back(from_row(ROWS[i]));
        // Places are taken once the order is final; merge_progress uses them for its own vector
        // too.
        for (size_t i = 0; i < all.size(); ++i) place[all[i].id] = i;
    }
};

const Catalog& catalog() {
    // Made on the first call and constant afterwards, so spans and pointers into it stay valid
    // while the program runs normally.
    static const Catalog made;
    return made;
}

}  // namespace

std::span<const Achievement> all_defs() { return catalog().all; }

const Achievement* def_for(Id achievement) {
    const auto found = catalog().place.find(achievement);
    return found == catalog().place.end() ? nullptr : &catalog().all[found->second];
}

// The value is used directly as an index, so CATEGORIES must keep the order of the enum.
Text category_label(Category category) { return CATEGORIES[static_cast<size_t>(category)]; }

std::vector<Merged> merge_progress(std::span<const AchievementProgress> server_rows) {
    std::vector<Merged> merged;
    merged.reserve(all_defs().size());
    // One locked entry per definition first, so badges the server leaves out still appear and
    // places from the catalog fit this vector.
    for (const Achievement& def : all_defs()) merged.push_back({&def, 0, false, 0});
    for (const AchievementProgress& row : server_rows) {
        const auto found = catalog().place.find(row.id);
        // An id that the catalog lacks is dropped; if an id comes twice, the later row wins.
        if (found == catalog().place.end()) continue;
        Merged& badge = merged[found->second];
        // An unlocked badge shows at least its full need: chop_10 unlocked with progress 0 shows
        // 10, with 12 it stays 12. A locked one keeps the server's number, even above the need.
        badge.progress = row.unlocked ? std::max(row.progress, badge.def->need) : row.progress;
        badge.unlocked = row.unlocked;
        badge.unlocked_at = row.unlocked_at;
    }
    return merged;
}

}  // namespace AchievementCatalog
