/*
 * Finds the animal or fruit tree on the player's own plot that the hand would take from next, and
 * makes the offer or answers the click for it. Whether something is ready follows from the
 * server's time and the time of the last collecting. A request for something ready is also noted
 * in _fetched, so that due_s calls it not ready until newer data arrive, a refusal comes or the
 * note runs out. The ranking of animals, the offers and the clicks all ask due_s, and so they
 * agree with each other.
 */
#include "game/farming/gathering.h"

#include "base/duration.h"
#include "base/flat.h"
#include "engine/input/input.h"
#include "engine/physics/physics_world.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/player/world_interact.h"
#include "game/plots/farm_plots.h"
#include "rules/animals.h"
#include "rules/building_place.h"
#include "rules/crops.h"
#include "rules/plot_grid.h"
#include "rules/trees.h"
#include "session/plots.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace {

// Both reaches are measured flat, without height. CHEST_M and OVER_HEAD_M are added to the height
// of the player's position, BACK_M lifts the mark from an animal's place to its body, and
// POINTED_M is how far a pointing ray may pass beside that mark.
constexpr float ANIMAL_RANGE_M = 3.8f, ARM_REACH_M = 2.6f, CHEST_M = 1.2f, OVER_HEAD_M = 2.1f, BACK_M = 0.5f, POINTED_M = 0.7f;
constexpr float ANSWER_S = 3;  // later it was lost
constexpr float COLLECTED_PAUSE_S = 2.5f;

}  // namespace

void Gathering::ready() {
    WorldInteract* interact = WorldInteract::of(this);
    if (!interact) return;
    interact->offers.add_step(OfferStep::fruit, [this] { return fruit_offer(); });
    interact->add_click(ClickStep::collect, [this] { return collect_by_click(); });
    // A refusal is not matched to its request, so all notes go, and the offers follow the
    // session's data again.
    net().refused.connect(this, [this](const std::string&) { _fetched.clear(); });
}

void Gathering::frame(float delta_s) {
    _collected_left = std::max(0.0f, _collected_left - delta_s);
    // The test counts down as well; erase_if calls it just once for each entry.
    std::erase_if(_fetched, [delta_s](Fetched& one) { return (one.left_s -= delta_s) <= 0; });
}

// The time of the last collecting is noted as it was when asking. As soon as the data hold a newer
// one, the note matches no more and due_s counts from the new time, even before ANSWER_S is over.
void Gathering::fetches(Cell cell, int64_t last_collect_at, int stack_idx) {
    _fetched.push_back({cell, last_collect_at, stack_idx, ANSWER_S});
}

// Zero or less means ready. Last taken at 1000 with a pause of 300, it gives 60 at server time
// 1240 and -10 at 1310. What was never taken gives 0, and what has just been asked for gives the
// whole pause.
double Gathering::due_s(Cell cell, int64_t last_collect_at, int every_s, int stack_idx) const {
    const bool fetched = std::any_of(_fetched.begin(), _fetched.end(), [&](const Fetched& one) {
        return one.cell == cell && one.last_collect_at == last_collect_at && one.stack_idx == stack_idx;
    });
    if (fetched) return every_s;
    return last_collect_at > 0 ? static_cast<double>(last_collect_at + every_s) - net().server_time() : 0;
}

double Gathering::product_due_s(const Animal& animal) const {
    const AnimalCatalog::AnimalDef* def = AnimalCatalog::def(animal.animal_id);
    return def ? due_s({animal.cell_x, animal.cell_y}, animal.last_collect_at, def->cooldown_sec, animal.stack_idx) : 0;
}

Vec3 Gathering::place_of(const OwnGround& here, const Animal& animal) const {
    const FarmPlots* farms = FarmPlots::of(this);
    return farms ? farms->place_of(here.slot, animal) : here.origin + PBC::cell_to_local(animal.cell_x, animal.cell_y);
}

static bool points_at(const Camera3D::Ray& pointer, const Vec3& animal) {
    const Vec3 way = animal + Vec3(0, BACK_M, 0) - pointer.from;
    return glm::dot(way, pointer.way) > 0 && glm::length(glm::cross(way, pointer.way)) < POINTED_M;
}

// One that has something to give, before all others; then the one that is pointed at, then the nearest. Whoever stands in a pen
// reaches all that are in there with him. None is reached through a wall.
const Animal* Gathering::animal_in_reach(const OwnGround& here, const Camera3D::Ray* pointer) const {
    const Building* pen = here.on_grid ? net().plots.pen_at_cell(here.slot, here.cell.cell_x, here.cell.cell_y) : nullptr;
    const CellRect inside = pen ? BuildingCatalog::pen_cells(*pen) : CellRect{};
    const Animal* best = nullptr;
    // Compared from left to right, and false comes before true: a ready animal at 3.5 m beats one
    // at 1 m that is not. At equal distance the smaller due time wins, so the one that has been
    // ready longest.
    std::tuple<bool, bool, float, double> least{true, true, INFINITY, 0};
    for (const Animal& animal : net().plots.get_animals(here.slot)) {
        const Vec3 at = place_of(here, animal);
        const double due = product_due_s(animal);
        const float distance = flat_distance(at, _player->position());
        const std::tuple rank{due > 0, !(pointer && points_at(*pointer, at)), distance, due};
        const Cell cell = PBC::world_to_cell(here.origin, at);
        // The wall is tested last, so that rays are cast only for an animal that would otherwise
        // take the lead.
        if (rank >= least || (distance >= ANIMAL_RANGE_M && !inside.has(cell.cell_x, cell.cell_y)) || behind_wall(at)) continue;
        least = rank;
        best = &animal;
    }
    return best;
}

