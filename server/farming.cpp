/*
 * Carries out sowing, harvesting, planting, felling and fruit picking. The handlers share one
 * path: check everything, change bag and plot, answer the player, tell the others, and count the
 * deed last. tell_field and tell_tree also save the plot, so a handler that changes a tile or a
 * tree must end in one of them. Where ripeness matters, grow runs first to bring the stages up to
 * date, and tiles and trees are looked up only after it.
 */
#include "server/farming.h"

#include "rules/crops.h"
#include "rules/item_lines.h"
#include "rules/plot_expansion.h"
#include "rules/plot_grid.h"
#include "rules/plot_queries.h"
#include "rules/progression.h"
#include "rules/trees.h"
#include "rules/world_time.h"
#include "server/bag.h"
#include "server/checks.h"
#include "server/deeds.h"
#include "server/growth.h"
#include "server/profile.h"

#include <algorithm>

namespace {

// The queries take and return const, but the plot handed in here may be changed, so casting that
// away is allowed. Null when nothing is there. Do not hold these pointers across a change to the
// plot's lists.
Tile* ground_at(Property& plot, int x, int y) { return const_cast<Tile*>(PlotQueries::get_tile_layer(plot, x, y, TileLayer::ground)); }
Tree* tree_at(Property& plot, int x, int y) { return const_cast<Tree*>(PlotQueries::get_tree_at(plot, x, y)); }

Refused sow(Town& town, Visitor& visitor, Plot& plot, const ActionSow& asked) {
    Account& me = *visitor.account;
    if (!asked.seed_type) return "seed_type required";
    if (!CropCatalog::is_ground_crop_seed(asked.seed_type)) return "unknown seed";
    if (me.level < CropCatalog::seed_unlock_level(asked.seed_type)) return "aún no desbloqueada";
    Tile* soil = ground_at(plot.record, asked.cell_x, asked.cell_y);
    if (!soil || soil->tile_id != PBC::TILE_SOIL) return "invalid cell";
    if (soil->crop_type) return "plot already has crop";
    // The last of the checks, as it already takes the seed; a sowing refused further up costs
    // nothing.
    if (!take_away(me, asked.seed_type, 1)) return "no tienes ese item";
    // Type, stage and time belong together; harvest clears the same three.
    soil->crop_type = asked.seed_type;
    soil->crop_stage = CropStage::seedling;
    soil->planted_at = town.now_s();
    town.keep(me);
    // Made after the tile is filled and used twice, so player and neighbours are told the same.
    const TileChange change = change_of(plot, *soil);
    AnswerPatch news = purse(me);
    news.set(&Answer::tile_patch, change);
    visitor.say(Say::sow_ok, news);
    tell_field(town, plot, visitor, {change});
    count_deed(town, visitor, "sow");
    // A second counter for each kind of seed, named "sow_" and the seed's id, next to the one for
    // all sowing.
    count_deed(town, visitor, "sow_" + std::string(asked.seed_type.text()));
    return "";
}

Refused harvest(Town& town, Visitor& visitor, Plot& plot, const ActionHarvest& asked) {
    Account& me = *visitor.account;
    grow(town, plot);
    // A cell left out of the request becomes -1 and ends in the same refusal as an empty one.
    Tile* soil = ground_at(plot.record, asked.cell_x.value_or(-1), asked.cell_y.value_or(-1));
    if (!soil || (soil->crop_stage != CropStage::ready && soil->crop_stage != CropStage::spoiled)) return "crop not ready";

    const CropCatalog::GroundCrop* crop = CropCatalog::crop_def(soil->crop_type);
    // A crop that the catalog does not know is treated as spoiled: the soil is cleared without
    // yield or XP. This also keeps the null `crop` away from the lines below that use it.
    const bool spoiled = soil->crop_stage == CropStage::spoiled || !crop;
    if (!spoiled) {
        const int64_t qty = harvest_qty(town.record.world_event);
        // All or nothing: with room for 1 and a yield of 2, the crop stays on the field.
        if (room_in_bag(me) < qty) {
            // Only wheat on a plot with a silo gets the hint to store it there.
            const bool silo = crop->harvest_item == id("crop_wheat") && PlotQueries::has_building(plot.record, BuildingRole::silo);
            return silo ? "inventario lleno — guarda trigo en el silo [E]" : "inventario lleno";
        }
        give(me, crop->harvest_item, qty);
        earn_xp(visitor, ProgressionCatalog::XP_HARVEST);
    }
    soil->crop_type = {};
    soil->crop_stage = CropStage::none;
    soil->planted_at = 0;
    town.keep(me);
    const TileChange change = change_of(plot, *soil);
    AnswerPatch news = purse(me);
    news.set(&Answer::tile_patch, change);
    if (spoiled) news.set(&Answer::msg, std::string("spoil_clear"));
    visitor.say(Say::harvest_ok, news);
    tell_field(town, plot, visitor, {change});
    if (!spoiled) count_deed(town, visitor, "harvest");
    return "";
}

// A tree changed, or is gone: `patch` tells it to the owner, the list to all others.
void tell_tree(Town& town, Plot& plot, const Visitor& me) {
    town.keep(plot);
    plot.due = 0;
    tell_near(town, part_of_plot(plot, &Property::trees), &me);
}

// The values go by position, so their order must match TreeChange. The `false` is its `remove`,
// which chop_tree sets when the last wood is gone.
Patch<TreeChange> tree_patch(const Plot& plot, const Tree& tree) {
    return Patch<TreeChange>::whole({plot.record.slot_id, tree.cell_x, tree.cell_y, false, tree.stage, tree.tree_kind, tree.planted_at,
                                     tree.wood_left, tree.last_collect_at});
}

Refused plant_tree(Town& town, Visitor& visitor, Plot& plot, const ItemAtCell& asked) {
    Account& me = *visitor.account;
    // Null for a lumber tree. From here on, `fruit` tells the two kinds apart.
    const CropCatalog::FruitTree* fruit = CropCatalog::fruit_tree_def(asked.item_id);
    if (!fruit && asked.item_id != CropCatalog::LUMBER_TREE.seed) return "semilla de árbol desconocida";
    if (me.level < CropCatalog::seed_unlock_level(asked.item_id)) return "aún no desbloqueada";
    Property& record = plot.record;
    const int x = asked.cell_x, y = asked.cell_y;
    if (!PlotExpansion::is_cell_unlocked(record, x, y)) return "invalid cell";
    if (tree_at(record, x, y)) return "cell has tree";
    // Trees need a bare cell: a ground tile of any kind is in the way, tilled soil too.
    if (ground_at(record, x, y) || PlotQueries::get_animal_at(record, x, y) || PlotQueries::building_at_cell(record, x, y))
        return "espacio ocupado";
    if (!take_away(me, asked.item_id, 1)) return "no tienes ese item";
    // The stage is not named here, so a new tree starts with the default of its type. Fruit trees
    // hold no wood.
    record.trees.push_back({.cell_x = x,
                            .cell_y = y,
                            .tree_kind = fruit ? Id(fruit->tree_kind) : TreeCatalog::KIND_LUMBER,
                            .planted_at = town.now_s(),
                            .wood_left = fruit ? 0 : TreeCatalog::WOOD});
    town.keep(me);
    AnswerPatch news = purse(me);
    news.set(&Answer::tree_patch, tree_patch(plot, record.trees.back()));
    visitor.say(Say::tree_plant_ok, news);
    tell_tree(town, plot, visitor);
    count_deed(town, visitor, "tree_plant");
    if (fruit) count_deed(town, visitor, "sow_" + std::string(asked.item_id.text()));
    return "";
}

Refused chop_tree(Town& town, Visitor& visitor, Plot& plot, const AtCell& asked) {
    Account& me = *visitor.account;
    grow(town, plot);
    Tree* tree = tree_at(plot.record, asked.cell_x, asked.cell_y);
    if (!tree || TreeCatalog::is_fruit_kind(tree->tree_kind)) return "no hay árbol aquí";
    if (tree->stage != TreeStage::mature) return "el árbol aún crece";
    // The axe must be both in the bag and in hand; the two refusals tell the player which is
    // lacking.
    if (item_qty(me.inventory, id("tool_axe")) <= 0) return "necesitas un hacha";
    if (me.gear.tool != id("tool_axe")) return "equipa tu hacha";
    // The last blow gives what remains: were a blow worth 3, a tree with 8 wood would give 3, 3
    // and 2.
    const int64_t wood = std::min<int64_t>(TreeCatalog::WOOD_OF_BLOW, tree->wood_left);
    if (Refused no = can_carry(me, wood)) return no;
    give(me, id("item_wood"), wood);
    tree->wood_left -= static_cast<int32_t>(wood);
    const int32_t left = tree->wood_left;
    // The patch and `left` are taken now because the tree may be erased below, after which `tree`
    // must not be used.
    Patch<TreeChange> change = tree_patch(plot, *tree);
    if (left <= 0) {
        change.value.remove = true;
        std::erase_if(plot.record.trees, [&](const Tree& t) { return t.cell_x == asked.cell_x && t.cell_y == asked.cell_y; });
        // XP, like the deed further down, comes with the felling and not with each blow.
        earn_xp(visitor, ProgressionCatalog::XP_COLLECT);
    }
    town.keep(me);
    AnswerPatch news = purse(me);
    news.set(&Answer::tree_patch, change);
    news.set(&Answer::qty, wood);
    news.set(&Answer::wood_left, left);
    visitor.say(Say::tree_chop_ok, news);
    tell_tree(town, plot, visitor);
    if (left <= 0) count_deed(town, visitor, "tree_chop");
    return "";
}

Refused collect_fruit(Town& town, Visitor& visitor, Plot& plot, const AtCell& asked) {
    Account& me = *visitor.account;
    grow(town, plot);
    Tree* tree = tree_at(plot.record, asked.cell_x, asked.cell_y);
    if (!tree) return "no hay árbol aquí";
    const CropCatalog::FruitTree* fruit = CropCatalog::fruit_def_for_kind(tree->tree_kind);
    if (!fruit) return "este árbol no da fruta";
    if (tree->stage != TreeStage::mature) return "el árbol aún crece";
    // With a last picking at 1000, a cooldown of 600 and the time at 1450, 150 seconds are left;
    // at 1600 the fruit can be picked. A last_collect_at of zero means not picked yet, so the
    // first fruit has no wait once the tree is mature.
    const int64_t wait = tree->last_collect_at + fruit->fruit_cooldown_sec - town.now_s();
    if (tree->last_collect_at > 0 && wait > 0) return "espera " + std::to_string(wait) + "s";
    if (Refused no = can_carry(me, fruit->fruit_qty)) return no;
    give(me, fruit->fruit_item, fruit->fruit_qty);
    earn_xp(visitor, ProgressionCatalog::XP_COLLECT);
    // Set only after the bag had room, so a refused picking does not start the wait again.
    tree->last_collect_at = town.now_s();
    town.keep(me);
    AnswerPatch news = purse(me);
    news.set(&Answer::tree_patch, tree_patch(plot, *tree));
    visitor.say(Say::fruit_collect_ok, news);
    tell_tree(town, plot, visitor);
    count_deed(town, visitor, "collect_fruit");
    return "";
}

}  // namespace

// Goes to the whole town except `me`, who must be answered by the caller. Saving the plot happens
// here too.
void tell_field(Town& town, Plot& plot, const Visitor& me, const std::vector<TileChange>& changes) {
    town.keep(plot);
    plot.due = 0;
    AnswerPatch news;
    news.set(&Answer::tile_patches, changes);
    town.tell_all(Say::property_update, news, &me);
}

// 2 on a plain day, 3 during abundance and 4 at a festival. The event that counts is the one at
// harvest, not at sowing.
int64_t harvest_qty(Id world_event) {
    constexpr int64_t QTY = 2;
    if (world_event == id("festival")) return QTY * 2;
    return world_event == id("abundance") ? QTY + 1 : QTY;
}

void add_farming(Requests& requests) {
    requests.on(Ask::action_sow, &sow);
    requests.on(Ask::action_harvest, &harvest);
    requests.on(Ask::plant_tree, &plant_tree);
    requests.on(Ask::chop_tree, &chop_tree);
    requests.on(Ask::collect_fruit, &collect_fruit);
}
