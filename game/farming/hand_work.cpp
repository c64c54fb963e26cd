#include "game/farming/hand_work.h"

#include "base/flat.h"
#include "engine/animation/rig.h"
#include "engine/input/input.h"
#include "game/common/openings.h"
#include "game/common/session_service.h"
#include "game/effects/field_fx.h"
#include "game/farming/building_care.h"
#include "game/farming/chopping.h"
#include "game/farming/gathering.h"
#include "game/player/local_player.h"
#include "game/player/world_interact.h"
#include "game/plots/plot_overlays.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/uit.h"
#include "rules/animals.h"
#include "rules/crops.h"
#include "rules/own_player.h"
#include "rules/pen_room.h"
#include "rules/plot_expansion.h"
#include "rules/plot_grid.h"
#include "rules/plot_queries.h"
#include "rules/trees.h"
#include "session/connection.h"
#include "session/plots.h"
#include "session/profile.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr float SOW_THROW_RATIO = 0.48f;     // of the clip: the hand opens
constexpr float HARVEST_PICK_RATIO = 0.55f;  // the hand takes
constexpr float AXE_REACH_M = 2.6f;
constexpr float PICK_REACH_M = 1.6f;  // from beside a bed to what stands in it
constexpr float TOUCH_M = 0.8f;       // to a bed at one's side or back

// The press is heard, and there is nothing to do.
Offer nothing() {
    return {{}, [] { return true; }};
}

bool has_grown(const Tile& tile) { return tile.crop_stage == CropStage::ready || tile.crop_stage == CropStage::spoiled; }
bool is_bed(const Tile& tile) { return tile.tile_id == PBC::TILE_SOIL; }

}  // namespace

HandWork::HandWork() : PlotWork("HandWork") {
    _gathering = add<Gathering>();
    _buildings = add<BuildingCare>();
    run_frames();
}

void HandWork::ready() {
    WorldInteract* interact = WorldInteract::of(this);
    if (!interact) return;
    interact->offers.add_step(OfferStep::own_plot, [this] { return plot_offer(); });
    interact->offers.add_step(OfferStep::closed_land, [this] { return land_offer(); });
    interact->add_click(ClickStep::land, [this] { return unlock_by_click(); });
}

bool HandWork::show_closed_land(int slot) { return open_window(this, "PlotFacilitiesUI", {.slot = slot, .detail = "land"}); }

// The locks name a key. Who plays by touch has none: the hand does it.
std::optional<Offer> HandWork::land_offer() {
    const auto* touch = tree()->service<TouchInput>();
    const auto here = touch && touch->ui_active ? own_ground() : std::nullopt;
    if (!here || !PlotExpansion::may_buy_land(net().property(here->slot), net().me) || !means_closed_land(*here)) return {};
    return Offer{.prompt = "ui.plot.unlock",
                 .deed = [] { return false; },
                 .only_tells = true,
                 .by_hand = [this, slot = here->slot] { return show_closed_land(slot); },
                 .on_button = true};
}

// Whoever points at a lock that offers the land wants to buy it.
bool HandWork::unlock_by_click() {
    const WorldInteract* interact = WorldInteract::of(this);
    const auto* input = tree()->service<Input>();
    return interact->points() && !interact->hand_unread() &&
        PlotLockedOverlay::offers_land(*tree(), _player->camera().ray(interact->aim_point(), input->window_size())) &&
        show_closed_land(net().my_slot());
}

void HandWork::frame(float delta_s) {
    for (float* left : {&_harvest_left, &_sow_left}) *left = std::max(0.0f, *left - delta_s);
}

// The answer needs its time: what changes on the plot is to be seen in the moment of the gesture.
void HandWork::ask_for(float gesture_s, Callback<void()> ask) {
    const float round_trip_s = static_cast<float>(clamp(net().connection.ping_ms, 0, 400)) / 1000;
    after(std::max(0.01f, gesture_s - round_trip_s), std::move(ask));
}

// --- sowing and harvesting ---

// Place, cell and seed are those of the press; walking on changes nothing.
bool HandWork::sow(int slot, Id seed, Cell cell) {
    if (_sow_left > 0) return true;
    const Vec3 bed = middle_of(slot, cell);
    const float length = play("Farm_ScatteringSeeds", bed);
    const float thrown_s = length > 0.05f ? length * SOW_THROW_RATIO : 0.7f;
    _sow_left = std::max(length, thrown_s + FieldFx::FLIGHT_S);
    // The arm swings from left to right and lets go all along.
    for (int i = 0; i < FieldFx::HANDFULS; ++i)
        after(thrown_s + 0.05f * static_cast<float>(i), [this, bed, i] {
            Rig* rig = _player->figure().rig();
            const Node3D* hand = rig ? rig->attach("RightHand") : nullptr;
            const Vec3 ahead = _player->ahead(), right = glm::cross(ahead, Vec3(0, 1, 0));
            FieldFx::scatter_seeds(_player, i, hand ? hand->world_position() : _player->position() + Vec3(0, 1, 0),
                                   bed + ahead * 0.4f + right * (0.6f * static_cast<float>(i - 1)));
        });
    ask_for(thrown_s + FieldFx::FLIGHT_S, [this, slot, seed, cell] { net().plots.action_sow(slot, seed, cell.cell_x, cell.cell_y); });
    return true;
}

