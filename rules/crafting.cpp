/*
 * Recipes are two constant tables, one for each station, handed out as spans into static storage;
 * looking one up by id walks only the span of the station asked for. The fire is not kept as time
 * remaining: it is worked out from when the pot was lit, so a caller passes the present time and
 * nothing has to tick.
 */
#include "rules/crafting.h"

#include "rules/id_table.h"

#include <algorithm>

namespace Crafting {
namespace {

constexpr Id MILK = id("product_milk");

// clang-format off
constexpr Recipe POT[] = {
    {"cheese_white",      id("product_cheese_white"),      1, 2, 20, {{MILK, 2}}},
    {"cheese_yellow",     id("product_cheese_yellow"),     1, 2, 25, {{MILK, 2}, {id("crop_achiote"), 1}, {id("item_salt"), 1}}},
    {"cheese_herb",       id("product_cheese_herb"),       2, 3, 30, {{MILK, 2}, {id("crop_garlic"), 1}}},
    {"cheese_spicy",      id("product_cheese_spicy"),      2, 3, 30, {{MILK, 2}, {id("crop_pepper"), 2}}},
    {"butter",            id("product_butter"),            1, 3, 15, {{MILK, 3}}},
    {"yogurt",            id("product_yogurt"),            2, 4, 25, {{MILK, 3}}},
    {"yogurt_strawberry", id("product_yogurt_strawberry"), 2, 5, 30, {{MILK, 4}, {id("crop_strawberry"), 3}}},
    {"yogurt_banana",     id("product_yogurt_banana"),     2, 5, 30, {{MILK, 4}, {id("crop_banana"), 3}}},
    {"yogurt_mango",      id("product_yogurt_mango"),      2, 4, 30, {{MILK, 4}, {id("crop_mango"), 1}}},
    {"yogurt_grape",      id("product_yogurt_grape"),      2, 5, 30, {{MILK, 4}, {id("crop_grape"), 2}}},
};
constexpr Recipe SEWING[] = {
    {"yarn",  id("product_yarn"), 1, 1, 10, {{id("product_wool"), 2}}},
    {"scarf", id("craft_scarf"),  1, 1, 18, {{id("product_yarn"), 2}}},
};
// clang-format on

const RegisterIds pot_names(POT, &Recipe::id), sewing_names(SEWING, &Recipe::id);

}  // namespace

// Needs that a table row leaves out have quantity 0, so the first of them ends the list; a recipe
// that fills all three has no such end mark and yields the whole array. For cheese_herb, milk and
// garlic make a span of two. It points into the recipe itself and must not outlive it.
std::span<const Need> Recipe::ingredients() const {
    const auto end = std::find_if(std::begin(needs), std::end(needs), [](const Need& need) { return need.qty <= 0; });
    return {needs, static_cast<size_t>(end - needs)};
}

std::span<const Recipe> recipes(CraftStation station) {
    if (station == CraftStation::pot) return POT;
    return station == CraftStation::sewing ? std::span<const Recipe>(SEWING) : std::span<const Recipe>();
}

const Recipe* recipe(CraftStation station, Id id) {
    for (const Recipe& recipe : recipes(station))
        if (recipe.id == id) return &recipe;
    return nullptr;
}

// Both times are seconds of one clock. A pot lit at 1000 has 350 s left at 1250 and none from 1600
// on. The clamp also covers a present time earlier than lit_at, which gives the full 600 instead
// of more.
int64_t fire_left_s(const Building& pot, int64_t now) {
    const bool lit = pot.fuel_state && pot.fuel_state != id("none") && pot.lit_at > 0;
    return lit ? std::clamp<int64_t>(FIRE_S - (now - pot.lit_at), 0, FIRE_S) : 0;
}

}  // namespace Crafting
