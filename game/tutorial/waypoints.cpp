/*
 * Finds where a quest is to be done, and where to head first to get there. waypoint_of chooses a
 * node in town, a cell or a lock on the player's own plot, or his own vehicle; way_to takes such a
 * point and leads to it by the dealer's gate, along the roads or round the fence. On the plot,
 * bed_of ranks the cells by what the trigger needs and by how much of the pin would be seen.
 * Nothing is remembered here: the caller hands in the last place as `before`, and that is what
 * keeps the pin from wandering.
 */
#include "game/tutorial/waypoints.h"

#include "base/flat.h"
#include "engine/gui/gui.h"
#include "engine/physics/layers.h"
#include "engine/physics/physics_world.h"
#include "engine/render/camera3d.h"
#include "game/build_mode/sowing.h"
#include "game/common/driving.h"
#include "game/common/session_service.h"
#include "game/tutorial/roads.h"
#include "game/ui_kit/game_ui_state.h"
#include "rules/own_player.h"
#include "rules/plot_expansion.h"
#include "rules/trees.h"
#include "session/plots.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <tuple>

namespace {

// clang-format off
constexpr struct { std::string_view waypoint; const char* path; } PLACES[] = {
    {"guide_npc", "ManualLayout/Town/Center/NPC_Point"},
    {"city_hall", "ManualLayout/Town/Buildings/CityHall_032/CityHall_CheckPoint"},
    {"supermarket", "ManualLayout/Town/Buildings/SuperMarket/Shop_checkpoint"},
    {"dealership", "ManualLayout/Town/Buildings/DealerShip/Dealer_CheckPoint"},
    {"gas_station", "ManualLayout/Town/Buildings/Gas_Station/Check_points/1"},
    {"grain_elevator", "ManualLayout/Town/Buildings/GrainsFactory/Barn_022/Unloading_checkpoint"},
    {"sawmill", "ManualLayout/Town/Buildings/SawMill/LoadingDock_checkpoint"},
};
// clang-format on
constexpr Cell HOME{13, 24};
constexpr float LOOKS_AHEAD_M = 18;  // whoever drives

// None for a waypoint that is not in the table, before there is a scene, or when no node lies at
// the path. Whoever renames or moves such a node in the scene must change its path above as well.
std::optional<Vec3> place_in_town(const Node& from, std::string_view waypoint) {
    const Node* scene = from.tree() ? from.tree()->scene() : nullptr;
    for (const auto& place : PLACES)
        if (place.waypoint == waypoint)
            if (const auto* node = scene ? scene->at<Node3D>(place.path) : nullptr) return node->world_position();
    return {};
}

constexpr int WHOLLY = 9, ALL_BUT_HEAD = 8;  // of the pin
constexpr float PIN_M = 0.55f, PIN_HEAD_M = 2.1f;
using Seen = std::function<int(const Cell&)>;  // from 0 to WHOLLY

// Whoever builds points at the place: the pin should lie neither beside the picture nor under a panel, nor behind a vehicle or
// a building, or else a part of its cell should be seen.
int seen_by_builder(SceneTree& tree, const Vec3& place) {
    constexpr float CELL_M = 1.1f, FRAME = 16;
    const Camera3D* eye = Camera3D::current_of(tree);
    const Gui* gui = tree.service<Gui>();
    // Without a camera or a GUI, or while keys_held says no, each cell counts as wholly seen, and
    // the order of the cells alone decides.
    if (!eye || !gui || !GameUIState::keys_held(tree)) return WHOLLY;
    const auto& panels = tree.group(id("covers_world"));
    const Vec2 size = gui->size();
    const PhysicsWorld& bodies = PhysicsWorld::of(*eye);
    const auto is_seen = [&](const Vec3& point) {
        const Vec2 at = eye->to_screen(point, size);
        return !eye->behind(point) && Rect{0, 0, size.x, size.y}.contains(at) &&
            !bodies.ray(eye->world_position(), point, {LAYER_TILE_FADES}) &&
            std::none_of(panels.begin(), panels.end(), [&](const Node* node) {
                const auto* panel = dynamic_cast<const Control*>(node);
                if (!panel || !panel->shown_on_screen()) return false;
                const Rect on = panel->screen_rect();
                // A panel counts as 16 larger on each side, so a point right at its edge is taken
                // as covered.
                return Rect{on.x - FRAME, on.y - FRAME, on.w + 2 * FRAME, on.h + 2 * FRAME}.contains(at);
            });
    };
    int seen = 0;
    // Four points close to the middle, then four further out. If the inner four are all seen, the
    // head alone decides between 9 and 8. Otherwise at most three inner and four outer points
    // count, so a partly hidden place gets 7 at best and stays below both.
    for (const float reach : {PIN_M, CELL_M}) {
        for (const Vec3& side : {Vec3(1, 0, 0), Vec3(-1, 0, 0), Vec3(0, 0, 1), Vec3(0, 0, -1)}) seen += is_seen(place + side * reach);
        if (reach == PIN_M && seen == 4) return is_seen(place + Vec3(0, PIN_HEAD_M, 0)) ? WHOLLY : ALL_BUT_HEAD;
    }
    return seen;
}

bool is_free(const Plots& plots, int slot, const Cell& at) {
    const auto [x, y] = at;
    return plots.is_cell_unlocked(slot, x, y) && !plots.get_tile(slot, x, y) && !plots.get_tree_at(slot, x, y) &&
        !plots.building_at_cell(slot, x, y) && !plots.get_animal_at(slot, x, y);
}

bool in_driveway(const Cell& at) {
    // The rows beyond that of HOME, and the columns of the gate with one more at either side.
    return at.cell_y > HOME.cell_y && at.cell_x >= PBC::ENTRANCE_GATE_XS.front() - 1 && at.cell_x <= PBC::ENTRANCE_GATE_XS.back() + 1;
}

// A free cell beside the way in, where a tree takes nobody's place: there the pin stays. Only for a builder who stands there
// without seeing it does it move, to a cell close by. Behind the gate it is only if there is no other.
Cell free_cell(const Plots& plots, int slot, const Seen& seen, const std::optional<Vec3>& builder, const Cell& before) {
    constexpr Cell BESIDE{16, 25};
    // Without a builder no cell is far.
    const auto far = [&](const Cell& at) { return builder && flat_distance(*builder, PBC::cell_to_local(at)) > SEED_REACH_M; };
    // A default Cell stands for no cell at all, here and in bed_of.
    const bool stood = before != Cell() && !in_driveway(before) && is_free(plots, slot, before);
    if (stood && (far(before) || seen(before) > 0)) return before;  // the catalog folds once he has chosen
    // A pin that has to move looks round its old cell, not round the one by the way in.
    const Cell wished = stood ? before : BESIDE;
    Cell best = HOME;
    // The second value can reach 18 at most, 9 for far and 9 for unseen. Starting at 19 lets the
    // first free cell win, even one in the driveway.
    std::tuple least(true, 2 * WHOLLY + 1, 0);
    for (const Cell at : CellRect{0, 0, PBC::GRID_CELLS, PBC::GRID_CELLS}) {
        const int x = at.cell_x - wished.cell_x, y = at.cell_y - wished.cell_y;
        // Compared from left to right: out of the driveway first, then near and seen, then the
        // squared distance to the wished cell. A near cell with 6 seen scores 3 and beats a far
        // one, which has 9 even if wholly seen.
        std::tuple here(in_driveway(at), far(at) ? WHOLLY : 0, x * x + y * y);
        // seen may cast several rays, so it is asked only of cells that could still win. What it
        // adds is never negative, so a cell that loses here could not have won later.
        if (here >= least || !is_free(plots, slot, at)) continue;
        std::get<1>(here) += WHOLLY - seen(at);
        if (here < least) least = here, best = at;
    }
    return best;
}

// `builder`: where on the plot he stands who builds now. `before`: the cell that the pin keeps while it can.
Cell bed_of(std::string_view trigger, const GameNet& net, int slot, const Seen& seen, const std::optional<Vec3>& builder = {},
            const Cell& before = {}) {
    const Plots& plots = net.plots;
    // He is led to the middle of the row by the gate, where he comes from: there he has all the others before him, and builds from
    // the end of a row. Then always on to the next one, in the same row while one is left beside the last: no hole remains.
    constexpr Cell BEGINS{13, 25};
    auto beds = PlotExpansion::starter_cells();
    // The row goes on from the last bed. If `before` is none of the starter beds, a builder starts
    // at the first of them and anybody else at BEGINS.
    const Cell from = std::find(beds.begin(), beds.end(), before) == beds.end() ? (builder ? beds.front() : BEGINS) : before;
    // A step to another row costs two, a step along the row one: the neighbour in the row comes
    // before the bed behind. Where the cost is equal, the stable sort keeps the order of
    // starter_cells.
    const auto away = [&](const Cell& bed) { return std::abs(bed.cell_x - from.cell_x) + 2 * std::abs(bed.cell_y - from.cell_y); };
    std::stable_sort(beds.begin(), beds.end(), [&](const Cell& a, const Cell& b) { return away(a) < away(b); });
    const auto first = [&](const auto& fits) {
        Cell found;
        // Below any score, so that a bed which fits is found even when nothing of it can be seen.
        int most = -1;
        for (const Cell& bed : beds) {
            // Once a bed is wholly seen the rest are passed over, which leaves the first such bed
            // in the order.
            if (most == WHOLLY || !fits(plots.get_tile(slot, bed.cell_x, bed.cell_y), bed)) continue;
            const int here = seen(bed);
            // The old bed has distance 0 and so is asked first. It stays even with the pin's head
            // hidden, or the pin would jump to another bed whenever the camera tilts.
            if (bed == before && here >= ALL_BUT_HEAD) return bed;
            if (here > most) most = here, found = bed;
        }
        return found;
    };
    Cell bed;
    if (trigger == "sow") {
        // Soil until there is a bed for each seed of the step, then seeds.
        if (has_soil_to_lay(net)) bed = first([&](const Tile*, const Cell& at) { return is_free(plots, slot, at); });
        if (bed == Cell()) bed = first([](const Tile* tile, const Cell&) { return tile && !tile->crop_type; });
    } else if (trigger == "harvest") {
        bed = first([](const Tile* tile, const Cell&) { return tile && tile->crop_stage == CropStage::ready; });
        // With nothing ripe it is the first bed with a crop in it, and still_grows relies on this
        // to tell that one has to wait.
        if (bed == Cell()) bed = first([](const Tile* tile, const Cell&) { return tile && tile->crop_type; });
    } else if (trigger == "tree_plant") {
        bed = free_cell(plots, slot, seen, builder, before);
    } else if (trigger == "tree_chop") {
        // The loop runs to the end, so of several trees that bear no fruit the last in the list is
        // taken.
        for (const Tree& tree : plots.get_trees(slot))
            if (!TreeCatalog::is_fruit_kind(tree.tree_kind)) bed = {tree.cell_x, tree.cell_y};
    }
    // Callers always get a cell: HOME also stands for triggers without a rule of their own, and
    // for a step for which no bed fits.
    return bed == Cell() ? HOME : bed;
}

// More land is asked for at a lock: at the one nearest to where the pin is, or else to him.
std::optional<Vec3> at_lock(const Node& from, const GameNet& net, int slot, const std::optional<Vec3>& before) {
    const auto* player = from.tree()->first<Node3D>(id("player"));
    if (!player) return {};
    // Measured from the last place if there is one, so the pin does not change locks as the player
    // walks about.
    const Vec3 near = before.value_or(player->world_position());
    std::optional<Vec3> best;
    for (const Node* node : from.tree()->group(id("lock_sign"))) {
        const auto* sign = dynamic_cast<const Node3D*>(node);
        const Vec3 at = sign ? sign->world_position() : Vec3(0);
        // Only signs that are shown and stand on his own plot count.
        if (!sign || !sign->shown() || MC::slot_at_world(at) != slot) continue;
        if (!best || flat_distance(at, near) < flat_distance(*best, near)) best = at;
    }
    // A sign's own height is not that of the ground, so the plot's surface is taken.
    if (best) best->y = net.plot_origin(slot).y + PBC::PLOT_SURFACE_Y;
    return best;
}

std::optional<Vec3> on_own_plot(const Node& from, std::string_view trigger, const std::optional<Vec3>& before) {
    const GameNet* net = game_net_if_any(&from);
    const int slot = net ? net->my_slot() : -1;
    if (slot < 0) return {};
    // When no lock is found the search goes on below, and as bed_of has no rule for this trigger
    // it ends at HOME.
    if (trigger == "plot_expand")
        if (const auto lock = at_lock(from, *net, slot, before)) return lock;
    const auto place_of = [&](const Cell& cell) {
        return net->plot_origin(slot) + PBC::cell_to_local(cell) + Vec3(0, PBC::PLOT_SURFACE_Y, 0);
    };
    // Null unless keys_held says yes; bed_of and free_cell then do without a builder.
    const auto* player = GameUIState::keys_held(*from.tree()) ? from.tree()->first<Node3D>(id("player")) : nullptr;
    const Driving* driving = driving_of(*from.tree());
    const auto* sowing = from.tree()->first<Sowing>(id("sowing"));
    const auto seen = [&](const Cell& cell) {
        // Asked first, so that neither a vehicle nor the view can take the pin from a cell that
        // sowing waits for.
        if (sowing && sowing->waits(slot, cell)) return WHOLLY;  // he kneels there already, or will
        const Vec3 place = place_of(cell);
        // A vehicle parked over the cell gives 0 whatever the camera sees; the cell is still taken
        // if none is better.
        return driving && driving->parked_over(place, PIN_M) ? 0 : seen_by_builder(*from.tree(), place);
    };
    return place_of(bed_of(trigger, *net, slot, seen,
                           player ? std::optional(player->world_position() - net->plot_origin(slot)) : std::nullopt,
                           before && MC::slot_at_world(*before) == slot ? PBC::world_to_cell(net->plot_origin(slot), *before) : Cell()));
}

// Whether one would walk over that land on the way.
bool crosses(const Vec3& plot, const Vec3& from, const Vec3& to) {
    // Cuts the walk by the plot's extent in x, then in z, and keeps the share of it that lies
    // within both. With HALF at 20, going from x -30 to 30 through the middle gives 0.17 to 0.83,
    // which crosses. Merely touching a corner leaves begins equal to ends and does not count.
    constexpr float HALF = MC::PLOT_SIZE / 2;
    float begins = 0, ends = 1;
    for (const int axis : {0, 2}) {
        const float at = from[axis] - plot[axis], way = to[axis] - from[axis];
        // Moving along one axis only, outside or right on the edge of the other: it can never
        // enter.
        if (std::abs(way) < 0.01f && std::abs(at) >= HALF) return false;
        if (std::abs(way) < 0.01f) continue;
        const float one = (-HALF - at) / way, other = (HALF - at) / way;
        begins = std::max(begins, std::min(one, other));
        ends = std::min(ends, std::max(one, other));
    }
    return begins < ends;
}

// Whether a house stands where a car would drive; trees and lamps it passes.
bool walls_between(const Node3D& vehicle, Vec2 from, Vec2 to) {
    // Three rays spread from the start to the goal and to 2 m at either side of it, all at one
    // height, so a house that only juts into the way is noticed too. Both ends must differ, as the
    // direction between them is normalised.
    constexpr float ABOVE_GROUND_M = 1, ROOM_M = 2;
    const float y = vehicle.world_position().y + ABOVE_GROUND_M;
    const Vec2 way = glm::normalize(to - from), side = Vec2(way.y, -way.x) * ROOM_M;
    const PhysicsWorld& bodies = PhysicsWorld::of(vehicle);
    for (const Vec2 there : {to, to + side, to - side})
        if (bodies.ray({from.x, y, from.y}, {there.x, y, there.y}, {LAYER_GROUND | LAYER_TILE, {&vehicle}})) return true;
    return false;
}

}  // namespace

