#include "game/farming/hand_work.h"

#include "base/flat.h"
#include "engine/animation/rig.h"
#include "engine/input/input.h"
#include "engine/render/camera3d.h"
#include "game/common/session_service.h"
#include "game/effects/field_fx.h"
#include "game/effects/hit_feedback.h"
#include "game/effects/sfx.h"
#include "game/farming/chopping.h"
#include "game/player/local_player.h"
#include "game/player/world_interact.h"
#include "game/plots/farm_plots.h"
#include "game/plots/plot_interior.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/process_timer.h"
#include "game/ui_kit/uit.h"
#include "rules/animals.h"
#include "rules/crafting.h"
#include "rules/crops.h"
#include "rules/own_player.h"
#include "rules/plot_grid.h"
#include "rules/trees.h"
#include "rules/truck_cargo.h"
#include "session/connection.h"
#include "session/plots.h"
#include "session/presence.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

using Placement::Checkpoint;

constexpr float SOW_THROW_RATIO = 0.48f;     // of the clip: the hand opens
constexpr float HARVEST_PICK_RATIO = 0.55f;  // the hand takes
constexpr float CHOP_HIT_RATIO = 0.42f;      // the blade bites
constexpr float ANIMAL_COLLECT_RANGE_M = 3.8f, ARM_REACH_M = 2.6f;
constexpr float WARN_PAUSE_S = 1.2f;
constexpr float ANSWER_S = 3;  // later it was lost
constexpr float COLLECTED_PAUSE_S = 2.5f;

// The press is heard, and there is nothing to do.
Offer nothing() {
    return {{}, [] { return true; }};
}

// What gives something again and again: now, or in so many seconds.
Offer fetch(Id product, double left_s, Callback<bool()> deed) {
    const Text name = UIT::item_label(product);
    if (left_s <= 0) return {{"ui.offer.fetch", {name}}, std::move(deed)};
    const std::string time = ProcessTimer::format_duration_sec(static_cast<int64_t>(std::ceil(left_s)));
    return {.prompt = {"ui.offer.product_again", {name, time}}, .deed = std::move(deed), .only_tells = true};
}

}  // namespace

void HandWork::enter() {
    _player = above<LocalPlayer>();
    WorldInteract* interact = WorldInteract::of(this);
    if (!interact || std::exchange(_offering, true)) return;
    interact->offers.add_step(OfferStep::fruit, [this] { return fruit_offer(); });
    interact->offers.add_step(OfferStep::own_plot, [this] { return plot_offer(); });
    interact->add_click(ClickStep::collect, [this] { return collect_aimed_animal(); });
    net().refused.connect(this, [this](const std::string&) { _fetched.clear(); });
}

void HandWork::frame(float delta_s) {
    for (float* left : {&_harvest_left, &_sow_left, &_collected_left, &_warn_left}) *left = std::max(0.0f, *left - delta_s);
    std::erase_if(_fetched, [delta_s](Fetched& one) { return (one.left_s -= delta_s) <= 0; });
}

GameNet& HandWork::net() const { return game_net(this); }

std::optional<HandWork::Here> HandWork::own_ground() const {
    const int slot = MC::slot_at_world(_player->position());
    if (slot < 0 || !net().is_my_slot(slot)) return {};
    const Vec3 origin = net().plot_origin(slot);
    const Cell cell = PBC::world_to_cell(origin, _player->position());
    return Here{slot, cell, origin, PBC::is_valid_cell(cell)};
}

float HandWork::play(const char* clip, const Vec3& place) {
    const float length = _player->work(clip, place);
    net().presence.broadcast_action(clip);
    return length;
}

Vec3 HandWork::middle_of(int slot, Cell cell) const {
    if (!PBC::is_valid_cell(cell)) return _player->position();
    Vec3 middle = net().plot_origin(slot) + PBC::cell_to_local(cell);
    middle.y = _player->position().y;
    return middle;
}

// The answer needs its time: what changes on the plot is to be seen in the moment of the gesture.
void HandWork::ask_for(float gesture_s, Callback<void()> ask) {
    const float round_trip_s = static_cast<float>(clamp(net().connection.ping_ms, 0, 400)) / 1000;
    after(std::max(0.01f, gesture_s - round_trip_s), std::move(ask));
}

