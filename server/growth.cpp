/*
 * Works out the stages of crops and trees from the time they were planted, instead of counting
 * them up step by step. A call to grow therefore catches up however long ago the last one was. It
 * passes over the plot's tiles and trees, notes in plot.due when the next of them will change,
 * keeps the plot if a stage moved, and sends changed tiles to everybody.
 */
#include "server/growth.h"

#include "rules/growth.h"
#include "rules/trees.h"
#include "rules/world_time.h"

#include <algorithm>

namespace {

constexpr double SEEDLING_PART = 0.4;         // of the growing time
constexpr double SPOILS_AFTER_S = 24 * 3600;  // on the field, once ready
constexpr double NEIGHBOURS_WAIT_S = 900;     // how long simulated farmers leave a ripe field
// Stands for "no deadline": plot.due keeps it when nothing on the plot is still to change.
constexpr double FAR = 1e18;

struct Growth {
    CropStage stage;
    double until;
};  // seconds of growing until it leaves the stage

// A limit belongs to the later stage. With a need of 1000 and ripe_s of 86400, a crop is a
// seedling below 400, growing below 1000, ready below 87400, and spoiled from there on.
Growth growth_of(double grown, double need, double ripe_s) {
    if (grown < need * SEEDLING_PART) return {CropStage::seedling, need * SEEDLING_PART};
    if (grown < need) return {CropStage::growing, need};
    if (grown < need + ripe_s) return {CropStage::ready, need + ripe_s};
    return {CropStage::spoiled, FAR};
}

// Whether it is in another stage now.
bool grow_tree(Tree& tree, double now) {
    const TreeStage stage = TreeCatalog::stage_for_elapsed(now - static_cast<double>(tree.planted_at), tree.tree_kind);
    // Trees only move forward; an equal or earlier stage leaves them as they are.
    if (stage <= tree.stage) return false;
    tree.stage = stage;
    return true;
}

}  // namespace

TileChange change_of(const Plot& plot, const Tile& tile) {
    return {plot.record.slot_id, tile.cell_x, tile.cell_y, tile.tile_id, tile.crop_type, tile.crop_stage, tile.planted_at};
}

void grow(Town& town, Plot& plot) {
    Property& record = plot.record;
    const double now = town.now(), speed = WorldTimeCatalog::grow_speed_mult(town.record.world_event);
    const bool greenhouse = GrowthRules::has_working_greenhouse(record.buildings);
    const Account* owner = town.account(record.owner_id);
    const bool simulated = owner && owner->simulated;
    const double ripe_s = simulated ? NEIGHBOURS_WAIT_S : greenhouse ? FAR : SPOILS_AFTER_S;
    std::vector<TileChange> changes;
    bool tree_grew = false;
    plot.due = FAR;
    for (Tile& tile : record.tiles) {
        // A spoiled crop stays as it is and sets no deadline.
        if (!tile.crop_type || tile.crop_stage == CropStage::spoiled) continue;
        const double need = GrowthRules::crop_needs_s(tile.crop_type, greenhouse);
        double grown = GrowthRules::grown_s(town.record.past_events, static_cast<double>(tile.planted_at), now);
        Growth growth = growth_of(grown, need, ripe_s);
        if (simulated && growth.stage == CropStage::spoiled) {  // they have harvested, and sown anew
            tile.planted_at = town.now_s();
            grown = 0;
            growth = growth_of(grown, need, ripe_s);
        }
        // Growing seconds become clock seconds through the speed: at 100 grown, a limit of 400 and
        // speed 2, the change is 150 s away. The small extra puts the deadline just past the
        // limit. It comes before the stage check, so unchanged crops count too.
        plot.due = std::min(plot.due, now + (growth.until - grown) / speed + 0.01);
        if (growth.stage == tile.crop_stage) continue;
        tile.crop_stage = growth.stage;
        changes.push_back(change_of(plot, tile));
    }
    for (Tree& tree : record.trees) {
        if (tree.stage == TreeStage::mature) continue;
        tree_grew |= grow_tree(tree, now);
        if (tree.stage != TreeStage::mature)
            plot.due = std::min(plot.due,
                                static_cast<double>(TreeCatalog::stage_deadline_unix(tree.stage, tree.planted_at, tree.tree_kind)) + 0.01);
    }
    if (tree_grew || !changes.empty()) town.keep(plot);
    if (changes.empty()) return;  // clients count the stages of trees themselves
    AnswerPatch news;
    news.set(&Answer::tile_patches, std::move(changes));
    town.tell_all(Say::property_update, news);
}