std::optional<Vec3> guide_place(const Node& from) { return place_in_town(from, "guide_npc"); }

// One leg at a time: the result is the next point to make for, and none means to go straight to
// `to`. The caller asks again as the traveller moves on. The only gate is in the middle of the
// side towards +z.
std::optional<Vec3> around_fence(const Vec3& plot, const Vec3& from, const Vec3& to) {
    constexpr float HALF = MC::PLOT_SIZE / 2, STREET = MC::STREET_WIDTH / 2, STEP_M = 3, GATE_M = 3;
    const auto inside = [&](const Vec3& at) { return std::abs(at.x - plot.x) < HALF && std::abs(at.z - plot.z) < HALF; };
    const auto gate = [&](float beyond) { return Vec3(plot.x, to.y, plot.z + HALF + beyond); };
    const bool enters = inside(to);
    // From inside, a goal inside needs no detour; for any other he is sent to a point 3 m outside
    // the gate.
    if (inside(from)) return enters ? std::nullopt : std::optional(gate(STEP_M));
    // Already before the gate and less than 3 m to its side, he is sent 3 m in, not to the street
    // behind him.
    if (enters && from.z >= plot.z + HALF && std::abs(from.x - plot.x) < GATE_M) return gate(-STEP_M);
    // Whoever wants in but is not at the gate yet heads for the middle of the street before it.
    const Vec3 goal = enters ? gate(STREET) : to;
    if (!crosses(plot, from, goal)) return enters ? std::optional(goal) : std::nullopt;
    // By the street corner that makes the shortest way; one more may follow.
    std::optional<Vec3> best;
    float least = INFINITY;
    for (const float x : {-1.0f, 1.0f})
        for (const float z : {-1.0f, 1.0f}) {
            const Vec3 corner(plot.x + x * (HALF + STREET), to.y, plot.z + z * (HALF + STREET));
            // A corner that can be reached only across the land is no use as the next point.
            if (crosses(plot, from, corner)) continue;
            // From this corner the land is still in the way, so another corner must follow; two
            // plot lengths are added as a rough price for it.
            const float detour = crosses(plot, corner, goal) ? 2 * MC::PLOT_SIZE : 0;
            const float way = flat_distance(from, corner) + flat_distance(corner, goal) + detour;
            if (way < least) least = way, best = corner;
        }
    return best;
}