bool HandWork::harvest(int slot, Cell cell) {
    if (_harvest_left > 0) return true;
    const Vec3 bed = middle_of(slot, cell);
    const float length = play("PickUp_Kneeling", bed);
    const float picked_s = length > 0.05f ? length * HARVEST_PICK_RATIO : 0.45f;
    _harvest_left = std::max(length, picked_s + 0.15f);
    after(picked_s, [this, bed] { FieldFx::rustle(_player, bed + _player->ahead() * 0.4f + Vec3(0, 0.35f, 0)); });
    ask_for(picked_s, [this, slot, cell] { net().plots.action_harvest(slot, cell.cell_x, cell.cell_y); });
    return true;
}

std::optional<Offer> HandWork::soil_offer(const OwnGround& here, const Tile& tile) {
    switch (tile.crop_stage) {
    case CropStage::ready:
    case CropStage::spoiled: {
        const bool spoiled = tile.crop_stage == CropStage::spoiled;
        return Offer{spoiled ? Text("ui.offer.clear_crop") : Text("ui.offer.harvest"),
                     [this, here] { return harvest(here.slot, here.cell); }};
    }
    case CropStage::seedling:
    case CropStage::growing: return nothing();
    case CropStage::none: break;
    }
    if (tile.tile_id != PBC::TILE_SOIL) return {};
    const OwnPlayer& me = net().me;
    const Id seed = CropCatalog::first_owned_ground_seed(me.preferred_seed, me.inventory);
    if (!seed) return {};
    return Offer{{"ui.offer.sow", {CropCatalog::crop_label(seed)}}, [this, here, seed] { return sow(here.slot, seed, here.cell); }};
}

// The one before the player, or else one that he touches, rather at his side than behind him.
std::optional<Cell> HandWork::bed_at_hand(const OwnGround& here, bool (*wanted)(const Tile&), bool touched) const {
    constexpr float TURNS[] = {0, 0.25f, -0.25f, 0.5f, -0.5f, 0.75f, -0.75f, 1};  // of half a circle
    const Vec3 ahead = _player->ahead();
    for (const float turn : TURNS) {
        const Vec3 there = _player->position() + glm::angleAxis(turn * PI, Vec3(0, 1, 0)) * ahead * (turn == 0 ? PICK_REACH_M : TOUCH_M);
        const Cell cell = PBC::world_to_cell(here.origin, there);
        const Tile* tile = PBC::is_valid_cell(cell) ? net().plots.get_tile(here.slot, cell.cell_x, cell.cell_y) : nullptr;
        if (tile && wanted(*tile) && !_gathering->behind_wall(there)) return cell;
        if (!touched) break;
    }
    return {};
}

// Whoever stands beside what is ripe need not step into it.
std::optional<Offer> HandWork::ripe_at_hand(const OwnGround& here, bool touched) {
    const auto cell = bed_at_hand(here, has_grown, touched);
    if (!cell) return {};
    return soil_offer({here.slot, *cell, here.origin, true}, *net().plots.get_tile(here.slot, cell->cell_x, cell->cell_y));
}

// Anywhere in a pen with room for it: it goes to the nearest cell that is free.
std::optional<Offer> HandWork::place_animal(const OwnGround& here) {
    if (_gathering->just_collected()) return {};  // who milks one after the other presses once too often
    const Property& plot = net().property(here.slot);
    for (const Id animal : AnimalCatalog::all_ids()) {
        const Building* pen = net().me.inventory_qty(animal) > 0
            ? PlotQueries::pen_at_cell(plot, here.cell.cell_x, here.cell.cell_y, animal)
            : nullptr;
        const auto cell = pen ? Placement::pen_cell_for(plot, net().profile.view(), *pen, animal, xz(_player->position() - here.origin))
                              : std::nullopt;
        if (!cell || !net().plots.can_place_animal_at(here.slot, cell->cell_x, cell->cell_y, animal)) continue;
        return Offer{{"ui.offer.place_animal", {UIT::item_label(animal)}}, [this, slot = here.slot, cell = *cell, animal] {
                         net().plots.place_animal(slot, cell.cell_x, cell.cell_y, animal);
                         return true;
                     }};
    }
    return {};
}

// --- the plot, from what is nearest to hand to the ground itself ---

std::optional<Offer> HandWork::plot_offer() {
    const auto here = own_ground();
    if (!here) return {};
    BestOffer best;
    if (best.add(_buildings->offer(*here))) return best.take();
    best.add(here->on_grid ? cell_offer(*here) : rim_offer(*here));
    return best.take();
}

