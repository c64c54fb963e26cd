// links: tb_game_items
// What a window costs to tell its page: the bag with 50 filled slots, whole and as text.
#include "game/items/inventory_ui.h"
#include "session/profile.h"

#include <benchmark/benchmark.h>

#include "tests/game_ui_kit/kit.h"

// Times taking a page snapshot of an open InventoryUI and turning it into a string. Level and
// items are put into the profile before the window opens: two prefixes times 25 names, such as
// seed_wheat and crop_wheat, make the 50 slots. No frame runs between passes, so each one
// describes the same page.
static void bag_of_fifty(benchmark::State& state) {
    Kit kit;
    kit.sign_in();
    kit.tree.add_service<GameLocale>("en");
    kit.net.profile.level = 30;
    for (const char* item : {"seed_", "crop_"})
        for (const char* crop :
             {"wheat",     "corn",     "tomato", "carrot",  "potato",    "onion",        "garlic",  "pepper",     "grape",
              "pumpkin",   "mango",    "apple",  "banana",  "coffee",    "cocoa",        "coconut", "watermelon", "strawberry",
              "sunflower", "eggplant", "yuca",   "achiote", "pineapple", "sweet_pepper", "wood"})
            kit.net.profile.inventory.push_back({Id::of(std::string(item) + crop), 20});
    auto* bag = kit.tree.scene()->add<InventoryUI>();
    bag->open();
    size_t length = 0;
    for (auto _ : state) benchmark::DoNotOptimize(length = bag->page_snapshot().str().size());
    state.counters["bytes"] = static_cast<double>(length);
}
BENCHMARK(bag_of_fifty)->Unit(benchmark::kMicrosecond);