Vec3 way_to(const Node& from, const Vec3& waypoint) {
    const auto* player = from.tree()->first<Node3D>(id("player"));
    const Node3D* vehicle = driven_vehicle(*from.tree());
    // In a vehicle the way begins where the vehicle is.
    const Node3D* traveller = vehicle ? vehicle : player;
    if (!traveller) return waypoint;
    const Vec3 here = traveller->world_position();
    const DealerYard* yard = dealer_yard(*from.tree());
    // The dealer's yard goes before all else: while its gate lies between, neither fence nor road
    // is looked at.
    if (const auto gate = yard ? yard->gate_between(here, waypoint, vehicle) : std::nullopt) return *gate;
    const GameNet* net = game_net_if_any(&from);
    const int slot = net ? net->my_slot() : -1;
    std::optional<Vec3> first;
    Vec3 goal = waypoint;
    if (slot >= 0) {
        const Vec3 plot = net->plot_origin(slot);
        first = around_fence(plot, here, waypoint);
        if (MC::slot_at_world(waypoint) == slot) goal = plot + Vec3(0, 0, MC::CELL_PITCH / 2);  // the street before the gate
    }
    // Roads are for drivers who are not on their own plot; on it, around_fence first leads them
    // out by the gate.
    Roads* roads = vehicle && (slot < 0 || MC::slot_at_world(here) != slot) ? from.tree()->first<Roads>(id("roads")) : nullptr;
    const auto ahead = roads
        ? roads->ahead(xz(here), xz(goal), LOOKS_AHEAD_M, [&](Vec2 at, Vec2 to) { return walls_between(*vehicle, at, to); })
        : std::nullopt;
    // The road comes first, then the way round the fence, then the waypoint itself. Walkers
    // therefore never get a point on the road, and a driver for whom no road is found still goes
    // round the fence.
    return ahead ? Vec3(ahead->x, here.y, ahead->y) : first.value_or(waypoint);
}

