/*
 * Sends the requests for placing and removing, and shows their outcome before the server has
 * answered. Each request leaves a waiting deed with what it adds, removes and uses up; a
 * confirmation, a refusal or the time limit ends it. Until then plot() and player() lay the
 * waiting deeds and the building in hand over the session's own records, so the placing rules see
 * the plot as it is going to be. The nodes of removed or carried buildings are hidden for as long,
 * and ghosts stand in for what was placed.
 */
#include "game/build_mode/deeds.h"

#include "base/time.h"
#include "game/common/session_service.h"
#include "game/plots/farm_plots.h"
#include "game/plots/plot_interior.h"
#include "rules/building_place.h"
#include "rules/item_lines.h"
#include "rules/plot_queries.h"
#include "session/held_plot.h"
#include "session/notices.h"
#include "session/plot_mirror.h"
#include "session/plots.h"
#include "session/profile.h"
#include "session/vehicles.h"

#include <algorithm>

namespace {

// After these seconds a deed is dropped as if it had been answered: its callback for a refusal
// does not run.
constexpr double ANSWER_LIMIT_S = 30;

// Takes out the first matching row only, so of two equal records one remains. A row that is not
// there is passed over.
template <class Row> void take_one(std::vector<Row>& rows, const Row& gone) {
    const auto found = std::find_if(rows.begin(), rows.end(), [&](const Row& row) { return same_record(row, gone); });
    if (found != rows.end()) rows.erase(found);
}

}  // namespace

Deeds::Deeds() : Node3D("Deeds") {
    set_independent(true);
    run_frames();
}

void Deeds::enter() {
    GameNet* net = game_net_if_any(this);
    // Entering the tree again must not connect a second time, or one answer would end two deeds.
    if (!net || net->action_ok.connected(this)) return;
    net->action_ok.connect(this, [this](Id op, const AnswerPatch&) { answered(op); });
    net->refused.connect(this, [this](const std::string&) { refused(); });
    net->online_changed.connect(this, [this](auto&&...) { forget_all(); });
}

void Deeds::set_slot(int slot_id) {
    if (slot_id == _slot) return;
    _slot = slot_id;
    take_in_hand({});
    // Runs without the refusal callbacks, so nothing carried on the old plot is put back on the
    // new one. The nodes hidden there are shown again by their weak references.
    forget_all();
    // Places this node at the plot's origin, so that the ghosts added below it can use spots in
    // the plot's own coordinates.
    if (GameNet* net = game_net_if_any(this); net && slot_id >= 0) set_position(net->plot_origin(slot_id));
}

void Deeds::take_in_hand(std::optional<Building> building) {
    _in_hand = std::move(building);
    _stale = true;
    hide_what_is_gone();
}

// --- placing and taking away ---

bool Deeds::place(const BuildChoice& what, const BuildSpot& spot, int story) {
    GameNet& net = game_net(this);
    const int x = spot.cell.cell_x, y = spot.cell.cell_y;
    switch (what.kind) {
    case ThumbKind::building: place_building(what, spot, story); return true;
    case ThumbKind::tile:
        net.plots.place_tile(_slot, x, y, what.item, what.turns() ? what.rotation : 0);
        remember({.answer = id("place_ok"),
                  .tile_placed =
                      Tile{.cell_x = x, .cell_y = y, .tile_id = what.item, .layer = PBC::tile_layer(what.item), .rotation = what.rotation},
                  .used = what.item},
                 what.kind, spot);
        return true;
    case ThumbKind::animal: {
        // Read from plot(), which includes animals still waiting for an answer, and before this
        // one is remembered. Two set down quickly on one cell thus do not count as the same place
        // in the stack.
        const int there = PlotQueries::free_stack_idx(plot(), x, y);
        net.plots.place_animal(_slot, x, y, what.item);
        remember({.answer = id("animal_place_ok"),
                  .animal_placed = Animal{.cell_x = x, .cell_y = y, .animal_id = what.item, .stack_idx = there},
                  .used = what.item},
                 what.kind, spot);
        return true;
    }
    case ThumbKind::implement:
        net.vehicles.place_implement(_slot, what.item, spot.position, spot.yaw);
        remember({.answer = id("implement_place_ok"), .used = what.item}, what.kind, spot);
        return true;
    default: return false;
    }
}

