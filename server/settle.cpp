/*
 * Hands out plots and takes them back. In a settled town a newcomer gets the nearest vacant plot
 * with soil, trees, seeds and tools; otherwise he is left to the guide. take_land notes the time
 * and the plot's revision in the account, and free_idle_land later compares both to find land on
 * which nothing was done. The account's land_since outlives the plot, which is how resettle knows
 * who once had land.
 */
#include "server/settle.h"

#include "rules/plot_expansion.h"
#include "rules/plot_grid.h"
#include "rules/trees.h"
#include "server/bag.h"
#include "server/beginnings.h"
#include "server/guide.h"
#include "server/profile.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr int64_t FIRST_GOLD = 500, SETTLED_SEEDS = 200;
constexpr double IDLE_LAND_S = 7 * 86400;
constexpr float GATE_Z = 31.4f;  // inside the gate, far enough that its posts do not stand before the eye

// Dated five hours back, so that the planting time agrees with the mature stage. Fruit trees get
// no wood to fell.
void add_tree(Property& plot, Id kind, int x, int y, int64_t now) {
    constexpr int64_t GROWN_S = 5 * 3600;
    plot.trees.push_back({.cell_x = x,
                          .cell_y = y,
                          .stage = TreeStage::mature,
                          .tree_kind = kind,
                          .planted_at = now - GROWN_S,
                          .wood_left = TreeCatalog::is_fruit_kind(kind) ? 0 : TreeCatalog::WOOD});
}

// The result of settle_on_plot is not needed: when no plot is free, the newcomer still gets his
// seeds and tools.
void settle_down(Town& town, Account& account) {
    settle_on_plot(town, account);
    give(account, id("seed_wheat"), SETTLED_SEEDS);
    for (const Id tool : {id("tool_axe"), id("tool_hammer"), id("tool_pickaxe")}) give(account, tool, 1);
    give(account, id("seed_tree"), 3);
    account.tutorial_hud_done = true;
}

}  // namespace

Vec3 on_plot(int slot, float x, float z) { return MC::slot_to_world(slot) + Vec3(x, MC::H_PLAINS + PBC::PLOT_SURFACE_Y, z); }

// Sorted once, at the first call. Squared distances give the same order as real ones, and the
// stable sort keeps plots equally far away in the order of their numbers, so every run settles
// them alike.
const std::vector<int>& slots_by_distance() {
    static const std::vector<int> order = [] {
        std::vector<int> slots(MC::SLOT_COUNT);
        std::iota(slots.begin(), slots.end(), 0);
        const auto distance = [](int slot) {
            const Vec3 at = on_plot(slot, 0, 0);
            return at.x * at.x + at.z * at.z;
        };
        std::stable_sort(slots.begin(), slots.end(), [&](int a, int b) { return distance(a) < distance(b); });
        return slots;
    }();
    return order;
}

void block_water(Town& town) {
    for (Plot& plot : town.plots) {
        const MC::GridPos grid = MC::id_to_grid(plot.record.slot_id);
        if (MC::slot_terrain_block_reason({}, grid.gx, grid.gy) == MC::SlotBlock::none) continue;
        // No longer vacant, so settle_on_plot passes it over.
        plot.record.state = SlotState::blocked;
        town.keep(plot);
    }
}

// Changes the first vacant plot and stops there; when there is none, the account is left as it
// was.
Plot* settle_on_plot(Town& town, Account& account) {
    for (int slot : slots_by_distance()) {
        Plot& plot = town.plots[slot];
        if (plot.record.state != SlotState::vacant) continue;
        for (const Cell cell : PlotExpansion::starter_cells())
            plot.record.tiles.push_back({.cell_x = cell.cell_x, .cell_y = cell.cell_y, .tile_id = PBC::TILE_SOIL});
        // Something to pick and something to fell, on the first ground that one would buy.
        plot.record.expansion_packs.push_back(PlotExpansion::PACKS[0].id);
        add_tree(plot.record, id("fruit_apple"), 10, 24, town.now_s());
        add_tree(plot.record, TreeCatalog::KIND_LUMBER, 16, 24, town.now_s());
        add_tree(plot.record, TreeCatalog::KIND_LUMBER, 16, 25, town.now_s());
        // Only after soil and trees are in place: the revision noted in there must stand for the
        // plot as it was given, or the gifts could pass for the owner's work.
        take_land(town, account, plot);

        const Vec3 gate = on_plot(slot, 0, GATE_Z);
        account.placed = true;
        account.x = gate.x;
        account.y = gate.y;
        account.z = gate.z;
        account.rot_y = PI;  // looking at the beds
        return &plot;
    }
    return nullptr;
}

void welcome_newcomer(Town& town, Account& account) {
    account.gold = FIRST_GOLD;
    if (town.options.settled) settle_down(town, account);
    else meet_guide(town, account);
    begin_with(town, account);
    town.keep(account);
    // Everybody hears of it, the newcomer too, but only what one sees from afar. Without a plot
    // there is nothing to tell.
    if (const Plot* plot = town.own_plot(account)) tell_plot(town, plot_from_afar(*plot), nullptr);
}

void take_land(Town& town, Account& account, Plot& plot) {
    plot.record.state = SlotState::owned_active;
    plot.record.owner_id = account.user_id;
    town.keep(plot);
    account.land_since = town.now();
    // Read after keep, so that whatever keep does to the revision belongs to the starting state.
    account.land_revision = plot.record.revision;
    town.keep(account);
}

void free_land(Town& town, Plot& plot) {
    // All falls back to its defaults but the number and the revision, which goes on counting
    // instead of starting anew for the next owner.
    plot.record = {.slot_id = plot.record.slot_id, .revision = plot.record.revision};
    town.keep(plot);
    tell_plot(town, whole_plot(plot), nullptr);
}

void free_idle_land(Town& town) {
    for (Plot& plot : town.plots) {
        const Account* owner = town.account(plot.record.owner_id);
        // IDLE_LAND_S is 604800 seconds: land taken at 1000 can be freed from 605800 on. Plots
        // without an owner and accounts that never took land are passed over.
        if (!owner || !plot.owned_by(*owner) || owner->land_since <= 0 || town.now() < owner->land_since + IDLE_LAND_S) continue;
        // A changed revision means that something was done here. Nobody loses his plot while he is
        // connected, either.
        if (plot.record.revision != owner->land_revision || town.visitor(owner->user_id)) continue;
        free_land(town, plot);
    }
}

void resettle(Town& town, Account& account) {
    // A land_since above zero without a plot means that he had one and it was freed. Whoever never
    // had land is left alone.
    if (!town.options.settled || account.land_since <= 0 || town.own_plot(account)) return;
    if (const Plot* plot = settle_on_plot(town, account)) tell_plot(town, plot_from_afar(*plot), nullptr);
}