bool has_soil_to_lay(const GameNet& net) {
    const int slot = net.my_slot();
    if (slot < 0 || net.me.inventory_qty(PBC::TILE_SOIL) <= 0) return false;
    const std::vector<Tile>& tiles = net.property(slot).tiles;
    const auto empty = std::count_if(tiles.begin(), tiles.end(),
                                     [](const Tile& tile) { return tile.tile_id == PBC::TILE_SOIL && !tile.crop_type; });
    const auto beds = PlotExpansion::starter_cells();
    // With 5 needed, 2 done and 2 beds empty, 2 is less than 3 and one more is laid; with 3 empty
    // it is time to sow. A starter cell must also be free. The empty beds are counted on the whole
    // plot, not only among the starter cells.
    return empty < net.me.active_quest.need - net.me.active_quest.progress &&
        std::any_of(beds.begin(), beds.end(), [&](const Cell& at) { return is_free(net.plots, slot, at); });
}

bool still_grows(const GameNet& net, const Quest& quest) {
    const int slot = net.my_slot();
    if (slot < 0 || (quest.trigger != "harvest" && quest.trigger != "tree_chop")) return false;
    // Each cell counts as wholly seen, so the answer depends on the plants alone and not on the
    // camera. Since bed_of prefers a ripe bed, a harvest waits only while there is none.
    const Cell at = bed_of(quest.trigger, net, slot, [](const Cell&) { return WHOLLY; });
    const Tile* tile = net.plots.get_tile(slot, at.cell_x, at.cell_y);
    const Tree* tree = net.plots.get_tree_at(slot, at.cell_x, at.cell_y);
    return (tile && tile->crop_type && tile->crop_stage != CropStage::ready) || (tree && tree->stage != TreeStage::mature);
}

