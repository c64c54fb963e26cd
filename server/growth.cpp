#include "server/growth.h"

#include "rules/crops.h"
#include "rules/trees.h"
#include "rules/world_time.h"

#include <algorithm>

namespace {

constexpr double SEEDLING_PART = 0.4;            // of the growing time
constexpr double SPOILS_AFTER_S = 24 * 3600;     // on the field, once ready
constexpr double NEIGHBOURS_WAIT_S = 900;        // how long simulated farmers leave a ripe field
constexpr double GREENHOUSE = 0.75;
constexpr double FAR = 1e18;

bool has_greenhouse(const Property& plot) {
    return std::any_of(plot.buildings.begin(), plot.buildings.end(),
                       [](const Building& b) { return b.building_id == id("building_greenhouse_l1") && b.durability > 0; });
}

double overlap(double from_a, double until_a, double from_b, double until_b) {
    return std::max(0.0, std::min(until_a, until_b) - std::max(from_a, from_b));
}

}  // namespace

double grown_s(const TownRecord& town, double since, double now) {
    double grown = std::max(0.0, now - since);
    for (const PastEvent& event : town.past_events)
        grown += overlap(since, now, event.from, event.until) * (WorldTimeCatalog::grow_speed_mult(event.event) - 1);
    return grown;
}

TileChange change_of(const Plot& plot, const Tile& tile) {
    return {plot.record.slot_id, tile.cell_x, tile.cell_y, tile.tile_id, tile.crop_type, tile.crop_stage, tile.planted_at};
}

std::vector<TileChange> grow(Town& town, Plot& plot) {
    std::vector<TileChange> changes;
    Property& record = plot.record;
    const double speed = WorldTimeCatalog::grow_speed_mult(town.record.world_event);
    const double share = has_greenhouse(record) ? GREENHOUSE : 1;
    const Account* owner = town.account(record.owner_id);
    const bool simulated = owner && owner->simulated;
    plot.due = FAR;
    for (Tile& tile : record.tiles) {
        if (!tile.crop_type || tile.crop_stage == CropStage::spoiled) continue;
        const double need = CropCatalog::grow_sec_for_seed(tile.crop_type) * share;
        double grown = grown_s(town.record, static_cast<double>(tile.planted_at), town.now());
        const CropStage before = tile.crop_stage;
        if (simulated && grown >= need + NEIGHBOURS_WAIT_S) {  // they harvest and sow anew
            tile.planted_at = town.now_s();
            tile.crop_stage = CropStage::none;
            grown = 0;
        }
        double next = 0;
        CropStage stage;
        if (grown < need * SEEDLING_PART) stage = CropStage::seedling, next = need * SEEDLING_PART;
        else if (grown < need) stage = CropStage::growing, next = need;
        else if (grown < need + SPOILS_AFTER_S) stage = CropStage::ready, next = need + (simulated ? NEIGHBOURS_WAIT_S : SPOILS_AFTER_S);
        else stage = CropStage::spoiled, next = FAR;
        plot.due = std::min(plot.due, town.now() + (next - grown) / speed + 0.01);
        if (stage == before) continue;
        tile.crop_stage = stage;
        changes.push_back(change_of(plot, tile));
    }
    for (Tree& tree : record.trees) {  // clients count these stages themselves
        if (tree.stage == TreeStage::mature) continue;
        const double age = town.now() - static_cast<double>(tree.planted_at);
        const TreeStage stage = TreeCatalog::stage_for_elapsed(age, tree.tree_kind);
        if (stage > tree.stage) {
            tree.stage = stage;
            if (changes.empty()) town.keep(plot);
        }
        if (tree.stage != TreeStage::mature)
            plot.due = std::min(plot.due, static_cast<double>(TreeCatalog::stage_deadline_unix(tree.stage, tree.planted_at, tree.tree_kind)) + 0.01);
    }
    if (!changes.empty()) town.keep(plot);
    return changes;
}