Offer HandWork::warning(const char* key, bool throttled) {
    const auto say = [this, key, throttled] {
        if (throttled && _warn_left > 0) return true;
        if (throttled) _warn_left = WARN_PAUSE_S;
        toast(this, ToastKind::warn, key);
        return true;
    };
    return {.prompt = key, .deed = say, .only_tells = true};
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

std::optional<Offer> HandWork::soil_offer(const Here& here, const Tile& tile) {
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

std::optional<Offer> HandWork::place_first_animal(const Here& here) {
    if (_collected_left > 0) return {};  // who milks one after the other presses once too often
    const Id animal = net().me.first_animal_in_inventory();
    if (!animal || !net().plots.can_place_animal_at(here.slot, here.cell.cell_x, here.cell.cell_y, animal)) return {};
    return Offer{{"ui.offer.place_animal", {UIT::item_label(animal)}}, [this, here, animal] {
                     net().plots.place_animal(here.slot, here.cell.cell_x, here.cell.cell_y, animal);
                     return true;
                 }};
}

// --- the plot, from what is nearest to hand to the ground itself ---

std::optional<Offer> HandWork::plot_offer() {
    const auto here = own_ground();
    if (!here) return {};
    if (auto offer = repair_offer(*here)) return offer;
    if (auto offer = station_offer(*here)) return offer;
    if (here->on_grid) return cell_offer(*here);
    // The rim has no cells; only farms from before there were any are worked from here.
    const CropStage whole = net().plots.get_crop_stage(here->slot);
    if (whole == CropStage::ready) return Offer{{"ui.offer.harvest"}, [this, here] { return harvest(here->slot, {-1, -1}); }};
    if (whole == CropStage::growing) return nothing();
    return {};
}

std::optional<Offer> HandWork::cell_offer(const Here& here) {
    const Plots& plots = net().plots;
    const auto [x, y] = here.cell;
    if (const Animal* animal = plots.animal_for_collect_at(here.slot, x, y); animal && !plots.get_tile(here.slot, x, y)) {
        Offer collect = collect_offer(here);
        // As long as they give nothing, the next one moves in.
        if (auto another = collect.only_tells ? place_first_animal(here) : std::nullopt) return *std::move(another);
        return collect;
    }
    if (const Tree* tree = plots.get_tree_at(here.slot, x, y)) return tree_offer(here.slot, *tree);
    const Tile* tile = plots.get_tile(here.slot, x, y);
    // Whoever takes the axe to a trunk wants to fell it: only what can be had at once comes before that.
    Offer trunk = trunk_beside(here);
    const bool fells = !trunk.prompt.empty();
    const bool stands = tile && (tile->crop_stage == CropStage::ready || tile->crop_stage == CropStage::spoiled);
    if (tile && (stands || !fells))
        if (auto offer = soil_offer(here, *tile)) return offer;
    if (auto offer = place_first_animal(here)) return offer;
    if (animal_near(here, _player->position()))
        if (Offer collect = collect_offer(here); !fells || !collect.only_tells) return collect;
    if (fells || !tile || tile->tile_id != PBC::TILE_SOIL) return trunk;
    Offer missing = warning("ui.interact.no_seeds");
    missing.gives_way = true;  // a neighbour may stand here with whom to barter for some
    return missing;
}

// The axe reaches further than the cell, and whoever stands beside a ripe trunk reads what it is good for.
Offer HandWork::trunk_beside(const Here& here) {
    if (!net().me.has_axe()) return nothing();
    const Tree* nearest = nullptr;
    float least = ARM_REACH_M;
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

Offer HandWork::collect_offer(const Here& here) {
    const auto collect = [this, here] { return collect_near(here, _player->position()); };
    const Animal* animal = animal_to_collect(here, _player->position());
    const AnimalCatalog::AnimalDef* def = animal ? AnimalCatalog::def(animal->animal_id) : nullptr;
    if (!def) return {{"ui.offer.collect"}, collect};
    return fetch(def->product, product_due_s(*animal), collect);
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

// --- buildings that want something ---

std::optional<Offer> HandWork::repair_offer(const Here& here) {
    const Plots& plots = net().plots;
    const bool hammer = net().me.has_hammer();
    const Checkpoint point = plots.storage_checkpoint_near(here.slot, here.origin, _player->position());
    const Building* building = point == Checkpoint::none ? nullptr
                                                         : plots.get_building_at_checkpoint(here.slot, here.origin, _player->position());
    const bool due = building &&
        (point == Checkpoint::repair ||
         (building->durability < 100 && (point == Checkpoint::mill || point == Checkpoint::storage || point == Checkpoint::silo)));
    if (due && !hammer) return warning("ui.interact.need_hammer");
    const Tile* tile = nullptr;
    if (hammer && here.on_grid) {
        tile = plots.get_repairable_house_tile(here.slot, here.cell.cell_x, here.cell.cell_y);
        if (const Building* around = plots.get_repairable_building_at_cell(here.slot, here.cell.cell_x, here.cell.cell_y); around && !due)
            building = around;
    }
    if (!tile && !(hammer && building && building->durability < 100)) return {};
    // By value: the plot may change before the key is pressed.
    const std::optional<Tile> mend_tile = tile ? std::optional(*tile) : std::nullopt;
    const std::optional<Building> mend_building = building ? std::optional(*building) : std::nullopt;
    return Offer{{"ui.offer.repair"}, [this, here, mend_tile, mend_building] {
                     return repair(here, mend_building ? &*mend_building : nullptr, mend_tile ? &*mend_tile : nullptr);
                 }};
}

bool HandWork::repair(const Here& here, const Building* building, const Tile* tile) {
    if (net().me.inventory_qty(id("item_wood")) <= 0) {
        toast(this, ToastKind::warn, {"ui.interact.need_wood_inv"});
        return true;
    }
    const float length = play("TreeChopping",
                              middle_of(here.slot, tile ? Cell{tile->cell_x, tile->cell_y} : Cell{building->cell_x, building->cell_y}));
    after(length * CHOP_HIT_RATIO, [this] {
        play_sfx(*_player, SFX_HAMMER);
        WoodChipFx::spawn(_player, WoodChipFx::in_front_of(_player->position(), _player->ahead()));
        HitFeedback::trigger_impact(&_player->figure(), nullptr, HitFeedback::TRAUMA, 0.05f, 0);
    });
    if (tile) net().plots.repair_tile(here.slot, tile->cell_x, tile->cell_y, tile->layer == TileLayer::wall ? "wall" : "ground");
    else net().plots.repair_building(here.slot, building->cell_x, building->cell_y);
    return true;
}

std::optional<Offer> HandWork::station_offer(const Here& here) {
    const Plots& plots = net().plots;
    const Checkpoint point = plots.storage_checkpoint_near(here.slot, here.origin, _player->position());
    if (point == Checkpoint::storage || point == Checkpoint::silo)
        return Offer{carries_for(point == Checkpoint::silo) ? Text("ui.offer.store") : Text(),
                     [this, here, point] { return store_carried(here.slot, point == Checkpoint::silo); }};
    const Building* building = point == Checkpoint::none ? nullptr
                                                         : plots.get_building_at_checkpoint(here.slot, here.origin, _player->position());
    if (point == Checkpoint::mill && building) {
        const auto collect = [this, here, cell = Cell{building->cell_x, building->cell_y}] {
            net().plots.collect_mill(here.slot, cell.cell_x, cell.cell_y);
            return true;
        };
        if (!building->mill_spinning) return Offer{.prompt = "ui.toast.hint.need_silo_grain", .deed = collect, .only_tells = true};
        const auto ready_at = static_cast<double>(building->craft_started_at + Crafting::FLOUR_EVERY_S);
        return fetch(id("product_flour"), building->craft_started_at > 0 ? ready_at - net().server_time() : 0, collect);
    }
    return {};
}

bool HandWork::carries_for(bool silo) const {
    const auto items = silo ? TruckCargo::silo_items() : TruckCargo::warehouse_items();
    return std::any_of(items.begin(), items.end(), [this](Id item) { return net().me.inventory_qty(item) > 0; });
}

// As much of each thing as there is room for.
bool HandWork::store_carried(int slot, bool silo) {
    const PlotFacility store = net().plots.get_plot_facility(slot);
    int64_t room = silo ? store.silo_capacity - store.silo_used : store.storage_capacity - store.storage_used;
    const bool full = room <= 0;
    for (Id item : silo ? TruckCargo::silo_items() : TruckCargo::warehouse_items()) {
        const int64_t held = net().me.inventory_qty(item);
        if (held <= 0) continue;
        if (full) {
            net().plots.deposit_storage(slot, item);  // says that the store is full
            return true;
        }
        const int64_t part = std::min(held, room);
        if (part <= 0) break;
        net().plots.deposit_storage(slot, item, part);
        room -= part;
    }
    return true;
}

// --- animals and fruit ---

void HandWork::fetches(Cell cell, int64_t last_collect_at) { _fetched.push_back({cell, last_collect_at, ANSWER_S}); }

double HandWork::due_s(Cell cell, int64_t last_collect_at, int every_s) const {
    const auto asked = [&](const Fetched& one) { return one.cell == cell && one.last_collect_at == last_collect_at; };
    if (std::any_of(_fetched.begin(), _fetched.end(), asked)) return every_s;
    return last_collect_at > 0 ? static_cast<double>(last_collect_at + every_s) - net().server_time() : 0;
}

double HandWork::product_due_s(const Animal& animal) const {
    const AnimalCatalog::AnimalDef* def = AnimalCatalog::def(animal.animal_id);
    return def ? due_s({animal.cell_x, animal.cell_y}, animal.last_collect_at, def->cooldown_sec) : 0;
}

// The nearest that has something to give; else the one that soon will.
const Animal* HandWork::animal_near(const Here& here, const Vec3& point) const {
    const FarmPlots* farms = FarmPlots::of(this);
    const Animal* best = nullptr;
    std::pair<double, float> least{INFINITY, 0};
    for (const Animal& animal : net().plots.get_animals(here.slot)) {
        const Vec3 at = farms ? farms->place_of(here.slot, animal) : here.origin + PBC::cell_to_local(animal.cell_x, animal.cell_y);
        const float distance = flat_distance(at, point);
        const std::pair rank{std::ceil(std::max(0.0, product_due_s(animal))), distance};
        if (distance >= ANIMAL_COLLECT_RANGE_M || rank >= least) continue;
        least = rank;
        best = &animal;
    }
    return best;
}

const Animal* HandWork::animal_to_collect(const Here& here, const Vec3& point) const {
    const Animal* nearest = animal_near(here, point);
    return nearest || !here.on_grid ? nearest : net().plots.animal_for_collect_at(here.slot, here.cell.cell_x, here.cell.cell_y);
}

bool HandWork::collect_near(const Here& here, const Vec3& point) {
    const Animal* nearest = animal_to_collect(here, point);
    if (!nearest) return false;
    const Cell cell{nearest->cell_x, nearest->cell_y};
    // Of several there, the one that has waited longest gives.
    int64_t last = nearest->last_collect_at;
    for (const Animal& animal : net().plots.get_animals(here.slot))
        if (Cell{animal.cell_x, animal.cell_y} == cell) last = std::min(last, animal.last_collect_at);
    if (product_due_s(*nearest) <= 0) fetches(cell, last);
    _collected_left = COLLECTED_PAUSE_S;
    net().plots.collect_animal(here.slot, cell.cell_x, cell.cell_y);
    return true;
}

bool HandWork::collect_aimed_animal() {
    const GameNet* session = game_net_if_any(this);
    const auto* input = tree()->service<Input>();
    if (!session || !session->is_online() || !input) return false;
    const auto here = own_ground();
    if (!here) return false;
    const Camera3D::Ray ray = _player->camera().ray(WorldInteract::of(this)->aim_point(), input->window_size());
    if (ray.way.y > -1e-4f) return false;
    const float distance = (here->origin.y + PBC::PLOT_SURFACE_Y - ray.from.y) / ray.way.y;
    return distance > 0 && distance < 120 && collect_near(*here, ray.from + ray.way * distance);
}

double HandWork::fruit_due_s(const Tree& tree) const {
    const CropCatalog::FruitTree* fruit = CropCatalog::fruit_def_for_kind(tree.tree_kind);
    return fruit ? due_s({tree.cell_x, tree.cell_y}, tree.last_collect_at, fruit->fruit_cooldown_sec) : 0;
}

// The nearest with ripe fruit in reach; any other answers only whoever stands below it.
const Tree* HandWork::fruit_tree_near(const Here& here) const {
    const Tree* nearest = nullptr;
    float least = ARM_REACH_M;
    for (const Tree& tree : net().plots.get_trees(here.slot)) {
        if (!TreeCatalog::is_fruit_kind(tree.tree_kind) || tree.stage != TreeStage::mature || fruit_due_s(tree) > 0) continue;
        const Vec3 way = here.origin + PBC::cell_to_local(tree.cell_x, tree.cell_y) - _player->position();
        const float distance = flat_length(way);
        if (distance >= least) continue;
        least = distance;
        nearest = &tree;
    }
    if (nearest || !here.on_grid) return nearest;
    const Tree* own = net().plots.get_tree_at(here.slot, here.cell.cell_x, here.cell.cell_y);
    return own && TreeCatalog::is_fruit_kind(own->tree_kind) ? own : nullptr;
}

std::optional<Offer> HandWork::fruit_offer() {
    const auto here = own_ground();
    const Tree* tree = here ? fruit_tree_near(*here) : nullptr;
    if (!tree) return {};
    if (tree->stage != TreeStage::mature) return warning("ui.interact.fruit_growing", false);
    const double left = fruit_due_s(*tree);
    const auto pick = [this, left, slot = here->slot, cell = Cell{tree->cell_x, tree->cell_y}, last = tree->last_collect_at] {
        play("Farm_PickingTree", middle_of(slot, cell));
        if (left <= 0) fetches(cell, last);
        net().plots.collect_fruit(slot, cell.cell_x, cell.cell_y);
        return true;
    };
    if (left <= 0) return Offer{{"ui.offer.pick_fruit"}, pick};
    const std::string time = ProcessTimer::format_duration_sec(static_cast<int64_t>(std::ceil(left)));
    return Offer{.prompt = {"ui.offer.fruit_again", {time}}, .deed = pick, .only_tells = true};
}