// The rim has no cells; only farms from before there were any are worked from here.
std::optional<Offer> HandWork::rim_offer(const OwnGround& here) {
    const CropStage whole = net().plots.get_crop_stage(here.slot);
    if (whole == CropStage::ready) return Offer{{"ui.offer.harvest"}, [this, slot = here.slot] { return harvest(slot, {-1, -1}); }};
    if (whole == CropStage::growing) return nothing();
    auto ripe = ripe_at_hand(here);
    if (ripe) ripe->gives_way = true;  // to the letterbox, and what else stands along the fence
    return ripe;
}

std::optional<Offer> HandWork::cell_offer(const OwnGround& here) {
    const Plots& plots = net().plots;
    const auto [x, y] = here.cell;
    const Tile* tile = plots.get_tile(here.slot, x, y);
    BestOffer best;
    if (!tile && plots.animal_for_collect_at(here.slot, x, y) && best.add(_gathering->collect_offer(here))) return best.take();
    if (const Tree* tree = plots.get_tree_at(here.slot, x, y); tree && best.add(tree_offer(here.slot, *tree))) return best.take();
    // Whoever takes the axe to a trunk wants to fell it: only what can be had at once comes before that.
    Offer trunk = trunk_beside(here);
    const bool fells = !trunk.prompt.empty();
    if (tile && (has_grown(*tile) || !fells) && best.add(soil_offer(here, *tile))) return best.take();
    if (best.add(place_animal(here))) return best.take();
    if (auto collect = _gathering->collect_offer(here); collect && (!fells || !collect->only_tells)) best.add(std::move(collect));
    if (best.add(ripe_at_hand(here, !fells))) return best.take();
    if (fells || !tile || tile->tile_id != PBC::TILE_SOIL) {
        best.add(fells ? std::move(trunk) : at_lock(here));
    } else {
        Offer missing = warning("ui.interact.no_seeds");
        missing.gives_way = true;  // a neighbour may stand here with whom to barter for some
        best.add(std::move(missing));
    }
    return best.take();
}

// Whoever stands at closed land and looks there, with no bed at hand and nothing done just here.
bool HandWork::means_closed_land(const OwnGround& here) const {
    if (WorldInteract::of(this)->still_at_work() || bed_at_hand(here, is_bed) ||
        net().plots.facility_at_cell(here.slot, here.cell.cell_x, here.cell.cell_y) != Facility::none)
        return false;
    const PlotExpansion::CellSet open = PlotExpansion::unlocked_set(net().property(here.slot));
    const Cell before = PBC::world_to_cell(here.origin, _player->position() + _player->ahead() * PICK_REACH_M);
    return PlotExpansion::is_closed(open, here.cell) || PlotExpansion::is_closed(open, before);
}

// Nothing to do here. But the locks on closed land name another key: whoever presses this one at them learns why none opens.
Offer HandWork::at_lock(const OwnGround& here) {
    return {{}, [this, here] {
                if (!means_closed_land(here)) return true;
                const Property& plot = net().property(here.slot);
                const int from_level = PlotExpansion::land_from_level(plot, net().me);
                toast(this, ToastKind::info, from_level ? Text("ui.build.closed_until", {from_level}) : Text("ui.plot.closed"));
                return true;
            }};
}

// The axe reaches further than the cell, and whoever stands beside a ripe trunk reads what it is good for.
Offer HandWork::trunk_beside(const OwnGround& here) {
    if (!net().me.has_axe()) return nothing();
    const Tree* nearest = nullptr;
    float least = AXE_REACH_M;
    for (const Tree& tree : net().plots.get_trees(here.slot)) {
        if (TreeCatalog::is_fruit_kind(tree.tree_kind) || tree.stage != TreeStage::mature) continue;
        const float distance = flat_length(here.origin + PBC::cell_to_local(tree.cell_x, tree.cell_y) - _player->position());
        if (distance >= least) continue;
        least = distance;
        nearest = &tree;
    }
    if (!nearest) return nothing();
    Offer fell = tree_offer(here.slot, *nearest);
    fell.gives_way = true;
    return fell;
}

Offer HandWork::tree_offer(int slot, const Tree& tree) {
    if (TreeCatalog::is_fruit_kind(tree.tree_kind)) return nothing();
    if (tree.stage != TreeStage::mature) return warning("ui.interact.tree_not_mature");
    if (!net().me.has_axe()) return warning("ui.interact.need_axe_use");
    auto* chopping = _player->child<Chopping>("Chopping");
    return {"ui.offer.chop", [this, chopping, slot, cell = Cell{tree.cell_x, tree.cell_y}] {
                if (chopping && chopping->strike(slot, cell)) WorldInteract::of(this)->go_on(ClickStep::chop);
                return true;
            }};
}