void Deeds::place_building(const BuildChoice& what, const BuildSpot& spot, int story) {
    // What was carried leaves its old place and comes to the new one in one go; refused here, it goes back there.
    Callback<void()> refused;
    if (const std::optional<Building> was = _in_hand) {
        // Shared by two callbacks that live in separate deeds. If the removal is refused, the
        // building never left, and a refusal of the placing must then not put a second one there.
        const auto gone = std::make_shared<bool>(true);
        // The hand is emptied before the removal is remembered. Otherwise reckon() would take the
        // building twice and add two of it to the bag.
        take_in_hand({});
        game_net(this).notices.building_moves();
        remove_building(*was, [gone] { *gone = false; });
        refused = [this, gone, was] {
            if (*gone) put_back(*was);
        };
    }
    const Building& record = spot.record;
    const bool free = what.is_free();
    game_net(this).plots.place_building(_slot, spot.cell.cell_x, spot.cell.cell_y, what.item, record.rotation,
                                        free ? Vec3(record.pos_x, record.pos_y, record.pos_z) : Vec3(0), record.rot_y, free, story);
    remember({.answer = id("building_place_ok"), .placed = record, .used = what.item, .refused = std::move(refused)}, what.kind, spot);
}

void Deeds::put_back(const Building& building) {
    // The refusal may come after the player has left the plot, and then there is no slot to put it
    // back on.
    if (_slot < 0) return;
    const bool free = building.place_uid > 0;
    game_net(this).plots.place_building(_slot, building.cell_x, building.cell_y, building.building_id, building.rotation,
                                        free ? Vec3(building.pos_x, building.pos_y, building.pos_z) : Vec3(0), building.rot_y, free,
                                        story_of(plot(), building));
    // Carries no refusal callback, so a building that is refused here, too, is not sent again and
    // again.
    remember({.answer = id("building_place_ok"), .placed = building, .used = building.building_id});
}

void Deeds::remove_building(const Building& b, Callback<void()> refused) {
    const bool free = b.place_uid > 0;
    // A freely placed building is named by its uid, with -1 and no height in the other fields. One
    // on the grid is told from others on the same cell by its rotation and height.
    game_net(this).plots.remove_building(_slot, b.cell_x, b.cell_y, b.building_id, b.place_uid, free ? -1 : b.rotation,
                                         free ? std::nullopt : std::optional(b.pos_y));
    remember({.answer = id("building_remove_ok"), .removed = b, .refused = std::move(refused)});
}

bool Deeds::take_away(const BuildPick& pick) {
    Plots& plots = game_net(this).plots;
    if (const Building* building = pick.building()) {
        remove_building(*building);
    } else if (const Animal* animal = pick.animal()) {
        plots.remove_animal(_slot, *animal);
        remember({.answer = id("animal_remove_ok"), .animal_removed = *animal});
    } else if (const Tile* tile = pick.tile()) {
        plots.remove_tile(_slot, tile->cell_x, tile->cell_y, tile->layer);
        remember({.answer = id("remove_ok"), .tile_removed = *tile});
    }
    // An empty pick passes all three branches, sends nothing and gives false, so the click is not
    // claimed.
    return bool(pick);
}

// --- until the server answers ---

void Deeds::remember(Deed deed, std::optional<ThumbKind> kind, const BuildSpot& spot) {
    Waiting waiting{std::move(deed), {}, time_s()};
    if (kind) {
        auto* ghost = add<PlacementGhost>();
        ghost->set_position(spot.position);
        ghost->set_yaw(spot.yaw);
        // The item is read from waiting, because deed has been moved into it and may no longer
        // hold anything.
        ghost->show(*kind, waiting.deed.used, true, spot.story);
        waiting.ghost = ghost;
    }
    _deeds.push_back(std::move(waiting));
    _stale = true;
    hide_what_is_gone();
}

// Ends a run of deeds whatever their outcome. Ghosts are freed while their entries still exist,
// and marking the record stale makes the next plot() leave these deeds out.
void Deeds::end(size_t first, size_t count) {
    for (size_t i = first; i < first + count; ++i)
        if (_deeds[i].ghost) _deeds[i].ghost->free();
    _deeds.erase(_deeds.begin() + static_cast<std::ptrdiff_t>(first), _deeds.begin() + static_cast<std::ptrdiff_t>(first + count));
    _stale = true;
    hide_what_is_gone();
}