std::optional<Vec3> waypoint_of(const Node& from, const Quest& quest, const std::optional<Vec3>& before) {
    const Driving* driving = driving_of(*from.tree());
    const Node3D* car = driving ? driving->own_vehicle() : nullptr;
    // Boarding is done at the vehicle itself, wherever the quest's waypoint may be.
    if (car && quest.trigger == "board_vehicle") return car->world_position();
    const auto place = quest.waypoint == "own_plot" ? on_own_plot(from, quest.trigger, before) : place_in_town(from, quest.waypoint);
    const auto* player = from.tree()->first<Node3D>(id("player"));
    // The place stays as it is for whoever has no vehicle of his own, is driving already, or has
    // one that does not run.
    if (!car || driving->driven_vehicle() || !driving->own_vehicle_runs() || !place || !player) return place;
    // A tank is filled at the pump, and a long way is driven.
    constexpr float AT_PUMP_M = 25, LONG_WAY_M = 150;
    const Vec3 there = car->world_position();
    // To refuel, a vehicle 40 m from the pump is fetched first, but at 20 m the pump is shown.
    // Otherwise both player and vehicle must be more than 150 m from the goal: if the vehicle
    // already stands 100 m from it, he is sent straight there on foot.
    const bool fetches = quest.trigger == "refuel"
        ? flat_distance(there, *place) > AT_PUMP_M
        : flat_distance(player->world_position(), *place) > LONG_WAY_M && flat_distance(there, *place) > LONG_WAY_M;
    return fetches ? there : place;
}