// Below a window and above it: over fences, perches and nests there is a way for the hand.
bool Gathering::behind_wall(const Vec3& place) const {
    // Both rays run level at the player's own height, whatever the height of the place, and only
    // buildings stop them. One free ray is enough for the hand to get through.
    const Vec3 at = _player->position();
    const auto closed = [&](float height) {
        return bool(PhysicsWorld::of(*_player).ray(at + Vec3(0, height, 0), {place.x, at.y + height, place.z}, {BUILDING_MASK}));
    };
    return closed(CHEST_M) && closed(OVER_HEAD_M);
}

std::optional<Offer> Gathering::collect_offer(const OwnGround& here) {
    const Animal* animal = animal_in_reach(here);
    const AnimalCatalog::AnimalDef* def = animal ? AnimalCatalog::def(animal->animal_id) : nullptr;
    if (!def) return {};
    // The deed keeps no pointer to the animal but looks again when it runs, so it takes whichever
    // comes first at that moment.
    return fetch(def->product, product_due_s(*animal), [this, here] { return collect(here.slot, animal_in_reach(here)); });
}

// Starts the pause in which HandWork offers no placing of animals, even if the product was not
// ready yet.
bool Gathering::collect(int slot, const Animal* animal) {
    if (!animal) return false;
    _collected_left = COLLECTED_PAUSE_S;
    net().plots.collect_animal(slot, *animal);
    // Only a ready product is noted. Noting an early try would make the offer show the whole pause
    // instead of the seconds that are left.
    if (product_due_s(*animal) <= 0) fetches({animal->cell_x, animal->cell_y}, animal->last_collect_at, animal->stack_idx);
    return true;
}

// What the key would do with the animal that is pointed at; pointing at none, only what the key does here anyway.
bool Gathering::collect_by_click() {
    const GameNet* session = game_net_if_any(this);
    const auto* input = tree()->service<Input>();
    const auto here = session && session->is_online() && input ? own_ground() : std::nullopt;
    if (!here) return false;
    const WorldInteract& interact = *WorldInteract::of(this);
    const Camera3D::Ray pointer = _player->camera().ray(interact.aim_point(), input->window_size());
    const Animal* animal = animal_in_reach(*here, &pointer);
    if (!animal || product_due_s(*animal) > 0) return false;
    // The best one is ready but not pointed at, so no ready animal in reach is. The key would then
    // choose the same one, and equal prompts show that the key's present offer is indeed this
    // collecting and not some other work.
    if (!points_at(pointer, place_of(*here, *animal))) {
        const auto by_key = interact.offers.now(), gives = collect_offer(*here);
        if (!by_key || !gives || !(by_key->prompt == gives->prompt)) return false;
    }
    return collect(here->slot, animal);
}

double Gathering::fruit_due_s(const Tree& tree) const {
    const CropCatalog::FruitTree* fruit = CropCatalog::fruit_def_for_kind(tree.tree_kind);
    return fruit ? due_s({tree.cell_x, tree.cell_y}, tree.last_collect_at, fruit->fruit_cooldown_sec) : 0;
}

// The nearest with ripe fruit in reach; any other answers only whoever stands below it.
const Tree* Gathering::fruit_tree_near(const OwnGround& here) const {
    // Distances are flat and must stay below ARM_REACH_M, so a tree at exactly 2.6 m is out of
    // reach.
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
    // This tree may be young or already picked; fruit_offer then says that it still grows or how
    // long it takes.
    const Tree* own = net().plots.get_tree_at(here.slot, here.cell.cell_x, here.cell.cell_y);
    return own && TreeCatalog::is_fruit_kind(own->tree_kind) ? own : nullptr;
}

std::optional<Offer> Gathering::fruit_offer() {
    const auto here = own_ground();
    const Tree* tree = here ? fruit_tree_near(*here) : nullptr;
    if (!tree) return {};
    if (tree->stage != TreeStage::mature) return warning("ui.interact.fruit_growing", false);
    const double left = fruit_due_s(*tree);
    // Cell, times and slot are copied, since the tree's record may have changed by the time of the
    // press. Whether to note the request is settled by the seconds left when the offer was made.
    const auto pick = [this, left, slot = here->slot, cell = Cell{tree->cell_x, tree->cell_y}, last = tree->last_collect_at] {
        play("Farm_PickingTree", middle_of(slot, cell));
        if (left <= 0) fetches(cell, last);
        net().plots.collect_fruit(slot, cell.cell_x, cell.cell_y);
        return true;
    };
    if (left <= 0) return Offer{{"ui.offer.pick_fruit"}, pick};
    // Rounded up, so that the last part of a second still reads as one and not as zero.
    const std::string time = duration_text(static_cast<int64_t>(std::ceil(left)));
    return Offer{.prompt = {"ui.offer.fruit_again", {time}}, .deed = in_vain(pick), .only_tells = true};
}