// The server answers in the order in which it was asked.
void Deeds::answered(Id op) {
    // A confirmation also settles all that was asked before it: if the third waiting deed is the
    // first to match, end(0, 3) drops all three. An answer that nobody waits for changes nothing.
    for (size_t i = 0; i < _deeds.size(); ++i)
        if (_deeds[i].deed.answer == op) return end(0, i + 1);
}

void Deeds::refused() {
    if (_deeds.empty()) return;
    // The callback is moved out before its deed is erased, and called only afterwards, since
    // put_back() adds a new deed to the same list.
    Callback<void()> tell = std::move(_deeds.front().deed.refused);
    end(0, 1);
    if (tell) tell();
}

void Deeds::forget_all() { end(0, _deeds.size()); }

void Deeds::frame(float) {
    while (!_deeds.empty() && time_s() - _deeds.front().asked_s > ANSWER_LIMIT_S) end(0, 1);
    // Repeated each frame, so that a node which appears only later for a removed or carried
    // building is hidden as well.
    hide_what_is_gone();
}

// Their nodes stand until the server has answered, and come back when it refused.
void Deeds::hide_what_is_gone() {
    // _hidden has to be empty, too. After the last deed has ended one more pass is needed to show
    // the nodes again.
    if (!_in_hand && _deeds.empty() && _hidden.empty()) return;
    std::vector<Weak<FarmBuilding>> gone;
    const FarmPlots* plots = FarmPlots::of(this);
    const PlotSite* site = plots ? plots->site(_slot) : nullptr;
    const PlotInterior* interior = site ? site->interior() : nullptr;
    const auto hide = [&](const Building& record) {
        if (FarmBuilding* node = interior ? interior->building(record) : nullptr) {
            node->set_visible(false);
            gone.emplace_back(node);
        }
    };
    if (_in_hand) hide(*_in_hand);
    for (const Waiting& waiting : _deeds)
        if (waiting.deed.removed) hide(*waiting.deed.removed);
    // Whatever was hidden before and is not hidden now comes back. The weak reference is tested
    // first, as the node may have been freed when the removal went through.
    for (const auto& before : _hidden)
        if (before && std::none_of(gone.begin(), gone.end(), [&](const auto& g) { return g.get() == before.get(); }))
            before->set_visible(true);
    _hidden = std::move(gone);
}

void Deeds::reckon() {
    const GameNet& net = game_net(this);
    const PlotPtr& held = net.plots.plot(_slot);
    // The copy is made anew only when the session's record has a new revision or something here
    // has changed.
    if (!_stale && _revision == held->revision) return;
    _stale = false;
    _revision = held->revision;
    _plot = held->record;
    _bag = net.me.inventory;
    const auto take = [this](const Building& building) {
        take_one(_plot.buildings, building);
        add_items(_bag, building.building_id, 1);
    };
    // Replayed in the order of asking. A moved building is first taken, which adds one to the bag,
    // and then placed, which uses one, so the bag ends as it began. Removed buildings and tiles go
    // back to the bag, removed animals do not.
    for (const Waiting& waiting : _deeds) {
        const Deed& deed = waiting.deed;
        if (deed.removed) take(*deed.removed);
        if (deed.placed) _plot.buildings.push_back(*deed.placed);
        if (deed.tile_removed) {
            take_one(_plot.tiles, *deed.tile_removed);
            add_items(_bag, deed.tile_removed->tile_id, 1);
        }
        if (deed.tile_placed) _plot.tiles.push_back(*deed.tile_placed);
        if (deed.animal_removed) take_one(_plot.animals, *deed.animal_removed);
        if (deed.animal_placed) _plot.animals.push_back(*deed.animal_placed);
        if (deed.used) add_items(_bag, deed.used, -1);
    }
    // What is in hand counts as lying in the bag and not on the plot, so its old place is free to
    // the placing rules and it can be paid for from the bag.
    if (_in_hand) take(*_in_hand);
}

const Property& Deeds::plot() {
    // With nothing waiting or in hand the session's record is given out without a copy. Otherwise
    // the reference is to _plot, which a later call may rewrite, so it should not be kept.
    if (!_in_hand && _deeds.empty()) return game_net(this).property(_slot);
    reckon();
    return _plot;
}

PlayerView Deeds::player() {
    PlayerView view = game_net(this).profile.view();
    if (_in_hand || !_deeds.empty()) {
        reckon();
        view.inventory = _bag;
    }
    return view;
}
